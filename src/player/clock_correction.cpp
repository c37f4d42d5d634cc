// Saved times stay as they are when the device's date changes, with one exception: what lies ahead when the date is
// set back. It was ordered while the date was ahead, and would wait for that date, perhaps for years.
#include "player/army.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/quests.h"

namespace player {

bool Player::correctClock() {
  constexpr Time ORDINARY_CORRECTION = 600;  // seconds; ordinary corrections set a clock back by less
  const Time now = this->now(), setBackBy = getSetting("last_barrel_fill") - now;
  if (setBackBy < ORDINARY_CORRECTION) return true;
  const auto shift = [&](auto& table, auto begin, auto... others) {
    std::vector rows(table.begin(), table.end());
    std::erase_if(rows, [&](const auto& row) { return row.*begin <= now; });
    for (auto& row : rows) {
      row.*begin -= setBackBy;
      ((row.*others -= setBackBy), ...);
    }
    return table.updateAll(std::move(rows));
  };
  const auto shiftSetting = [&](NumberKey key) {
    const Time time = getSetting(key);
    return time <= now || setSetting(key, time - setBackBy);
  };
  return transaction([&] {
    return shift(army.units, &Unit::time_start, &Unit::time_end) &&
           shift(army.researches, &Research::time_start, &Research::time_end) &&
           shift(homeBase.buildings, &Building::time_start, &Building::time_end) &&
           shift(quests.quests_local, &LocalQuest::time_end) &&
           shift(offers.special_offers, &SpecialOffer::time_start, &SpecialOffer::time_end) &&
           shift(offers.promo, &Promo::date) && shiftSetting("track1_arrival") &&
           shiftSetting("track2_arrival") && shiftSetting("daily_bonus_last") &&
           shiftSetting("last_daily_reward") && shiftSetting("top_bonus_last") &&
           shiftSetting("last_special_offer_time_end") && setSetting("last_barrel_fill", now);
  });
}

}
