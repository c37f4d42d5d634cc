// The window of the big quests: the list, the objectives of the selected quest, and buttons to start the
// quest, pay for objectives, and take the prize.
#pragma once
#include "engine/widgets.h"
#include "kit/countdown.h"
#include "kit/pane.h"
#include "kit/tabs.h"
#include "kit/window.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace shop {
class Checkout;
}

namespace progress {

class QuestsWindow : public kit::Popup {
 public:
  // `quest`: the quest that is selected when the window opens.
  QuestsWindow(kit::Parent, kit::Context&, shop::Checkout&, int quest = 0);

 private:
  using Quest = store::dict::BigQuest;
  void openTab(bool isPremium);
  void drawList();
  void drawRow(kit::Group& row, const Quest&);
  void drawPrizeIcon(kit::Pane, const Quest&);
  bool isQuestRunning() const;
  void choose(int quest);
  void drawDetails();
  void drawObjectives(const kit::Pane& field, int quest);
  void drawObjective(kit::Group& block, const store::dict::BigQuestTask&);
  void drawPayment(kit::Group& block, const store::dict::BigQuestTask&);
  void askToPay(const store::dict::BigQuestTask&);
  void drawActions(kit::Pane, const Quest&);
  void countDown(kit::Pane, const char* label, std::int64_t seconds);
  void drawLock(const kit::Pane& panel);
  void buy(const store::dict::Product& premium);
  void start(const Quest&);
  void takePrize(const Quest&);

  player::Player& player;
  shop::Checkout& checkout;
  kit::Tabs* tabs;
  engine::Picture* premiumMark;  // marks the premium tab while a prize waits there
  engine::ScrollView* list;
  kit::Group* details;
  struct Row {
    int quest;
    engine::Picture *plain, *chosen;
  };
  std::vector<Row> rows;
  bool isPremiumTab = false;
  int initialQuest, chosenQuest = 0;
  engine::Task refresh;
};

}
