// An endless band that shows half of itself: adverts, news, rows of prizes.
#pragma once
#include <functional>
#include <optional>

#include "engine/drawable.h"

namespace kit {

class Conveyer : public engine::Group {
 public:
  struct Style {
    float length = 100, width = 10;  // of the whole band; half of it is seen
    float speed = 0.1f;              // units a millisecond
    std::optional<engine::Colour> ground;
    bool isGroundVisible = false, isClipped = true;
    std::function<void()> onRepeat = {};    // as at the start: once each time round
    std::function<void()> onRollover = {};  // half of it has gone round: twice
  };
  enum State { stopped, forwards, backwards };
  Conveyer(engine::Parent, Style);

  void put(engine::Node&, float x = 0);  // counted along the band, from the right end of what is seen first
  void forward(std::optional<float> speed = {});
  void reverse(std::optional<float> speed = {});
  void halt();  // the next start goes on from here
  State getState() const { return state; }

 private:
  void advance(float way);
  void turn();  // the half is over
  void show();
  Style style;
  State state = stopped;
  engine::Group* belts[2];
  int half = 0;    // which one of the way round is under way
  float part = 0;  // of it, in units
};

}
