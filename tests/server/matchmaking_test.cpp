/*
 * Sends requests straight to server::dispatch, without a network and with a clock that the tests
 * move by hand, and checks how searches become battles and battles become results. The usual path
 * is findOpponent, then getBattleData, with which a player joins the battle, then a report such as
 * iWin or botFail, and at last getMyData or getMyRating to see the effect. Requests build on what
 * earlier ones left in the fixture's database, so their order and the steps of the clock between
 * them are part of each test. Tests in which two live players meet first clear isEmbedded, which
 * the fixture sets.
 */
#include <gtest/gtest.h>

#include "core/units.h"
#include "server/accounts.h"
#include "server/actions.h"
#include "server/clan_scores.h"
#include "server/clans.h"
#include "server/profiles.h"

namespace {

using server::json;

struct Matchmaking : testing::Test {
  std::int64_t now = 1'700'000'000;
  // The server reads the time through this lambda, so adding to now is all it takes to let time
  // pass. The member now has to be declared before the database, and both before the players, who
  // are registered while the fixture is being built.
  server::ServerDatabase db{"", [this] { return now; }, "data/main.db"};
  const std::int64_t ann = enrol(), bob = enrol();

  Matchmaking() { db.isEmbedded = true; }
  // Confirms a delivery: the next request carries the parcel's id in a JSON list, for example [7]
  // for parcel 7. Until the server gets such a confirmation, it repeats the same answer. Other
  // fields that the request needs can be passed along.
  static net::FormFields arrived(const json& parcel, net::FormFields fields = {}) {
    fields[std::string(net::PARCELS)] = '[' + parcel["parcel"].dump() + ']';
    return fields;
  }
  // insert keeps a field that is there already, so the single unit below is just the default for
  // tests that don't care about the army. Its five numbers begin with the group and the unit, as
  // in api::ArmyEntry.
  json search(std::int64_t player, net::FormFields fields = {}) {
    fields.insert({"army", "{1,5,1,1,1}"});
    return ask(player, "findOpponent", std::move(fields));
  }
  // A challenge is a search that names its opponent. It goes through the same action and gets the
  // same default army.
  json challenge(std::int64_t player, std::int64_t other, net::FormFields fields = {}) {
    fields.insert({"target_id", std::to_string(other)});
    return search(player, std::move(fields));
  }
  // The request is sent as player 0, because the new player has no id before the answer.
  std::int64_t enrol() { return server::dispatch(db, {"registerUser", 0, {}})["id"]; }
  // Pairs two players. Returns the form fields with which each of them reports a victory.
  net::FormFields pair(std::int64_t host, std::int64_t guest) {
    // The host must search first, because the guest is then matched with that open search. This
    // needs isEmbedded to be false.
    const json found = search(host);
    EXPECT_EQ(search(guest)["request_id"], found["request_id"]);
    return {{"battle_id", found["request_id"].dump()}, {"kills", "[1,2,3]"}};
  }
  // Pairs two players, and lets them fight for a minute.
  net::FormFields fight(std::int64_t host, std::int64_t guest) {
    // Both players have to request the battle, because a victory doesn't count before the opponent
    // has joined. The minute then takes the battle past its first seconds, in which a victory
    // doesn't count either.
    const net::FormFields battle = pair(host, guest);
    for (const std::int64_t one : {host, guest}) EXPECT_EQ(ask(one, "getBattleData", battle)["status"], 1);
    now += 60;
    return battle;
  }
  // Victories, defeats, victories in a row, defeats in a row.
  std::array<int, 4> resultsOf(std::int64_t player) {
    const json data = ask(player, "getMyData");
    return {data["online_wins"], data["online_loses"], data["online_wins_in_row"],
            data["online_loses_in_row"]};
  }

  // The name travels with each request, so any player other than Ann is called Bob, including
  // those whom a test enrols later. Fields from the caller win over these defaults.
  json ask(std::int64_t player, const char* action, net::FormFields fields = {}) {
    fields.insert({{"username", player == ann ? "Ann" : "Bob"}, {"game_party", "1"}, {"avatar", "4"}});
    return server::dispatch(db, {action, player, fields});
  }
};

// Checks the bot's army unit by unit against the player's: the same kind, the country of the bot's
// party, and nearly the same price. The battle must also stay the same when it is requested again,
// or a client that lost the answer would fight a different enemy.
TEST_F(Matchmaking, GivesBotsAnArmyOfEqualStrength) {
  const api::Army own{{1, 5, true, 2, 3}, {1, 5, true, 4, 4}, {2, 31, false, 9, 9}, {3, 14, false, 1, 1}};
  const json search = ask(ann, "findOpponent", {{"army", api::writeArmy(own)}, {"general", "{\"level\":4}"}});
  ASSERT_EQ(search["fake_battle"], 1);
  const net::FormFields battle{{"battle_id", search["request_id"].dump()}};
  EXPECT_TRUE(ask(bob, "getBattleData", battle).contains("refused")) << "Bob isn't in this battle";
  const json record = ask(ann, "getBattleData", battle);
  EXPECT_EQ(record, ask(ann, "getBattleData", battle)) << "a repeated request must get the same battle";
  EXPECT_EQ(api::readArmy(record["army1"].get<std::string>()), own);

  const auto enemy = api::readArmy(record["army2"].get<std::string>());
  ASSERT_TRUE(enemy && enemy->size() == own.size());
  for (std::size_t i = 0; i < own.size(); ++i) {
    // The column is joined into the query because SQL can't bind a column name as a parameter. The
    // unit's id is bound.
    const auto read = [&](const char* column, int unit) {
      return db.dictionary.number("SELECT " + std::string(column) + " FROM units WHERE id = ?", unit);
    };
    // The integer division drops the last digit of the type, so types 20 and 29 count as the same
    // kind, but 30 doesn't.
    EXPECT_EQ(read("type", (*enemy)[i].unit) / 10, read("type", own[i].unit) / 10);
    EXPECT_EQ(read("country", (*enemy)[i].unit), record["player_data2"]["party"]);
    EXPECT_LE(std::abs(read("build_price", (*enemy)[i].unit) - read("build_price", own[i].unit)), 6);
  }
  // An army of one truck must still get an enemy, although a truck by itself gives little to
  // match.
  const json trucks = ask(ann, "findOpponent", {{"army", "{1,17,0,1,1}"}});
  EXPECT_NE(ask(ann, "getBattleData", {{"battle_id", trucks["request_id"].dump()}})["army2"], "");
  // Malformed armies must be refused at the search, before a battle exists: too few numbers, text
  // after the last unit, group 9, or JSON in place of the list.
  for (const char* broken : {"", "{1,2}", "{1,5,0,1,1}{", "{9,5,0,1,1}", "[{\"unitGroup\":1}]"})
    EXPECT_TRUE(ask(ann, "findOpponent", {{"army", broken}}).contains("refused")) << broken;
}

// A gadget is used up in the battle. So it must not make the enemy stronger, too.
TEST_F(Matchmaking, GivesBotsNoPointsForThePlayersGadgets) {
  // The general comes with 18, 12 and 10 points in three skills. A bot that copied them would
  // break the limit of 2, which is what the player has without the gadget.
  const char* general =
      R"({"skills":[0,0,0,0,0,0,18,12,2,0,10],"gadgets":[9,0,0],"level":1})";  // his own: 2, 2, 2
  const json battle = search(ann, {{"general", general}});
  const json record = ask(ann, "getBattleData", {{"battle_id", battle["request_id"].dump()}});
  const json enemy = json::parse(record["general2"].get<std::string>());
  for (const int points : enemy["skills"]) EXPECT_LE(points, 2);
}

TEST_F(Matchmaking, GivesBotsTanksAgainstAGroupThatBeginsWithATruck) {
  constexpr int TRUCK = 17, KV_5 = 124;
  // Only the first of the five units is a truck; the other four are heavy tanks. A bot's army that
  // was chosen by the first unit alone would miss them, so at least three enemies are required.
  api::Army own(5, {1, KV_5, true, 1, 1});
  own.front().unit = TRUCK;
  const json battle = search(ann, {{"army", api::writeArmy(own)}});
  const json record = ask(ann, "getBattleData", {{"battle_id", battle["request_id"].dump()}});
  EXPECT_GE(api::readArmy(record["army2"].get<std::string>())->size(), 3u);
}

// Six units with many planes or ambulances must not meet only six enemies. Fifty men leave ten transport planes.
// Three ambulances must not meet only two. But three heavy tanks with a plane meet about as many, and fifteen light
// tanks with a plane meet as many tanks, not the slow free squads.
TEST_F(Matchmaking, GivesBotsAnArmyAgainstPlanesAndAmbulances) {
  constexpr int HS_129 = 135, AMBULANCE = 144, PERSHING = 94, LOCUST = 101;
  // Returns the army that the bot gets against the given one. The units are copied out of the
  // answer, so they outlive the battle record.
  const auto enemies = [&](const api::Army& own) {
    const json battle = search(ann, {{"army", api::writeArmy(own)}});
    const json record = ask(ann, "getBattleData", {{"battle_id", battle["request_id"].dump()}});
    return *api::readArmy(record["army2"].get<std::string>());
  };
  for (const auto& [many, six] : {std::pair{core::unit::LI_2, core::unit::RIFLEMAN},
                                  {HS_129, core::unit::RIFLEMAN},
                                  {AMBULANCE, core::unit::RIFLEMAN},
                                  {AMBULANCE, PERSHING}}) {
    // Ten units of one kind in group 2 join six in group 1. The limit of nine is well above six,
    // so it fails if the ten are left out of the count.
    api::Army own(10, {2, many, true, 1, 1});
    own.insert(own.end(), 6, {1, six, true, 1, 1});
    EXPECT_GE(enemies(own).size(), 9u) << many << ' ' << six;
  }
  EXPECT_GE(enemies({{1, AMBULANCE}, {2, AMBULANCE}, {3, AMBULANCE}}).size(), 9u);
  EXPECT_LE(enemies({{1, PERSHING}, {1, PERSHING}, {1, PERSHING}, {2, HS_129}}).size(), 4u);
  // Fifteen tanks in group 1 and one plane in group 2. The plane must not draw enemies of another
  // group, so the whole enemy army has to be in group 1.
  api::Army tanks(15, {1, LOCUST, true, 1, 1});
  tanks.push_back({2, HS_129, true, 1, 1});
  for (const api::ArmyEntry& enemy : enemies(tanks)) EXPECT_EQ(enemy.group, 1);
}

// Below a certain level of the headquarters, the bot's army is as strong as the player's. From that level on,
// the bot's army is weaker if the player's army is strong, and stronger if the player's army is weak.
TEST_F(Matchmaking, MakesBattlesEasierForGoodArmies) {
  // Adds up the enemies of 20 battles, so that one unusually large or small army doesn't decide
  // the comparison. The player's army is always 30 units of one kind, which leaves the level of
  // the headquarters as the only difference. It is sent with both the search and the request for
  // the battle.
  const auto enemies = [&](int unit, const char* headquarters) {
    const std::string army = api::writeArmy(api::Army(30, {1, unit, true, 1, 1}));
    std::size_t count = 0;
    for (int i = 0; i < 20; ++i) {
      const json battle = search(ann, {{"army", army}, {"max_hq", headquarters}});
      const json record =
          ask(ann, "getBattleData", {{"battle_id", battle["request_id"].dump()}, {"max_hq", headquarters}});
      count += api::readArmy(record["army2"].get<std::string>())->size();
    }
    return count;
  };
  constexpr int RIFLEMAN = 31, KV_5 = 124;
  EXPECT_GT(enemies(RIFLEMAN, "10"), enemies(RIFLEMAN, "1"));
  EXPECT_LT(enemies(KV_5, "10"), enemies(KV_5, "1"));
}

// The size of each enemy army is noted before that battle's result is reported. So enemies[2]
// follows two defeats, and enemies[4] follows two defeats and two victories. The fifth report no
// longer affects a measured army.
TEST_F(Matchmaking, MakesBattlesEasierForBeginnersWhoLose) {
  const std::string army = api::writeArmy(api::Army(30, {1, 31, true, 1, 1}));
  std::vector<std::size_t> enemies;
  for (const char* result : {"botFail", "botFail", "iWin", "iWin", "iWin"}) {
    const net::FormFields battle{{"battle_id", search(ann, {{"army", army}})["request_id"].dump()}};
    enemies.push_back(api::readArmy(ask(ann, "getBattleData", battle)["army2"].get<std::string>())->size());
    now += 100;
    ask(ann, result, battle);
  }
  EXPECT_LT(enemies[2], enemies[0]);  // after two defeats
  EXPECT_GT(enemies[4], enemies[2]);
}

// Forty battles must bring more than five different bots. Each name is looked up with findPlayer,
// and the rank and clan are then read from the profile found, so a bot with the name of one
// profile and the stars of another is noticed. Ann joins clan 1 because bots from her own clan
// must not be her enemies.
TEST_F(Matchmaking, GivesBotsTheNameAndRankOfTheirProfile) {
  ask(ann, "changeClanNew", {{"clan_id", "1"}});
  std::set<std::int64_t> met;
  for (int i = 0; i < 40; ++i) {
    const json battle = ask(ann, "getBattleData", {{"battle_id", search(ann)["request_id"].dump()}});
    const json enemy = battle["player_data2"];
    const std::int64_t one =
        ask(ann, "findPlayer", {{"target_name", enemy["name"].get<std::string>()}})["result"];
    EXPECT_EQ(enemy["stars"], server::profileOf(db, one)->stars);
    EXPECT_NE(server::membershipOf(db, one).clan, 1);
    met.insert(one);
  }
  EXPECT_GT(met.size(), 5u);
}

// Whoever searches first becomes the server and player 1; the second joins that search. Both must
// get the same battle and the same key, while a third player is refused.
TEST_F(Matchmaking, PairsTwoSearchingPlayers) {
  db.isEmbedded = false;
  const json host = search(ann), guest = search(bob);
  EXPECT_EQ(host["is_server"], 1);
  EXPECT_EQ(guest["is_server"], 0);
  EXPECT_EQ(guest["request_id"], host["request_id"]);
  EXPECT_EQ(guest["fake_battle"], 0);
  EXPECT_EQ(guest["key"], host["key"]);
  EXPECT_GT(host["key"].get<std::string>().size(), 20u) << "the key must be too long to guess";
  const net::FormFields battle{{"battle_id", host["request_id"].dump()}};
  const json record = ask(ann, "getBattleData", battle);
  EXPECT_EQ(record, ask(bob, "getBattleData", battle));
  EXPECT_EQ(record["player_id1"], ann);
  EXPECT_EQ(record["player_data2"]["name"], "Bob");
  EXPECT_TRUE(ask(enrol(), "getBattleData", battle).contains("refused"));
}

// Tests two conditions one at a time. In the first battle enough time passes, but Bob hasn't
// joined. In the second both have joined, but no time passes.
TEST_F(Matchmaking, IgnoresVictoriesInBattlesThatHaveHardlyBegun) {
  db.isEmbedded = false;
  const net::FormFields unmet = pair(ann, bob);
  ask(ann, "getBattleData", unmet);
  now += 60;
  ask(ann, "iWin", unmet);
  EXPECT_EQ(resultsOf(ann)[0], 0) << "a victory must not count before the opponent has joined";

  const net::FormFields begun = pair(ann, bob);
  for (const std::int64_t one : {ann, bob}) ask(one, "getBattleData", begun);
  ask(ann, "iWin", begun);
  EXPECT_EQ(resultsOf(ann)[0], 0) << "a victory must not count in the first seconds";
}

// Ann's report settles the battle for both sides: Bob gets his defeat without sending anything,
// and her repeated report adds nothing.
TEST_F(Matchmaking, CountsAVictoryOnceAndTheOpponentsDefeat) {
  db.isEmbedded = false;
  const net::FormFields battle = fight(ann, bob);
  for (int twice = 0; twice < 2; ++twice) ask(ann, "iWin", battle);
  api::GetBattleData::Answer over;  // after a lost connection, the client asks whether the battle is over
  EXPECT_EQ(api::read(ask(bob, "getBattleData", battle), over), "");
  EXPECT_EQ(over.status, over.over);
  EXPECT_EQ(resultsOf(ann), (std::array{1, 0, 1, 0}));
  EXPECT_EQ(resultsOf(bob), (std::array{0, 1, 0, 1}));
}

// A report can wait on a device that is offline.
TEST_F(Matchmaking, CountsAVictoryThatIsReportedDaysLater) {
  const json battle = search(ann);
  // Neither the six days nor the five battles that begin in the meantime may push Ann's battle out
  // before her report arrives.
  now += 6 * server::DAY;
  for (int others = 0; others < 5; ++others) search(bob);
  ask(ann, "iWin", {{"battle_id", battle["request_id"].dump()}});
  EXPECT_EQ(resultsOf(ann)[0], 1);
}

// Ann's report counts at first and changes Bob's place in the rating. Bob's contrary report must
// then take all of it back, including the victories in a row and the daily list. Further reports
// from either side must not bring anything back, which is why the loop goes through bob, ann, bob.
TEST_F(Matchmaking, CountsADisputedBattleForNeitherPlayer) {
  db.isEmbedded = false;
  const net::FormFields battle = fight(ann, bob);
  const json place = ask(bob, "getMyRating");
  ask(ann, "iWin", battle);
  EXPECT_EQ(ask(ann, "getMyRating")["wins_daily"], 1);
  EXPECT_NE(ask(bob, "getMyRating"), place);
  for (const std::int64_t one : {bob, ann, bob}) {
    ask(one, "iWin", battle);
    EXPECT_EQ(resultsOf(ann), (std::array{0, 0, 0, 0}));
    EXPECT_EQ(resultsOf(bob), (std::array{0, 0, 0, 0}));
    EXPECT_EQ(ask(ann, "getMyRating")["wins_daily"], 0);
    EXPECT_EQ(ask(bob, "getMyRating"), place);
  }
}

// Each case sets up the open searches, and then Bob searches. If he is paired with Ann, he is the
// guest and is_server is 0; otherwise he opens a search of his own. The first case makes sure that
// he isn't paired with himself.
TEST_F(Matchmaking, PairsAPlayerOnlyWithAnOpenSearch) {
  db.isEmbedded = false;
  const struct {
    const char* what;
    std::function<void()> meanwhile;
    bool isFound;
  } cases[] = {{"Bob searches twice", [&] { search(bob); }, false},
               {"Ann's search has timed out", [&] { search(ann), now += 21; }, false},
               {"Ann has cancelled her search", [&] { search(ann), ask(ann, "cancelSearch"); }, false},
               {"Ann has started her search again", [&] { search(ann), search(ann); }, true},
               {"Ann has found another opponent", [&] { search(ann), search(enrol()); }, false}};
  for (const auto& c : cases) {
    // A search is closed after 21 seconds, so this step clears away those left by the case before.
    now += 100;
    c.meanwhile();
    EXPECT_EQ(search(bob)["is_server"], int(!c.isFound)) << c.what;
  }
}

// Bob's plain search is unequal to either of Ann's. With few players online he is paired with her
// all the same; with eleven more he opens his own search. The quiet round has to come first,
// because players who have launched the game stay online for the second.
TEST_F(Matchmaking, PairsUnequalSearchesOnlyWhileFewPlayersAreOnline) {
  db.isEmbedded = false;
  ask(ann, "changeClanNew", {{"clan_id", "1"}});
  const std::pair<const char*, net::FormFields> searches[] = {
      {"Ann fights for a post in her clan", {{"is_war", "2"}}},
      {"Ann is three times as strong", {{"army", "{1,5,1,1,1},{1,5,1,2,2},{1,5,1,3,3}"}}}};
  for (const bool areManyOnline : {false, true}) {
    for (int i = 0; areManyOnline && i < 11; ++i) ask(enrol(), "launch");
    for (const auto& [what, fields] : searches) {
      now += 100;
      search(ann, fields);
      EXPECT_EQ(search(bob)["is_server"], int(areManyOnline)) << what;
    }
  }
}

TEST_F(Matchmaking, ReplacesAnOpponentWhoDoesNotComeByABot) {
  db.isEmbedded = false;
  // The field try counts the client's repeated searches. A plain search gets a bot at try 2 if
  // nobody comes, whereas a challenger waits much longer for a player who is online.
  const json alone = search(bob, {{"try", "2"}});
  EXPECT_EQ(alone["fake_battle"], 1);
  EXPECT_EQ(ask(bob, "getBattleData", {{"battle_id", alone["request_id"].dump()}})["player_id2"],
            server::BOT_PLAYER);
}

// The relay is down, and each client fights on alone.
TEST_F(Matchmaking, BelievesTheFirstReportWhenTheRelayIsDown) {
  db.isEmbedded = false;
  const net::FormFields battle = fight(ann, bob);
  ask(ann, "iCheated", battle);
  EXPECT_EQ(ask(bob, "getBattleData", battle)["status"], 2);
  EXPECT_EQ(ask(bob, "getBattleData", battle)["is_spared"], 1);
  ask(bob, "botFail", battle);
  EXPECT_EQ(ask(bob, "getBattleData", battle)["is_spared"], 0);
  EXPECT_EQ(ask(ann, "getMyData")["online_wins"], 1);
  EXPECT_EQ(ask(bob, "getMyData")["online_loses"], 1);
}

// In each battle, both Ann and her opponent report a victory. The first three battles count for neither player.
// All later ones count as defeats of Ann. It makes no difference who reports first.
TEST_F(Matchmaking, GivesDefeatsToPlayersWhoAlwaysDispute) {
  db.isEmbedded = false;
  int fair = 0;
  for (int i = 0; i < 10; ++i) {
    const std::int64_t other = enrol();
    now += 100;
    const net::FormFields battle = fight(ann, other);
    const bool isFirst = i % 2;
    for (const std::int64_t one : {isFirst ? ann : other, isFirst ? other : ann, ann, other})
      ask(one, "iWin", battle);
    fair += ask(other, "getMyData")["online_wins"] == 1;
  }
  EXPECT_EQ(fair, 7);
  EXPECT_EQ(ask(ann, "getMyData")["online_wins"], 0);
  EXPECT_EQ(ask(ann, "getMyData")["online_loses"], 7);
}

// Ann's own search leaves her army and name behind, and Bob's challenge uses them while she is
// away. His victory must not count as her defeat, because she didn't fight.
TEST_F(Matchmaking, LetsABotLeadTheArmyOfAnAbsentPlayer) {
  search(ann, {{"army", "{3,14,0,5,5}"}});
  const json duel = challenge(bob, ann);
  const json record = ask(bob, "getBattleData", {{"battle_id", duel["request_id"].dump()}});
  EXPECT_EQ(record["army2"], "{3,14,0,5,5}");
  EXPECT_EQ(record["player_id2"], ann);
  EXPECT_EQ(record["player_data2"]["name"], "Ann (bot)");
  EXPECT_EQ(record["game_type"], 1);
  ask(bob, "iWin", {{"battle_id", duel["request_id"].dump()}});
  EXPECT_EQ(ask(ann, "getMyData")["online_loses"], 0);
}

// Bob challenges first and is the host, so Ann is player 2 for both of them. Once he has won, the
// duel moves from the active list to her history.
TEST_F(Matchmaking, PairsPlayersWhoChallengeEachOther) {
  db.isEmbedded = false;
  const json his = challenge(bob, ann), hers = challenge(ann, bob);
  EXPECT_EQ(his["fake_battle"], 0);
  EXPECT_EQ(hers["request_id"], his["request_id"]);
  EXPECT_EQ(hers["is_server"], 0);
  const net::FormFields battle{{"battle_id", his["request_id"].dump()}};
  for (const std::int64_t one : {bob, ann}) EXPECT_EQ(ask(one, "getBattleData", battle)["player_id2"], ann);
  now += 100;
  ask(bob, "iWin", battle);
  EXPECT_EQ(ask(ann, "getMyData")["online_loses"], 1);
  const json duels = ask(ann, "getDuels");
  EXPECT_EQ(duels["history"].size(), 1u);
  EXPECT_TRUE(duels["active"].empty());
}

// The field meets_friend lets a search without a target be answered with a challenge. Ann sends it
// and gets Bob, while the new player must not get him.
TEST_F(Matchmaking, PairsAChallengerOnlyWithTheChallengedPlayer) {
  db.isEmbedded = false;
  const json his = challenge(bob, ann);
  EXPECT_NE(search(enrol())["request_id"], his["request_id"])
      << "a player who searches for any opponent must not get Bob, who waits for Ann";
  EXPECT_EQ(search(ann, {{"meets_friend", "1"}})["request_id"], his["request_id"])
      << "Ann searches for any opponent, and must get Bob, who waits for her";
  EXPECT_EQ(ask(ann, "getBattleData", {{"battle_id", his["request_id"].dump()}})["target_id"], ann);
}

// Ann's repeated challenge must replace the battle that Bob has joined, or he would go back to one
// in which she no longer waits. He comes after 30 seconds, when a plain search would have been
// closed already.
TEST_F(Matchmaking, PairsChallengersAgainAfterARestart) {
  db.isEmbedded = false;
  challenge(ann, bob);
  challenge(bob, ann);
  const json back = challenge(ann, bob);  // Ann restarted her game after Bob had joined her search
  now += 30;
  EXPECT_EQ(challenge(bob, ann, {{"try", "2"}})["request_id"], back["request_id"]);
}

// The battle with a third player shows that Ann is online. Bob's eight further attempts take 280
// seconds, and all of them must keep waiting. After an hour without a sign of Ann, even a first
// attempt gets a bot.
TEST_F(Matchmaking, LetsAChallengerWaitWhileTheOtherPlayerIsOnline) {
  db.isEmbedded = false;
  fight(ann, enrol());
  EXPECT_EQ(challenge(bob, ann)["fake_battle"], 0)
      << "Bob must wait for Ann, because she may come after her battle";
  for (const char* attempt : {"1", "2", "3", "4", "5", "6", "7", "8"}) {  // attempt 9 would find a bot
    now += 35;
    EXPECT_EQ(challenge(bob, ann, {{"try", attempt}})["fake_battle"], 0)
        << "Bob must wait while Ann may still place her army; attempt " << attempt;
  }
  now += 3600;  // Ann has been offline for an hour
  EXPECT_EQ(challenge(bob, ann)["fake_battle"], 1);
}

TEST_F(Matchmaking, ListsAChallengeUntilItIsCancelled) {
  db.isEmbedded = false;
  challenge(bob, ann);
  // The list is seen from Ann's side, so target_id names the other player, Bob, although his
  // challenge had Ann as its target.
  const json waiting = ask(ann, "getDuels")["active"];
  ASSERT_EQ(waiting.size(), 1u) << "Ann must see that Bob waits for her";
  EXPECT_EQ(waiting[0]["target_id"], bob);
  EXPECT_EQ(waiting[0]["is_waiting"], 1);
  now += 36;
  EXPECT_EQ(ask(ann, "getDuels")["active"].size(), 1u) << "Bob still searches, but his connection is slow";
  ask(bob, "cancelSearch");
  EXPECT_TRUE(ask(ann, "getDuels")["active"].empty())
      << "Bob's challenge must disappear when he cancels his search";
}

// Ann waits while Bob was online a minute ago, and gets a bot at once when he has been silent for
// much longer. After another hour, in which she sent nothing either, she waits again, and Bob's
// search then finds hers.
TEST_F(Matchmaking, WaitsForNobodyIfNobodyElseIsOnline) {
  db.isEmbedded = false;
  fight(ann, bob);
  ask(ann, "botFail", {{"battle_id", "1"}});
  EXPECT_EQ(search(ann)["fake_battle"], 0) << "Bob may come";
  now += 1000;
  EXPECT_EQ(search(ann)["fake_battle"], 1);
  now += 3600;
  EXPECT_EQ(search(ann)["fake_battle"], 0) << "Bob's game may still be starting";
  EXPECT_EQ(search(bob)["is_server"], 0);
}

// Bob challenges Ann again and again, but never comes to the battle.
TEST_F(Matchmaking, FindsOtherOpponentsInSpiteOfRepeatedChallenges) {
  db.isEmbedded = false;
  bool isFake = false;
  for (int attempt = 1; attempt <= 3; ++attempt, now += 30) {
    challenge(bob, ann);
    const json found = search(ann, {{"meets_friend", "1"}, {"try", std::to_string(attempt)}});
    isFake = found["fake_battle"] == 1;
    if (!isFake) ask(ann, "getBattleData", {{"battle_id", found["request_id"].dump()}});
  }
  EXPECT_TRUE(isFake) << "the third search must find a bot in spite of Bob's challenges";
  challenge(bob, ann);
  const json old = search(ann);
  EXPECT_EQ(old["is_server"], 1)
      << "an older client must not get a challenge, because it doesn't know that challenges never end in a draw";
}

// A duel brings the clan no points, so a disputed duel mustn't take any away.
TEST_F(Matchmaking, TakesNoPointsFromAClanForADisputedDuel) {
  db.isEmbedded = false;
  ask(bob, "changeClanNew", {{"clan_id", "1"}});
  // Bob reports a victory over a bot for his clan first, because a wrong deduction could go
  // unnoticed in a clan that had no points to lose.
  const json alone = search(bob, {{"try", "2"}});
  now += 100;
  ask(bob, "iWin", {{"battle_id", alone["request_id"].dump()}});
  challenge(bob, ann);
  const json hers = challenge(ann, bob);
  const net::FormFields battle{{"battle_id", hers["request_id"].dump()}};
  for (const std::int64_t one : {bob, ann}) ask(one, "getBattleData", battle);
  now += 100;
  // Reads the clan's total straight from the database. It is taken before either report of the
  // duel, so whatever one report adds, the other must take away again.
  const auto points = [&] { return server::scoreOf(db, server::ClanPeriod::total, 1).points; };
  const std::int64_t before = points();
  for (const std::int64_t one : {bob, ann}) ask(one, "iWin", battle);
  EXPECT_EQ(points(), before);
  EXPECT_TRUE(ask(ann, "getDuels")["history"].empty())
      << "a disputed duel must not be listed, because it has no winner";
}

// On average, one battle in eight is at sea, and one in eight is a tank hunt. But a player's first ten
// battles are neither.
TEST_F(Matchmaking, IncludesSomeSeaBattlesAndTankHunts) {
  std::map<std::string, int> maps;
  int hunts = 0;
  std::string lastMap;
  net::FormFields lastHunt;
  for (int i = 0; i < 200; ++i) {
    const net::FormFields battle{{"battle_id", search(ann)["request_id"].dump()}};
    // Reports the last tank hunt again while the next battle is open. That report carries the old
    // battle's id, so the new battle must still have status 1.
    if (hunts) ask(ann, "zevoFail", lastHunt);
    const json record = ask(ann, "getBattleData", battle);
    EXPECT_EQ(record["status"], 1) << "a repeated report must not end the next battle";
    EXPECT_TRUE(i >= 10 || (record["game_type"] == 1 && record["map_file"] != "multiplayer_7_1"));
    EXPECT_NE(record["map_file"], lastMap);
    ++maps[lastMap = record["map_file"]];
    const bool isHunt = record["game_type"] == 2;
    if (isHunt) ++hunts, lastHunt = battle;
    ask(ann, isHunt ? "zevoFail" : "botFail", battle);
  }
  // About 24 of the 190 battles after the tenth should be tank hunts, and as many at sea.
  // Requiring more than five of each leaves a wide margin for chance. The 200 defeats show that
  // hunts count like other battles, and that the repeated reports weren't counted again.
  EXPECT_EQ(maps.size(), 5u);
  EXPECT_GT(hunts, 5);
  EXPECT_GT(maps["multiplayer_7_1"], 5);
  EXPECT_EQ(ask(ann, "getMyData")["online_loses"], 200);
}

TEST_F(Matchmaking, GivesTheDailyBonusForEnoughVictories) {
  const auto top = [&](const char* field) { return ask(ann, "getMyData")[field].get<int>(); };
  EXPECT_EQ(ask(ann, "getTopBonus")["result"], 0);
  // Both numbers are read anew in each round, because Ann's own victories can change the list from
  // which the limit comes. Against a bot, a victory counts even if no time has passed.
  while (top("top_wins") < top("top_200_wins"))
    ask(ann, "iWin", {{"battle_id", search(ann)["request_id"].dump()}});
  EXPECT_LE(top("top_200_wins"), top("top_1_wins"));
  const json bonus = ask(ann, "getTopBonus");
  EXPECT_EQ(bonus["result"], 1);
  EXPECT_EQ(ask(ann, "getTopBonus"), bonus)
      << "a repeated request must get the same bonus until it has arrived";
  EXPECT_EQ(ask(ann, "getTopBonus", arrived(bonus))["result"], 0);
  now += 86'400;
  // A new day clears the victories of the day but not those in a row, which last until they are
  // reset by request.
  EXPECT_EQ(top("today_wins"), 0);
  EXPECT_GT(top("online_wins_in_row"), 0);
  ask(ann, "resetWinsInRow");
  EXPECT_EQ(top("online_wins_in_row"), 0);
}

TEST_F(Matchmaking, CountsVictoriesOnceForListsAndQuests) {
  // Reports a victory twice and then a defeat for the same battle; just the first report may
  // count. The high numbers of kills are there to complete the quests checked below.
  const auto win = [&](std::int64_t player) {
    const json search = ask(player, "findOpponent", {{"army", "{1,5,1,1,1}"}});
    const net::FormFields report{{"battle_id", search["request_id"].dump()}, {"kills", "[100,100,0]"}};
    for (int twice = 0; twice < 2; ++twice) ask(player, "iWin", report);
    ask(player, "botFail", report);
  };
  for (int i = 0; i < 20; ++i) win(ann);
  const net::FormFields late{{"battle_id", search(ann)["request_id"].dump()}};
  ask(ann, "getBattleData", late);
  search(ann);
  ask(ann, "iWin", late);  // the report arrives after the next search has begun
  const json place = ask(ann, "getMyRating");
  // Twenty victories from the loop and the late one make 21.
  EXPECT_EQ(place["wins_daily"], 21);
  EXPECT_EQ(place["rating_daily"], 1);
  EXPECT_EQ(ask(ann, "getRating", {{"type", "daily"}})[0]["name"], "Ann");
  EXPECT_EQ(ask(bob, "getMyRating")["wins_total"], 0);
  const json behind = ask(bob, "getMyRating")["rating_daily"];
  // A banned player must vanish from the list, not merely be hidden in it: Bob moves up by one
  // place, and the victories needed for first place fall below Ann's 21. Lifting the ban gives her
  // back her place for the quests that follow.
  server::setBanned(db, ann, true);
  EXPECT_NE(ask(bob, "getRating", {{"type", "daily"}})[0]["name"], "Ann");
  EXPECT_EQ(ask(bob, "getMyRating")["rating_daily"], behind.get<int>() - 1);
  EXPECT_LT(ask(bob, "getMyData")["top_1_wins"], 21);
  server::setBanned(db, ann, false);

  const json quests = ask(ann, "getMyQuests");
  ASSERT_EQ(quests.size(), 3u);
  const net::FormFields first{{"quest_id", quests[0]["id"].dump()}};
  EXPECT_EQ(quests[0]["mission_count_current"], quests[0]["mission_count"]);
  EXPECT_EQ(ask(bob, "getQuestReward", first)["result"], 0) << "Bob hasn't won a battle";
  const json reward = ask(ann, "getQuestReward", first);
  EXPECT_EQ(reward["reward_unit_id"], quests[0]["reward_id"]);
  EXPECT_EQ(ask(ann, "getMyQuests").size(), 3u) << "the task must stay listed until its reward has arrived";
  // The form carries both the parcel that has arrived and the quest's id, so one request confirms
  // the first reward and asks for it again.
  EXPECT_EQ(ask(ann, "getQuestReward", arrived(reward, first))["result"], 0)
      << "the reward was taken already";
  EXPECT_EQ(ask(ann, "getMyQuests").size(), 2u);
  now += 86'400;
  // One of the three rewards has been taken, so two remain, and the new day adds three tasks. The
  // count is still 5 three days later: the two old rewards stay, while unfinished tasks give way
  // to those of the current day.
  EXPECT_EQ(ask(ann, "getMyQuests").size(), 5u) << "yesterday's two rewards can still be taken";
  EXPECT_EQ(ask(ann, "getMyRating")["wins_daily"], 0);
  now += 3 * 86'400;
  EXPECT_EQ(ask(ann, "getMyQuests").size(), 5u) << "old rewards can still be taken days later";
}

}
