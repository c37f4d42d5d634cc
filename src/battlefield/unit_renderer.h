// Draws the units: bodies, turrets, shadows, rings, health bars and wrecks.
#pragma once
#include "battle/battle.h"
#include "battlefield/selection.h"
#include "battlefield/sprite_layer.h"
#include "battlefield/unit_places.h"

namespace battlefield {

class UnitRenderer {
 public:
  UnitRenderer(const battle::Battle&, const Selection&, const UnitPlaces&, UnitSprites&, SpriteImages&);
  void hear(const battle::Event&);
  void step(double ms);
  void turnGunsAtOnce();  // during a pause, in which no crew swings them round

  // The layers of a unit, from the lowest to the highest.
  // drawLow() draws fallen soldiers, the holes of dug-in tanks, mines and shadows.
  void drawLow(SpriteLayer&, const engine::Rect& view);
  void drawRings(SpriteLayer&, const engine::Rect& view);
  void drawWrecks(SpriteLayer&, const engine::Rect& view);
  void drawSorted(SpriteLayer&, const engine::Rect& view);  // units and fires; the layer sorts them by depth
  void drawBars(SpriteLayer&, const engine::Rect& view);

  bool showsPins = false;           // pins beside the health bars show each unit's side
  void pulse(battle::UnitId);       // shows that this unit was selected
  void markTarget(battle::UnitId);  // marks this unit for a while as the target of an attack

 private:
  struct Animation {  // what is just moving or shown for a while at a unit
    battle::UnitId id;
    int hull = 0, turret = 0;  // facings as drawn
    float waitsMs = 0;         // ms until the drawn turret or gun may follow the simulation's
    float barMs = 0;           // ms for which the health bar stays visible
    float flameMs = 0, flameAge = 0;
    float pulseMs = 0, targetMs = 0;
  };
  // A fallen soldier or a wreck. It fades when the battle removes it.
  struct Remains {
    battle::UnitId id;
    const battle::UnitType* type = nullptr;
    Vec at;
    int facing = 1;
    Frames frames;
    bool keepsTurret = false, dug = false;
    float visible = 0, deadMs = 0;
    std::optional<Edge> trench;  // the front edge of the trench in which a soldier fell
  };
  Animation& animation(battle::UnitId);
  bool isSelected(battle::UnitId) const;
  bool inView(Vec at, const engine::Rect&, float margin = 180) const;
  void stepRemains(float ms);
  void turnTurret(Animation&, const battle::Unit&, float ms);
  void turnGun(Animation&, int barrel, float ms);
  template <class Draw>  // calls draw(unit, place, opacity) for each visible unit in `view`
  void eachSeen(const engine::Rect& view, Draw);
  void drawRing(SpriteLayer&, const battle::Unit&, Vec at, float opacity);
  void drawWreck(SpriteLayer&, const Remains&);
  std::optional<Edge> trenchEdge(core::Cell) const;
  void drawUnit(SpriteLayer&, const battle::Unit&, Vec at, float opacity);
  void drawFires(SpriteLayer&, const engine::Rect& view);
  // The current frame of an animation that repeats every `loopMs`. `ahead`: frames by which it runs ahead, so
  // that neighbours don't look alike.
  int loopFrame(const SpriteImage& animation, double loopMs, std::uint32_t ahead = 0) const;

  const battle::Battle& battle;
  const Selection& selection;
  const UnitPlaces& unitPlaces;
  UnitSprites& unitSprites;
  std::vector<Animation> animations;  // by UnitId::index
  std::vector<Remains> remains;       // oldest first
  const SpriteImage &bar, &clock, &fire, &flame, &smoke, &burntSoil, &trench, &ring, &ringEdge, &soldierRing,
      &soldierRingEdge, &targetRing, &enemyRing, &enemySoldierRing, &allyRing, &allySoldierRing, &boost15,
      &boost2, &wake, &repair, &repairU, &mine, &mineGlow, &mineLed, &pinGreen, &pinRed;
  double time = 0;
};

}
