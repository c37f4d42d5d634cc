#pragma once
#include "kit/context.h"
#include "online/open_lobby.h"

namespace online {

// The player's way into a battle against another one: the scene in which he chooses his army, and the online
// window of the base.
void addLobby(engine::App&, kit::Context&);

}
