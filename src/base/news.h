// Tells players in the home base about events elsewhere, such as a friend's challenge.
#pragma once
#include <algorithm>

#include "api/friends.h"
#include "api/server.h"
#include "base/open_base.h"
#include "engine/app.h"
#include "kit/context.h"
#include "kit/windows.h"

namespace base {

// Opens a window that the player hasn't asked for. Waits until the player is in the home base and no other
// window or lesson is open. `Also`: further scenes in which the window may open.
template <class... Also>
void whenHome(engine::Owner& owner, kit::Context& context, std::function<void()> open) {
  constexpr engine::Ms ASK_AGAIN = 1000;
  context.windows.whenFree(owner, [&owner, &context, open = std::move(open)] {
    const engine::Scenes& scenes = owner.app().scenes;
    if ((scenes.at<OpenBase>() || ... || scenes.at<Also>())) return open();
    owner.after(ASK_AGAIN, [&owner, &context, open] { whenHome<Also...>(owner, context, open); });
  });
}

// Shows a sign on a button while a challenger is waiting for the player. The button leads to the challenges.
inline void markChallenges(kit::Context& context, engine::Group& button, engine::Vec corner) {
  constexpr engine::Ms OFTEN = 20'000;
  auto& sign = button.add<engine::Picture>("gui/force/excl-icon", engine::Vec{38, 38});
  sign.place(corner);
  sign.visible = false;
  const auto look = [&context, &sign](int) {
    context.server.ask(sign, api::GetDuels{}, [&sign](const api::Result<api::GetDuels>& duels) {
      sign.visible = duels && std::ranges::count(duels->active, true, &api::GetDuels::Duel::isWaiting);
    });
  };
  look(0);
  sign.every(OFTEN, look);
}

}
