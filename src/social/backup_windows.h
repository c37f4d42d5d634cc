// The copy of the game on the server: one window makes it, the other fetches it, maybe on another device.
// Both send what was typed as they close and wait for nothing; what comes of it is shown later.
#pragma once
#include "kit/input_box.h"
#include "kit/window.h"
#include "net/client.h"

namespace social {

// First he must have a name that nobody else has: it will be his login.
void openSaveWindow(engine::Group& view, kit::Context&, net::Client&);

// The player chooses a password. From then on his game is copied once a day.
class SaveWindow : public kit::Popup {
 public:
  SaveWindow(kit::Parent, kit::Context&, net::Client&);
};

// Name and password bring the copy back, in place of the game on this device.
class LoadWindow : public kit::Popup {
 public:
  LoadWindow(kit::Parent, kit::Context&, net::Client&);
};

}
