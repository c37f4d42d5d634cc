// The window in which the player chooses one of twenty portraits. Each headquarters level unlocks one.
#pragma once
#include "engine/widgets.h"
#include "kit/window.h"

namespace social {

class AvatarWindow : public kit::Popup {
 public:
  AvatarWindow(engine::Parent, kit::Context&);

 private:
  void rebuild();
  int chosen;
  engine::ScrollView* list;
};

void addAvatarWindow(kit::Context&);

}
