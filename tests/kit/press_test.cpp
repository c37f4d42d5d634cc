/*
 * Drives buttons, press animations and swipes through a simulated game and counts what they do. A
 * test adds an object to the stage, feeds it touches, lets game.run() pass some milliseconds, and
 * then compares a counter, a scale or a position with the expected one. The order matters, because
 * a control acts only after its animation: a check between the tap and the run expects no action
 * yet. Slow phones are imitated by raising clock.time directly, so that a single frame sees the
 * whole jump.
 */
#include <gtest/gtest.h>

#include "kit/button.h"
#include "kit/window.h"
#include "tests/kit/game.h"

namespace kit {
namespace {

// The shared tap point. It must lie inside the 900 by 900 boxes that catch taps without being
// placed.
constexpr Vec AT{300, 300};

TEST(Button, ActsOnceInTwoSeconds) {
  Game game;
  int presses = 0, below = 0;
  auto& ground = game.stage.add<engine::Box>(Vec{900, 900}, rgb(0));
  // Counts the taps that get past the button to what lies behind it. The comma expression counts
  // first and then returns true.
  ground.onTap([&](const engine::Tap&) { return ++below, true; });
  auto& button = game.stage.add<Button>(game.context, plateButton("go"), [&] { presses++; });
  button.place(AT);

  game.tap(AT);
  EXPECT_EQ(presses, 0);  // the animation comes before the action
  game.run(150);
  EXPECT_EQ(presses, 1);
  EXPECT_FLOAT_EQ(button.xScale, 1);
  game.run(800);
  // By the run() calls, this tap comes 150 + 800 = 950 ms after the first one and is ignored. The
  // next comes at 2150 ms and acts again.
  game.tap(AT);
  game.run(1000);
  EXPECT_EQ(presses, 1);
  game.run(200);
  game.tap(AT);
  game.run(2500);
  EXPECT_EQ(presses, 2);

  const auto clicks = game.TestGame::sounds.size();
  button.setActive(false);
  game.tap(AT);
  // Made active again before it is locked, so that the next tap tests the lock alone.
  button.setActive(true);
  button.setLocked(true);
  game.tap(AT);
  game.run(200);
  EXPECT_EQ(presses, 2);
  EXPECT_EQ(game.TestGame::sounds.size(), clicks);
  EXPECT_EQ(below, 0);

  button.setLocked(false);
  game.tap(AT);
  game.windows.windowOpened(ground);  // a window opens during the animation, so the button doesn't act
  game.run(2500);
  EXPECT_EQ(presses, 2);
  game.tap(AT);
  // Removing the button during its animation cancels the action: 300 ms would be enough for it,
  // yet the count stays at 2.
  button.remove();
  game.run(300);
  EXPECT_EQ(presses, 2);
}

// The second tap of a double tap must not buy anything that has just appeared.
TEST(Button, IgnoresASecondTapAfterItWasReplaced) {
  Game game;
  int bought = 0;
  const auto sell = [&](engine::Group& where, Vec at) {
    where.add<Button>(game.context, plateButton("5"), [&] { bought++; }).place(at);
  };
  auto& card = game.stage.add<engine::Group>();
  // Returns the total of purchases after a tap and a second, slower touch. The last 850 ms give an
  // unwanted purchase the time to happen.
  const auto tapTwice = [&](engine::Ms pause) {
    game.tap(AT);
    game.run(pause);
    // Began and ended are fed apart, so that the button can be replaced under the finger. With a
    // pause of 50, the second touch lasts from 50 to 130 ms and the first button acts at 100 ms.
    // With 250, the new button is already there when the touch begins.
    game.touch(engine::Touch::began, AT);
    game.run(80);
    game.touch(engine::Touch::ended, AT);
    game.run(850);
    return bought;
  };
  for (const engine::Ms pause : {50, 250}) {  // the button acts after 100 ms
    card.clear();
    card.add<Button>(game.context, plateButton("start"),
                     [&] {
                       // This takes out the very button whose action is running, and the buy
                       // button then gets the same place.
                       card.clear();
                       sell(card, AT);
                     })
        .place(AT);
    EXPECT_EQ(tapTwice(pause), 0) << "a double tap must not buy from a card that was just redrawn";
  }
  card.clear();
  // The body of a popup has its origin at the centre of the stage, so the centre is subtracted to
  // put the buy button under AT.
  card.add<Button>(game.context, plateButton("open"),
                   [&] { sell(game.stage.add<Popup>(game.context).body(), AT - game.stage.centre()); })
      .place(AT);
  EXPECT_EQ(tapTwice(250), 0) << "a double tap must not buy in a window that has just opened";
  // Proves that the buy button does lie under AT. Without this purchase, the zeros above would say
  // nothing.
  game.tap(AT);
  game.run(150);
  EXPECT_EQ(bought, 1);
}

// A phone that is busy shows nothing new, so the player taps again and again.
TEST(Button, IgnoresTapsThatWereMadeWhileThePhoneWasBusy) {
  Game game;
  int bought = 0;
  // Feeds both phases without running the game, so that one later frame finds the complete tap.
  const auto tap = [&] {
    for (const auto phase : {engine::Touch::began, engine::Touch::ended})
      game.app.feed({.phase = phase, .at = AT});
  };
  auto& button = game.stage.add<Button>(game.context, plateButton("open"), [&] {
    auto& body = game.stage.add<Popup>(game.context).body();
    body.add<Button>(game.context, plateButton("5"), [&] { bought++; }).place(AT - game.stage.centre());
  });
  button.place(AT);
  tap();
  game.run(200);  // the window begins to open
  // Each tap waits while the clock jumps, and run(1) then handles it in one long frame. The first
  // jump of 800 ms may cover the whole opening of the window, but the player has seen none of it.
  for (const engine::Ms pause : {800, 100, 100}) {
    tap();
    game.clock.time += pause;
    game.run(1);
  }
  game.run(500);
  EXPECT_EQ(bought, 0);
  tap();
  game.run(500);
  EXPECT_EQ(bought, 1);
}

TEST(Touches, CountAlsoInALongFrameIfNothingWasReplaced) {
  Game game;
  int taps = 0;
  game.stage.add<engine::Box>(Vec{900, 900}, rgb(0)).onTap([&](const engine::Tap&) { return ++taps, true; });
  // The clock jumps before the input is fed, so six events meet in one long frame. They must still
  // give three taps.
  game.clock.time += 400;
  for (int tap = 0; tap < 3; ++tap)
    for (const auto phase : {engine::Touch::began, engine::Touch::ended})
      game.app.feed({.phase = phase, .at = AT});
  game.run(1);
  EXPECT_EQ(taps, 3);
}

TEST(Button, ShowsTheStateOfASwitch) {
  Game game;
  ButtonStyle style = plateButton("next");
  style.labelOn = "back";
  style.isSwitcher = style.isOn = true;
  auto& button = game.stage.add<Button>(game.context, style);
  button.place(AT);
  EXPECT_TRUE(button.on());
  // `label` holds the text for the state off, so it is hidden while the switch is on.
  EXPECT_FALSE(button.label->visible);
  game.tap(AT);
  game.run(150);
  EXPECT_FALSE(button.on());
  EXPECT_TRUE(button.label->visible);

  // This style isn't a switcher, so setOn(true) has no effect on it.
  auto& plain = game.stage.add<Button>(game.context, plateButton("plain"));
  plain.setOn(true);
  EXPECT_FALSE(plain.on());
}

TEST(Press, ActsAfterItsAnimationIfTheTouchEndsOnIt) {
  Game game;
  int deeds = 0;
  auto& box = game.stage.add<engine::Box>(Vec{100, 100}, rgb(0));
  box.place(AT);
  onPress(game.context, box, [&] { deeds++; }, Press::push);
  game.tap(AT);
  game.run(100);
  game.tap(AT);  // ignored, because the animation is still running
  EXPECT_EQ(deeds, 0);
  game.run(250);
  EXPECT_EQ(deeds, 1);
  EXPECT_FLOAT_EQ(box.xScale, 1);
  // None of these three drags is a press: the first begins outside the box, the second ends
  // outside, and the third travels 80 units.
  game.drag({500, 300}, AT);
  game.drag(AT, {500, 300});
  game.drag(AT - Vec{40, 0}, AT + Vec{40, 0});  // a swipe
  game.run(400);
  EXPECT_EQ(deeds, 1);
}

TEST(Press, TintsAPushAndReturnsToRest) {
  Game game;
  auto& group = game.stage.add<engine::Group>();
  auto& picture = group.add<engine::Box>(Vec{100, 100}, rgb(0));
  // The scale differs from 1 to show that the animation multiplies the object's own scale: 2 * 0.9
  // = 1.8 in the middle, and 2 again at the end.
  group.scale(2);
  playPress(game.context, group, Press::push);
  game.run(150);
  EXPECT_NEAR(group.xScale, 1.8f, 0.02f);
  EXPECT_NEAR(picture.look.hue, 9, 0.5f);
  game.run(200);
  EXPECT_FLOAT_EQ(group.xScale, 2);
  EXPECT_FLOAT_EQ(picture.look.hue, 0);
}

// On a slow phone, the next tap may come before the frame in which the animation ends.
TEST(Press, KeepsTheSizeAndPlaceOfATappedObjectWithLongFrames) {
  for (const Press kind : {Press::sink, Press::push, Press::press, Press::slide}) {
    Game game;
    auto& box = game.stage.add<engine::Box>(Vec{100, 100}, rgb(0));
    box.place(AT);
    onPress(game.context, box, [] {}, kind);
    for (int frame = 0; frame < 10; ++frame) {
      // Taps come in the first six frames only. The other four frames, 1200 ms together, let the
      // last animation end.
      if (frame < 6)
        for (const auto phase : {engine::Touch::began, engine::Touch::ended})
          game.app.feed({.phase = phase, .at = AT});
      game.clock.time += 300;
      game.app.frame();
    }
    EXPECT_EQ((std::array{box.x, box.y, box.xScale}), (std::array{AT.x, AT.y, 1.f})) << int(kind);
  }
}

TEST(Swipe, ReportsItsDirection) {
  Game game;
  auto& area = game.stage.add<engine::Box>(Vec{1000, 1000}, rgb(0));
  area.place({500, 500});
  std::vector<Direction> heard;
  onSwipe(area, [&](const Swipe& swipe) { heard.push_back(swipe.direction); });
  const Vec start{400, 400};
  // The third way, 100 by 50, reports nothing, so five drags give four directions. Since y grows
  // downwards, -250 means top. A slight slant, such as 10 to 300, still counts as straight.
  for (const Vec way : {Vec{300, 10}, {150, 120}, {100, 50}, {-30, -250}, {-200, 150}})
    game.drag(start, start + way);
  EXPECT_EQ(heard,
            (std::vector{Direction::right, Direction::bottomRight, Direction::top, Direction::bottomLeft}));
}

}
}
