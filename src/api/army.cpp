/*
 * Turns an army into the brace form and back, and reads the JSON form too. Writing checks no
 * ranges, but reading is all or nothing: one bad brace entry makes readArmy return nothing. Empty
 * text gives an empty army.
 */
#include "api/army.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "api/text.h"

namespace api {

namespace {
constexpr std::size_t MOST = 500;  // units

// Entries in braces bypass fields(), so their ranges are checked here.
bool isSound(const ArmyEntry& e) {
  const auto isWithin = [](int value, int last) { return value >= 1 && value <= last; };
  return core::isArmyGroup(e.group) && isWithin(e.unit, e.LAST_UNIT) && isWithin(e.x, e.FARTHEST) &&
         isWithin(e.y, e.FARTHEST);
}

}

std::string writeArmy(const Army& army) {
  std::string text;
  for (const ArmyEntry& entry : army) {
    text += text.empty() ? "{" : ",{";
    for (const int value : {entry.group, entry.unit, int(entry.isAuto), entry.x})
      text += std::to_string(value) + ',';
    text += std::to_string(entry.y) + '}';
  }
  return text;
}

std::optional<Army> readArmy(std::string_view text) {
  if (text.starts_with('[')) {
    const auto list = parseJson(text);
    Army army;
    const Visitor visit = [](Fields& f, void* into) { f.value(*static_cast<Army*>(into), MOST); };
    // The sizes must match, so that a list read only in part is rejected.
    if (!list || !readJson(*list, visit, &army).empty() || army.size() != list->size()) return {};
    return army;
  }
  Army army;
  const char *at = text.data(), *const end = at + text.size();
  const auto take = [&](char wanted) { return at != end && *at++ == wanted; };
  while (at != end) {
    // After a trailing comma the loop ends up here no more: the missing '{' below rejects the
    // text.
    if (army.size() == MOST || (!army.empty() && !take(','))) return {};
    std::array<int, 5> values{};
    for (std::size_t i = 0; i < values.size(); ++i) {
      if (!take(i == 0 ? '{' : ',')) return {};
      const auto [next, error] = std::from_chars(at, end, values[i]);
      // Catches a missing number and one too large for an int.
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
