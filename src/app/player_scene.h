// Who plays, and what he owns: what the game shows while it has nothing else to show.
#pragma once
#include "engine/app.h"
#include "kit/context.h"

namespace app {

struct OpenPlayer {};

class PlayerScene : public engine::Scene {
 public:
  PlayerScene(engine::Parent, kit::Context&, const OpenPlayer&);

 private:
  void write();
  data::Data& data;
  engine::Text* lines;
};

}
