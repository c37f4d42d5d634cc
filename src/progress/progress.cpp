/*
 * Ties two kinds of request to the windows that answer them; the handlers keep references to the
 * context and the checkout, so both must outlive the registrations.
 */
#include "progress/progress.h"

#include "kit/open_windows.h"
#include "player/player.h"
#include "player/quests.h"
#include "progress/event_window.h"
#include "progress/quests_window.h"

namespace progress {

namespace open = kit::open;
using engine::Group, engine::Node;

void addWindows(kit::Context& context, shop::Checkout& checkout) {
  kit::Windows& windows = context.windows;
  windows.add<open::BigQuests>([&context, &checkout](Group& view, const open::BigQuests& request) -> Node* {
    return &view.add<QuestsWindow>(context, checkout, request.quest);
  });
  windows.add<open::DueEvent>([&context](Group& view, const open::DueEvent&) -> Node* {
    // With no event to announce this is 0, and the handler returns null instead of a window.
    const int event = context.player.quests.announceEvent();
    return event ? &view.add<EventWindow>(context, event) : nullptr;
  });
}

}
