// What the player buys and sells at the home base: upgrades, buildings, land, units and research.
//
// This folder, `home`, contains the rules of the home base, without pictures. The folder `base` shows the base.
//
// `kind` is always a kind of building: its id in the dictionary.
//
// Some functions tell what a thing costs and what prevents the purchase. Ask them again instead of storing their
// results: these change while a window is open, for example when an upgrade ends.
// The [[nodiscard]] functions carry out a deal: they check it, take the price, and save everything in one
// transaction. If they return false or 0, nothing has changed.
#pragma once
#include <optional>
#include <vector>

#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace player {
struct Building;
}

namespace home {

// --- upgrades

struct Upgrade {
  store::Price price;
  player::Time time = 0;  // s
  enum State {
    available,
    running,
    busy,         // too many buildings are being upgraded
    levelNeeded,  // of the headquarters; for a warehouse, of a factory
    last,         // the building can never reach a higher level
  } state = available;
  bool isAvailable() const { return state == available; }
  std::optional<store::Price> priceIfAny() const {  // nullopt: there is no higher level
    return state == last ? std::nullopt : std::optional(price);
  }
};
Upgrade upgradeOf(const player::Player&, const player::Building&);  // to the next level
[[nodiscard]] bool startUpgrade(player::Player&, int buildingId);

// If the player paid steel for an allied factory, they can't upgrade it beyond level 5 until they buy the
// higher levels in the shop. True if this factory is at that limit.
bool areLevelsClosed(const player::Building&);
// Removes that limit and starts the upgrade to level 6, which takes one second. If this factory isn't at the
// limit, another one is upgraded instead. The shop has already taken the price.
[[nodiscard]] bool openLevels(player::Player&, int buildingId);

// --- buildings and land

struct Construction {
  enum State {
    buy,             // the player can buy the building now
    notEnough,       // the player can't pay
    busy,            // too many buildings are being upgraded
    hqLevelNeeded,   // the headquarters don't allow it, or allow no more of this kind
    warehouseLimit,  // the headquarters allow no more warehouses
    prebuilt,        // the player has one in stock, so it costs nothing
    comingSoon       // isn't for sale
  } state = buy;
  store::Price price;
  int hqLevel = 0;           // if hqLevelNeeded: the level that would allow it; 0: no level is high enough
  int stock = 0, parts = 0;  // buildings that can be placed for free, and parts collected for another one
  int research = 0;          // if all units of this factory are locked: a research that the first one needs
};
std::vector<int> constructionMenu(const player::Player&);  // dictionary ids in the order of the menu
Construction constructionOf(const player::Player&, int kind);
// Takes the price, or one building of the player's stock. Returns the building's id. Checks no limits, because
// some windows also sell headquarters and warehouses that the menu refuses. Pass a new row, or the saved row of the
// building that the player has just placed. Only now is it paid for.
[[nodiscard]] int build(player::Player&, player::Building);
// Its units in production move to another factory, or are refunded.
[[nodiscard]] bool removeBuilding(player::Player&, int buildingId);
// Adds the next piece of land for its price (HomeBase::landPrice), if the headquarters allow more land.
[[nodiscard]] bool buyLand(player::Player&);

// --- units

std::vector<int> missingResearch(const player::Player&, const store::dict::Unit&);
std::vector<const store::dict::Unit*> unlockedBy(const player::Player&, int research);
bool isUnitLocked(const player::Player&, const store::dict::Unit&, int kind);
// Orders units, if the warehouses have room for all. Doesn't check whether they are locked. The factory that is
// free first makes them.
[[nodiscard]] bool orderUnits(player::Player&, int dictUnitId, int count);
// Of the units of this kind in production, cancels the one that was ordered last and refunds its price. Queued units
// stay.
[[nodiscard]] bool cancelUnit(player::Player&, int dictUnitId);
store::Price salePriceOf(const store::dict::Unit&);  // half of the purchase price
// Sells up to `count` units that are ready. Returns how many were sold.
[[nodiscard]] int sellUnits(player::Player&, int dictUnitId, int count);

// --- research

struct ResearchState {
  enum State {
    available,
    queued,
    running,
    done,
    busy,            // the laboratory works on another research
    levelNeeded,     // of the laboratory
    researchNeeded,  // see `needed`
  } state = available;
  // Id of a research that must be finished before this one; 0: none. Not set in the state `busy`.
  int needed = 0;
};
ResearchState researchOf(const player::Player&, int dictResearchId, int laboratory);
store::Price priceOf(const store::dict::Research&);
[[nodiscard]] bool startResearch(player::Player&, int dictResearchId, int laboratory);

}
