#pragma once
#include "devtools/editor_page.h"

namespace devtools {

struct OpenWindows {};
std::vector<std::string> windowNames();

// Every window of the game by its name, with test data where it needs some. A tap on a name opens it, and so
// does a key of that name, for drive scripts; whatever was open before goes.
class WindowPage : public EditorPage {
 public:
  WindowPage(engine::Parent, kit::Context&, const OpenWindows&);

 private:
  void open(std::size_t number);
  void closeAll();
  int own = 0;  // children of the page itself; windows come behind them
};

}
