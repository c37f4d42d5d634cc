// Requests for Windows::open() that open a window of another part, which the opener can't see. Some headers of other
// parts declare more requests, such as base/open_base.h.
#pragma once
#include <functional>
#include <optional>

#include "kit/windows.h"
#include "player/offer.h"
#include "player/prizes.h"
#include "store/goods.h"

namespace kit::open {

// shop
struct Shop {
  enum Section { medals, resources } section = medals;
};
struct NoMoney {
  store::Currency currency = store::Currency::balance;
  std::int64_t missing = 0;  // how much the player lacks
  // `packs`: packs of the missing resource. `headquarters`: if medals are missing, one offer that contains a
  // headquarters and land. `packsAlone`: packs, without a button that leads to the shop.
  enum Offer { packs, headquarters, packsAlone } offer = packs;
};
struct UnitsShop {
  std::optional<player::Offer> offer;
};
struct Boost {  // asks whether to pay a horn to end a wait, or sells horns
  std::function<void()> confirmed;
};
struct Premium {};               // periods and prices of premium
struct PremiumBonuses {          // the advantages of premium
  store::GoodsList extra = {};   // goods that come with premium time bought here
  std::function<void()> bought;  // called when the player has bought premium time here
};
struct MorePrizes {  // tells that premium players get this prize twice
  store::Goods prize;
  std::function<void()> bought;
  std::function<void()> refused;  // called if the player closes the window without buying premium
};
struct SpecialOffer {
  player::Offer offer;
  bool isEmbedded = false;  // shown as a page of the units shop, without a close button
};
struct TanksOffer {};
struct RailwayOffer {};  // sells the second railway track
struct SecondHQ {};
struct HQPack {};
struct EnemyArmy {};
struct Banner {        // an advert for another game, if the server has any
  bool isNew = false;  // only an advert that the player hasn't seen
};
// Asks the server for the player's next promo code, if it is time for one, and shows it. The window opens
// later, so open() always returns null.
struct PromoTicket {
  bool isQuiet = false;  // no window opens; the player finds the code in the settings window
};

// generals, quests, events
struct Generals {};
struct Promotion {
  int general = 0;  // id of the general in the saved game, not in the dictionary
};
struct BigQuests {
  int quest = 0;  // the quest to show first; 0: the running one
};
struct DueEvent {};  // announces a running timed event; each event at most once a day

// online battles, clans
struct OnlineWindow {
  enum Tab : std::uint8_t { game, clans, clanWar, cup, leadersWar, best } tab = game;  // see core::Contest
};
struct Challenges {};
struct ClanSpoils {};  // asks the server what a clan member gets for an online victory, and then shows it

// prizes and gifts
struct Award {
  enum Occasion { task, netplay, top } occasion = task;
  bool isDemo = false;             // shows what could be won
  player::PrizeBoxes prizes = {};  // which the player already has
};
struct BattlePrize {};  // the prize wheel after an online victory or draw
struct OnlineWinBonus {
  int steel = 0;  // which the player already has; with premium time, twice as much
};
struct BuildingParts {
  int building = 0, parts = 0;  // `building`: dictionary id
};
struct BuildingGift {
  int building = 0, parts = 0;
  std::string text;
};
struct SendGift {
  bool isEmbedded = false;  // shown as a page of the units shop, without a close button
};
// Another player's gift, if one waits on the server. The window opens later, so open() always returns null.
struct ReceiveGift {};

// the player and other people
struct Settings {};
struct Nickname {};
struct Invites {         // shows new invitations to become friends, and answers to the player's own
  bool isAbove = false;  // true: opens above other windows; false: waits until they have closed
};
struct Rate {};
struct Share {};
struct Translate {};  // asks the player to help with translations
struct Poll {};       // opens after the server has sent the questions

// Web pages. data/addresses.json lists their addresses; without its address, a request does nothing.
struct Community {};   // the game's page on a social network
struct StorePage {};   // the game's page in the app store
struct AskForLogo {};  // tells a clan's leader to send a picture for the clan's logo to the support

}
