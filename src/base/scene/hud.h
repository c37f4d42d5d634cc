#pragma once
#include <array>

#include "base/scene/battle_button.h"
#include "base/scene/hud_buttons.h"
#include "base/scene/site.h"
#include "base/scene/task_panel.h"
#include "kit/info_bar.h"
#include "store/goods.h"

namespace base {

// The controls round the land. They tell of a tap by kit::ButtonPressed; Controls answers.
class Hud : public engine::Group {
 public:
  Hud(engine::Parent, Site&);

  void update();       // army, quests, offers, task
  void askServer();    // what only it knows: is the daily award due?
  void showAmounts();  // all four bars
  void showLimits();   // after an oil rig was built or improved
  void markBonuses();  // the signs on the bars
  void rebuildTask();  // another quest may have begun
  kit::InfoBar& bar(store::Currency) const;
  BattleButton& battle() const { return *battleButton; }
  TaskPanel* task() const { return taskPanel; }
  engine::Node& build() const { return *buildButton; }
  ExtendButton& extend() const { return *extendButton; }
  engine::Node* network() const { return netplayButton; }
  engine::Node* quests() const { return megaButton; }
  ClansButton* clans() const { return clansButton; }

 private:
  void startTask();
  void nextTask();
  void scrolled();
  void showQuests();
  void showClans();
  void markGoods();
  Site& site;
  kit::Context& context;
  std::array<kit::InfoBar*, 4> bars;
  BattleButton* battleButton;
  kit::Button *buildButton, *netplayButton = nullptr;
  engine::Picture *buildMark, *generalsMark;
  ExtendButton* extendButton;
  ArmyButton* armyButton;
  MegaTaskButton* megaButton = nullptr;
  UnitsShopBtn* shopButton;
  DailyAwardBtn* awardButton;
  ClansButton* clansButton = nullptr;
  TaskPanel* taskPanel = nullptr;
  // A phone with a notch: its long screen has room for the bars in one row and the shop below them.
  const bool isLong;
  bool isShopHidden = false, isMegaHidden = false;
};

// The player wants the units shop.
struct OpenUnitsShop {};
// The online lobby or the clans.
struct OpenLobby {
  int tab = 1;
};

}
