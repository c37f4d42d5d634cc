// What the player can build, upgrade, produce, research and sell at the home base, and what prevents it.
#pragma once
#include <vector>

#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace player {
struct Building;
}

namespace home {

// What these functions return can soon be out of date, because time runs on while a window is open.

struct Upgrade {
  store::Price price;
  player::Time time = 0;
  // False: the building is being upgraded, a limit is reached, or this is the last level.
  bool isAvailable = false;
  bool isLast = false;  // there is no higher level
};
Upgrade upgradeOf(const player::Player&, const player::Building&);
[[nodiscard]] bool startUpgrade(player::Player&, int building);  // takes the price

// An allied factory that was paid for with steel stops at level 5, until the player buys the higher levels in
// the shop. True if this factory has to stop now.
bool areLevelsClosed(const player::Building&);
// Unlocks the higher levels of this factory. If it is gone or needs no unlocking, another factory that has to
// stop is unlocked instead. Returns false if there is none.
[[nodiscard]] bool openLevels(player::Player&, int building);

struct Construction {
  enum State { buy, notEnough, busy, hqLevelNeeded, warehouseLimit, prebuilt, comingSoon } state = buy;
  store::Price price;
  int hqLevel = 0;           // headquarters level that is needed; 0: none, or no level helps
  int stock = 0, parts = 0;  // buildings of this kind in stock, which cost nothing, and parts of the next one
  int research = 0;          // research without which this factory can't produce anything; 0: none
};
std::vector<int> constructionMenu(const player::Player&);  // dictionary ids in the order of the menu
Construction constructionOf(const player::Player&, int dictBuildingId);

std::vector<int> missingResearch(const player::Player&, const store::dict::Unit&);
std::vector<const store::dict::Unit*> unlockedBy(const player::Player&, int research);
bool isUnitLocked(const player::Player&, const store::dict::Unit&, int dictBuildingId);
// Takes the price. Returns false if the player can't pay, the unit is locked or the warehouses are full.
[[nodiscard]] bool orderUnit(player::Player&, int dictUnitId, int building);
// Takes the price. Any factory of the right kind then produces the units.
[[nodiscard]] bool orderUnits(player::Player&, int dictUnitId, int count);
store::Price salePriceOf(const store::dict::Unit&);  // half of the purchase price
// Sells units of the army and returns how many were sold.
[[nodiscard]] int sellUnits(player::Player&, int dictUnitId, int count);

struct ResearchState {
  enum State { available, queued, running, done, busy, levelNeeded, researchNeeded } state = available;
  int needed = 0;  // research that must be finished first, even if a laboratory level is missing, too
};
ResearchState researchOf(const player::Player&, int dictResearchId, int laboratory);
[[nodiscard]] bool startResearch(player::Player&, int dictResearchId, int laboratory);

}
