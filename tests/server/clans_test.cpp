/*
 * Plays the life of clans through server requests: founding, joining, chatting, giving points,
 * fighting wars and replacing inactive members. In these tests does tells whether a request
 * succeeded and ask returns the answer itself, in which a refusal shows as the key "refused" or as
 * a result of 0 or -1. The tests move the shared clock now to make members inactive or to reach a
 * certain day of the week, counted from MONDAY. Levels and points are written straight into the
 * database where earning them would take many battles. The order of the requests matters, because
 * it decides who is the oldest member and who gets the last free place.
 */
#include <gtest/gtest.h>

#include "server/accounts.h"
#include "tests/server/server_test.h"

namespace {

using server::DAY, server::json;
using Clans = ServerTest;

TEST_F(Clans, AreManagedOnlyByMembersWithAPost) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve"), ian = enrol("Ian");
  for (const char* bad : {"", "x", "#1 Clan", "Iron Wall", "iron wall"})  // the last two belong to bots
    EXPECT_FALSE(does(ann, "newClan", {{"flag", "3"}, {"name", bad}})) << bad;
  // Flag 29 alone causes this refusal: the same name is accepted with flag 3 right after it.
  EXPECT_TRUE(ask(ann, "newClan", {{"flag", "29"}, {"name", "Foxes"}}).contains("refused"));
  EXPECT_TRUE(does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}}));
  EXPECT_TRUE(does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}}))
      << "a repeated request must succeed, because the first answer may have been lost";
  EXPECT_EQ(ask(bob, "newClan", {{"flag", "3"}, {"name", "FOXES"}})["result"], -1)
      << "the name is taken, also in capital letters";
  // Founding a second clan takes Ann out of Foxes. She was its last member, so the old clan must
  // disappear.
  EXPECT_TRUE(does(ann, "newClan", {{"flag", "3"}, {"name", "Füchse"}}));
  EXPECT_EQ(ask(ann, "findClan", {{"target_name", "Foxes"}})["result"], 0)
      << "a clan must be deleted when its last member leaves";
  // The clan is searched in capitals, which also checks that case is ignored for letters such as
  // "ü".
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
  // The list begins with three posts, the leader's first, and 0 stands for a vacant one. The other
  // members follow in the order in which they were accepted.
  EXPECT_EQ(membersOf(foxes), (std::vector<std::int64_t>{ann, 0, 0, bob, eve}));

  // Chat: plain text, for members only.
  ask(bob, "sendMessage",
      {{"clan_id", text(foxes)},
       {"message", "@red@ ##1 hällo، Γεια；？ \xE2\x98\x83" + std::string(300, 'o')}});
  EXPECT_TRUE(ask(ian, "getMessages", join).contains("refused"));
  EXPECT_TRUE(ask(ian, "sendMessage", {{"clan_id", text(foxes)}, {"message", "hi"}}).contains("refused"));
  const json messages = ask(ann, "getMessages", join);
  ASSERT_FALSE(messages.empty());
  const json message = messages.back();
  EXPECT_EQ(message["name"], "Bob");
  EXPECT_TRUE(message["message"].get<std::string>().starts_with("@red@ ##1 hällo، Γεια？ ooo")) << message;
  // size() counts bytes, so a letter like "ä" or "Γ" uses up two of the 150.
  EXPECT_EQ(message["message"].get<std::string>().size(), 150u);

  // A player who joins another clan leaves the old one. If they led it, another member becomes its leader. A
  // clan without members is deleted.
  EXPECT_TRUE(does(ann, "changeClanNew", {{"clan_id", "1"}})) << "clans of bots must accept every player";
  EXPECT_TRUE(does(ann, "changeClanNew", {{"clan_id", "1"}}))
      << "a repeated request must succeed, because the first answer may have been lost";
  EXPECT_EQ(clanOf(ann), 1);
  EXPECT_EQ(membersOf(foxes).front(), bob) << "the oldest member must become the leader";
  // Bob and Eve are the last members, so their leaving deletes the clan, which the next two checks
  // rely on.
  for (const std::int64_t player : {bob, eve}) does(player, "changeClanNew", {{"clan_id", "1"}});
  EXPECT_TRUE(ask(ann, "getClanFullInfo", join).contains("refused"));
  EXPECT_TRUE(does(ian, "newClan", {{"flag", "3"}, {"name", "füchse"}}))
      << "the name of a deleted clan must be free again";
}

TEST_F(Clans, RemoveInactiveMembersToMakeRoom) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const std::int64_t foxes = clanOf(ann);
  const net::FormFields join{{"clan_id", text(foxes)}};
  for (int i = 0; i < 29; ++i) {
    // Bob joins first, which makes him the oldest member after Ann. With her, the 29 accepted
    // players fill the clan's 30 places, and Eve stays outside.
    const std::int64_t player = i ? enrol("Player " + text(i)) : bob;
    does(player, "changeClanNew", join);
    does(ann, "acceptClanMember", {{"member_id", text(player)}});
  }
  EXPECT_FALSE(does(eve, "changeClanNew", join)) << "the clan is full";
  now += 15 * DAY;
  // After 15 days nobody is removed yet, although that is long enough for a leader to lose the
  // post, as the next check shows.
  EXPECT_FALSE(does(eve, "changeClanNew", join));
  ask(bob, "getMyData");
  EXPECT_EQ(membersOf(foxes).front(), bob) << "Bob must become the leader, because he still plays";
  // Bob, a member, sees that the last member has been away for 15 days. Eve, who is no member,
  // doesn't get this number, so the default of 0 applies.
  for (const auto& [player, days] : {std::pair(bob, 15), {eve, 0}})
    EXPECT_EQ(ask(player, "getClanFullInfo", join)["members_list"].back().value("days_away", 0), days);
  // Bob was last seen 31 days ago and the others 15 + 31 = 46 days ago.
  now += 31 * DAY;
  EXPECT_TRUE(does(eve, "changeClanNew", join)) << "a member who was away for a month must make room";
  EXPECT_EQ(clanOf(eve), 0)
      << "Eve must wait until the clan accepts her, even if all its members are inactive";
  EXPECT_EQ(membersOf(foxes).front(), bob);
  EXPECT_TRUE(does(bob, "acceptClanMember", {{"member_id", text(eve)}}));
  // One member has gone and Eve has come, so the clan is exactly full again.
  EXPECT_EQ(db.number("SELECT count(*) FROM members WHERE clan = ?", foxes), 30);
}

TEST_F(Clans, KeepTheirLeaderAndLevelWhileTheServerIsOff) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const std::string foxes = text(clanOf(ann));
  does(bob, "changeClanNew", {{"clan_id", foxes}});
  does(ann, "acceptClanMember", {{"member_id", text(bob)}});
  // Set directly, to have a level that would visibly fall if the days without new points counted.
  db.run("UPDATE clans SET level = 6 WHERE id = ?", foxes);
  now += 15 * DAY;
  // Tells the server that the silence was its own pause. Otherwise 15 days would be enough for Bob
  // to replace Ann as the leader, and for the clan to lose a level.
  server::shortenPause(db);
  EXPECT_EQ(ask(bob, "getMyData")["player_leadership"], 0);
  EXPECT_EQ(ask(bob, "getClanInfo", {{"clan_id", foxes}})["clan_level_data"]["level"], 6);
}

TEST_F(Clans, GrowByBotsIfTheirFounderPlaysAlone) {
  // With this flag, bots come to a clan that a player has founded. The phrases are needed for
  // their chat messages.
  db.isEmbedded = true;
  db.botPhrases = server::BotPhrases("assets/texts");
  const std::int64_t ann = enrol("Ann");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  for (int day = 0; day < 9; ++day) {
    now += DAY;
    // Index 3 is the first entry after the three posts. at() throws if no bot has turned up by the
    // first day, so the test can't go on without one.
    does(ann, "acceptClanMember", {{"member_id", text(membersOf(clanOf(ann)).at(3))}});
    EXPECT_EQ(ask(ann, "getMessages", {{"clan_id", text(clanOf(ann))}}).empty(), day == 0)
        << "the first bot can't have written before it joined";
  }
  EXPECT_EQ(membersOf(clanOf(ann)).size(), 8u) << "Ann, two vacant posts and five bots";
  fight(ann);
  // Ann gives a point to the third line only. The point on the first line must therefore come from
  // a bot, and so must the second one on the third line.
  ask(ann, "addClanPoints", {{"points", "[3]"}});
  const json info = ask(ann, "getClanInfo", {{"clan_id", text(clanOf(ann))}});
  EXPECT_EQ(info["prize_type1_number"], 1) << "the bots must give points, too";
  EXPECT_EQ(info["prize_type3_number"], 2);
  for (int week = 2; week < 10; ++week) {
    // Each round jumps to the Monday of the next week. Ann fights every week, so she is never away
    // long enough to lose her post for that reason.
    now = MONDAY + week * 7 * DAY;
    fight(ann, true, {{"is_war", "2"}});  // some bots win more battles
    now += 2 * DAY;
    EXPECT_EQ(ask(ann, "getMyData")["player_leadership"], 1) << "no bot may take over Ann's clan";
  }

  const std::int64_t other = enrol("German Ann");
  // Here the new player is a member at once. In a clan with a human leader on an ordinary server,
  // the same request would wait for that leader.
  does(other, "changeClanNew", {{"clan_id", text(clanOf(ann))}});
  EXPECT_EQ(clanOf(other), clanOf(ann)) << "nobody must wait for themselves";
  // Elsewhere 15 days of absence cost a leader the post as soon as a member who still plays shows
  // up. Here Ann must keep it.
  now += 15 * DAY;
  ask(other, "getMyData");
  EXPECT_EQ(ask(ann, "getMyData")["player_leadership"], 1);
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
  now += 5 * DAY;
  // The loop starts at 1 to leave out members[0]. At the end that player has been away for 5 + 32
  // = 37 days and the others in the list for 32. All of them are past a month, so the test shows
  // who goes first, not who may go.
  for (std::size_t i = 1; i < members.size(); ++i) ask(members[i], "launch");
  now += 32 * DAY;
  EXPECT_TRUE(does(eve, "changeClanNew", join));
  EXPECT_EQ(clanOf(members[0]), 0);
}

TEST_F(Clans, HoldThirtyMembers) {
  const std::int64_t ann = enrol("Ann");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const net::FormFields join{{"clan_id", text(clanOf(ann))}};
  int taken = 0;
  // Ann accepts nobody, so waiting applications take up places, too: with her, 29 of them make 30,
  // and the last six of the 35 are turned away.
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
  // Negative, zero and unknown ids, one that doesn't fit into 64 bits, and one that is no number.
  for (const char* number : {"-1", "0", "1000", "999999999999999", "99999999999999999999", "x"}) {
    for (const char* action : {"acceptClanMember", "expelClanMember"})
      EXPECT_FALSE(does(ann, action, {{"member_id", number}})) << action << number;
    for (const char* action : {"changeClanNew", "getClanInfo", "getClanFullInfo", "sendMessage"}) {
      const json answer = ask(ian, action, {{"clan_id", number}, {"message", "o"}});
      // Clan 0 is the public chat, where everybody may write, so this one pair of action and
      // number may succeed.
      const bool isPublicChat = action + std::string(number) == "sendMessage0";
      EXPECT_TRUE(answer.contains("refused") || answer == json({{"result", 0}}) || isPublicChat)
          << action << number;
    }
  }
  // An application to a full clan leaves the earlier application in place.
  for (int i = 0; i < 29; ++i) does(enrol("Player " + text(i)), "changeClanNew", {{"clan_id", text(owls)}});
  EXPECT_FALSE(does(bob, "changeClanNew", {{"clan_id", text(owls)}}));
  EXPECT_TRUE(does(ann, "acceptClanMember", {{"member_id", text(bob)}}));

  now = MONDAY + 2 * DAY + 60;  // clan war
  const net::FormFields war{{"is_war", "1"}};
  const std::int64_t battle = fight(bob, true, war);
  // The battle has already been won in fight. Now Bob reports it again, Ann claims it although she
  // didn't fight, and Bob sends impossible numbers of kills. The sum of victories must stay at 1.
  for (const auto& [player, kills] : {std::pair(bob, "[5,5,0]"), {ann, "[5,5,0]"}, {bob, "[-5,500,500]"}})
    ask(player, "iWin", {{"battle_id", text(battle)}, {"kills", kills}});
  const auto winsOf = [&](std::int64_t clan) {
    return db.number("SELECT sum(wins) FROM war_clans WHERE clan = ?", clan);
  };
  EXPECT_EQ(winsOf(foxes), 1) << "the victory must count once, for the player who fought";
  EXPECT_TRUE(ask(ann, "addClanPoints", {{"points", "[1]"}}).contains("refused"))
      << "Ann has no points to give, because only Bob has won";
  // Bob does have points to give, so these lists can only fail by their content: lines that don't
  // exist, an empty list, or no list at all. The first line must stay at 0.
  for (const char* points : {"[0]", "[4]", "[-1]", "[]", "{}", "1"})
    ask(bob, "addClanPoints", {{"points", points}});
  EXPECT_EQ(ask(ann, "getClanInfo", {{"clan_id", text(foxes)}})["prize_type1_number"], 0);
  // Bob has won the battle as a member of Foxes, so he can't give its points to another clan.
  does(ann, "expelClanMember", {{"member_id", text(bob)}});
  EXPECT_TRUE(ask(bob, "getMessages", {{"clan_id", text(foxes)}}).contains("refused"));
  does(bob, "newClan", {{"flag", "3"}, {"name", "Lone Wolf"}});
  EXPECT_TRUE(ask(bob, "addClanPoints", {{"points", "[1]"}}).contains("refused"));

  // A victory doesn't count for a clan that was deleted during the battle.
  const std::int64_t wolf = clanOf(bob);
  // The steps of a battle are sent one by one here instead of calling fight, so that Bob can
  // change his clan between the start and the victory.
  const json late = ask(bob, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"try", "9"}, {"is_war", "1"}});
  ask(bob, "getBattleData", {{"battle_id", late["request_id"].dump()}});
  does(bob, "changeClanNew", {{"clan_id", "1"}});
  ask(bob, "iWin", {{"battle_id", late["request_id"].dump()}, {"kills", "[500,500,500]"}});
  EXPECT_EQ(winsOf(wolf), 0);

  // A victory after the end of the war doesn't count.
  now = MONDAY + 4 * DAY - 60;
  fight(ann, true, war);
  EXPECT_EQ(winsOf(foxes), 1);
}

TEST_F(Clans, GetNoMuchWorseUnitsWhenTheyRise) {
  const std::int64_t ann = enrol("Ann");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  const std::string clan = text(clanOf(ann));
  // Starts at 0, so the first level passes whatever its prize is worth.
  double last = 0;
  for (int level = 1; level <= 20; ++level) {
    db.run("UPDATE clans SET level = ? WHERE id = ?", level, clanOf(ann));
    const json prize = ask(ann, "getClanInfo", {{"clan_id", clan}})["clan_level_data"];
    // The prize is valued as the number of units times their build price. Each level is compared
    // with the one just below it: after a prize worth 1000, the next must be worth at least 800. A
    // changed price in the dictionary can thus break this test.
    const std::int64_t price =
        db.dictionary.number("SELECT build_price FROM units WHERE id = ?", prize["prize_type_1"].get<int>());
    const double value = prize["prize_type_1_number"].get<double>() * double(price);
    EXPECT_GE(value, 0.8 * last) << "level " << level;
    last = value;
  }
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
  // Thirty points are asked for but only 13 count. Ten of them pay for level 2, which leaves 3.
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
  // One point below the limit, so that the three new points would lead to 202 if they weren't
  // capped. There is no higher level that could use them up.
  db.run("UPDATE clans SET level = 20, points_1 = 199 WHERE id = ?", clanOf(ann));
  fight(ann);
  ask(ann, "addClanPoints", {{"points", "[1,1,1]"}});
  EXPECT_EQ(ask(ann, "getClanInfo", clan)["prize_type1_number"], 200)
      << "the points must stop at 200 at the highest level";
  // 25 points are more than level 2 can hold, so the fall must also cut them, to 19.
  db.run("UPDATE clans SET level = 3, points_1 = 25 WHERE id = ?", clanOf(ann));
  now += 3 * DAY;
  // The clan is asked for twice and the second answer is checked, because a repeated visit must
  // not take away another level.
  for (int visit = 0; visit < 2; ++visit) info = ask(ann, "getClanInfo", clan);
  EXPECT_EQ(info["clan_level_data"]["level"], 2) << "a clan without new points must lose one level";
  EXPECT_EQ(info["prize_type1_number"], 19) << "no line may have more points than the lower level needs";
}

TEST_F(Clans, CountVictoriesOnceWhenPlayersChangeTheirClan) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  does(ann, "newClan", {{"flag", "3"}, {"name", "Foxes"}});
  does(eve, "newClan", {{"flag", "3"}, {"name", "Owls"}});
  // Looks up the leader's clan at the time of the call, so the same helper works for both clans
  // and for a player who returns.
  const auto join = [&](std::int64_t player, std::int64_t leader) {
    does(player, "changeClanNew", {{"clan_id", text(clanOf(leader))}});
    EXPECT_TRUE(does(leader, "acceptClanMember", {{"member_id", text(player)}}));
  };
  now = MONDAY + 2 * DAY;  // clan war: Owls will win it
  join(bob, ann);
  // Bob wins 8 battles for Foxes and Eve 12 for Owls. Bob's later victory goes to Owls, which
  // makes 13 to 8.
  for (int i = 0; i < 20; ++i) fight(i < 8 ? bob : eve, true, {{"is_war", "1"}});
  join(bob, eve);
  fight(bob, true, {{"is_war", "1"}});
  now = MONDAY + 4 * DAY;  // the battle of the best
  for (const std::int64_t player : {eve, bob}) {
    // Bob is in the winning clan by now, but he won 8 of his 9 battles for the other one. He must
    // not get the first place, and he still gets exactly one award, not one for each clan.
    EXPECT_EQ(ask(player, "checkRewardsNew")["clan_place"] == 1, player == eve);
    EXPECT_EQ(db.number("SELECT count(*) FROM awards WHERE player = ?", player), 1);
  }
  for (int i = 0; i < 12; ++i) {
    // Bob changes his clan after six victories. The list must show him once with 6 + 6 = 12, and
    // not as two players with six each.
    if (i == 6) join(bob, ann);
    fight(bob);
  }
  // Ann reaches the same 12 after Bob, so the tie is decided by time.
  for (int i = 0; i < 12; ++i) fight(ann);
  std::vector<std::int64_t> best;
  const json list = ask(ann, "getTopTenInfo", {{"clan_id", "0"}});
  for (const json& one : list["participants"])
    if (one["wins"] == 12) best.push_back(one["id"]);
  EXPECT_EQ(best, (std::vector{bob, ann})) << "Bob must come first, because he was faster: " << list;
  server::setBanned(db, bob, true);
  const json honest = ask(ann, "getTopTenInfo", {{"clan_id", "0"}});
  for (const json& one : honest["participants"]) EXPECT_NE(one["id"], bob) << "a banned player has no place";
  // The ban is lifted again so that Bob counts in the lists below.
  server::setBanned(db, bob, false);

  // In the battle of the best, nobody has more victories than on the whole day.
  now = MONDAY + 5 * DAY - 600;
  std::map<std::string, int> today;
  // A name that isn't in the daily rating gets 0 from the map when it is looked up below, so a
  // participant with victories who is missing there fails the check, too.
  for (const json& one : ask(ann, "getRating", {{"type", "daily"}})) today[one["name"]] = one["wins"];
  const json later = ask(ann, "getTopTenInfo", {{"clan_id", "0"}});
  for (const json& one : later["participants"]) EXPECT_LE(one["wins"], today[one["name"]]) << one;
  now += DAY - 1000;  // Saturday evening: most bots have few victories, because their day began after noon
  // Three victories must be enough for one of the first ten places of the day.
  for (int i = 0; i < 3; ++i) fight(ann);
  EXPECT_LE(ask(ann, "getMyRating")["rating_daily"], 10);
  int before = 0;
  // Two evenings in a row, ten minutes before midnight. exchange returns the number of the evening
  // before and stores the new one. The last entry of the month's rating must not fall from one
  // evening to the next, as it would if the bots started a new month in between. The first round
  // compares with 0.
  for (const int day : {33, 34}) {  // the last evenings of September
    now = MONDAY + day * DAY - 600;
    const int wins = ask(ann, "getRating", {{"type", "month"}}).back()["wins"];
    EXPECT_LE(std::exchange(before, wins), wins) << "the month of the bots must end with the player's month";
  }
}

}
