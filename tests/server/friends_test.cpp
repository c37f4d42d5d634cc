/*
 * Plays the friends' side of the server: invitations, medals for them, refusals, the friends list
 * and duels. The tests send actions through `ask` on behalf of enrolled players and move time on
 * by adding to `now`, so no test has to wait. Many calls change what later ones see, above all
 * `getNewInvites`, which hands out invitations and, after a while, accepts them. The steps within
 * a test therefore build on each other and can't be reordered.
 */
#include <gtest/gtest.h>

#include "tests/server/server_test.h"

namespace {

using server::DAY, server::json;
using Friends = ServerTest;

TEST_F(Friends, InviteAndChallengeEachOther) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob"), eve = enrol("Eve");
  EXPECT_EQ(ask(ann, "sendInvite", {{"friend_name", "Nobody"}})["result"], -1);
  // Results here: -1 for an unknown name, 1 for a new invitation, and 2 if one already links the
  // two.
  for (const char* name : {"Bob", "Eve"})
    EXPECT_EQ(ask(ann, "sendInvite", {{"friend_name", name}})["result"], 1);
  EXPECT_EQ(ask(ann, "sendInvite", {{"friend_name", "Eve"}})["result"], 2);
  const json invites = ask(eve, "getNewInvites");
  ASSERT_EQ(invites.size(), 1u);
  EXPECT_EQ(invites[0]["type"], "in");
  EXPECT_EQ(invites[0]["friend"]["id"], ann);
  // Reading an invitation takes it off the list, so the second call finds nothing.
  EXPECT_TRUE(ask(eve, "getNewInvites").empty());
  now += 61;
  ask(eve, "getNewInvites");  // Eve hasn't declined for 61 s, so this accepts Ann's invitation
  EXPECT_EQ(ask(bob, "sendInvite", {{"friend_name", "Ann"}})["result"], 2)
      << "Bob accepts by inviting Ann, too, but he must not expect medals for it";
  EXPECT_TRUE(ask(bob, "getNewInvites").empty());
  const json accepted = ask(ann, "getNewInvites");
  // Two entries: Eve accepted by letting time pass, Bob by inviting Ann in return.
  ASSERT_EQ(accepted.size(), 2u);
  int medals = 0;
  for (const json& one : accepted) {
    const net::FormFields request{{"request_id", one["id"].dump()}};
    // Bob tries Ann's request first. He must get nothing, and his attempt must not use up her
    // reward.
    EXPECT_EQ(ask(bob, "processReward", request)["result"], 0);
    const json reward = ask(ann, "processReward", request);
    medals += reward["reward"].get<int>();
    EXPECT_EQ(ask(ann, "getNewInvites")[0]["id"], one["id"])
        << "the reward must stay listed until it has arrived";
    // The parcel is noted only after the check above, because noting it confirms the arrival. In
    // the second round, element 0 can be the second reward only if the first has left the list.
    if (reward.contains("parcel")) players[ann].parcels.push_back(reward["parcel"]);
    EXPECT_EQ(ask(ann, "processReward", request)["result"], 0) << "the reward must be given only once";
  }
  EXPECT_EQ(medals, 2) << "Ann must get a medal for each friend who was invited for the first time";
  const std::int64_t ian = enrol("Ian");
  // The name is found although its case differs from "Bob".
  ask(ian, "sendInvite", {{"friend_name", "BOB"}});
  ask(bob, "getNewInvites");
  now += 61;
  ask(bob, "getNewInvites");
  EXPECT_EQ(ask(ian, "getNewInvites")[0]["reward"], 0)
      << "Ian must get no medal, because Ann invited Bob before";

  // After a refusal the two can still become friends: if the one who declined asks, or on the next day.
  ask(eve, "sendInvite", {{"friend_name", "Ian"}});
  ask(ian, "declineInvite", {{"friend_id", text(eve)}});
  // Ian has declined, so Eve can't ask again at once, but Ian can.
  EXPECT_EQ(ask(eve, "sendInvite", {{"friend_name", "Ian"}})["result"], 2);
  EXPECT_EQ(ask(ian, "sendInvite", {{"friend_name", "Eve"}})["result"], 1);
  ask(eve, "declineInvite", {{"friend_id", text(ian)}});
  now += DAY + 1;
  EXPECT_EQ(ask(ian, "sendInvite", {{"friend_name", "Eve"}})["result"], 1);
  EXPECT_EQ(ask(eve, "getAllFriends")[1]["name"], "Ann") << "Eve's list must show Ann after Eve";
  ask(eve, "declineInvite", {{"friend_id", text(ann)}});
  // Eve is the first entry of her own list, so a size of 1 means that no friend is left.
  EXPECT_EQ(ask(eve, "getAllFriends").size(), 1u) << "a refusal that comes late must end the friendship";

  const json duel =
      ask(bob, "findOpponent", {{"army", "{1,5,1,1,1}"}, {"target_id", text(eve)}, {"try", "9"}});
  const json record = ask(bob, "getBattleData", {{"battle_id", duel["request_id"].dump()}});
  EXPECT_EQ(record["player_data2"]["name"], "Eve (bot)")
      << "a bot must stand in for Eve, although she has never fought";
  EXPECT_FALSE(record["army2"].empty());

  EXPECT_GT(ask(ann, "findPlayer", {{"target_name", "iron fox"}})["result"], 0);  // a bot called "Iron Fox"
  fight(ann);  // stores Ann's army, which a bot leads against Bob
  fight(bob, true, {{"target_id", ask(bob, "findPlayer", {{"target_name", "ann"}})["result"].dump()}});
  json duels = ask(ann, "getDuels");
  ASSERT_EQ(duels["active"].size(), 1u);
  EXPECT_EQ(duels["active"][0]["target_id"], bob);
  EXPECT_EQ(duels["history"][0]["result"], 0);
  EXPECT_EQ(ask(bob, "getDuels")["history"][0]["result"], 1);
  fight(ann, false, {{"target_id", text(eve)}});
  EXPECT_EQ(ask(ann, "getDuels")["active"].size(), 1u) << "Ann has fought against somebody else";
  fight(ann, false, {{"target_id", text(bob)}});
  duels = ask(ann, "getDuels");
  EXPECT_TRUE(duels["active"].empty()) << "Ann has fought back, so Bob's challenge must be closed";
  // Three duels: Bob's attack on Ann, then hers on Eve and on Bob. Her first fight named no target
  // and doesn't count.
  EXPECT_EQ(duels["history"].size(), 3u);
}

// Bob confirms both invitations, closes the game, and never comes back.
TEST_F(Friends, RewardTheFirstInviterAlthoughTheFriendStaysAway) {
  const std::int64_t ann = enrol("Ann"), ian = enrol("Ian"), bob = enrol("Bob");
  for (const std::int64_t sender : {ann, ian}) {
    ask(sender, "sendInvite", {{"friend_name", "Bob"}});
    ask(bob, "getNewInvites");
  }
  // Bob read both invitations but hasn't asked since, so 90 s don't settle them. After 690 s in
  // all they count as accepted without him.
  now += 90;
  EXPECT_TRUE(ask(ian, "getNewInvites").empty()) << "Bob may still be reading";
  now += 600;
  // Ian asks before Ann, so the medal must depend on who invited first, not on who collects first.
  for (const std::int64_t sender : {ian, ann}) {
    const json accepted = ask(sender, "getNewInvites");
    ASSERT_EQ(accepted.size(), 1u);
    EXPECT_EQ(accepted[0]["reward"], sender == ann ? 1 : 0);
  }
}

// Bob reads an invitation for so long that Ann gets her medals for it. Then he declines, and they start again.
TEST_F(Friends, AreRewardedOnceAlthoughTheyDeclineLate) {
  const std::int64_t ann = enrol("Ann"), bob = enrol("Bob");
  std::map<std::int64_t, int> rewards;
  // Ann sends in rounds 0, 2 and 4, Bob in 1, 3 and 5. Whoever declines is the next to invite,
  // which is allowed without waiting a day. Of three rewards each, just the first is worth a
  // medal, hence 1 and 1.
  for (int i = 0; i < 6; ++i) {
    const std::int64_t sender = i % 2 ? bob : ann, target = i % 2 ? ann : bob;
    EXPECT_EQ(ask(sender, "sendInvite", {{"friend_name", players[target].name}})["result"], 1);
    ask(target, "getNewInvites");
    now += 601;
    const json accepted = ask(sender, "getNewInvites");
    ASSERT_EQ(accepted.size(), 1u);
    const json reward = ask(sender, "processReward", {{"request_id", accepted[0]["id"].dump()}});
    EXPECT_EQ(reward["result"], 1);
    rewards[sender] += reward["reward"].get<int>();
    ask(target, "declineInvite", {{"friend_id", text(sender)}});
  }
  EXPECT_EQ(rewards, (std::map<std::int64_t, int>{{ann, 1}, {bob, 1}}));
}

// The client shows 100 players, and the first one is the player.
TEST_F(Friends, AreListedAsLongAsTheyPlay) {
  const std::int64_t ann = enrol("Ann");
  std::int64_t newest = 0;
  // 110 friends and Ann make 111 entries, 11 too many. The cut must not drop the friend who came
  // last.
  for (int i = 0; i < 110; ++i) {
    newest = enrol("Friend" + std::to_string(i));
    ask(newest, "sendInvite", {{"friend_name", "Ann"}});
    now += 61;
    ask(ann, "getNewInvites");
  }
  const json list = ask(ann, "getAllFriends");
  EXPECT_EQ(list.size(), 100u);
  EXPECT_TRUE(std::ranges::any_of(list, [&](const json& one) { return one["id"] == newest; }));
}

}
