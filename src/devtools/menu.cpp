#include "devtools/menu.h"

namespace devtools {

namespace {
class BackButton : public Group {
 public:
  explicit BackButton(engine::Parent parent) : Group(parent) {
    addSquare(*this, {app().stage().width / 2 - 200, 20}, {50, 25}, engine::rgb(0x888888), "BACK",
              [this] { app().scenes.go(OpenMenu{}); });
  }
};
}

Menu::Menu(engine::Parent parent, kit::Context& context, const OpenMenu&) : EditorPage(parent, context) {
  engine::Stage& top = app().stage();
  for (int i = 0; i < top.count(); ++i)
    if (dynamic_cast<BackButton*>(&top.child(i))) return;
  top.add<BackButton>();
}

}
