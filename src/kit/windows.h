// Opens windows by request. At the start, each part of the game registers the windows that it owns. Then all
// other parts can open them without including their headers:
//   windows.add<open::HQ>([&](Group& view, const open::HQ& hq) -> Node* { ... });  // the owner
//   windows.open(open::HQ{.building = id});                                        // any other part
// Requests that nobody has registered do nothing and return null. Other headers declare more requests, for
// example base/open_base.h.
#pragma once
#include <any>
#include <functional>
#include <unordered_map>

#include "engine/app.h"
#include "player/offer.h"
#include "player/prizes.h"
#include "store/goods.h"

namespace kit {

struct WindowOpens {};  // sent when a window opens; a lesson that points at a control ends then

class Windows {
 public:
  explicit Windows(engine::App& app) : app(app) {}

  template <class Request>
  using Open = std::function<engine::Node*(engine::Group& view, const Request&)>;

  template <class Request>
  void add(Open<Request> open) {
    openers[&key<Request>] = std::move(open);
  }
  // Opens the window for a request. `view`: its parent; null: the visible scene or overlay. Returns the
  // window, or null if no window opens or if it opens later.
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
  engine::Group& present() const;  // the parent for new windows: the overlay, else the scene, else the stage

  bool isAnyOpen() const;
  int opened() const { return count; }  // grows each time a window opens
  // `mayCover`: the window may cover others although the player hasn't just touched the screen.
  void windowOpened(engine::Node& window, bool mayCover = false);
  void windowClosed(engine::Node& window);
  // After holdSurprises(), whenFree() opens no window until releaseSurprises() is called or `lesson` is
  // removed.
  void holdSurprises(engine::Node& lesson);
  void releaseSurprises(engine::Node& lesson);
  void goodsShown(engine::Node& goods);  // goods that the player has received, shown until `goods` is removed
  bool isShowingGoods() const;
  // Opens a window that the player hasn't asked for. Waits until no window, lesson or received goods are
  // visible, and the player hasn't touched the screen for a second.
  void whenFree(engine::Owner&, std::function<void()> open);
  bool isSurprise() const { return surprise; }  // true while whenFree() opens a window

 private:
  template <class Request>
  static constexpr char key = 0;  // its address identifies the type
  engine::App& app;
  std::unordered_map<const void*, std::any> openers;
  using Seen = std::vector<engine::Ref<engine::Node>>;
  static void removeFrom(Seen&, const engine::Node&);  // also removes all destroyed nodes
  static bool isAny(const Seen&);
  // Logs an error if the window lies below another one, or covers one that it may not cover.
  void reportOverlap(const engine::Node& window, bool mayCover) const;
  Seen openWindows, lessons, shownGoods;
  int count = 0;
  bool surprise = false;
};

namespace open {

// Windows of buildings; `building`: id of the player's building, not of its kind
struct HQ {
  int building = 0;
};
struct WeaponFactory {
  int building = 0;
};
struct Research {
  int building = 0;
  int wanted = 0;  // id of the research that the player is looking for; lessons point to no other research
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
struct Army {};
struct WarehouseExcess {};  // the player owns more units than the warehouses hold
struct HQLimits {           // explains the limits that the headquarters set
  int kind = 0;  // dictionary id of the building to build or upgrade; 0: the player wanted more land
};

// shop
struct Shop {
  enum Section { medals, resources } section = medals;
};
struct NoMoney {
  store::Currency currency = store::Currency::balance;
  std::int64_t needValue = 0;  // the missing amount
  // `packs`: packs of the missing resource. `headquarters`: if medals are missing, one offer that contains a
  // headquarters and land. `packsAlone`: packs, without a button that leads to the shop.
  enum Offer { packs, headquarters, packsAlone } offer = packs;
};
struct TechShop {
  std::optional<player::Offer> offer;
};
struct TanksOffer {};
struct PremiumBonuses {          // the advantages of premium
  std::function<void()> bought;  // called when the player has bought premium time here
};
struct Premium {};  // periods and prices of premium
struct FreePremium {};
struct MorePrizes {  // tells that premium players get this prize twice
  store::Goods prize;
  std::function<void()> bought;
  std::function<void()> refused;  // called if the player closes the window without buying premium
};
struct AdditionalHQ {};
struct SpecialOffer {
  player::Offer offer;
  bool isEmbedded = false;  // shown as a page of the units shop, without a close button
};
struct RailwayOffer {};  // sells the second railway track
struct SecondHQ {};
struct MedalsShop {};   // packs of medals, and a building that comes with more land
struct PacksShop {};    // packs of resources and packs of units
struct GadgetBoxes {};  // bought with medals; a prize wheel decides what is inside
struct Boost {          // asks whether to pay a horn to end a wait, or sells horns
  std::function<void()> confirmed;
};
struct Banner {        // an advert for another game, if the server has any
  bool isNew = false;  // only an advert that the player hasn't seen
};
struct FreeCoins {};  // coins for installing other games
// Asks the server for the player's next promo code, if it is time for one, and shows it. The window opens
// later, so open() always returns null.
struct PromoTicket {
  bool isQuiet = false;  // no window opens; the player finds the code in the settings window
};

// Generals, quests
struct Generals {};
struct GlobalMissions {
  int quest = 0;  // the quest to show first; 0: the running one
};
struct GeneralLevelup {
  int general = 0;  // id of the general in the saved game, not in the dictionary
};
struct ClanSpoils {};  // asks the server what a clan member gets for an online victory, and then shows it
struct DueEvent {};    // announces a running timed event; each event at most once a day

// Awards, notices, clans
struct Congratulation {
  enum Subject { upgraded, researched } subject = upgraded;
  int id = 0;  // dictionary id of the building or the research
  int level = 0;
};
struct Award {
  enum Battle { task, netplay, top } battle = task;
  bool isDemo = false;             // shows what could be won
  player::PrizeBoxes prizes = {};  // which the player already has
};
struct BattlePrize {};  // the prize wheel after an online victory or draw
struct GiftsBuy {
  bool isEmbedded = false;  // shown as a page of the units shop, without a close button
};
// Another player's gift, if one waits on the server. The window opens later, so open() always returns null.
struct GiftsReceive {};

struct Invites {         // shows new invitations to become friends, and answers to the player's own
  bool isAbove = false;  // true: opens above other windows; false: waits until they have closed
};

// Battles and results
struct OnlineWindow {
  // race: the clan war; royal: the leaders' war; best: the battle of the best players
  enum Tab : std::uint8_t { game, clans, race, cup, royal, best } tab = game;
};
struct EnemyArmy {};
struct OnlineWinBonus {
  int steel = 0;  // which the player already has; with premium time, twice as much
};
struct PiecesReward {
  int building = 0, parts = 0;  // `building`: dictionary id
};
struct TesterReward {
  int building = 0;
  std::string text;
};

// social
struct Nickname {};
struct Rate {};
struct Share {};
struct Community {};  // opens the game's page on a social network in the browser
struct Duels {};
struct Translate {};  // asks the player to help with translations
struct Poll {};       // opens after the server has sent the questions
struct Settings {};
struct PromoCodes {};        // a page of the settings; its middle is at the parent's origin
struct RestorePurchases {};  // asks the app store for earlier purchases; open() always returns null

}

}
