// Fuzzing: damages the answers in corpus/ at random and gives them to the game. The game must not crash, and
// must not store parts of an answer that it rejects. To run longer:
//   FUZZ=100000 build/bin/test_net --gtest_filter='DamagedAnswers.*'
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/files.h"
#include "tests/net/player.h"

namespace {

// Applies one to three edits to its own copy of the text. The generator comes by reference, so
// each call continues its sequence and damages the text differently. An edit may leave the text
// empty; the loop then stops, since no valid position remains.
std::string damaged(std::string text, engine::Random& random) {
  static constexpr std::string_view PIECES[] = {
      "null", "-1",   "1e999", "[",    "]",          "{}", "\"", "99999999999999999999",
      ",",    "\xff", "0.5",   "[[[[", "\"\\ud800\""};
  for (auto times = random.whole(1, 3); times > 0 && !text.empty(); --times) {
    // The position is always an existing index, but the length may reach past the end; erase,
    // replace and substr cut it off there. A length of 0 makes erase do nothing and turns replace
    // into an insertion.
    const auto at = std::size_t(random.whole(0, std::int64_t(text.size()) - 1)),
               length = std::size_t(random.whole(0, 12));
    switch (random.whole(0, 3)) {
      case 0:
        text[at] = char(random.whole(0, 255));
        break;
      case 1:
        text.erase(at, length);
        break;
      case 2: {
        const std::string_view piece = PIECES[random.whole(0, std::size(PIECES) - 1)];
        // Swapping a single byte tends to keep the JSON readable: in {"a":1}, putting -1 at index
        // 5 gives {"a":-1}.
        text.replace(at, random.whole(0, 1) ? 1 : length, piece);
        break;
      }
      case 3:
        // Repeats an earlier stretch: in "abcd" with position 3, start 1 and length 2, "bc" is
        // inserted to give "abcbcd".
        text.insert(at, text.substr(std::size_t(random.whole(0, std::int64_t(at))), length));
        break;
    }
  }
  return text;
}

TEST(DamagedAnswers, ChangeNothingWhenTheyAreRejected) {
  const char* wanted = std::getenv("FUZZ");
  const int rounds = wanted ? std::atoi(wanted) : 100;
  using Ask = std::function<void(net::Client&, net::Done)>;
  const std::pair<const char*, Ask> kinds[] = {
      {"refresh", [](net::Client& client, auto done) { client.updateMyData(done); }},
      {"gift",
       [](net::Client& client, auto done) {
         client.deliveries.checkGifts([done](const auto&) { done(Outcome::value); });
       }},
      {"delivery", [](net::Client& client, auto done) { client.deliveries.checkDelivery(done); }},
      {"registration", [](net::Client& client, auto done) { client.account.registerUser(done); }},
      {"backup",
       [](net::Client& client, auto done) {
         client.backup.loadGameBackup("a", "b", [done](net::Backup::Result result, int) {
           done(result == net::Backup::loaded ? Outcome::value : Outcome::failed);
         });
       }},
  };
  for (const auto& [name, ask] : kinds) {
    const std::string sound = *engine::readFile("tests/net/corpus/" + std::string(name) + ".json");
    // The fixed seed repeats the same damage in each run, so a reported kind and round can be
    // reproduced, provided the earlier rounds run too.
    engine::Random random(1);
    std::optional<Player> player;
    int taken = 0;
    for (int round = 0; round < rounds; ++round) {
      // In between, accepted answers pile up in the same player, which is why the state is
      // captured anew in each round.
      if (round % 100 == 0) player.emplace("0000000000000");
      const std::string body = round ? damaged(sound, random) : sound;
      player->answers(body);
      player->answers(body, 200, net::DELIVERY);
      const std::string before = player->everything();
      // If the callback never runs, this stays `failed`, and the player must be unchanged as well.
      Outcome outcome = Outcome::failed;
      ask(player->client, [&](Outcome came) { outcome = came; });
      player->game.run(0);
      if (outcome == Outcome::value)
        ++taken;
      else
        ASSERT_EQ(player->everything(), before) << name << ' ' << round << ": " << body;
      // Round 0 sends the undamaged answer, which must be accepted; otherwise the later rejections
      // would prove nothing.
      ASSERT_TRUE(round || taken) << name << ": " << json(player->game.log);
    }
    // At least one damaged answer must have been rejected, or the comparison above never ran.
    EXPECT_LT(taken, rounds);
  }
}

}
