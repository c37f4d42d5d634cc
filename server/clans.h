// Clans, their members and their posts. Some clans are led by bots, so that the first player finds clans to
// join.
#pragma once
#include "server/database.h"
#include "server/schedule.h"

namespace server {

enum class Post { member = 0, leader = 1, firstDeputy = 2, secondDeputy = 3 };

struct Clan {
  std::string name;
  int flag = 1;
};
Clan readClan(ServerDatabase&, std::int64_t id);

struct Membership {
  std::int64_t clan = 0;  // 0: the player is in no clan
  Post post = Post::member;
};
Membership membershipOf(ServerDatabase&, std::int64_t player);
// The clan that the player has asked to join; 0: none.
std::int64_t clanAskedBy(ServerDatabase&, std::int64_t player);
int logoOf(ServerDatabase&, std::int64_t player);  // of the player's clan; 0: the player is in no clan

// The first of `best` becomes the leader, the next two become deputies. All others lose their posts.
void assignPosts(ServerDatabase&, std::int64_t clan, const std::vector<std::int64_t>& best);
void foundBotClans(ServerDatabase&);  // does nothing if the database isn't new
// If the leader is banned or hasn't been online for two weeks, gives the posts to members who have been online.
void replaceInactiveLeader(ServerDatabase&, std::int64_t clan);

}
