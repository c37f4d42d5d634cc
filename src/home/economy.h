// The economy of the home base: oil, trains, production, research and upgrades.
#pragma once
#include <optional>

#include "player/player.h"
#include "store/dictionary.h"

namespace player {
struct Building;
struct Research;
struct Unit;
}

namespace engine {
class Bus;
}

namespace home {

// Events of the economy, sent on the bus. The store itself announces what was saved: see store::Changed and
// store::SettingChanged.
struct TrainArrived {
  int track;
};
// Nothing was collected, because the player can't store all of it. Collecting anyway would waste `lost`.
struct TreasuryFull {
  store::Currency currency;
  int lost = 0, building = 0;  // `building`: the oil rig that holds the coins; 0 if `currency` is steel
  bool isWorthIt = true;       // collecting anyway would still bring something
};

// The settings that describe a railway track and its train. Track 1 is TRACKS[0].
struct Track {
  store::NumberKey arrival;  // when the train arrives
  store::NumberKey arrived;  // 1 while a loaded train stands on the track
  store::NumberKey percent;  // steel's share of the cargo, in thousandths
};
inline constexpr Track TRACKS[] = {{"track1_arrival", "track1_arrived", "track1_percent"},
                                   {"track2_arrival", "track2_arrived", "track2_percent"}};

// Times are seconds since 1970. The economy only runs while the base is shown. After an absence, the first call
// of secondPassed() finishes everything that became due in the meantime.
class Economy {
 public:
  Economy(player::Player&, engine::Bus&);

  // Updates trains, units, research, upgrades and gifts, in this order. After an absence, also the oil.
  void secondPassed();
  // The part of secondPassed() for units and research. Call it when the player leaves the base: what they have just
  // ordered must begin, or it would wait for their next visit.
  void continueOrders();
  void minutePassed();  // pumps oil

  // --- production ---
  // Finished units leave the building and join the army. The player orders and cancels them in home/deals.h.
  std::vector<player::Unit> collectUnits(int buildingId);

  // --- oil ---
  // Collects a rig's coins and returns how many were added. Coins that don't fit into the treasury are lost.
  // If more than `agreedLoss` would be lost, nothing is collected.
  int collectOil(int buildingId, int agreedLoss = 0);

  // --- railway ---
  struct Cargo {
    int steel = 0, soldiers = 0;
  };
  static Cargo split(int total, int steelPerMille);
  static int perMille(int total, int steel);  // the share with which split() comes closest to this amount
  Cargo trainLoad(int track = 1) const;       // cargo of a train on this track
  int trackCount() const;
  // Unloads all trains that have arrived. Steel above the limit is lost. If more than `agreedLoss` would be
  // lost, all trains stay loaded instead, and the function returns false.
  [[nodiscard]] bool unloadTrains(int agreedLoss = 0);
  // For each online victory since the last call, the player gets as much steel as a train brings, and twice as
  // much with premium time. Returns the amount without premium, or nullopt if it couldn't be saved.
  std::optional<int> takeVictorySteel();

  // How much of this currency waits in the oil rigs (coins) or in trains that have arrived (steel, soldiers).
  // What the rigs have produced since the last visit to the base isn't counted.
  std::int64_t uncollected(store::Currency) const;

  // --- gifts ---
  [[nodiscard]] bool takeGift(int buildingId);

  // --- speeding up: takes a horn and ends the waiting at once; false: nothing to speed up, or no horn ---
  [[nodiscard]] bool speedUpBuilding(int buildingId);
  [[nodiscard]] bool speedUpTrain(int track);
  [[nodiscard]] bool speedUpResearch(int researchId);

 private:
  void receiveTrains();
  void continueProduction(player::Time now);
  void continueResearch(player::Time now);
  bool finish(std::vector<player::Research>);  // also notes what the player must still be told
  void finishUpgrades(player::Time now);
  void drawGifts(player::Time now);
  const player::Building* station() const;
  bool hasTrain(int track) const;

  player::Player& player;
  engine::Bus& bus;
};

}
