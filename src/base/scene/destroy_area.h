// The zone at the top of the screen where the player drops a building to tear it down. It asks for
// confirmation first.
#pragma once
#include "kit/button.h"
#include "kit/info_bar.h"

namespace base {

class BuildingDestroyArea : public engine::Group {  // place it at the middle of the screen's upper edge
 public:
  enum Answer { cancel, confirm };
  BuildingDestroyArea(engine::Parent, kit::Context&,
                      std::function<void(Answer, engine::Node& building)> listener);
  void show(std::function<void()> done = {});
  void hide(std::function<void()> done = {});
  // Tells whether a point, in the parent's coordinates, lies over the zone. The zone grows while it does.
  bool detect(engine::Vec at);
  // Asks about a building that was dropped here. The building moves to the middle of the screen, above a dark
  // layer, until the player answers. The caller has to lock the building first.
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
