#pragma once
#include "kit/window.h"

namespace campaign {

// The last battle has brought a piece. It is already his.
class PiecesWindow : public kit::Popup {
 public:
  PiecesWindow(engine::Parent, kit::Context&, int dictBuildingId, int won);
};

// The makers of the game have sent him pieces of a building, with a word.
class BuildingGiftWindow : public kit::Popup {
 public:
  BuildingGiftWindow(engine::Parent, kit::Context&, int dictBuildingId, const std::string& text);
};

void addBuildingNotices(kit::Context&);

}
