// The player's settings: named numbers and texts in the saved game.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <span>
#include <string>
#include <string_view>

#include "store/setting_keys.h"

namespace store {

class Store;

// Sent on the bus after a setting was saved. For texts it only contains the name.
struct SettingChanged {
  std::string_view name;
  std::int64_t value = 0, old = 0;
  bool is(NumberKey key) const { return name == key.name; }
  bool isText(TextKey key) const { return name == key.name; }
};

class Settings {
 public:
  // Adds missing settings with their default values. The player's name begins as `username`.
  Settings(Store& store, std::function<std::int64_t()> now, std::string_view username);
  ~Settings();

  std::int64_t getSetting(NumberKey key) const;
  const std::string& getText(TextKey key) const;
  std::int64_t modifiedAt(NumberKey key) const;  // seconds since 1970
  nlohmann::json getJson(TextKey key) const;     // null if the text isn't JSON

  bool setSetting(NumberKey, std::int64_t value);
  bool setSetting(TextKey, std::string_view value);
  bool setJson(TextKey, const nlohmann::json& value);
  bool addSettingValue(NumberKey, std::int64_t value);

  // For settings with a number in their name: numberedKey("mission_pack", 2) is the key of "mission_pack2". A name
  // that was never used has the value 0.
  NumberKey numberedKey(std::string_view family, int n);

  // For backups: a list of {"var": name, "int" or "text": value}. restore() ignores unknown names, and leaves the
  // settings in `kept` as they are.
  nlohmann::json toJson() const;
  bool restore(const nlohmann::json& rows, std::span<const std::string_view> kept);

 private:
  struct Values;
  std::unique_ptr<Values> values;
};

}
