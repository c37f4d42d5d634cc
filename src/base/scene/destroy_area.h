#pragma once
#include "kit/button.h"
#include "kit/info_bar.h"

namespace kit {

// Where a dragged building is dropped to tear it down.
// Slides in at the top of the screen; asks before it answers.
class BuildingDestroyArea : public Group {  // place it at the middle of the screen's upper edge
 public:
  enum Answer { cancel, confirm };
  BuildingDestroyArea(Parent, Context&, std::function<void(Answer, Node& building)> listener);
  void show(std::function<void()> done = {});
  void hide(std::function<void()> done = {});
  bool detect(Vec at);  // is this point, in the parent's coordinates, over the zone? It swells when it is
  // A building was dropped here. It is moved to the middle of the screen, above a dark layer, until the
  // player answers. The caller locks it.
  void activate(Node& building);

 private:
  void answer(Answer);
  bool isShown() const;
  Context& context;
  const std::function<void(Answer, Node&)> listener;
  engine::Picture* zone;
  Group* buttons;
  BlackoutScreen* blackout = nullptr;
  Ref<Node> victim;
  bool isExcited = false;
};

}
