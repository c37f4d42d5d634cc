#pragma once
#include <optional>

#include "battlefield/field.h"
#include "battlefield/open_battle.h"
#include "core/units.h"

namespace battlefield {

// Developers ask for these on the bus; only a game started with --developer answers.
struct SpawnUnit {  // one that nearly can't be killed
  int kind = 0;
  battle::Side side = battle::Side::own;
  std::optional<core::Cell> cell = {};  // none: somewhere in the player's spawn zone
};
struct CheckMemory {};  // shows what the game uses, and begins the battle again: does it grow each time?

class DebugCommands : public engine::Owner {
 public:
  DebugCommands(engine::Group& view, Field&, const OpenBattle&);
  // Fought with instead of the placed army: every family, one group each.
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
