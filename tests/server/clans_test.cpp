// Features that depend on the server's time, over days and weeks: clans, wars, the cup, awards, friends,
// polls.
#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "server/actions.h"
#include "server/clan_scores.h"
#include "server/clans.h"
#include "server/polls.h"
#include "server/schedule.h"

namespace {

using server::DAY, server::json;

struct ServerTest : testing::Test {
  static constexpr std::int64_t MONDAY = 2'800 * 7 * DAY - 3 * DAY;
  std::int64_t now = MONDAY + 3600;
  server::ServerDatabase db{"", [this] { return now; }, "data/main.db"};

  struct Player {
    std::int64_t id = 0;
    std::string name;
    std::vector<std::int64_t> parcels;  // parcels that the client has stored
  };
  std::map<std::int64_t, Player> players;

  std::int64_t enrol(std::string name) {
    const std::int64_t id = server::dispatch(db, {"registerUser", 0, {}})["id"];
    players[id] = {id, std::move(name), {}};
    EXPECT_EQ(ask(id, "renameRequest", {{"new_name", players[id].name}})["result"], 1);
    return id;
  }
  json ask(std::int64_t player, const char* action, net::FormFields fields = {}) {
    fields.insert({{"username", players[player].name},
                   {"game_party", "1"},
                   {"avatar", "4"},
                   {"country", "PL"},
                   {"rewards", "[2,4,4,99]"}});
    fields[std::string(net::PARCELS)] = json(players[player].parcels).dump();
    return server::dispatch(db, {action, player, fields});
  }
  bool does(std::int64_t player, const char* action, net::FormFields fields = {}) {
    const json answer = ask(player, action, std::move(fields));
    return answer.is_object() && answer.value("result", 0) == 1;
  }
  static std::string text(std::int64_t number) { return std::to_string(number); }

  // Fights a battle against a bot, or against the army of an absent player, which a bot leads.
  std::int64_t fight(std::int64_t player, bool isWon = true, net::FormFields terms = {}) {
    terms.insert({{"army", "{1,5,1,1,1}"}, {"try", "9"}});
    const std::int64_t battle = ask(player, "findOpponent", std::move(terms))["request_id"];
    EXPECT_EQ(ask(player, "getBattleData", {{"battle_id", text(battle)}})["status"], 1);
    now += 300;
    ask(player, isWon ? "iWin" : "botFail", {{"battle_id", text(battle)}, {"kills", "[5,5,0]"}});
    return battle;
  }
  // Sets the clock back, and waits until the server believes it.
  void turnBack(std::int64_t seconds) {
    now -= seconds;
    for (int hour = 0; hour < 2; ++hour) ask(players.begin()->first, "launch"), now += 3601;
  }
  // The server is on, and this player plays each day.
  void live(int days, std::int64_t player) {
    for (int day = 0; day < days; ++day) now += DAY, ask(player, "launch");
  }
  std::vector<std::int64_t> membersOf(std::int64_t clan) {
    std::vector<std::int64_t> ids;
    const json info = ask(players.begin()->first, "getClanFullInfo", {{"clan_id", text(clan)}});
    for (const json& one : info["members_list"]) ids.push_back(one["id"]);
    return ids;
  }
  std::int64_t clanOf(std::int64_t player) { return ask(player, "getMyData")["clan_id"]; }
};
// One suite for each feature.
using Clans = ServerTest;
using Chat = ServerTest;
using Wars = ServerTest;
using Awards = ServerTest;
using Cup = ServerTest;
using BattleOfTheBest = ServerTest;
using Friends = ServerTest;
using Presents = ServerTest;
using Polls = ServerTest;
using PremiumTime = ServerTest;
using StoredBackup = ServerTest;
using Registration = ServerTest;
using ServerClock = ServerTest;

TEST_F(Clans, AreManagedOnlyByMembersWithAPost) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve"), ian = enrol("Ian");
  for (const char* bad : {"", "x", "#1 Clan", "Iron Wall", "iron wall"})  // the last two belong to bots
    EXPECT_FALSE(does(ann, "newClan", {{"flag", "3"}, {"name", bad}})) << bad;
  EXPECT_TRUE(ask(ann, "newClan", {{"flag", "29"}, {"name", "Foxes"}}).contains("refused"));
  EXPECT_TRUE(does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}}));
  EXPECT_TRUE(does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}}))
      << "a repeated request must succeed, because the first answer may have been lost";
  EXPECT_EQ(ask(bob, "newClan", {{"flag", "3"}, {"name", "FOXES"}})["result"], -1)
      << "the name is taken, also in capital letters";
  const auto his = std::to_string(db.number("SELECT max(id) FROM clans"));
  EXPECT_EQ(ask(ann, "newClan", {{"flag", "4"}, {"name", "Foxes"}, {"known_clan", his}})["result"], -1)
      << "a clan that the client already knows is no lost answer, so its name is taken";
  EXPECT_TRUE(does(ann, "newClan", {{"flag", "3"}, {"name", "Füchse"}}));
  EXPECT_EQ(ask(ann, "findClan", {{"target_name", "Foxes"}})["result"], 0)
      << "a clan must be deleted when its last member leaves";
  const std::int64_t foxes = ask(ann, "findClan", {{"target_name", "FÜCHSE"}})["clan_data"]["clan_id"];
  EXPECT_EQ(foxes, clanOf(ann));
  const net::FormFields join{{"clan_id", text(foxes)}};

  // A human leader has to accept.
  for (const std::int64_t player : {bob, eve, ian}) EXPECT_TRUE(does(player, "changeClanNew", join));
  EXPECT_EQ(clanOf(bob), 0);
  EXPECT_EQ(ask(bob, "getMyData")["clan_id_temp"], foxes);
  EXPECT_FALSE(does(bob, "acceptClanMember", {{"member_id", text(bob)}}));
  EXPECT_TRUE(does(ann, "acceptClanMember", {{"member_id", text(bob)}}));
  EXPECT_FALSE(does(ann, "acceptClanMember", {{"member_id", text(bob)}})) << "Bob is a member already";
  EXPECT_FALSE(does(bob, "acceptClanMember", {{"member_id", text(eve)}}))
      << "Bob holds no post, so he can't accept Eve";
  EXPECT_TRUE(does(ann, "acceptClanMember", {{"member_id", text(eve)}}));
  EXPECT_TRUE(does(ann, "expelClanMember", {{"member_id", text(ian)}}))
      << "Ann must be able to decline Ian's request";
  EXPECT_FALSE(does(eve, "expelClanMember", {{"member_id", text(bob)}}));
  EXPECT_FALSE(does(ann, "expelClanMember", {{"member_id", text(ann)}}))
      << "members who hold a post can't be expelled";
  EXPECT_EQ(membersOf(foxes), (std::vector<std::int64_t>{ann, 0, 0, bob, eve}));

  // Chat: plain text, for members only.
  ask(bob, "sendMessage",
      {{"clan_id", text(foxes)}, {"message", "@red@ ##1 h\xC3\xA4llo \xE2\x98\x83" + std::string(300, 'o')}});
  EXPECT_TRUE(ask(ian, "getMessages", join).contains("refused"));
  EXPECT_TRUE(ask(ian, "sendMessage", {{"clan_id", text(foxes)}, {"message", "hi"}}).contains("refused"));
  const json messages = ask(ann, "getMessages", join);
  ASSERT_FALSE(messages.empty());
  const json message = messages.back();
  EXPECT_EQ(message["name"], "Bob");
  EXPECT_TRUE(message["message"].get<std::string>().starts_with("red 1 h\xC3\xA4llo ooo")) << message;
  EXPECT_EQ(message["message"].get<std::string>().size(), 150u);

  // A player who joins another clan leaves the old one. The posts pass on, and an empty clan is deleted.
  EXPECT_TRUE(does(ann, "changeClanNew", {{"clan_id", "1"}})) << "clans of bots must accept every player";
  EXPECT_EQ(clanOf(ann), 1);
  EXPECT_EQ(membersOf(foxes).front(), bob) << "the oldest member must become the leader";
  for (const std::int64_t player : {bob, eve}) does(player, "changeClanNew", {{"clan_id", "1"}});
  EXPECT_TRUE(ask(ann, "getClanFullInfo", join).contains("refused"));
  EXPECT_TRUE(does(ian, "newClan", {{"flag", "3"}, {"name", "füchse"}}))
      << "the name of a deleted clan must be free again";
}

TEST_F(Clans, RemoveInactiveMembersToMakeRoom) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve"), ian = enrol("Ian");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const std::int64_t foxes = clanOf(ann);
  const net::FormFields join{{"clan_id", text(foxes)}};
  for (int i = 0; i < 29; ++i) {
    const std::int64_t player = i ? enrol("Player " + text(i)) : bob;
    does(player, "changeClanNew", join);
    does(ann, "acceptClanMember", {{"member_id", text(player)}});
  }
  EXPECT_FALSE(does(eve, "changeClanNew", join)) << "the clan is full";
  live(15, eve);
  EXPECT_FALSE(does(eve, "changeClanNew", join));
  ask(bob, "getMyData");
  EXPECT_EQ(membersOf(foxes).front(), bob) << "Bob must become the leader, because he still plays";
  live(31, ian);
  EXPECT_TRUE(does(eve, "changeClanNew", join)) << "a member who was away for a month must make room";
  EXPECT_EQ(clanOf(eve), 0)
      << "Eve must wait until the clan accepts her, even if all its members are inactive";
  EXPECT_EQ(membersOf(foxes).front(), bob);
  EXPECT_TRUE(does(bob, "acceptClanMember", {{"member_id", text(eve)}}));
  EXPECT_EQ(db.number("SELECT count(*) FROM members WHERE clan = ?", foxes), 30);
}

TEST_F(Clans, RemoveTheLongestInactiveMemberFirst) {
  const std::int64_t ann = enrol("Ann"), eve = enrol("Eve");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const net::FormFields join{{"clan_id", text(clanOf(ann))}};
  std::vector<std::int64_t> members;
  for (int i = 1; i < 30; ++i) {
    members.push_back(enrol("Player " + text(i)));
    does(members.back(), "changeClanNew", join);
    does(ann, "acceptClanMember", {{"member_id", text(members.back())}});
  }
  live(5, ann);
  for (std::size_t i = 1; i < members.size(); ++i) ask(members[i], "launch");
  live(32, ann);
  EXPECT_TRUE(does(eve, "changeClanNew", join));
  EXPECT_EQ(clanOf(members[0]), 0);
}

TEST_F(Clans, HoldThirtyMembers) {
  const std::int64_t ann = enrol("Ann");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const net::FormFields join{{"clan_id", text(clanOf(ann))}};
  int taken = 0;
  for (int i = 0; i < 35; ++i) taken += does(enrol("Player " + text(i)), "changeClanNew", join);
  EXPECT_EQ(taken, 29);
}

// Numbers that no honest client sends, actions on other clans, and events that are over.
TEST_F(Clans, RefuseInvalidRequests) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve"), ian = enrol("Ian");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  does(eve, "newClan", {{"flag", "3"}, {"name", "Owls"}});
  const std::int64_t foxes = clanOf(ann), owls = clanOf(eve);
  does(bob, "changeClanNew", {{"clan_id", text(foxes)}});
  EXPECT_FALSE(does(eve, "acceptClanMember", {{"member_id", text(bob)}}))
      << "Bob has applied to another clan";
  EXPECT_FALSE(does(eve, "expelClanMember", {{"member_id", text(bob)}}));
  for (const char* number : {"-1", "0", "1000", "999999999999999", "99999999999999999999", "x"}) {
    for (const char* action : {"acceptClanMember", "expelClanMember"})
      EXPECT_FALSE(does(ann, action, {{"member_id", number}})) << action << number;
    for (const char* action : {"changeClanNew", "getClanInfo", "getClanFullInfo", "sendMessage"})
      EXPECT_FALSE(std::string_view(number) != "1000" &&
                   does(ian, action, {{"clan_id", number}, {"message", "o"}}))
          << action << number;
  }
  // An application to a full clan leaves the earlier application in place.
  for (int i = 0; i < 29; ++i) does(enrol("Player " + text(i)), "changeClanNew", {{"clan_id", text(owls)}});
  EXPECT_FALSE(does(bob, "changeClanNew", {{"clan_id", text(owls)}}));
  EXPECT_TRUE(does(ann, "acceptClanMember", {{"member_id", text(bob)}}));

  now = MONDAY + 2 * DAY + 60;  // clan war
  const net::FormFields war{{"is_war", "1"}};
  const std::int64_t battle = fight(bob, true, war);
  for (const auto& [player, kills] : {std::pair(bob, "[5,5,0]"), {ann, "[5,5,0]"}, {bob, "[-5,500,500]"}})
    ask(player, "iWin", {{"battle_id", text(battle)}, {"kills", kills}});
  const auto winsOf = [&](std::int64_t clan) {
    return db.number("SELECT sum(wins) FROM war_clans WHERE clan = ?", clan);
  };
  EXPECT_EQ(winsOf(foxes), 1) << "the victory must count once, for the player who fought";
  EXPECT_TRUE(ask(ann, "addClanPoints", {{"points", "[1]"}}).contains("refused"))
      << "Ann has no points to give, because only Bob has won";
  for (const char* points : {"[0]", "[4]", "[-1]", "[]", "{}", "1"})
    ask(bob, "addClanPoints", {{"points", points}});
  EXPECT_EQ(ask(ann, "getClanInfo", {{"clan_id", text(foxes)}})["prize_type1_number"], 0);
  // Expelled players take no points with them.
  does(ann, "expelClanMember", {{"member_id", text(bob)}});
  EXPECT_TRUE(ask(bob, "getMessages", {{"clan_id", text(foxes)}}).contains("refused"));
  does(bob, "newClan", {{"flag", "3"}, {"name", "Lone Wolf"}});
  EXPECT_TRUE(ask(bob, "addClanPoints", {{"points", "[1]"}}).contains("refused"));

  // A clan that is deleted while its last member fights wins no war.
  const std::int64_t wolf = clanOf(bob);
  const json late = ask(bob, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"try", "9"}, {"is_war", "1"}});
  ask(bob, "getBattleData", {{"battle_id", late["request_id"].dump()}});
  does(bob, "changeClanNew", {{"clan_id", "1"}});
  ask(bob, "iWin", {{"battle_id", late["request_id"].dump()}, {"kills", "[500,500,500]"}});
  EXPECT_EQ(winsOf(wolf), 0);

  // A battle that outlasts its war doesn't count for the next one.
  now = MONDAY + 4 * DAY - 60;
  fight(ann, true, war);
  EXPECT_EQ(winsOf(foxes), 1);
}

// Each reader gets the messages of bots in their own language.
TEST_F(Chat, ShowsMessagesOfBotsInTheReadersLanguage) {
  const std::int64_t ann = enrol("Ann");
  EXPECT_TRUE(ask(ann, "getMessages", {{"clan_id", "0"}}).empty());
  db.textsFolder = "assets/texts";
  db.botPhrases.clear();
  now += 3 * DAY;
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

TEST_F(Clans, RiseByVictoriesAndFallWithoutThem) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  fight(eve);
  does(eve, "newClan", {{"flag", "4"}, {"name", "Owls"}});
  EXPECT_FALSE(ask(eve, "addClanPoints", {{"points", "[1]"}}).contains("refused"))
      << "Eve must be able to give the points that she won before she had a clan";
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const net::FormFields clan{{"clan_id", text(clanOf(ann))}};
  EXPECT_TRUE(ask(bob, "getClanInfo", clan).contains("refused"));
  EXPECT_TRUE(ask(ann, "addClanPoints", {{"points", "[1]"}}).contains("refused"))
      << "Ann has won nothing yet";
  fight(ann);
  ask(ann, "addClanPoints", {{"points", json(std::vector<int>(30, 1)).dump()}});
  json info = ask(ann, "getClanInfo", clan);
  EXPECT_EQ(info["clan_level_data"]["level"], 2);
  EXPECT_EQ(info["prize_type1_number"], 3)
      << "a victory must bring thirteen points at most, and the new level costs ten of them";
  EXPECT_TRUE(ask(ann, "addClanPoints", {{"points", "[1]"}}).contains("refused"))
      << "the points of a victory can be given only once";
  fight(ann, true, {{"target_id", text(bob)}});
  EXPECT_TRUE(ask(ann, "addClanPoints", {{"points", "[1]"}}).contains("refused"))
      << "a victory over a chosen opponent must bring no points";
  db.run("UPDATE clans SET level = 20, points_1 = 199 WHERE id = ?", clanOf(ann));
  fight(ann);
  ask(ann, "addClanPoints", {{"points", "[1,1,1]"}});
  EXPECT_EQ(ask(ann, "getClanInfo", clan)["prize_type1_number"], 200)
      << "the points must stop at 200 at the highest level";
  db.run("UPDATE clans SET level = 2, points_1 = 3 WHERE id = ?", clanOf(ann));
  live(3, bob);
  EXPECT_EQ(ask(ann, "getClanInfo", clan)["clan_level_data"]["level"], 1)
      << "a clan without new points must lose a level";
}

TEST_F(Clans, CountVictoriesOnceWhenPlayersChangeTheirClan) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  does(eve, "newClan", {{"flag", "3"}, {"name", "Owls"}});
  const auto join = [&](std::int64_t player, std::int64_t leader) {
    does(player, "changeClanNew", {{"clan_id", text(clanOf(leader))}});
    EXPECT_TRUE(does(leader, "acceptClanMember", {{"member_id", text(player)}}));
  };
  now = MONDAY + 2 * DAY;  // clan war: Owls will win it
  join(bob, ann);
  for (int i = 0; i < 20; ++i) fight(i < 8 ? bob : eve, true, {{"is_war", "1"}});
  join(bob, eve);
  fight(bob, true, {{"is_war", "1"}});
  now = MONDAY + 4 * DAY;  // the battle of the best
  for (const std::int64_t player : {eve, bob}) {
    EXPECT_EQ(ask(player, "checkRewardsNew")["clan_place"] == 1, player == eve);
    EXPECT_EQ(db.number("SELECT count(*) FROM awards WHERE player = ?", player), 1);
  }
  for (int i = 0; i < 12; ++i) {
    if (i == 6) join(bob, ann);
    fight(bob);
  }
  for (int i = 0; i < 12; ++i) fight(ann);
  std::vector<std::int64_t> best;
  const json list = ask(ann, "getTopTenInfo", {{"clan_id", "0"}});
  for (const json& one : list["participants"])
    if (one["wins"] == 12) best.push_back(one["id"]);
  EXPECT_EQ(best, (std::vector{bob, ann})) << "Bob must come first, because he was faster: " << list;

  // In the battle of the best, nobody has more victories than on the whole day.
  now = MONDAY + 5 * DAY - 600;
  std::map<std::string, int> today;
  for (const json& one : ask(ann, "getRating", {{"type", "daily"}})) today[one["name"]] = one["wins"];
  const json later = ask(ann, "getTopTenInfo", {{"clan_id", "0"}});
  for (const json& one : later["participants"]) EXPECT_LE(one["wins"], today[one["name"]]) << one;
  now += DAY - 1000;  // on other evenings the day of many bots has just begun
  for (int i = 0; i < 3; ++i) fight(ann);
  EXPECT_LE(ask(ann, "getMyRating")["rating_daily"], 10);
  int before = 0;
  for (const int day : {33, 34}) {  // the last evenings of September
    now = MONDAY + day * DAY - 600;
    const int wins = ask(ann, "getRating", {{"type", "month"}}).back()["wins"];
    EXPECT_LE(std::exchange(before, wins), wins) << "the month of the bots must end with the player's month";
  }
}

TEST_F(Cup, AdvancesStageByStage) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), late = enrol("Late");
  EXPECT_EQ(ask(ann, "getMyData")["tournament_participation"], 1);
  for (const std::int64_t player : {ann, ann, bob})
    EXPECT_TRUE(does(player, "joinTournament", {{"tournamentID", "1"}}));
  const std::int64_t start = MONDAY + 2 * DAY, later = 600;
  now = start + later;
  EXPECT_FALSE(does(late, "joinTournament", {{"tournamentID", "1"}}));
  for (int stage = 1; stage <= 4; now = start + stage++ * DAY + later) {
    const json mine = ask(ann, "getMyData"), cup = ask(ann, "getTournamentInfo");
    ASSERT_EQ(mine["tournament_participation"], 2) << stage;
    const std::int64_t opponent = mine["opponent_id"];
    EXPECT_EQ(cup["target_id"], opponent);
    EXPECT_EQ(cup["group_1"]["slots"].size(), std::size_t(16 >> std::max(stage - 1, 1)));
    if (stage % 2 == 0) now = start + stage * DAY - 120;  // begun in time, won after the end
    fight(ann, true, {{"target_id", text(opponent)}});
    for (const std::int64_t player : {late, ann}) EXPECT_EQ(ask(player, "getMyData")["opponent_id"], 0);
  }
  const json cup = ask(bob, "getTournamentInfo");
  EXPECT_EQ(cup["group_2"]["stage_name"], "1/1");
  const json& final = cup["group_2"]["slots"][0];
  EXPECT_EQ(final["winner"], ann);
  const json& card = final[final["player_id1"] == ann ? "player_data1" : "player_data2"];
  EXPECT_EQ(card["rewards"], json({2, 4, 4})) << "medals that don't exist must be left out";
  EXPECT_EQ(ask(ann, "getMyData")["tournament_active"], 5);
  const json award = ask(ann, "checkRewardsNew");
  EXPECT_EQ(award["battle_type"], 4) << "Ann must get the champion's award";
  EXPECT_FALSE(award["rewards"].empty());
}

// Bob has already won against Ann's army, which a bot led. The two can still meet.
TEST_F(Cup, LetsPairedFriendsMeet) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  now = MONDAY + 2 * DAY;
  ask(ann, "launch");
  db.run("UPDATE cup_pairs SET player1 = ?, player2 = ? WHERE slot = 1", ann, bob);
  const auto challenge = [&](std::int64_t player, std::int64_t other, const char* meetsFriend = "1") {
    return ask(player, "findOpponent",
               {{"army", "{1,5,1,1,1}"}, {"target_id", text(other)}, {"meets_friend", meetsFriend}});
  };
  fight(bob, true, {{"target_id", text(ann)}});
  ask(ann, "launch");
  const json his = challenge(bob, ann);
  EXPECT_EQ(his["fake_battle"], 0);
  EXPECT_EQ(challenge(ann, bob)["request_id"], his["request_id"]);
  EXPECT_EQ(ask(ann, "getMyData")["opponent_id"], bob) << "Ann's battle for the cup must still be open";
  challenge(bob, ann);
  EXPECT_EQ(challenge(ann, bob, "0")["fake_battle"], 1)
      << "Bob's challenge must not keep Ann from her battle for the cup";
}

// On that day every other search is one for the battle of the best.
TEST_F(BattleOfTheBest, LetsFriendsMeet) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  now = MONDAY + 4 * DAY;
  ask(ann, "launch");
  for (const bool meetsFriend : {true, false}) {
    const json his = ask(bob, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"target_id", text(ann)}});
    const json hers =
        ask(ann, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"meets_friend", text(meetsFriend)}});
    EXPECT_EQ(hers["request_id"] == his["request_id"], meetsFriend);
  }
}

TEST_F(Cup, GrowsWithTheNumberOfPlayers) {
  std::vector<std::int64_t> players;
  for (int i = 0; i < 20; ++i) {
    players.push_back(enrol("Player " + text(i)));
    EXPECT_TRUE(does(players.back(), "joinTournament", {{"tournamentID", "1"}}));
  }
  now = MONDAY + 2 * DAY;
  std::size_t shown = 0;
  for (const std::int64_t player : players) {
    EXPECT_EQ(ask(player, "getMyData")["tournament_participation"], 2);
    const json cup = ask(player, "getTournamentInfo");
    EXPECT_EQ(cup["group_1"]["stage_name"], "1/16");
    EXPECT_EQ(cup["group_1"]["slots"].size(), 8);
    for (const json& pair : cup["group_1"]["slots"])
      shown += pair["player_id1"] == player || pair["player_id2"] == player;
  }
  EXPECT_EQ(shown, players.size()) << "each player must find themselves in the cup";
  // A player who comes in the evening finds an opponent in each stage, and can apply for the next cup when
  // this one is over.
  for (int stage = 2; stage <= 5; ++stage) {
    now += DAY;
    const json mine = ask(players[0], "getMyData");
    EXPECT_EQ(mine["tournament_active"], stage < 5 ? 3 : 4);
    EXPECT_EQ(mine["tournament_start"], DAY);
  }
  now += DAY;
  EXPECT_EQ(ask(players[0], "getMyData")["tournament_active"], 1);
  EXPECT_GT(ask(players[0], "getTournamentInfo")["group_2"]["slots"].size(), 0u);
  EXPECT_TRUE(does(players[0], "joinTournament", {{"tournamentID", "1"}}));
}

// A cup starts on a Wednesday and lasts a day for each stage. Players have at least a day to apply for the
// next one.
TEST(Schedule, StartsEachCupAfterThePreviousOne) {
  const struct {
    int stages;
    std::int64_t days;  // from Monday to the next applications
  } cases[] = {{4, 7}, {5, 7}, {6, 8}, {7, 14}, {8, 14}};
  for (const auto& c : cases) {
    const std::int64_t week = 2800, monday = server::startOfWeek(week);
    const auto cup = [&](std::int64_t now) { return server::cupAt(now, week, c.stages); };
    EXPECT_EQ(cup(monday).next(), monday + c.days * DAY) << c.stages;
    EXPECT_EQ(cup(monday + 2 * DAY - 1).stage, 0);
    for (int stage = 1; stage <= c.stages + 1; ++stage)
      EXPECT_EQ(cup(monday + (stage + 1) * DAY).stage, stage);
  }
}

TEST_F(StoredBackup, OpensOnlyForItsOwner) {
  const std::int64_t ann = enrol("Анна"), bob = enrol("Bob"), eve = enrol("Eve"), ian = enrol("Ian");
  for (const std::int64_t player : {ann, bob, eve}) {
    ask(player, "setPassword", {{"password", "1234"}});
    ask(player, "saveGame", {{"gamedata", R"({"settings": [)" + text(player) + "]}"}});
  }
  const auto load = [&](std::int64_t player, const std::string& login, const char* edition = "1") {
    const json answer =
        ask(player, "loadGame", {{"login", login}, {"password", "1234"}, {"game_party", edition}});
    return answer["result"] == 1 ? answer["save_data"]["settings"][0].get<std::int64_t>() : 0;
  };
  EXPECT_EQ(load(ian, "АННА"), ann);
  EXPECT_EQ(load(ian, text(bob)), bob) << "the player's id must also be a login";
  EXPECT_EQ(load(ian, "Bob", "2"), 0) << "a backup of another edition must not be loaded";
  for (const auto& [password, edition] : {std::pair("1234", 1), {"1235", 0}})
    EXPECT_EQ(ask(ian, "loadGame", {{"login", "Bob"}, {"password", password}, {"game_party", "2"}})
                  .value("edition", 0),
              edition)
        << "only a player with the right password may learn the backup's edition";

  // Hostile backups: a purchase that is too long, and nesting that is too deep to copy.
  const std::string deep = std::string(1'000'000, '[') + std::string(1'000'000, ']');
  for (const auto& [goods, more, noted] :
       {std::tuple(std::string(20'000, '\0'), std::string("0"), 0), {"", deep, 1}}) {
    const std::string credited =
        R"([{"receipt": "a", "key": "b", "goods": )" + json(goods).dump() + R"(, "more": )" + more + "}]";
    const json orders{{"var", "orders"}, {"text", R"({"credited": )" + credited + "}"}};
    ask(bob, "saveGame", {{"gamedata", json{{"settings", {bob, orders}}}.dump()}});
    EXPECT_EQ(db.number("SELECT count(*) FROM paid_goods"), noted);
  }

  // Before names had to be chosen, all players had the same one.
  for (const std::int64_t player : {bob, eve}) {
    db.setClientValue(player, "lock_username", 0);
    db.run("UPDATE players SET is_named = 0 WHERE id = ?", player);
    players[player].name = "Commander";
    ask(player, "saveGame", {{"gamedata", R"({"settings": [)" + text(player) + "]}"}});
  }
  EXPECT_EQ(load(ian, "Commander"), 0) << "a name that two players have is no login";
  EXPECT_EQ(ask(ian, "findPlayer", {{"target_name", "Commander"}})["result"], 0)
      << "a name that two players have must find neither";
  EXPECT_EQ(ask(ian, "renameRequest", {{"new_name", "commander"}})["result"], -1)
      << "Ian must not get a name that other players still use as their login";
  EXPECT_EQ(load(bob, "Commander"), bob);
  db.run("UPDATE players SET country = 'FR' WHERE id = ?", bob);
  EXPECT_EQ(load(ian, "Commander"), eve)
      << "the login must mean Eve, because the other player is from another country";
  db.run("UPDATE players SET device = 'his' WHERE id IN (?, ?)", eve, ian);
  EXPECT_EQ(load(ian, "Commander"), eve)
      << "the login must mean Eve, because her game was on the same device";
}

TEST_F(Friends, InviteAndChallengeEachOther) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  EXPECT_EQ(ask(ann, "sendInvite", {{"friend_name", "Nobody"}})["result"], -1);
  for (const char* name : {"Bob", "Eve"})
    EXPECT_EQ(ask(ann, "sendInvite", {{"friend_name", name}})["result"], 1);
  EXPECT_EQ(ask(ann, "sendInvite", {{"friend_name", "Eve"}})["result"], 2);
  const json invites = ask(eve, "getNewInvites");
  ASSERT_EQ(invites.size(), 1u);
  EXPECT_EQ(invites[0]["type"], "in");
  EXPECT_EQ(invites[0]["friend"]["id"], ann);
  EXPECT_TRUE(ask(eve, "getNewInvites").empty());
  now += 61;
  ask(eve, "getNewInvites");  // Eve has seen it and didn't decline
  EXPECT_EQ(ask(bob, "sendInvite", {{"friend_name", "Ann"}})["result"], 1)
      << "Bob must be able to accept by inviting Ann, too";
  EXPECT_TRUE(ask(bob, "getNewInvites").empty());
  const json accepted = ask(ann, "getNewInvites");
  ASSERT_EQ(accepted.size(), 2u);
  int medals = 0;
  for (const json& one : accepted) {
    const net::FormFields request{{"request_id", one["id"].dump()}};
    EXPECT_EQ(ask(bob, "processReward", request)["result"], 0);
    const json reward = ask(ann, "processReward", request);
    medals += reward["reward"].get<int>();
    EXPECT_EQ(ask(ann, "getNewInvites")[0]["id"], one["id"])
        << "the reward must stay listed until it has arrived";
    if (reward.contains("parcel")) players[ann].parcels.push_back(reward["parcel"]);
    EXPECT_EQ(ask(ann, "processReward", request)["result"], 0) << "the reward must be given only once";
  }
  EXPECT_EQ(medals, 2) << "Ann must get a medal for each friend who was invited for the first time";
  const std::int64_t ian = enrol("Ian");
  ask(ian, "sendInvite", {{"friend_name", "BOB"}});
  ask(bob, "getNewInvites");
  now += 61;
  ask(bob, "getNewInvites");
  EXPECT_EQ(ask(ian, "getNewInvites")[0]["reward"], 0)
      << "Ian must get no medal, because Ann invited Bob before";

  // After a refusal the two can still become friends: if the one who declined asks, or after a month.
  ask(eve, "sendInvite", {{"friend_name", "Ian"}});
  ask(ian, "declineInvite", {{"friend_id", text(eve)}});
  EXPECT_EQ(ask(eve, "sendInvite", {{"friend_name", "Ian"}})["result"], 2);
  EXPECT_EQ(ask(ian, "sendInvite", {{"friend_name", "Eve"}})["result"], 1);
  ask(eve, "declineInvite", {{"friend_id", text(ian)}});
  now += 31 * DAY;
  EXPECT_EQ(ask(ian, "sendInvite", {{"friend_name", "Eve"}})["result"], 1);
  EXPECT_EQ(ask(eve, "getAllFriends")[1]["name"], "Ann") << "Eve's list must show Ann after Eve";

  const json duel =
      ask(bob, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"target_id", text(eve)}, {"try", "9"}});
  const json record = ask(bob, "getBattleData", {{"battle_id", duel["request_id"].dump()}});
  EXPECT_EQ(record["player_data2"]["name"], "Eve (bot)")
      << "a bot must stand in for Eve, although she has never fought";
  EXPECT_FALSE(record["army2"].empty());

  fight(ann);  // this army will stand in for her
  fight(bob, true, {{"target_id", ask(bob, "findPlayer", {{"target_name", "ann"}})["result"].dump()}});
  json duels = ask(ann, "getDuels");
  ASSERT_EQ(duels["active"].size(), 1u);
  EXPECT_EQ(duels["active"][0]["target_id"], bob);
  EXPECT_EQ(duels["history"][0]["result"], 0);
  EXPECT_EQ(ask(bob, "getDuels")["history"][0]["result"], 1);
  fight(ann, false, {{"target_id", text(bob)}});
  duels = ask(ann, "getDuels");
  EXPECT_TRUE(duels["active"].empty()) << "Ann has fought back, so Bob's challenge must be closed";
  EXPECT_EQ(duels["history"].size(), 2u);
}

TEST_F(Polls, CollectAnswersAndTranslations) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  EXPECT_EQ(ask(ann, "checkPoll")["result"], 0);
  EXPECT_FALSE(server::addPoll(db, R"({"question": "Why?", "answers": ["one"]})"));
  ASSERT_TRUE(server::addPoll(db, R"({"question": "Which?", "answers": ["a", "b", "c"], "selectable": 2})"));
  EXPECT_EQ(ask(ann, "getMyData")["new_poll"], 1);
  const std::string poll = ask(ann, "checkPoll")["poll_data"]["id"].dump();
  for (const char* bad : {"[]", "[4]", "[0]", "[1,1]", "[1,2,3]", "x"})
    EXPECT_FALSE(does(ann, "pollSendAnswer", {{"poll_id", poll}, {"answer", bad}})) << bad;
  const json medal = ask(ann, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[3,1]"}});
  EXPECT_EQ(medal["result"], 1);
  now += 30 * DAY;
  EXPECT_EQ(ask(ann, "checkPoll")["result"], 1)
      << "the medal must wait until it has arrived, also after the poll's end";
  turnBack(30 * DAY);
  EXPECT_EQ(ask(ann, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[2]"}}), medal);
  players[ann].parcels = {medal["parcel"]};
  EXPECT_FALSE(does(ann, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[3]"}}));
  EXPECT_TRUE(does(bob, "pollSendAnswer", {{"poll_id", poll}, {"answer", "[3]"}}));
  EXPECT_EQ(ask(ann, "getMyData")["new_poll"], 0);
  EXPECT_EQ(server::pollResults(db), "Which? (2)\n  1  a\n  0  b\n  2  c\n");

  server::addPhrases(db, R"({"yes": "Yes"})");
  const net::FormFields lang{{"lang", "fi"}};
  const std::string phrase = ask(ann, "getPhrase", lang)["id"].dump();
  for (const auto& [player, word] : {std::pair(ann, "Ei"), {bob, "Joo"}})
    ask(player, "sendAnswer", {{"lang", "fi"}, {"phrase_id", phrase}, {"answer", word}});
  EXPECT_EQ(ask(ann, "getPhrase", lang)["id"], 0) << "Ann has translated the only text";
  for (const std::int64_t player : {ann, bob, eve})
    for (json one = ask(player, "getAnswer", lang); one["answer_id"] != 0;
         one = ask(player, "getAnswer", lang))
      ask(player, "voteAnswer",
          {{"answer_id", one["answer_id"].dump()},
           {"phrase_id", phrase},
           {"vote", one["answer"] == "Joo" ? "1" : "2"}});
  EXPECT_EQ(json::parse(server::translationsInto(db, "fi")), json({{"yes", "Joo"}}));
}

TEST_F(PremiumTime, IsGrantedOnceForRepeatedRequests) {
  const std::int64_t ann = enrol("Ann");
  const net::FormFields month{{"days", "30"}};
  const json given = ask(ann, "getPremium", month);
  EXPECT_EQ(ask(ann, "getPremium", month), given);
  players[ann].parcels = {given["parcel"]};
  EXPECT_EQ(ask(ann, "getPremium", month)["premium_end"], now + 60 * DAY);  // this answer is lost, too
  now += 61 * DAY;
  ask(ann, "getMyData");
  EXPECT_EQ(ask(ann, "getPremium", month)["premium_end"], now + 30 * DAY)
      << "premium time that is bought again must be granted again";

  // Two phones buy the same, and each repeats its request without having got the answer. Old clients don't
  // name their device.
  const std::int64_t bob = enrol("Bob");
  const net::FormFields phone{{"days", "30"}, {"device", "a"}}, other{{"days", "30"}, {"device", "b"}};
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(ask(bob, "getPremium", phone)["premium_end"], now + 30 * DAY);
    EXPECT_EQ(ask(bob, "getPremium", other)["premium_end"], now + 60 * DAY);
    EXPECT_EQ(ask(bob, "getPremium", month)["premium_end"], now + 90 * DAY);
  }
  const std::int64_t eve = enrol("Eve");
  const json old = ask(eve, "getPremium", month);
  EXPECT_EQ(ask(eve, "getPremium", phone), old)
      << "a request that is repeated by an updated game must get the same answer";
}

TEST_F(Presents, AreSentOnceForRepeatedRequests) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  const net::FormFields present{{"present_data", R"({"gadget_id":1,"unit_id":4,"general_id":28})"},
                                {"target_name", "Bob"}};
  const json sent = ask(ann, "sendPresent", present);
  EXPECT_EQ(sent["result"], 1);
  EXPECT_EQ(ask(ann, "sendPresent", present), sent) << "a repeated request must get the same answer";
  EXPECT_EQ(ask(bob, "checkPresents").size(), 1u);
  // Ann names another friend instead.
  const std::int64_t eve = enrol("Eve");
  net::FormFields other = present;
  for (const auto& [name, isHers] : {std::pair("Eve", true), {"Nobody", true}, {"Bob", false}}) {
    other["target_name"] = name;
    EXPECT_EQ(ask(ann, "sendPresent", other), sent);
    EXPECT_EQ(ask(eve, "checkPresents").size(), std::size_t(isHers));
    EXPECT_EQ(ask(bob, "checkPresents").size(), std::size_t(!isHers));
  }
  players[ann].parcels = {sent["parcel"]};
  const json next = ask(ann, "sendPresent", present);
  EXPECT_EQ(ask(bob, "checkPresents").size(), 2u);
  // An opened present stays where it is. So does an earlier one whose answer arrived.
  EXPECT_TRUE(does(bob, "getPresent", {{"present_id", ask(bob, "checkPresents")[1]["id"].dump()}}));
  other["target_name"] = "Eve";
  EXPECT_EQ(ask(ann, "sendPresent", other), next);
  EXPECT_EQ(ask(eve, "checkPresents").size(), 0u);
}

TEST_F(ServerClock, ResetsFutureTimesWhenItIsCorrected) {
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
  EXPECT_EQ(ask(ann, "getMyData")["premium_end"], paid["premium_end"].get<std::int64_t>() + 7 * DAY);
  now += DAY + 60;
  EXPECT_TRUE(does(ann, "getDailyBonus"));
  ask(bob, "getNewInvites");
  EXPECT_EQ(ask(ann, "getNewInvites").size(), 1u) << "Ann must see that Bob has accepted";
  now += DAY;  // the first war of the week is over
  ask(ann, "getMyData");
  EXPECT_EQ(db.number("SELECT max(id) FROM wars"), server::warAt(now).id - 1);
}

// Friends start their server now and then, on a computer with an empty battery: its clock begins in 2010
// until it has asked a time server. No player may lose anything by that.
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

  const auto seen = [&] {
    return json{ask(ann, "getMyData")["tournament_participation"],
                db.number("SELECT sum(wins) FROM war_clans WHERE clan = ?", foxes),
                db.number("SELECT count(*) FROM cup_pairs"),
                ask(ann, "getClanInfo", join)["clan_level_data"]["level"], membersOf(foxes)};
  };
  const std::int64_t right = now;
  const json before = seen();
  for (const int minutes : {1, 5, 200}) {  // the wrong date lasts for an evening
    now = MONDAY - 13 * 365 * DAY + minutes * 60;
    EXPECT_EQ(seen(), before);
  }
  now = right + 4 * 3600;
  EXPECT_EQ(seen(), before);
  EXPECT_EQ(db.clockOffset, 0);

  now = MONDAY + 4 * 7 * DAY + 600;
  EXPECT_TRUE(does(eve, "changeClanNew", join));
  EXPECT_EQ(clanOf(eve), 0) << "Eve must wait until the clan accepts her";
  EXPECT_EQ(membersOf(foxes), (std::vector<std::int64_t>{ann, 0, 0, eve, bob}))
      << "players who apply must be listed before members without a post";
  EXPECT_EQ(ask(ann, "getClanInfo", join)["clan_level_data"]["level"], 4);
  const json award = ask(ann, "checkRewardsNew");
  EXPECT_FALSE(award["rewards"].empty()) << "Ann must get the award of the war";
  EXPECT_EQ(award["clan_place"], 1) << "the clan must keep its place from before the downtime";
  EXPECT_EQ(ask(ann, "getTournamentInfo")["won_stages"].size(), 1u)
      << "the stage of the cup that Ann won must count";
  for (const int level : {3, 2}) {
    live(3, bob);
    EXPECT_EQ(ask(ann, "getClanInfo", join)["clan_level_data"]["level"], level)
        << "the clan must lose levels again when the server is on";
  }
}

// With thousands of clans, one request can't award all prizes. The requesting player's clan comes first.
// Players who change their clan meanwhile get exactly one prize, and a clock that is corrected by seconds
// ends no war twice.
TEST_F(Wars, AwardAFewClansAtATime) {
  constexpr int CLANS = 100;
  const std::int64_t start = now, end = MONDAY + 2 * DAY;
  std::vector<std::int64_t> leaders;
  for (int i = 0; i < CLANS; ++i) {
    leaders.push_back(enrol("Leader " + text(i)));
    does(leaders.back(), "newClan", {{"flag", "5"}, {"name", "Clan " + text(i)}});
    now = start;
    fight(leaders.back(), true, {{"is_war", "2"}});
  }
  const auto awards = [&] { return db.number("SELECT count(*) FROM awards"); };
  now = end + 5;
  EXPECT_FALSE(ask(leaders[60], "checkRewardsNew")["rewards"].empty());
  EXPECT_LT(awards(), CLANS);
  EXPECT_TRUE(does(leaders[80], "changeClanNew", {{"clan_id", "1"}}));
  now = end - 5;
  for (int i = 0; i < CLANS; ++i) {
    if (i == 2) db.nextDue = 0, now = end + 5;  // the server was restarted
    ask(leaders[0], "launch");
  }
  EXPECT_EQ(awards(), CLANS);
  EXPECT_EQ(db.number("SELECT count(DISTINCT player) FROM awards"), CLANS);
}

// In the war for the posts in a clan, the winner of a small group only gets a prize of the lower places.
TEST_F(Wars, GiveSmallerPrizesToFewFighters) {
  const auto prizes = [&](int fighters) {
    std::vector<std::int64_t> clan;
    for (int i = 0; i < fighters; ++i) {
      clan.push_back(enrol("Player " + text(fighters) + char('a' + i)));
      if (!i) does(clan[0], "newClan", {{"flag", "5"}, {"name", "Clan " + text(fighters)}});
      if (!i) continue;
      does(clan.back(), "changeClanNew", {{"clan_id", text(clanOf(clan[0]))}});
      does(clan[0], "acceptClanMember", {{"member_id", text(clan.back())}});
    }
    for (const std::int64_t one : clan) fight(one, true, {{"is_war", "2"}});
    now += 2 * DAY;
    const json first = ask(clan[0], "checkRewardsNew"), last = ask(clan.back(), "checkRewardsNew");
    now += 5 * DAY;
    return std::array<int, 4>{first["clan_place"], first.value("place_reached", 0), last["clan_place"],
                              first["rewards"][0]["prize_unit_type"]};
  };
  EXPECT_EQ(prizes(1), (std::array{10, 1, 10, int(api::ServerPrize::medal)}));
  EXPECT_EQ(prizes(3), (std::array{8, 1, 10, int(api::ServerPrize::medal)}));
  EXPECT_EQ(prizes(10), (std::array{1, 0, 10, int(api::ServerPrize::unit)}));
  db.isEmbedded = true;
  EXPECT_EQ(prizes(2)[0], 1)
      << "the best of two players must get the first place on the server inside the game";
}

TEST_F(Wars, RankClansWithoutVictoriesBehindOthers) {
  server::foundBotClans(db);
  const server::War war = server::nextWar(now, [](const server::War& one) { return one.isOfClans(); });
  now = war.end - 3600;
  EXPECT_GT(server::placeOf(db, war, server::ClanScore{500}), 5);
}

// Several players live through four weeks, and some answers get lost. Each victory, war and cup counts once,
// and each award is stored once.
TEST_F(Awards, ArriveOnceInSpiteOfLostAnswers) {
  std::vector<std::int64_t> people;
  for (int i = 0; i < 8; ++i) people.push_back(enrol("Player " + text(i)));
  for (int i = 0; i < 4; ++i)
    EXPECT_TRUE(does(people[std::size_t(i)], "newClan", {{"flag", "5"}, {"name", "Clan " + text(i)}}));
  for (int i = 4; i < 8; ++i)
    EXPECT_TRUE(does(people[std::size_t(i)], "changeClanNew", {{"clan_id", text(i)}}));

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
      if (dice.percent(50)) {  // otherwise the answer was lost
        auto& stored = players[player].parcels;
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
  EXPECT_EQ(db.number("SELECT count(*) FROM parcels"), 0);
  // No player is in two clans, each clan has one leader, and old counters are deleted.
  EXPECT_EQ(
      db.number("SELECT count(*) FROM clans WHERE (SELECT count(*) FROM members WHERE clan = clans.id AND "
                "post = 1) <> 1"),
      0);
  EXPECT_EQ(db.number("SELECT count(*) FROM battles WHERE made < ?", now - 13 * DAY), 0);
}

}

TEST_F(Registration, GivesNoIdTwiceAfterARestore) {
  enrol("Ann");
  now += 60;
  const std::int64_t bob = enrol("Bob");
  db.run("DELETE FROM players WHERE id = ?", bob);  // the copy is older than Bob's registration
  now += 60;
  const std::int64_t eve = enrol("Eve");
  EXPECT_NE(eve, bob) << "Eve must not get Bob's id, because the server would refuse Bob's secret";
  db.run("DELETE FROM players");  // the file is lost
  now += 60;
  EXPECT_GT(enrol("Ian"), eve);
}

TEST(ServerDatabase, RepairsADamagedFile) {
  const std::filesystem::path folder = testing::TempDir() + "damaged_world_" + std::to_string(getpid()),
                              file = folder / "server.db";
  std::filesystem::remove_all(folder);
  const auto now = [] { return std::int64_t(1'700'000'000); };
  std::int64_t ann = 0, place = 0;
  {
    server::ServerDatabase db(file, now);
    ann = server::dispatch(db, {"registerUser", 0, {}})["id"];
    db.setClientValue(ann, "premium_end", 5);
    for (int i = 0; i < 2; ++i) db.run("INSERT INTO reminders VALUES (?, 1, 'come')", ann);
    db.run("INSERT INTO parcels (player) VALUES (?)", ann);
    db.run("DELETE FROM parcels");
    db.database.run("PRAGMA wal_checkpoint(TRUNCATE)");
    place = db.number("SELECT rootpage - 1 FROM sqlite_master WHERE name = 'meetings'") *
            db.number("PRAGMA page_size");
  }
  std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(place) << '?';
  EXPECT_ANY_THROW(server::ServerDatabase(file, now, {}, nullptr))
      << "without a log the damaged file must not be repaired, because a running server may use it";
  server::ServerDatabase db(file, now);
  EXPECT_TRUE(std::filesystem::exists(file.string() + ".damaged"));
  EXPECT_EQ(db.number("SELECT count(*) FROM meetings"), 0);
  EXPECT_EQ(db.number("SELECT id FROM players"), ann);
  EXPECT_EQ(db.clientValue(ann, "premium_end"), 5);
  EXPECT_EQ(db.number("SELECT count(*) FROM reminders"), 2);
  db.run("INSERT INTO parcels (player) VALUES (?)", ann);
  EXPECT_EQ(db.number("SELECT id FROM parcels"), 2)
      << "the number of a deleted parcel must not be used again, because clients remember it";
  std::filesystem::remove_all(folder);
}
