// All widgets on a few pages, in their states, for whoever changes one:
// does it still look right beside the others?
#pragma once
#include "engine/scenes.h"
#include "kit/context.h"

namespace devtools {

struct OpenWidgetGallery {
  std::string page = "buttons";
};

class WidgetGallery : public engine::Scene {
 public:
  WidgetGallery(engine::Parent, kit::Context&, const OpenWidgetGallery&);
  static std::vector<std::string_view> pages();
};

}
