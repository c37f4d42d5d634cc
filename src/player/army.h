// The player's units and research. Also sends units into battles and brings them back.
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
  // ready: in the army; produced: finished, but still at the factory.
  enum { queued = 0, ready = 1, inProduction = 2, produced = 3, inBattle = 4 };
  int status = queued;
  Time time_start = 0, time_end = 0;
  int building_id = 0;  // id of the player's factory that makes the unit
  COLUMNS("units", dict_unit_id, status, time_start, time_end, building_id)
};

struct Research {
  int id = 0;
  int dict_research_id = 0;
  enum { queued = 0, done = 1, running = 2 };
  int status = queued;
  Time time_start = 0, time_end = 0;
  int building_id = 0;  // the laboratory that does the research
  COLUMNS("researches", dict_research_id, status, time_start, time_end, building_id)
};

class Army : PlayerModule {
 public:
  Army(Player&, store::Store&);

  store::Table<Unit> units;
  store::Table<Research> researches;

  std::vector<const Unit*> getAllUnits(int status) const;
  std::vector<const Unit*> getBuildingUnits(int buildingId, std::optional<int> status = {}) const;
  bool isResearched(int dictResearchId) const;
  int addUnits(int dictUnitId, int number, int status = Unit::ready);

  // Units in a battle stay in the table, and the price of a hired army is saved in the settings. If the game is
  // closed during the battle, cancelBattle() brings back the units and refunds the saved price.
  using Counts = std::map<int, int>;  // by dictionary id
  // Sends these numbers of ready units, or fewer if the player hasn't enough. Also takes the price of a hired
  // army from the player.
  [[nodiscard]] bool sendToBattle(const Counts&, const Price& hirePrice = {});
  [[nodiscard]] bool removeFallen(const Counts& survivors);
  // Call it after a defeat. It removes the fallen units, and cancelBattle() no longer refunds a hired army. The
  // survivors keep the status inBattle, because the player can try again. Call endBattle({}) if the player
  // gives up.
  [[nodiscard]] bool loseBattle(const Counts& survivors);
  [[nodiscard]] bool endBattle(const Counts& survivors);  // the survivors are ready for the next battle
  struct ReturnedArmy {
    int units = 0;
    Price hirePrice;       // the refunded price of a hired army
    bool wasLost = false;  // loseBattle() had been called for this battle
    explicit operator bool() const { return units > 0 || hirePrice.amount > 0 || wasLost; }
  };
  ReturnedArmy cancelBattle();  // brings back the units of a battle that wasn't ended
};

}
