#include "campaign/army_draft.h"

#include <algorithm>

#include "core/constants.h"
#include "player/army.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

using core::Family;

int ArmyDraft::Group::total() const {
  int sum = 0;
  for (const auto& [unit, count] : units) sum += count;
  return sum;
}

ArmyDraft::ArmyDraft(const player::Player& player, WeightLimits weightLimits, int extraAircraft)
    : player(player), weightLimits(weightLimits), extraAircraft(std::max(0, extraAircraft)) {
  countUnits();
}

void ArmyDraft::countUnits() {
  stock = lent;
  for (const player::Unit& unit : player.army.units)
    if (unit.status == player::Unit::ready) ++stock[unit.dict_unit_id];
}

int ArmyDraft::groupKey(int kind) const {
  const Family family = player.dict.units[kind].armyFamily();
  return family == Family::aircraft ? 1000 + kind : int(family);
}

int ArmyDraft::addGroup() {
  if (int(list.size()) >= core::ARMY_GROUPS) return 0;
  list.emplace_back();
  return int(list.size());
}

ArmyDraft::Result ArmyDraft::place(int kind, int& group) {
  const store::dict::Unit& unit = player.dict.units[kind];
  if (unit.id == 0 || unplaced(kind) < 1) return noRoom;
  if (unit.weight > freeWeight(unit.armyFamily())) return tooHeavy;

  Group& chosen = list[std::clamp(group, 1, int(list.size())) - 1];
  const int total = chosen.total();
  const bool isAlike = total == 0 || std::ranges::any_of(chosen.units, [&](const auto& held) {
                         return held.second > 0 && groupKey(held.first) == groupKey(kind);
                       });
  int extraUsed = 0;
  for (const Group& other : list) extraUsed += std::max(0, other.total() - core::GROUP_SIZE);
  const bool hasRoom =
      total < core::GROUP_SIZE || (unit.armyFamily() == Family::aircraft && extraUsed < extraAircraft);
  if (!isAlike || !hasRoom) {
    const auto empty = std::ranges::find(list, 0, &Group::total);
    const int fresh = empty != list.end() ? int(empty - list.begin()) + 1 : addGroup();
    if (fresh == 0) return noRoom;
    group = fresh;
  }
  ++list[group - 1].units[kind];
  return placed;
}

void ArmyDraft::remove(int kind, int group) {
  if (group < 1 || group > int(list.size())) return;
  const auto held = list[group - 1].units.find(kind);
  if (held != list[group - 1].units.end() && held->second > 0) --held->second;
}

int ArmyDraft::lend(int kind, int count) {
  lent[kind] += count;
  countUnits();
  list.back().units[kind] += count;
  return int(list.size());
}

void ArmyDraft::removeLent(int group) {
  if (group < 1 || group > int(list.size())) return;
  for (const auto& [kind, count] : list[group - 1].units) lent[kind] -= count;
  countUnits();
  list[group - 1].units.clear();
}

int ArmyDraft::countOf(int kind) const {
  int sum = 0;
  for (const Group& group : list)
    if (const auto held = group.units.find(kind); held != group.units.end()) sum += held->second;
  return sum;
}

int ArmyDraft::unplaced(int kind) const {
  const auto owned = stock.find(kind);
  return owned == stock.end() ? 0 : owned->second - countOf(kind);
}

int ArmyDraft::freeWeight(Family family) const {
  if (family < Family::vehicle || family > Family::aircraft) family = Family::vehicle;
  int used = 0;
  for (const Group& group : list)
    for (const auto& [unit, count] : group.units)
      if (player.dict.units[unit].armyFamily() == family) used += player.dict.units[unit].weight * count;
  return weightLimits[std::size_t(family)] - used;
}

int ArmyDraft::total() const {
  int sum = 0;
  for (const Group& group : list) sum += group.total();
  return sum;
}

bool ArmyDraft::canFight() const { return total() > count(Family::aircraft); }

int ArmyDraft::count(Family family) const {
  int sum = 0;
  for (const Group& group : list)
    for (const auto& [unit, count] : group.units)
      sum += player.dict.units[unit].armyFamily() == family ? count : 0;
  return sum;
}

bool ArmyDraft::satisfies(const store::dict::MissionLimit& limit) const {
  return (limit.unit_id == 0 ? count(Family(limit.type)) : countOf(limit.unit_id)) >= limit.count;
}

}
