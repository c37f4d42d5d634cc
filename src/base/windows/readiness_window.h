#pragma once
#include "home/readiness.h"
#include "kit/window.h"

namespace base {

// The base has fallen behind the campaign: what is wanted, and one way to the next step.
class ReadinessWindow : public kit::Popup {
 public:
  ReadinessWindow(engine::Parent, kit::Context&, const store::dict::HForce&);

 private:
  void addCards();
  void addStep();
  void take();
  void addMission();
  const home::Readiness now;
};

}
