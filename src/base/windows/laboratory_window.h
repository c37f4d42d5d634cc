// The window of a laboratory. The player pays for research with coins. A laboratory works on one research at a
// time; the player can finish this research at once for a horn.
#pragma once
#include "base/windows/building_window.h"
#include "store/dictionary.h"

namespace base {

class LaboratoryWindow : public BuildingWindow {
 public:
  // `wanted`: id of the research that the player is looking for, or 0. Lessons point to no other research.
  LaboratoryWindow(engine::Parent, kit::Context&, int building, int wanted = 0);

 private:
  void rebuild();
  int rowsToScroll(int wanted) const;
  void teach(int wanted);
  void card(engine::Group&, const store::dict::Research&);
  void drawFront(engine::Group&, const store::dict::Research&);
  engine::Group& drawBack(engine::Group& place, const store::dict::Research&);
  void addClock(kit::Pane, int research);
  void addButton(engine::Group& place, const store::dict::Research&, bool isUnderWay);
  std::string reasonFor(const home::ResearchState&, int level) const;  // why the research can't begin
  void press(int research, engine::Vec at);  // `at`: where to show the horn if the player uses one
  // The buttons of LIGHT_TANKS_RESEARCH and FIELD_GUNS_RESEARCH, for lessons.
  std::array<engine::Node*, 2> firstButtons{};
};

}
