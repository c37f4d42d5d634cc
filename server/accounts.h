// Accounts: registration, names and reminders. The answer to getMyData contains the values that the server
// decides, such as the number of online victories.
#pragma once
#include "server/actions.h"

namespace server {

// std::nullopt: there is no such player. Empty: the player has no secret yet.
std::optional<std::string> secretOf(ServerDatabase&, std::int64_t player);
std::string ensureSecret(ServerDatabase&, std::int64_t player);
bool isBanned(ServerDatabase&, std::int64_t player);
// For the operator: the server refuses all requests of a banned player, and nobody can load the player's
// backup.
void setBanned(ServerDatabase&, std::int64_t player, bool isBanned);
bool hasChosenName(ServerDatabase&, std::int64_t player);
// Returns the player who has chosen this name. If nobody has, returns the only player with this default name.
// 0: nobody has this name, or several have it as a default name. `besides`: a player to ignore.
std::int64_t findByName(ServerDatabase&, std::string_view name, std::int64_t besides);
void updatePlayer(ServerDatabase&, const Request&);

}
