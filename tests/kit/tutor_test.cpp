/*
 * Shows lessons on a window's button and checks when they appear and how they end. `Class`
 * prepares the window, counts presses and collects the ends: the tutor calls the function from
 * hear(), which appends a word to `how`. A lesson starts with light(), which gives a spotlight, or
 * with say(), which gives a speech that a spotlight may follow. It takes a while to appear, so the
 * tests run 1500 ms or more before they look for it with seen().
 */
#include "kit/tutor.h"

#include <gtest/gtest.h>

#include "kit/button.h"
#include "kit/lesson.h"
#include "kit/speech.h"
#include "kit/window.h"
#include "tests/kit/game.h"

namespace kit {
namespace {

// A window with a button. light() describes a spotlight on the button.
struct Class : Game {
  // The stage owns the window and its button. Once a test has removed one of them, its pointer
  // must not be used any more.
  Popup* window = nullptr;
  Button* button = nullptr;
  int presses = 0;
  // The light's condition reads this again while the light is shown, so a test can change it at
  // any time.
  bool isUseful = true;
  std::string how;  // how the lessons ended

  Class() {
    // With 1, the tutor shows no spotlight, as a test below checks.
    player.setSetting("no_tutorial", 0);
    window = &stage.add<Popup>(context);
    button = &window->body().add<Button>(context, plateButton("buy"), [this] { ++presses; });
  }
  std::function<void(LessonEnd)> hear() {
    return [this](LessonEnd end) {
      // The order must be that of LessonEnd, whose value is the index. Each word ends with a
      // space, so a lesson that ended twice would leave two words.
      constexpr const char* NAMES[] = {"read ", "pressed ", "dismissed ", "lost "};
      how += NAMES[int(end)];
    };
  }
  Light light() {
    return {.target = {*button, [this] { return isUseful; }}, .ended = hear()};
  }
  Lesson* seen() { return seen(stage); }

 private:
  // Searches depth first and returns the first lesson that can be seen, or null. A hidden lesson
  // is passed over, but if it is a group, its children are still searched.
  Lesson* seen(Group& group) {
    for (int i = 0; i < group.count(); ++i) {
      if (auto* lesson = dynamic_cast<Lesson*>(&group.child(i)); lesson && lesson->isSeen()) return lesson;
      if (auto* inner = dynamic_cast<Group*>(&group.child(i)))
        if (Lesson* found = seen(*inner)) return found;
    }
    return nullptr;
  }
};

TEST(Tutor, ClosesASpotlightWithItsTarget) {
  // `how` is empty where the window itself is removed: the lesson then goes without reporting an
  // end. `leaves` marks the cases in which the window must close together with the lesson.
  const struct {
    const char* why;
    void (*happens)(Class&);
    const char* how;
    bool leaves = false;
  } cases[] = {
      {"the window closes", [](Class& c) { c.window->hide(); }, "lost "},
      {"the window is gone", [](Class& c) { c.window->remove(); }, ""},
      {"the button is gone", [](Class& c) { c.button->remove(); }, "lost "},
      {"it can't be used", [](Class& c) { c.button->setActive(false); }, "lost "},
      {"it can't be seen", [](Class& c) { c.button->visible = false; }, "lost "},
      {"it can't be paid", [](Class& c) { c.isUseful = false; }, "lost "},
      {"another window covers it", [](Class& c) { c.stage.add<Popup>(c.context); }, "lost "},
      {"something else covers it",
       [](Class& c) {
         auto& lid = c.stage.add<engine::Box>(Vec{4000, 4000}, rgb(0));
         blockTouches(lid);
       },
       "lost "},
      {"another lesson", [](Class& c) { c.tutor.say(*c.window, {.lesson = 1}); }, "lost "},
      {"the player presses the button", [](Class& c) { c.tap(c.button->toScreen()); }, "pressed "},
      {"the player taps beside the button again", [](Class& c) { c.tap({60, 60}); }, "lost "},
      {"the back key", [](Class& c) { c.key("back"); }, "lost ", true},
      {"the window's cross", [](Class& c) { c.tap(c.window->closeButton()->toScreen()); }, "lost ", true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.why);
    Class game;
    game.tutor.light(*game.window, game.light());
    game.run(1500);
    Lesson* light = game.seen();
    ASSERT_TRUE(light);
    // The light survives two taps on the dark part. One of the cases adds a third, which closes
    // it.
    for (int i = 0; i < 2; ++i) game.tap({60, 60}), game.run(300);  // on the dark part
    const Vec at = game.button->toScreen();
    game.drag(at, at + Vec{25, 0}, 50);  // too far for a tap, so the button isn't pressed
    game.run(300);
    EXPECT_EQ(game.seen(), light);
    // These references are taken before the case happens, because it may delete the lesson or the
    // window.
    const Ref<Lesson> ref = *light;
    const Ref<Popup> window = *game.window;
    c.happens(game);
    game.run(400);
    EXPECT_FALSE(ref);
    EXPECT_EQ(game.how, c.how);
    // Reads as: if the window must leave, it is either gone or closing.
    EXPECT_TRUE(!c.leaves || !window || window->closing());
  }
}

TEST(Tutor, LetsAFingerSlipWhereTheControlDoes) {
  Class game;
  auto& card = game.window->body().add<engine::Box>(Vec{200, 100}, rgb(0));
  onPress(game.context, card, [&game] { ++game.presses; });
  game.tutor.light(*game.window, {.target = card, .ended = game.hear()});
  game.run(1500);
  // On the button, a slip of 25 was already too far. This card accepts 40, and the light must
  // leave that decision to the control.
  game.drag(card.toScreen(), card.toScreen() + Vec{40, 0}, 50);
  game.run(400);
  EXPECT_EQ(game.presses, 1);
  EXPECT_EQ(game.how, "pressed ");
}

TEST(Tutor, ShowsNoSpotlightOnAUselessTarget) {
  // Each case spoils the target or the setting before the light is requested, not while it is
  // shown.
  void (*const cases[])(Class&) = {
      [](Class& c) { c.isUseful = false; },
      [](Class& c) { c.button->setActive(false); },
      [](Class& c) { c.button->x = 5000; },
      [](Class& c) { c.stage.add<Popup>(c.context); },
      [](Class& c) { c.player.setSetting("no_tutorial", 1); },
  };
  for (const auto& spoil : cases) {
    Class game;
    spoil(game);
    game.tutor.light(*game.window, game.light());
    // Looks every 100 ms for 5 s, so that a light that appears late or only briefly is found, too.
    for (int i = 0; i < 50; ++i) {
      game.run(100);
      // `spoil` refers to an element of the array, so the difference of the addresses is its
      // index.
      ASSERT_FALSE(game.seen()) << "case " << &spoil - cases;
    }
    EXPECT_FALSE(game.tutor.isBusy());
  }
}

TEST(Tutor, ShowsTheControlOnlyAfterTheWordsWereRead) {
  // `isLit` tells whether a spotlight on the button follows the speech. That happens only where
  // the words count as read.
  const struct {
    const char* why;
    int lesson;
    void (*does)(Class&);
    const char* how;
    bool isLit;
  } cases[] = {
      {"next", 1, [](Class& c) { c.tap(c.seen()->tapPoint()); }, "read ", true},
      {"a tap beside a wide lesson", 17, [](Class& c) { c.tap({1000, 60}); }, "read ", true},
      {"a tap beside a cloud", 1, [](Class& c) { c.tap({1000, 60}); }, "", false},
      {"the button itself", 17, [](Class& c) { c.tap(c.button->toScreen()); }, "pressed ", false},
      {"the back key", 17, [](Class& c) { c.key("back"); }, "lost ", false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.why);
    Class game;
    game.tutor.say(*game.window,
                   {.lesson = c.lesson, .target = *game.button, .size = 0.1f, .ended = game.hear()});
    // The request for the statistics goes out as soon as the lesson is requested, before anything
    // is run.
    EXPECT_EQ(game.server.asked.back(), "sendStatsHelp?help_id=" + std::to_string(c.lesson));
    game.run(1500);
    ASSERT_TRUE(dynamic_cast<Speech*>(game.seen()));
    c.does(game);
    game.run(1500);
    EXPECT_EQ(game.how, c.how);
    // A visible lesson that isn't a Speech is the spotlight.
    EXPECT_EQ(game.seen() && !dynamic_cast<Speech*>(game.seen()), c.isLit);
    // The comparison counts as 1 or 0, so the button is pressed once in the case "pressed " and
    // not at all in the others.
    EXPECT_EQ(game.presses, game.how == "pressed ");
    EXPECT_EQ(game.tutor.wasDismissed(c.lesson), game.how == "dismissed ");
  }
}

TEST(Tutor, GoesOnIfThePlayerDoesNotSkipIt) {
  Class game;
  game.tutor.say(*game.window, {.lesson = 1, .ended = game.hear()});
  game.run(3000);
  game.press(game.texts["skip_tutorial"], 3000);
  ASSERT_TRUE(game.shows(game.texts["yes"]));
  // The back key closes only the question in front. Without the question, the same key would end
  // the lesson as lost.
  game.key("back");
  game.run(3000);
  EXPECT_FALSE(game.shows(game.texts["yes"]));
  EXPECT_TRUE(game.seen());
  EXPECT_EQ(game.how, "");
}

TEST(Tutor, NeverShowsAClosedLessonAgain) {
  Class game;
  const auto light = [&](int lesson) {
    Light wanted = game.light();
    wanted.lesson = lesson;
    return game.tutor.light(*game.window, wanted);
  };
  ASSERT_TRUE(light(22));
  game.run(1500);
  ASSERT_TRUE(game.seen());
  // Takes the last child of a group. The cast to a reference throws if the node isn't a group, so
  // a changed structure of the lesson fails here.
  const auto last = [](engine::Node& node) -> engine::Node& {
    auto& group = dynamic_cast<engine::Group&>(node);
    return group.child(group.count() - 1);
  };
  game.tap(last(last(*game.seen())).toScreen());  // the lesson's close button
  game.run(400);
  EXPECT_EQ(game.how, "dismissed ");
  EXPECT_FALSE(light(22));
  EXPECT_FALSE(game.tutor.say(*game.window, {.lesson = 22}));
  // Only the dismissed number is remembered, so another lesson can still be shown.
  EXPECT_TRUE(light(38));
}

}
}
