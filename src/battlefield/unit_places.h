// Where units and planes are drawn, and which units the player sees.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "battle/air_support.h"
#include "battle/battle.h"
#include "battle/units.h"
#include "battlefield/camera.h"
#include "battlefield/unit_sprites.h"

namespace battlefield {

// Positions are interpolated between the last two steps of the simulation, so that units move evenly at any
// frame rate. Units that overlap in the simulation are drawn side by side.
class UnitPlaces {
 public:
  UnitPlaces(const battle::Battle&, UnitSprites&);

  // Lets units glide to the positions that the other device of an online battle has sent.
  void applyPeerReports();
  void savePositions();  // stores the positions before a step of the battle
  void step(double ms);  // 0: the battle is paused
  // `part`: position of this frame between the last two steps, from 0 to 1.
  void setInterpolation(float part) { interpolation = part; }

  std::vector<battle::UnitId> revealed;    // enemies that are shown although no unit of the player sees them
  std::function<bool(core::Cell)> isDark;  // does the fog look dark here?
  bool shows(const battle::Unit&) const;   // does the player see this unit?
  bool hasShown(const battle::Unit&, float ms) const;  // sees it, or has seen it in the last `ms`
  static constexpr float LATE_TAP = 1000;  // ms; a tap may be meant for a unit that disappeared so long ago
  float opacity(battle::UnitId) const;     // units appear and disappear gradually; 0: not drawn

  Vec of(const battle::Unit&) const;  // where the unit is drawn on the map in this frame
  Vec of(const battle::Plane&) const;
  Vec shadowOf(const battle::Plane&) const;
  static Vec flightOf(const battle::Plane&, float ms);  // how far the plane flies in this time
  // The plane's place before the last step, even if the plane is gone now.
  std::optional<Vec> lastOf(battle::PlaneId) const;
  // If a unit stands exactly at this point, returns where that unit is drawn; otherwise, the point itself.
  Vec at(core::MapPoint) const;
  struct Muzzle {
    Vec at;
    float angle = 0;
  };
  // `barrel`: 0 the turret's gun, 1 the second turret's, -1 a weapon in the hull.
  Muzzle muzzle(const battle::Unit&, int barrel = 0, bool upward = false) const;
  float sinceEnd() const { return endedMs; }  // ms since the simulation stopped at the battle's end

 private:
  struct Seen {
    battle::UnitId id;
    core::MapPoint from, at;  // before and after the last step
    Vec aside;                // offset that keeps overlapping units apart
    Vec drawn;  // the offset used for drawing: `aside`, smoothed, and adjusted on bridges and in trenches
    float went = 0;  // how far the unit moved on the map in the last frame
    // How far the unit is moved inside the railings of a bridge, from 0 (not at all) to 1 (fully). Grows
    // while the unit drives toward or over the bridge.
    float onBridge = 0;
    float raised = 0;  // at a bank, the unit is drawn this much higher
    float opacity = 0;
    // For how long the unit is still shown when it is out of sight. Below 0: since when it isn't shown any more.
    static constexpr float NEVER = -1e9f;
    float staysMs = NEVER;
  };
  Seen& seen(battle::UnitId);
  const Seen* find(battle::UnitId) const;
  bool isPartlyLit(const battle::Unit&) const;

  // --- the distances between drawn units (unit_spacing.cpp)
  void spreadOverlapping(float ms);
  Vec giveWay(const battle::Unit&, float ms);
  Vec pushFromOthers(const battle::Unit&, Vec at);
  bool isPassable(const battle::Unit&, Vec aside) const;
  bool isInZone(const battle::Unit&, Vec aside) const;
  Vec insideRailing(const battle::Unit&, Seen&) const;
  float depthInWater(const battle::Unit&, Vec at) const;

  const battle::Battle& battle;
  UnitSprites& unitSprites;
  std::vector<Seen> memory;  // by UnitId::index
  std::vector<battle::BuildingId> bridges;
  core::Grid<bool> water;             // the cells that look like water
  std::vector<battle::Plane> flying;  // the planes as they were before the last step
  float interpolation = 1;
  float endedMs = 0;
};

}
