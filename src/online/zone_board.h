#pragma once
#include <array>
#include <functional>
#include <optional>

#include "battle/battle.h"
#include "battle/ids.h"
#include "core/geometry.h"
#include "core/random.h"
#include "core/tuning.h"

namespace online {

// A capture zone as the players see it. Who owns it is the referee's business; the flag follows, slowly.
struct Zone {
  int number = 0;
  core::Cell centre;
  core::MapPoint middle;
  int level = 1;  // 1 to 3: how good a unit it gives; grows each time its flag is lowered
  int unit = 0;   // the kind it gives the player next
  battle::Side flag = battle::Side::none;  // for whom it flies; changes when the flag has arrived
  enum Motion : std::uint8_t { still, sinking, down, rising } motion = still;
  battle::Side next = battle::Side::none;  // while it moves: for whom it will fly
  double motionMs = 0;                     // since this motion began

  static constexpr double FLAG_MS = 2000, CHANGE_MS = 500;
  // How much of the flag's way up, and of the zone's colour, is there; and whose colour that is.
  float raised() const;
  battle::Side colour() const { return motion == rising ? next : flag; }
};

// The five zones of a duel, what they give, and the clock that ends a duel in which nobody takes any.
// Rules only: the scene draws them, and the bot spends from the same board as the player.
class ZoneBoard {
 public:
  ZoneBoard(battle::Battle&, const core::Tuning&, bool isWaterMap, std::uint64_t seed);
  void step(double ms);  // after each step of the battle
  bool endsInDraw = true;

  const std::array<Zone, 5>& zones() const { return all; }
  const Zone& zone(int number) const { return all[std::size_t(number - 1)]; }
  battle::Side owner(int number) const;                // as the referee has it
  int held(battle::Side) const;                        // zones over which its flag flies
  int home(battle::Side) const;                        // the zone of its camp: 2 or 3
  bool isReady(int number, battle::Side) const;        // its unit waits to be called
  std::optional<int> secondsToUnit(int number) const;  // none: nobody's, or ready
  int secondsToDraw() const;                           // unless a flag moves

  // The zone's unit joins a group of that side: three of them, a ship with its crew, or a wing of three
  // planes. False: nothing waits there.
  bool call(int number, battle::Side, int group);

  std::function<void(int zone, battle::Side)> flagRaised;

 private:
  void begin(Zone&, Zone::Motion);
  void move(Zone&, double ms);
  void drawUnit(Zone&);
  void claimWaters();
  battle::Battle& battle;
  const core::Tuning& tuning;
  const bool isWaterMap;
  core::Random dice;
  std::array<Zone, 5> all;
  std::array<int, 3> homes{};
  double quietMs = 0;  // since a flag began to move
};

}
