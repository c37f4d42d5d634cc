// A developers' page with a list of the game's windows, to try them out.
#pragma once
#include "devtools/editor_page.h"

namespace devtools {

struct OpenWindows {};
std::vector<std::string> windowNames();

// A tap on a name opens the window. UI scripts open it by a key with that name. The window
// that was open before closes.
class WindowPage : public EditorPage {
 public:
  WindowPage(engine::Parent, kit::Context&, const OpenWindows&);

 private:
  void open(std::size_t number);
  void closeAll();
  int ownChildren = 0;  // number of children that the constructor has made; closeAll() keeps only these
};

}
