// Animations for any node. Node::stop() ends them, and the node stays as it is at that moment.
#pragma once
#include <functional>

#include "engine/node.h"

namespace engine {
class ListView;
}

namespace kit {

struct Swing {
  engine::Ms time = 0;  // from the largest scale to the smallest
  float range = 0.1f;   // greatest change of the scale; pulse() multiplies it by the node's scale
  float rotation = 0;   // degrees to each side; only for pulse()
  engine::Ms delay = 0;
};
void pulse(engine::Node&, Swing);  // grows and shrinks without end
// Grows and shrinks, less each time, and ends at its original scale.
void bounce(engine::Node&, Swing, std::function<void()> done = {});
// Moves to and fro without end.
void shake(engine::Node&, engine::Ms time, engine::Vec by, float rotation = 0, engine::Ms delay = 0);
// Rotates to and fro, less each time. The first direction is random.
void flutter(engine::Node&, engine::Ms time = 300, float degrees = 0.5f, engine::Ms delay = 0);
void blink(engine::Node&, engine::Ms time, engine::Ms delay = 0);  // fades out and in without end

// The visible rows fly in from below. The top row arrives last. Until then the player can't scroll.
void flyIn(engine::ListView&);

// Turns a card over: hides `side`, then shows `otherSide`, which must already lie at the same place.
void flip(engine::Node& side, engine::Node& otherSide, std::function<void()> done = {});

// Covers the group with a blurred picture of the current screen, and returns this cover. Remove the cover with
// fadeOut(cover, 400, true). `done` is called when the screen is covered.
engine::Group& coverWithBlur(engine::Group&, engine::Ms time = 400, std::function<void()> done = {});

void fadeIn(engine::Node&, engine::Ms time = 300, std::function<void()> done = {});
void fadeOut(engine::Node&, engine::Ms time = 300, bool remove = false, std::function<void()> done = {});

}
