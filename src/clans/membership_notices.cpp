#include "clans/membership_notices.h"

#include "base/news.h"
#include "kit/message_box.h"
#include "kit/windows.h"
#include "player/player.h"

namespace clans {

MembershipNotices::MembershipNotices(engine::App& app, kit::Context& context)
    : Owner(app), context(context), lastState(currentState()) {
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    // The server's next data can replace this value before compare() runs.
    if (changed.is("clan_id_temp") && currentState().requestedClan == WITHDRAWN)
      lastState.requestedClan = WITHDRAWN;
    constexpr store::NumberKey KEYS[] = {"id", "clan_id", "clan_id_temp", "player_leadership"};
    if (isComparing || std::ranges::none_of(KEYS, [&](auto key) { return changed.is(key); })) return;
    isComparing = true;  // compares once, after all changed settings are stored
    after(0, [this] { compare(); });
  });
}

MembershipNotices::State MembershipNotices::currentState() const {
  const player::Player& player = context.player;
  return {player.getSetting("id"), player.getSetting("clan_id"), player.getSetting("clan_id_temp"),
          player.getSetting("player_leadership")};
}

void MembershipNotices::compare() {
  isComparing = false;
  const State old = std::exchange(lastState, currentState());
  if (old.player != lastState.player) return;
  if (old.requestedClan > 0 && lastState.clan == old.requestedClan) return notify("clan_accepted");
  if (old.clan > 0 && lastState.clan == 0) return notify("clan_lost");
  if (old.requestedClan > 0 && lastState.requestedClan == 0 && lastState.clan == old.clan)
    return notify("clan_refused");
  if (lastState.clan > 0 && lastState.clan == old.clan && lastState.leads != old.leads)
    notify(lastState.leads ? "clan_led" : "clan_led_by_other");
}

void MembershipNotices::notify(const char* text) {
  base::whenHome(*this, context, [this, text] {
    kit::showNotice(context, app(), {.title = context.texts["information"], .text = context.texts[text]});
  });
}

}
