// A bar that shows the strength of a general's skill.
#pragma once
#include "kit/context.h"

namespace progress {

// Blue: the general's own points; green: `added`; red: `more`. Parts that don't fit are cut off at the right.
class SkillBar : public engine::Group {
 public:
  enum Width { narrow, wide };
  // If `size` is {}, the bar has its usual size.
  SkillBar(engine::Parent, kit::Context&, Width, double own, double added, double more, int skill = 1,
           engine::Vec size = {});
};

}
