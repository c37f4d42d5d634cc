// An empty scene that shows the frame rate and the used memory, to see what the program needs by itself.
#pragma once
#include "engine/diagnostics.h"
#include "engine/scenes.h"

namespace devtools {

struct OpenMemory {};

class MemoryScene : public engine::Scene {
 public:
  MemoryScene(engine::Parent parent, kit::Context&, const OpenMemory&) : Scene(parent) {
    const engine::Stage& screen = app().stage();
    add<engine::Box>(engine::Vec{screen.width, screen.height}, engine::rgb(0)).place(screen.centre());
    add<engine::FrameMeter>().place({screen.width / 2 - 240, 60});  // below the back button
  }
};

}
