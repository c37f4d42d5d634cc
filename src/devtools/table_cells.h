// Converts values to JSON for the tables in content/.
#pragma once
#include <cmath>
#include <nlohmann/json.hpp>
#include <vector>

#include "store/dict_units.h"

namespace devtools {

inline nlohmann::json tableCell(float value) {  // rounded to hundredths
  const double hundredths = std::round(double(value) * 100);
  if (std::fmod(hundredths, 100) == 0) return std::int64_t(hundredths / 100);
  return hundredths / 100;
}

inline nlohmann::json tableCell(const store::dict::Point& point) {  // rounded to whole numbers
  return {std::lround(point.x), std::lround(point.y)};
}

template <class Item>
nlohmann::json tableCell(const std::vector<Item>& items) {
  auto list = nlohmann::json::array();
  for (const Item& item : items) list.push_back(tableCell(item));
  return list;
}

}
