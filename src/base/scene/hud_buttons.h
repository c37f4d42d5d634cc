// Buttons of the base: more land, the army, the big quest, clans, the units shop, and the daily prize.
#pragma once
#include "kit/button.h"
#include "kit/countdown.h"

namespace base {

// Sent when a control of the home base was pressed.
struct ButtonPressed {
  enum Button {
    addMoney,
    addIron,
    addSoldiers,
    addMedals,
    addBuilding,
    toBattle,
    missionPanel,  // the strip beside the battle button, which offers a mission with a ready army
    yourArmy,
    megaTask,
    onlineGame,
    settings,
    vk,
    fb,
    generals,
  } button;
  int price = 0, mission = 0;
};

struct LocationExtending {};  // sent when the player presses the button for more land

// Offers the next piece of land for medals. The button moves to the right when the base grows.
class ExtendButton : public engine::Group {
 public:
  // `place`: the button's place in the smallest base.
  ExtendButton(engine::Parent, kit::Context&, engine::Vec place);
  void update();

 private:
  kit::Context& context;
  const engine::Vec start;
  kit::Button* button;
  kit::Label* label;
};

// Shows the number of ready units, and a picture of the one with the strongest weapon.
class ArmyButton : public engine::Group {
 public:
  ArmyButton(engine::Parent, kit::Context&);
  void update();

 private:
  kit::Context& context;
  kit::Button* button;
  engine::Group* picture;
  kit::Label* label;
};

// Shows the running big quest with its prize and progress. A mark appears when the player can take a prize or
// should start a quest.
class MegaTaskButton : public engine::Group {
 public:
  MegaTaskButton(engine::Parent, kit::Context&);
  void update();

 private:
  kit::Context& context;
  kit::Button* button;
  engine::Group* picture;
  kit::Label* label;
  engine::Picture* mark;
};

// Leads to the clans and the cup. The group's origin is the middle of the button's upper edge.
class ClansButton : public engine::Group {
 public:
  ClansButton(engine::Parent, kit::Context&, std::function<void()> listener = {});
  void update();

 private:
  void countDown(std::int64_t seconds);
  kit::Context& context;
  kit::Button* button;
  engine::Group* mark = nullptr;
  engine::Task news;
  kit::Countdown countdown;
};

// Leads to the units shop. The button is green. During a special offer, it is red and shows the time left.
class UnitsShopBtn : public engine::Group {
 public:
  enum Mode { green, red };
  UnitsShopBtn(engine::Parent, kit::Context&, std::function<void(Mode)> listener = {});
  void setMode(Mode, std::optional<std::int64_t> seconds = {});
  Mode mode() const { return face; }

 private:
  kit::Context& context;
  Mode face = green;
  kit::Button *greenButton, *redButton;
  kit::Label *hours, *colon, *minutes, *days;
  kit::Countdown countdown;
};

// The daily prize for an online victory. The button appears with the server's first answer.
class DailyAwardBtn : public engine::Group {
 public:
  DailyAwardBtn(engine::Parent, kit::Context&);
  void update();
  enum State { battle, award, wait };  // must win an online battle, can take the prize, or has to wait
  State state() const { return now; }

 private:
  void ask(bool refresh);
  void decide(std::int64_t timeLeft);
  void show();
  void disable(std::int64_t seconds);
  void pressed();
  void remind(std::int64_t seconds);
  kit::Context& context;
  State now = battle;
  std::int64_t timeLeft = 0;
  bool isActive = true;
  engine::Group* box = nullptr;
  engine::Picture *picture = nullptr, *excl = nullptr;
  engine::Group* clock = nullptr;
  kit::Label *big = nullptr, *small = nullptr;
  kit::Countdown countdown;
};

}
