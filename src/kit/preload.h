#pragma once
#include "engine/node.h"

namespace kit {

constexpr float UNSEEN = 0.001f;  // less than half a step of any colour

// A picture is read when it is drawn first. That may take longer than a window takes to open, and nobody would see it
// move. So it is drawn once where it will stand, too faint to be seen; in the next frame it has no alpha, and `then`
// lets it set out. stop() calls it off.
inline void preloadPicture(engine::Node& node, std::function<void()> then) {
  node.alpha = UNSEEN;
  node.to({.alpha = 0}, {0}, std::move(then));
}

}
