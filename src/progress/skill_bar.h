// A bar that shows the strength of a general's skill.
#pragma once
#include "kit/context.h"

namespace progress {

// Its three parts are the general's own points in blue, and added ones in green and red. What doesn't fit is
// cut off at the right.
class SkillBar : public engine::Group {  // its origin is the middle
 public:
  enum Width { narrow, wide };
  // `size` replaces the usual size of that width.
  SkillBar(engine::Parent, kit::Context&, Width, double own, double added, double more, int skill = 1,
           engine::Vec size = {});
};

}
