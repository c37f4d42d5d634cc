#include "progress/progress.h"

#include "api/clans.h"
#include "api/server.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/quests.h"
#include "progress/clan_window.h"
#include "progress/event_window.h"
#include "progress/quests_window.h"

namespace progress {

namespace open = kit::open;
using engine::Group, engine::Node;

void addWindows(kit::Context& context, shop::Provider& provider) {
  kit::Windows& windows = context.windows;
  windows.add<open::GlobalMissions>(
      [&context, &provider](Group& view, const open::GlobalMissions& wish) -> Node* {
        return &view.add<QuestsWindow>(context, provider, wish.quest);
      });
  windows.add<open::DueEvent>([&context](Group& view, const open::DueEvent&) -> Node* {
    const int event = context.player.quests.announceEvent();
    return event ? &view.add<EventWindow>(context, event) : nullptr;
  });
  // The clan's server knows the prize. Until it has answered, the victory waits for the next visit.
  windows.add<open::ClanLevelup>([&context](Group& view, const open::ClanLevelup&) -> Node* {
    context.server.ask(view, api::GetClanInfo{context.player.getSetting("clan_id")},
                       [&context, &view](const api::Result<api::GetClanInfo>& clan) {
                         const auto prize = clan ? clanPrize(context.player, *clan) : std::nullopt;
                         if (prize && payClanPrize(context.player, *prize))
                           context.windows.whenFree(view, [&context, &view, clan = *clan, prize = *prize] {
                             view.add<ClanWindow>(context, clan, prize);
                           });
                       });
    return nullptr;
  });
}

}
