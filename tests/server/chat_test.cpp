/*
 * Reads the public chat in four language settings and checks that bots write in the reader's
 * language, or in English when the setting is unknown.
 */
#include <gtest/gtest.h>

#include "tests/server/server_test.h"

namespace {

using server::DAY, server::json;
using Chat = ServerTest;

TEST_F(Chat, ShowsMessagesOfBotsInTheReadersLanguage) {
  const std::int64_t ann = enrol("Ann");
  EXPECT_TRUE(ask(ann, "getMessages", {{"clan_id", "0"}}).empty());
  db.botPhrases = server::BotPhrases("assets/texts");
  now += 3 * DAY;
  // Equal transcripts merge in the set: "en", "../ru" and "xx" must give the same text and "ru"
  // another.
  std::set<std::string> said;
  for (const char* language : {"en", "ru", "../ru", "xx"}) {
    const json messages = ask(ann, "getMessages", {{"clan_id", "0"}, {"lang", language}});
    ASSERT_FALSE(messages.empty());
    std::string all;
    for (const json& one : messages) all += one["message"].get<std::string>();
    said.insert(all);
  }
  EXPECT_EQ(said.size(), 2u) << "unknown languages must get English messages";
}

}
