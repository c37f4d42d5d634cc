#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <tuple>  // std::ignore, for the few who may drop an answer
#include <vector>

#include "core/edition.h"
#include "core/format.h"
#include "engine/random.h"
#include "store/settings.h"

namespace core {
struct Tuning;
}
namespace engine {
class Bus;
}
namespace store {
struct DamagedRow;
class Dictionary;
class Store;
}

namespace player {

using store::NumberKey, store::TextKey;
using Time = std::int64_t;  // calendar seconds

struct Options {
  std::filesystem::path file;  // general.db; empty: in memory
  const core::Edition& edition = core::edition(3);
  std::function<Time()> now;
  core::Zone zone;                            // for offers and quests that run from one date to another
  std::uint64_t seed = 1;                     // of what is drawn by chance
  std::string commander = "Commander";        // name of a new player
  std::string country;                        // two letters
  std::string hashKey;                        // of the row hashes; empty: rows aren't checked
  bool skipsHashCheck = false;                // developers edit the file by hand: rows are read as they are
  std::function<void(std::string_view)> log;  // one line for each fault
  engine::Bus* bus = nullptr;                 // hears of every change: Changed<Row> and SettingChanged
};

// One header each.
class Army;      // units and research
class Device;    // downloaded files, reminders
class HomeBase;  // buildings, roads, limits
class Lessons;   // which were given
class Offers;    // products, special offers, codes, the daily bonus
class Generals;  // generals, gadgets, medals
class Quests;    // tasks and events
class Records;   // goals, levels, places
class Wallet;    // money and goods

// All that the game knows of its player, with the rules over it. No picture, no window, no socket. Whoever
// shows or sends something asks here, and whoever changes something changes it here, in one transaction.
class Player {
  struct Modules;
  std::unique_ptr<store::Store> store;  // before all that writes through it
  std::unique_ptr<store::Dictionary> dictionary;
  std::unique_ptr<const core::Tuning> numbers;

 public:
  Player(Options, store::Dictionary, core::Tuning);
  Player(Options, store::Dictionary);
  ~Player();

  const core::Edition& edition;
  const core::Tuning& tuning;            // the numbers by which the game is balanced
  const store::Dictionary& dict;         // all kinds of units, buildings, missions ...
  void renew(const store::Dictionary&);  // for editors: rows have other values now
  const std::function<Time()> now;
  const core::Zone zone;
  const std::string country;  // in small letters, as flags are named
  engine::Random random;
  store::Settings settings;
  std::int64_t getSetting(NumberKey key) const { return settings.getSetting(key); }
  const std::string& getText(TextKey key) const { return settings.getText(key); }
  bool setSetting(NumberKey key, std::int64_t value) { return settings.setSetting(key, value); }
  bool setSetting(TextKey key, std::string_view value) { return settings.setSetting(key, value); }
  bool addSettingValue(NumberKey key, std::int64_t value) { return settings.addSettingValue(key, value); }
  bool isPremium() const { return getSetting("premium_end") > now(); }

  // Several changes that belong together: all of them are saved, or none. The steps answer false to take back
  // what they did. False: nothing was changed.
  [[nodiscard]] bool transaction(const std::function<bool()>& steps);
  void sync();  // what was saved survives a power cut from here on
  // Rows that failed their check at the start. They are neither read nor written.
  const std::vector<store::DamagedRow>& damaged() const;

  // To be called before dates are looked at, since the device's may have been put right, or wrong.
  bool correctClock();
  nlohmann::json makeBackup() const;
  // Checks all of it, then replaces all of it. `bought`: for real money, and perhaps missing in it (receipts.h).
  bool restoreBackup(const nlohmann::json& backup, const nlohmann::json& bought);

 private:
  std::unique_ptr<Modules> modules;

 public:
  Army& army;
  Device& device;
  HomeBase& homeBase;
  Lessons& lessons;
  Offers& offers;
  Generals& generals;
  Quests& quests;
  Records& records;
  Wallet& wallet;
};

}
