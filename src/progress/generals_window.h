#pragma once
#include "engine/widgets.h"
#include "kit/countdown.h"
#include "kit/window.h"
#include "player/generals.h"
#include "player/player.h"
#include "progress/gadget_card.h"

namespace progress {

// All generals on the left, one of them on the right. Whoever serves the player and is looked at takes
// command.
class GeneralsWindow : public kit::Popup {
 public:
  GeneralsWindow(Parent, kit::Context&);

 private:
  void draw();
  void addEntry(const GeneralEntry&, engine::Group& card);
  void dismiss();
  void choose(int dictGeneralId);
  void take(int dictGeneralId);  // for his price
  void showChosen();
  void addSlot(const player::General*, int slot, Vec at);
  player::Player& player;
  engine::ScrollView* list;
  Group* details;
  int chosen = 0;       // dictionary id
  player::Time looked;  // whether somebody's service has ended
  engine::Task redraw;
};

}
