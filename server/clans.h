// Clans and who belongs to them. Some are led by the server's commanders, so that nobody is the first.
#pragma once
#include "server/database.h"
#include "server/schedule.h"

namespace server {

// Of a leader, his two deputies, and everybody else.
enum Post { member = 0, leader = 1, firstDeputy = 2, secondDeputy = 3 };

struct Clan {
  std::string name;
  int flag = 1;
};
Clan readClan(ServerDatabase&, std::int64_t id);

struct Membership {
  std::int64_t clan = 0;  // 0: he belongs to none
  Post post = member;
};
Membership membershipOf(ServerDatabase&, std::int64_t player);
std::int64_t clanAskedBy(ServerDatabase&, std::int64_t player);  // where he waits to be let in; 0: nowhere
int logoOf(ServerDatabase&, std::int64_t player);                // of his clan

void assignPosts(ServerDatabase&, std::int64_t clan,
                 const std::vector<std::int64_t>& best);  // the best one first
void foundBotClans(ServerDatabase&);                      // once
// Whoever leads a clan and hasn't come for two weeks hands it to those who still play.
void replaceInactiveLeader(ServerDatabase&, std::int64_t clan);

// In the chat of a clan, or of all (0). `phrase`: a commander says it, in the words of whoever reads it.
void addChatMessage(ServerDatabase&, std::int64_t clan, std::int64_t player, std::string_view text,
                    std::int64_t when, int phrase = 0);

}
