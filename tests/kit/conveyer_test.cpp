/*
 * Tests two parts of the widget kit in a game that draws nothing: `fit`, which scales a node to a
 * box, and Conveyer, which moves its nodes round in a loop. The conveyer is driven by running the
 * game's clock, and its callbacks write into a string that shows their order.
 */
#include <gtest/gtest.h>

#include "kit/conveyer.h"
#include "kit/fit.h"
#include "tests/kit/game.h"

namespace kit {
namespace {

TEST(Fit, FitsAPictureIntoABox) {
  Game game;
  const struct {
    Fit to;
    Vec size;
    bool isClipped = false;
  } cases[] = {{{.size = {100, 0}}, {100, 50}},
               {{.size = {0, 100}}, {200, 100}},
               {{.size = {100, 100}}, {200, 100}},
               {{.size = {100, 100}, .mode = Fit::contain}, {100, 50}},
               {{.size = {100, 100}, .mode = Fit::fill}, {200, 100}},
               {{.size = {100, 100}, .mode = Fit::fill, .isCropped = true}, {200, 100}, true}};
  for (const auto& [to, size, isClipped] : cases) {
    auto& box = game.stage.add<engine::Box>(Vec{200, 100}, rgb(0));
    const engine::Node& result = fit(box, to);
    EXPECT_EQ((Vec{box.width, box.height}), size);
    // Only cropping returns another node than the one passed in, so a caller has to go on with the
    // result.
    EXPECT_EQ(&result != &box, isClipped);
  }
  auto& box = game.stage.add<engine::Box>(Vec{200, 100}, rgb(0));
  fit(box, {.size = {100, 100}, .mode = Fit::fill, .isCropped = true, .alignX = -1});
  EXPECT_FLOAT_EQ(box.boundsInParent().left, -50);
}

TEST(Conveyer, MovesWithoutEnd) {
  Game game;
  std::string heard;
  auto& band = game.stage.add<Conveyer>(
      Conveyer::Style{.onRepeat = [&] { heard += 'R'; }, .onRollover = [&] { heard += '.'; }});
  auto& first = game.stage.add<engine::Group>();
  auto& second = game.stage.add<engine::Group>();
  band.put(first), band.put(second, 60);
  EXPECT_FLOAT_EQ(first.x, 25);
  EXPECT_FLOAT_EQ(second.x, 15);
  const auto at = [&](engine::Node& node) { return std::lround(node.toScreen().x - band.toScreen().x); };
  band.forward();
  game.run(2100);
  // Two rollovers come before each repeat. A round takes about 1000 ms, so 2100 ms make two rounds
  // and a tenth, which brings the first node from 25 to about 35.
  EXPECT_EQ(heard, "..R..R");
  EXPECT_NEAR(at(first), 35, 2);
  band.halt();
  const auto rest = at(first);
  game.run(300);
  EXPECT_EQ(at(first), rest);
  band.reverse();
  game.run(1000);
  EXPECT_EQ(heard, "..R..R.R.");
  // One full round backwards ends where it began.
  EXPECT_NEAR(at(first), rest, 2);
}

}
}
