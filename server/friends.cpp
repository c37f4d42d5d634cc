// Friends: invitations, the list of friends, and challenges.
#include "api/friends.h"

#include <algorithm>
#include <set>

#include "api/battles.h"
#include "server/accounts.h"
#include "server/clans.h"
#include "server/leaderboard.h"
#include "server/matchmaking.h"
#include "server/parcels.h"
#include "server/profiles.h"
#include "server/text_filter.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS invites (
    id INTEGER PRIMARY KEY AUTOINCREMENT, sender INT, target INT, made INT, state INT DEFAULT 0,
    shown INT DEFAULT 0, reward INT DEFAULT 0, claimed INT DEFAULT 0, UNIQUE (sender, target));
  CREATE INDEX IF NOT EXISTS invites_to ON invites (target, state);
)";

namespace {

static_assert(int(BattleKind::challenge) == 5, "the index battles_against and its questions name it");
enum State { sent = 0, shown = 1, accepted = 2, declined = 3 };
constexpr std::string_view INVITE = "invitation";

api::Friend describe(ServerDatabase& db, std::int64_t player) {
  const Profile profile = profileOf(db, player).value_or(Profile{});
  // `profile.wins` counts only online battles. The number from the client also counts missions, but may be
  // out of date.
  const std::int64_t wins =
      std::max(profile.wins, db.number("SELECT wins FROM players WHERE id = ?", player));
  return {player, profile.name, int(placeWithWins(db, winsOf(db, player, Period::total), Period::total)),
          int(std::min<std::int64_t>(wins, api::MOST_WINS)), profile.avatar};
}

api::Result<api::GetAllFriends> getFriends(ServerDatabase& db, std::int64_t player,
                                           const api::GetAllFriends&) {
  constexpr int MOST_FRIENDS = 99;  // the client shows 100 players, including this one
  std::vector<std::int64_t> ids{player};
  // The client reports only refusals. So the invitation of a new friend may still be in the state `shown`. If there
  // are too many friends, those who have been away longest are left out.
  db.each(
      R"(SELECT id FROM players WHERE id IN (SELECT target FROM invites WHERE sender = ?1 AND state = ?2
           UNION SELECT sender FROM invites WHERE target = ?1 AND state IN (?2, ?3))
           ORDER BY seen DESC LIMIT ?4)",
      [&](const store::Statement& row) { ids.push_back(row.integer(0)); }, player, int(accepted), int(shown),
      MOST_FRIENDS);
  std::ranges::sort(ids.begin() + 1, ids.end());
  api::GetAllFriends::Answer friends;
  for (const std::int64_t id : ids) friends.push_back(describe(db, id));
  std::ranges::stable_sort(friends, {}, &api::Friend::position);
  return friends;
}

api::Result<api::FindPlayer> findPlayer(ServerDatabase& db, std::int64_t player,
                                        const api::FindPlayer& request) {
  api::FindPlayer::Answer answer{findByName(db, request.name, player)};
  for (int i = 0; i < BOT_COUNT && !answer.player; ++i)
    if (foldCase(bot(i).name) == foldCase(request.name)) answer.player = FIRST_BOT + i;
  return answer;
}

// --- invitations

api::Result<api::SendInvite> invite(ServerDatabase& db, std::int64_t player, const api::SendInvite& request) {
  using Answer = api::SendInvite::Answer;
  constexpr int MOST_PER_DAY = 30;
  const std::int64_t target = findByName(db, request.name, player);
  if (!target) return Answer{Answer::notFound};
  // Deletes refusals that no longer count. A refused player may ask again one day after their invitation: perhaps the
  // other one has only closed the window, which counts as a refusal. The player who refused may invite them at any
  // time.
  db.run(R"(DELETE FROM invites WHERE state = ?1
                 AND ((sender = ?2 AND target = ?3 AND made < ?4) OR (sender = ?3 AND target = ?2)))",
         int(declined), player, target, db.now() - DAY);
  // The target may have invited this player, too. If that invitation hasn't been shown yet, it is accepted
  // without asking: `shown` = 0 tells acceptShown() that it was shown long ago.
  db.run("UPDATE invites SET state = ?, shown = 0 WHERE sender = ? AND target = ? AND state = ?", int(shown),
         target, player, int(sent));
  if (db.number("SELECT 1 FROM invites WHERE (sender = ?1 AND target = ?2) OR (sender = ?2 AND target = ?1)",
                player, target))
    return Answer{Answer::sentBefore};
  if (!db.rateLimiter.allows("invitations of " + std::to_string(player), MOST_PER_DAY, DAY, db.now()))
    return Answer{Answer::refused};
  db.run("INSERT INTO invites (sender, target, made) VALUES (?, ?, ?)", player, target, db.now());
  return Answer{Answer::sent};
}

// Accepts the invitations that were shown to `player` and not declined: the client reports only refusals. Only
// one sender gets a reward for inviting `player`: the first whose invitation is accepted.
void acceptShown(ServerDatabase& db, std::int64_t player) {
  constexpr std::int64_t READING_TIME = 60;  // seconds; the player may still be reading
  std::vector<std::int64_t> invites;
  db.each(
      "SELECT id FROM invites WHERE target = ? AND state = ? AND shown < ? ORDER BY id",
      [&](const store::Statement& row) { invites.push_back(row.integer(0)); }, player, int(shown),
      db.now() - READING_TIME);
  for (const std::int64_t id : invites)
    db.run(
        R"(UPDATE invites
             SET state = ?, reward = NOT EXISTS (SELECT 1 FROM invites WHERE target = ? AND reward = 1)
             WHERE id = ?)",
        int(accepted), player, id);
}

api::Result<api::GetNewInvites> getInvites(ServerDatabase& db, std::int64_t player,
                                           const api::GetNewInvites&) {
  // An invited player who has confirmed may close the game and never come back. So the sender's request accepts the
  // invitation, too, when nobody can still be reading it.
  constexpr std::int64_t LONGEST_READING = 600;
  std::vector<std::int64_t> readers{player};
  db.each(
      "SELECT target FROM invites WHERE sender = ? AND state = ? AND shown < ?",
      [&](const store::Statement& row) { readers.push_back(row.integer(0)); }, player, int(shown),
      db.now() - LONGEST_READING);
  for (const std::int64_t reader : readers) acceptShown(db, reader);
  api::GetNewInvites::Answer invites;
  const auto read = [&](bool isOwn) {
    return [&invites, isOwn](const store::Statement& row) {
      invites.push_back({.id = row.integer(0),
                         .isOwn = isOwn,
                         .isRewarded = row.integer(2) == 1,
                         .other = {.id = row.integer(1)}});
    };
  };
  db.each("SELECT id, sender, 0 FROM invites WHERE target = ? AND state = ? ORDER BY id LIMIT 20",
          read(false), player, int(sent));
  db.each(
      R"(SELECT id, target, reward FROM invites WHERE sender = ?1 AND state = ?2 AND (claimed = 0
           OR id IN (SELECT about FROM parcels WHERE player = ?1 AND kind = ?3))  -- not arrived yet
           ORDER BY id LIMIT 20)",
      read(true), player, int(accepted), INVITE);
  // The client shows only the first entry of the list, so the next request gets the others again.
  if (!invites.empty() && !invites.front().isOwn)
    db.run("UPDATE invites SET state = ?, shown = ? WHERE id = ?", int(shown), db.now(), invites.front().id);
  for (auto& one : invites) one.other = describe(db, one.other.id);
  return invites;
}

// The refusal can come late, because of a bad connection. Then it ends the friendship. If the sender already has the
// medals for it, only the sender is forgotten: nobody may get medals for inviting `player` again.
api::Result<api::DeclineInvite> decline(ServerDatabase& db, std::int64_t player,
                                        const api::DeclineInvite& request) {
  db.run(
      R"(UPDATE invites SET state = ?, sender = iif(reward = 1 AND claimed = 1, NULL, sender)
           WHERE sender = ? AND target = ?)",
      int(declined), request.player, player);
  return api::Nothing{};
}

api::Result<api::ProcessReward> takeReward(ServerDatabase& db, std::int64_t player,
                                           const api::ProcessReward& request) {
  api::ProcessReward::Answer answer;
  db.each(
      "SELECT reward FROM invites WHERE id = ? AND sender = ? AND state = ? AND claimed = 0",
      [&](const store::Statement& row) { answer = {{1}, row.integer(0) == 1}; }, request.invite, player,
      int(accepted));
  if (answer.isYes()) db.run("UPDATE invites SET claimed = 1 WHERE id = ?", request.invite);
  return answer;
}

// --- challenges

// Returns the challenges of the last week. If the player didn't come, a bot fought instead. Such a challenge
// is also in `active`, until the player fights against the challenger.
api::Result<api::GetDuels> getDuels(ServerDatabase& db, std::int64_t player, const api::GetDuels&) {
  constexpr int SHOWN_CHALLENGES = 20;
  const std::int64_t since = db.now() - 7 * DAY;
  struct Row {
    std::int64_t made = 0, enemy = 0;
    bool isWon = false;
  };
  std::vector<Row> own, others;
  db.each(
      R"(SELECT made, opponent, result FROM battles WHERE player = ? AND made > ? AND kind = 5
           AND result IN (?, ?) ORDER BY made DESC LIMIT ?)",
      [&](const store::Statement& row) {
        own.push_back({row.integer(0), row.integer(1), row.integer(2) == int(BattleResult::won)});
      },
      player, since, int(BattleResult::won), int(BattleResult::lost), SHOWN_CHALLENGES);
  db.each(
      R"(SELECT made, player, result FROM battles WHERE opponent = ?1 AND made > ?2 AND kind = 5
           AND result > 0 AND meeting NOT IN (SELECT meeting FROM battles WHERE player = ?1)
           ORDER BY made DESC LIMIT ?3)",  // only challenges to which the player didn't come
      [&](const store::Statement& row) {
        others.push_back({row.integer(0), row.integer(1), row.integer(2) == int(BattleResult::lost)});
      },
      player, since, SHOWN_CHALLENGES);
  const auto describe = [&](const Row& row) {
    const Profile enemy = profileOf(db, row.enemy).value_or(Profile{});
    api::BattleGeneral general;
    db.each(
        "SELECT general FROM armies WHERE player = ?",
        [&](const store::Statement& army) { api::read(army.text(0), general); }, row.enemy);
    return api::GetDuels::Duel{
        int(row.isWon), row.enemy, {enemy.name, logoOf(db, row.enemy), general.id, enemy.stars}};
  };
  api::GetDuels::Answer answer;
  std::set<std::int64_t> answered;
  const auto add = [&](const store::Statement& row) {
    if (!answered.insert(row.integer(0)).second) return;
    answer.active.push_back(describe({.enemy = row.integer(0)}));
    answer.active.back().isWaiting = true;
  };
  // First the challengers who are searching now: if the player accepts soon, both meet in one battle. They
  // are sorted by id, so that the list keeps its order when a challenger repeats the search.
  db.each(
      R"(SELECT host FROM meetings WHERE guest = 0 AND target = ? AND kind = 5 AND made > ?
           ORDER BY host LIMIT ?)",
      add, player, db.now() - LONGEST_SEARCH, SHOWN_CHALLENGES);
  for (const Row& challenge : others) {
    const bool isOpen = std::ranges::none_of(
        own, [&](const Row& row) { return row.enemy == challenge.enemy && row.made >= challenge.made; });
    if (isOpen && answered.insert(challenge.enemy).second) answer.active.push_back(describe(challenge));
  }
  own.insert(own.end(), others.begin(), others.end());
  std::ranges::stable_sort(own, std::greater{}, &Row::made);
  own.resize(std::min<std::size_t>(own.size(), SHOWN_CHALLENGES));
  for (const Row& row : own) answer.history.push_back(describe(row));
  return answer;
}

}

static void addActions(Actions& actions) {
  actions.add<api::GetAllFriends>(getFriends);
  actions.add<api::FindPlayer>(findPlayer);
  actions.add<api::SendInvite>(invite);
  actions.add<api::GetNewInvites>(getInvites);
  actions.add<api::DeclineInvite>(decline);
  actions.addWithGoods<api::ProcessReward>(INVITE, &api::ProcessReward::invite, takeReward);
  actions.add<api::GetDuels>(getDuels);
}
const Feature FRIENDS{SCHEMA, addActions};

}
