// The listeners of a display object. Only the engine's own sources include this.
#pragma once
#include "engine/node.h"
#include "engine/task_state.h"

namespace engine {

template <class E>
struct Listener : TaskState {
  void release() override { hear = nullptr; }
  std::function<bool(const E&)> hear;
};

struct Node::ListenerLists {
  Listeners<Listener<Touch>> touch;
  Listeners<Listener<Tap>> tap;
  std::vector<std::shared_ptr<Call>> removal;
};

}
