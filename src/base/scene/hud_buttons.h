// Buttons of the base that also show the player's progress, offers or events.
#pragma once
#include "kit/button.h"
#include "kit/countdown.h"
#include "kit/events.h"

namespace base {

// Buys the next piece of land for medals. Stands on the land, and moves to the right when the base grows.
class ExtendButton : public engine::Group {
 public:
  // `place`: the button's place while the base has size 1.
  ExtendButton(engine::Parent, kit::Context&, engine::Vec place);
  void update();

 private:
  kit::Context& context;
  const engine::Vec start;
  int price = 0;
  kit::Button* button;
  kit::TextShadow* label;
};

// Shows the number of ready units and the strongest of them. Sends ButtonPressed::yourArmy.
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
  kit::TextShadow* label;
  engine::Picture* mark;
};

// Leads to clans and tournaments, and marks current events there. Its origin is the middle of its upper edge.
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

// Leads to the units shop. It is green, or red with a countdown while an offer runs.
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

// The daily prize for an online victory. Stays hidden until the server has told whether the prize is due.
class DailyAwardBtn : public engine::Group {
 public:
  DailyAwardBtn(engine::Parent, kit::Context&);
  void update();
  enum State { battle, award, wait };  // first win an online battle; take the prize; wait for the next one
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
