#include "shop/offer_windows.h"

#include <algorithm>

#include "base/open_base.h"
#include "base/windows/limit_windows.h"
#include "home/deals.h"
#include "home/economy.h"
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
  return {.kind = kit::WindowKind::small_empty, .title = std::move(title)};
}

void addInfo(Pane info, const std::string& text) {
  info.darken(0.3f, 10);
  info.left(72).add<Picture>("gui/nii/info-icon-big", Vec{44, 45});
  info.right(18);
  info.text(text, {.size = 24, .height = 54, .colour = CREAM});
}

void addAdvantagesOfHQ(kit::Context& context, std::array<Pane, 3> lines) {
  constexpr const char* TEXTS[] = {"more_buildings_one_time", "more_buildings_number",
                                   "more_base_extendings"};
  std::array<kit::Label*, 3> words;
  for (std::size_t i = 0; i < 3; ++i) {
    auto& arrow = lines[i].left(36, 6).add<Picture>("gui/kit/arrow-right", Vec{28, 29});
    kit::shake(arrow, 700, {3, 0});
    words[i] = &lines[i].write(context.texts[TEXTS[i]], 24, CREAM, Align::left);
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
  Pane cards(body(), {612, 290}, {0, -24}), strip(body(), {606, 82}, {0, 178});
  cards.left(306).add<UnitsCard>(context, checkout, *packs.left, false, [this, packs] { buy(*packs.left); });
  cards.add<UnitsCard>(context, checkout, *packs.right, isSubscription, [this, packs] { buy(*packs.right); });
  strip.darken(0.3f, 10);
  strip.left(90).add<Picture>("gui/premium/badge", Vec{64, 64});
  strip.right(26);
  strip.text(context.texts["premium_adv"], {.size = 25, .colour = CREAM});
}

void TanksOfferWindow::buy(const Product& product) {
  sellAndHide(product, isReportedWithPlace(product.purchase_id) ? "popap_main_special" : "");
}

// --- the second track

RailwayOfferWindow::RailwayOfferWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::clanaward, .title = context.texts["special_offer"]}) {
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

  const home::Economy::Cargo cargo = home::Economy(player, app().bus).trainLoad();
  Pane halves(body(), {560, 188}, {0, 81});
  for (int times = 1; times <= 2; ++times) {
    Pane half = halves.left(248, 64);
    half.top(38).write(context.texts[times == 1 ? "getting_now" : "will_get"], 25, times == 1 ? CREAM : GOLD);
    const std::pair<store::Currency, int> loads[] = {{store::Currency::steel, cargo.steel},
                                                     {store::Currency::soldiers, cargo.soldiers}};
    for (const auto& [currency, amount] : loads) {
      kit::Card::Props props{.kind = kit::Card::Props::resource, .currency = currency};
      if (amount > 0) props.num = amount * times;
      const auto& card = half.left(124).fit<kit::Card>(context, props);
      if (times == 1) continue;
      auto& badge = body().add<Picture>("gui/award/x2-info-icon", Vec{44, 41});
      badge.place({card.x + 42, card.y - 56});
      kit::pulse(badge, {.time = 800, .range = 0.08f});
    }
  }
  body().add<Picture>("gui/kit/arrow-right", Vec{44, 46}).y = 100;

  body()
      .add<kit::Button>(context,
                        kit::plateButton(context.texts["buy"] + "  " + checkout.priceText("2railroads"),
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
  addInfo(Pane(body(), {606, 62}, {0, -138}), context.texts["build_second_hq"]);
  addBuilding(body(), context, player.edition.hqId, {-176, 0}, 260);
  Pane list(body(), {320, 174}, {140, 8});
  addAdvantagesOfHQ(context, {list.top(58), list.top(58), list});

  auto& button = body().add<kit::PriceButton>(
      context,
      kit::PriceStyle{.size = {320, 79},
                      .words = context.texts["build"],
                      .sign = "gui/building/build-icon-green",
                      .checksMoney = false},
      player.homeBase.priceOfNext(player.edition.hqId),
      [this, &game = app(), &context, hq = player.edition.hqId] {
        const auto state = home::constructionOf(player, hq).state;
        using State = home::Construction;
        const bool isAllowed = state != State::busy && state != State::hqLevelNeeded;
        game.stage().after(250, [&game, &context, hq, isAllowed] {  // by then this window has closed
          if (isAllowed)
            game.bus.send(base::NewBuilding{hq});
          else
            context.windows.currentView().add<base::HQLimitsWindow>(context, hq);
        });
        hide();
      });
  button.y = 192;
}

HQPackWindow::HQPackWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout, smallWindow(context.texts["special_offer"])) {
  addInfo(Pane(body(), {606, 62}, {0, -142}), context.texts["build_second_hq"]);
  Pane second(body(), {612, 92}, {0, -63}), first = second.left(288, 18);
  addAdvantagesOfHQ(context, {first.top(46), first, second.top(46)});
  const Product* product =
      player.offers.getProduct(app().scenes.name() == "base" ? "hq_and_extension_1" : "hq_and_extension_2");
  if (!product) return;
  Group& place = body().add<Group>();
  place.place({-4, 122});
  place.scale(0.78f);
  addBuildingOffer(place, context, checkout, *product, [this, product] { sellAndHide(*product); });
}

// --- packs

const char* MedalsWindow::chooseTag(player::Player& player) {
  const int roll = player.random.whole(1, 100);
  if (player.getSetting("pches") > 0) return roll < 30 ? "medals2" : "medals3";
  return roll < 50 ? "medals1" : "medals2";
}

MedalsWindow::MedalsWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout, {.title = context.texts["medals_purchase"]}) {
  const auto buy = [this](const Product& product) { sellAndHide(product); };
  addCards(Pane(body(), {837, 262}, {0, -112}), player.offers.getProducts(chooseTag(player)), buy);
  if (const Product* building = chooseBuildingOffer(app(), player))
    addBuildingOffer(body(), context, checkout, *building, [buy, building] { buy(*building); }).y = 176;
}

PacksWindow::PacksWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout, {.title = context.texts["packs_purchase"]}) {
  const auto buy = [this](const Product& product) { sellAndHide(product); };
  std::vector<const Product*> packs;
  for (const char* name : {"pack_ultra", "pack_bronze", "pack_starter"})
    if (const Product* pack = player.offers.getProduct(name)) packs.push_back(pack);
  addCards(Pane(body(), {837, 262}, {0, -120}), packs, buy);
  std::vector<const Product*> units = player.offers.getProducts("units_shop");
  Pane cards(body(), {837, 262}, {0, 166});
  for (int i = 0; i < 3 && !units.empty(); ++i) {
    const Product* pack = player.random.pick(units);
    std::erase(units, pack);
    Group& place = cards.left(279).add<Group>();
    place.scale(0.92f);
    place.add<UnitsCard>(context, checkout, *pack, false, [buy, pack] { buy(*pack); });
  }
}

}
