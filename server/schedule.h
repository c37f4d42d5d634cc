// What runs in the world of players and until when. Everything follows from the time, so nothing must be
// started, and the server may sleep. Weeks begin on Monday, days at midnight (UTC):
//   Mon Tue  leaders' war: the members of a clan fight for its posts
//   Wed Thu  clan war
//   Fri      battle of the best
//   Sat Sun  super clan war
//   the cup: players apply on Mon and Tue; it is fought from Wed to Sat; on Sun the winner is shown.
//            Where more than 16 take part it lasts longer, and the next one begins when it is over
#pragma once
#include <cstdint>

#include "api/clans.h"
#include "server/database.h"

namespace server {

constexpr std::int64_t WEEK = 7 * DAY;
std::int64_t weekOf(std::int64_t now);  // number of the week
std::int64_t startOfWeek(std::int64_t week);
std::int64_t startOfMonth(std::int64_t now);

using WarKind = api::CheckRewardsNew::Answer::Battle;

struct War {
  std::int64_t id = 0;  // each one's is higher than that before
  WarKind kind = WarKind::royal;
  std::int64_t start = 0, end = 0;
  bool isOfClans() const { return kind == WarKind::clans || kind == WarKind::superbowl; }
};
War warAt(std::int64_t now);
War warOf(std::int64_t id);
War nextWar(std::int64_t now, bool (*isWanted)(const War&));  // the one that runs counts

// Each stage lasts a day, from one midnight to the next, so that everybody can fight whenever he plays.
struct CupTime {
  std::int64_t id = 0;   // the week in which players apply
  int stages = 4;        // 2 to the power of it may take part
  int stage = 0;         // 0: players apply; 1 to `stages`: it is fought; beyond: it is over
  std::int64_t end = 0;  // of the stage
  std::int64_t start(int ofStage = 1) const { return startOfWeek(id) + (ofStage + 1) * DAY; }
  bool isFought() const { return stage >= 1 && stage <= stages; }
  std::int64_t next() const;  // when players can apply for the next one: for a day at least
};
CupTime cupAt(std::int64_t now, std::int64_t id, int stages);

}
