#pragma once
#include <vector>

#include "data/data.h"

namespace base {

// What the player may have built, and what hinders him.
// Pure rules; whoever shows them asks anew before acting.

struct Upgrade {
  data::Price price;
  data::Time time = 0;
  bool isAvailable = false;  // else: one runs, the headquarters allow no more, or this is the last level
};
Upgrade upgradeOf(const data::Data&, const data::Building&);
bool startUpgrade(data::Data&, int building);  // pays for it

struct Construction {
  enum State { buy, notEnough, busy, hqLevelNeeded, warehouseLimit, prebuilt, comingSoon } state = buy;
  data::Price price;
  int hqLevel = 0;           // that would help; 0: none does
  int stock = 0, parts = 0;  // free buildings of this kind, and pieces of the next
};
std::vector<int> constructionMenu(const data::Data&);  // dictionary ids in their order
Construction constructionOf(const data::Data&, int dictBuildingId);

// Units that a factory makes: its rows of cards.
struct FactoryUnit {
  int id = 0, level = 1, column = 1;
};
std::vector<FactoryUnit> factoryUnits(const data::Data&, int dictBuildingId);
std::vector<int> missingResearch(const data::Data&, const data::dict::Unit&);
std::vector<const data::dict::Unit*> unlockedBy(const data::Data&, int research);  // just finished
bool isUnitLocked(const data::Data&, const data::dict::Unit&, int dictBuildingId);
// Both are paid for. False also when the warehouses are full.
bool orderUnit(data::Data&, int dictUnitId, int building);
bool orderUnits(data::Data&, int dictUnitId, int count);  // any factory of their kind may build them
data::Price priceOf(const data::dict::Unit&);
data::Price salePriceOf(const data::dict::Unit&);       // half of it
int sellUnits(data::Data&, int dictUnitId, int count);  // of those in the army; how many were sold

struct ResearchState {
  enum State { available, queued, running, done, busy, levelNeeded, researchNeeded } state = available;
  int needed = 0;  // the research that must be done first
};
ResearchState researchOf(const data::Data&, int dictResearchId, int laboratory);
bool startResearch(data::Data&, int dictResearchId, int laboratory);

}
