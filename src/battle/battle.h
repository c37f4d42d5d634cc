#pragma once
#include <cstdint>
#include <memory>
#include <span>

#include "battle/events.h"
#include "battle/orders.h"

namespace battle {

struct BattleRules;  // rules.h: the values in which scenes differ
struct BattleSetup;  // setup.h: level, mission, armies, generals, seed
class Units;         // units.h: every unit, alive or dead, by handle
class BattleMap;     // map.h: cells, buildings, trenches
class Vision;        // vision.h: what each side sees
class Referee;       // referee.h: clock, script, goals, the end
class AirSupport;    // air_support.h

// One battle, from the loaded level to its end, without a picture. The same setup and the same orders at the same steps
// give the same battle bit by bit. Campaign, online battles, bots and every test scene run this class.
class Battle {
 public:
  explicit Battle(BattleSetup);
  ~Battle();

  void step(double frameMs);             // one frame: referee, vision, paths, units, shells, planes, mines
  void give(const Order&);               // carried out at once or queued, as the rules say
  std::span<const Event> events() const; // of the last step and of the orders since
  bool over() const;
  std::uint64_t hash() const;            // of the whole state; equal battles have equal hashes

  const BattleRules& rules() const;
  const BattleMap& map() const;
  const Units& units() const;
  const Vision& vision() const;
  const Referee& referee() const;
  const AirSupport& air() const;
  double time() const;                   // battle milliseconds

 private:
  struct State;
  std::unique_ptr<State> state;
};

}
