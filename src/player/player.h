// The player's saved game, with the rules for money, army, base, quests and offers.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <tuple>  // std::ignore, for callers of transaction()
#include <vector>

#include "core/app_store_products.h"
#include "core/edition.h"
#include "core/format.h"
#include "player/player_module.h"

namespace engine {
class Bus;
}

namespace player {

struct Options {
  std::filesystem::path file;  // the saved game; empty: in memory
  const core::Edition& edition = core::edition(core::DEFAULT_EDITION);
  std::function<Time()> now;
  core::Zone zone;  // the device's time zone; empty: UTC
  std::uint64_t seed = 1;
  std::string defaultName = "Commander";      // default name of a new player
  std::string country;                        // two letters, such as "DE"
  std::string hashKey;                        // key for the row hashes; empty: rows aren't checked
  bool skipsHashCheck = false;                // for developers who edit the file by hand
  std::function<void(std::string_view)> log;  // one line for each error
  engine::Bus* bus = nullptr;                 // gets Changed<Row>, SettingChanged and DiskFull
};

class Army;        // units and research
class DeviceData;  // downloaded files, received parcels of goods
class HomeBase;    // buildings and roads
class Lessons;     // which lessons the player has seen
class Offers;      // products of the shop, special offers, promo codes, the daily bonus
class Generals;    // generals, gadgets, decorations
class Quests;      // tasks and events
class Records;     // reached objectives of missions, leaderboards
class Wallet;      // takes payments and gives goods

class Player {
  struct Modules;
  std::unique_ptr<store::Store> store;  // first member: destroyed last, because settings and modules use it
  std::unique_ptr<store::Dictionary> dictionary;
  std::unique_ptr<const core::Tuning> numbers;

 public:
  Player(Options, store::Dictionary, core::Tuning);
  Player(Options, store::Dictionary);
  ~Player();

  const core::Edition& edition;
  const core::Tuning& tuning;                        // the balancing numbers
  const store::Dictionary& dict;                     // all kinds of units, buildings, missions and products
  void replaceDictionary(const store::Dictionary&);  // for editors: replaces the dictionary's values
  const std::function<Time()> now;
  const core::Zone zone;
  const std::string country;  // the device's country in lower case, such as "de"
  engine::Random random;
  store::Settings settings;
  std::int64_t getSetting(NumberKey key) const { return settings.getSetting(key); }
  const std::string& getText(TextKey key) const { return settings.getText(key); }
  bool setSetting(NumberKey key, std::int64_t value) { return settings.setSetting(key, value); }
  bool setSetting(TextKey key, std::string_view value) { return settings.setSetting(key, value); }
  bool addSettingValue(NumberKey key, std::int64_t value) { return settings.addSettingValue(key, value); }
  // Whether the server has given the player a number. 0 and 1 stand for none.
  bool isRegistered() const { return getSetting("id") > 1; }
  bool isPremium() const { return getSetting("premium_end") > now(); }

  // Saves several changes together, or none of them. `steps` returns false to undo them. Returns false after a
  // failure; then nothing has changed.
  [[nodiscard]] bool transaction(const std::function<bool()>& steps);
  // Calls `then` once the running transaction is saved, or never if it is undone. Without a transaction, at once.
  void whenSaved(std::function<void()> then);
  void keepCopy();  // copies the file, so that the changes until now survive damage (store/repair.h)
  [[nodiscard]] bool sync();  // also writes to the disk, so that they survive a power cut
  // Whether the disk had damaged the file when the game started. The copy that has taken its place may be older.
  bool wasDamaged() const;

  // If the device's date was set back, corrects what began while it was ahead (see clock_correction.cpp).
  // Returns false if the corrections couldn't be saved.
  bool correctClock();
  nlohmann::json makeBackup() const;
  // Makes the game save a new backup on the server soon, even if there is one from today. Needed if the last
  // one lacks a purchase, or would give back what the player has paid: after a box of random prizes, the player
  // could try again.
  [[nodiscard]] bool requestBackup() { return setSetting("last_save_date", 0); }
  // Replaces the player's data with the backup. Settings that belong to the device stay. Returns false if the
  // backup is invalid or can't be saved; then nothing has changed. The game credits those purchases that are
  // missing in the backup.
  bool restoreBackup(const nlohmann::json& backup, const std::vector<core::Purchase>&);

 private:
  std::unique_ptr<Modules> modules;

 public:
  Army& army;
  DeviceData& deviceData;
  HomeBase& homeBase;
  Lessons& lessons;
  Offers& offers;
  Generals& generals;
  Quests& quests;
  Records& records;
  Wallet& wallet;
};

}
