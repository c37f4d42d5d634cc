// The display tree: places, order, removal, touches, scenes.
#include <gtest/gtest.h>

#include "engine/testgame.h"
#include "engine/widgets.h"

using namespace engine;
using Notes = std::vector<std::string>;

TEST(Node, ConvertsPlacesThroughItsParents) {
  TestGame game;
  Group& a = game.app.stage().add<Group>();
  a.place({100, 50});
  a.scale(2);
  Group& b = a.add<Group>();
  b.place({10, 0});
  b.rotation = 90;
  Box& box = b.add<Box>(Vec{20, 10}, rgb(0));
  box.x = 5;
  // From the inside out: (1, 0) in the box is (6, 0) in b, the turn by 90 degrees makes it (0, 6),
  // b's place (10, 6), a's scale (20, 12) and a's place (120, 62).
  const Vec at = box.toScreen({1, 0});
  EXPECT_NEAR(at.x, 120, 1e-3);
  EXPECT_NEAR(at.y, 62, 1e-3);
  EXPECT_NEAR(box.toLocal(at).x, 1, 1e-3);
  // Bounds are in a's own coordinates, before its scale and place. The box spans -5 to 15 by -5 to
  // 5 in b; turned and shifted by 10 it spans 5 to 15 by -5 to 15, hence left 5 and height 20.
  const Rect bounds = a.bounds();
  EXPECT_NEAR(bounds.left, 5, 1e-3);
  EXPECT_NEAR(bounds.height, 20, 1e-3);
  // With true the box keeps its place on the screen, so its x on the stage is recalculated; the
  // bare x of 5 would make it jump.
  box.moveTo(game.app.stage(), -1, true);
  EXPECT_NEAR(box.toScreen().x, 120, 1e-3);
  a.moveTo(b);  // into itself: nothing happens
  EXPECT_EQ(a.parent(), &game.app.stage());
}

TEST(Node, RemovesItsWholeSubtreeOnce) {
  TestGame game;
  Group& group = game.app.stage().add<Group>();
  Box& box = group.add<Box>(Vec{1, 1}, rgb(0));
  Notes notes;
  const Ref<Box> ref(box);
  // Handlers run from the parent down, while the children still exist, so the Ref to the box is
  // still valid here. The nested remove() must not start the removal again, or "group" would be
  // noted twice.
  group.onRemove([&] {
    notes.push_back("group");
    EXPECT_TRUE(ref);
    group.remove();
  });
  box.onRemove([&] { notes.push_back("box"); });
  group.after(0, [&] {
    group.remove();  // inside its own callback
    EXPECT_FALSE(ref);
    // The node and the running callback must outlast the removal until the callback returns, since
    // it still uses both. A second remove() does nothing.
    group.remove();
  });
  game.run(0);
  EXPECT_EQ(notes, (Notes{"group", "box"}));
  EXPECT_EQ(game.app.stage().count(), 0);
}

TEST(Node, ChangesItsPlaceAmongItsSiblings) {
  TestGame game;
  Group& group = game.app.stage().add<Group>();
  std::vector<Box*> boxes;
  for (int i = 0; i < 4; ++i) boxes.push_back(&group.add<Box>(Vec{1, 1}, rgb(0)));
  // The last child is the front one. The order 0 1 2 3 becomes 1 2 3 0, then 3 1 2 0, and moving
  // box 2 to index 1 gives 3 2 1 0.
  boxes[0]->toFront();
  boxes[3]->toBack();
  boxes[2]->moveTo(group, 1);
  EXPECT_EQ(&group.child(0), boxes[3]);
  EXPECT_EQ(&group.child(1), boxes[2]);
  EXPECT_EQ(&group.child(2), boxes[1]);
  EXPECT_EQ(&group.child(3), boxes[0]);
}

struct InputTest : testing::Test {
  TestGame game;
  Notes notes;
  // Boxes are centred on their place, so those made with the default place all lie under a touch
  // at (100, 100), the newest in front.
  Box& box(Group& in, std::string name, Vec at = {100, 100}, bool keep = false) {
    Box& box = in.add<Box>(Vec{100, 100}, rgb(0));
    box.place(at);
    listen(box, name, keep);
    return box;
  }
  void listen(Node& node, std::string name, bool keep = false) {
    // The phase is used as an index, so the names must stand in the order of Touch::Phase.
    // Returning keep = true holds the touch back from whatever lies behind the node.
    node.onTouch([this, name, keep](const Touch& t) {
      notes.push_back(name + " " + std::array{"began", "moved", "ended", "cancelled"}[std::size_t(t.phase)]);
      return keep;
    });
  }
  // Empties the notes as it returns them, so each check sees only what happened since the last
  // one.
  Notes take() { return std::exchange(notes, {}); }
};

TEST_F(InputTest, PassesTouchesFromFrontToBack) {
  Group& stage = game.app.stage();
  box(stage, "deep");
  box(stage, "low", {100, 100}, true);
  Group& group = stage.add<Group>();
  listen(group, "group");
  box(group, "child");
  Box& hidden = box(group, "hidden");
  hidden.alpha = 0;
  // The child comes before its own group, and then the touch goes on to what lies behind the
  // group. "low" keeps it, so "deep" hears nothing.
  game.touch(Touch::began, {100, 100});
  EXPECT_EQ(take(), (Notes{"child began", "group began", "low began"}));
  hidden.touchWhenHidden = true;
  game.touch(Touch::moved, {100, 100});  // the listeners are searched anew for each phase
  EXPECT_EQ(take()[0], "hidden moved");
  group.alpha = 0;  // children of a hidden group get no touches
  game.touch(Touch::ended, {100, 100});
  EXPECT_EQ(take(), (Notes{"low ended"}));
}

TEST_F(InputTest, GivesTouchesToTheHolderOfTheFocus) {
  Group& stage = game.app.stage();
  Box& low = box(stage, "low");
  Box& top = box(stage, "top");
  game.touch(Touch::began, {100, 100});
  take();
  // Whoever had received the touch and is not the new holder is told that it was cancelled. From
  // then on the holder gets it even at (900, 700), far outside its box.
  low.after(0, [&] { game.app.input.focus(0, low); });  // while the finger is down
  game.run(0);
  EXPECT_EQ(take(), (Notes{"top cancelled"}));
  game.touch(Touch::moved, {900, 700});
  EXPECT_EQ(take(), (Notes{"low moved"}));
  low.remove();
  game.touch(Touch::moved, {100, 100});
  game.touch(Touch::ended, {100, 100});
  EXPECT_EQ(take(), Notes{});  // the holder was removed, so the rest of the touch is ignored
  // A slow frame may get the press and the loss of the window's focus at once.
  game.app.feed({.phase = Touch::began, .at = {100, 100}});
  // Both events wait for the same frame. The press must still be delivered before its
  // cancellation, so that a listener is never told of the end of a touch it has not seen begin.
  game.app.feed({InputEvent::leave});
  game.run(0);
  EXPECT_EQ(take(), (Notes{"top began", "top cancelled"}));
  for (const auto away : {InputEvent::leave, InputEvent::suspend}) {
    game.touch(Touch::began, {100, 100});
    EXPECT_EQ(take(), (Notes{"top began"}));
    game.app.feed({away});
    game.run(0);
    EXPECT_EQ(take(), (Notes{"top cancelled"}));
  }
  EXPECT_FALSE(top.removed());
}

TEST_F(InputTest, MeasuresTheWayOfATouch) {
  std::vector<Touch> seen;
  Box& box = game.app.stage().add<Box>(Vec{400, 400}, rgb(0));
  box.onTouch([&](const Touch& t) { return seen.push_back(t), true; });
  game.drag({10, 10}, {40, 10}, 50);
  EXPECT_EQ(seen.front().step, Vec{});
  // The drag moves in steps of 10 from x = 10, and seen[0] is the press. So seen[2] is at x = 30:
  // step counts from the touch before it, travel from the press.
  EXPECT_EQ(seen[2].step, (Vec{10, 0}));
  EXPECT_EQ(seen[2].travel, (Vec{20, 0}));
}

TEST_F(InputTest, TurnsShortTouchesIntoTaps) {
  int taps = 0;
  Box& button = box(game.app.stage(), "button", {100, 100}, true);
  button.onTap([&](const Tap&) { return ++taps, true; });
  Clip& clip = game.app.stage().add<Clip>(Vec{50, 50});
  // The clip covers x from 375 to 425, while the box in it would reach from 350 to 450. So 440
  // hits the box but not its visible part, and 420 hits both.
  clip.place({400, 100});
  box(clip, "clipped", {}).onTap([&](const Tap&) { return ++taps, true; });
  game.tap({100, 100});
  EXPECT_EQ(taps, 1);
  game.drag({100, 100}, {130, 100});  // too far for a tap
  game.tap({440, 100});               // outside the clip
  EXPECT_EQ(taps, 1);
  game.tap({420, 100});
  EXPECT_EQ(taps, 2);
}

TEST_F(InputTest, LetsScrollViewsTakeOverDrags) {
  ScrollView& view = game.app.stage().add<ScrollView>(Vec{200, 200});
  view.place({200, 200});
  int taps = 0;
  for (int i = 0; i < 10; ++i) {
    Box& row = view.content().add<Box>(Vec{200, 100}, rgb(0));
    row.place({100, 50 + 100.f * float(i)});
    listen(row, "row", true);
    row.onTap([&](const Tap&) { return ++taps, true; });
  }
  // Ten rows of 100 make 1000, less the 200 that the view shows.
  EXPECT_EQ(view.range(), 800);
  game.tap({200, 200});
  EXPECT_EQ(taps, 1);
  take();
  game.run(1000);
  game.touch(Touch::began, {200, 250});
  // After 10 units the touch still belongs to the row; after 25 the view takes it over and the row
  // is cancelled. Scrolling counts from the point of the takeover, so the way from 225 to 125
  // gives exactly 100 and the content does not jump.
  game.touch(Touch::moved, {200, 240});
  EXPECT_EQ(view.position(), 0);
  game.touch(Touch::moved, {200, 225});
  EXPECT_EQ(take().back(), "row cancelled");
  game.touch(Touch::moved, {200, 125});
  EXPECT_EQ(view.position(), 100);
  game.touch(Touch::ended, {200, 125});
  game.run(3000);
  EXPECT_GT(view.position(), 150);  // kinetic scrolling
  EXPECT_EQ(taps, 1);
  game.touch(Touch::began, {200, 250});
  game.touch(Touch::moved, {200, 200});
  game.touch(Touch::ended, {200, 250});
  EXPECT_EQ(taps, 1);  // a drag that returns to its start is no tap
  // Targets beyond the end are limited to the range, here 800.
  view.scrollTo(1e6f, {.time = 100});
  game.run(200);
  EXPECT_EQ(view.position(), 800);
}

TEST_F(InputTest, TellsWhichRowWasTapped) {
  ListView& list = game.app.stage().add<ListView>(Vec{200, 200});
  list.place({200, 200});
  int drawn = 0;
  // Rows are drawn as they come near the view: of these 1000 only about four fit into its height
  // of 200.
  list.rows(std::vector<float>(1000, 50.f), [&](Group&, int) { drawn++; });
  EXPECT_LT(drawn, 10);
  std::string heard;
  list.onRowTap = [&](int row) { heard += std::to_string(row); };
  // The list begins at y = 100, so the tap is 75 units down, in the second row; rows count from 0.
  game.tap({200, 175});
  EXPECT_EQ(heard, "1");
}

TEST_F(InputTest, ScrollsTheViewUnderTheMouseWheel) {
  ListView& list = game.app.stage().add<ListView>(Vec{200, 100});
  list.place({200, 200});
  list.rows(std::vector<float>(40, 50.f), [](Group&, int) {});
  const auto roll = [&](float steps) {
    game.app.feed({.kind = InputEvent::wheel, .at = {200, 200}, .steps = steps});
    game.run(200);
  };
  roll(2);
  EXPECT_GT(list.position(), 100);
  // Far more than the way back, so the position must stop at 0 and not go below it.
  roll(-9);
  EXPECT_EQ(list.position(), 0);
  game.drag({200, 240}, {200, 160}, 100);
  game.run(300);
  const float glided = list.position();
  roll(1);  // goes on from where the list is, though it still glides
  EXPECT_GT(list.position(), glided);
  roll(-90);
  game.app.stage().add<Box>(Vec{4000, 4000}, rgb(0)).onTouch([](const Touch&) { return true; });
  roll(2);  // another object lies above it
  EXPECT_EQ(list.position(), 0);
}

TEST_F(InputTest, StopsMovingLists) {
  ListView& list = game.app.stage().add<ListView>(Vec{200, 100}, ScrollStyle{.across = true, .bounce = true});
  list.place({200, 200});
  int taps = 0;
  const auto press = [&](const Tap&) { return ++taps, true; };
  // The same touches must give the same counts whether the row itself or a button in it takes the
  // tap. With buttons both handlers are set, and one tap may still count only once.
  for (const bool hasButtons : {false, true}) {
    taps = 0;
    // The list calls this again for rows that scroll into view, also after the loop. That is why
    // hasButtons is copied, while press lives as long as the test.
    list.rows(std::vector<float>(80, 50.f), [&press, hasButtons](Group& row, int) {
      if (hasButtons) row.add<Box>(Vec{100, 200}, rgb(0)).onTap(press);
    });
    list.onRowTap = [&](int) { ++taps; };
    for (int fling = 1; fling <= 2; ++fling) {
      game.drag({280, 200}, {120, 200}, 100);  // the next touch only stops the list
      game.run(100);
      const float at = list.position();
      game.drag({200, 200}, {190, 200}, 50);  // fingers slip a little
      // A touch on a gliding list halts it where it is and is then used up: it neither scrolls by
      // its 10 units nor counts as a tap. The tap after it works as usual.
      game.run(500);
      EXPECT_EQ(list.position(), at);
      EXPECT_EQ(taps, fling - 1) << hasButtons;
      game.tap({200, 200});
      EXPECT_EQ(taps, fling) << hasButtons;
    }
  }

  list.jumpTo(500);
  game.drag({200, 200}, {170, 200}, 100);  // a tap that slipped is no fling
  game.run(1000);
  EXPECT_NEAR(list.position(), 500, 20);

  list.jumpTo(0);
  game.drag({120, 200}, {260, 200}, 400);  // beyond the start; the list springs back
  game.run(1000);
  EXPECT_EQ(list.position(), 0);
}

TEST(TextField, TakesTypedText) {
  TestGame game;
  TextField& name = game.app.stage().add<TextField>(Vec{200, 40});
  TextField& other = game.app.stage().add<TextField>(Vec{200, 40});
  name.place({200, 200}), other.place({200, 400});
  name.limit = 4;
  std::string events;
  // The letters stand for the values of Event in their order. Expected are b for the first tap,
  // one c for each of the three changes, whatever their length, and e when the other field is
  // tapped; "lost" came before any field was active.
  name.onEdit([&](TextField::Event e) { events += "bces"[e]; });
  game.type("lost");
  game.tap({200, 200});
  game.type("a\xc3\xa4");
  game.key("backspace");
  // The backspace removed both bytes of the last letter, so "a" is left and the limit of 4 lets
  // just b, c and d in.
  game.type("bcdefg");
  EXPECT_EQ(name.get(), "abcd");
  game.tap({200, 400});
  EXPECT_EQ(events, "bccce");
  game.type("x");
  EXPECT_EQ(other.get(), "x");
}

TEST(Utf8, CountsLettersNotBytes) {
  const std::string text = "a\xc3\xa4\xe2\x84\x96z";  // one, two and three bytes
  EXPECT_EQ(letters(text), 4);
  EXPECT_EQ(part(text, 1, 2), "\xc3\xa4\xe2\x84\x96");
  // Byte 5 lies inside the three-byte letter, which is then left out whole, so that 3 bytes
  // remain.
  EXPECT_EQ(cut(text, 5), "a\xc3\xa4");
  // Broken input must not stall or overrun the count: a byte that cannot begin a letter and a
  // letter cut off at the end count as one each.
  EXPECT_EQ(letters("\xff\xc3"), 2);
}

// --- scenes

struct OpenA {
  int n = 0;
};
struct OpenB {};

struct SceneNotes {
  Notes list;
};
// The app creates the scenes itself, with no argument for a list, so they find it through this
// pointer. The fixture must set it before the first scene is made.
static Notes* notes = nullptr;  // of the running test

template <char N>
struct Noted : Scene {
  template <class P>
  Noted(Parent parent, const P&) : Scene(parent) {
    note("new");
  }
  ~Noted() override { note("gone"); }
  void note(std::string what) { notes->push_back(std::string(1, N) + " " + what); }
  void didShow() override { note("did show"); }
  void willHide() override { note("will hide"); }
};

struct ScenesTest : testing::Test {
  // Declared before the game and so destroyed after it: a scene that dies with the game can still
  // write its "gone" here.
  Notes list;
  TestGame game;
  Scenes& scenes = game.app.scenes;
  ScenesTest() {
    notes = &list;
    scenes.add<OpenA, Noted<'a'>>("first");
    scenes.add<OpenB, Noted<'b'>>("second");
    scenes.go(OpenA{});
    game.run(0);
  }
  Notes take() { return std::exchange(list, {}); }
};

TEST_F(ScenesTest, ChangeInOrder) {
  EXPECT_EQ(take(), (Notes{"a new", "a did show"}));
  EXPECT_EQ(scenes.name(), "first");
  scenes.go(OpenA{}, Change::fade);
  scenes.go(OpenB{}, Change::fade);  // the last call of a frame wins
  game.run(0);
  // Both scenes exist during a fade. The old one hears "will hide" before the new one is built,
  // and it is destroyed only after the new one did show.
  EXPECT_EQ(take(), (Notes{"a will hide", "b new"}));
  int touches = 0;
  scenes.current()->add<Box>(Vec{2000, 2000}, rgb(0)).onTouch([&](auto&) { return ++touches, true; });
  game.run(150);  // the new scene is already visible
  game.tap({5, 5});
  game.run(150);
  EXPECT_EQ(touches, 0);  // until "did show", only objects of the Stage get touches
  EXPECT_EQ(take(), (Notes{"b did show", "a gone"}));
  EXPECT_TRUE(scenes.at<OpenB>());
  // Without an effect the whole change fits into one frame, and going to the current kind of scene
  // still builds a new one.
  scenes.go(OpenB{});
  game.run(0);
  EXPECT_EQ(take(), (Notes{"b will hide", "b new", "b did show", "b gone"}));
}

TEST(ScrollView, GlidesEquallyFarAtAllFrameRates) {
  for (const int steps : {1, 2, 4}) {
    SCOPED_TRACE(steps);
    TestGame game;
    ScrollView& view = game.app.stage().add<ScrollView>(Vec{200, 400});
    view.place({500, 400});
    view.length = 20'000;
    // The finger is sampled 60 times a second in each round, but frames come at 60, 30 or 15 a
    // second. A frame therefore takes in 1, 2 or 4 moves at once, and the speed of the fling must
    // not depend on that.
    const auto frame = [&] { game.clock.time += steps * 1000.0 / 60, game.app.frame(); };
    const auto touch = [&](Touch::Phase phase, float y) {
      game.app.feed({.kind = InputEvent::touch, .phase = phase, .at = {500, y}});
    };
    frame();
    touch(Touch::began, 500);
    for (int i = 1; i <= 12; ++i) {
      touch(Touch::moved, 500 - 5 * float(i));
      // No frame runs after the twelfth move, so it reaches the view together with the release, as
      // it may in a real game.
      if (i % steps == 0 && i < 12) frame();
    }
    touch(Touch::ended, 440);
    for (int i = 0; i < 200; ++i) frame();
    EXPECT_NEAR(view.position(), 195, 15);
  }
}
