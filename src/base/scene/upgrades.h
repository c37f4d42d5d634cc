// Shows each upgrade of a building: the scaffolding, the new building, and a message about what it brings.
#pragma once
#include <vector>

#include "base/scene/collector.h"

namespace base {

class Upgrades : public engine::Owner {
 public:
  Upgrades(Site&, Hud&, Collector&, NoticeScheduler&);

 private:
  void hear(const store::Changed<player::Building>&);
  void finished(const player::Building&);
  void tellFinished();

  Site& site;
  Hud& hud;
  Collector& collector;
  NoticeScheduler& notices;
  std::vector<int> ended;  // oil rigs and stations whose upgrades have ended in this frame
};

}
