#include "shop/bonuses.h"

#include "api/goods.h"
#include "api/server.h"
#include "core/tuning.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/wallet.h"
#include "store/goods.h"

namespace shop {

namespace {
using core::DAY;
}

Bonuses::Bonuses(engine::App& app, kit::Context& context)
    : Owner(app), context(context), player(context.player) {}

Bonuses::Daily Bonuses::daily() const {
  const auto status = player.offers.getDailyBonusStatus();
  const bool isTaken = status.isActive && player.now() - player.getSetting("last_daily_reward") < DAY;
  if (player.getSetting("is_banned") == 1 || isTaken) return {};
  return {status.day, status.isActive};
}

void Bonuses::takeDaily(std::function<void(bool)> done) {
  const Daily today = daily();
  if (!today.isActive) return done(false);
  context.server.ask(
      *this, api::GetDailyBonus{},
      [this, day = today.day, done](const api::Result<api::GetDailyBonus>& bonus) {
        // No message if an earlier request has already brought the units.
        if (!bonus && daily().isActive) kit::showMessageWindow(context, app(), kit::Message::disconnect);
        const store::Goods units{store::Goods::unit, UNITS, player.tuning.daily_bonus[std::size_t(day - 1)]};
        const bool isGiven = bonus && bonus->isYes() && context.player.wallet.credit({units}, [&] {
          return player.setSetting("daily_bonus_count", bonus->count) &&
                 player.setSetting("daily_bonus_last", player.now()) &&
                 player.setSetting("last_daily_reward", player.now());
        });
        const std::int64_t next = player.offers.getDailyBonusStatus().timeLeft;
        if (isGiven && next > 0) {
          context.server.remind(next, context.texts["daily_bonus_take_off"]);
          context.inbox.reminders.insert(kit::Reminder::dailyBonus);
        }
        if (!bonus || bonus->isYes()) return done(isGiven);
        // The server refused: the bonus isn't due yet, for example because the player has taken it on another
        // device. The new data tell when it is due.
        context.server.updateMyData([done](api::Outcome) { done(false); });
      });
}

Bonuses::Top Bonuses::top() const {
  Top top{.wins = player.getSetting("top_wins"),
          .thresholds = {player.getSetting("top_1_wins"), player.getSetting("top_50_wins"),
                         player.getSetting("top_100_wins"), player.getSetting("top_200_wins")},
          .wait = player.getSetting("top_bonus_last") + DAY - player.now()};
  top.isKnown = top.thresholds[0] > 0;
  for (int tier = 4; tier >= 1; --tier)
    if (top.wins > 0 && top.wins >= top.thresholds[std::size_t(tier - 1)]) top.tier = tier;
  if (top.tier == 1) {
    top.progress = 1;
  } else {
    const bool isBelow = top.tier == 5;
    const std::size_t next = std::size_t(top.tier - 2);
    const float from = isBelow ? 0 : TIER_PROGRESS[next + 1];
    const std::int64_t reached = isBelow ? 0 : top.thresholds[next + 1];
    const float part =
        float(top.wins - reached) / float(std::max<std::int64_t>(top.thresholds[next] - reached, 1));
    top.progress = from + (TIER_PROGRESS[next] - from) * part;
  }
  return top;
}

void Bonuses::takeTop(std::function<void()> done) {
  const Top today = top();
  if (!today.mayTake()) return done();
  context.server.ask(
      *this, api::GetTopBonus{}, [this, tier = today.tier, done](const api::Result<api::GetTopBonus>& bonus) {
        if (!bonus && top().mayTake()) kit::showMessageWindow(context, app(), kit::Message::disconnect);
        if (bonus && bonus->isYes()) {
          player.setSetting("top_bonus_last", std::max<std::int64_t>(player.now() + bonus->last, 0));
          if (const auto prizes = player::giveTopPrizes(player, tier))
            context.windows.open(kit::open::Award{.occasion = kit::open::Award::top, .prizes = *prizes});
        }
        if (!bonus || bonus->isYes()) return done();
        // The server refused, for example because a new day has begun and yesterday's victories don't count.
        context.server.updateMyData([done](api::Outcome) { done(); });
      });
}

}
