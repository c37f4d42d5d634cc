// Windows about the limits of the base, with offers to raise them.
#pragma once
#include "kit/pane.h"
#include "kit/window.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

// The limits that the headquarters set, in the order of their pictures.
struct HQLimit {
  const char* text;
  int player::HomeBase::Limits::* value;
};
constexpr HQLimit HQ_LIMITS[] = {{"hq_param_text_1", &player::HomeBase::Limits::buildingLevel},
                                 {"hq_param_text_2", &player::HomeBase::Limits::copies},
                                 {"hq_param_text_3", &player::HomeBase::Limits::upgradesAtOnce},
                                 {"hq_param_text_4", &player::HomeBase::Limits::extensions}};

// Opens when a limit stops the player. Compares the limits with the base, and offers to build or upgrade a
// headquarters.
class HQLimitsWindow : public kit::Popup {
 public:
  // `kind`: dictionary id of the building that can't be built or upgraded; 0: the player wanted more land.
  // `hqLevel`: the headquarters' level that the building needs besides these limits. Only a new one needs it.
  HQLimitsWindow(engine::Parent, kit::Context&, int kind, int hqLevel = 0);

 private:
  void rebuild();
  void drawRow(kit::Pane, int i, int present);  // limit number `i`
  void addOffers(kit::Pane);
  void upgrade(int headquarters);
  std::string untilFree(int limit) const;
  player::Player& player;
  const int kind, hqLevel;
  engine::Group* content;
};

// Shows the four places for warehouses, with buttons that build or upgrade them.
class WarehousesWindow : public kit::Popup {
 public:
  // `isOverview`: false if the window opens because there is no room for new units.
  WarehousesWindow(engine::Parent, kit::Context&, bool isOverview);

 private:
  void place(kit::Pane, int number, const player::Building*);
  player::Player& player;
};

// Opens when the player owns more units than the warehouses hold. Offers to sell units or to get more room.
class ExcessWindow : public kit::Popup {
 public:
  ExcessWindow(engine::Parent, kit::Context&);

 private:
  void rebuild();
  player::Player& player;
  engine::ScrollView* list;
  kit::Label* used;
};

}
