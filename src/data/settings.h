#pragma once
#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "data/setting_keys.h"

namespace data {

class Store;

// Raised on the bus after a setting was saved. Of a text only the name is told.
struct SettingChanged {
  std::string_view name;
  std::int64_t value = 0, old = 0;
};

class Settings {
 public:
  explicit Settings(Store& store);

  std::int64_t getSetting(NumberKey key) const { return numbers[key.place].value; }
  const std::string& getText(TextKey key) const { return texts[key.place].value; }
  nlohmann::json getJson(TextKey key) const;  // null when the text is no JSON

  bool setSetting(NumberKey, std::int64_t value);
  bool setSetting(TextKey, std::string_view value);
  bool setJson(TextKey, const nlohmann::json& value);
  bool addSettingValue(NumberKey, std::int64_t value);  // negative: takes away

  // Keys with a number in their name: number("quest_kills", 3). A name nobody used before starts at 0.
  NumberKey number(std::string_view family, int n);

 private:
  friend class Store;
  template <class Value>
  struct Slot {
    std::string name;
    int row = 0;
    Value value{};
  };
  Store& store;
  std::vector<Slot<std::int64_t>> numbers;
  std::vector<Slot<std::string>> texts;
};

}
