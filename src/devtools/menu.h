// The developers' menu: its buttons open scenes, windows and widgets of the game.
#pragma once
#include <functional>
#include <vector>

#include "devtools/devtools.h"
#include "devtools/editor_page.h"

namespace devtools {

struct OpenTests {};

struct MenuEntry {
  const char* label;
  Vec at;  // relative to the screen's middle
  std::function<void(kit::Context&, Group& view)> press;
  const char* missingText = nullptr;  // the text to show if nothing opens
};
const std::vector<MenuEntry>& menuEntries();

// Shows or hides the BACK button. The staging editor hides it while its battle runs.
void showMenuButton(engine::Stage&, bool);

class Menu : public EditorPage {
 public:
  Menu(engine::Parent, kit::Context&, const OpenMenu&);
};

// The menu's second page. The button TESTS opens it.
class Tests : public EditorPage {
 public:
  Tests(engine::Parent, kit::Context&, const OpenTests&);
};

}
