// Clans, their members and their posts. Some clans are led by bots, so that the first player finds clans to
// join.
#pragma once
#include "server/database.h"
#include "server/schedule.h"

namespace server {

enum Post { member = 0, leader = 1, firstDeputy = 2, secondDeputy = 3 };

struct Clan {
  std::string name;
  int flag = 1;
};
Clan readClan(ServerDatabase&, std::int64_t id);

struct Membership {
  std::int64_t clan = 0;  // 0: the player is in no clan
  Post post = member;
};
Membership membershipOf(ServerDatabase&, std::int64_t player);
// The clan that has the player's application; 0: none.
std::int64_t clanAskedBy(ServerDatabase&, std::int64_t player);
int logoOf(ServerDatabase&, std::int64_t player);  // of the player's clan; 0: none

// Gives the posts of the clan to `best`, which begins with the new leader.
void assignPosts(ServerDatabase&, std::int64_t clan, const std::vector<std::int64_t>& best);
void foundBotClans(ServerDatabase&);  // only in a new database
// If the leader has been inactive for two weeks, the posts go to the members who still play.
void replaceInactiveLeader(ServerDatabase&, std::int64_t clan);

}
