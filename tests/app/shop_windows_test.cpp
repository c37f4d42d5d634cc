// Buys everything that the windows sell for real money, in each edition. Compares the goods that the offer
// promises, that the player gets, and that the game shows afterwards. With MARKET=1, prints these goods.
#include <gtest/gtest.h>

#include <iostream>
#include <nlohmann/json.hpp>
#include <regex>

#include "base/open_base.h"
#include "base/scene/base_scene.h"
#include "base/windows/building_window.h"
#include "battlefield/open_battle.h"
#include "campaign/campaign.h"
#include "clans/award_window.h"
#include "core/constants.h"
#include "engine/widgets.h"
#include "kit/open_windows.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "progress/general_screens.h"
#include "progress/progress.h"
#include "shop/open_shop.h"
#include "shop/shop.h"
#include "social/gifts.h"
#include "tests/kit/game.h"

namespace {

using engine::Group, engine::Node, engine::Picture, engine::Vec, store::Goods;
namespace open = kit::open;

using Stock = std::map<std::string, std::int64_t>;  // numbers of goods, such as 5 for "unit t34-76"

// The map is sorted, so equal stocks give equal strings, such as "steel x500, unit t34-76 x5, ".
// The tests compare these strings, which makes a failure readable, and findPrice() uses them to
// recognise offers.
std::string list(const Stock& stock) {
  std::string text;
  for (const auto& [name, number] : stock) text += name + " x" + std::to_string(number) + ", ";
  return text;
}

// Visits parents before children. A hidden or removed node is skipped together with all that it
// contains, so only what the player can see is counted.
template <class F>  // return false to skip the node's children
void walk(Node& node, const F& see) {
  auto* group = dynamic_cast<Group*>(&node);
  if (node.visible && !node.removed() && see(node) && group)
    for (int i = 0; i < group->count(); ++i) walk(group->child(i), see);
}

// How windows show an amount: as a number in the name of a picture, or in a text.
const std::pair<std::regex, const char*> PHRASES[] = {
    {std::regex(R"(/medals-(\d+))"), "badges"},
    {std::regex(R"(/money-(\d+))"), "balance"},
    {std::regex(R"(/metal-(\d+))"), "steel"},
    {std::regex(R"(/sol-(\d+))"), "soldiers"},
    {std::regex(R"(/gold(\d\d+))"), "gold"},
    {std::regex(R"(/speedup-(\d\d+))"), "horns"},
    {std::regex(R"(for (\d+) days)"), "premium"},
    {std::regex(R"(with (\d+) days of premium)"), "premium"},
    {std::regex(R"(Extend premium by (\d+) days)"), "premium"},
    {std::regex(R"(Get (\d+) more calls)"), "backups_left"},
    {std::regex(R"((\d+) missions)"), "missions"},
};

// A game with the windows that sell goods. The order of the members matters: campaign, shop,
// generals and gifts take payments, and generals also takes the checkout of the shop, so these
// must be constructed first.
struct Market : kit::Game {
  kit::Payments payments{app, context};
  campaign::Campaign campaign{app, context, payments};
  shop::Shop shop{app, context, payments, app.ports().phone};
  progress::GeneralScreens generals{app, context, payments, shop.checkout};
  social::Gifts gifts{app, context, payments};
  explicit Market(int party, bool isPremium) : Game(party) {
    progress::addWindows(context, shop.checkout);
    clans::addAwards(context, shop.checkout);
    payments.start();
    app.scenes.add<base::OpenBase, base::BaseScene>("base", context);
    player.setSetting("id", 7'124'151);
    player.setSetting("no_tutorial", 1);
    player.setSetting("base_location_size", 2);
    player.setSetting("daily_bonus_last", player.now());
    player.setSetting("premium_end", isPremium ? player.now() + 20 * core::DAY : 0);
    // The server accepts every request that has no answer of its own, so purchases can complete.
    server.usual = {{"result", 1}};
    app.scenes.go(base::OpenBase{});
    run(5000);
  }

  // Offers depend on earlier purchases.
  void becomeNew() {
    // buyAll() calls this once for each counter, so purchases at one counter don't change the
    // offers at the next. Within a counter the purchases add up.
    player.setSetting("pches", 0);
    player.setSetting("purchased_hq", 0);
    player.setSetting("track_count", 1);
    player.setSetting("mission_pack1", 0);
  }

  // Buildings are named by their picture, because told() knows a building on an offer only by its
  // picture. Both sides must form the same name.
  std::string building(int id) const {
    return "building " + std::string(kit::buildingPicture(player.dict, id, 1));
  }

  // Counts everything the player has, under the same names that told() uses for what windows show.
  // The absolute numbers include much that isn't for sale; only the difference taken by gained()
  // matters.
  Stock owned() const {
    Stock all;
    for (const auto& row : player.settings.toJson())
      if (row.contains("int")) all[row["var"]] = row["int"].get<std::int64_t>();
    // This setting is a text, so it counts as 1 when it holds more than two characters. An empty
    // list, "[]", counts as 0.
    all["gift_purchased"] = player.getText("gift_purchased").size() > 2;
    for (const auto& unit : player.army.units) ++all["unit " + player.dict.units[unit.dict_unit_id].pic];
    for (const auto& gadget : player.generals.gadgets)
      all["gadget " + player.dict.gadgets[gadget.dict_gadget_id].name.text] += gadget.count;
    // Counts the days left of each general. The extra hour makes up for the time that passes
    // between the purchase and this count: without it, 7 days less a few seconds would be rounded
    // down to 6.
    for (const auto& general : player.generals.generals_enabled)
      all["general " + std::to_string(general.general_id)] +=
          (general.time_end - player.now() + 3600) / core::DAY;
    // Buildings in stock and buildings on the base share a name, so a purchase counts wherever the
    // building ends up.
    for (const auto& stock : player.homeBase.prebuilded) all[building(stock.dict_building_id)] += stock.count;
    for (const auto& one : player.homeBase.buildings) ++all[building(one.dict_building_id)];
    // Premium days are read from the requests to the server. The number starts at character 16,
    // right after "getPremium?days=", so a request that ends in "=30" adds 30.
    for (const std::string& question : server.asked)
      if (question.starts_with("getPremium?days=")) all["premium"] += std::atoi(question.c_str() + 16);
    return all;
  }

  // Subtracts the earlier stock from the present one. A good that has disappeared gets a negative
  // number and stays in the result, so a purchase that takes something away fails the comparison
  // too.
  Stock gained(const Stock& before) const {
    Stock more = owned();
    for (const auto& [name, number] : before) more[name] -= number;
    // A purchase may change these settings, but they aren't goods.
    for (const char* name : {"pches", "extra_space", "show_tanks_offer", "purchased_hq", "last_special_offer",
                             "last_special_offer_time_end"})
      more.erase(name);
    std::erase_if(more, [](const auto& item) { return item.second == 0; });
    return more;
  }

  // Reads the goods from what is visible inside a node. Cards state them directly. Elsewhere a
  // picture or a gadget's name tells the kind and a later text the number, or a phrase tells both.
  // Finding nothing gives an empty stock, which findPrice() takes as a sign to look in a larger
  // group.
  Stock told(Node& where) const {
    Stock all;
    std::string words, thing;  // `thing`: the goods whose number comes next
    walk(where, [&](Node& node) {
      if (auto* card = dynamic_cast<kit::Card*>(&node)) {
        using Props = kit::Card::Props;
        const auto& [kind, currency, id, number, isSpecial, goods] = card->props;
        // The currency's numeric value is the index here, so the names must stay in the order of
        // the enumerators.
        constexpr const char* PURSES[] = {"balance", "steel", "soldiers", "badges", "horns", "gold"};
        thing = kind == Props::resource         ? PURSES[int(currency)]
                : kind == Props::unit           ? "unit " + player.dict.units[id].pic
                : kind == Props::gadget         ? "gadget " + player.dict.gadgets[id].name.text
                : kind == Props::building       ? building(id)
                : kind == Props::general        ? "general " + std::to_string(id)
                : goods == Goods::baseExtension ? "base_location_size"
                : goods == Goods::missionPack   ? "mission_pack1"
                : goods == Goods::secondTrack   ? "track_count"
                                                : "thing";
        // Taking the name out of `thing` ensures that a number is counted once. A card without a
        // number leaves its name there, for a text that follows.
        if (number) all[std::exchange(thing, "")] += *number;
        // The children of a card repeat its contents as pictures and texts, and would be counted
        // twice.
        return false;
      }
      if (auto* picture = dynamic_cast<Picture*>(&node)) {
        const std::string& name = picture->name();
        words += name + ' ';
        if (name.find("units/big/") != std::string::npos) thing = "unit " + name.substr(name.rfind('/') + 1);
        if (name.starts_with("buildings-upg-screen/"))
          all["building " + name.substr(name.rfind('/') + 1)] += 1;
      }
      if (auto* text = dynamic_cast<engine::Text*>(&node)) {
        words += text->get() + ' ';
        // std::atoi reads leading digits only. With a thing pending, "5 pcs" counts as 5;
        // afterwards `thing` is empty, so a price such as "4.99 USD" isn't taken for 4 more.
        if (const int number = std::atoi(text->get().c_str()); number > 0 && !thing.empty())
          all[std::exchange(thing, "")] += number;
        // Comes after the check for a number, so that a gadget's own name can't serve as its
        // number.
        for (const auto& gadget : player.dict.gadgets)
          if (gadget.name.text == text->get()) thing = "gadget " + text->get();
      }
      return true;
    });
    // Searches all picture names and texts together, and adds up repeated matches: two pictures
    // with "/money-500" give a balance of 1000. Patterns with two digits, such as the one for
    // gold, pass over names that end in a single digit.
    for (const auto& [phrase, name] : PHRASES)
      for (std::sregex_iterator found(words.begin(), words.end(), phrase), end; found != end; ++found)
        all[name] += std::stoi((*found)[1]);
    // Unlimited horns are stored as a billion, so the stock has to grow by exactly that number.
    if (words.find("speedup-unlim") != std::string::npos) all["horns"] += 1'000'000'000;
    if (words.find("two base extensions") != std::string::npos) all["base_location_size"] += 2;
    // These two offers are known by their sentence alone. Whatever else was found in the window is
    // dropped.
    if (words.find("A second track brings twice") != std::string::npos) return {{"track_count", 1}};
    if (words.find("go to another player") != std::string::npos) return {{"gift_purchased", 1}};
    // The window tells how many missions the pack has, but the player's setting only records that
    // it was bought, so any number becomes 1.
    if (all.erase("missions")) all["mission_pack1"] = 1;
    return all;
  }
};

// A way to reach one selling window. `open` returns null when there is nothing to sell, which ends
// the visits.
struct Counter {
  std::string name;
  std::function<Node*(Market&)> open;
  bool opensNoPrizeWindow = false;  // the goods appear in the window itself, or where they are used
};

// What findPrice() returns: the text to tap, and the goods that the offer around it shows before
// the purchase.
struct Price {
  engine::Ref<Node> text;
  Stock promised;
};

// The first price on an offer that wasn't bought yet.
std::optional<Price> findPrice(Market& game, Node& window, std::set<std::string>& bought) {
  // Once this is set, the walk goes no deeper, so the first match is kept.
  std::optional<Price> found;
  walk(window, [&](Node& node) {
    auto* text = dynamic_cast<engine::Text*>(&node);
    if (found || !text || text->get().find(" USD") == std::string::npos) return !found;
    Group* offer = text->parent();
    for (int i = 0; i < offer->count(); ++i)
      if (auto* line = dynamic_cast<Picture*>(&offer->child(i));
          // The former price is crossed out.
          line && line->name() == "gui/store/price-line")
        return false;
    // The nearest group may hold only the button. Climbs one parent at a time until some goods
    // appear, but no higher than the window, so that goods of neighbouring offers are left out
    // where possible.
    Stock promised = game.told(*offer);
    while (promised.empty() && offer != &window) promised = game.told(*(offer = offer->parent()));
    // Goods and price together identify an offer. One already seen is skipped, which lets the next
    // visit reach the offer after it.
    if (!bought.insert(list(promised) + text->get()).second) return false;
    found = {*text, promised};
    return false;
  });
  return found;
}

// Scrolls each view around the node until the node can be tapped. With a view 400 high and a node
// at 1000, it jumps to 800, which puts the node in the middle; a node within the first screen
// needs 0. The clamp keeps the jump within the range at the end of the list.
void press(Market& game, Node& node) {
  for (Group* at = node.parent(); at; at = at->parent())
    if (auto* view = dynamic_cast<engine::ScrollView*>(at)) {
      const Vec place = view->content().toLocal(node.toScreen());
      const float past = place.y > view->size.y   ? place.y - view->size.y / 2
                         : place.x > view->size.x ? place.x - view->size.x / 2
                                                  : 0;
      view->jumpTo(std::clamp(past, 0.f, view->range()));
    }
  game.run(50);
  // The position must be read after scrolling and a few frames, otherwise the tap would land where
  // the node used to be.
  const Vec at = node.boundsOnScreen().centre();
  game.tap(at);
  game.run(120);
  game.tap(at);  // a hasty second tap mustn't buy anything
}

// Buys one new offer on each visit and reopens the window, because a purchase can change what it
// sells. Stops after six visits in a row without a new offer, or after 100 in all. Returns the
// number of different offers.
int buyAll(Market& game, const Counter& counter) {
  game.becomeNew();
  std::set<std::string> bought;
  for (int visit = 0, idle = 0; visit < 100 && idle < 6; ++visit) {
    // Removes horns bought on earlier visits, which may be a billion.
    game.player.setSetting("horns", 0);
    Node* window = counter.open(game);
    if (!window) break;
    // The purchase may close this window. The reference is used below only to leave the window out
    // of the search for prizes.
    const engine::Ref<Node> stands = *window;
    game.run(900);
    if (const std::optional<Price> price = findPrice(game, *window, bought)) {
      idle = 0;
      const std::string offer = counter.name + ", edition " + std::to_string(game.player.edition.party) +
                                ": " + list(price->promised);
      // Must be taken before the tap, since everything is measured against it.
      const Stock before = game.owned();
      press(game, *price->text);
      game.run(450);
      Stock shown;
      // Prizes appear in windows placed directly on the stage, so the scene and the selling window
      // are left out. merge() keeps the number it already has, so a good that two windows show
      // counts once.
      for (int i = 0; i < game.stage.count(); ++i)
        if (Node& node = game.stage.child(i); &node != game.app.scenes.current() && &node != stands.get())
          shown.merge(game.told(node));
      game.run(700);
      const Stock gained = game.gained(before);
      if (std::getenv("MARKET"))
        std::cout << offer << "\n   got " << list(gained) << "\n   saw " << list(shown) << '\n';
      // Exactly one purchase, although press() tapped twice.
      EXPECT_EQ(game.player.getSetting("pches"), before.at("pches") + 1) << offer;
      EXPECT_EQ(list(gained), list(price->promised)) << offer;
      if (!counter.opensNoPrizeWindow && !gained.contains("gift_purchased")) {
        EXPECT_EQ(list(shown), list(gained)) << offer;
      }
    } else {
      ++idle;
    }
    game.run(3000);                // until the message about premium time is gone
    for (int i = 0; i < 4; ++i) {  // closes the open windows
      // Collects the windows before hiding them, because hiding may change the tree during the
      // walk. The references tell whether a window still exists when its turn comes.
      std::vector<engine::Ref<Node>> standing;
      walk(game.stage, [&](Node& node) {
        if (dynamic_cast<kit::Modal*>(&node)) standing.push_back(node);
        return true;
      });
      if (standing.empty()) break;
      for (const auto& node : standing)
        if (node) dynamic_cast<kit::Modal&>(*node).hide();
      game.run(400);
    }
  }
  return int(bought.size());
}

}

// Runs every counter in six games: three editions, each with and without premium. The counters
// hold no state of their own, so all games share them.
TEST(ShopWindows, DeliverTheGoodsThatTheyShow) {
  using store::Currency;
  const auto ask = [](auto request) {
    return [request](Market& game) { return game.windows.open(request); };
  };
  std::vector<Counter> counters{
      {"shop", ask(open::Shop{})},
      {"units", ask(open::UnitsShop{})},
      {"premium", ask(open::Premium{})},
      {"premium bonuses", ask(open::PremiumBonuses{})},
      {"more prizes", ask(open::MorePrizes{{Goods::unit, 5, 22}, {}})},
      {"tanks", ask(open::TanksOffer{})},
      {"railway", ask(open::RailwayOffer{})},
      {"headquarters", ask(open::HQPack{})},
      {"medals", ask(shop::OpenMedalsShop{})},
      {"packs", ask(shop::OpenPacksShop{})},
      {"gadgets", ask(progress::OpenGadgetShop{})},
      {"boosts", ask(open::Boost{}), true},
      {"reinforcements",
       [](Market& game) {
         // This window opens in reply to a message and not through `windows`, so it is picked up
         // as the newest child of the stage.
         game.app.bus.send(battlefield::ReinforcementsWanted{});
         return &game.stage.child(game.stage.count() - 1);
       },
       true},
      {"enemy army", [](Market& game) {
         game.player.setSetting(
             "last_enemy_army",
             R"({"general":{"id":29,"level":2,"skills":[],"gadgets":[4,10,0]},"units":[{"unitDictID":1,"unitGroup":1,"x":1,"y":1},{"unitDictID":4,"unitGroup":1,"x":1,"y":1},{"unitDictID":1,"unitGroup":2,"x":1,"y":1}]})");
         return game.windows.open(open::EnemyArmy{});
       }}};
  // The window for missing money depends on the currency and on the amount, so badges are tried
  // with a small and a large lack.
  for (const auto& [currency, missing] :
       std::initializer_list<std::pair<Currency, int>>{{Currency::steel, 5},
                                                       {Currency::balance, 1200},
                                                       {Currency::soldiers, 4000},
                                                       {Currency::badges, 5},
                                                       {Currency::badges, 300},
                                                       {Currency::gold, 5},
                                                       {Currency::horns, 1}})
    counters.push_back({"too little", ask(open::NoMoney{currency, missing})});
  // Makes each of the offers 1 to 14 current for one day. If the game accepts none for this
  // player, the counter returns null and is skipped.
  for (int row = 1; row <= 14; ++row)
    counters.push_back({"special offer " + std::to_string(row), [row](Market& game) -> Node* {
                          game.player.offers.special_offers.add({.offer_id = row,
                                                                 .time_start = game.player.now(),
                                                                 .time_end = game.player.now() + core::DAY});
                          const auto offer = game.player.offers.getCurrentSpecialOffer();
                          return offer ? game.windows.open(open::SpecialOffer{*offer}) : nullptr;
                        }});
  int offers = 0;
  for (const int party : {1, 2, 3})
    for (const bool isPremium : {false, true}) {
      Market game(party, isPremium);
      for (const Counter& counter : counters) offers += buyAll(game, counter);
    }
  std::cout << offers << " offers\n";
  // Without a lower limit, the test would pass even if no price were found, since the checks run
  // only after a purchase.
  EXPECT_GT(offers, 600) << "the windows have shown too few offers";
}
