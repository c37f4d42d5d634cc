// Reads a node's pictures before it starts to move.
#pragma once
#include "engine/node.h"

namespace kit {

constexpr float UNSEEN = 0.001f;  // too faint to change any colour on the screen

// Pictures are read when they are first drawn, which can take longer than a window needs to open, and the
// movement would be lost. So this draws the node once at its final place, almost transparent, and calls
// `then` in the next frame. stop() cancels it.
inline void preloadPicture(engine::Node& node, std::function<void()> then) {
  node.alpha = UNSEEN;
  node.to({.alpha = 0}, {0}, std::move(then));
}

}
