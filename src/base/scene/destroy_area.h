// The zone at the top of the screen where the player drops a building to tear it down.
#pragma once
#include "kit/blackout.h"
#include "kit/button.h"

namespace base {

// The caller places the zone at the middle of the screen's upper edge.
class BuildingDestroyArea : public engine::Group {
 public:
  enum Answer { cancel, confirm };
  BuildingDestroyArea(engine::Parent, kit::Context&,
                      std::function<void(Answer, engine::Node& building)> listener);
  void show(std::function<void()> done = {});
  void hide(std::function<void()> done = {});
  // Whether a point, in the parent's coordinates, lies over the zone. If so, the zone gets larger.
  bool detect(engine::Vec at);
  // Asks whether to tear down the building that was dropped here. The building is shown in the middle of the
  // screen until the player answers. The caller must first make the building ignore touches.
  void activate(engine::Node& building);

 private:
  void answer(Answer);
  bool isShown() const;
  kit::Context& context;
  const std::function<void(Answer, engine::Node&)> listener;
  engine::Picture* zone;
  engine::Group* buttons;
  kit::BlackoutScreen* blackout = nullptr;
  engine::Ref<engine::Node> victim;
  bool isExcited = false;
};

}
