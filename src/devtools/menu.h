#pragma once
#include "devtools/devtools.h"
#include "devtools/editor_page.h"

namespace devtools {

// From here everything opens. Its BACK button then stays over every scene and leads here again.
class Menu : public EditorPage {
 public:
  Menu(engine::Parent, kit::Context&, const OpenMenu&);
};

}
