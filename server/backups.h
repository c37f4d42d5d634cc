// Backups of saved games, and the passwords that protect them. Passwords are stored as salted PBKDF2 hashes.
#pragma once
#include "server/actions.h"

namespace server {

// True if another device of the player has saved a newer game in the last week. The player will probably load that
// backup. This would erase goods that they receive now, so the callers deliver nothing.
bool hasNewerBackup(ServerDatabase&, const Request&);
// For the operator: replaces a forgotten password and returns the new one. Empty: the player has no backup.
std::string resetPassword(ServerDatabase&, std::int64_t player);

}
