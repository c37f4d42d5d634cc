// Windows that tell about finished upgrades and research, or about research that is missing.
#pragma once
#include "kit/pane.h"
#include "kit/window.h"
#include "kit/windows.h"

namespace base {

// Shows the new figures of an oil rig or a railway station after an upgrade.
class UpgradeCompletedWindow : public kit::Popup {
 public:
  UpgradeCompletedWindow(engine::Parent, kit::Context&, int building);
};

// Shows what is new after finished research, or after an upgrade of headquarters or laboratory.
class CongratulationWindow : public kit::Popup {
 public:
  CongratulationWindow(engine::Parent, kit::Context&, const kit::open::Congratulation&);

 private:
  static constexpr engine::Vec BLOCK{156, 150};
  void addUnits(int research);  // adds the units that this research allows
  void addLimits();
  void addResearch(int level);
  kit::Pane addBlock(const std::string& caption);  // returns the pane for the block's picture
  void arrange();
  std::vector<engine::Group*> blocks;
};

// Shows the research that a unit still needs, with a button that opens the laboratory.
class ResearchRequiredWindow : public kit::Popup {
 public:
  ResearchRequiredWindow(engine::Parent, kit::Context&, int dictUnitId);
};
struct LeavingForLaboratory {};  // closes the factory's window

}
