// The players' translations of the game's texts.
#pragma once
#include <string>

#include "server/database.h"

namespace server {

// Returns the best-rated translation of each text, in the format of assets/texts/en.json. Leaves out
// translations that more players have rejected than accepted.
std::string translationsInto(ServerDatabase&, std::string_view language);

// Stores the English texts that players may translate. `texts` has the format of assets/texts/en.json.
void addPhrases(ServerDatabase&, std::string_view texts);

}
