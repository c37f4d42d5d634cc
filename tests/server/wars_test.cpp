/*
 * Plays through the weekly wars: clans are founded, members win battles, the clock passes the end
 * of a war, and prizes, posts and rankings are checked. Work that is due gets done when a request
 * comes in, so tests set `now` first and then send any request to make a war end. In a battle's
 * terms, `is_war` is "1" for a war between clans, "2" for the war for a clan's posts, and "0" for
 * a battle outside the wars. The last test mixes all of these at random for four weeks.
 */
#include <gtest/gtest.h>

#include "api/clans.h"
#include "engine/random.h"
#include "server/accounts.h"
#include "server/clan_scores.h"
#include "server/clans.h"
#include "server/schedule.h"
#include "tests/server/server_test.h"

namespace {

using server::DAY, server::json;
using Wars = ServerTest;
using Awards = ServerTest;

// After a leaders' war, a clan gets its prizes when a member comes. A player who changes the clan before that gets
// exactly one prize. If the clock is set back by seconds after the end of a war, the war doesn't end twice.
TEST_F(Wars, AwardEachMemberOnce) {
  constexpr int CLANS = 4;
  const std::int64_t start = now, end = MONDAY + 2 * DAY;
  std::vector<std::int64_t> leaders;
  for (int i = 0; i < CLANS; ++i) {
    leaders.push_back(enrol("Leader " + text(i)));
    does(leaders.back(), "newClan", {{"flag", "5"}, {"name", "Clan " + text(i)}});
    // A battle takes five minutes, so the clock is set back to let each leader fight at the same
    // time.
    now = start;
    fight(leaders.back(), true, {{"is_war", "2"}});
  }
  const auto awards = [&] { return db.number("SELECT count(*) FROM awards"); };
  now = end + 5;
  EXPECT_FALSE(ask(leaders[1], "checkRewardsNew")["rewards"].empty());
  // The war has ended for four clans, but only the clan whose member came has its award so far.
  EXPECT_EQ(awards(), 1);
  // Leaving the clan must not cost this leader the prize, nor bring a second one from the new
  // clan.
  EXPECT_TRUE(does(leaders[2], "changeClanNew", {{"clan_id", "1"}}));
  for (const std::int64_t time : {end - 5, end + 5}) {
    // With `nextDue` at 0, the next request looks for due work again. The first round is just
    // before the end of the war, the second just after it.
    db.nextDue = 0, now = time;  // a restart of the server
    ask(leaders[0], "getMyData");
  }
  now += 7 * DAY;  // the next leaders' war ends
  ask(leaders[0], "launch");
  // The last leader has sent nothing since the battle. That clan's award is made at the latest
  // when the next war of this kind ends.
  EXPECT_EQ(awards(), CLANS) << "the last clan must get its prizes, too";
  EXPECT_EQ(db.number("SELECT count(DISTINCT player) FROM awards"), CLANS);
}

// Two friends in one clan are alone on the server. In a clan war they don't fight each other, so neither waits.
TEST_F(Wars, LetNobodyWaitForTheirOwnClan) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  does(ann, "newClan", {{"flag", "5"}, {"name", "Foxes"}});
  does(bob, "changeClanNew", {{"clan_id", text(clanOf(ann))}});
  does(ann, "acceptClanMember", {{"member_id", text(bob)}});
  now = MONDAY + 2 * DAY;
  fight(ann, true, {{"is_war", "1"}});
  // Bob's request shows that he is online, so he would be an opponent to wait for if he weren't in
  // Ann's clan.
  ask(bob, "getMyData");
  const auto hasBot = [&](const char* war) {
    return ask(ann, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"is_war", war}})["fake_battle"] == 1;
  };
  EXPECT_TRUE(hasBot("1"));
  EXPECT_FALSE(hasBot("0")) << "Bob may come to another battle";
  enrol("Eve");
  EXPECT_FALSE(hasBot("1")) << "Eve may come";
}

// The date is two months ahead for a while, on the device of a player who plays alone or on the server's machine.
TEST_F(Wars, EndAgainAfterTheDateIsCorrected) {
  const std::int64_t ann = enrol("Ann");
  // The clock goes 60 days ahead, back again, and then two days on. If the wars recorded ahead of
  // time stayed, the highest number would be too large in the second round.
  for (const std::int64_t days : {60, -60, 2}) {
    now += days * DAY;
    ask(ann, "launch");
    EXPECT_EQ(db.number("SELECT max(id) FROM wars"), server::warAt(now).id - 1) << days;
  }
}

// If only three members of a clan win battles in the war for its posts, the best of them gets the prize of
// place 8.
TEST_F(Wars, GiveSmallerPrizesToFewFighters) {
  // Founds a clan with the given number of fighters, lets each win one battle, and returns the
  // first fighter's place, the mark for a lowered place, the last fighter's place, and the type of
  // the first one's prize.
  const auto prizes = [&](int fighters) {
    std::vector<std::int64_t> clan;
    for (int i = 0; i < fighters; ++i) {
      // The number of fighters is part of the name, as in "Player 3a", so that the names differ
      // between the calls on one database.
      clan.push_back(enrol("Player " + text(fighters) + char('a' + i)));
      if (!i) does(clan[0], "newClan", {{"flag", "5"}, {"name", "Clan " + text(fighters)}});
      if (!i) continue;
      does(clan.back(), "changeClanNew", {{"clan_id", text(clanOf(clan[0]))}});
      does(clan[0], "acceptClanMember", {{"member_id", text(clan.back())}});
    }
    for (const std::int64_t one : clan) fight(one, true, {{"is_war", "2"}});
    now += 2 * DAY;
    const json first = ask(clan[0], "checkRewardsNew"), last = ask(clan.back(), "checkRewardsNew");
    // Together with the two days above, this makes a week, so the next call starts at the same
    // point of the schedule.
    now += 5 * DAY;
    return std::array<int, 4>{first["clan_place"], first.value("place_reached", 0), last["clan_place"],
                              first["rewards"][0]["prize_unit_type"]};
  };
  // The places are counted from the bottom: with n fighters, the best gets place 11 - n. One
  // fighter gets 10, three get 8 to 10, and ten fill all the places from 1.
  EXPECT_EQ(prizes(1), (std::array{10, 1, 10, int(api::ServerPrize::medal)}));
  EXPECT_EQ(prizes(3), (std::array{8, 1, 10, int(api::ServerPrize::medal)}));
  EXPECT_EQ(prizes(10), (std::array{1, 0, 10, int(api::ServerPrize::unit)}));
  // By the rule above, the best of two would get place 9. The server inside the game doesn't lower
  // places.
  db.isEmbedded = true;
  EXPECT_EQ(prizes(2)[0], 1)
      << "the best of two players must get the first place on the server inside the game";
}

TEST_F(Wars, BringAnotherTankEachWeek) {
  const std::int64_t ann = enrol("Ann");
  does(ann, "newClan", {{"flag", "5"}, {"name", "Foxes"}});
  std::set<int> tanks;
  for (int week = 0; week < 8; ++week) {
    now = MONDAY + (7 * week + 2) * DAY;
    fight(ann, true, {{"is_war", "1"}});
    now += 2 * DAY;
    tanks.insert(ask(ann, "getCurrentWarInfo")["prize"]["prize_unit_id"].get<int>());
  }
  // Eight different numbers in eight weeks mean that no tank came twice.
  EXPECT_EQ(tanks.size(), 8u);
}

TEST_F(Wars, GiveNoPostToBannedMembers) {
  const std::int64_t ann = enrol("Ann"), eve = enrol("Eve");
  does(eve, "newClan", {{"flag", "5"}, {"name", "Foxes"}});
  does(ann, "changeClanNew", {{"clan_id", text(clanOf(eve))}});
  does(eve, "acceptClanMember", {{"member_id", text(ann)}});
  // Eve wins twice and Ann once, so without the ban Eve would lead. Ann must have the post right
  // after the ban, and still have it when the war has ended and the posts are given anew.
  for (const std::int64_t winner : {eve, ann, eve}) fight(winner, true, {{"is_war", "2"}});
  server::setBanned(db, eve, true);
  EXPECT_EQ(ask(ann, "getMyData")["player_leadership"], 1);
  now += 2 * DAY;
  EXPECT_EQ(ask(ann, "getMyData")["player_leadership"], 1);
}

TEST_F(Wars, RankClansWithoutVictoriesBehindOthers) {
  server::foundBotClans(db);
  const server::War war = server::nextWar(now, [](const server::War& one) { return one.isOfClans(); });
  now = war.end - 3600;
  const int place = server::placeOf(db, war, server::ClanScore{500});
  EXPECT_GT(place, 5);
  // The victory goes to the best clan, which is ahead of 500 points in any case. If the clan were
  // counted twice afterwards, the place would grow by one.
  const server::Victory victory{.player = 1, .clan = server::bestClans(db, war, 1)[0].clan, .war = war.id};
  server::addToClanScores(db, victory);
  server::takeFromClanScores(db, victory, now);
  EXPECT_EQ(server::placeOf(db, war, server::ClanScore{500}), place)
      << "a clan whose victory was taken back must count once";
}

// Eight players fight for four weeks, and about half of the answers with awards get lost.
TEST_F(Awards, ArriveOnceInSpiteOfLostAnswers) {
  std::vector<std::int64_t> people;
  for (int i = 0; i < 8; ++i) people.push_back(enrol("Player " + text(i)));
  for (int i = 0; i < 4; ++i)
    EXPECT_TRUE(does(people[std::size_t(i)], "newClan", {{"flag", "5"}, {"name", "Clan " + text(i)}}));
  for (int i = 4; i < 8; ++i)
    EXPECT_TRUE(does(people[std::size_t(i)], "changeClanNew", {{"clan_id", text(i)}}));

  // The fixed seed makes each run take the same course, so a failure can be repeated.
  engine::Random dice(7);
  std::map<std::int64_t, int> wins, awards, credited;
  std::set<std::int64_t> seen;
  const std::int64_t end = now + 28 * DAY;
  while (now < end) {
    const std::int64_t player = dice.pick(people);
    const bool isWon = dice.percent(60);
    const char* const wars[] = {"0", "1", "2"};
    fight(player, isWon, {{"is_war", wars[dice.whole(0, 2)]}});
    wins[player] += isWon;
    if (dice.percent(50)) does(player, "joinTournament", {{"tournamentID", "1"}});
    const json waiting = ask(player, "checkRewardsNew");
    if (!waiting["rewards"].empty()) {
      const json given = ask(player, "getRewardNew");
      ASSERT_TRUE(given.contains("parcel")) << given;
      const std::int64_t parcel = given["parcel"];
      // When the answer is lost, the player doesn't report the parcel, and the server has to offer
      // the award again later.
      if (dice.percent(50)) {  // otherwise the answer was lost
        auto& stored = players[player].parcels;
        // A parcel that is already on the list is a repeated answer and isn't credited again. The
        // list keeps the ten newest numbers, so the server must not repeat a parcel that has
        // dropped off it.
        if (std::ranges::find(stored, parcel) == stored.end()) {
          stored.push_back(parcel);
          if (stored.size() > 10) stored.erase(stored.begin());
          EXPECT_TRUE(seen.insert(parcel).second) << "the same award was given twice";
          ++credited[player];
        }
      }
    }
    now += dice.whole(0, 3 * 3600);
  }
  for (const std::int64_t player : people) {
    EXPECT_EQ(ask(player, "getMyData")["online_wins"], wins[player]);
    // Collects what is left, this time without losses. The limit of 50 keeps the test from running
    // for ever if an award were never marked as given.
    for (int i = 0; i < 50 && !ask(player, "checkRewardsNew")["rewards"].empty(); ++i) {
      const json given = ask(player, "getRewardNew");
      ASSERT_TRUE(given.contains("parcel")) << given;
      players[player].parcels = {given["parcel"].get<std::int64_t>()};
      EXPECT_TRUE(seen.insert(players[player].parcels.back()).second);
      ++credited[player];
    }
    EXPECT_EQ(credited[player], db.number("SELECT count(*) FROM awards WHERE player = ?", player));
    EXPECT_GT(credited[player], 0);
  }
  EXPECT_EQ(db.number("SELECT count(*) FROM wars"), 4 * 4 + 1)
      << "there must be one war from before the players came, and sixteen since";
  // The last `checkRewardsNew` of each player has also reported the last parcel, so nothing may be
  // left waiting.
  EXPECT_EQ(db.number("SELECT count(*) FROM parcels"), 0);
  // Each clan must have exactly one leader.
  EXPECT_EQ(
      db.number("SELECT count(*) FROM clans WHERE (SELECT count(*) FROM members WHERE clan = clans.id AND "
                "post = 1) <> 1"),
      0);
  // Old battles are deleted, although the count of victories checked above still includes them.
  EXPECT_EQ(db.number("SELECT count(*) FROM battles WHERE made < ?", now - 13 * DAY), 0);
}

}
