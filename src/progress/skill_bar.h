// How strong one skill of a general is, and what made it so.
#pragma once
#include "kit/context.h"

namespace progress {

// Three parts end to end: what he has by himself in blue, what was added in green and in red.
// What doesn't fit runs out of the bar at its right end.
class SkillBar : public engine::Group {  // its origin is the middle
 public:
  enum Width { narrow, wide };
  // size: where the usual one doesn't suit.
  SkillBar(engine::Parent, kit::Context&, Width, double own, double added, double more, int skill = 1,
           engine::Vec size = {});
};

}
