// The keys of settings: named values in the saved game, such as the player's coins. setting_names.h lists
// them.
#pragma once
#include <cstdint>
#include <string_view>

#ifdef KNOWS_SETTING_NAMES
#include "store/setting_names.h"
#endif

namespace store {

constexpr std::uint64_t hashOf(std::string_view settingName) {  // FNV-1a
  std::uint64_t hash = 0xcbf29ce484222325;
  for (char letter : settingName) hash = (hash ^ std::uint8_t(letter)) * 0x100000001b3;
  return hash;
}

// The name of a setting, such as "balance". The compiler turns the name into a hash, by which the value is
// found at run time. Unity builds reject unknown names. Other builds throw an exception when an unknown
// name is used.
class NumberKey {
 public:
  consteval NumberKey(const char* name) : name(name), hash(hashOf(name)) {
#ifdef KNOWS_SETTING_NAMES
    check(NUMBER_SETTINGS, name);
#endif
  }
  const char* name;

 private:
  friend class Settings;
  // For names that are made at run time.
  NumberKey(const char* name, std::uint64_t hash) : name(name), hash(hash) {}
  std::uint64_t hash;
};

class TextKey {
 public:
  consteval TextKey(const char* name) : name(name), hash(hashOf(name)) {
#ifdef KNOWS_SETTING_NAMES
    check(TEXT_SETTINGS, name);
#endif
  }
  const char* name;

 private:
  friend class Settings;
  std::uint64_t hash;
};

}
