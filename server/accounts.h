// Players' accounts: registration, names, bans, and reminders to play. Also answers getMyData, by which the
// client gets the values that the server decides, such as the number of online victories.
#pragma once
#include "server/actions.h"

namespace server {

// std::nullopt: there is no such player. "": the player has no secret yet.
std::optional<std::string> secretOf(ServerDatabase&, std::int64_t player);
std::string ensureSecret(ServerDatabase&, std::int64_t player);
bool isBanned(ServerDatabase&, std::int64_t player);
// For the operator: the server refuses the requests of a banned player, nobody can load the player's backup, and
// chats hide the player's messages.
void setBanned(ServerDatabase&, std::int64_t player, bool isBanned);
bool hasChosenName(ServerDatabase&, std::int64_t player);
// Finds the player who has chosen this name, else the only player who has it as a default name. Returns 0 if
// there is no such player. `besides`: a player to ignore.
std::int64_t findByName(ServerDatabase&, std::string_view name, std::int64_t besides);
void updatePlayer(ServerDatabase&, const Request&);
// Called when the server starts. Nobody could come while it was off, so such a pause counts as one day at most.
// Otherwise the first member who comes back would take the clan from its leader, and the clan would lose levels.
void shortenPause(ServerDatabase&);

}
