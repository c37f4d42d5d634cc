// Draws planes, their shadows, and parachutes.
#pragma once
#include "battlefield/unit_places.h"

namespace battlefield {

float scaleOf(const battle::Plane&, const UnitSprite&);  // the scale at which the plane is drawn

class PlaneRenderer {
 public:
  PlaneRenderer(const battle::Battle&, const UnitPlaces&, UnitSprites&, SpriteImages&);
  void step(double ms) { time += ms; }
  void draw(SpriteLayer&) const;

  bool showsPins = false;  // pins above the planes show their side

 private:
  const battle::Battle& battle;
  const UnitPlaces& unitPlaces;
  UnitSprites& unitSprites;
  SpriteImages& images;
  const SpriteImage &tank, &pinGreen, &pinRed;
  double time = 0;
};

}
