// Statistics and error reports of clients.
#pragma once
#include "server/database.h"

namespace server {

bool storeErrors(ServerDatabase&, std::string_view report);

}
