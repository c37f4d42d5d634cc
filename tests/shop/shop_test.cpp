#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "base/open_base.h"
#include "core/tuning.h"
#include "engine/files.h"
#include "home/deals.h"
#include "kit/open_windows.h"
#include "kit/window.h"
#include "player/army.h"
#include "player/device_data.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/orders.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/wallet.h"
#include "shop/open_shop.h"
#include "shop/shop.h"
#include "shop/units_shop.h"
#include "store/goods.h"
#include "tests/kit/game.h"

namespace {

using store::Currency, shop::Checkout;
namespace open = kit::open;

struct Market : kit::Game {
  kit::Payments payments{app, context};
  shop::Shop shop{app, context, payments, app.ports().phone};
  Checkout::Outcome last = Checkout::cancelled;
  explicit Market(int party = 3) : Game(party) {
    player.setSetting("id", 7'124'151);
    server.usual = {{"result", 1}};
    payments.start();
    run(200);
  }
  const shop::Product& product(const char* name) { return *player.offers.getProduct(name); }
  Checkout::Outcome buy(const shop::Product& wanted) {
    last = Checkout::cancelled;
    shop.checkout.buy(wanted, {}, [this](Checkout::Outcome outcome) { last = outcome; });
    run(1100);
    return last;
  }
};

}

TEST(Shop, CreditsTheGoodsOfEachProduct) {
  Market game;
  const auto& player = game.player;
  const auto units = player.army.units.size();
  EXPECT_EQ(game.buy(game.product("ussrtanks")), Checkout::sold);
  EXPECT_EQ(player.army.units.size(), units + 10);
  EXPECT_EQ(player.getSetting("extra_space"), 10);
  EXPECT_TRUE(game.player.wallet.credit({{store::Goods::unit, 3, 9}}));  // prizes bring no extra room
  EXPECT_EQ(player.getSetting("extra_space"), 10);
  EXPECT_EQ(player.getSetting("show_tanks_offer"), 1);

  // horns_and_medals_1 and pack_bronze have the same key in the app store.
  const auto horns = player.wallet.amount(Currency::horns), coins = player.wallet.amount(Currency::balance);
  EXPECT_EQ(game.buy(game.product("horns_and_medals_1")), Checkout::sold);
  EXPECT_EQ(player.wallet.amount(Currency::horns), horns + 30);
  EXPECT_EQ(player.wallet.amount(Currency::balance), coins);
  EXPECT_EQ(game.buy(game.product("pack_bronze")), Checkout::sold);
  EXPECT_EQ(player.wallet.amount(Currency::balance), coins + 1500);
  EXPECT_EQ(game.buy(game.product("horns_unlim")), Checkout::sold);
  EXPECT_EQ(player.wallet.amount(Currency::horns), 1'000'000'000);

  // The base isn't open, so the headquarters isn't placed. It waits in the construction menu.
  EXPECT_EQ(game.buy(game.product("hq_and_extension_2")), Checkout::sold);
  EXPECT_EQ(player.homeBase.stockOf(35).count, 1);  // American headquarters
  EXPECT_EQ(player.homeBase.stockOf(1).count, 0);   // Soviet headquarters
  EXPECT_EQ(player.getSetting("purchased_hq"), 1);
  const auto land = player.getSetting("base_location_size");
  EXPECT_EQ(game.buy(game.product("hq_and_extension_1")), Checkout::sold);
  EXPECT_EQ(player.homeBase.stockOf(35).count, 2);
  EXPECT_EQ(player.getSetting("base_location_size"), land + 2);
  EXPECT_EQ(game.buy(game.product("missions_pack_1")), Checkout::sold);
  EXPECT_EQ(player.getSetting("mission_pack1"), 1);
  EXPECT_EQ(player.getSetting("pches"), 7);

  game.payments.buy("enemyarmyx1", {}, {}, shop::writeGoods({{store::Goods::unit, 7, 9}}));
  game.run(100);
  EXPECT_EQ(player.army.units.size(), units + 10 + 3 + 7);
  EXPECT_EQ(player.getSetting("extra_space"), 10 + 7);
}

TEST(Shop, ChargesNothingWhenThePlayerIsShort) {
  Market game;
  game.player.setSetting("badges", 3);
  EXPECT_EQ(game.buy(game.product("box_pack")), Checkout::tooPoor);
  EXPECT_EQ(game.player.wallet.amount(Currency::badges), 3);
  game.player.setSetting("badges", 5);
  EXPECT_EQ(player::buyPrizeBox(game.player).size(), 4u);
  EXPECT_EQ(game.player.wallet.amount(Currency::badges), 10);  // the first box always holds ten
}

TEST(Shop, CreditsAnOrderAfterARestart) {
  Market game;
  shop::Product offer = game.product("tanksandmedals20");
  offer.units_id = {94};
  offer.units_num = {5};
  game.appStore.outcome = engine::PurchaseReport::failed;
  EXPECT_EQ(game.buy(offer), Checkout::cancelled);
  EXPECT_EQ(game.player.getText("orders"), "{}");

  // The store was asked, and then the game ended.
  game.player.settings.setJson(
      "orders", {{"tanksandmedals20", {{"placement", "x"}, {"goods", shop::writeProduct(offer)}}}});
  game.appStore.outcome = engine::PurchaseReport::purchased;
  const auto units = game.player.army.units.size();
  const std::string prefix(game.player.edition.productPrefix);
  game.appStore.buy(prefix + "tanksandmedals20");
  game.appStore.buy("ru.quillmark.kestrovan2.medals1000");  // bought in another edition: ignored
  game.run(100);
  EXPECT_EQ(game.player.army.units.size(), units + 5);
  EXPECT_EQ(game.player.army.units.newest().dict_unit_id, 94);
  EXPECT_EQ(game.player.wallet.amount(Currency::badges), 1 + 20);

  game.appStore.buy(prefix + "medals50");  // without a saved order
  game.run(100);
  EXPECT_EQ(game.player.wallet.amount(Currency::badges), 21 + 50);
  const auto before = game.player.army.units.size();
  game.appStore.buy(prefix + "heavytanksdisco");  // the key for players with premium time
  game.run(100);
  EXPECT_GT(game.player.army.units.size(), before);
}

// The game ended before the store reported a purchase. Then the player orders the same product again.
TEST(Shop, KeepsAnOrderForEachPurchase) {
  Market game;
  constexpr const char* KEY = "enemyarmyx1";
  const auto goods = [](int unit) { return shop::writeGoods({{store::Goods::unit, 1, unit}}); };
  const auto& units = game.player.army.units;
  const auto buy = [&](int unit) {
    game.payments.buy(KEY, {}, {}, goods(unit));
    game.run(1100);
  };
  ASSERT_TRUE(player::addPurchaseOrder(game.player, KEY, {{}, goods(7)}));
  game.appStore.outcome = engine::PurchaseReport::cancelled;
  buy(8);
  EXPECT_TRUE(units.empty());
  game.appStore.outcome = engine::PurchaseReport::purchased;
  buy(9);
  EXPECT_EQ(units.newest().dict_unit_id, 9);
  game.appStore.buy(std::string(game.player.edition.productPrefix) + KEY);
  game.run(100);
  EXPECT_EQ(units.newest().dict_unit_id, 7);
  EXPECT_EQ(game.player.getSetting("pches"), 2);
}

TEST(Shop, CreditsPurchasesThatALoadedGameLacksOnce) {
  Market game;
  const std::string proof(20'000, 'a');  // some stores give long receipts
  game.player.settings.setJson("orders",
                               {{"owed",
                                 {{{"receipt", "a"}, {"key", "medals50"}, {"goods", ""}},
                                  {{"receipt", proof}, {"key", "subscription7d_real"}, {"goods", ""}},
                                  {{"receipt", "c"}, {"key", "unheard_of"}, {"goods", ""}}}}});
  game.run(300);
  game.player.setSetting("orders", game.player.getText("orders"));
  game.run(300);
  EXPECT_EQ(game.player.wallet.amount(Currency::badges), 1 + 50);
  EXPECT_EQ(game.server.count("getPremium?days=7&order=" + engine::md5Hex(proof)), 1);
  EXPECT_EQ(game.player.settings.getJson("orders")["owed"].size(), 1);
}

TEST(Shop, RestoresLastingGoods) {
  const struct {
    const char* key;
    store::NumberKey setting;
    int with, without;
  } goods[] = {{"2railroads", "track_count", 2, 1}, {"ads_disabled", "ads_disabled", 1, 0}};
  for (const auto& [key, setting, with, without] : goods) {
    Market game;
    const auto buy = [&] {
      game.shop.checkout.buyKey(key, "", {});
      game.run(1100);
      game.windows.open(shop::RestorePurchases{});
      game.run(100);
      return game.player.getSetting(setting);
    };
    game.player.setSetting(setting, without);
    game.appStore.outcome = engine::PurchaseReport::cancelled;
    EXPECT_EQ(buy(), without);
    game.appStore.outcome = engine::PurchaseReport::purchased;
    EXPECT_EQ(buy(), with);
    game.player.setSetting(setting, without);  // the same player loads another saved game
    const auto bought = game.player.getSetting("pches");
    game.buy(game.product("medals1_3"));
    game.windows.open(shop::RestorePurchases{});
    game.run(100);
    EXPECT_EQ(game.player.getSetting(setting), with);
    EXPECT_EQ(game.player.getSetting("pches"), bought + 1);
  }
}

TEST(Shop, TakesGoldOnlyForPremiumTimeThatTheServerGives) {
  Market game;
  game.player.setSetting("gold", 60);
  game.server.usual = nullptr;
  EXPECT_EQ(game.buy(game.product("subscription7d")), Checkout::cancelled);
  EXPECT_EQ(game.player.wallet.amount(Currency::gold), 60);
  game.server.usual = {{"result", 1}};
  EXPECT_EQ(game.buy(game.product("subscription7d")), Checkout::sold);
  EXPECT_EQ(game.player.wallet.amount(Currency::gold), 10);
}

TEST(Shop, OrdersThePaidPremiumTimeOfOlderVersionsOnce) {
  Market game;
  game.player.setSetting("premium_owed", 60);
  game.run(3000);
  EXPECT_EQ(game.server.count("getPremium?days=60"), 1);
  EXPECT_EQ(game.player.getSetting("premium_owed"), 0);
}

TEST(Shop, SavesPremiumTimeWithItsPayment) {
  Market game;
  game.player.setSetting("gold", 60);
  const std::int64_t end = game.player.now() + 7 * core::DAY;
  game.server.answers["getPremium"] = {{"result", 1}, {"premium_end", end}};
  EXPECT_EQ(game.buy(game.product("subscription7d")), Checkout::sold);
  EXPECT_LT(game.player.getSetting("gold"), 60);
  EXPECT_EQ(game.player.getSetting("premium_end"), end);
}

// The answer of the server got lost. The player visits another server before they come back.
TEST(Shop, TakesAnOwedPriceOnlyOnTheServerThatGavePremiumTime) {
  Market game;
  game.player.deviceData.server = "own";
  game.player.setSetting("gold", 60);
  game.server.answers["getPremium"] = nullptr;
  EXPECT_EQ(game.buy(game.product("subscription7d")), Checkout::cancelled);
  game.server.answers["getPremium"] = {{"result", 1}};
  for (const auto& [server, isPaid] : {std::pair("friends", false), {"own", true}}) {
    game.player.deviceData.server = server;
    game.player.setSetting("premium_end", isPaid ? game.player.now() + core::DAY : 0);
    game.app.bus.send(base::ArrivedHome{});
    game.run(100);
    EXPECT_EQ(game.player.getSetting("gold") < 60, isPaid) << server;
  }
  game.player.setSetting("gold", 60);
  game.server.answers["getPremium"] = nullptr;  // this time, the request got lost
  EXPECT_EQ(game.buy(game.product("subscription7d")), Checkout::cancelled);
  game.server.answers["getPremium"] = {{"result", 1}};
  game.app.bus.send(base::ArrivedHome{});
  game.run(100);
  EXPECT_EQ(game.player.getSetting("gold"), 60);
}

// The operator has taken back more gold than the player had left.
TEST(Shop, EndsAnOrderOfPremiumTimeEvenIfThePlayerIsInDebt) {
  Market game;
  game.player.setSetting("gold", 60);
  game.server.delay = 500;
  game.shop.checkout.buy(game.product("subscription7d"), {}, [](Checkout::Outcome) {});
  game.player.setSetting("gold", -5);
  game.run(1000);
  EXPECT_EQ(game.player.getSetting("gold"), -5);
  EXPECT_TRUE(player::findOrder(game.player, "premium time").empty())
      << "each visit to the base would order the time again";
}

TEST(Bonuses, PayByThePlaceInTheLeaderboard) {
  Market game;
  const struct {
    int wins, tier;
    float progress;
    bool mayTake;
  } cases[] = {{0, 5, 0, false},
               {5, 5, 0.0735f, false},
               {10, 4, 0.147f, true},
               {30, 2, 0.714f, true},
               {90, 1, 1, true}};
  game.player.setSetting("top_1_wins", 50);
  game.player.setSetting("top_50_wins", 30);
  game.player.setSetting("top_100_wins", 20);
  game.player.setSetting("top_200_wins", 10);
  for (const auto& test : cases) {
    game.player.setSetting("top_wins", test.wins);
    const auto top = game.shop.bonuses.top();
    EXPECT_EQ(top.tier, test.tier) << test.wins;
    EXPECT_NEAR(top.progress, test.progress, 0.001) << test.wins;
    EXPECT_EQ(top.mayTake(), test.mayTake) << test.wins;
  }
  std::size_t prizes = 0;
  game.windows.add<kit::open::Award>([&](auto&, const kit::open::Award& request) {
    prizes = request.prizes.own.size();
    return nullptr;
  });
  game.shop.bonuses.takeTop([] {});
  game.run(100);
  EXPECT_EQ(prizes, 4u);  // with the prizes of all lower tiers
}

TEST(Bonuses, GiveDailyUnitsOnceADay) {
  Market game;
  ASSERT_EQ(game.shop.bonuses.daily().day, 1);
  bool isGiven = false;
  const auto units = game.player.army.units.size();
  game.shop.bonuses.takeDaily([&](bool given) { isGiven = given; });
  // The player opens the shop again and asks a second time. The server refuses that.
  game.server.answers["getDailyBonus"] = {{"refused", ""}};
  game.shop.bonuses.takeDaily([](bool) {});
  game.run(100);
  EXPECT_TRUE(isGiven);
  EXPECT_FALSE(game.windows.isAnyOpen()) << "there must be no message about the connection";
  EXPECT_EQ(game.player.army.units.size(), units + 3);
  EXPECT_EQ(game.player.army.units.newest().dict_unit_id, game.player.tuning.daily_bonus[0]);
  EXPECT_FALSE(game.shop.bonuses.daily().isActive);
  game.player.setSetting("daily_bonus_last", 0);  // the server doesn't know yet that the units have arrived
  EXPECT_EQ(game.shop.bonuses.daily().day, 0);    // the game has saved when the bonus was taken
}

TEST(UnitsShop, RaisesPricesWhenPremiumTimeEnds) {
  Market game;
  game.player.setSetting("premium_end", game.player.now() + 5);
  auto& panel = game.stage.add<shop::UnitsShop>(game.context, game.shop.checkout, std::nullopt);
  const auto price = [&panel] {  // of the first pack
    for (int i = 0; i < panel.count(); ++i)
      if (auto* pack = dynamic_cast<engine::Group*>(&panel.child(i)))
        for (int k = 0; k < pack->count(); ++k)
          if (auto* button = dynamic_cast<kit::Button*>(&pack->child(k)))
            return std::string(button->label->get());
    return std::string();
  };
  const std::string cheap = price();
  game.run(3000);
  EXPECT_EQ(price(), cheap);
  game.run(4000);
  EXPECT_EQ(price(), game.payments.priceText("ussrtanks"));
  EXPECT_NE(price(), cheap);
}

TEST(Shop, OpensAndClosesEachWindow) {
  Market game(1);
  const auto check = [&](const char* name, const auto& request) {
    engine::Node* window = game.windows.open(request);
    ASSERT_TRUE(window) << name;
    const engine::Ref<engine::Node> ref = *window;
    game.run(1500);
    dynamic_cast<kit::Modal&>(*window).hide();
    game.run(1500);
    EXPECT_FALSE(ref) << name;
  };
  check("shop", open::Shop{});
  check("units", open::UnitsShop{});
  for (const Currency currency : {Currency::steel, Currency::badges, Currency::gold, Currency::horns})
    check("no money", open::NoMoney{currency, 5});
  check("premium", open::Premium{});
  check("bonuses", open::PremiumBonuses{});
  check("more prizes", open::MorePrizes{{store::Goods::steel, 5}, {}});
  check("tanks", open::TanksOffer{});
  check("railway", open::RailwayOffer{});
  check("second headquarters", open::SecondHQ{});
  check("additional headquarters", open::HQPack{});
  check("medals", shop::OpenMedalsShop{});
  check("packs", shop::OpenPacksShop{});
  for (int offer = 1; offer <= 14; ++offer) {
    game.player.offers.special_offers.add(
        {.offer_id = offer, .time_start = game.player.now(), .time_end = game.player.now() + 100});
    check("offer", open::SpecialOffer{*game.player.offers.getCurrentSpecialOffer()});
  }

  // Without horns the window sells some, and then asks its question.
  bool isConfirmed = false;
  game.player.setSetting("horns", 0);
  game.windows.open(open::Boost{[&] { isConfirmed = true; }});
  game.run(600);
  game.press(game.shop.checkout.priceText(*game.player.offers.getProducts("horns")[0]));
  EXPECT_EQ(game.player.getSetting("horns"), 50);
  game.press("Speed up");
  EXPECT_TRUE(isConfirmed);
}

// If the player closes the window, they get the prize once, not twice. During a purchase of premium time, they
// get nothing.
TEST(MorePrizesWindow, KeepsThePrizeWhilePremiumIsBought) {
  for (const bool isBuying : {false, true}) {
    Market game;
    game.appStore.outcome = engine::PurchaseReport::restored;  // this answer doesn't end the purchase
    int taken = 0;
    engine::Node* window =
        game.windows.open(open::MorePrizes{{store::Goods::unit, 5, 22}, {}, [&taken] { ++taken; }});
    game.run(1500);
    if (isBuying) game.press("gui/kit/btn-green");
    game.run(500);
    dynamic_cast<kit::Modal&>(*window).hide();
    game.run(500);
    EXPECT_EQ(taken, isBuying ? 0 : 1);
  }
}

// The construction menu shows each building from the shop's packs, in every edition.
TEST(Shop, SellsOnlyBuildingsThatCanBeBuilt) {
  for (const int party : {1, 2, 3}) {
    kit::Game game(party);
    player::Player& player = game.player;
    for (const shop::Product& product : player.dict.products)
      for (const store::Goods& item : player.offers.goodsOf(product)) {
        if (item.kind != store::Goods::buildingParts) continue;
        ASSERT_TRUE(player.wallet.credit({item}));
        EXPECT_EQ(std::ranges::count(home::constructionMenu(player), item.id), 1)
            << product.name << ", edition " << party;
      }
  }
}
