#pragma once
#include <algorithm>

#include "api/friends.h"
#include "api/server.h"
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

// On a button that leads to the duels: a friend waits for him there. One does so for three minutes.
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
