// Polls of the operator, and translations of the game's texts made by players.
#pragma once
#include <string>

#include "server/database.h"

namespace server {

// Adds a poll from JSON: {"question": "...", "answers": ["...", "..."], "selectable": 1, "days": 14}. False:
// `text` holds no such poll.
bool addPoll(ServerDatabase&, std::string_view text);
std::int64_t openPoll(ServerDatabase&, std::int64_t player);  // a poll that the player can answer; 0: none
std::string pollResults(ServerDatabase&);
// The best-rated translations into a language, in the format of the game's text files.
std::string translationsInto(ServerDatabase&, std::string_view language);

// Stores the English texts that players may translate. `texts`: JSON.
void addPhrases(ServerDatabase&, std::string_view texts);

}
