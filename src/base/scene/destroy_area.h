#pragma once
#include "kit/button.h"
#include "kit/info_bar.h"

namespace base {

// Where a dragged building is dropped to tear it down.
// Slides in at the top of the screen; asks before it answers.
class BuildingDestroyArea : public engine::Group {  // place it at the middle of the screen's upper edge
 public:
  enum Answer { cancel, confirm };
  BuildingDestroyArea(engine::Parent, kit::Context&,
                      std::function<void(Answer, engine::Node& building)> listener);
  void show(std::function<void()> done = {});
  void hide(std::function<void()> done = {});
  // Is this point, in the parent's coordinates, over the zone? It swells when it is.
  bool detect(engine::Vec at);
  // A building was dropped here. It is moved to the middle of the screen, above a dark layer, until the
  // player answers. The caller locks it.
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
