// The order of frames, tweens, timers and events.
#include <gtest/gtest.h>

#include "engine/testgame.h"

using namespace engine;
using Notes = std::vector<std::string>;

struct Ping {
  int n;
};

// The suspend note comes first although the key was fed before it. The rest are the steps of one
// frame: input, answers, tweens, timers, frame callbacks.
TEST(Frame, RunsItsStepsInOrder) {
  TestGame game;
  Notes notes;
  Owner owner(game.app);
  Box& box = game.app.stage().add<Box>(Vec{10, 10}, rgb(0));
  game.answers["there"] = {200, "", ""};
  game.app.input.onKey(owner, [&](auto, bool down) {
    if (down) notes.push_back("key");
    return true;
  });
  owner.eachFrame([&](Ms) { notes.push_back("frame"); });
  // Even run(0) takes one frame of at least 10 ms, so this timer and the tween below both come due
  // in it.
  owner.after(10, [&] { notes.push_back("timer"); });
  box.to({.x = 5}, {.time = 10}, [&] { notes.push_back("tween"); });
  game.app.http.send(owner, {.url = "there"}, [&](const HttpAnswer&) { notes.push_back("answer"); });
  owner.listen<Suspended>([&](auto&) { notes.push_back("suspend"); });
  game.app.feed({InputEvent::key, 0, Touch::began, {}, "a"});
  game.app.feed({InputEvent::suspend});
  game.app.feed({InputEvent::resume});
  game.run(0);
  EXPECT_EQ(notes, (Notes{"suspend", "key", "answer", "tween", "timer", "frame"}));
}

TEST(Timers, FireByDueTimeThenInTheOrderOfTheirStart) {
  TestGame game;
  Owner owner(game.app);
  Notes notes;
  owner.after(10, [&] { notes.push_back("b"); });
  owner.after(5, [&] { notes.push_back("a"); });
  owner.after(10, [&] { notes.push_back("c"); });
  // Falls due in the same frame as the timer at 1 ms that cancels it, so a cancel must also stop
  // timers which the current frame has yet to call.
  Task cancelled = owner.after(10, [&] { notes.push_back("cancelled in the same frame"); });
  owner.after(1, [&] { cancelled.cancel(); });
  // Started last but due first. The timer it starts in turn waits for the next frame; otherwise a
  // callback that restarts itself without delay would keep one frame going forever.
  owner.after(0, [&] {
    notes.push_back("now");
    owner.after(0, [&] { notes.push_back("next frame"); });
  });
  game.run(0);
  EXPECT_EQ(notes, (Notes{"now", "a", "b", "c"}));
  game.run(0);
  EXPECT_EQ(notes.back(), "next frame");
}

TEST(Timers, RepeatByDueTimesAndCatchUp) {
  TestGame game;
  Owner owner(game.app);
  std::vector<int> fired;
  // The 40 limits the number of calls, which n counts. In 200 ms there are 20 due times but only
  // 12 frames, so some frames call it twice, while the timer with interval 0 runs once a frame.
  owner.every(10, [&](int n) { fired.push_back(n); }, 40);
  int frames = 0;
  Task everyFrame = owner.every(0, [&](int) { frames++; });
  game.run(200);
  EXPECT_EQ(fired.size(), 20u);
  EXPECT_EQ(frames, 12);
  game.run(600);
  EXPECT_EQ(fired.size(), 40u);
  EXPECT_EQ(fired.back(), 40);
  EXPECT_TRUE(everyFrame.active());

  // A timer can cancel itself.
  int count = 0;
  // Several due times fall into one frame here, so the cancel at the third call must also drop the
  // calls that frame still owes.
  Task self = owner.every(1, [&](int) { ++count == 3 ? self.cancel() : void(); });
  game.run(100);
  EXPECT_EQ(count, 3);
}

TEST(Timers, StandStillWhileSuspended) {
  TestGame game;
  Owner owner(game.app);
  bool fired = false;
  owner.after(100, [&] { fired = true; });
  game.app.feed({InputEvent::suspend});
  game.run(5000);
  game.app.feed({InputEvent::resume});
  game.run(50);
  EXPECT_FALSE(fired);
  game.run(60);
  EXPECT_TRUE(fired);
}

TEST(Tasks, EndWithTheirOwner) {
  TestGame game;
  int calls = 0;
  const auto count = [&](auto&&...) { calls++; };
  {
    Owner owner(game.app), other(game.app);
    owner.after(0, count);
    owner.eachFrame(count);
    owner.listen<Ping>(count);
    owner.animate({}, count);
    // This task comes from the stage, which lives on, and yet it must end with the Owner it was
    // handed to.
    other.own(game.app.stage().eachFrame(count));
    game.app.http.send(owner, {.url = "x"}, count);
  }
  game.app.bus.send(Ping{});
  game.run(600);
  EXPECT_EQ(calls, 0);

  Owner owner(game.app);
  Box& box = game.app.stage().add<Box>(Vec{1, 1}, rgb(0));
  owner.own(box.after(50, count));
  box.remove();
  game.run(100);
  EXPECT_EQ(calls, 0);
}

TEST(Bus, DeliversAtOnceInOrderAndMayBeChangedMeanwhile) {
  TestGame game;
  Owner owner(game.app);
  Notes notes;
  Task third;
  // Ping{1} gives a1, and the nested Ping{2} gives a2, b2 and c2 before b1. By then c is
  // cancelled, and the late listener, added while Ping{1} was under way, first hears Ping{3}.
  owner.listen<Ping>([&](const Ping& p) {
    notes.push_back("a" + std::to_string(p.n));
    if (p.n == 1) {
      game.app.bus.send(Ping{2});  // all listeners get it before the next one gets Ping{1}
      owner.listen<Ping>([&](const Ping& late) { notes.push_back("late" + std::to_string(late.n)); });
      third.cancel();
    }
  });
  owner.listen<Ping>([&](const Ping& p) { notes.push_back("b" + std::to_string(p.n)); });
  third = owner.listen<Ping>([&](const Ping& p) { notes.push_back("c" + std::to_string(p.n)); });
  game.app.bus.send(Ping{1});
  EXPECT_EQ(notes, (Notes{"a1", "a2", "b2", "c2", "b1"}));
  notes.clear();
  game.app.bus.send(Ping{3});
  EXPECT_EQ(notes, (Notes{"a3", "b3", "late3"}));
}

TEST(Tweens, ReadStartsAfterTheDelayAndEndExactly) {
  TestGame game;
  Box& box = game.app.stage().add<Box>(Vec{10, 10}, rgb(0));
  std::string end;
  // The start is read when the delay is over, so the x = 50 set meanwhile counts: half-way from 50
  // to 100 is 75. The callback truncates x to an int, so an end at 99.99 would show as 99.
  box.to({.x = 100, .scale = 2}, {.time = 100, .delay = 100}, [&] { end += std::to_string(int(box.x)); });
  box.by({.y = 7, .hue = 90}, {.time = 100});
  game.run(50);
  box.x = 50;
  EXPECT_NEAR(box.y, 3.5, 0.1);
  game.run(100);
  EXPECT_NEAR(box.x, 75, 1);
  game.run(60);
  EXPECT_EQ(end, "100");
  EXPECT_EQ(box.xScale, 2);
  EXPECT_EQ(box.y, 7);
  EXPECT_EQ(box.look.hue, 90);

  box.from({.alpha = 0}, {.time = 100});
  EXPECT_EQ(box.alpha, 0);
  game.run(110);
  EXPECT_EQ(box.alpha, 1);
}

TEST(Tweens, GiveAFieldToTheOneStartedLast) {
  TestGame game;
  Box& box = game.app.stage().add<Box>(Vec{10, 10}, rgb(0));
  box.to({.x = 100, .y = 100}, {.time = 400});
  game.run(100);
  // Takes x away from the longer tween, which goes on with y alone. If that one still wrote x, its
  // later end would leave 100 there.
  box.to({.x = 0}, {.time = 100});
  game.run(500);
  EXPECT_EQ(box.x, 0);
  EXPECT_EQ(box.y, 100);
}

TEST(Tweens, EndSilently) {
  TestGame game;
  Group& group = game.app.stage().add<Group>();
  Box& box = group.add<Box>(Vec{10, 10}, rgb(0));
  int ends = 0;
  group.to({.x = 100}, {.time = 100}, [&] { ends++; });
  box.to({.x = 100}, {.time = 100}, [&] { ends++; });
  game.run(50);
  group.stop();  // ends the group's tweens, but not its children's
  game.run(60);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(box.x, 100);
  box.to({.x = 0}, {.time = 10}, [&] { ends++; });
  group.remove();
  game.run(100);
  EXPECT_EQ(ends, 1);
}

TEST(App, ContinuesAfterAnExceptionInACallback) {
  TestGame game;
  Owner owner(game.app);
  std::string heard, from;
  bool later = false;
  game.app.onFault([&](const std::string& what, const std::string& trace) { heard = what, from = trace; });
  owner.after(0, [] { throw std::runtime_error("oops"); });
  // Due in the same frame as the timer that throws: one failed callback must not cost the frame
  // its other ones.
  owner.after(1, [&] { later = true; });
  game.run(0);
  EXPECT_EQ(heard, "oops");
  EXPECT_NE(from.find("engine::App::frame()"), std::string::npos) << from;
  EXPECT_TRUE(later);
  EXPECT_EQ(game.log, Notes{"oops"});
}

TEST(Random, GivesTheSameNumbersEverywhere) {
  Random random(2026);
  std::vector<std::int64_t> numbers;
  for (int i = 0; i < 5; ++i) numbers.push_back(random.whole(-3, 100));
  // Exact numbers for a fixed seed, so a change to the generator or to the way it maps onto a
  // range fails here.
  EXPECT_EQ(numbers, (std::vector<std::int64_t>{24, 90, 67, 63, 38}));
  for (int i = 0; i < 1000; ++i) {
    const auto n = random.whole(1, 3);
    ASSERT_TRUE(n >= 1 && n <= 3);
  }
}
