// Who opens which window. A room that owns a window registers it at the start; anybody may ask for it:
//   windows.add<open::HQ>([&](Group& view, const open::HQ& hq) -> Node* { ... });  // its owner
//   windows.open(open::HQ{.building = id});                                        // everybody else
// A request that nobody has registered does nothing and answers "none". Rooms may ask with types of their
// own; below stand those that are asked for from further down the house than they live.
#pragma once
#include <any>
#include <functional>
#include <unordered_map>

#include "engine/app.h"
#include "player/offer.h"
#include "store/goods.h"

namespace kit {

struct WindowOpens {};  // sent on the game's bus: no lesson's light may lie over it

class Windows {
 public:
  explicit Windows(engine::App& app) : app(app) {}

  template <class Request>
  using Open = std::function<engine::Node*(engine::Group& view, const Request&)>;

  template <class Request>
  void add(Open<Request> open) {
    openers[&key<Request>] = std::move(open);
  }
  // `view`: where the window goes; unset: the scene or overlay that the player sees.
  // The answer is the open window; its onRemove tells when it has gone. None: there is no such window (now).
  template <class Request>
  engine::Node* open(const Request& request = {}, engine::Group* view = nullptr) {
    const auto found = openers.find(&key<Request>);
    if (found == openers.end()) return nullptr;
    return std::any_cast<const Open<Request>&>(found->second)(view ? *view : present(), request);
  }
  template <class Request>
  bool has() const {
    return openers.count(&key<Request>) > 0;
  }
  engine::Group& present() const;  // overlay, else scene, else the top level

  // Lessons and offers wait until the player has his hands free.
  bool isAnyOpen() const;
  int opened() const { return count; }  // so far
  // Told by each window as it opens, and whether it may cover others although the player touches nothing.
  void stands(engine::Node& window, bool mayCover = false);
  void leaves(engine::Node& window);   // it closes, but doesn't go for good
  void teaches(engine::Node& lesson);  // a lesson, or a light on what it speaks of
  void hasTaught(engine::Node& lesson);
  void celebrates(engine::Node& goods);  // for a moment
  bool isCelebrating() const;
  // What comes by itself waits until the player reads no other window and no lesson, has seen what he has got, and
  // touches nothing.
  void whenFree(engine::Owner&, std::function<void()> open);
  bool isSurprise() const { return surprise; }  // such a window opens just now

 private:
  template <class Request>
  static constexpr char key = 0;  // its address names the type
  engine::App& app;
  std::unordered_map<const void*, std::any> openers;
  using Seen = std::vector<engine::Ref<engine::Node>>;
  static void take(Seen&, const engine::Node&);  // out of the list, with those that have gone
  static bool isAny(const Seen&);
  // Logs an error when the window lies beneath another one, or covers one by itself.
  void look(const engine::Node& window, bool mayCover) const;
  Seen standing, lessons, gifts;
  int count = 0;
  bool surprise = false;
};

namespace open {

// building windows; `building` is the player's row
struct HQ {
  int building = 0;
};
struct WeaponFactory {
  int building = 0;
};
struct Research {
  int building = 0;
  int wanted = 0;  // the research that he was sent there for: no lesson about anything else
};
struct Oil {
  int building = 0;
};
struct Railway {
  int building = 0;
};
struct Warehouse {
  int building = 0;
};
struct UpgradeCompleted {
  int building = 0;
};
struct ConstructionMenu {};
struct Army {};             // army panel
struct WarehouseExcess {};  // must sell units; can't be closed
struct HQLimits {           // what the headquarters allow, and how to get more
  int kind = 0;             // dictionary id of the building that is held up by them; 0: the land
};

// shop
struct Shop {
  enum Section { medals, resources } section = medals;
};
struct NoMoney {
  store::Currency currency = store::Currency::balance;
  std::int64_t needValue = 0;  // what is missing
  // What is offered to help: packs of just that; for who wanted a headquarters or land, the two together; or
  // packs without a way to the shop.
  enum Offer { packs, headquarters, packsAlone } offer = packs;
};
struct TechShop {
  std::optional<player::Offer> offer;
};
struct TanksOffer {};
struct PremiumBonuses {          // what premium gives
  std::function<void()> bought;  // he has become a premium player
};
struct Premium {};      // its periods and prices
struct FreePremium {};  // two days of it, as a present
struct MorePrizes {     // with premium he would get this prize twice
  store::Goods prize;
  std::function<void()> bought;
  std::function<void()> refused;  // he takes the prize as it is
};
struct AdditionalHQ {};
struct SpecialOffer {
  player::Offer offer;
  bool isEmbedded = false;  // its body becomes a part of the units shop: no close button, not shown by itself
};
struct RailwayOffer {};  // the second track
struct SecondHQ {};
struct MedalsShop {};   // nothing but medals
struct PacksShop {};    // resources and units
struct GadgetBoxes {};  // for medals, with a wheel that decides
struct Boost {          // horns are short: the player decides
  std::function<void()> confirmed;
};
struct Banner {        // an advert for another game, if the server has any
  bool isNew = false;  // only one that he hasn't seen
};
struct FreeCoins {};     // for installing other games
struct PromoTicket {     // of a code, if the server has a new one for him. Comes later: the answer is always
                         // none
  bool isQuiet = false;  // he gets the code, but isn't shown it now
};

// generals, quests
struct Generals {};
struct GlobalMissions {
  int quest = 0;  // shown first; 0: the running one
};
struct GeneralLevelup {
  int general = 0;  // the player's row
};
struct ClanLevelup {};  // after a victory for the clan; opens when the server has answered
struct DueEvent {};     // of a timed event, when one is due

// awards, notices, clans
struct Congratulation {
  enum Subject { upgraded, researched } subject = upgraded;
  int id = 0;     // dictionary id of the building or the research
  int level = 0;  // upgraded: to this one
};
struct Award {
  enum Battle { task, netplay, top } battle = task;
  int place = 1;                // task: the quest's dictionary id; top: the tier that he has reached
  bool isDemo = false;          // shows what could be won
  store::GoodsList given = {};  // which the player has already: the reward of a task, or of the top list
};
struct BattlePrize {};  // a prize wheel, after a victory or a draw online
struct GiftsBuy {
  bool isEmbedded = false;  // as above
};
struct GiftsReceive {};  // from a friend, if one waits at the server. Comes later: the answer is always none

struct Invites {         // asks the server whether somebody invites him
  bool isAbove = false;  // of an open window; else it waits until that has closed
};

// battles and results
struct OnlineWindow {
  int tab = 1;  // 1 online game, 2 clans, 5 royal battle, 6 battle of the best
};
struct EnemyArmy {};
struct OnlineWinBonus {};
struct PiecesReward {
  int building = 0, parts = 0;  // dictionary id
};
struct TesterReward {
  int building = 0;
  std::string text;
};

// social
struct Nickname {};
struct Rate {};
struct Share {};
struct Community {};  // the game's page on a social network, in the system's browser
struct Duels {};
struct Translate {};  // asks the player to help with the game's texts
struct Poll {};       // asks the server for it first
struct Settings {};
struct PromoCodes {};        // fills a tab of the settings, whose middle is the origin of the given view
struct RestorePurchases {};  // asks the store for what was bought earlier; the answer is always none

}

}
