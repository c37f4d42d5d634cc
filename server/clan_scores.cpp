#include "server/clan_scores.h"

#include <algorithm>

#include "server/actions.h"
#include "server/clans.h"
#include "server/matchmaking.h"
#include "server/profiles.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS clan_points (
    period INT, start INT, clan INT, wins INT, points INT, PRIMARY KEY (period, start, clan)) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS clan_points_best ON clan_points (period, start, points);
  CREATE TABLE IF NOT EXISTS war_scores (
    war INT, clan INT, player INT, wins INT, points INT, reached INT DEFAULT 0,
    PRIMARY KEY (war, clan, player)) WITHOUT ROWID;
  DROP INDEX IF EXISTS war_scores_best;
  CREATE INDEX IF NOT EXISTS war_scores_order ON war_scores (war, wins DESC, points DESC, reached);
  CREATE TABLE IF NOT EXISTS war_clans (
    war INT, clan INT, wins INT, points INT, reached INT DEFAULT 0, PRIMARY KEY (war, clan)) WITHOUT ROWID;
  DROP INDEX IF EXISTS war_clans_best;
  CREATE INDEX IF NOT EXISTS war_clans_order ON war_clans (war, points DESC, wins DESC, reached);
)";

namespace {

// Only one in eight victories of bots counts for their clan. So a player who is alone in a clan needs about
// five victories a day to beat the bots' clans in a war.
constexpr int BOT_VICTORIES_FOR_ONE = 8;
// A victory brings POINTS_FOR_VICTORY, and one more point for every KILLS_FOR_POINT destroyed units. Only the
// first MOST_KILLS units count.
constexpr int POINTS_FOR_VICTORY = 10, KILLS_FOR_POINT = 5, MOST_KILLS = 50;

std::int64_t startOf(ClanPeriod period, std::int64_t now) {
  return period == ClanPeriod::total ? 0
         : period == ClanPeriod::day ? now / DAY * DAY
                                     : startOfWeek(weekOf(now));
}

// The time until which victories of bots count in a war.
std::int64_t endOf(ServerDatabase& db, const War& war) { return std::min(war.end, db.now()); }

std::map<std::int64_t, ClanScore> botScores(ServerDatabase& db, std::int64_t from, std::int64_t to) {
  std::map<std::int64_t, ClanScore> scores;
  db.each(
      "SELECT player, clan FROM members WHERE player BETWEEN ? AND ?",
      [&](const store::Statement& row) {
        const int number = int(row.integer(0) - FIRST_BOT);
        scores[row.integer(1)].wins += winsBetween(bot(number), number, from, to);
      },
      FIRST_BOT, LAST_BOT);
  for (auto& [clan, score] : scores) {
    const std::int64_t wins = score.wins;
    score = {clan, wins / BOT_VICTORIES_FOR_ONE, wins * (POINTS_FOR_VICTORY + 3) / BOT_VICTORIES_FOR_ONE};
  }
  return scores;
}

std::map<std::int64_t, ClanScore> botScores(ServerDatabase& db, ClanPeriod period) {
  constexpr std::int64_t TOTAL_TIME = 8 * WEEK;  // older victories of bots don't count
  const std::int64_t now = db.now();
  return botScores(db, period == ClanPeriod::total ? now - TOTAL_TIME : startOf(period, now), now);
}

auto rankOf(const ClanScore& score) {  // as a sort key: the lowest is the best
  return std::tuple(-score.points, -score.wins, score.reached, score.clan);
}

void sortFighters(std::vector<Fighter>& fighters) {
  std::ranges::stable_sort(
      fighters, {}, [](const Fighter& one) { return std::tuple(-one.wins, -one.points, one.reached); });
}

// Adds the computed scores of bots to the stored scores of their clans. Returns the best
// clans, no more than `most`.
std::vector<ClanScore> merged(std::vector<ClanScore> counted, std::map<std::int64_t, ClanScore> bots,
                              const std::function<ClanScore(std::int64_t clan)>& countedOf, int most) {
  std::erase_if(counted, [&](const ClanScore& score) { return bots.contains(score.clan); });
  for (auto& [clan, score] : bots) {
    const ClanScore more = countedOf(clan);
    counted.push_back({clan, score.wins + more.wins, score.points + more.points});
  }
  std::ranges::sort(counted, {}, rankOf);
  counted.resize(std::min(counted.size(), std::size_t(most)));
  return counted;
}

ClanScore countedOf(ServerDatabase& db, ClanPeriod period, std::int64_t clan) {
  ClanScore score{clan};
  db.each(
      "SELECT wins, points FROM clan_points WHERE period = ? AND start = ? AND clan = ?",
      [&](const store::Statement& row) { score = {clan, row.integer(0), row.integer(1)}; }, int(period),
      startOf(period, db.now()), clan);
  return score;
}

ClanScore countedOf(ServerDatabase& db, const War& war, std::int64_t clan) {
  ClanScore score{clan};
  db.each(
      "SELECT wins, points, reached FROM war_clans WHERE war = ? AND clan = ?",
      [&](const store::Statement& row) { score = {clan, row.integer(0), row.integer(1), row.integer(2)}; },
      war.id, clan);
  return score;
}

const auto readScore = [](std::vector<ClanScore>& to) {
  return
      [&to](const store::Statement& row) { to.push_back({row.integer(0), row.integer(1), row.integer(2)}); };
};

}

// --- counting

namespace {
int pointsFor(const Victory& victory) {
  return POINTS_FOR_VICTORY + std::min(victory.kills, MOST_KILLS) / KILLS_FOR_POINT;
}

// Sets the clan to 0 if it doesn't exist any more, and the war to 0 if it was over at `then`.
Victory countedAt(ServerDatabase& db, Victory victory, std::int64_t then) {
  if (!db.number("SELECT 1 FROM clans WHERE id = ?", victory.clan)) victory.clan = 0;
  if (victory.war < warAt(then).id) victory.war = 0;  // the prizes of that war may have been given already
  return victory;
}
bool isOfClanWar(const Victory& victory) { return victory.kind == BattleKind::clanWar && victory.war; }

// The clan in the victory's row of war_scores. In the battle of the best it is 0, so a player who changes
// clans still has all victories in one row.
std::int64_t scoredClan(const Victory& victory) {
  return warOf(victory.war).kind == Contest::best ? 0 : victory.clan;
}
}

namespace {

// Deletes a few scores of past days, weeks and wars. All at once would take too long.
void deleteOldScores(ServerDatabase& db) {
  constexpr std::int64_t KEPT_WARS = 8;
  const auto remove = [&](const std::string& table, const std::string& key, const char* old,
                          const auto&... values) {
    db.run("DELETE FROM " + table + " WHERE (" + key + ") IN (SELECT " + key + " FROM " + table + " WHERE " +
               old + " LIMIT 3)",
           values...);
  };
  const std::int64_t now = db.now(), oldest = warAt(now).id - KEPT_WARS;
  remove("war_scores", "war, clan, player", "war < ?", oldest);
  remove("war_clans", "war, clan", "war < ?", oldest);
  for (const ClanPeriod period : {ClanPeriod::day, ClanPeriod::week})
    remove("clan_points", "period, start, clan", "period = ? AND start < ?", int(period),
           startOf(period, now));
}

}

void addToClanScores(ServerDatabase& db, const Victory& reported) {
  deleteOldScores(db);
  const Victory victory = countedAt(db, reported, db.now());
  const int points = pointsFor(victory);
  const bool isWar = isOfClanWar(victory);
  if (victory.clan)
    for (const ClanPeriod period : {ClanPeriod::day, ClanPeriod::week, ClanPeriod::total})
      db.run(
          R"(INSERT INTO clan_points (period, start, clan, wins, points) VALUES (?, ?, ?, ?, ?)
               ON CONFLICT DO UPDATE SET wins = wins + excluded.wins, points = points + excluded.points)",
          int(period), startOf(period, db.now()), victory.clan, int(isWar), points);
  if (!victory.war) return;
  db.run(
      R"(INSERT INTO war_scores (war, clan, player, wins, points, reached) VALUES (?, ?, ?, 1, ?, ?)
           ON CONFLICT DO UPDATE
           SET wins = wins + 1, points = points + excluded.points, reached = excluded.reached)",
      victory.war, scoredClan(victory), victory.player, points, db.now());
  if (victory.clan)
    db.run(
        R"(INSERT INTO war_clans (war, clan, wins, points, reached) VALUES (?, ?, 1, ?, ?)
             ON CONFLICT DO UPDATE
             SET wins = wins + 1, points = points + excluded.points, reached = excluded.reached)",
        victory.war, victory.clan, points, db.now());
}

void takeFromClanScores(ServerDatabase& db, const Victory& reported, std::int64_t ended) {
  const Victory victory = countedAt(db, reported, ended);
  const int points = pointsFor(victory);
  for (const ClanPeriod period : {ClanPeriod::day, ClanPeriod::week, ClanPeriod::total})
    db.run(
        R"(UPDATE clan_points SET wins = wins - ?, points = points - ? WHERE period = ? AND start = ?
             AND clan = ?)",
        int(isOfClanWar(victory)), points, int(period), startOf(period, ended), victory.clan);
  if (!victory.war) return;
  db.run(
      "UPDATE war_scores SET wins = wins - 1, points = points - ? WHERE war = ? AND clan = ? AND player = ?",
      points, victory.war, scoredClan(victory), victory.player);
  db.run("UPDATE war_clans SET wins = wins - 1, points = points - ? WHERE war = ? AND clan = ?", points,
         victory.war, victory.clan);
}

std::int64_t spendVictory(ServerDatabase& db, std::int64_t player, std::int64_t clan, int points) {
  if (!clan || points < 1) return 0;
  std::int64_t battle = 0;
  db.each(
      R"(SELECT id, kind FROM battles WHERE player = ? AND made > ? AND result = ? AND clan IN (0, ?)
           AND points = 0 ORDER BY made)",
      [&](const store::Statement& row) {
        if (countsForClan(BattleKind(row.integer(1)))) battle = row.integer(0);
      },
      player, db.now() - WEEK, int(BattleResult::won), clan);
  if (battle) db.run("UPDATE battles SET points = ? WHERE id = ?", points, battle);
  return battle;
}

// --- rankings

std::vector<ClanScore> bestClans(ServerDatabase& db, ClanPeriod period, int most) {
  std::vector<ClanScore> counted;
  db.each(
      R"(SELECT clan, wins, points FROM clan_points WHERE period = ? AND start = ? ORDER BY points DESC
           LIMIT ?)",
      readScore(counted), int(period), startOf(period, db.now()), most + BOT_COUNT);
  return merged(
      std::move(counted), botScores(db, period),
      [&](std::int64_t clan) { return countedOf(db, period, clan); }, most);
}

ClanScore scoreOf(ServerDatabase& db, ClanPeriod period, std::int64_t clan) {
  ClanScore score = countedOf(db, period, clan);
  const auto bots = botScores(db, period);
  if (const auto found = bots.find(clan); found != bots.end()) {
    score.wins += found->second.wins;
    score.points += found->second.points;
  }
  return score;
}

std::vector<ClanScore> bestClans(ServerDatabase& db, const War& war, int most) {
  std::vector<ClanScore> counted;
  db.each(
      R"(SELECT clan, wins, points, reached FROM war_clans WHERE war = ?
           ORDER BY points DESC, wins DESC, reached, clan LIMIT ?)",
      [&](const store::Statement& row) {
        counted.push_back({row.integer(0), row.integer(1), row.integer(2), row.integer(3)});
      },
      war.id, most + BOT_COUNT);
  return merged(
      std::move(counted), botScores(db, war.start, endOf(db, war)),
      [&](std::int64_t clan) { return countedOf(db, war, clan); }, most);
}

ClanScore scoreOf(ServerDatabase& db, const War& war, std::int64_t clan) {
  ClanScore score = countedOf(db, war, clan);
  const auto bots = botScores(db, war.start, endOf(db, war));
  if (const auto found = bots.find(clan); found != bots.end())
    score = {clan, score.wins + found->second.wins, score.points + found->second.points};
  return score;
}

int placeOf(ServerDatabase& db, const War& war, const ClanScore& own) {
  std::int64_t better = db.number(
      R"(SELECT count(*) FROM war_clans WHERE war = ?1 AND clan <> ?2 AND points >= ?3
           AND (points > ?3 OR (-wins, reached, clan) < (-?4, ?5, ?2)))",
      war.id, own.clan, own.points, own.wins, own.reached);
  for (const auto& [clan, score] : botScores(db, war.start, endOf(db, war))) {
    const ClanScore counted = countedOf(db, war, clan);
    const ClanScore all{clan, score.wins + counted.wins, score.points + counted.points};
    // True if the query above has already counted this clan.
    const bool isCounted = counted.reached != LAST_AMONG_EQUALS && rankOf(counted) < rankOf(own);
    if (clan != own.clan) better += int(rankOf(all) < rankOf(own)) - int(isCounted);
  }
  return int(better) + 1;
}

std::vector<Fighter> membersByWins(ServerDatabase& db, const War& war, std::int64_t clan) {
  std::vector<Fighter> fighters;
  db.each(
      R"(SELECT m.player, s.wins, s.points, s.reached FROM members m LEFT JOIN war_scores s ON s.war = ?
           AND s.clan = m.clan AND s.player = m.player
           AND NOT EXISTS (SELECT 1 FROM players WHERE id = m.player AND is_banned)
           WHERE m.clan = ? ORDER BY m.post = 0, m.post, m.since)",
      [&](const store::Statement& row) {
        Fighter& one = fighters.emplace_back(
            Fighter{row.integer(0), clan, row.integer(1), row.integer(2), row.integer(3)});
        if (!isBot(one.player)) return;
        const int number = int(one.player - FIRST_BOT);
        one.wins = winsBetween(bot(number), number, war.start, endOf(db, war)) / BOT_VICTORIES_FOR_ONE;
        one.points = one.wins * POINTS_FOR_VICTORY;
        one.reached = LAST_AMONG_EQUALS;
      },
      war.id, clan);
  sortFighters(fighters);
  return fighters;
}

std::vector<Fighter> bestFighters(ServerDatabase& db, const War& war, int most) {
  std::vector<Fighter> fighters;
  db.each(
      R"(SELECT player, wins, points, reached FROM war_scores WHERE war = ?
           AND NOT EXISTS (SELECT 1 FROM players WHERE id = player AND is_banned)
           ORDER BY wins DESC, points DESC, reached LIMIT ?)",
      [&](const store::Statement& row) {
        fighters.push_back({row.integer(0), 0, row.integer(1), row.integer(2), row.integer(3)});
      },
      war.id, most);
  for (int i = 0; i < BOT_COUNT; ++i) {
    const std::int64_t wins = winsBetween(bot(i), i, war.start, endOf(db, war));
    if (wins) fighters.push_back({FIRST_BOT + i, 0, wins, wins * POINTS_FOR_VICTORY});
  }
  sortFighters(fighters);
  fighters.resize(std::min(fighters.size(), std::size_t(most)));
  for (Fighter& one : fighters) one.clan = membershipOf(db, one.player).clan;
  return fighters;
}

std::int64_t victoriesIn(ServerDatabase& db, const War& war, std::int64_t player) {
  return db.number("SELECT sum(wins) FROM war_scores WHERE war = ? AND clan = ? AND player = ?", war.id,
                   membershipOf(db, player).clan, player);
}

void deleteScores(ServerDatabase& db, std::int64_t clan) {
  db.run("DELETE FROM clan_points WHERE clan = ?", clan);
  db.run("DELETE FROM war_clans WHERE clan = ?", clan);
}

const Feature CLAN_SCORES{SCHEMA};

}
