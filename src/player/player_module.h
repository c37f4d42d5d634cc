// The base class of the player's modules, such as Army, Wallet and Quests.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "engine/random.h"
#include "store/goods.h"
#include "store/settings.h"

namespace core {
struct Edition;
struct Tuning;
}
namespace store {
class Dictionary;
class Store;
namespace dict {}  // the dictionary's rows
}

namespace player {

using store::Currency, store::Goods, store::GoodsList, store::Price, store::NumberKey, store::TextKey;
using Time = std::int64_t;  // seconds since 1970, or a duration in seconds
namespace dict = store::dict;

class Player;

// In the modules' tables, `dict_unit_id` and similar columns contain the id of a row in the dictionary.
class PlayerModule {
 protected:
  explicit PlayerModule(Player&);
  ~PlayerModule() = default;
  PlayerModule(const PlayerModule&) = delete;

  std::int64_t getSetting(NumberKey key) const { return settings.getSetting(key); }
  const std::string& getText(TextKey key) const { return settings.getText(key); }
  bool setSetting(NumberKey key, std::int64_t value) { return settings.setSetting(key, value); }
  bool setSetting(TextKey key, std::string_view value) { return settings.setSetting(key, value); }
  bool addSettingValue(NumberKey key, std::int64_t value) { return settings.addSettingValue(key, value); }
  [[nodiscard]] bool transaction(const std::function<bool()>& steps);
  Time now() const;

  Player& player;
  const core::Edition& edition;
  const core::Tuning& tuning;
  const store::Dictionary& dict;
  store::Settings& settings;
};

}
