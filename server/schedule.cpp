/*
 * Computes wars and cups from the time alone, so no calendar has to be stored. A time becomes a
 * week, and a war's id a week and a place in `WARS`. warAt() and nextWar() then step through the
 * ids, and cupAt() through the stages.
 */
#include "server/schedule.h"

#include <algorithm>
#include <chrono>
#include <iterator>

namespace server {

namespace {
constexpr std::int64_t EPOCH_WEEKDAY = 3;  // 1 January 1970 was a Thursday; 0 would be Monday
// The days must add up to 7, or wars would overlap or leave gaps between weeks.
constexpr struct {
  Contest kind;
  int days;
} WARS[] = {{Contest::leadersWar, 2}, {Contest::clanWar, 2}, {Contest::best, 1}, {Contest::superClanWar, 2}};
constexpr std::int64_t WARS_PER_WEEK = std::size(WARS);
}

std::int64_t weekOf(std::int64_t now) { return (now / DAY + EPOCH_WEEKDAY) / 7; }
std::int64_t startOfWeek(std::int64_t week) { return (week * 7 - EPOCH_WEEKDAY) * DAY; }

std::int64_t startOfMonth(std::int64_t now) {
  const std::chrono::sys_days today{std::chrono::days(now / DAY)};
  const std::chrono::year_month_day date{today};
  return (now / DAY - std::int64_t(unsigned(date.day())) + 1) * DAY;
}

War warOf(std::int64_t id) {
  // Ids start at 1. For example, id 7 gives week 1 and place 2, the battle on Friday.
  const std::int64_t week = (id - 1) / WARS_PER_WEEK, place = (id - 1) % WARS_PER_WEEK;
  War war{.id = id, .kind = WARS[place].kind, .start = startOfWeek(week)};
  for (int i = 0; i < place; ++i) war.start += WARS[i].days * DAY;
  war.end = war.start + WARS[place].days * DAY;
  return war;
}

War warAt(std::int64_t now) {
  War war = warOf(weekOf(now) * WARS_PER_WEEK + 1);
  while (war.end <= now) war = warOf(war.id + 1);
  return war;
}

War nextWar(std::int64_t now, bool (*isWanted)(const War&)) {
  War war = warAt(now);
  while (!isWanted(war)) war = warOf(war.id + 1);
  return war;
}

std::int64_t CupTime::nextApplications() const {
  // With 6 stages the cup is over on Tuesday at 0:00, which leaves one day to apply. With 7 it
  // ends on Wednesday, so applications wait for the following Monday.
  const std::int64_t week = startOfWeek(id + 1), over = start(stages + 1);
  return over <= week + DAY ? std::max(over, week) : week + WEEK;
}

CupTime cupAt(std::int64_t now, std::int64_t id, int stages) {
  CupTime cup{.id = id, .stages = stages};
  while (cup.stage <= stages && cup.start(cup.stage + 1) <= now) ++cup.stage;
  cup.end = cup.stage <= stages ? cup.start(cup.stage + 1) : cup.nextApplications();
  return cup;
}

}
