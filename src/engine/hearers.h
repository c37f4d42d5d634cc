// Listeners of a display object. Only the engine's own sources include this.
#pragma once
#include "engine/node.h"
#include "engine/work.h"

namespace engine {

template <class E>
struct Hearer : Work {
  void release() override { hear = nullptr; }
  std::function<bool(const E&)> hear;
};

struct Node::Hearers {
  Listeners<Hearer<Touch>> touch;
  Listeners<Hearer<Tap>> tap;
  std::vector<std::shared_ptr<Call>> removal;
};

}
