// The buttons and resource bars around the land of the base. The class Controls handles most taps on them.
#pragma once
#include <array>

#include "base/scene/battle_button.h"
#include "base/scene/hud_buttons.h"
#include "base/scene/site.h"
#include "base/scene/task_panel.h"
#include "kit/currency_bar.h"
#include "store/goods.h"

namespace base {

class Hud : public engine::Group {
 public:
  Hud(engine::Parent, Site&);

  void update();
  void askServer();  // asks whether the daily award is due
  void showAmounts();
  void showLimits();   // shows how much money and steel the player can hold
  void markBonuses();  // marks the resource bars if a bonus waits in the shop
  void rebuildTask();  // shows the current daily task in a new panel
  kit::CurrencyBar& bar(store::Currency) const;
  BattleButton& battle() const { return *battleButton; }
  TaskPanel* task() const { return taskPanel; }
  engine::Node& build() const { return *buildButton; }
  ExtendButton& extend() const { return *extendButton; }
  engine::Node* network() const { return netplayButton; }
  engine::Node* quests() const { return megaButton; }
  ClansButton* clans() const { return clansButton; }

 private:
  void addBars();
  void addLeftButtons();
  void addRightButtons();
  void addGeneralsButton();
  std::function<void()> sender(ButtonPressed::Button);  // returns a function that sends ButtonPressed
  void startTask();
  void showTask();
  void scrolled();
  void showOffer();  // on the shop's button
  void showQuests();
  void showClans();
  void markGoods();
  Site& site;
  kit::Context& context;
  std::array<kit::CurrencyBar*, 4> bars;
  BattleButton* battleButton;
  kit::Button *buildButton, *netplayButton;
  engine::Picture *buildMark, *generalsMark;
  ExtendButton* extendButton;
  ArmyButton* armyButton;
  MegaTaskButton* megaButton = nullptr;
  UnitsShopBtn* shopButton;
  DailyAwardBtn* awardButton;
  ClansButton* clansButton = nullptr;
  TaskPanel* taskPanel = nullptr;
  // True if the screen is long and has a notch. Then the resource bars stand in one row, and the shop button is
  // on the left.
  const bool isLong;
  bool isShopHidden = false, isMegaHidden = false;
};

struct OpenUnitsShop {};
struct OpenClans {};

}
