#pragma once
#include <map>
#include <optional>
#include <vector>

#include "player/player_module.h"
#include "store/columns.h"
#include "store/table.h"

namespace player {

struct Unit {
  int id = 0;
  int dict_unit_id = 0;
  // ready: in the army; produced: waits at the factory; inBattle: comes home unless it falls.
  enum { queued = 0, ready = 1, inProduction = 2, produced = 3, inBattle = 4 };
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
class Army : PlayerModule {
 public:
  Army(Player&, store::Store&);

  store::Table<Unit> units;
  store::Table<Research> researches;

  std::vector<const Unit*> getAllUnits(int status) const;
  std::vector<const Unit*> getBuildingUnits(int buildingId, std::optional<int> status = {}) const;
  bool isResearched(int dictResearchId) const;
  int addUnitsNumber(int dictUnitId, int number, int status = Unit::ready);

  // The player's units in a battle stay his rows, and what he paid for others is remembered, so that nothing is lost
  // when the game ends in the middle of it.
  using Counts = std::map<int, int>;  // by the dictionary's ids
  // Of those that are ready, as many as there are. `hire` is paid for a ready army.
  [[nodiscard]] bool sendToBattle(const Counts&, const Price& hire = {});
  [[nodiscard]] bool buryFallen(const Counts& left);  // whoever isn't among these
  // Lost, with what was paid for it. Who is left may try again, and is gone only when the battle is ended; an army that
  // fell whole fights in another try all the same.
  [[nodiscard]] bool loseBattle(const Counts& left);
  [[nodiscard]] bool endBattle(const Counts& back);  // these come home, whoever else went is gone
  struct Home {
    int units = 0;
    Price hire;            // is his again
    bool wasLost = false;  // the battle, before the game ended
    explicit operator bool() const { return units > 0 || hire.amount > 0 || wasLost; }
  };
  Home comeHome();  // all that is left of a battle that nobody ended
};

}
