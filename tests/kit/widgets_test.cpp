/*
 * Tests a countdown, a loading screen, a price button and music by letting simulated time pass.
 * Callbacks append words to a string, so one comparison checks which of them ran, how often and in
 * which order. The string is cleared between the parts of a test, while the countdown or loader is
 * used again and keeps its state.
 */
#include <gtest/gtest.h>

#include "kit/countdown.h"
#include "kit/loading_screen.h"
#include "kit/open_windows.h"
#include "kit/price_button.h"
#include "tests/kit/game.h"

namespace kit {
namespace {

TEST(Countdown, ShowsFullTimeAtOnceAndEndsOnTheLastTick) {
  Game game;
  std::string seen;
  Countdown countdown(game.stage);
  const auto tick = [&](std::int64_t left) { seen += std::to_string(left) + ' '; };
  countdown.start(3, tick, [&] { seen += "done"; });
  EXPECT_EQ(seen, "3 ");
  // The extra 50 ms put the check clearly behind the second tick.
  game.run(2050);
  EXPECT_EQ(seen, "3 2 1 ");
  game.run(3000);
  EXPECT_EQ(seen, "3 2 1 0 done");
  seen.clear();
  // Starting with 0 calls neither function.
  countdown.start(0, tick, [&] { seen += "done"; });
  // A new start replaces the running countdown and shows its full time at once. After stop(),
  // neither tick nor end follows.
  for (const int seconds : {5, 4}) countdown.start(seconds, tick, [&] { seen += "done"; });
  countdown.stop();
  game.run(6000);
  EXPECT_EQ(seen, "5 4 ");
  seen.clear();
  countdown.start(9, tick, [&] { seen += "done"; });
  // The clock moves on by far more than the 9 seconds left, so the next tick jumps to 0 and ends.
  game.clock.start += 3600;
  game.run(2050);
  EXPECT_EQ(seen, "9 0 done") << "the countdown must include the time in which the device slept";
}

TEST(LoadingScreen, RunsItsStepsWhileItCoversTheScreen) {
  Game game;
  std::string seen;
  engine::Owner ear(game.app);
  ear.listen<Loading>([&](const Loading& e) { seen += e.phase == Loading::began ? "began " : "ended "; });
  auto& loader = game.stage.add<LoadingScreen>(game.context);
  const Ref<LoadingScreen> ref = loader;
  loader.show();
  // The empty step is skipped. The end of loading is announced before the final function runs.
  loader.run({[&] { seen += "1 "; }, nullptr, [&] { seen += "3 "; }}, [&] { seen += "done"; });
  game.run(1700);
  EXPECT_EQ(seen, "began 1 3 ");
  game.run(400);
  EXPECT_EQ(seen, "began 1 3 ended done");

  seen.clear();
  // Even without steps, the screen stays for more than 3100 ms.
  loader.run({}, [&] { seen += "done"; });
  game.run(3100);
  EXPECT_EQ(seen, "began ");
  game.run(500);
  EXPECT_EQ(seen, "began ended done");

  seen.clear();
  loader.run({[&] { seen += "1 "; }, [&] { seen += "2 "; }}, [&] { seen += "done"; });
  game.run(900);
  // Hiding in the middle drops the second step and the final function. stop() does the same below.
  loader.hide();
  game.run(3000);
  EXPECT_EQ(seen, "began 1 ");

  seen.clear();
  loader.run({[&] { seen += "1 "; }, [&] { seen += "2 "; }}, [&] { seen += "done"; });
  game.run(600);
  loader.stop();
  game.run(3000);
  EXPECT_EQ(seen, "began 1 ");
  loader.hide(true);
  game.run(700);
  EXPECT_FALSE(ref);
}

TEST(PriceButton, TellsWhatIsMissingInsteadOfActing) {
  Game game;
  std::string seen;
  // The handler opens no window and only notes the request: a price of 5 with 3 badges lacks 2.
  game.windows.add<open::NoMoney>([&](engine::Group&, const open::NoMoney& request) {
    seen += std::to_string(request.missing) + " missing ";
    return nullptr;
  });
  game.player.setSetting("badges", 3);
  auto& button =
      game.stage.add<PriceButton>(game.context, PriceStyle{.words = "Buy"},
                                  store::Price{5, store::Currency::badges}, [&] { seen += "paid "; });
  button.place(game.stage.centre());
  EXPECT_EQ(button.image->name(), "gui/kit/btn-grey");
  game.press("Buy");
  // The button must follow the setting by itself. It turns green without being touched and then
  // pays instead of asking for money.
  game.player.setSetting("badges", 5);  // changed elsewhere while the button is visible
  EXPECT_EQ(button.image->name(), "gui/kit/btn-green");
  game.press("5");
  EXPECT_EQ(seen, "2 missing paid ");
}

TEST(Sounds, PlayOnePieceOfMusicAtATime) {
  Game game;
  // The task shows whether the loop still plays. Other music must end it.
  const engine::Task loop = game.sounds.loopMusic(game.stage, "mission-selection-loop-1");
  EXPECT_TRUE(loop.active());
  game.sounds.playMusic();
  EXPECT_FALSE(loop.active());
}

}
}
