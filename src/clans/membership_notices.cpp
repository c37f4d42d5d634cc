#include "clans/membership_notices.h"

#include "base/news.h"
#include "kit/message_box.h"
#include "kit/windows.h"
#include "player/player.h"

namespace clans {

MembershipNotices::MembershipNotices(engine::App& app, kit::Context& context)
    : Owner(app), context(context), known(now()) {
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    constexpr store::NumberKey KEYS[] = {"id", "clan_id", "clan_id_temp", "player_leadership"};
    if (isComparing || std::ranges::none_of(KEYS, [&](auto key) { return changed.is(key); })) return;
    isComparing = true;  // compares once, after all changed settings are stored
    after(0, [this] { compare(); });
  });
}

MembershipNotices::State MembershipNotices::now() const {
  const player::Player& player = context.player;
  return {player.getSetting("id"), player.getSetting("clan_id"), player.getSetting("clan_id_temp"),
          player.getSetting("player_leadership")};
}

void MembershipNotices::compare() {
  isComparing = false;
  const State old = std::exchange(known, now());
  if (old.player != known.player) return;
  if (old.asked > 0 && known.clan == old.asked) return say("clan_accepted");
  if (old.clan > 0 && known.clan == 0) return say("clan_lost");
  if (old.asked > 0 && known.asked == 0 && known.clan == old.clan) return say("clan_refused");
  if (known.clan > 0 && known.clan == old.clan && known.leads != old.leads)
    say(known.leads ? "clan_led" : "clan_led_by_other");
}

void MembershipNotices::say(const char* text) {
  base::whenHome(*this, context, [this, text] {
    kit::showNotice(context, app(), {.title = context.texts["information"], .text = context.texts[text]});
  });
}

}
