// Draws what stands on the map and doesn't move: trees, houses and their damage, fences, craters.
#pragma once
#include "battle/battle.h"
#include "battle/map.h"
#include "battle/unit.h"
#include "battlefield/camera.h"
#include "battlefield/sprite_layer.h"

namespace battlefield {

class Landscape {
 public:
  // `ground` gets the pictures of the ground, which never change.
  Landscape(const battle::Battle&, SpriteImages&, engine::Group& ground);

  void hear(const battle::Event&);
  void step(double ms);
  void drawLow(SpriteLayer&, const engine::Rect& view);  // waves, bridges, craters, broken fences
  void drawSorted(SpriteLayer&, const engine::Rect& view);
  void drawUpper(SpriteLayer&, const engine::Rect& view);
  void drawBars(SpriteLayer&, const engine::Rect& view);  // health bars of houses and of the soldiers inside

  battle::BuildingId buildingUnder(Vec point) const;
  void pulse(battle::BuildingId);  // shows that this house was tapped
  // A unit that the player sees.
  struct Body {
    Vec at;
    float reach = 0;  // how far it extends to the left and right of `at`
  };
  // Makes trees and houses transparent if they hide one of these units.
  void lookThrough(const std::vector<Body>&, const engine::Rect& view);

 private:
  struct Thing {
    const battle::MapObject* object = nullptr;
    const SpriteImage* whole = nullptr;
    const SpriteImage* broken = nullptr;        // of a fence
    std::vector<const SpriteImage*> stages;     // of a house, from its first damage to the ruin
    std::vector<const SpriteImage*> garrisons;  // of a watchtower with soldiers: one for each country
    Vec at;                                     // middle of the picture's lower edge
    Vec scale{1, 1};
    float depth = 0;
    bool hides = false;  // it is high enough to hide units
    float alpha = 1, alphaTo = 1;
    // Stays transparent for so many more calls of lookThrough(), so that it doesn't flicker while a squad passes.
    int looksThrough = 0;
  };
  struct House {
    float barMs = 0, pulseMs = 0;
    float rim = 0;  // opacity of the ring around a pillbox that the enemy holds
  };
  struct Hole {  // a crater; the battle keeps only the latest ones, the others fade
    Vec at;
    float alpha = 1;
  };
  void growWoodsBeyondMap();
  Thing thing(const battle::MapObject&);
  const SpriteImage& imageOf(const Thing&) const;
  // The first soldier in the house. Null: the house is empty, or the player can't see who is inside.
  const battle::Unit* knownHolder(const battle::Building&) const;
  void draw(SpriteLayer&, const Thing&) const;
  void drawWater(SpriteLayer&, const engine::Rect& view) const;
  bool isWater(Vec) const;
  bool inView(const Thing&, const engine::Rect&) const;
  bool isInOutline(const Thing& house, Vec point) const;

  const battle::Battle& battle;
  SpriteImages& images;
  std::vector<Thing> flat, standing, high;
  std::vector<House> houses;
  std::vector<Hole> holes;
  std::vector<Vec> water;  // light reflections drift around these points
  double time = 0;
  const SpriteImage &crater, &bar, &pinGreen, &pinRed, &enemyRing, &crests;
};

}
