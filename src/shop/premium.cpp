#include "shop/premium.h"

#include <algorithm>

#include "api/goods.h"
#include "api/server.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/card.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;

namespace {

constexpr std::string_view WEEK = "subscription7d_single";

// "Premium for 30 days", with the days in colour.
kit::RichText& addDays(Group& where, kit::Context& context, const char* text, int days, float size,
                       float width, Align align = Align::centre, Colour highlight = GOLD) {
  const core::Placeholder number[] = {{"#", std::to_string(days)}};
  return where.add<kit::RichText>(context.texts[text],
                                  kit::RichStyle{.size = size,
                                                 .width = width,
                                                 .height = size * 2.3f,
                                                 .align = align,
                                                 .colour = CREAM,
                                                 .highlight = highlight},
                                  number);
}

}

void addCurrency(kit::Button& button, kit::Context& context, const Product& product) {
  if (product.type == Product::forMoney) return;
  button.add<kit::Icon>(context, priceOf(product).currency, 0.5f).place({button.size().x / 2 - 36, -4});
}

std::vector<const Product*> premiumOffers(App& app, const player::Player& player) {
  const int type = app.ports().device.platform == "ios" ? Product::forGold : Product::forMoney;
  std::vector<const Product*> offers;
  for (const Product& product : player.dict.products)
    if (product.extra == "premium_shop" && product.tag == "subscription" && product.type == type)
      offers.push_back(&product);
  std::ranges::stable_sort(offers, std::ranges::greater(), &Product::subscr_days);
  return offers;
}

const Product* drawPremiumOffer(App& app, player::Player& player) {
  constexpr int TRIAL = 7;  // days
  std::vector<const Product*> offers = premiumOffers(app, player);
  if (player.getSetting("pches") > 0)
    std::erase_if(offers, [](const Product* product) { return product->subscr_days <= TRIAL; });
  return offers.empty() ? nullptr : player.random.pick(offers);
}

std::vector<const Product*> singlePremiumOffers(App& app, const player::Player& player) {
  std::vector<const Product*> offers = premiumOffers(app, player);
  if (const Product* week = player.offers.getProduct(WEEK))
    for (const Product*& offer : offers)
      if (offer->subscr_days == week->subscr_days && offer->type == week->type) offer = week;
  return offers;
}

const Product* dearerPremium(App& app, const player::Player& player, const Product& product) {
  if (product.name != WEEK) return nullptr;
  for (const Product* usual : premiumOffers(app, player))
    if (usual->subscr_days == product.subscr_days) return usual;
  return nullptr;
}

std::vector<Group*> addAdvantages(Group& where, kit::Context& context) {
  const core::Texts& texts = context.texts;
  const auto times = [&](int number) {
    const std::string& text = texts["times_more"];
    const auto at = text.find('#');
    return at == std::string::npos ? text : text.substr(0, at) + std::to_string(number) + text.substr(at + 1);
  };
  const struct {
    int times;
    std::string headline;
    const char* caption;
  } advantages[] = {{2, times(2), "more_prizes_for_network_game"},
                    {0, texts["discount"] + ' ' + texts.percent(50), "for_buying_technics"},
                    {0, texts["guaranteed"], "gadget_at_improvement_general"},
                    {3, times(3), "general_experience"}};
  std::vector<Group*> items;
  float x = -318;
  for (const auto& [factor, headline, caption] : advantages) {
    Group& item = where.add<Group>();
    item.x = x;
    x += 212;
    item.add<Box>(Vec{204, 260}, Colour{0, 0, 0, 0.3f}, 12).stroke = {rgb(0x8E8A55, 0.5f), 1.5f};
    auto& light = item.add<Picture>("gui/kit/glow", Vec{200, 170});
    light.y = -48;
    kit::pulse(light, {.time = 1300, .range = 0.07f});
    auto& picture = item.add<Picture>("gui/premium/prem" + std::to_string(items.size() + 1), Vec{150, 140});
    picture.y = -50;
    kit::shake(picture, 1100, {0, 3}, 0, float(items.size()) * 200);
    if (factor) item.add<Picture>("gui/premium/x" + std::to_string(factor), Vec{64, 60}).place({62, -98});
    write(item, headline, 27, {0, 40}, GOLD, 190);
    item.add<kit::RichText>(texts[caption],
                            kit::RichStyle{.size = 21, .width = 186, .height = 66, .colour = CREAM})
        .y = 88;
    items.push_back(&item);
  }
  return items;
}

PremiumBonusesWindow::PremiumBonusesWindow(Parent parent, kit::Context& context, Checkout& checkout,
                                           std::function<void()> bought)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::premium,
                     .title = context.texts["bonuse_premium_users"],
                     .removeOnClose = true}),
      bought(std::move(bought)) {
  Group& row = body().add<Group>();
  row.y = -28;
  addAdvantages(row, context);

  // Who has never bought anything is offered a week; others one of the longer periods.
  const bool isFirst = player.getSetting("pches") == 0;
  const auto offer = [&](int days, float x) {
    for (const Product* product : premiumOffers(app(), player))
      if (product->subscr_days == days) return addOffer(*product, x);
  };
  if (app().ports().device.platform == "ios") {
    offer(isFirst ? 7 : 30, -212);
    offer(isFirst ? 30 : 60, 212);
  } else {
    offer(isFirst ? 7 : player.random.pick(std::vector<int>{30, 60, 150, 360}), 0);
  }
}

void PremiumBonusesWindow::addOffer(const Product& product, float x) {
  Group& place = body().add<Group>();
  place.place({x, 176});
  addDays(place, context, "premium_for_days", product.subscr_days, 26, 220, Align::right).x = -125;
  auto& button = place.add<kit::Button>(context, priceButton(checkout.price(product)), [this, &product] {
    sell(product, {}, [this, &product](Checkout::Outcome outcome) {
      if (outcome != Checkout::sold) return;
      showBought(this->context, app(), product);
      if (bought) bought();
      hide();
    });
  });
  button.x = 116;
  addCurrency(button, context, product);
}

PremiumWindow::PremiumWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(
          parent, context, checkout,
          {.kind = kit::WindowKind::special, .title = context.texts["buy_premium"], .removeOnClose = true}) {
  std::vector<const Product*> offers = premiumOffers(app(), player);
  if (player.getSetting("pches") == 0 && offers.size() > 1) offers.erase(offers.begin());  // the longest
  for (std::size_t i = 0; i < std::min<std::size_t>(offers.size(), 4); ++i) {
    const Product& product = *offers[i];
    Group& card = body().add<Group>();
    card.place({i % 2 ? 150.f : -150.f, i < 2 ? -100.f : 182.f});
    card.add<Picture>("gui/premium/prem-blk" + std::to_string(i + 1), Vec{280, 270});
    write(card, context.texts["premium"], 32, {0, -104}, {}, 240);
    auto& badge = card.add<Picture>("gui/premium/badge", Vec{92, 92});
    badge.y = -40;
    kit::pulse(badge, {.time = 1200, .range = 0.04f});
    card.add<Box>(Vec{216, 44}, Colour{0, 0, 0, 0.4f}, 12).y = 30;
    addDays(card, context, "for_days", product.subscr_days, 31, 240, Align::centre, {}).y = 30;
    auto& button = card.add<kit::Button>(
        context, priceButton(checkout.price(product), kit::ButtonSize::small), [this, &product] {
          sell(product, {}, [this, &product](Checkout::Outcome outcome) {
            if (outcome != Checkout::sold) return;
            showBought(this->context, app(), product);
            hide();
          });
        });
    button.y = 88;
    addCurrency(button, context, product);
  }
}

FreePremiumWindow::FreePremiumWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::notice,
                     .title = context.texts["congratulations"],
                     .removeOnClose = true}) {
  const int days = player.tuning.free_premium_days;
  body().add<Picture>("gui/premium/badge", Vec{110, 110}).y = -76;
  addDays(body(), context, "free_premium", days, 29, 460).y = 36;
  auto& button = body().add<kit::Button>(context, kit::plateButton(context.texts["get"]));
  button.y = 164;
  button.listener = [this, &button, days] {
    button.setLocked(true);
    this->context.server.ask(*this, api::GetPremium{days},
                             [this, &button](const api::Result<api::GetPremium>& given) {
                               button.setLocked(false);
                               if (given) hide();
                             });
  };
}

// --- a prize that could be two

MorePrizesWindow::MorePrizesWindow(Parent parent, kit::Context& context, Checkout& checkout,
                                   const kit::open::MorePrizes& wish)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::small_empty, .removeOnClose = true}) {
  body().add<kit::RichText>(context.texts["twice_prizes"], kit::RichStyle{.size = 38, .width = 440}).y = -208;
  addCard(wish.prize, false);
  body().add<Picture>("gui/kit/plus", Vec{46, 46}).y = -44;
  addCard(wish.prize, true);
  if (wish.refused) {
    Group& place = body().add<Group>();
    place.place({-150, 101});
    place.scale(0.85f);
    place.add<kit::Button>(
        context, kit::plateButton(context.texts["get"], kit::ButtonColour::green, kit::ButtonSize::small),
        [this] { hide(); });
    onWindow([this, refused = wish.refused](kit::WindowEvent event) {
      if (event == kit::WindowEvent::hidingBegan && !isWanted) refused();
    });
  }

  const Product* offered = drawPremiumOffer(app(), player);
  if (!offered) return;
  const Product& product = *offered;
  Group& band = body().add<Group>();
  band.y = 186;
  band.add<Picture>("gui/premium/badge", Vec{70, 70}).x = -252;
  addDays(band, context, "premium_for_days", product.subscr_days, 26, 220, Align::left).x = -94;
  auto& button = band.add<kit::Button>(context, priceButton(checkout.price(product)));
  button.x = 166;
  addCurrency(button, context, product);
  button.listener = [this, &button, &product, bought = wish.bought] {
    button.setActive(false);
    isWanted = true;
    sell(product, {}, [this, &button, &product, bought](Checkout::Outcome outcome) {
      button.setActive(true);
      isWanted = outcome != Checkout::cancelled;
      if (outcome != Checkout::sold) return;
      showBought(this->context, app(), product);
      if (bought) this->checkout.whenPremium(bought);
      hide();
    });
  };
}

void MorePrizesWindow::addCard(const store::Goods& prize, bool isDoubled) {
  Group& place = body().add<Group>();
  place.place({isDoubled ? 150.f : -150.f, -36});
  write(place, context.texts[isDoubled ? "wanna_get" : "your_prize"], 25, {0, -122}, isDoubled ? GOLD : CREAM,
        280);
  Group& moving = place.add<Group>();
  auto& card = moving.add<kit::Card>(context, prize);
  moving.scale(kit::Card::evenScale(card.props.kind));
  if (!isDoubled) return;
  kit::shake(moving, 900, {0, 4});
  Group& ribbon = place.add<Group>();
  ribbon.y = 122;
  ribbon.add<Picture>("gui/kit/ribbon-gold", Vec{190, 0});
  write(ribbon, context.texts["premium"], 22, {0, -3}, kit::INK, 130);
}

}
