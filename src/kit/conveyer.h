// An endless band of which half is visible: adverts, news, rows of prizes.
#pragma once
#include <functional>
#include <optional>

#include "engine/drawable.h"

namespace kit {

class Conveyer : public engine::Group {
 public:
  struct Style {
    float length = 100, width = 10;  // of the whole band; half of it is visible
    float speed = 0.1f;              // units a millisecond
    std::optional<engine::Colour> ground;
    bool isGroundVisible = false, isClipped = true;
    std::function<void()> onRepeat = {};    // called when the band is back at its start
    std::function<void()> onRollover = {};  // called twice a turn, whenever half of the band has passed
  };
  enum State { stopped, forwards, backwards };
  Conveyer(engine::Parent, Style);

  // `x`: distance to the left from the right end of the part that is visible first.
  void put(engine::Node&, float x = 0);
  void forward(std::optional<float> speed = {});
  void reverse(std::optional<float> speed = {});
  void halt();  // pauses; the next start continues from here
  State getState() const { return state; }

 private:
  void advance(float way);
  void turn();  // half of the band has passed
  void show();
  Style style;
  State state = stopped;
  engine::Group* belts[2];
  int half = 0;    // 0 or 1: which half is passing
  float part = 0;  // how much of that half has passed, in units
};

}
