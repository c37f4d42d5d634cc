// Windows for the backup of the game on the server: one creates it, the other restores it, possibly on
// another device. Both send what was typed and close at once; the result is shown later.
#pragma once
#include "kit/input_box.h"
#include "kit/window.h"
#include "net/client.h"

namespace social {

// First asks for a unique name if the player has none, because the name becomes the login.
void openSaveWindow(engine::Group& view, kit::Context&, net::Client&);

// The player chooses a password. From then on the game is backed up once a day, and after purchases.
class SaveWindow : public kit::Popup {
 public:
  SaveWindow(kit::Parent, kit::Context&, net::Client&);
};

// Restores the backup by name and password. It replaces the game on this device. If one of them is wrong, the window
// opens again with this name.
class RestoreWindow : public kit::Popup {
 public:
  RestoreWindow(kit::Parent, kit::Context&, net::Client&, std::string name = {});
};

}
