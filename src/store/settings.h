#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

#include "store/setting_keys.h"

namespace store {

class Store;

// Raised on the bus after a setting was saved. Of a text only the name is told.
struct SettingChanged {
  std::string_view name;
  std::int64_t value = 0, old = 0;
};

class Settings {
 public:
  // Keys without a row get their first value; `now` and `username` fill in what no list can know.
  Settings(Store& store, std::function<std::int64_t()> now, std::string_view username);
  ~Settings();

  std::int64_t getSetting(NumberKey key) const;
  const std::string& getText(TextKey key) const;
  nlohmann::json getJson(TextKey key) const;  // null when the text is no JSON

  bool setSetting(NumberKey, std::int64_t value);
  bool setSetting(TextKey, std::string_view value);
  bool setJson(TextKey, const nlohmann::json& value);
  bool addSettingValue(NumberKey, std::int64_t value);  // negative: takes away

  // Keys with a number in their name: number("quest_kills", 3). A name that nobody used before reads as 0.
  NumberKey number(std::string_view family, int n);

  // The stored value failed its check and reads as 0: no new start may be concluded from it.
  bool isDamaged(NumberKey key) const;

  // For backups: a list of {"var": name, "int" or "text": value}. Restoring takes known names only.
  nlohmann::json save() const;
  bool restore(const nlohmann::json& rows);

 private:
  struct Values;
  std::unique_ptr<Values> values;
};

}
