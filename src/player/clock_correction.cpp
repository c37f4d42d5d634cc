// What runs is kept by dates, and a device's date may be wrong: players turn it, and an empty battery does. A wrong
// date neither gives time nor takes it.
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
  std::string what;  // the clock itself, a general or a quest
  int id = 0;
  Time start = 0, end = 0;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(ClockNote, what, id, start, end, since, at)

constexpr Time A_WHILE = 600;  // more than a clock that is right is ever corrected by
constexpr Time MONTH = 30 * core::DAY;

// What ran under the first date runs on as soon as it makes sense again, however many wrong ones have come between.
bool bringBack(Player& player, std::vector<ClockNote>& notes, bool isForward) {
  const Time now = player.now(), last = player.getSetting("last_barrel_fill");
  std::vector<ClockNote> left;
  std::set<std::pair<std::string, int>> isBack;  // what was noted of them later was noted under a wrong date
  for (const ClockNote& note : notes) {
    const std::pair one(note.what, note.id);
    if (note.isSettled(last) || isBack.contains(one)) continue;
    const bool isClock = note.what == "clock";
    if (!note.isRightAgain(now) || (isClock ? !isForward : now > note.end || note.start > now + ERROR)) {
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

// Nothing that runs may wait for a later date, nor be over when that was the right one: what has a whole time to run
// is noted down, so that it can go forward again.
bool goBack(Player& player, Time by) {
  const Time now = player.now();
  const auto back = [&](Time& time) {
    if (time > now) time -= by;
  };
  // Beyond this it belongs to the later date. What is nearer was there before, and runs on.
  const Time later = now + by / 2;
  // The rows whose first time lies ahead.
  const auto shift = [&](auto& table, Time since, auto first, auto... others) {
    std::vector rows(table.begin(), table.end());
    std::erase_if(rows, [&](const auto& row) { return row.*first <= since; });
    for (auto& row : rows) back(row.*first), (back(row.*others), ...);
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
  std::vector<int> offers;  // none is made as long as one is to come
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

// Whoever has played on for a day had the right date, and was only away.
bool DateDoubt::isSettled(Time last) const { return last >= at + core::DAY; }

// People seldom put a date right to the hour, and from another decade they may miss the month.
bool DateDoubt::isRightAgain(Time now) const {
  const Time by = std::abs(since - at);
  return now >= since - (by > MONTH ? by / 2 : by / 10);
}

bool Player::correctClock() {
  const Time last = getSetting("last_barrel_fill"), passed = now() - last;
  if (passed < -A_WHILE)
    return transaction([&] { return goBack(*this, -passed) && (quests.endLapsed(), true); });
  const bool isOther = passed > MONTH;
  return transaction([&] {
    auto notes = notesIn<ClockNote>(settings.getJson("clock_moved"));
    const json known = notes;
    quests.followDate(isOther);
    quests.endLapsed();  // as long as the date from which he comes is known
    if (!bringBack(*this, notes, true)) return false;
    if (isOther)
      for (ClockNote& note : notes) note.at = now();
    return json(notes) == known || settings.setJson("clock_moved", notes);
  });
}

}
