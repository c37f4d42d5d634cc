// A bar that shows how strong a general is.
#pragma once
#include "kit/context.h"

namespace progress {

// A wide bar shows one skill, in per cent. A narrow bar shows the points of all skills together. Blue: `own`,
// from the dictionary; green: `learned` by promotions; red: `fromGadgets`. Values beyond the end of the bar
// aren't shown.
class SkillBar : public engine::Group {
 public:
  enum Width { narrow, wide };
  // If `size` is {}, the bar has its usual size.
  SkillBar(engine::Parent, kit::Context&, Width, double own, double learned, double fromGadgets,
           int skill = 1, engine::Vec size = {});
};

}
