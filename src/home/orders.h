// What the player can buy and sell at the home base: buildings, land, upgrades, units and research. What it
// costs, and what prevents it.
#pragma once
#include <vector>

#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace player {
struct Building;
}

namespace home {

// Don't store the results of the functions below. These results change while a window is open, for example
// when an upgrade ends.

struct Upgrade {
  store::Price price;
  player::Time time = 0;
  // False: the building is being upgraded, a limit is reached, or this is the last level.
  bool isAvailable = false;
  bool isLast = false;  // the building can never reach a higher level
};
Upgrade upgradeOf(const player::Player&, const player::Building&);
[[nodiscard]] bool startUpgrade(player::Player&, int building);  // the player pays for the upgrade

// If the player paid steel for an allied factory, they can't upgrade it beyond level 5 until they buy the
// higher levels in the shop. True if this factory is at that limit.
bool areLevelsClosed(const player::Building&);
// Removes that limit and starts the upgrade to level 6, which takes one second. If this factory isn't at the
// limit, another one is upgraded instead. Returns false if no factory is at the limit, or if saving fails.
[[nodiscard]] bool openLevels(player::Player&, int building);

struct Construction {
  enum State { buy, notEnough, busy, hqLevelNeeded, warehouseLimit, prebuilt, comingSoon } state = buy;
  store::Price price;
  int hqLevel = 0;           // in the state hqLevelNeeded: the needed level; 0: no level is high enough
  int stock = 0, parts = 0;  // buildings that can be placed for free, and parts collected for another one
  int research = 0;          // if all units of this factory are locked: a research that the first one needs
};
std::vector<int> constructionMenu(const player::Player&);  // dictionary ids in the order of the menu
Construction constructionOf(const player::Player&, int dictBuildingId);
// Puts a new building on its place, and takes its price or one of the player's stock. Returns its id, or 0 if
// the player can't pay. The limits only apply to the menu: the windows about headquarters and warehouses also
// sell buildings that the menu refuses. While the player drags the building, it is saved without a place and
// isn't paid for.
[[nodiscard]] int build(player::Player&, player::Building);
// Units in production move to another factory, or are refunded.
[[nodiscard]] bool removeBuilding(player::Player&, int building);
// Adds a piece of land, and takes its price (HomeBase::landPrice). Returns false if the headquarters allow no
// more land, or if the player can't pay.
[[nodiscard]] bool buyLand(player::Player&);

std::vector<int> missingResearch(const player::Player&, const store::dict::Unit&);
std::vector<const store::dict::Unit*> unlockedBy(const player::Player&, int research);
bool isUnitLocked(const player::Player&, const store::dict::Unit&, int dictBuildingId);
// Takes the price. Returns false if the player can't pay, the unit is locked or the warehouses are full. The
// unit is made in the factory that is free first, which may not be `building`.
[[nodiscard]] bool orderUnit(player::Player&, int dictUnitId, int building);
// Takes the price. Doesn't check whether the units are locked.
[[nodiscard]] bool orderUnits(player::Player&, int dictUnitId, int count);
// Cancels the unit of this kind that was ordered last, and refunds its price.
[[nodiscard]] bool cancelUnit(player::Player&, int dictUnitId);
store::Price salePriceOf(const store::dict::Unit&);  // half of the purchase price
// Returns how many units were sold.
[[nodiscard]] int sellUnits(player::Player&, int dictUnitId, int count);

struct ResearchState {
  enum State { available, queued, running, done, busy, levelNeeded, researchNeeded } state = available;
  // Id of a research that must be finished before this one; 0: none. Not set in the state `busy`.
  int needed = 0;
};
ResearchState researchOf(const player::Player&, int dictResearchId, int laboratory);
[[nodiscard]] bool startResearch(player::Player&, int dictResearchId, int laboratory);

}
