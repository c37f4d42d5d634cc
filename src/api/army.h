// An army as it travels between players and server. It has two text forms: "{1,25,1,3,7},{5,12,0,4,4}"
// (group, unit, automatic, x, y), and a JSON list.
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
  int group = 1, unit = 0;  // group from 1; unit: id in the dictionary
  bool isAuto = false;      // given for this battle: losing it costs nothing
  int x = 1, y = 1;         // cell of the map on which armies are placed
  bool operator==(const ArmyEntry&) const = default;
};
using Army = std::vector<ArmyEntry>;
constexpr int ARMY_FIELD = 9;  // cells along each side of the map on which armies are placed

inline void fields(Fields& f, ArmyEntry& e) {
  f("unitGroup", e.group, 1, core::ARMY_GROUPS)("unitDictID", e.unit, 1, e.LAST_UNIT);
  f("x", e.x, 1, e.FARTHEST)("y", e.y, 1, e.FARTHEST);
  f.maybe("isAuto", e.isAuto);
}

std::string writeArmy(const Army&);
std::optional<Army> readArmy(std::string_view);  // reads either form; nothing: it is invalid

}
