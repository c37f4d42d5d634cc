// The weekly schedule of wars and cups. Weeks begin on Monday, days at midnight (UTC):
//   Mon Tue  leaders' war: the members of a clan fight for its posts
//   Wed Thu  clan war
//   Fri      battle of the best players
//   Sat Sun  super clan war
//   cup      players apply on Mon and Tue; it is fought from Wed to Sat; on Sun the winner is shown.
//            A cup with more than 16 players lasts longer. The next cup begins after its end
#pragma once
#include <cstdint>

#include "core/kinds.h"
#include "server/database.h"

namespace server {

constexpr std::int64_t WEEK = 7 * DAY;
std::int64_t weekOf(std::int64_t now);  // weeks are numbered from 1970
std::int64_t startOfWeek(std::int64_t week);
std::int64_t startOfMonth(std::int64_t now);

using core::Contest;

struct War {
  std::int64_t id = 0;  // increases with time
  Contest kind = Contest::leadersWar;
  std::int64_t start = 0, end = 0;
  bool isOfClans() const { return kind == Contest::clanWar || kind == Contest::superClanWar; }
};
War warAt(std::int64_t now);
War warOf(std::int64_t id);
// The first war that `isWanted` accepts. It may be running already.
War nextWar(std::int64_t now, bool (*isWanted)(const War&));

// The state of a cup at a given time. Each stage with battles lasts one day.
struct CupTime {
  std::int64_t id = 0;   // number of the week in which players apply
  int stages = 4;        // the cup has room for 2^stages players
  int stage = 0;         // 0: players apply; 1 to `stages`: battles; above: finished
  std::int64_t end = 0;  // of the current stage
  std::int64_t start(int ofStage = 1) const { return startOfWeek(id) + (ofStage + 1) * DAY; }
  bool isFought() const { return stage >= 1 && stage <= stages; }
  std::int64_t nextApplications() const;  // when players can apply for the next cup
};
CupTime cupAt(std::int64_t now, std::int64_t id, int stages);

}
