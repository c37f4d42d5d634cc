// Results of online battles: victories, defeats, and disputes in which both players report a victory.
//
// The results are stored in the table `battles`, which belongs to matchmaking.cpp.
#include "server/actions.h"
#include "server/clan_scores.h"
#include "server/leaderboard.h"
#include "server/matchmaking.h"
#include "server/profiles.h"

namespace server {

namespace {

using Record = api::GetBattleData::Answer;

// Whose device has reported a result: the column `is_own_word`.
enum class Source : std::uint8_t { opponent, player };

// Stores a player's result. False: the player isn't in this meeting, or already has a result.
bool endBattle(ServerDatabase& db, std::int64_t meeting, std::int64_t player, BattleResult result,
               Source source, std::array<int, 3> kills = {}) {
  std::int64_t entry = 0;
  Victory victory{.player = player, .kills = kills[0] + kills[1] + kills[2]};
  db.each(
      "SELECT id, clan, war, kind FROM battles WHERE meeting = ? AND player = ? AND result = 0",
      [&](const store::Statement& row) {
        entry = row.integer(0);
        victory.clan = row.integer(1), victory.war = row.integer(2);
        victory.kind = BattleKind(row.integer(3));
      },
      meeting, player);
  if (!entry) return false;
  // Also empties `army` and `general`, to save space. They aren't needed after the battle.
  db.run(
      R"(UPDATE battles SET result = ?, ended = ?, army = '', general = '', vehicles = ?, infantry = ?,
           artillery = ?, is_own_word = ? WHERE id = ?)",
      int(result), db.now(), kills[0], kills[1], kills[2], int(source), entry);
  countBattle(db, player, result == BattleResult::won);
  if (result == BattleResult::won && countsForClan(victory.kind)) addToClanScores(db, victory);
  return true;
}

// True if far more players have had disputes with `player` than with `opponent`. Then `player` is probably
// the one who lies.
bool isOftenDisputed(ServerDatabase& db, std::int64_t player, std::int64_t opponent) {
  constexpr std::int64_t TOLERATED_DISPUTES = 3;
  const auto disputesOf = [&](std::int64_t who) {
    return db.number(
        R"(SELECT count(DISTINCT b.player) FROM battles a JOIN battles b ON b.meeting = a.meeting
             AND b.player <> a.player WHERE a.player = ? AND a.is_disputed = 1)",
        who);
  };
  const std::int64_t disputes = disputesOf(player);
  return disputes > TOLERATED_DISPUTES && disputes > 2 * disputesOf(opponent);
}

// Handles a battle in which both players report a victory. The server can't know who has won, so the battle
// counts for neither player. But if only one of the players often has such disputes, that player loses.
// False: there is no dispute.
bool resolveDispute(ServerDatabase& db, const Meeting& meeting, std::int64_t player, std::int64_t other,
                    const std::array<int, 3>& kills) {
  const auto has = [&](std::int64_t who, BattleResult result, Source source) {
    return db.number(
        "SELECT count(*) FROM battles WHERE meeting = ? AND player = ? AND result = ? AND is_own_word = ?",
        meeting.id, who, int(result), int(source));
  };
  if (!has(player, BattleResult::lost, Source::opponent) || !has(other, BattleResult::won, Source::player))
    return false;
  if (db.number("SELECT max(is_disputed) FROM battles WHERE meeting = ?", meeting.id)) return true;
  db.run("UPDATE battles SET is_disputed = 1 WHERE meeting = ?", meeting.id);
  if (isOftenDisputed(db, player, other)) return true;
  struct Ended {
    Victory counted;
    std::int64_t at;
    bool isWon;
  };
  std::vector<Ended> both;
  db.each(
      R"(SELECT player, clan, war, kind, vehicles + infantry + artillery, ended, result FROM battles
           WHERE meeting = ?)",
      [&](const store::Statement& row) {
        both.push_back({{row.integer(0), row.integer(1), row.integer(2), BattleKind(row.integer(3)),
                         int(row.integer(4))},
                        row.integer(5),
                        row.integer(6) == int(BattleResult::won)});
      },
      meeting.id);
  for (const Ended& one : both) {
    revertBattle(db, one.counted.player, one.isWon, one.at);
    if (one.isWon && countsForClan(one.counted.kind)) takeFromClanScores(db, one.counted, one.at);
  }
  const bool hasWon = isOftenDisputed(db, other, player);
  db.run("UPDATE battles SET result = ? WHERE meeting = ?",
         int(hasWon ? BattleResult::open : BattleResult::disputed), meeting.id);
  if (hasWon) {
    endBattle(db, meeting.id, player, BattleResult::won, Source::player, kills);
    endBattle(db, meeting.id, other, BattleResult::lost, Source::opponent);
  }
  return true;
}

// False if the battle was too short for a real victory. The report may arrive late, so the end of the battle
// is unknown. But the battle ended before the player's next search.
bool hasPlausibleLength(ServerDatabase& db, std::int64_t player, const Meeting& meeting) {
  if (db.isEmbedded) return true;  // there is nobody to cheat
  // In seconds. A battle against a human can be shorter, because the opponent may surrender at once.
  const std::int64_t shortest = isHuman(meeting.guest) ? 10 : 30;
  const std::int64_t next = db.number(
      R"(SELECT coalesce(min(made), ?) FROM battles WHERE player = ? AND id >
           (SELECT id FROM battles WHERE player = ? AND meeting = ?))",
      db.now(), player, player, meeting.id);
  return next - meeting.made >= shortest;
}

enum class Opponent : std::uint8_t { loses, isSpared };

// Stores a victory. Also stores the opponent's defeat, because the loser's client normally doesn't report it.
// Only the victory is stored after a tank hunt, which both players fight together, and if the opponent is spared:
// the winner's connection was lost, or the opponent never joined the battle.
void recordVictory(ServerDatabase& db, std::int64_t player, const api::IWin& victory, Opponent opponent) {
  constexpr int MOST_PER_HOUR = 60;  // honest players have fewer victories
  const auto meeting = findMeeting(db, victory.battle);
  if (!meeting || !hasPlausibleLength(db, player, *meeting) ||
      !db.rateLimiter.allows("victories of " + std::to_string(player), MOST_PER_HOUR, HOUR, db.now()))
    return;
  const std::int64_t other = meeting->host == player ? meeting->guest : meeting->host;
  if (isHuman(other) && meeting->ready != Meeting::BOTH) return;  // the battle never began
  const bool isAgainst = isHuman(other) && meeting->gameType == Record::zones && opponent == Opponent::loses;
  if (isAgainst && resolveDispute(db, *meeting, player, other, victory.kills)) return;
  if (endBattle(db, meeting->id, player, BattleResult::won, Source::player, victory.kills) && isAgainst)
    endBattle(db, meeting->id, other, BattleResult::lost, Source::opponent);
}

api::Result<api::IWin> reportVictory(ServerDatabase& db, std::int64_t player, const api::IWin& victory) {
  recordVictory(db, player, victory, Opponent::loses);
  return api::Nothing{};
}
api::Result<api::ICheated> reportLoneVictory(ServerDatabase& db, std::int64_t player,
                                             const api::ICheated& report) {
  recordVictory(db, player, report.victory, Opponent::isSpared);
  return api::Nothing{};
}

api::Result<api::BotFail> reportDefeat(ServerDatabase& db, std::int64_t player, const api::BotFail& report) {
  endBattle(db, report.battle, player, BattleResult::lost, Source::player);
  return api::Nothing{};
}

// The player's last hunt without a result.
std::int64_t openHuntOf(ServerDatabase& db, std::int64_t player) {
  return db.number(R"(SELECT m.id FROM battles b JOIN meetings m ON m.id = b.meeting WHERE b.player = ?
                     AND b.result = 0 AND m.game_type = ? ORDER BY b.id DESC LIMIT 1)",
                   player, int(Record::hunt));
}

api::Result<api::ZevoFail> reportLostHunt(ServerDatabase& db, std::int64_t player,
                                          const api::ZevoFail& report) {
  endBattle(db, report.battle ? report.battle : openHuntOf(db, player), player, BattleResult::lost,
            Source::player);
  return api::Nothing{};
}

}

static void addActions(Actions& actions) {
  actions.add<api::IWin>(reportVictory);
  actions.add<api::ICheated>(reportLoneVictory);
  actions.add<api::BotFail>(reportDefeat);
  actions.add<api::ZevoFail>(reportLostHunt);
}
const Feature BATTLE_RESULTS{"", addActions};

}
