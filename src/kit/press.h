// Turns display objects into controls. When a touch ends on a control, the control locks, clicks, plays its
// animation, and then acts once.
#pragma once
#include <functional>

#include "kit/context.h"

namespace kit {

enum class Press {
  embed,  // sinks by 5 and returns, in 200 ms: most controls of sliding windows and battle panels
  push,   // shrinks to 90 % and returns, in 300 ms: close and back buttons, things on a map
  press,  // shrinks by 0.1 and returns, in 100 ms: cards and panels of the base
  slide,  // steps 10 aside and returns, in 300 ms: things in a row
};

// Makes any object a control that keeps touches and taps from what lies below. `moves`: the node that is
// animated, if it isn't the object. Cancelling the task ends the control.
engine::Task onPress(Context&, Node& object, std::function<void()> action, Press = Press::embed,
                     Node* moves = nullptr);

// The phone's back key presses this object, unless something covers it.
void backKeyPresses(Context&, Node& object, std::function<void()> action);

// Plays only the click and the animation, then calls `action`. For objects with their own touch handling; the
// caller has to prevent a second press meanwhile.
void playPress(Context&, Node& object, Press, std::function<void()> action = {});

enum class Direction { right, bottomRight, bottom, bottomLeft, left, topLeft, top, topRight };
struct Swipe {
  Direction direction;
  Vec delta;
};
// Reports swipes that begin on the object and are longer than `least` (both axes added). What lies below
// still gets the touches.
engine::Task onSwipe(Node&, std::function<void(const Swipe&)>, float least = 200);

// Lets a finger drag the object, at any scale. `moved` is called with each step. Without `dropped`, the log
// tells the final place, which helps to lay out screens.
engine::Task makeMovable(Node&, std::function<void()> moved = {}, std::function<void()> dropped = {});

// Ignores further taps at the place of the last one for a while. Call it when a window closes or opens: a
// second tap was meant for what was there before. Taps elsewhere aren't ignored.
void ignoreRepeatedTaps(engine::App&, Ms first = 0);
// Ms to ignore taps where a tap can cost something: the player has to see the new content first.
constexpr Ms SEEN = 900;

// Keeps every touch and tap on the object from what lies below.
void block(Node&);

}
