// Turns display objects into controls. When a touch ends on a control, the control locks, clicks, plays its
// animation, and then acts once.
#pragma once
#include <functional>

#include "kit/context.h"

namespace kit {

enum class Press {
  embed,  // sinks by 5 units and returns, in 200 ms: most controls of sliding windows and battle panels
  push,   // shrinks to 90 % and returns, in 300 ms: close and back buttons, things on a map
  press,  // shrinks by 0.1 and returns, in 100 ms: cards and panels of the base
  slide,  // steps 10 units aside and returns, in 300 ms: things in a row
};

// Makes any object a control. Nodes behind it don't get its touches. `moves`: the node to animate, if it
// isn't the object. Cancelling the task ends the control.
engine::Task onPress(Context&, Node& object, std::function<void()> action, Press = Press::embed,
                     Node* moves = nullptr);

// The phone's back key presses this object, unless something covers it.
void backKeyPresses(Context&, Node& object, std::function<void()> action);

// Only plays the click and the animation, then calls `action`. The caller must prevent a second press.
void playPress(Context&, Node& object, Press, std::function<void()> action = {});

enum class Direction { right, bottomRight, bottom, bottomLeft, left, topLeft, top, topRight };
struct Swipe {
  Direction direction;
  Vec delta;
};
// Reports swipes that begin on the object and are longer than `least` (horizontal plus vertical distance).
// Nodes behind it still get the touches.
engine::Task onSwipe(Node&, std::function<void(const Swipe&)>, float least = 200);

// Lets a finger drag the object. `moved` is called after each step, `dropped` at the end. Without `dropped`,
// the final position is written to the log, which helps to lay out screens.
engine::Task makeMovable(Node&, std::function<void()> moved = {}, std::function<void()> dropped = {});

// Ignores further taps at the place of the last tap for a moment, and at least for `first`. Call it when a
// window opens or closes, because the second tap of a double tap was meant for the content before.
void ignoreRepeatedTaps(engine::App&, Ms first = 0);
// Ms that the player needs to see what a new window asks. Until then, taps may have been meant for something
// else.
constexpr Ms SEEN = 900;

// Catches all touches on the object, so that nodes behind it don't get them.
void block(Node&);

}
