#pragma once
#include <functional>
#include <vector>

#include "devtools/devtools.h"
#include "devtools/editor_page.h"

namespace devtools {

struct OpenTests {};

// The way to everything: each scene, window and widget of the game by one tap, with test data where it needs
// some.
struct MenuEntry {
  const char* label;
  Vec at;  // from the middle of the screen
  std::function<void(kit::Context&, Group& view)> press;
  const char* silence = nullptr;  // why it may open nothing
};
const std::vector<MenuEntry>& menuEntries();

// The BACK button hides while a battle is filmed.
void showWayBack(engine::Stage&, bool);

class Menu : public EditorPage {
 public:
  Menu(engine::Parent, kit::Context&, const OpenMenu&);
};

// A list of what has no button of its own.
class Tests : public EditorPage {
 public:
  Tests(engine::Parent, kit::Context&, const OpenTests&);
};

}
