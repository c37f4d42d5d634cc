// Windows for finished upgrades and research, and for research that a unit still needs.
#pragma once
#include "kit/pane.h"
#include "kit/window.h"
#include "kit/windows.h"

namespace base {

// Shows what an upgrade of an oil rig or a railway station has improved.
class UpgradeCompletedWindow : public kit::Popup {
 public:
  UpgradeCompletedWindow(engine::Parent, kit::Context&, int building);
};

struct Congratulation {
  enum Subject { upgraded, researched } subject = upgraded;
  int id = 0;  // dictionary id of the building or the research
  int level = 0;
};
// Shows what is new after finished research, or after an upgrade of headquarters or laboratory.
class CongratulationWindow : public kit::Popup {
 public:
  CongratulationWindow(engine::Parent, kit::Context&, const Congratulation&);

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
struct LeavingForLaboratory {};  // sent on the bus; the factory's window then closes

}
