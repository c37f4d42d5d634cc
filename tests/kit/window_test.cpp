#include <gtest/gtest.h>

#include "kit/input_box.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/press.h"
#include "tests/kit/game.h"

namespace kit {
namespace {

// Writes a letter for each event of a window. s, S: showing began, ended. h, H: hiding began, ended. o, c: the
// WindowAction `open`, `close`.
struct Told {
  std::string text;
  engine::Owner ear;
  explicit Told(Game& game) : ear(game.app) {
    ear.listen<WindowAction>(
        [this](const WindowAction& e) { text += e.action == WindowAction::open ? 'o' : 'c'; });
  }
  void hear(Window& window) {
    window.onWindow([this](WindowEvent event) { text += "sShH"[int(event)]; });
  }
};

constexpr Vec BESIDE{20, 400};

TEST(Window, SendsItsEventsInOrder) {
  Game game;
  Told told(game);
  int below = 0;
  game.stage.add<engine::Box>(Vec{4000, 4000}, rgb(0)).onTap([&](const engine::Tap&) {
    return ++below, true;
  });
  auto& window =
      game.stage.add<Window>(game.context, WindowStyle{.kind = WindowKind::small, .removeOnClose = false});
  told.hear(window);
  window.show();
  game.run(200);
  window.hide();  // too early
  game.run(300);
  EXPECT_EQ(told.text, "sSo");
  game.tap(game.stage.centre());
  game.run(400);
  EXPECT_EQ(told.text, "sSo");
  game.tap(BESIDE);
  game.run(100);
  window.hide();  // it is already closing
  game.run(400);
  EXPECT_EQ(told.text, "sSohHc");
  for (const Vec at : {BESIDE, Vec{1000, 400}, BESIDE}) game.tap(at);
  EXPECT_EQ(below, 2);  // the first tap is ignored; the second one, at another place, ends this

  window.show();  // it can be shown again
  game.run(400);
  window.hide();
  game.run(400);
  EXPECT_EQ(told.text, "sSohHcsSohHc");
}

// Each ignored tap prolongs the time in which taps are ignored. After 1.5 s, taps must count again if they come
// every 300 ms, but not if they come every 150 ms.
TEST(Window, ReactsAgainDuringContinuedTapping) {
  for (const engine::Ms rhythm : {300, 150}) {
    Game game;
    int heard = 0;
    game.stage.add<engine::Box>(Vec{4000, 4000}, rgb(0)).onTap([&](const engine::Tap&) {
      if (++heard == 1) ignoreRepeatedTaps(game.app, TIME_TO_NOTICE);
      return true;
    });
    for (int tap = 1; tap <= 20; ++tap) {
      game.tap(BESIDE);
      game.run(rhythm);
      EXPECT_TRUE(tap > 4 || heard == 1) << tap;
    }
    EXPECT_EQ(heard > 1, rhythm == 300);
  }
}

TEST(Window, ClosesTheFrontmostByTheBackKey) {
  Game game;
  const auto open = [&](bool hasCross) {
    auto& window = game.stage.add<Window>(game.context, WindowStyle{.hideCloseButton = !hasCross});
    window.show();
    game.run(500);
    return Ref<Window>(window);
  };
  const auto goBack = [&] {
    for (const auto phase : {engine::Touch::began, engine::Touch::ended})
      game.app.feed({.kind = engine::InputEvent::key, .phase = phase, .name = "back"});
    game.run(1000);
  };
  const auto lower = open(true), upper = open(true), question = open(false);
  goBack();
  EXPECT_TRUE(lower && upper && question);
  question->hide();
  game.run(500);
  goBack();
  EXPECT_TRUE(lower && !upper);
  goBack();
  EXPECT_FALSE(lower);
}

// On phones, the back key and a tap beside the window hide the keyboard. Only the next one closes the window.
TEST(Window, EndsTheTypingBeforeItCloses) {
  for (const bool isKey : {true, false}) {
    Game game;
    auto& window = game.stage.add<Window>(game.context, WindowStyle{});
    auto& name = window.body().add<InputBox>(game.context);
    window.show();
    game.run(600);
    const Ref<Window> open(window);
    const auto goAway = [&] {
      isKey ? game.key("back") : game.tap(BESIDE);
      game.run(1000);
    };
    game.tap(name.toScreen());
    game.run(300);
    game.type("Ann");
    goAway();
    ASSERT_TRUE(open) << isKey;
    EXPECT_EQ(name.value(), "Ann");
    goAway();
    EXPECT_FALSE(open) << isKey;
  }
}

TEST(InputBox, LeavesOutSpacesAroundANameButNotAPassword) {
  Game game;
  for (const bool isPassword : {false, true}) {
    auto& box = game.stage.add<InputBox>(game.context, InputStyle{.isPassword = isPassword});
    box.setValue(" Red Fox ");
    EXPECT_EQ(box.value(), isPassword ? " Red Fox " : "Red Fox");
    box.setValue(" ");
    EXPECT_EQ(box.finish(), isPassword);
  }
}

// Behind the stars, new letters after old ones would make a password that nobody knows.
TEST(InputBox, TakesAPasswordFromTheBeginning) {
  Game game;
  auto& password = game.stage.add<InputBox>(game.context, InputStyle{.isPassword = true});
  password.place(game.stage.centre());
  const auto enter = [&](const char* before, const char* typed, float beside = 0, float slip = 0) {
    if (*before) game.key(before);
    const Vec at = game.stage.centre() + Vec{beside, 0};
    game.drag(at, at + Vec{slip, 0}, 50);
    game.run(300);
    game.type(typed);
    EXPECT_EQ(password.value(), typed) << before;
  };
  enter("", "wrong");
  enter("", "also wrong");
  enter("", "wrong too", 200);  // on the edge of the box
  enter("", "wrong as well", 0, 30);
  enter("", "wrong again", 150, -300);  // the mouse selects the letters
  enter("", "still wrong", 150, -400);  // and leaves the box
  enter("return", "right");
  game.key("select all");
  game.type("better");
  EXPECT_EQ(password.value(), "better");
}

// Loading the window's pictures may take longer than its animation.
TEST(Window, CantBePressedBeforeItIsVisible) {
  Game game;
  int hits = 0;
  Ref<Popup> window;
  game.stage.after(0, [&] {
    window = game.stage.add<Popup>(game.context);
    window->body().add<engine::Box>(Vec{4000, 4000}, rgb(0)).onTap([&](const engine::Tap&) {
      return ++hits, true;
    });
    window->body().child(window->body().count() - 1).toBack();
  });
  game.run(1);
  game.clock.time += 1000;
  for (const auto phase : {engine::Touch::began, engine::Touch::ended})  // the window isn't visible yet
    game.app.feed({.phase = phase, .at = window->closeButton()->toScreen()});
  game.run(400);
  game.tap(BESIDE);
  game.run(600);
  ASSERT_TRUE(window);
  EXPECT_EQ(hits, 0);
  game.tap(BESIDE);
  EXPECT_EQ(hits, 1);
}

TEST(Window, StaysOpenWhenItMustBeAnswered) {
  Game game;
  auto& window =
      game.stage.add<Window>(game.context, WindowStyle{.disableAutoClose = true, .hideCloseButton = true});
  const Ref<Window> ref = window;
  window.show();
  game.run(400);
  game.tap(BESIDE);
  game.run(400);
  EXPECT_TRUE(ref);
  window.hide();
  game.run(400);
  EXPECT_FALSE(ref);
}

TEST(MessageBox, ClosesOnceAndActsByItsButtonOnly) {
  Game game;
  Told told(game);
  int pressed = 0, closed = 0, below = 0;
  game.stage.add<engine::Box>(Vec{4000, 4000}, rgb(0)).onTap([&](const engine::Tap&) {
    return ++below, true;
  });
  const auto open = [&]() -> Popup& {
    return showNotice(
        game.context, game.app,
        {.title = "A", .text = "B", .pressed = [&] { pressed++; }, .closed = [&] { closed++; }});
  };
  const Vec middle = game.stage.centre();
  open();
  game.run(600);
  game.tap(BESIDE);
  game.tap(middle + Vec{285 - 38, 39 - 187});  // the close button
  game.run(250);
  game.tap(middle + Vec{0, 116});
  game.run(1000);
  EXPECT_EQ(told.text, "oc");
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(pressed, 0);
  open();
  game.run(600);
  game.tap(middle + Vec{0, 116});
  game.run(1000);
  EXPECT_EQ(told.text, "ococ");
  EXPECT_EQ(pressed, 1);
  EXPECT_EQ(below, 0);
}

// A notice that opens by itself ignores taps that were aimed at what was there before, and no others.
TEST(MessageBox, CanBeAnsweredAsSoonAsItIsSeen) {
  const struct {
    Ms after;
    bool acts;
    Vec at;
    bool closes;
    bool isSurprise = false;
  } cases[] = {{550, true, {0, 116}, false},       {650, false, {0, 116}, true},
               {650, true, {0, 116}, true},        {650, true, {285 - 38, 39 - 187}, true},
               {650, false, {0, 116}, true, true}, {650, true, {0, 116}, false, true}};
  for (const auto& c : cases) {
    Game game;
    int closed = 0;
    Notice notice{.title = "A", .text = "B", .closed = [&] { ++closed; }, .isSurprise = c.isSurprise};
    if (c.acts) notice.pressed = [] {};
    engine::Owner owner(game.app);
    game.run(1000);
    game.windows.whenFree(owner, [&] { showNotice(game.context, game.app, notice); });
    game.run(c.after);
    game.tap(game.stage.centre() + c.at);
    game.run(1000);
    EXPECT_EQ(closed, c.closes) << c.after << ' ' << c.acts << ' ' << c.at.x;
  }
}

TEST(Windows, LogWhichOneCoversAnother) {
  Game game;
  const auto open = [&](Group& where, bool mayCover) {
    where.add<Popup>(game.context, PopupStyle{.mayCover = mayCover});
    game.run(1000);
    return std::exchange(game.log, {}).size();
  };
  auto& below = game.stage.add<Group>();
  auto& above = game.stage.add<Group>();
  EXPECT_EQ(open(above, false), 0);
  EXPECT_EQ(open(above, false), 1);
  EXPECT_EQ(open(above, true), 0);
  EXPECT_EQ(open(below, true), 3);
}

TEST(Windows, IgnoreUnknownRequests) {
  Game game;
  EXPECT_EQ(game.windows.open(open::Generals{}), nullptr);
  int quest = 0;
  game.windows.add<open::BigQuests>([&](Group& view, const open::BigQuests& request) -> Node* {
    quest = request.quest;
    return &view.add<Group>();
  });
  Node* window = game.windows.open(open::BigQuests{7});
  ASSERT_TRUE(window);
  EXPECT_EQ(quest, 7);
  EXPECT_EQ(window->parent(), &game.stage);
}

}
}
