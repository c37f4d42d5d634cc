#include "shop/offers.h"

#include <algorithm>

#include "base/scene/placement.h"
#include "home/economy.h"
#include "home/orders.h"
#include "kit/animations.h"
#include "kit/card.h"
#include "kit/price_button.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;

namespace {

kit::WindowStyle smallWindow(std::string title) {
  return {.kind = kit::WindowKind::small_empty, .title = std::move(title), .removeOnClose = true};
}

void addInfo(Group& where, const std::string& text, float y, float width) {
  Group& info = where.add<Group>();
  info.y = y;
  info.add<Box>(Vec{width, 62}, Colour{0, 0, 0, 0.3f}, 10);
  info.add<Picture>("gui/nii/info-icon-big", Vec{44, 45}).x = 36 - width / 2;
  info.add<kit::RichText>(text,
                          kit::RichStyle{.size = 24, .width = width - 90, .height = 54, .colour = CREAM})
      .x = 28;
}

// `columns` 1 or 2; the origin is the middle of the first line.
void addAdvantagesOfHQ(Group& where, kit::Context& context, int columns, float width) {
  constexpr const char* LINES[] = {"more_buildings_one_time", "more_buildings_number",
                                   "more_base_extendings"};
  std::array<kit::TextShadow*, 3> words;
  for (std::size_t i = 0; i < 3; ++i) {
    Group& line = where.add<Group>();
    line.place(columns == 1 ? Vec{0, 58 * float(i)} : Vec{i < 2 ? -width / 2 : width / 2, 46 * float(i % 2)});
    auto& arrow = line.add<Picture>("gui/kit/arrow-right", Vec{28, 29});
    arrow.x = 18 - width / 2;
    kit::shake(arrow, 700, {3, 0});
    words[i] = &write(line, context.texts[LINES[i]], 24, {42 - width / 2, 0}, CREAM,
                      width - (columns == 1 ? 58 : 76), Align::left);
  }
  kit::makeAlike(words);
}

}

// --- units

TanksOfferWindow::Packs TanksOfferWindow::choose(player::Player& player) {
  const bool wasPremium = player.isPremium();
  const auto lefts = player.offers.getProducts(wasPremium ? "units_offer_disco" : "units_shop");
  const auto rights = player.offers.getProducts(wasPremium ? "units_offer_super" : "units_offer_subscr");
  if (lefts.empty() || rights.empty()) return {};
  const auto country = [&](const Product* product) {
    return product->units_id.empty() ? 0 : player.dict.units[product->units_id[0]].country;
  };
  Packs packs{.left = player.random.pick(lefts)};
  std::vector<const Product*> others;
  for (const Product* product : rights)
    if (country(product) != country(packs.left)) others.push_back(product);
  packs.right = player.random.pick(others.empty() ? rights : others);
  return packs;
}

TanksOfferWindow::TanksOfferWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout, smallWindow(context.texts["special_offer"])) {
  const Packs packs = choose(player);
  if (!packs.left) return;
  const bool isSubscription = !player.isPremium();
  body()
      .add<UnitsCard>(context, checkout, *packs.left, false, [this, packs] { buy(*packs.left); })
      .place({-153, -24});
  body()
      .add<UnitsCard>(context, checkout, *packs.right, isSubscription, [this, packs] { buy(*packs.right); })
      .place({153, -24});
  Group& strip = body().add<Group>();
  strip.y = 178;
  strip.add<Box>(Vec{606, 82}, Colour{0, 0, 0, 0.3f}, 10);
  strip.add<Picture>("gui/premium/badge", Vec{64, 64}).x = -258;
  strip
      .add<kit::RichText>(context.texts["premium_adv"],
                          kit::RichStyle{.size = 25, .width = 490, .height = 66, .colour = CREAM})
      .x = 30;
}

void TanksOfferWindow::buy(const Product& product) {
  constexpr std::string_view NAMED[] = {"germantanks", "heavytanks", "superheavytanks", "ussrtanks",
                                        "usatanks"};
  const bool isNamed = std::ranges::find(NAMED, product.purchase_id) != std::end(NAMED);
  sell(product, isNamed ? "popap_main_special" : "", [this, product](Checkout::Outcome outcome) {
    if (outcome != Checkout::sold) return;
    showBought(context, app(), product);
    hide();
  });
}

// --- the second track

RailwayOfferWindow::RailwayOfferWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::clanaward,
                     .title = context.texts["special_offer"],
                     .removeOnClose = true}) {
  Group& train = body().add<Group>();
  train.place({-44, -152});
  train.scale(1.2f);
  for (const Vec at : {Vec{-56, -26}, Vec{24, 14}}) {
    train.add<Picture>("buildings/railwaystation/vag2").place({at.x + 86, at.y - 40});
    train.add<Picture>("buildings/railwaystation/loco2").place(at);
  }
  body()
      .add<kit::RichText>(context.texts["second_railway_more_res"],
                          kit::RichStyle{.size = 29, .width = 560, .height = 66, .colour = CREAM})
      .y = -50;

  const home::Economy::Cargo cargo = home::Economy(player, app().bus).calcTrainLoad();
  for (int times = 1; times <= 2; ++times) {
    Group& half = body().add<Group>();
    half.place({times == 1 ? -156.f : 156.f, 100});
    write(half, context.texts[times == 1 ? "getting_now" : "will_get"], 25, {0, -94},
          times == 1 ? CREAM : GOLD, 250);
    const std::pair<store::Currency, int> loads[] = {{store::Currency::steel, cargo.steel},
                                                     {store::Currency::soldiers, cargo.soldiers}};
    float x = -62;
    for (const auto& [currency, amount] : loads) {
      kit::Card::Props props{.kind = kit::Card::Props::resource, .currency = currency};
      if (amount > 0) props.num = amount * times;
      auto& card = half.add<kit::Card>(context, props);
      kit::fitInto(card, {124, 150}, {x, 0});
      if (times == 2) {
        auto& badge = half.add<Picture>("gui/award/x2-info-icon", Vec{44, 41});
        badge.place({x + 42, -56});
        kit::pulse(badge, {.time = 800, .range = 0.08f});
      }
      x += 124;
    }
  }
  body().add<Picture>("gui/kit/arrow-right", Vec{44, 46}).y = 100;

  body()
      .add<kit::Button>(context,
                        kit::plateButton(context.texts["buy"] + "  " + checkout.price("2railroads"),
                                         kit::ButtonColour::green, kit::ButtonSize::wide),
                        [this] {
                          this->checkout.buyKey(
                              "2railroads", "popap_zd_special",
                              [self = Ref<RailwayOfferWindow>(*this), &context = this->context,
                               &game = app()](Checkout::Outcome outcome) {
                                if (outcome != Checkout::sold) return;
                                showGoods(context, game, {{store::Goods::secondTrack}});
                                if (self) self->hide();
                              });
                        })
      .y = 266;
}

// --- headquarters

SecondHQWindow::SecondHQWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout, smallWindow(context.texts["second_hq"])) {
  addInfo(body(), context.texts["build_second_hq"], -138, 606);
  addBuilding(body(), context, player.edition.hqId, {-176, 0}, 260);
  Group& list = body().add<Group>();
  list.place({140, -50});
  addAdvantagesOfHQ(list, context, 1, 320);

  auto& button = body().add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = {320, 79},
                      .words = context.texts["build"],
                      .sign = "gui/building/build-icon-green",
                      .takes = false},
      player.homeBase.priceOfNext(player.edition.hqId),
      [this, &game = app(), &context, hq = player.edition.hqId] {
        const auto state = home::constructionOf(player, hq).state;
        using State = home::Construction;
        const bool isAllowed = state != State::busy && state != State::hqLevelNeeded;
        game.stage().after(250, [&game, &context, hq, isAllowed] {  // the window makes room first
          if (isAllowed)
            game.bus.send(base::NewBuilding{hq});
          else
            context.windows.open(kit::open::HQLimits{hq});
        });
        hide();
      });
  button.y = 192;
}

AdditionalHQWindow::AdditionalHQWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout, smallWindow(context.texts["special_offer"])) {
  addInfo(body(), context.texts["build_second_hq"], -142, 606);
  Group& list = body().add<Group>();
  list.y = -86;
  addAdvantagesOfHQ(list, context, 2, 306);
  const Product* product =
      player.offers.getProduct(app().scenes.name() == "base" ? "hq_and_extension_1" : "hq_and_extension_2");
  if (!product) return;
  Group& place = body().add<Group>();
  place.place({-4, 122});
  place.scale(0.78f);
  addBuildingOffer(place, context, checkout, *product, [this, product] {
    sell(*product, {}, [this, product](Checkout::Outcome outcome) {
      if (outcome != Checkout::sold) return;
      showBought(this->context, app(), *product);
      hide();
    });
  });
}

// --- packs

const char* MedalsWindow::chooseTag(player::Player& player) {
  const int roll = player.random.whole(1, 100);
  if (player.getSetting("pches") > 0) return roll < 30 ? "medals2" : "medals3";
  return roll < 50 ? "medals1" : "medals2";
}

MedalsWindow::MedalsWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.title = context.texts["medals_purchase"], .removeOnClose = true}) {
  const auto buy = [this](const Product* product) {
    return [this, product] {
      sell(*product, {}, [this, product](Checkout::Outcome outcome) {
        if (outcome != Checkout::sold) return;
        showBought(this->context, app(), *product);
        hide();
      });
    };
  };
  const auto packs = player.offers.getProducts(chooseTag(player));
  for (std::size_t i = 0; i < std::min<std::size_t>(packs.size(), 3); ++i)
    body()
        .add<OfferCard>(context, checkout, *packs[i], int(i) + 1, buy(packs[i]))
        .place({279 * (float(i) - 1), -112});
  if (const Product* building = chooseBuildingOffer(app(), player))
    addBuildingOffer(body(), context, checkout, *building, buy(building)).y = 176;
}

PacksWindow::PacksWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.title = context.texts["packs_purchase"], .removeOnClose = true}) {
  const auto buy = [this](const Product* product) {
    return [this, product] {
      sell(*product, {}, [this, product](Checkout::Outcome outcome) {
        if (outcome == Checkout::sold) showBought(this->context, app(), *product);
        if (outcome != Checkout::cancelled) hide();
      });
    };
  };
  float x = -279;
  for (const char* name : {"pack_ultra", "pack_bronze", "pack_starter"}) {
    const Product* pack = player.offers.getProduct(name);
    if (!pack) continue;
    body().add<OfferCard>(context, checkout, *pack, 1, buy(pack)).place({x, -120});
    x += 279;
  }
  std::vector<const Product*> units = player.offers.getProducts("units_shop");
  for (int i = 0; i < 3 && !units.empty(); ++i) {
    const Product* pack = player.random.pick(units);
    std::erase(units, pack);
    Group& place = body().add<Group>();
    place.place({279 * float(i - 1), 166});
    place.scale(0.92f);
    place.add<UnitsCard>(context, checkout, *pack, false, buy(pack));
  }
}

}
