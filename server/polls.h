// The operator's polls.
#pragma once
#include <string>

#include "server/database.h"

namespace server {

// Adds a poll. `text`: {"question": "...", "answers": ["...", "..."], "selectable": 1, "days": 14}. With 0 days, ends
// the running poll that has this question. Returns an error message, or an empty text.
std::string addPoll(ServerDatabase&, std::string_view text);
std::int64_t pollFor(ServerDatabase&, std::int64_t player);  // id of the poll to show to the player; 0: none
std::string pollResults(ServerDatabase&);

}
