#pragma once
#include <optional>
#include <vector>

#include "player/affair.h"
#include "store/columns.h"
#include "store/table.h"

namespace player {

struct Unit {
  int id = 0;
  int dict_unit_id = 0;
  // ready: in the army; produced: waits at the factory.
  enum { queued = 0, ready = 1, inProduction = 2, produced = 3 };
  int status = queued;
  Time time_start = 0, time_end = 0;
  int building_id = 0;  // the factory's row
  COLUMNS("units", dict_unit_id, status, time_start, time_end, building_id)
};

struct Research {
  int id = 0;
  int dict_research_id = 0;
  enum { queued = 0, done = 1, running = 2 };
  int status = queued;
  Time time_start = 0, time_end = 0;
  int building_id = 0;  // the laboratory's row
  COLUMNS("researches", dict_research_id, status, time_start, time_end, building_id)
};

// Units that the player owns or orders, and the research that lets him order more kinds.
class Army : Affair {
 public:
  Army(Player&, store::Store&);

  store::Table<Unit> units;
  store::Table<Research> researches;

  std::vector<const Unit*> getAllUnits(int status) const;
  std::vector<const Unit*> getBuildingUnits(int buildingId, std::optional<int> status = {}) const;
  bool isResearched(int dictResearchId) const;
  int addUnitsNumber(int dictUnitId, int number, int status = Unit::ready);
};

}
