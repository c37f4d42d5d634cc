// Stores the statistics and error reports that clients send.
#pragma once
#include "server/database.h"

namespace server {

bool storeErrors(ServerDatabase&, std::string_view report);

}
