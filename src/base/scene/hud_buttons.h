// Buttons of the home base that show a piece of the player's progress. Each refreshes itself with update()
// and tells the base of a tap by an event.
#pragma once
#include "kit/button.h"
#include "kit/countdown.h"
#include "kit/events.h"

namespace base {

// Buys the next piece of land, for medals.
// Stands on the land and moves right as the base grows: sends LocationExtending.
class ExtendButton : public engine::Group {
 public:
  // place: where it stands while the base has size 1.
  ExtendButton(engine::Parent, kit::Context&, engine::Vec place);
  void update();

 private:
  kit::Context& context;
  const engine::Vec start;
  int price = 0;
  kit::Button* button;
  kit::TextShadow* label;
};

// How many units are ready, and the strongest of them: ButtonPressed::yourArmy.
class ArmyButton : public engine::Group {
 public:
  ArmyButton(engine::Parent, kit::Context&);
  void update();

 private:
  kit::Context& context;
  kit::Button* button;
  engine::Group* picture;
  kit::TextShadow* label;
};

// The running big quest, its prize and progress, and a mark when a prize waits: ButtonPressed::megaTask.
class MegaTaskButton : public engine::Group {
 public:
  MegaTaskButton(engine::Parent, kit::Context&);
  void update();

 private:
  kit::Context& context;
  kit::Button* button;
  engine::Group* picture;
  kit::TextShadow* label;
  engine::Picture* mark;
};

// Clans and tournaments, with a mark for what is going on there. Its origin is its upper edge.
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

// Way to the units shop: green, or red with a countdown while an offer runs.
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
  kit::TextShadow *hours, *colon, *minutes, *days;
  kit::Countdown countdown;
};

// One prize a day for an online victory.
// Asks the game server whether it is due; shows nothing before the first answer.
class DailyAwardBtn : public engine::Group {
 public:
  DailyAwardBtn(engine::Parent, kit::Context&);
  void update();
  enum State { battle, award, wait };  // win first; take it; come back tomorrow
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
  kit::TextShadow *big = nullptr, *small = nullptr;
  kit::Countdown countdown;
};

}
