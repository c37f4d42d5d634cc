// All widgets on a few pages, in their states, for whoever changes one:
// does it still look right beside the others?
#pragma once
#include "engine/scenes.h"
#include "kit/context.h"

namespace devtools {

struct OpenKitCard {
  std::string page = "buttons";
};

class KitCard : public engine::Scene {
 public:
  KitCard(engine::Parent, kit::Context&, const OpenKitCard&);
  static std::vector<std::string_view> pages();
};

}
