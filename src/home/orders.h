#pragma once
#include <vector>

#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace player {
struct Building;
}

namespace home {

// What the player may have built, and what hinders him.
// Pure rules; whoever shows them asks anew before acting.

struct Upgrade {
  store::Price price;
  player::Time time = 0;
  bool isAvailable = false;  // else: one runs, the headquarters allow no more, or this is the last level
  bool isLast = false;       // nothing helps: no level comes after this one
};
Upgrade upgradeOf(const player::Player&, const player::Building&);
[[nodiscard]] bool startUpgrade(player::Player&, int building);  // pays for it

// An allied factory that was built for steel ends at level 5. Its further levels are sold.
bool areLevelsClosed(const player::Building&);
// That one, or any other if it is gone. False: there is none.
[[nodiscard]] bool openLevels(player::Player&, int building);

struct Construction {
  enum State { buy, notEnough, busy, hqLevelNeeded, warehouseLimit, prebuilt, comingSoon } state = buy;
  store::Price price;
  int hqLevel = 0;           // that would help; 0: none does
  int stock = 0, parts = 0;  // free buildings of this kind, and pieces of the next
  int research = 0;          // before which it has nothing to do; 0: it has
};
std::vector<int> constructionMenu(const player::Player&);  // dictionary ids in their order
Construction constructionOf(const player::Player&, int dictBuildingId);

std::vector<int> missingResearch(const player::Player&, const store::dict::Unit&);
std::vector<const store::dict::Unit*> unlockedBy(const player::Player&, int research);  // just finished
bool isUnitLocked(const player::Player&, const store::dict::Unit&, int dictBuildingId);
// Both are paid for. False also when the warehouses are full.
[[nodiscard]] bool orderUnit(player::Player&, int dictUnitId, int building);
// Any factory of their kind may build them.
[[nodiscard]] bool orderUnits(player::Player&, int dictUnitId, int count);
store::Price salePriceOf(const store::dict::Unit&);  // half of its price
// Of those in the army; how many were sold.
[[nodiscard]] int sellUnits(player::Player&, int dictUnitId, int count);

struct ResearchState {
  enum State { available, queued, running, done, busy, levelNeeded, researchNeeded } state = available;
  int needed = 0;  // the research that must be done first, also where a level is needed
};
ResearchState researchOf(const player::Player&, int dictResearchId, int laboratory);
[[nodiscard]] bool startResearch(player::Player&, int dictResearchId, int laboratory);

}
