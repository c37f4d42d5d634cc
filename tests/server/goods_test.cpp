#include <gtest/gtest.h>

#include "tests/server/server_test.h"

namespace {

using server::DAY, server::json;
using PremiumTime = ServerTest;
using Presents = ServerTest;
using DailyBonus = ServerTest;

TEST_F(PremiumTime, IsGrantedOnceForRepeatedRequests) {
  const std::int64_t ann = enrol("Ann");
  const net::FormFields month{{"days", "30"}};
  const json given = ask(ann, "getPremium", month);
  EXPECT_EQ(ask(ann, "getPremium", month), given);
  players[ann].parcels = {given["parcel"]};
  EXPECT_EQ(ask(ann, "getPremium", month)["premium_end"], now + 60 * DAY);  // never confirmed

  // Two purchases of 30 days. The client repeats both requests, because the answers were lost.
  const std::int64_t bob = enrol("Bob");
  for (int time = 0; time < 2; ++time)
    for (const char* receipt : {"a", "b"}) ask(bob, "getPremium", {{"days", "30"}, {"order", receipt}});
  EXPECT_EQ(db.clientValue(bob, "premium_end"), now + 60 * DAY);
}

// A player sets the date of the device a year ahead for a while. The game runs the server on the same device.
TEST_F(DailyBonus, ComesADayAfterTheDateIsCorrected) {
  constexpr std::int64_t YEAR = 364 * DAY;
  const std::int64_t ann = enrol("Ann");
  now += YEAR;
  const json bonus = ask(ann, "getDailyBonus");
  players[ann].parcels = {bonus["parcel"]};
  now -= YEAR;
  EXPECT_EQ(ask(ann, "getMyData")["daily_bonus_last"], now);
  EXPECT_FALSE(does(ann, "getDailyBonus"));
  now += DAY + 1;
  EXPECT_TRUE(does(ann, "getDailyBonus"));
}

TEST_F(Presents, AreSentOnceForRepeatedRequests) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  net::FormFields present{{"present_data", R"({"gadget_id":1,"unit_id":4,"general_id":28})"},
                          {"target_name", "Bob"}};
  const json sent = ask(ann, "sendPresent", present);
  EXPECT_EQ(sent["result"], 1);
  present["target_name"] = "Eve";
  EXPECT_EQ(ask(ann, "sendPresent", present)["target_name"], "Bob")
      << "after a lost answer, the next one must say who has the present";
  present["target_name"] = "Bob";
  EXPECT_EQ(ask(bob, "checkPresents").size(), 1u);
  players[ann].parcels = {sent["parcel"]};
  ask(ann, "sendPresent", present);
  EXPECT_EQ(ask(bob, "checkPresents").size(), 2u);
}

}
