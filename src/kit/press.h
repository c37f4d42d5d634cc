// Pressing things. A control answers to a finished touch:
// it locks, clicks, plays its press and then acts, once.
#pragma once
#include <functional>

#include "kit/context.h"

namespace kit {

enum class Press {
  embed,  // sinks by 5 and comes back: 200 ms. Most controls of sliding windows and battle panels
  push,   // shrinks to 90 % and springs back: 300 ms. Close and back buttons, things on a map
  press,  // a quick nod: 100 ms. Cards and panels of the base
  slide,  // steps 10 aside and comes back: 300 ms. Things in a row
};

// Makes any object (a group, a picture) a control. It swallows touches and taps on it. `moves`: what plays
// the press, when that is not the object itself. The task ends the control.
engine::Task onPress(Context&, Node& object, std::function<void()> action, Press = Press::embed,
                     Node* moves = nullptr);

// The phone's back key presses this way back, as long as nothing lies over it.
void backKeyPresses(Context&, Node& object, std::function<void()> action);

// Only the animation, with its click; then `action`. For objects that decide by themselves when they are
// pressed; the caller sees to it that no second press starts meanwhile.
void playPress(Context&, Node& object, Press, std::function<void()> action = {});

enum class Direction { right, bottomRight, bottom, bottomLeft, left, topLeft, top, topRight };
struct Swipe {
  Direction direction;
  Vec delta;
};
// Hears swipes that begin on the object, for which a way of more than `least` (along both axes together) is
// needed. What lies beneath gets the touches all the same.
engine::Task onSwipe(Node&, std::function<void(const Swipe&)>, float least = 200);

// The finger takes the object along, at any scale. `moved` hears each step; without `dropped` the log tells
// where it was left, for laying out screens.
engine::Task makeMovable(Node&, std::function<void()> moved = {}, std::function<void()> dropped = {});

// Whatever the player closes calls this when it has gone, and whatever he opens when it comes: a further tap at the
// same place was meant for what was there, not for what has come to light. All other places answer at once.
void ignoreRepeatedTaps(engine::App&, Ms first = 0);
constexpr Ms SEEN = 900;  // the same where a tap may cost something: he has to see first what has come

// Swallows every touch and tap that reaches the object, so that nothing beneath hears them.
void block(Node&);

}
