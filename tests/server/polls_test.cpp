/*
 * Takes one poll from its creation to its end, then one phrase from proposed translations to the
 * chosen one, with each player's step sent as a request. The steps share one database and one
 * simulated clock, and their order matters: what a player is told depends on who has answered,
 * closed or received something before.
 */
#include <gtest/gtest.h>

#include "server/polls.h"
#include "server/translations.h"
#include "tests/server/server_test.h"

namespace {

using server::DAY, server::json;
using Polls = ServerTest;

TEST_F(Polls, CollectAnswersAndTranslations) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  EXPECT_EQ(ask(ann, "checkPoll")["result"], 0);
  EXPECT_NE(server::addPoll(db, R"({"question": "Why?", "answers": ["one"]})"), "");
  EXPECT_NE(server::addPoll(db, R"({"question": "", "answers": ["one", "two"]})"), "");
  EXPECT_NE(server::addPoll(db, R"({"question": "Why?", "answers": ["a", "b"], "selectable": 3})"), "");
  EXPECT_NE(
      server::addPoll(db, json{{"question", "Why?"}, {"answers", {"one", std::string(600, 'x')}}}.dump()), "")
      << "the game would leave the answer out";
  ASSERT_EQ(server::addPoll(db, R"({"question": "Which?", "answers": ["a", "b", "c"], "selectable": 2})"),
            "");
  EXPECT_EQ(ask(ann, "getMyData")["new_poll"], 1);
  const std::string poll = ask(ann, "checkPoll")["poll_data"]["id"].dump();
  // The poll has three answers, numbered from 1, and allows two choices. These are, in turn: no
  // choice, 4 and 0 out of range, one answer twice, one choice too many, and text that isn't a
  // list.
  for (const char* bad : {"[]", "[4]", "[0]", "[1,1]", "[1,2,3]", "x"})
    EXPECT_FALSE(does(ann, "pollSendAnswer", {{"poll_id", poll}, {"answer", bad}})) << bad;
  const json medal = ask(ann, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[3,1]"}});
  EXPECT_EQ(medal["result"], 1);
  now += 30 * DAY;
  EXPECT_EQ(ask(ann, "checkPoll")["result"], 1)
      << "the medal must wait until it has arrived, also after the poll's end";
  now -= 30 * DAY;
  // Until Ann reports the parcel as received, sending again returns the same medal and parcel
  // number. Her first choice stands, so [2] adds nothing to the results below.
  EXPECT_EQ(ask(ann, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[2]"}}), medal);
  players[ann].parcels = {medal["parcel"]};
  EXPECT_FALSE(does(ann, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[3]"}}));
  EXPECT_TRUE(does(bob, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[3]"}}));
  EXPECT_EQ(ask(ann, "getMyData")["new_poll"], 0);
  // Ann chose 3 and 1, Bob chose 3: two voters, and two votes for c.
  EXPECT_EQ(server::pollResults(db), "Which? (2)\n  1  a\n  0  b\n  2  c\n");

  EXPECT_EQ(ask(eve, "checkPoll")["result"], 1);
  EXPECT_EQ(ask(eve, "checkPoll")["result"], 0) << "Eve has just closed the poll";
  now += DAY + 1;
  EXPECT_EQ(ask(eve, "getMyData")["new_poll"], 1);
  // The same question with zero days ends the running poll instead of adding another.
  const std::string end = R"({"question": "Which?", "days": 0})";
  EXPECT_EQ(server::addPoll(db, end), "");
  EXPECT_EQ(ask(eve, "checkPoll")["result"], 0);
  EXPECT_NE(server::addPoll(db, end), "") << "no poll runs any more";
  EXPECT_TRUE(does(eve, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[3]"}})) << "Eve has seen the poll";

  server::addPhrases(db, R"({"yes": "Yes"})");
  const net::FormFields lang{{"lang", "fi"}};
  const std::string phrase = ask(ann, "getPhrase", lang)["id"].dump();
  for (const auto& [player, word] : {std::pair(ann, "Ei"), {bob, "Joo"}})
    ask(player, "sendAnswer", {{"lang", "fi"}, {"phrase_id", phrase}, {"answer", word}});
  EXPECT_EQ(ask(ann, "getPhrase", lang)["id"], 0) << "Ann has translated the only text";
  // A round ends when the server has no answer left for the player, so a vote must take its answer
  // off that player's list.
  for (const std::int64_t player : {ann, bob, eve})
    for (json one = ask(player, "getAnswer", lang); one["answer_id"] != 0;
         one = ask(player, "getAnswer", lang))
      ask(player, "voteAnswer",
          {{"answer_id", one["answer_id"].dump()},
           {"phrase_id", phrase},
           {"vote", one["answer"] == "Joo" ? "1" : "2"}});
  EXPECT_EQ(json::parse(server::translationsInto(db, "fi")), json({{"yes", "Joo"}}));
}

}
