// The army that a player is putting together: up to seven groups, with a maximum weight for each family of
// units.
#pragma once
#include <array>
#include <map>
#include <span>
#include <vector>

#include "battle/setup.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

class ArmyDraft {
 public:
  using WeightLimits = std::array<int, 5>;  // by family
  // A group holds up to five units. Groups of planes may exceed this by `extraAircraft` planes in total.
  ArmyDraft(const player::Player&, WeightLimits, int extraAircraft);
  void countUnits();  // call it when the player's units have changed

  enum Result { placed, tooHeavy, noRoom };
  // `group`: the selected group, from 1. If the selected group is full or the unit can't share it, the unit
  // goes into an empty or new group, and `group` gets the number of that group.
  Result place(int kind, int& group, core::Cell);
  int groupWithRoom(int kind) const;  // the first group that can take such a unit; 0: none
  void remove(std::size_t unit);      // an index in `units`
  int addGroup();                     // returns its number; 0: there are seven already
  // Fills the last group with units that the player doesn't own. Returns the number of a new, empty group.
  int lend(int kind);
  void removeLent(int group);
  // Adds lent groups again, except those whose place or weight the player's own units have taken.
  void returnLent(std::span<const battle::PlacedUnit> lent);
  bool isLent(int group) const;

  struct Group {
    std::map<int, int> units;
    int total() const;
  };
  std::vector<Group> groups() const;
  int unplaced(int kind) const;  // ready units of the player that aren't placed yet
  int freeWeight(core::Family) const;
  int total() const { return int(units.size()); }
  bool hasOwnUnits() const;  // not only lent ones
  // False for an empty army, and for planes alone: an army without ground units loses the battle.
  bool canFight() const;
  int count(core::Family) const;
  int countOf(int kind) const;
  bool satisfies(const store::dict::MissionLimit&) const;

  std::vector<battle::PlacedUnit> units;  // lent units come first, and have no cell

 private:
  int groupKey(int kind) const;  // units with the same key can share a group
  bool canJoin(int kind, const Group&) const;
  const player::Player& player;
  const WeightLimits weightLimits;
  const int extraAircraft;
  std::map<int, int> stock;  // the player's ready units by kind, placed ones included
  int groupCount = 1;
};

}
