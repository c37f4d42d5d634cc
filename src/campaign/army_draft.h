#pragma once
#include <array>
#include <map>
#include <vector>

#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

// The army that a player is putting together: up to seven groups, and for each family of units a weight that
// it may not exceed. Knows no map and no picture.
class ArmyDraft {
 public:
  static constexpr int GROUPS = 7;
  using Budgets = std::array<int, 5>;  // by family
  // extraAircraft: how many planes more than five the groups may hold together.
  ArmyDraft(const player::Player&, Budgets, int extraAircraft);

  enum Result { placed, tooHeavy, noRoom };
  // group: the chosen one, from 1; a full or unlike one gives way to a new one.
  Result place(int unitId, int& group);
  void takeBack(int unitId, int group);
  void lend(int unitId, int count);  // into the last group; the player needn't own them
  void dismiss(int group);           // lent units leave; their weight is free again
  int addGroup();                    // its number; 0: there are seven

  struct Group {
    std::map<int, int> units;
    int total() const;
  };
  const std::vector<Group>& groups() const { return list; }
  int left(int unitId) const;         // of the player's ready units
  int remaining(core::Family) const;  // weight
  int total() const;
  bool canFight() const;  // planes alone hold no ground: the battle would be lost at once
  int count(core::Family) const;
  int countOf(int unitId) const;
  bool fits(const store::dict::MissionLimit&) const;

 private:
  int kind(int unitId) const;  // units of one kind share a group
  const player::Player& player;
  const Budgets budgets;
  const int extraAircraft;
  std::map<int, int> stock;
  std::vector<Group> list{1};
};

}
