// An army on its way between two players and their server, in its two forms:
// "{1,25,1,3,7},{5,12,0,4,4}" (group, unit, automatic, x, y), and a JSON list.
#pragma once
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace net {

struct ArmyEntry {
  int group = 1, unit = 0;  // 1 to 7; of the dictionary
  bool isAuto = false;      // came for nothing, and costs nothing when it is lost
  int x = 1, y = 1;         // cell of the map on which armies are placed
  bool operator==(const ArmyEntry&) const = default;
};
using ArmyList = std::vector<ArmyEntry>;

std::string writeArmy(const ArmyList&);
nlohmann::json armyJson(const ArmyList&);
std::optional<ArmyList> readArmy(std::string_view);  // either form; nothing: it is none

}
