// What the players are asked, and what they have answered. For whoever runs the server.
#pragma once
#include <string>

#include "server/database.h"

namespace server {

// {"question": "...", "answers": ["...", "..."], "selectable": 1, "days": 14}. False: the text is none.
bool addPoll(ServerDatabase&, std::string_view text);
std::int64_t openPoll(ServerDatabase&, std::int64_t player);  // that he hasn't answered; 0: none
std::string pollResults(ServerDatabase&);
// The best translations into a language, in the form of the game's own texts.
std::string translationsInto(ServerDatabase&, std::string_view language);

// The game's English texts, for players to translate. Those that are gone are asked for no longer.
void addPhrases(ServerDatabase&, std::string_view texts);

}
