// Precomputes paths for a level: those of its mission script, or between the zones of an online map. A button
// uploads them to the server, from which other players download them.
#pragma once
#include <filesystem>
#include <memory>

#include "battle/battle.h"
#include "battle/setup.h"
#include "battlefield/field.h"
#include "devtools/level_fields.h"
#include "engine/scenes.h"

namespace devtools {

struct OpenPathMaker {
  LevelChoice level;
};

class PathMaker : public engine::Scene {
 public:
  PathMaker(engine::Parent, kit::Context&, const OpenPathMaker&);
  void didShow() override;

 private:
  enum State { loading, ready, sent };
  void search();
  void send();
  void show(State);
  kit::Context& context;
  const LevelChoice level;
  battle::BattleSetup setup;
  std::unique_ptr<battle::Battle> battle;
  battlefield::Field* field = nullptr;
  engine::Group& controls;
  engine::Box* button;
  std::filesystem::path archive;
  State state = loading;
};

}
