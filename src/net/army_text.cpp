#include "net/army_text.h"

#include <charconv>

#include "net/protocol.h"
#include "net/reader.h"

namespace net {

namespace {
constexpr std::size_t MOST = 500;  // units
constexpr int GROUPS = 7, FARTHEST = 1000, LAST_UNIT = 100'000;

bool isSound(const ArmyEntry& entry) {
  return entry.group >= 1 && entry.group <= GROUPS && entry.unit >= 1 && entry.unit <= LAST_UNIT &&
         entry.x >= 1 && entry.x <= FARTHEST && entry.y >= 1 && entry.y <= FARTHEST;
}

std::optional<ArmyList> readList(const nlohmann::json& list) {
  if (!list.is_array() || list.size() > MOST) return {};
  ArmyList army;
  for (const auto& row : list) {
    ArmyEntry& entry = army.emplace_back();
    Reader reader(row);
    reader.number("unitGroup", entry.group)
        .number("unitDictID", entry.unit)
        .number("x", entry.x)
        .number("y", entry.y);
    if (!reader || !isSound(entry)) return {};
    const auto mark = row.find("isAuto");
    entry.isAuto = mark != row.end() && (*mark == true || *mark == 1);
  }
  return army;
}

}

std::string writeArmy(const ArmyList& army) {
  std::string text;
  for (const ArmyEntry& entry : army) {
    text += text.empty() ? "{" : ",{";
    for (const int value : {entry.group, entry.unit, int(entry.isAuto), entry.x})
      text += std::to_string(value) + ',';
    text += std::to_string(entry.y) + '}';
  }
  return text;
}

nlohmann::json armyJson(const ArmyList& army) {
  auto list = nlohmann::json::array();
  for (const ArmyEntry& entry : army)
    list.push_back({{"unitGroup", entry.group},
                    {"unitDictID", entry.unit},
                    {"isAuto", entry.isAuto},
                    {"x", entry.x},
                    {"y", entry.y}});
  return list;
}

std::optional<ArmyList> readArmy(std::string_view text) {
  if (text.starts_with('[')) {
    const auto list = parseJson(text);
    return list ? readList(*list) : std::nullopt;
  }
  ArmyList army;
  const char *at = text.data(), *const end = at + text.size();
  const auto take = [&](char wanted) { return at != end && *at++ == wanted; };
  while (at != end) {
    if (army.size() == MOST || (!army.empty() && !take(','))) return {};
    std::array<int, 5> values{};
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (!take(i == 0 ? '{' : ',')) return {};
      const auto [next, error] = std::from_chars(at, end, values[i]);
      if (error != std::errc()) return {};
      at = next;
    }
    if (!take('}')) return {};
    army.push_back({values[0], values[1], values[2] == 1, values[3], values[4]});
    if (!isSound(army.back())) return {};
  }
  return army;
}

}
