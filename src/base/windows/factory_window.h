// The window of a factory: a list of its units by level. The player orders units here, sees their production
// and can cancel it.
#pragma once
#include "base/windows/building_window.h"
#include "base/windows/labels.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

class FactoryWindow : public BuildingWindow {
 public:
  FactoryWindow(engine::Parent, kit::Context&, int building);

 private:
  void rebuild();
  void teach();
};

// The card of one kind of unit, with its price and production. A tap turns the card over to the statistics.
class UnitCard : public engine::Group {
 public:
  UnitCard(engine::Parent, kit::Context&, const store::dict::Unit&, int building);
  void update();
  engine::Node* orderButton() const { return toOrder; }  // nullptr: the unit can't be built yet

 private:
  void order();
  void tellWhatIsMissing();
  void turn();
  engine::Group& drawBack();
  kit::Context& context;
  player::Player& player;
  const store::dict::Unit& unit;
  const int building;
  const bool isLocked;
  engine::Group *front, *back = nullptr;
  engine::Group* progress;
  Badge* queue;  // how many units are ordered
  kit::Button *cross, *toOrder = nullptr;
  kit::Label* left;
  engine::Picture *fill, *info;  // info: the sign that the card can be turned
  // Start time of the progress bar; 0: no unit is in production.
  player::Time orderStart = 0;
  bool isTurning = false;
};

}
