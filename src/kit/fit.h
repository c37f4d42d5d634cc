// Pictures of any size in a box of a given size.
#pragma once
#include "engine/drawable.h"

namespace kit {

struct Fit {
  engine::Vec size;  // of the box; with one side 0 the picture gets the other one
  enum Mode { none, contain, fill } mode = none;
  bool isCropped = false;  // cuts off what is larger than the box
  // Which edge of the picture lies at that of the box when it is cropped: -1 left or top, 1 right or bottom.
  int alignX = 0, alignY = 0;
};

// Answers what now stands in the picture's place: itself, or the clip that holds it.
engine::Node& fit(engine::Drawable&, const Fit&);

}
