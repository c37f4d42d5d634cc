// Windows that show new parts of a building. A player who has collected all parts gets the building.
#pragma once
#include "kit/window.h"

namespace social {

// Shows the parts that the player won in a tank hunt. They have been credited already.
class BuildingPartsWindow : public kit::Popup {
 public:
  BuildingPartsWindow(engine::Parent, kit::Context&, int kind, int won);
};

// Parts as a gift from the server's operator, with a message.
class BuildingGiftWindow : public kit::Popup {
 public:
  BuildingGiftWindow(engine::Parent, kit::Context&, int kind, int given, const std::string& text);
};

void addBuildingNotices(kit::Context&);

}
