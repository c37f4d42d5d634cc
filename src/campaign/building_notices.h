// Windows that show new pieces of a building. A player who has collected all pieces gets the building.
#pragma once
#include "kit/window.h"

namespace campaign {

// Shows the pieces that the player won in a tank hunt. The pieces have been credited already.
class PiecesWindow : public kit::Popup {
 public:
  PiecesWindow(engine::Parent, kit::Context&, int dictBuildingId, int won);
};

// Pieces as a gift from the server's operator, with a message.
class BuildingGiftWindow : public kit::Popup {
 public:
  BuildingGiftWindow(engine::Parent, kit::Context&, int dictBuildingId, const std::string& text);
};

void addBuildingNotices(kit::Context&);

}
