/*
 * Moves the server's clock far forward, far back and over weeks of downtime, and checks that
 * players neither lose nor keep anything wrongly because of it. The first test does things at a
 * date a year ahead and then corrects the clock. The second compares a snapshot of a clan, its war
 * and its cup before, during and after a wrong date, then lets four weeks pass at once.
 */
#include <gtest/gtest.h>

#include "server/schedule.h"
#include "tests/server/server_test.h"

namespace {

using server::DAY, server::json;
using ServerClock = ServerTest;

TEST_F(ServerClock, ResetsFutureTimesWhenItIsCorrected) {
  // 364 days are exactly 52 weeks, so the weekday, and with it the place in the weekly schedule of
  // wars, stays the same.
  constexpr std::int64_t YEAR = 364 * DAY;
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  const net::FormFields week{{"days", "7"}};
  const json paid = ask(ann, "getPremium", week);
  players[ann].parcels = {paid["parcel"]};
  now += YEAR;
  EXPECT_TRUE(does(ann, "getDailyBonus"));
  fight(ann);
  ask(ann, "getPremium", week);
  ask(ann, "sendInvite", {{"friend_name", "Bob"}});
  EXPECT_EQ(ask(bob, "getNewInvites").size(), 1u);
  turnBack(YEAR);
  EXPECT_EQ(ask(ann, "getMyRating")["wins_daily"], 0);
  EXPECT_EQ(db.number("SELECT count(*) FROM period_wins WHERE start > ?", now), 0)
      << "victories with a date in the future must be removed";
  // The second week was bought a year ahead, yet after the correction it counts from the end of
  // the first: the old end plus 7 days.
  EXPECT_EQ(ask(ann, "getMyData")["premium_end"], paid["premium_end"].get<std::int64_t>() + 7 * DAY);
  now += DAY + 60;
  // The last bonus was taken at a date that is now in the future. It must not block the bonus
  // until that date comes round again.
  EXPECT_TRUE(does(ann, "getDailyBonus"));
  ask(bob, "getNewInvites");
  EXPECT_EQ(ask(ann, "getNewInvites").size(), 1u) << "Ann must see that Bob has accepted";
  now += DAY;  // the first war of the week is over
  ask(ann, "getMyData");
  // The newest recorded war must be the one just before the running war, so no war from the wrong
  // year may remain.
  EXPECT_EQ(db.number("SELECT max(id) FROM wars"), server::warAt(now).id - 1);
}

// The server runs only now and then, on a computer with an empty clock battery. After each start, the clock
// shows a date in 2010 until a time server corrects the clock.
TEST_F(ServerClock, CostsPlayersNothingByDowntimeOrAWrongDate) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const std::int64_t foxes = clanOf(ann);
  const net::FormFields join{{"clan_id", text(foxes)}};
  does(bob, "changeClanNew", join);
  does(ann, "acceptClanMember", {{"member_id", text(bob)}});
  does(ann, "joinTournament", {{"tournamentID", "1"}});
  db.run("UPDATE clans SET level = 4 WHERE id = ?", foxes);
  now = MONDAY + 2 * DAY + 600;
  fight(ann, true, {{"target_id", text(ask(ann, "getMyData")["opponent_id"])}});
  for (int i = 0; i < 3; ++i) fight(ann, true, {{"is_war", "1"}});

  // Collects what a wrong date could damage. Its requests are also what makes the server work at
  // that date, so each call is both the trial and the measurement.
  const auto seen = [&] {
    return json{ask(ann, "getMyData")["tournament_participation"],
                db.number("SELECT sum(wins) FROM war_clans WHERE clan = ?", foxes),
                db.number("SELECT count(*) FROM cup_pairs"),
                ask(ann, "getClanInfo", join)["clan_level_data"]["level"], membersOf(foxes)};
  };
  const std::int64_t right = now;
  const json before = seen();
  for (const int minutes : {1, 5, 200}) {  // the clock shows a date in 2010
    now = MONDAY - 13 * 365 * DAY + minutes * 60;
    EXPECT_EQ(seen(), before);
  }
  now = right + 4 * 3600;
  EXPECT_EQ(seen(), before);
  // The wrong date must not leave a lasting correction behind once the clock is right again.
  EXPECT_EQ(db.clockOffset, 0);

  now = MONDAY + 4 * 7 * DAY + 600;
  EXPECT_TRUE(does(eve, "changeClanNew", join));
  EXPECT_EQ(clanOf(eve), 0) << "Eve must wait until the clan accepts her";
  // The two zeros are entries without a player. Eve has only applied, but she is listed before
  // Bob, who is a member without a post.
  EXPECT_EQ(membersOf(foxes), (std::vector<std::int64_t>{ann, 0, 0, eve, bob}))
      << "players who apply must be listed before members without a post";
  EXPECT_EQ(ask(ann, "getClanInfo", join)["clan_level_data"]["level"], 4);
  const json award = ask(ann, "checkRewardsNew");
  EXPECT_FALSE(award["rewards"].empty()) << "Ann must get the award of the war";
  EXPECT_EQ(award["clan_place"], 1) << "the clan must keep its place from before the downtime";
  EXPECT_EQ(ask(ann, "getTournamentInfo")["won_stages"].size(), 1u)
      << "the stage of the cup that Ann won must count";
  // The level falls from 4 to 3 and then to 2, one step in each round.
  for (const int level : {3, 2}) {
    live(3, bob);
    EXPECT_EQ(ask(ann, "getClanInfo", join)["clan_level_data"]["level"], level)
        << "the clan must lose levels again when the server is on";
  }
}

}
