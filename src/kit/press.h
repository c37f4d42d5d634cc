// Turns display objects into controls. A pressed control plays a sound and an animation, and then acts. Until
// then, it ignores further presses.
#pragma once
#include <functional>

#include "kit/context.h"

namespace kit {

enum class Press {
  sink,   // moves down by 5 units and back, in 200 ms
  push,   // shrinks to 90 % and grows back, in 300 ms
  press,  // `xScale` and `yScale` fall by 0.1 and return, in 100 ms
  slide,  // moves right by 10 units and back, in 300 ms
};

// Makes any object a control. Nodes behind it don't get its touches. `animated`: the node to animate instead of
// the object. After the task is cancelled, the object can't be pressed any more.
engine::Task onPress(Context&, Node& object, std::function<void()> action, Press = Press::sink,
                     Node* animated = nullptr);

// The back key (Esc on a desktop) animates the object and calls `action`, unless something covers the object.
void backKeyPresses(Context&, Node& object, std::function<void()> action);

// Plays the sound and the animation of a press, then calls `action`. The caller must ignore further presses
// during the animation.
void playPress(Context&, Node& object, Press, std::function<void()> action = {});

enum class Direction { right, bottomRight, bottom, bottomLeft, left, topLeft, top, topRight };
struct Swipe {
  Direction direction;
  Vec delta;
};
// Reports swipes that end on the object, wherever they began. `least`: how far the finger must move,
// horizontally plus vertically. Nodes behind the object get the touches, too.
engine::Task onSwipe(Node&, std::function<void(const Swipe&)>, float least = 200);

// Lets a finger drag the object. `moved` is called after each step, `dropped` at the end. Without `dropped`,
// the final position is written to the log, which helps to lay out screens.
engine::Task makeMovable(Node&, std::function<void()> moved = {}, std::function<void()> dropped = {});

// For 350 ms, or for `atLeast` if that is longer, ignores taps at the place of the last tap. If the player goes
// on tapping there, taps are ignored for longer. Call this function when something new appears under the
// finger, such as a window: the second tap of a double tap was meant for what was there before.
void ignoreRepeatedTaps(engine::App&, Ms atLeast = 0);
// Time that the player needs to notice something new on the screen. Earlier taps may have been meant for what
// was there before.
constexpr Ms TIME_TO_NOTICE = 900;

// Catches all touches on the object, so that nodes behind it don't get them.
void blockTouches(Node&);

}
