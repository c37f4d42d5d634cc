// What belongs to a building's picture, but moves or differs: flags, signs, smoke, pumps and lights.
#pragma once
#include <vector>

#include "base/scene/building_art.h"
#include "kit/context.h"

namespace base {

class BuildingGear : public engine::Group {
 public:
  BuildingGear(engine::Parent, kit::Context&, int kind);
  void show(const Look&);  // replaces the gear of the level before
  void work(bool);         // starts or stops smoke and pumps

 private:
  kit::Context& context;
  const int kind;
  bool isWorking = false;
  std::vector<engine::Sprite*> smoke, pumps;
  engine::Task slowing;
};

}
