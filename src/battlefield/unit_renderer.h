#pragma once
#include <functional>
#include <optional>

#include "battle/air_support.h"
#include "battle/battle.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battlefield/camera.h"
#include "battlefield/sprite_batch.h"
#include "battlefield/unit_sprites.h"
#include "store/dictionary.h"

namespace battlefield {

// Draws the units where the simulation has them. Between two steps of the simulation they stand between the
// places of both, so that they move evenly at any frame rate.
class UnitRenderer {
 public:
  UnitRenderer(const battle::Battle&, const store::Dictionary&, SpriteImages&);

  void applyPeerReports();          // the other device may have put its units elsewhere since the last step()
  void savePositions();             // remembers where everybody is
  void hear(const battle::Event&);  // who was hit, who died
  void step(double ms);
  // `part`: how far the present moment lies between the last two steps.
  void setInterpolation(float part) { interpolation = part; }

  // In the order in which the layers lie on each other.
  void drawLow(SpriteBatch&, const engine::Rect& view);  // bodies, holes, shadows
  void drawRings(SpriteBatch&, const engine::Rect& view);
  void drawWrecks(SpriteBatch&, const engine::Rect& view);
  void drawSorted(SpriteBatch&, const engine::Rect& view);  // to be sorted by depth
  void drawBars(SpriteBatch&, const engine::Rect& view);

  std::vector<battle::UnitId> selected;
  bool areCalled = false;                          // a whole squad, that hasn't been sent yet
  bool showsPins = false;                          // beside each bar whose unit it is
  std::function<bool(const battle::Unit&)> shows;  // whom the player sees
  std::vector<battle::UnitId> revealed;            // though none of his men does
  std::function<bool(core::Cell)> isDark;          // as the picture shows it

  Vec place(const battle::Unit&) const;  // on the map, at this moment
  Vec place(const battle::Plane&) const;
  std::optional<Vec> lastPlace(battle::PlaneId) const;  // of a plane that has gone in this step
  Vec placeAt(core::MapPoint) const;  // of whoever is hit exactly there; nobody: the point itself
  Vec shadow(const battle::Plane&) const;
  float sinceEnd() const { return endedMs; }  // ms
  struct Muzzle {
    Vec at;
    float angle = 0;
  };
  Muzzle muzzle(const battle::Unit&, int barrel = 0, bool upward = false) const;
  float barHeight(const battle::Unit&) const;  // above its middle
  const UnitSprite& sprite(const battle::UnitType& type) const { return unitSprites.of(type); }
  // Whom a finger at this point of the map means; enemies may be so much farther from it than usual.
  const battle::Unit* under(Vec point, float besideEnemies = 0) const;
  void burn(battle::UnitId);                      // a flame leaves its weapon for a while
  void pulse(battle::UnitId);                     // it was tapped
  void target(battle::UnitId, double ms = 1500);  // it was ordered to be attacked
  void prepare(const std::vector<int>& kinds);    // loads their pictures

 private:
  struct Seen {  // what the view remembers of a unit
    battle::UnitId id;
    core::MapPoint from, at;   // before and after the last step
    Vec aside;                 // drawn so far from where it is...
    Vec drawn;                 // ...or on the way there
    float went = 0;            // in the last frame
    float crosses = 0;         // 1: his way leads over a bridge; grows while he drives
    int hull = 0, turret = 0;  // facings
    float waitsMs = 0;         // before the turret follows the battle's
    float visible = 0;         // fades in and out
    float barMs = 0;           // its bar stays so long
    float flameMs = 0, flameAge = 0;
    float pulseMs = 0, targetMs = 0;
    bool isSelected = false;
  };
  // A body or a wreck. It fades when the battle clears it away.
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
  Vec insideRailing(const battle::Unit&, Seen&) const;
  void stepRemains(float ms);
  void spreadOverlapping(float ms);
  void turnTurret(Seen&, const battle::Unit&, float ms);
  Vec flownOn(const battle::Plane&) const;
  template <class Draw>  // takes the unit, what is remembered of it, and where it stands
  void eachSeen(const engine::Rect& view, Draw);
  void drawRing(SpriteBatch&, const battle::Unit&, const Seen&, Vec at);
  void drawWreck(SpriteBatch&, const Remains&);
  void drawUnit(SpriteBatch&, const battle::Unit&, const Seen&, Vec at);
  void drawFires(SpriteBatch&, const engine::Rect& view);

  const battle::Battle& battle;
  std::vector<Seen> memory;      // by the handle's index
  std::vector<Remains> remains;  // oldest first
  std::vector<battle::BuildingId> bridges;
  std::vector<battle::Plane> flying;  // as they were before the last step
  mutable UnitSprites unitSprites;
  const SpriteImage &bar, &clock, &fire, &flame, &smoke, &burntSoil, &trench, &ring, &ringEdge, &soldierRing,
      &soldierRingEdge, &targetRing, &enemyRing, &enemySoldierRing, &boost15, &boost2, &wake, &repair,
      &repairU, &mine, &mineGlow, &mineLed, &pinGreen, &pinRed;
  float interpolation = 1;
  float endedMs = 0;  // since the battle stands still
  double time = 0;
};

}
