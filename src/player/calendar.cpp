// What runs is kept by dates, and a device's date may be wrong: players turn it, and an empty battery does. A wrong
// date neither gives time nor takes it.
#include <algorithm>
#include <nlohmann/json.hpp>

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
  json moved{{"by", by}, {"at", now}, {"generals", json::array()}};
  for (const GeneralEnable& rental : player.officers.generals_enabled)
    if (rental.time_start > later) moved["generals"].push_back(rental.id);
  if (const auto& quests = player.quests.quests_local; !quests.empty() && quests.newest().time_end > later)
    moved["quest"] = quests.newest().id;
  moved["tasks"] = player.quests.goBack(by);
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
         player.offers.special_offers.removeAll(offers) && player.settings.setJson("clock_moved", moved) &&
         player.setSetting("last_barrel_fill", now);
}

bool goForward(Player& player, const json& moved) {
  const Time by = moved["by"];
  for (const json& id : moved["generals"])
    if (player.officers.generals_enabled.find(id) &&
        !player.officers.generals_enabled.update(id, [&](GeneralEnable& rental) {
          rental.time_start += by;
          rental.time_end += by;
        }))
      return false;
  if (moved.contains("quest") && player.quests.quests_local.find(moved["quest"]) &&
      !player.quests.quests_local.update(moved["quest"], [&](LocalQuest& quest) { quest.time_end += by; }))
    return false;
  player.quests.goForward(by, moved["tasks"]);
  return player.setSetting("clock_moved", "") &&
         player.setSetting("last_barrel_fill",
                           std::min(player.getSetting("last_barrel_fill") + by, player.now()));
}

}

bool Player::followClock() {
  const Time last = getSetting("last_barrel_fill"), passed = now() - last;
  if (passed < -A_WHILE) return transaction([&] { return goBack(*this, -passed); });
  const json moved = settings.getJson("clock_moved");
  if (!moved.is_object()) return true;
  // Whoever has played on for a day had the right date, and was only away. People seldom put a date right to the
  // hour, and from another decade they may miss the month.
  const Time by = moved.value("by", Time()), near = by > 30 * core::DAY ? by / 2 : by - by / 10;
  const bool isBack = passed >= near && last < moved.value("at", Time()) + core::DAY;
  return !isBack || transaction([&] { return goForward(*this, moved); });
}

}
