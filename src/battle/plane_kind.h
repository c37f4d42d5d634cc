// How each kind of plane is used, and what it does over its target.
#pragma once
#include <cstdint>

namespace battle {

enum class PlaneTask : std::uint8_t {
  strike,  // flies once over the place it was sent to
  attack,  // the same, but chooses its target itself
  dropMen,
  dropTanks,
  patrol,  // scouts and fighters: crosses the map again and again
};

// What a plane does at the end of a leg, a straight part of its flight.
enum class PlaneAct : std::uint8_t { none, bomb, wingBombs, allBombs, parachute, strafe, strafeCentre };

// A plane flies in a straight line over its target. It does `act` over each cell from `from` to `to`, counted
// from the target (below 0: before it), but `centreAct` over the cell `centre`.
struct PlaneKind {
  int id = 0;
  PlaneTask task = PlaneTask::strike;
  int from = 0, to = 0;
  PlaneAct act = PlaneAct::bomb;
  int centre = 100;
  PlaneAct centreAct = PlaneAct::none;
};

const PlaneKind& planeKind(int unitId);  // kinds that aren't in the table drop one bomb on the target

}
