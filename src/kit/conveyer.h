// A band that moves in an endless loop. By default only half of it is visible at a time.
#pragma once
#include <functional>
#include <optional>

#include "engine/drawable.h"

namespace kit {

class Conveyer : public engine::Group {
 public:
  struct Style {
    float length = 100, width = 10;  // length: of the whole band, with the hidden half
    float speed = 0.1f;              // units per millisecond
    std::optional<engine::Colour> ground;
    bool isGroundVisible = false, isClipped = true;
    std::function<void()> onRepeat = {};    // called when the band is back at its start
    std::function<void()> onRollover = {};  // called when the band reaches its start or its middle
  };
  Conveyer(engine::Parent, Style);

  // `x`: the node's distance from the right end of the band when the band is at its start.
  void put(engine::Node&, float x = 0);
  void forward(std::optional<float> speed = {});
  void reverse(std::optional<float> speed = {});
  void halt();  // pauses; forward() or reverse() continue from here

 private:
  enum State { stopped, forwards, backwards };
  void advance(float way);
  void callListeners();
  void show();
  Style style;
  State state = stopped;
  engine::Group* belts[2];
  // The band's distance from its start position is `half` × style.length / 2 + `part`.
  int half = 0;
  float part = 0;
};

}
