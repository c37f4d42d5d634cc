// The window with all generals on the left and the selected one on the right. A hired general takes command
// when selected.
#pragma once
#include "engine/widgets.h"
#include "kit/countdown.h"
#include "kit/window.h"
#include "player/generals.h"
#include "player/player.h"
#include "progress/gadget_card.h"

namespace progress {

class GeneralsWindow : public kit::Popup {
 public:
  GeneralsWindow(Parent, kit::Context&);

 private:
  void rebuild();
  void addEntry(const GeneralEntry&, engine::Group& card);
  void dismiss();
  void choose(int dictGeneralId);
  void hireGeneral(int dictGeneralId);  // takes the price, too
  void showChosen();
  void showService(kit::Pane);
  void addSlot(const player::General*, int slot, Group& place);
  player::Player& player;
  engine::ScrollView* list;
  Group* details;
  int chosen = 0;          // dictionary id
  int wanted = 0;          // dictionary id of the general to whom the list scrolls when it is drawn
  player::Time lastCheck;  // last check whether a general's rental has ended
  engine::Task redraw;
};

}
