// fit() scales a picture to the size of a box, and can crop it.
#pragma once
#include "engine/drawable.h"

namespace kit {

struct Fit {
  // The size of the box. {200, 0} makes the picture 200 units wide in every mode; {0, 200}: 200 units high.
  engine::Vec size;
  enum Mode { none, contain, fill } mode = none;
  bool isCropped = false;  // cuts off the parts of the picture that lie outside the box
  // Which part of a cropped picture stays visible: -1: left or top; 0: the middle; 1: right or bottom.
  int alignX = 0, alignY = 0;
};

// Returns the node that now stands at the picture's place: the picture itself, or the group that crops it.
engine::Node& fit(engine::Drawable&, const Fit&);

}
