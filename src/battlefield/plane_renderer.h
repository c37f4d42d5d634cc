// Draws planes, their shadows, and parachutes.
#pragma once
#include "battlefield/unit_renderer.h"

namespace battlefield {

class PlaneRenderer {
 public:
  PlaneRenderer(const battle::Battle&, const UnitRenderer&, SpriteImages&);
  void step(double ms) { time += ms; }
  void draw(SpriteLayer&) const;

 private:
  const battle::Battle& battle;
  const UnitRenderer& unitRenderer;
  SpriteImages& images;
  const SpriteImage &tank, &pinGreen, &pinRed;
  double time = 0;
};

}
