// What runs is kept by dates, and a device's date may be wrong: players turn it, and an empty battery does. A wrong
// date neither gives time nor takes it.
#include "player/calendar.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>

#include "core/constants.h"
#include "player/army.h"
#include "player/estate.h"
#include "player/offers.h"
#include "player/officers.h"
#include "player/player.h"
#include "player/quests.h"

namespace player {

using nlohmann::json;

namespace {

constexpr Time A_WHILE = 600;  // more than a clock that is right is ever corrected by
constexpr Time MONTH = 30 * core::DAY;

json listOf(const json& notes) { return notes.is_array() ? notes : json::array(); }  // of this version

// What ran under the first date runs on as soon as it makes sense again, however many wrong ones have come between.
bool bringBack(Player& player, json& notes, bool isForward) {
  const Time now = player.now(), last = player.getSetting("last_barrel_fill");
  json left = json::array();
  std::set<std::pair<std::string, int>> isBack;  // what was noted of them later was noted under a wrong date
  for (const json& note : notes) {
    const int id = note["id"];
    const std::pair one(note["what"].get<std::string>(), id);
    if (isSettled(note, last) || isBack.contains(one)) continue;
    const Time start = note["start"], end = note["end"];
    const bool isClock = note["what"] == "clock";
    if (!isRightAgain(note, now) || (isClock ? !isForward : now > end || start > now + ERROR)) {
      left.push_back(note);
      continue;
    }
    isBack.insert(one);
    if (isClock) {
      const Time played = std::max<Time>(last - note["at"].get<Time>(), 0);
      if (!player.setSetting("last_barrel_fill", std::min(note["since"].get<Time>() + played, now)))
        return false;
    } else if (note["what"] == "general") {
      if (player.officers.generals_enabled.find(id) &&
          !player.officers.generals_enabled.update(id, [&](GeneralEnable& rental) {
            rental.time_start = start;
            rental.time_end = end;
          }))
        return false;
    } else if (player.quests.quests_local.find(id) &&
               !player.quests.quests_local.update(id, [&](LocalQuest& quest) { quest.time_end = end; })) {
      return false;
    }
  }
  notes = left;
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
  json notes = listOf(player.settings.getJson("clock_moved"));
  const auto note = [&](const char* what, int id, Time start, Time end) {
    notes.push_back(
        {{"what", what}, {"id", id}, {"start", start}, {"end", end}, {"since", now + by}, {"at", now}});
  };
  if (!bringBack(player, notes, false)) return false;
  for (json& known : notes) known["at"] = now;
  note("clock", 0, now, now);
  for (const GeneralEnable& rental : player.officers.generals_enabled)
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
         shift(player.estate.buildings, now, &Building::time_end, &Building::time_start) &&
         shift(player.quests.quests_local, later, &LocalQuest::time_end) &&
         shift(player.officers.generals_enabled, later, &GeneralEnable::time_start,
               &GeneralEnable::time_end) &&
         player.offers.special_offers.removeAll(offers) && player.settings.setJson("clock_moved", notes) &&
         player.setSetting("last_barrel_fill", now);
}

}

// Whoever has played on for a day had the right date, and was only away.
bool isSettled(const json& doubt, Time last) { return last >= doubt["at"].get<Time>() + core::DAY; }

// People seldom put a date right to the hour, and from another decade they may miss the month.
bool isRightAgain(const json& doubt, Time now) {
  const Time since = doubt["since"], by = std::abs(since - doubt["at"].get<Time>());
  return now >= since - (by > MONTH ? by / 2 : by / 10);
}

bool Player::followClock() {
  const Time last = getSetting("last_barrel_fill"), passed = now() - last;
  if (passed < -A_WHILE)
    return transaction([&] { return goBack(*this, -passed) && (quests.endLapsed(), true); });
  const json known = listOf(settings.getJson("clock_moved"));
  const bool isOther = passed > MONTH;
  return transaction([&] {
    json notes = known;
    quests.followDate(isOther);
    quests.endLapsed();  // as long as the date from which he comes is known
    if (!bringBack(*this, notes, true)) return false;
    if (isOther)
      for (json& note : notes) note["at"] = now();
    return notes == known || settings.setJson("clock_moved", notes);
  });
}

}
