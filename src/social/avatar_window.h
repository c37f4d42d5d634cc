#pragma once
#include "engine/widgets.h"
#include "kit/window.h"

namespace social {

// Twenty portraits; each level of the headquarters brings another one.
class AvatarWindow : public kit::Popup {
 public:
  AvatarWindow(engine::Parent, kit::Context&);

 private:
  void draw();
  int chosen;
  engine::ScrollView* list;
};

void addAvatar(kit::Context&);

}
