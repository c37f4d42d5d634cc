#pragma once
#include "battlefield/troops.h"

namespace battlefield {

// Draws planes with their shadows, and men and tanks on parachutes.
class Sky {
 public:
  Sky(const battle::Battle&, const Troops&, Stamps&);
  void step(double ms) { time += ms; }
  void print(Canvas&) const;

 private:
  const battle::Battle& battle;
  const Troops& troops;
  Stamps& stamps;
  const Stamp &tank, &pinGreen, &pinRed;
  double time = 0;
};

}
