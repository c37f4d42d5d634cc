// Draws the units: bodies, turrets, shadows, rings, health bars and wrecks.
#pragma once
#include <functional>
#include <optional>

#include "battle/air_support.h"
#include "battle/battle.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battlefield/camera.h"
#include "battlefield/selection.h"
#include "battlefield/sprite_layer.h"
#include "battlefield/unit_sprites.h"
#include "store/dictionary.h"

namespace battlefield {

// Positions are interpolated between the last two steps of the simulation, so that units move evenly at any
// frame rate.
class UnitRenderer {
 public:
  UnitRenderer(const battle::Battle&, const Selection&, const store::Dictionary&, SpriteImages&);

  // Lets units glide to the positions that the other device of an online battle has sent.
  void applyPeerReports();
  void savePositions();  // stores the positions before a step of the battle
  void hear(const battle::Event&);
  void step(double ms);
  // `part`: position of this frame between the last two steps, from 0 to 1.
  void setInterpolation(float part) { interpolation = part; }

  // The layers of a unit, from the lowest to the highest.
  // drawLow() draws fallen soldiers, the holes of dug-in tanks, mines and shadows.
  void drawLow(SpriteLayer&, const engine::Rect& view);
  void drawRings(SpriteLayer&, const engine::Rect& view);
  void drawWrecks(SpriteLayer&, const engine::Rect& view);
  void drawSorted(SpriteLayer&, const engine::Rect& view);  // units and fires; the layer sorts them by depth
  void drawBars(SpriteLayer&, const engine::Rect& view);

  bool showsPins = false;                          // pins beside the health bars show each unit's side
  std::function<bool(const battle::Unit&)> shows;  // does the player see this unit?
  std::vector<battle::UnitId> revealed;    // enemies that are shown although no unit of the player sees them
  std::function<bool(core::Cell)> isDark;  // does the fog look dark here?

  Vec place(const battle::Unit&) const;  // where the unit is drawn on the map in this frame
  Vec place(const battle::Plane&) const;
  // The plane's place before the last step, even if the plane is gone now.
  std::optional<Vec> lastPlace(battle::PlaneId) const;
  // If a unit stands exactly at this point, returns where that unit is drawn; otherwise, the point itself.
  Vec placeAt(core::MapPoint) const;
  Vec shadow(const battle::Plane&) const;
  float sinceEnd() const { return endedMs; }  // ms since the simulation stopped at the battle's end
  struct Muzzle {
    Vec at;
    float angle = 0;
  };
  Muzzle muzzle(const battle::Unit&, int barrel = 0, bool upward = false) const;
  float barHeight(const battle::Unit&) const;  // above the unit's middle
  const UnitSprite& sprite(const battle::UnitType& type) const { return unitSprites.of(type); }
  // Returns the unit that a tap at this point of the map means. For enemies, the area that can be tapped is
  // wider by `besideEnemies` on each side.
  const battle::Unit* under(Vec point, float besideEnemies = 0) const;
  void showFlame(battle::UnitId);                 // shows for a while that this unit fires its flamethrower
  void pulse(battle::UnitId);                     // shows that this unit was selected
  void target(battle::UnitId, double ms = 1500);  // marks this unit for `ms` as the target of an attack
  void prepare(const std::vector<int>& kinds);    // loads the pictures of these kinds

 private:
  struct Seen {  // what the renderer remembers of a unit
    battle::UnitId id;
    core::MapPoint from, at;  // before and after the last step
    Vec aside;                // offset that keeps overlapping units apart
    Vec drawn;  // the offset used for drawing: `aside`, smoothed, and adjusted on bridges and in trenches
    float went = 0;  // how far the unit moved on the map in the last frame
    // How far the unit is moved inside the railings of a bridge, from 0 (not at all) to 1 (fully). Grows
    // while the unit drives toward or over the bridge.
    float crosses = 0;
    int hull = 0, turret = 0;  // facings as drawn
    float waitsMs = 0;         // ms until the drawn turret may follow the simulation's
    float visible = 0;         // opacity
    float barMs = 0;           // ms for which the health bar stays visible
    float flameMs = 0, flameAge = 0;
    float pulseMs = 0, targetMs = 0;
    bool isSelected = false;
  };
  // A fallen soldier or a wreck. It fades when the battle removes it.
  struct Remains {
    battle::UnitId id;
    const battle::UnitType* type = nullptr;
    Vec at;
    int facing = 1;
    Frames frames;
    bool keepsTurret = false;
    float visible = 0, deadMs = 0;
  };
  Seen& seen(battle::UnitId);
  const Seen* find(battle::UnitId) const;
  bool inView(Vec at, const engine::Rect&, float margin = 180) const;
  bool isPartlyLit(const battle::Unit&) const;
  void stepRemains(float ms);
  void turnTurret(Seen&, const battle::Unit&, float ms);
  Vec flownOn(const battle::Plane&) const;
  template <class Draw>  // calls draw(unit, seen, place) for each visible unit in `view`
  void eachSeen(const engine::Rect& view, Draw);
  void drawRing(SpriteLayer&, const battle::Unit&, const Seen&, Vec at);
  void drawWreck(SpriteLayer&, const Remains&);
  void drawUnit(SpriteLayer&, const battle::Unit&, const Seen&, Vec at);
  void drawFires(SpriteLayer&, const engine::Rect& view);
  // The current frame of an animation that repeats every `loopMs`. `ahead`: frames by which it runs ahead, so
  // that neighbours don't look alike.
  int loopFrame(const SpriteImage& animation, double loopMs, std::uint32_t ahead = 0) const;

  // --- the distances between drawn units (unit_spacing.cpp)
  void spreadOverlapping(float ms);
  Vec giveWay(const battle::Unit&, float ms);
  Vec pushFromOthers(const battle::Unit&, Vec at);
  bool isPassable(const battle::Unit&, Vec aside) const;
  bool isInZone(const battle::Unit&, Vec aside) const;
  Vec insideRailing(const battle::Unit&, Seen&) const;

  const battle::Battle& battle;
  const Selection& selection;
  std::vector<Seen> memory;      // by UnitId::index
  std::vector<Remains> remains;  // oldest first
  std::vector<battle::BuildingId> bridges;
  std::vector<battle::Plane> flying;  // the planes as they were before the last step
  mutable UnitSprites unitSprites;
  const SpriteImage &bar, &clock, &fire, &flame, &smoke, &burntSoil, &trench, &ring, &ringEdge, &soldierRing,
      &soldierRingEdge, &targetRing, &enemyRing, &enemySoldierRing, &boost15, &boost2, &wake, &repair,
      &repairU, &mine, &mineGlow, &mineLed, &pinGreen, &pinRed;
  float interpolation = 1;
  float endedMs = 0;
  double time = 0;
};

}
