#include "campaign/army_draft.h"

#include <algorithm>

#include "core/constants.h"
#include "player/army.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

using battle::PlacedUnit, core::Family;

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
  stock.clear();
  for (const player::Unit& unit : player.army.units)
    if (unit.status == player::Unit::ready) ++stock[unit.dict_unit_id];
}

int ArmyDraft::groupKey(int kind) const {
  const Family family = player.dict.units[kind].armyFamily();
  return family == Family::aircraft ? 1000 + kind : int(family);
}

std::vector<ArmyDraft::Group> ArmyDraft::groups() const {
  std::vector<Group> all;
  all.resize(std::size_t(groupCount));
  for (const PlacedUnit& unit : units) ++all[std::size_t(unit.group - 1)].units[unit.kind];
  return all;
}

int ArmyDraft::addGroup() { return groupCount < core::ARMY_GROUPS ? ++groupCount : 0; }

bool ArmyDraft::canJoin(int kind, const Group& group) const {
  const int total = group.total();
  if (total > 0 && groupKey(group.units.begin()->first) != groupKey(kind)) return false;
  int extraUsed = 0;
  for (const Group& other : groups()) extraUsed += std::max(0, other.total() - core::GROUP_SIZE);
  const bool isPlane = player.dict.units[kind].armyFamily() == Family::aircraft;
  return total < core::GROUP_SIZE || (isPlane && extraUsed < extraAircraft);
}

int ArmyDraft::groupWithRoom(int kind) const {
  const std::vector<Group> all = groups();
  const auto found = std::ranges::find_if(all, [&](const Group& group) { return canJoin(kind, group); });
  return found != all.end() ? int(found - all.begin()) + 1 : 0;
}

ArmyDraft::Result ArmyDraft::place(int kind, int& group, core::Cell cell) {
  const store::dict::Unit& unit = player.dict.units[kind];
  if (unit.id == 0 || unplaced(kind) < 1) return noRoom;
  if (unit.weight > freeWeight(unit.armyFamily())) return tooHeavy;

  group = std::clamp(group, 1, groupCount);
  const std::vector<Group> all = groups();
  if (!canJoin(kind, all[std::size_t(group - 1)])) {
    const auto empty = std::ranges::find(all, 0, &Group::total);
    const int fresh = empty != all.end() ? int(empty - all.begin()) + 1 : addGroup();
    if (fresh == 0) return noRoom;
    group = fresh;
  }
  units.push_back({.kind = kind, .group = group, .cell = cell});
  return placed;
}

void ArmyDraft::remove(std::size_t unit) { units.erase(units.begin() + std::ptrdiff_t(unit)); }

int ArmyDraft::lend(int kind) {
  units.insert(units.end(), core::GROUP_SIZE, {.kind = kind, .group = groupCount, .isLent = true});
  return addGroup();
}

void ArmyDraft::removeLent(int group) {
  std::erase_if(units, [group](const PlacedUnit& unit) { return unit.isLent && unit.group == group; });
}

void ArmyDraft::returnLent(std::span<const PlacedUnit> lent) {
  auto first = units.begin();
  for (; !lent.empty(); lent = lent.subspan(core::GROUP_SIZE)) {
    const store::dict::Unit& unit = player.dict.units[lent[0].kind];
    const bool isFree = groups()[std::size_t(lent[0].group - 1)].total() == 0;
    if (isFree && core::GROUP_SIZE * unit.weight <= freeWeight(unit.armyFamily()))
      first = units.insert(first, core::GROUP_SIZE, lent[0]) + core::GROUP_SIZE;
  }
}

bool ArmyDraft::isLent(int group) const {
  return std::ranges::any_of(units,
                             [group](const PlacedUnit& unit) { return unit.isLent && unit.group == group; });
}

bool ArmyDraft::hasOwnUnits() const { return !std::ranges::all_of(units, &PlacedUnit::isLent); }

int ArmyDraft::countOf(int kind) const { return int(std::ranges::count(units, kind, &PlacedUnit::kind)); }

int ArmyDraft::unplaced(int kind) const {
  const auto owned = stock.find(kind);
  if (owned == stock.end()) return 0;
  int left = owned->second;
  for (const PlacedUnit& unit : units) left -= unit.kind == kind && !unit.isLent;
  return left;
}

int ArmyDraft::freeWeight(Family family) const {
  if (family < Family::vehicle || family > Family::aircraft) family = Family::vehicle;
  int left = weightLimits[std::size_t(family)];
  for (const PlacedUnit& placed : units)
    if (const store::dict::Unit& unit = player.dict.units[placed.kind]; unit.armyFamily() == family)
      left -= unit.weight;
  return left;
}

bool ArmyDraft::canFight() const { return total() > count(Family::aircraft); }

int ArmyDraft::count(Family family) const {
  return int(std::ranges::count_if(
      units, [&](const PlacedUnit& unit) { return player.dict.units[unit.kind].armyFamily() == family; }));
}

bool ArmyDraft::satisfies(const store::dict::MissionLimit& limit) const {
  return (limit.unit_id == 0 ? count(Family(limit.type)) : countOf(limit.unit_id)) >= limit.count;
}

}
