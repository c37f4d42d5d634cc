// Lets developers add units in a campaign battle, and check the memory for leaks.
#pragma once
#include <optional>

#include "battlefield/field.h"
#include "battlefield/open_battle.h"
#include "core/units.h"

namespace battlefield {

// Messages to the running battle. Only a game started with --developer listens to them.
struct SpawnUnit {  // adds a unit with so much health that it hardly dies
  int kind = 0;
  battle::Side side = battle::Side::own;
  std::optional<core::Cell> cell = {};  // empty: a random cell of the player's spawn zone
};
struct CheckMemory {};  // shows the used memory and its change since the last check, then restarts the battle

class DebugCommands : public engine::Owner {
 public:
  DebugCommands(engine::Group& view, Field&, const OpenBattle&);
  // With --developer, campaign battles without `OpenBattle::kinds` use this army: five units for each entry.
  static std::vector<int> army() {
    using namespace core::unit;
    return {MORTAR_60MM, MORTAR_60MM, C_54, GERMAN_RIFLEMAN, STUG_3, HUMMEL, HUMMEL};
  }

 private:
  void spawn(const SpawnUnit&);
  void checkMemory();
  engine::Group& view;
  Field& field;
  OpenBattle battle;
};

}
