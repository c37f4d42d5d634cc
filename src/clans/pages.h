#pragma once
#include "online/lobby.h"

namespace clans {

// What lies behind the tabs of clans and tournaments.
void addPages(kit::Context&, online::Lobby&);

}
