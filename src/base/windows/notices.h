#pragma once
#include "kit/window.h"
#include "kit/windows.h"

namespace base {

// An oil rig or the station has reached its next level: what it is worth now.
class UpgradeCompletedWindow : public kit::Popup {
 public:
  UpgradeCompletedWindow(engine::Parent, kit::Context&, int building);
};

// Research is done, or the headquarters or a laboratory has grown: what the player may do now.
class CongratulationWindow : public kit::Popup {
 public:
  CongratulationWindow(engine::Parent, kit::Context&, const kit::open::Congratulation&);

 private:
  static constexpr engine::Vec BLOCK{156, 150};
  engine::Group& addBlock(const std::string& caption);  // the place of its picture
  void arrange();
  std::vector<engine::Group*> blocks;
};

// A unit needs research first: which, and the way to the laboratory.
class ResearchRequiredWindow : public kit::Popup {
 public:
  ResearchRequiredWindow(engine::Parent, kit::Context&, int dictUnitId);
};
struct LeavingForLaboratory {};  // the factory's window makes room

}
