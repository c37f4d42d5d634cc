// A band that moves in an endless loop. Only half of it is visible at a time.
#pragma once
#include <functional>
#include <optional>

#include "engine/drawable.h"

namespace kit {

class Conveyer : public engine::Group {
 public:
  struct Style {
    float length = 100, width = 10;  // of the whole band
    float speed = 0.1f;              // units per millisecond
    std::optional<engine::Colour> ground;
    bool isGroundVisible = false, isClipped = true;
    std::function<void()> onRepeat = {};    // called when the band is back at its start
    std::function<void()> onRollover = {};  // called whenever half of the band has passed
  };
  enum State { stopped, forwards, backwards };
  Conveyer(engine::Parent, Style);

  // `x`: distance from the start of the band. The band starts at the right edge and continues to the left.
  void put(engine::Node&, float x = 0);
  void forward(std::optional<float> speed = {});
  void reverse(std::optional<float> speed = {});
  void halt();  // pauses; forward() or reverse() continue from here
  State getState() const { return state; }

 private:
  void advance(float way);
  void turn();  // calls the listeners after half of the band
  void show();
  Style style;
  State state = stopped;
  engine::Group* belts[2];
  int half = 0;    // 0 or 1: how many halves of the band have passed
  float part = 0;  // units that the band has moved within the current half
};

}
