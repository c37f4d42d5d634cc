#pragma once
#include "base/open_base.h"
#include "engine/app.h"
#include "kit/context.h"
#include "kit/windows.h"

namespace base {

// Opens what is to be told at home: no such window comes by itself in the middle of the next battle.
inline void whenHome(engine::Owner& owner, kit::Context& context, std::function<void()> open) {
  constexpr engine::Ms ASK_AGAIN = 1000;
  context.windows.whenFree(owner, [&owner, &context, open = std::move(open)] {
    if (owner.app().scenes.at<OpenBase>()) return open();
    owner.after(ASK_AGAIN, [&owner, &context, open] { whenHome(owner, context, open); });
  });
}

}
