/*
 * Checks that an open poll window asks the server for nothing while another window is open, and
 * fetches and shows the poll once that one is removed.
 */
#include <gtest/gtest.h>

#include "kit/open_windows.h"
#include "social/poll_window.h"
#include "tests/kit/game.h"

TEST(PollWindow, AsksForThePollOnlyWhenItCanBeShown) {
  kit::Game game;
  social::addPollWindow(game.context);
  game.server.answers["checkPoll"] = {
      {"result", 1},
      {"poll_data", {{"id", 1}, {"question", "Why?"}, {"answers", {{{"name", "a"}}, {{"name", "b"}}}}}}};
  game.run(2000);
  game.windows.open(kit::open::Poll{}, &game.stage);
  auto& news = game.stage.add<engine::Group>();
  // From here the poll has to wait.
  game.windows.windowOpened(news);
  game.run(2000);
  EXPECT_EQ(game.server.count("checkPoll"), 0) << "the server would leave the player alone for a day";
  news.remove();
  game.run(2000);
  EXPECT_TRUE(game.shows("a"));
}
