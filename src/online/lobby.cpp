#include "online/lobby.h"

#include "api/server.h"
#include "kit/windows.h"
#include "online/army_scene.h"
#include "online/duels_window.h"
#include "online/online_window.h"
#include "player/player.h"

namespace online {

Lobby::Lobby(engine::App& app, kit::Context& context) : Owner(app) {
  app.scenes.add<OpenArmy, ArmyScene>("army", context);
  // Its other tabs belong to clans and tournaments, which don't exist yet: every way leads to the first.
  context.windows.add<kit::open::OnlineWindow>(
      [this, &context](engine::Group& view, const kit::open::OnlineWindow&) {
        auto& window = view.add<OnlineWindow>(context, *this);
        window.show();
        return &window;
      });
  context.windows.add<kit::open::Duels>(
      [&context](engine::Group& view, const kit::open::Duels&) { return &view.add<DuelsWindow>(context); });
}

}
