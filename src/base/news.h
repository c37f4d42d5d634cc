#pragma once
#include "base/open_base.h"
#include "engine/app.h"
#include "kit/context.h"
#include "kit/windows.h"

namespace base {

// Opens what is to be told at home: no such window comes by itself in the middle of the next battle. `Also`: scenes
// in which he may hear of it, too. Else whoever hurries on and closes the game there never does.
template <class... Also>
void whenHome(engine::Owner& owner, kit::Context& context, std::function<void()> open) {
  constexpr engine::Ms ASK_AGAIN = 1000;
  context.windows.whenFree(owner, [&owner, &context, open = std::move(open)] {
    const engine::Scenes& scenes = owner.app().scenes;
    if ((scenes.at<OpenBase>() || ... || scenes.at<Also>())) return open();
    owner.after(ASK_AGAIN, [&owner, &context, open] { whenHome<Also...>(owner, context, open); });
  });
}

}
