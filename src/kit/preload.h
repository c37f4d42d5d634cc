// Loads a node's pictures before its animation starts.
#pragma once
#include "engine/node.h"

namespace kit {

constexpr float FAINTEST = 0.001f;  // too faint to change any colour on the screen

// Draws the node once, almost transparent, and calls `then` in the next frame. Pictures are loaded when they
// are first drawn, which can take longer than an animation. node.stop() cancels `then`.
inline void preloadPictures(engine::Node& node, std::function<void()> then) {
  node.alpha = FAINTEST;
  node.to({.alpha = 0}, {0}, std::move(then));
}

}
