// Saved times stay as they are when the device's date changes, with one exception: what began while the date
// was ahead. When the date is right again, it would wait for that date, perhaps for years.
#include "core/constants.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/quests.h"

namespace player {

bool Player::correctClock() {
  constexpr Time A_WHILE = 600;  // seconds; ordinary corrections set a clock back by less
  const Time now = this->now(), by = getSetting("last_barrel_fill") - now;
  const bool wasSetBack = by >= A_WHILE;
  // Moves what would begin after `latest` to an earlier time. It takes as long as before.
  const auto shift = [&](Time latest, auto& table, auto begin, auto... others) {
    std::vector rows(table.begin(), table.end());
    std::erase_if(rows, [&](const auto& row) { return row.*begin <= latest; });
    for (auto& row : rows) {
      const Time earlier = wasSetBack ? by : row.*begin - now;
      row.*begin -= earlier;
      ((row.*others -= earlier), ...);
    }
    return table.updateAll(std::move(rows));
  };
  const auto shiftSetting = [&](Time latest, NumberKey key) {
    const Time time = getSetting(key);
    return time <= latest || setSetting(key, wasSetBack ? time - by : now);
  };
  const auto shiftOrders = [&] {
    return shift(now, army.units, &Unit::time_start, &Unit::time_end) &&
           shift(now, army.researches, &Research::time_start, &Research::time_end) &&
           shift(now, homeBase.buildings, &Building::time_start, &Building::time_end) &&
           shiftSetting(now, "track1_arrival") && shiftSetting(now, "track2_arrival") &&
           shiftSetting(now, "daily_bonus_last") && shiftSetting(now, "last_daily_reward") &&
           shiftSetting(now, "top_bonus_last") && shiftSetting(now, "last_special_offer_time_end") &&
           setSetting("last_barrel_fill", now);
  };
  // Perhaps the date was right before, and is behind now. Then orders end too early, which does no harm. But
  // tasks, offers and codes would be over when the date is right again. So they only change if they lie far in
  // the future, and never under a date from before the game existed, as after an empty battery.
  constexpr Time RELEASE = 1'796'083'200;  // 1 December 2026
  const Time soon = now + 7 * core::DAY;
  const auto shiftOffers = [&] {
    return shift(soon, quests.quests_local, &LocalQuest::time_end) &&
           shift(soon, offers.special_offers, &SpecialOffer::time_start, &SpecialOffer::time_end) &&
           shift(soon, offers.promo, &Promo::date);
  };
  return transaction([&] { return (!wasSetBack || shiftOrders()) && (now < RELEASE || shiftOffers()); });
}

}
