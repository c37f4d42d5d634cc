// Buttons of the home base that show a piece of the player's progress. Each refreshes itself with update()
// and tells the base of a tap by an event.
#pragma once
#include "kit/button.h"
#include "kit/countdown.h"
#include "kit/events.h"

namespace kit {

// Buys the next piece of land, for medals.
// Stands on the land and moves right as the base grows: sends LocationExtending.
class ExtendButton : public Group {
 public:
  ExtendButton(Parent, Context&, Vec place);  // where it stands while the base has size 1
  void update();

 private:
  Context& context;
  const Vec start;
  int price = 0;
  Button* button;
  TextShadow* label;
};

// How many units are ready, and the strongest of them: ButtonPressed::yourArmy.
class ArmyButton : public Group {
 public:
  ArmyButton(Parent, Context&);
  void update();

 private:
  Context& context;
  Button* button;
  Group* picture;
  TextShadow* label;
};

// The running big quest, its prize and progress, and a mark when a prize waits: ButtonPressed::megaTask.
class MegaTaskButton : public Group {
 public:
  MegaTaskButton(Parent, Context&);
  void update();

 private:
  Context& context;
  Button* button;
  Group* picture;
  TextShadow* label;
  engine::Picture* mark;
};

// Clans and tournaments, with a mark for what is going on there. Its origin is its upper edge.
class ClansButton : public Group {
 public:
  ClansButton(Parent, Context&, std::function<void()> listener = {});
  void update();

 private:
  void countDown(std::int64_t seconds);
  Context& context;
  Button* button;
  Group* mark = nullptr;
  Countdown countdown;
};

// Way to the units shop: green, or red with a countdown while an offer runs.
class UnitsShopBtn : public Group {
 public:
  enum Mode { green, red };
  UnitsShopBtn(Parent, Context&, std::function<void(Mode)> listener = {});
  void setMode(Mode, std::optional<std::int64_t> seconds = {});
  Mode mode() const { return face; }

 private:
  Context& context;
  Mode face = green;
  Button *greenButton, *redButton;
  TextShadow *hours, *colon, *minutes, *days;
  Countdown countdown;
};

// One prize a day for an online victory.
// Asks the game server whether it is due; shows nothing before the first answer.
class DailyAwardBtn : public Group {
 public:
  DailyAwardBtn(Parent, Context&);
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
  Context& context;
  State now = battle;
  std::int64_t timeLeft = 0;
  bool isActive = true;
  Group* box = nullptr;
  engine::Picture *picture = nullptr, *excl = nullptr;
  Group* clock = nullptr;
  TextShadow *big = nullptr, *small = nullptr;
  Countdown countdown;
};

}
