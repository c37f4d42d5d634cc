#include "shop/shop_widgets.h"

#include <cmath>

#include "core/constants.h"
#include "core/edition.h"
#include "kit/animations.h"
#include "kit/card.h"
#include "kit/overlays.h"
#include "kit/sounds.h"
#include "player/offers.h"
#include "player/player.h"
#include "shop/premium.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;

SellingWindow::SellingWindow(Parent parent, kit::Context& context, Checkout& checkout, kit::WindowStyle style)
    : Window(parent, context, std::move(style)), player(context.player), checkout(checkout) {}

void SellingWindow::sell(const Product& product, std::string placement, Done done,
                         const store::GoodsList& extra) {
  if (!done)
    done = [this, product](Checkout::Outcome outcome) {
      if (outcome == Checkout::sold) showBought(context, app(), product);
    };
  checkout.buy(
      product, std::move(placement),
      [self = Ref<SellingWindow>(*this), done = std::move(done), &context = context, &app = app(),
       product](Checkout::Outcome outcome) {
        if (self)
          done(outcome);
        else if (outcome == Checkout::sold)  // the player closed the window before the store answered
          showBought(context, app, product);
        if (self && outcome == Checkout::tooPoor) self->hide();
      },
      extra);
}

void SellingWindow::sellAndHide(const Product& product, std::string placement) {
  sell(product, std::move(placement), [this, product](Checkout::Outcome outcome) {
    if (outcome != Checkout::sold) return;
    showBought(context, app(), product);
    hide();
  });
}

void SellingWindow::addCards(const Pane& row, std::span<const Product* const> products,
                             std::function<void(const Product&)> buy, int number) {
  constexpr float PITCH = 279;
  Group& cards = row.add<Group>();
  cards.scale(row.width() / (3 * PITCH));
  Pane rest(cards, {3 * PITCH, OfferCard::SIZE.y});
  for (const Product* product : products.first(std::min<std::size_t>(products.size(), 3))) {
    auto& card = rest.left(PITCH).add<OfferCard>(context, checkout, *product, number++,
                                                 [buy, product] { buy(*product); });
    // A card without a badge lies behind its neighbours, because their badges may overlap it.
    if (product->extra.empty()) card.toBack();
  }
}

Group& SellingWindow::addPremiumBand(Group& where, const Product& product, std::string_view text,
                                     std::int64_t days, std::string placement, store::GoodsList extra,
                                     std::function<void()> bought) {
  const core::Placeholder values[] = {{"#", std::to_string(days)},
                                      {"##3", std::to_string(product.subscr_days)}};
  Group& band = where.add<Group>();
  Pane rest(band, {600, 98});
  rest.left(85).add<Picture>("gui/premium/badge", Vec{64, 64});
  rest.left(246, 13).text(context.texts[text], {.size = 25, .align = Align::left, .colour = CREAM}, values);
  auto& button = addPriceButton(rest, context, checkout, product);
  if (const Product* usual = usualPremiumOffer(app(), player, product))
    addOldPrice(band, checkout.priceText(*usual), 22, {button.x, -53});
  button.listener = [this, &button, &product, placement = std::move(placement), extra = std::move(extra),
                     bought = std::move(bought)] {
    button.setActive(false);
    checkout.buy(
        product, placement,
        [window = Ref<SellingWindow>(*this), bar = Ref<kit::Button>(button), bought, &checkout = checkout,
         &context = context, &game = app(), days = product.subscr_days](Checkout::Outcome outcome) {
          if (outcome == Checkout::sold) {
            showPremium(context, game, days);
            return checkout.whenPremium([window, bought] {
              if (window && bought) bought();
            });
          }
          if (bar) bar->setActive(true);
          if (window && outcome == Checkout::tooPoor) window->hide();
        },
        extra);
  };
  return band;
}

Group& SellingWindow::addDoublingBand(Group& where, const Product& product, std::string placement,
                                      store::GoodsList extra, std::function<void()> bought) {
  using core::DAY;
  if (!player.isPremium())
    return addPremiumBand(where, product, "premium_offer", product.subscr_days, std::move(placement),
                          std::move(extra), std::move(bought));
  const player::Time left = (player.getSetting("premium_end") - player.now() + DAY - 1) / DAY;
  Group& band = addPremiumBand(where, product, "renewal_premium", left, std::move(placement), {}, {});
  band.listen<store::SettingChanged>(
      [this, bought = std::move(bought)](const store::SettingChanged& changed) {
        if (changed.is("premium_end")) after(0, bought);  // `bought` may remove the band
      });
  return band;
}

// A price can appear under a finger that goes on tapping what was there before. The player must see the price
// before a tap buys.
static void spareHastyFingers(App& app) { kit::ignoreRepeatedTaps(app, kit::TIME_TO_NOTICE); }

Group& addPricePlate(Group& where, const std::string& price, Vec at, float scale) {
  spareHastyFingers(where.app());
  Group& plate = where.add<Group>();
  plate.place(at);
  plate.scale(scale);
  plate.add<Picture>("gui/store/buy-plate", Vec{206, 62});
  plate.add<Picture>("gui/store/basket-icon", Vec{42, 42}).place({-70, -3});
  write(plate, price, 27, {22, -4}, rgb(0xFFE27A), 130);
  return plate;
}

kit::ButtonStyle iconButton(std::string label) {
  kit::ButtonStyle style = kit::plateButton(std::move(label));
  style.xShift = -18;
  style.labelWidth = 160;
  return style;
}

kit::Button& addMedalsButton(Group& where, kit::Context& context, std::string label,
                             std::function<void()> pressed) {
  auto& button = where.add<kit::Button>(context, iconButton(std::move(label)), std::move(pressed));
  button.add<Picture>("gui/hq/icon-medals", Vec{42, 42}).place({92, -4});
  return button;
}

kit::Button& addPriceButton(const Pane& where, kit::Context& context, const Checkout& checkout,
                            const Product& product, std::function<void()> pressed, kit::ButtonSize size) {
  auto& button =
      where.add<kit::Button>(context, priceButton(checkout.priceText(product), size), std::move(pressed));
  spareHastyFingers(button.app());
  if (product.type != Product::forMoney)
    button.add<kit::Icon>(context, player::priceOf(product).currency, 0.5f)
        .place({button.size().x / 2 - 36, -4});
  return button;
}

kit::ButtonStyle priceButton(const std::string& price, kit::ButtonSize size) {
  kit::ButtonStyle style = kit::plateButton(price, kit::ButtonColour::green, size);
  style.labelSize = size == kit::ButtonSize::small ? 26.f : 30.f;
  return style;
}

void addDiscountRibbon(Group& where, kit::Context& context, int percent, Vec at) {
  Group& tape = where.add<Group>();
  tape.place(at);
  tape.add<Picture>("gui/store/discount-tape", Vec{68, 104});
  write(tape, context.texts.percent(percent), 26, {0, -22});
  write(tape, context.texts["discount"], 15, {0, 6}, {}, 56);
  kit::shake(tape, 900, {2, 0});
}

void addOldPrice(Group& where, const kit::Context& context, double dollars, float size, Vec at) {
  char text[32];
  std::snprintf(text, sizeof text, "%.2f USD", dollars);
  addOldPrice(where, context.texts.number(text), size, at);
}

void addOldPrice(Group& where, const std::string& text, float size, Vec at) {
  Group& old = where.add<Group>();
  old.place(at);
  auto& label = write(old, text, size, {}, rgb(0xC9C3AC));
  old.add<Picture>("gui/store/price-line", Vec{label.width + 18, size * 0.7f});
}

Group& addCountBadge(Group& where, int number, Vec at) {
  Group& badge = where.add<Group>();
  badge.place(at);
  badge.add<Picture>("gui/basescene/count", Vec{50, 53});
  write(badge, std::to_string(number), 27, {0, -2}, {}, 40);
  kit::pulse(badge, {.time = 900, .range = 0.03f});
  return badge;
}

// --- a card for medals, gold, horns or resources

namespace {

// Lets a light cross the card again and again. `light` is a bright copy of the card's background.
void sweep(Picture& light, Ms delay) {
  light.wipe = {Wipe::linear, 0, 0, 0.25f};
  light.to({.shown = 1}, {1500, delay, ease::linear}, [&light] {
    light.wipe.angle = 180;
    light.to({.shown = 0}, {1600, 0, ease::linear}, [&light] { sweep(light, 1000); });
  });
}

struct Look {
  std::string ground, amount, header;
};

Look lookOf(const Product& product, int number) {
  const std::string store = "gui/store/";
  if (product.coins > 0 && product.steel > 0) {
    const std::string name = product.name.substr(product.name.find('_') + 1);
    return {store + "pack-" + name, "", store + "pack-header-" + name + "-"};
  }
  if (product.gold > 0) {
    const int rank = product.gold >= 1200  ? 5
                     : product.gold >= 600 ? 4
                     : product.gold >= 300 ? 3
                     : product.gold >= 150 ? 2
                                           : 1;
    return {store + "new/gold" + std::to_string(rank), store + "new/gold" + std::to_string(product.gold), ""};
  }
  if (product.horns > 0)
    return {store + "speedup-" + std::to_string(number),
            store + "speedup-" + (product.horns >= 10'000 ? "unlim" : std::to_string(product.horns)), ""};
  const std::string amount = std::to_string(product.badges);
  return {store + "medals-bg-" + amount, store + "medals-" + amount, ""};
}

}

OfferCard::OfferCard(Parent parent, kit::Context& context, const Checkout& checkout, const Product& product,
                     int number, std::function<void()> buy)
    : Group(parent) {
  const Look look = lookOf(product, number);
  add<Picture>(look.ground, SIZE);
  if (look.header.empty()) {
    constexpr Ms FIRST_SWEEP[] = {1000, 2000, 2800, 2000, 2800, 3300};
    auto& light = add<Picture>(look.ground, SIZE);
    light.look.blend = Blend::add;
    light.alpha = 0.3f;
    sweep(light, FIRST_SWEEP[std::min(std::max(number, 1), 6) - 1]);
  }
  if (!look.amount.empty()) {
    // Golden numbers would be hard to read on golden medals.
    add<Box>(Vec{154, 54}, Colour{0, 0, 0, 0.5f}, 14).y = 25;
    add<Picture>(look.amount, Vec{200, 72}).y = 24;
  }
  if (!look.header.empty()) {
    addAmounts(product);
    // The header is smaller if there is a badge in the right corner.
    const bool isAlone = product.extra.empty();
    add<Picture>(look.header + context.texts.pictureLanguage, isAlone ? Vec{220, 54} : Vec{166, 41})
        .place({isAlone ? 0.f : -46.f, (isAlone ? 30 : 26) - SIZE.y / 2});
  }
  if (product.discount > 0)
    addDiscountRibbon(*this, context, int(product.discount), {44 - SIZE.x / 2, 58 - SIZE.y / 2});
  if (product.extra == "best" || product.extra == "hit") {
    const bool isBest = product.extra == "best";
    const float size = look.header.empty() ? 1.f : 0.8f;  // less room beside a header
    const Vec extent = Vec{isBest ? 170.f : 116.f, isBest ? 51.f : 54.f} * size;
    auto& badge = add<Picture>(
        std::string("gui/store/") + (isBest ? "best-deal-" : "hit-") + context.texts.pictureLanguage, extent);
    badge.place({SIZE.x / 2 - extent.x / 2 + 4, 22 - SIZE.y / 2});
    badge.rotation = 6;
    kit::pulse(badge, {.time = 900, .range = 0.04f});
  }
  addPricePlate(*this, checkout.priceText(product), {0, SIZE.y / 2 - 44});
  kit::onPress(context, *this, std::move(buy), kit::Press::press);
}

void OfferCard::addAmounts(const Product& product) {
  const struct {
    const char* word;
    int amount;
  } figures[] = {{"money", product.coins}, {"metal", product.steel}, {"sol", product.soldiers}};
  Pane rest(*this, {SIZE.x - 18, 72}, {0, 14});
  rest.darken(0.68f, 10);
  rest = rest.inside(3);
  for (const auto& [word, amount] : figures) {
    Group& figure = rest.left(84).add<Group>();
    figure.add<Picture>(std::string("gui/hq/icon-") + word, Vec{0, 36}).y = -16;
    figure.add<Picture>(std::string("gui/store/") + word + '-' + std::to_string(amount), Vec{84, 31}).y = 18;
    kit::shake(figure, 1000, {0, 2}, 0, figure.x + 84);
  }
}

// --- a card for units

bool isReportedWithPlace(std::string_view key) {
  constexpr std::string_view PACKS[] = {"germantanks", "heavytanks", "superheavytanks", "ussrtanks",
                                        "usatanks"};
  return std::ranges::find(PACKS, key) != std::end(PACKS);
}

void addCountryPictures(Group& card, kit::Context& context, const Product& product) {
  const int country =
      product.units_id.empty() ? core::SOVIETS : context.player.dict.units[product.units_id.front()].country;
  const auto [background, headline] = country == core::GERMANS     ? std::pair("tech-de", "germany-")
                                      : country == core::AMERICANS ? std::pair("tech-us", "usa-")
                                                                   : std::pair("tech-ru", "ussr-");
  const std::string store = "gui/store/";
  card.add<Picture>(store + background, UnitsCard::SIZE);
  if (context.player.offers.isOfOneCountry(product))
    card.add<Picture>(store + headline + context.texts.pictureLanguage, Vec{240, 42}).y =
        28 - UnitsCard::SIZE.y / 2;
}

UnitsCard::UnitsCard(Parent parent, kit::Context& context, const Checkout& checkout, const Product& product,
                     bool isSubscription, std::function<void()> buy)
    : Group(parent) {
  if (product.units_id.empty()) return;
  const store::Dictionary& dict = context.player.dict;
  if (isSubscription)
    add<Picture>("gui/store/subscribe", SIZE);
  else
    addCountryPictures(*this, context, product);

  const float y = isSubscription ? -76.f : -18.f;
  for (std::size_t i = 0; i < std::min<std::size_t>(product.units_id.size(), 2); ++i) {
    const store::dict::Unit* unit = dict.units.find(product.units_id[i]);
    if (!unit) continue;
    Group& spot = add<Group>();
    spot.place({i == 0 ? -70.f : 70.f, y});
    auto& icon =
        spot.add<kit::Icon>(context, kit::Icon::unit, unit->id, kit::IconStyle{.mode = kit::IconMode::big});
    kit::fitInto(icon, unit->family() == core::Family::infantry ? Vec{104, 96} : Vec{130, 120});
    if (i < product.units_num.size()) addCountBadge(spot, product.units_num[i], {42, 44});
    if (product.extra == "exclusive_" + std::to_string(i + 1))
      spot.add<Picture>("gui/store/exc-" + context.texts.pictureLanguage, Vec{110, 38}).place({-6, -52});
  }
  if (isSubscription) {
    add<Picture>("gui/kit/plus", Vec{34, 34}).y = -24;
    add<Picture>("gui/premium/badge", Vec{60, 60}).place({-102, 24});
    write(*this, context.texts["subscription"], 25, {28, 10}, {}, 190);
    const core::Placeholder days[] = {{"#", std::to_string(std::max(product.subscr_days, 1))}};
    add<kit::RichText>(context.texts["for_days"], kit::RichStyle{.size = 22, .width = 190, .highlight = {}},
                       days)
        .place({28, 36});
  }
  const bool isCheaper = isSubscription && product.discount > 0;
  addPricePlate(*this, checkout.priceText(product), {isCheaper ? -24.f : 0.f, SIZE.y / 2 - 42}, 0.96f);
  if (isCheaper) {
    Group& corner = add<Group>();
    corner.place({SIZE.x / 2 - 44, SIZE.y / 2 - 48});
    corner.scale(0.72f);
    addDiscountRibbon(corner, context, int(product.discount), {});
  }
  kit::onPress(context, *this, std::move(buy), kit::Press::press);
}

// --- a building with land

const Product* chooseBuildingOffer(App& app, player::Player& player) {
  const bool isFactory = player.getSetting("purchased_hq") >= 1 && player.random.whole(1, 100) > 50;
  return player.offers.getProduct(std::string(isFactory ? "usafactory" : "hq") +
                                  (app.scenes.name() == "base" ? "_and_extension_1" : "_and_extension_2"));
}

void addBuilding(Group& where, kit::Context& context, int kind, Vec at, float width) {
  const store::Dictionary& dict = context.player.dict;
  where
      .add<Picture>("buildings-upg-screen/" + std::string(kit::buildingPicture(dict, kind, 1)), Vec{width, 0})
      .place(at);
  write(where, dict.buildings[kind].name.text, 27, {at.x, at.y + width * 0.41f}, GOLD, width);
}

Group& addBuildingOffer(Group& where, kit::Context& context, const Checkout& checkout, const Product& product,
                        std::function<void()> buy) {
  Group& offer = where.add<Group>();
  for (const store::Goods& goods : context.player.offers.goodsOf(product))
    if (goods.kind == store::Goods::building) addBuilding(offer, context, goods.id, {-232, -22}, 296);
  write(offer, context.texts["special_offer"], 34, {140, -98}, GOLD, 400);
  write(offer, context.texts["extending_base"], 24, {140, -60}, CREAM, 400);
  if (product.price_2 > 0) addOldPrice(offer, context, product.price_2, 28, {50, -18});
  auto& badge =
      offer.add<Picture>("gui/store/most-profitable-" + context.texts.pictureLanguage, Vec{200, 60});
  badge.place({250, -14});
  kit::pulse(badge, {.time = 800, .range = 0.04f});
  addPricePlate(offer, checkout.priceText(product), {140, 62}, 1.3f);
  kit::onPress(context, offer, std::move(buy), kit::Press::press);
  return offer;
}

std::vector<const Product*> goldOffers(const player::Player& player, std::int64_t needed) {
  constexpr std::array<std::array<const char*, 3>, 3> NAMES{{{"gold_1_3", "gold_1_2", "gold_1_1"},
                                                             {"gold_1_4", "gold_1_2", "gold_1_1"},
                                                             {"gold_1_5", "gold_1_4", "gold_1_2"}}};
  std::vector<const Product*> offers;
  for (std::size_t row = player.offers.purchaseTier(); row < NAMES.size(); ++row) {
    offers.clear();
    for (const char* name : NAMES[row])
      if (const Product* product = player.offers.getProduct(name)) offers.push_back(product);
    if (!offers.empty() && offers.front()->gold >= needed) break;
  }
  return offers;
}

// --- what was bought

store::GoodsList goodsForCards(store::GoodsList goods) {
  for (store::Goods& item : goods) {
    if (item.kind == store::Goods::general) item.number = std::max(store::daysOf(item), 1);
    if (item.kind != store::Goods::buildingParts || item.number % core::PARTS_PER_BUILDING) continue;
    item.kind = store::Goods::building;
    item.number /= core::PARTS_PER_BUILDING;
  }
  return goods;
}

void showGoods(kit::Context& context, App& app, const store::GoodsList& bought) {
  const store::GoodsList goods = goodsForCards(bought);
  if (goods.empty()) return;
  context.sounds.play("coins");
  Group& all = app.stage().add<Group>();
  all.place(app.stage().centre());
  context.windows.goodsShown(all);
  const std::size_t count = std::min<std::size_t>(goods.size(), 5);
  Pane row(all, {220 * float(count), 0});
  for (std::size_t i = 0; i < count; ++i) {
    Group& place = row.left(220).add<Group>();
    if (goods[i].kind == store::Goods::building)  // a building's card has no background
      place.add<Picture>("gui/kit/card-bg-small", Vec{262, 222});
    auto& card = place.add<kit::Card>(context, goods[i]);
    place.scale(kit::Card::evenScale(card.props.kind));
  }
  all.alpha = 0;
  all.scale(0.6f);
  all.to({.scale = 1.1f, .alpha = 1}, {300, 0, ease::outBack}, [&all] {
    all.to({.scale = 1.6f, .alpha = 0}, {400, 1900, ease::inQuad}, [&all] { all.remove(); });
  });
}

void showBought(kit::Context& context, App& app, const Product& product) {
  showGoods(context, app, context.player.offers.goodsOf(product));
  if (product.subscr_days > 0) showPremium(context, app, product.subscr_days);
}

void showPremium(kit::Context& context, App& app, int days) {
  const std::string text = core::fill(context.texts["premium_for_days"], "#", std::to_string(days));
  app.stage().add<kit::Hint>(context, text, kit::readingTime(text));
}

}
