#pragma once
#include "base/windows/building_window.h"
#include "store/dictionary.h"

namespace base {

// Research by level: started for coins, one at a time, and sped up with horns.
class LaboratoryWindow : public BuildingWindow {
 public:
  LaboratoryWindow(engine::Parent, kit::Context&, const kit::open::Research&);

 private:
  void draw();
  int waiting(int wanted) const;
  void teach(int wanted);
  void card(engine::Group&, const store::dict::Research&);
  void drawFront(engine::Group&, const store::dict::Research&);
  engine::Group& drawBack(engine::Group& place, const store::dict::Research&);
  void press(int research, engine::Vec at);     // on the screen
  std::array<engine::Node*, 2> firstButtons{};  // of research 1 and 2
};

}
