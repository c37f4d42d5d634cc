// The public chat, and the chat of each clan.
#pragma once
#include <limits>

#include "server/database.h"

namespace server {

// Deletes the clan's messages up to the one with the id `last`.
void deleteMessages(ServerDatabase&, std::int64_t clan,
                    std::int64_t last = std::numeric_limits<std::int64_t>::max());

}
