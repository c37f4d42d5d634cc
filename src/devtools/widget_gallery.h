// Pages that show the game's widgets in different states, to check how a change looks.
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
