// Chooses the cells to which the units of a group go, so that they don't all go to the same one.
#pragma once
#include <optional>
#include <vector>

#include "battle/map.h"
#include "battle/unit.h"

namespace battle {
struct World;

core::MapPoint centreOf(const std::vector<Unit*>&);  // as seen on the screen

class GroupGoals {
 public:
  GroupGoals(const World&, Side, const std::vector<Unit*>& group);

  // For a move: a cell near `to` for each of the movers, which belong to the group. Each unit keeps its place in
  // the group, but the units of a wide group move closer together (BattleRules::groupRadius).
  std::vector<core::Cell> forMove(core::Cell to, const std::vector<Unit*>& movers);
  // For an attack: the cell to which this unit of the group drives.
  core::Cell forAttack(const Unit& target, const Unit& attacker);

 private:
  using Area = core::Grid<std::uint8_t>;
  std::optional<core::Cell> roomNear(core::Cell, const Unit&, const Area& within = {}, int zone = 0) const;
  core::Cell openBeside(core::Cell to, core::Cell from, Mover) const;

  const World& world;
  const std::vector<Unit*>& group;
  const core::MapPoint middle;
  // The places and goals of other units of this side, and the goals chosen here.
  std::vector<core::Cell> taken;
};

}
