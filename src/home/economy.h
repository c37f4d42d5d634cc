#pragma once
#include <optional>

#include "player/player.h"
#include "store/dictionary.h"

namespace player {
struct Building;
struct Unit;
}

namespace engine {
class Bus;
}

namespace home {

// What the economy tells the rest of the game, after it is saved.
// Ids are rows of the player's tables unless they say dict.
struct ResearchDone {
  int dictResearchId, buildingId;
};
struct ResearchChanged {
  int dictResearchId;
};  // started or done: windows draw it anew
struct TrainArrived {
  int track, steel, soldiers;
};
struct TrainsChanged {};
// Not all of it finds room. It is still where it was; whoever takes it all the same loses so much, and says so.
struct TreasuryFull {
  store::Currency currency;
  int lost = 0, building = 0;  // coins: of this rig
  bool isWorthIt = true;       // he would get something for it
};

// Everything that the base earns, builds and researches. Times are calendar seconds in the player's rows, so
// what fell due while nobody looked is settled at the next tick. Runs only while the base is shown.
class Economy {
 public:
  Economy(player::Player&, engine::Bus&);

  void second();  // trains, units, research, upgrades, gifts, in this order
  void minute();  // oil; comes before second()

  // --- production ---
  [[nodiscard]] bool cancelUnitConstruction(int dictUnitId);  // the last one ordered; its price comes back
  std::vector<player::Unit> collectUnits(int buildingId);     // those that are ready there join the army

  // --- oil ---
  // Of a rig: those that its level asks for and that are missing.
  [[nodiscard]] bool createBarrels(int buildingId);

  // Empties the rig, unless he loses more by it than he has agreed to; the coins that still found room.
  int collectOil(int buildingId, int agreedLoss = 0);

  // --- railway ---
  struct Cargo {
    int steel = 0, soldiers = 0;
  };
  static Cargo split(int total, int steelPerMille);
  Cargo calcTrainLoad(int track = 1) const;  // of the next train
  int trackCount();
  void unloadTrains(int agreedLoss = 0);  // all that have arrived; steel, as above

  std::int64_t uncollected(store::Currency);  // what rigs held when last seen, and trains have brought

  [[nodiscard]] bool takeGift(int buildingId);  // what has come by itself and waits there

  // --- a horn makes it ready at once; false: there was nothing to shorten, or no horn ---
  [[nodiscard]] bool speedUpBuilding(int buildingId);
  [[nodiscard]] bool speedUpTrain(int track);
  [[nodiscard]] bool speedUpResearch(int researchId);

  [[nodiscard]] bool removeBuilding(int buildingId);  // and hands its work to another one

 private:
  struct Slot {  // a factory, and when it is free
    int building = 0;
    player::Time start = 0;
  };
  std::vector<Slot> factoriesFor(int kind) const;
  void arrive(player::Time now);
  void produce(player::Time now);
  void research(player::Time now);
  void upgrade(player::Time now);
  void drawGifts(player::Time now);
  bool fitBarrels(int buildingId);
  const player::Building* station() const;

  player::Player& player;
  engine::Bus& bus;
};

}
