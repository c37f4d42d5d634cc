#pragma once
#include "base/windows/building_window.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

// The units that a factory makes, by level: the player orders, follows and cancels them here.
class FactoryWindow : public BuildingWindow {
 public:
  FactoryWindow(engine::Parent, kit::Context&, int building);

 private:
  void draw();
  void teach();
};

// One kind of unit: what it costs and what is being built of it; turned over, what it is worth.
class UnitCard : public engine::Group {
 public:
  UnitCard(engine::Parent, kit::Context&, const store::dict::Unit&, int building);
  void update();
  engine::Vec size() const;
  engine::Node* orderButton() const { return toOrder; }  // none: the unit can't be built yet

 private:
  void order();
  void tellWhatIsMissing();
  void cancel();
  void turn();
  engine::Group& drawBack();
  kit::Context& context;
  player::Player& player;
  const store::dict::Unit& unit;
  const int building;
  const bool isLocked;
  engine::Group *front, *back = nullptr;
  engine::Group *queue, *progress;
  kit::Button *cross, *toOrder = nullptr;
  kit::TextShadow *count, *left;
  engine::Picture *fill, *info;  // the card has a back
  player::Time orderStart = 0;   // of the first unit that this card saw in production; 0: none is
  bool isTurning = false;
};

}
