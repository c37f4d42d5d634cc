// Animations that draw the eye. They run on the object's own tweens: node.stop() or removing the node ends
// them, and they leave it as it stands at that moment.
#pragma once
#include <functional>

#include "engine/node.h"

namespace engine {
class ListView;
}

namespace kit {

struct Swing {
  engine::Ms time = 0;  // of one swing; the first is shorter
  float range = 0.1f;   // of the scale
  float rotation = 0;   // degrees
  engine::Ms delay = 0;
};
void pulse(engine::Node&, Swing);  // breathes without end
// Springs, ever less, and rests as it was.
void bounce(engine::Node&, Swing, std::function<void()> done = {});
// To and fro.
void shake(engine::Node&, engine::Ms time, engine::Vec by, float rotation = 0, engine::Ms delay = 0);
// Swings about its place, ever less; the first way is up to chance.
void flutter(engine::Node&, engine::Ms time = 300, float degrees = 0.5f, engine::Ms delay = 0);
void blink(engine::Node&, engine::Ms time, engine::Ms delay = 0);  // fades out and in without end

// The rows that can be seen fall into place, the lower ones first. Then the list can be drawn along.
void arrange(engine::ListView&);

// Turns a card over: one side closes sideways, the other opens. Both lie at the same place.
void flip(engine::Node& side, engine::Node& otherSide, std::function<void()> done = {});

// Covers the whole screen, as it is at this moment, with its own blurred picture. It lies on top of the group
// and goes with fadeOut(veil, 400, true). `done`: the screen is covered.
engine::Group& blur(engine::Group&, engine::Ms time = 400, std::function<void()> done = {});

void fadeIn(engine::Node&, engine::Ms time = 300, std::function<void()> done = {});
void fadeOut(engine::Node&, engine::Ms time = 300, bool remove = false, std::function<void()> done = {});

}
