// The army of an online battle. Its text is a JSON list, or has the form "{1,25,1,3,7},{5,12,0,4,4}". The
// braces contain one ArmyEntry: group, unit, isAuto, x, y.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "api/fields.h"
#include "core/constants.h"

namespace api {

struct ArmyEntry {
  static constexpr int LAST_UNIT = 100'000, FARTHEST = 1000;
  int group = 1, unit = 0;  // group: counted from 1; unit: id in the dictionary
  bool isAuto = false;      // lent for this battle: the player's own stock loses nothing
  int x = 1, y = 1;         // cell in the zone where players place armies, not on the battle's map
  bool operator==(const ArmyEntry&) const = default;
};
using Army = std::vector<ArmyEntry>;
constexpr int ARMY_FIELD = 9;  // width and height of the zone where players place armies, in cells

inline void fields(Fields& f, ArmyEntry& e) {
  f("unitGroup", e.group, 1, core::ARMY_GROUPS)("unitDictID", e.unit, 1, e.LAST_UNIT);
  f("x", e.x, 1, e.FARTHEST)("y", e.y, 1, e.FARTHEST);
  f.maybe("isAuto", e.isAuto);
}

std::string writeArmy(const Army&);
std::optional<Army> readArmy(std::string_view);  // reads both forms; returns nothing if the text is invalid

}
