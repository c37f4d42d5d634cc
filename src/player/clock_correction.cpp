// Corrects saved times after the device had a wrong date. Otherwise a quest could end too early, or an
// upgrade too late.
#include "player/clock_correction.h"

#include <algorithm>
#include <set>

#include "core/constants.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/quests.h"

namespace player {

using nlohmann::json;

namespace {

struct ClockNote : DateDoubt {
  std::string what;  // "clock", "general" or "quest"
  int id = 0;
  Time start = 0, end = 0;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(ClockNote, what, id, start, end, since, at)

constexpr Time A_WHILE = 600;  // seconds; ordinary corrections set a clock back by less
constexpr Time MONTH = 30 * core::DAY;

// Restores the times in each note if the date is probably right again. Removes the notes that are no longer
// needed.
bool bringBack(Player& player, std::vector<ClockNote>& notes, bool isForward) {
  const Time now = player.now(), last = player.getSetting("last_barrel_fill");
  std::vector<ClockNote> left;
  // The clock, rentals and quests whose times are restored. Later notes about them are dropped.
  std::set<std::pair<std::string, int>> isBack;
  for (const ClockNote& note : notes) {
    const std::pair one(note.what, note.id);
    if (note.isSettled(last) || isBack.contains(one)) continue;
    const bool isClock = note.what == "clock";
    if (!note.isRightAgain(now) ||
        (isClock ? !isForward : now > note.end || note.start > now + FARTHEST_START)) {
      left.push_back(note);
      continue;
    }
    isBack.insert(one);
    if (isClock) {
      const Time played = std::max<Time>(last - note.at, 0);
      if (!player.setSetting("last_barrel_fill", std::min(note.since + played, now))) return false;
    } else if (note.what == "general") {
      if (player.generals.generals_enabled.find(note.id) &&
          !player.generals.generals_enabled.update(note.id, [&](GeneralEnable& rental) {
            rental.time_start = note.start;
            rental.time_end = note.end;
          }))
        return false;
    } else if (player.quests.quests_local.find(note.id) &&
               !player.quests.quests_local.update(note.id,
                                                  [&](LocalQuest& quest) { quest.time_end = note.end; })) {
      return false;
    }
  }
  notes = std::move(left);
  return true;
}

// Called when the date was set back by `by` seconds. Sets saved times in the future back, too, so that the
// player doesn't have to wait longer. Notes the old times of quests and rentals of generals, in case the date
// is set forward again.
bool goBack(Player& player, Time by) {
  const Time now = player.now();
  const auto back = [&](Time& time) {
    if (time > now) time -= by;
  };
  // Halfway between the new date and the old one. Quests and rentals with a time after this probably began
  // while the clock was ahead. Only these are moved.
  const Time later = now + by / 2;
  // Calls back() for the times `first` and `others` in each row whose `first` is after `since`.
  const auto shift = [&](auto& table, Time since, auto first, auto... others) {
    std::vector rows(table.begin(), table.end());
    std::erase_if(rows, [&](const auto& row) { return row.*first <= since; });
    for (auto& row : rows) {
      back(row.*first);
      (back(row.*others), ...);
    }
    return table.updateAll(std::move(rows));
  };
  auto notes = notesIn<ClockNote>(player.settings.getJson("clock_moved"));
  const auto note = [&](const char* what, int id, Time start, Time end) {
    notes.push_back({{now + by, now}, what, id, start, end});
  };
  if (!bringBack(player, notes, false)) return false;
  for (ClockNote& known : notes) known.at = now;
  note("clock", 0, now, now);
  for (const GeneralEnable& rental : player.generals.generals_enabled)
    if (rental.time_start > later) note("general", rental.id, rental.time_start, rental.time_end);
  if (const auto& quests = player.quests.quests_local; !quests.empty() && quests.newest().time_end > later)
    note("quest", quests.newest().id, now, quests.newest().time_end);
  player.quests.goBack(by);
  std::vector<int> offers;  // offers that start in the future; removed, because they would block new ones
  for (const SpecialOffer& row : player.offers.special_offers)
    if (row.time_start > now) offers.push_back(row.id);
  for (const NumberKey key :
       {NumberKey("track1_arrival"), NumberKey("track2_arrival"), NumberKey("daily_bonus_last"),
        NumberKey("last_daily_reward"), NumberKey("top_bonus_last")}) {
    Time time = player.getSetting(key);
    back(time);
    player.setSetting(key, time);
  }
  return shift(player.army.units, now, &Unit::time_end, &Unit::time_start) &&
         shift(player.army.researches, now, &Research::time_end, &Research::time_start) &&
         shift(player.homeBase.buildings, now, &Building::time_end, &Building::time_start) &&
         shift(player.quests.quests_local, later, &LocalQuest::time_end) &&
         shift(player.generals.generals_enabled, later, &GeneralEnable::time_start,
               &GeneralEnable::time_end) &&
         player.offers.special_offers.removeAll(offers) && player.settings.setJson("clock_moved", notes) &&
         player.setSetting("last_barrel_fill", now);
}

}

// If the player has played again at least a day after the change, the new date counts as right.
bool DateDoubt::isSettled(Time last) const { return last >= at + core::DAY; }

// Players seldom set a clock exactly. So this also accepts a date before `since`: earlier by up to a tenth of
// the change, or by up to half if the change was more than a month.
bool DateDoubt::isRightAgain(Time now) const {
  const Time by = std::abs(since - at);
  return now >= since - (by > MONTH ? by / 2 : by / 10);
}

bool Player::correctClock() {
  const Time last = getSetting("last_barrel_fill"), passed = now() - last;
  if (passed < -A_WHILE)
    return transaction([&] { return goBack(*this, -passed) && (quests.endLapsed(), true); });
  const bool hasJumped = passed > MONTH;
  return transaction([&] {
    auto notes = notesIn<ClockNote>(settings.getJson("clock_moved"));
    const json known = notes;
    quests.followDate(hasJumped);
    quests.endLapsed();  // needs the `last_barrel_fill` from before bringBack()
    if (!bringBack(*this, notes, true)) return false;
    if (hasJumped)
      for (ClockNote& note : notes) note.at = now();
    return json(notes) == known || settings.setJson("clock_moved", notes);
  });
}

}
