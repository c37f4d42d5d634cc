#include "server/cup.h"

#include <algorithm>

#include "api/tournaments.h"
#include "server/actions.h"
#include "server/dice.h"
#include "server/leaderboard.h"
#include "server/matchmaking.h"
#include "server/profiles.h"
#include "server/wars.h"

namespace server {

constexpr const char* SCHEMA = R"(
  -- `stage`: the last one that has begun. After the final, it is one more than the final's.
  CREATE TABLE IF NOT EXISTS cups (id INTEGER PRIMARY KEY, stage INT);
  CREATE TABLE IF NOT EXISTS cup_players (cup INT, player INT, PRIMARY KEY (cup, player)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS cup_pairs (
    cup INT, stage INT, slot INT, player1 INT, player2 INT, winner INT DEFAULT 0,
    PRIMARY KEY (cup, stage, slot)) WITHOUT ROWID;
)";

namespace {

constexpr int FEWEST_STAGES = 4, MOST_STAGES = 9;

// Such as "1/8" for the stage with eight pairs. The final is "1/1".
std::string nameOf(const CupTime& cup, int stage) {
  return std::string(api::STAGES[std::size(api::STAGES) - 1 - std::size_t(cup.stages) + std::size_t(stage)]);
}

struct Pair {
  int slot = 0;
  std::int64_t players[2] = {}, winner = 0;
};
std::vector<Pair> pairsOf(ServerDatabase& db, std::int64_t cup, int stage) {
  std::vector<Pair> pairs;
  db.each(
      "SELECT slot, player1, player2, winner FROM cup_pairs WHERE cup = ? AND stage = ? ORDER BY slot",
      [&](const store::Statement& row) {
        pairs.push_back({int(row.integer(0)), {row.integer(1), row.integer(2)}, row.integer(3)});
      },
      cup, stage);
  return pairs;
}

struct CupVictory {
  std::int64_t ended = 0, kills = 0;
};
// The player's first victory over the opponent in a stage.
std::optional<CupVictory> victoryOf(ServerDatabase& db, const CupTime& cup, int stage, std::int64_t player,
                                    std::int64_t opponent) {
  std::optional<CupVictory> victory;
  db.each(
      R"(SELECT ended, vehicles + infantry + artillery FROM battles WHERE player = ? AND opponent = ?
           AND kind = ? AND result = ? AND made >= ? AND made < ? ORDER BY id LIMIT 1)",
      [&](const store::Statement& row) { victory = {row.integer(0), row.integer(1)}; }, player, opponent,
      int(BattleKind::cup), int(BattleResult::won), cup.start(stage), cup.start(stage + 1));
  return victory;
}

constexpr std::int64_t LONGEST_BATTLE = 1800;  // seconds, including the search

// True if a battle of this stage may still be running. Its result counts if the search began before the end of
// the stage. So the next stage has to wait for it.
bool hasOpenBattles(ServerDatabase& db, const CupTime& cup, int stage) {
  const std::int64_t end = cup.start(stage + 1);
  return db.now() < end + LONGEST_BATTLE &&
         db.number(
             R"(SELECT 1 FROM cup_pairs p JOIN battles b ON b.player IN (p.player1, p.player2)
                  WHERE p.cup = ? AND p.stage = ? AND b.made >= ? AND b.made < ? AND b.kind = ? AND b.result = 0
                  LIMIT 1)",
             cup.id, stage, end - LONGEST_BATTLE, end, int(BattleKind::cup));
}

// Returns the winner of a pair. A victory counts most, then the number of units destroyed in that battle,
// then the place on the leaderboard. Both players can have a victory, because they don't fight each other: a
// bot always plays instead of the opponent. A player who is paired with a bot needs a victory.
std::int64_t winnerOf(ServerDatabase& db, const CupTime& cup, int stage, const Pair& pair,
                      engine::Random& dice) {
  struct Deeds {
    bool hasWon = false;
    std::int64_t kills = 0, place = 0;
  } deeds[2];
  const bool areBots = isBot(pair.players[0]) && isBot(pair.players[1]);
  for (int i = 0; i < 2; ++i) {
    const std::int64_t player = pair.players[i];
    if (isBot(player)) {
      deeds[i] = {areBots, areBots ? dice.whole(1, botOf(player).winPercentage) : 0, 0};
      continue;
    }
    if (const auto victory = victoryOf(db, cup, stage, player, pair.players[1 - i]))
      deeds[i] = {true, victory->kills};
    deeds[i].place = placeWithWins(db, winsOf(db, player, Period::total), Period::total);
  }
  const auto worth = [](const Deeds& one) { return std::tuple(one.hasWon, one.kills, -one.place); };
  return pair.players[worth(deeds[1]) > worth(deeds[0])];
}

void storePairs(ServerDatabase& db, std::int64_t cup, int stage, const std::vector<std::int64_t>& players) {
  for (std::size_t i = 0; i + 1 < players.size(); i += 2)
    db.run("INSERT INTO cup_pairs (cup, stage, slot, player1, player2) VALUES (?, ?, ?, ?, ?)", cup, stage,
           i / 2 + 1, players[i], players[i + 1]);
}

// Returns the players of stage 1 in random order, at most 2^MOST_STAGES. Bots fill the remaining places.
std::vector<std::int64_t> drawParticipants(ServerDatabase& db, std::int64_t cup) {
  std::vector<std::int64_t> players;
  db.each(
      "SELECT player FROM cup_players WHERE cup = ? ORDER BY player",
      [&](const store::Statement& row) { players.push_back(row.integer(0)); }, cup);
  engine::Random dice = diceFor(cup * 101);
  const auto shuffle = [&dice](std::vector<std::int64_t>& all) {
    for (std::size_t i = all.size(); i > 1; --i)
      std::swap(all[i - 1], all[std::size_t(dice.whole(0, int(i - 1)))]);
  };
  shuffle(players);
  std::size_t places = 1 << FEWEST_STAGES;
  while (places < players.size() && places < 1 << MOST_STAGES) places *= 2;
  players.resize(std::min(players.size(), places));
  while (players.size() < places) {
    const std::int64_t one = FIRST_BOT + dice.whole(0, BOT_COUNT - 1);
    if (players.size() >= BOT_COUNT || std::ranges::find(players, one) == players.end())
      players.push_back(one);
  }
  shuffle(players);
  return players;
}

CupTime cupOf(ServerDatabase& db, std::int64_t id, std::int64_t now) {
  int stages = FEWEST_STAGES;
  for (auto pairs = db.number("SELECT count(*) FROM cup_pairs WHERE cup = ? AND stage = 1", id);
       pairs > 1 << (stages - 1);)
    ++stages;
  return cupAt(now, id, stages);
}
// Returns last week's cup until players can apply for the next one, then this week's.
CupTime cupNow(ServerDatabase& db) {
  const std::int64_t now = db.now(), week = weekOf(now);
  const CupTime last = cupOf(db, week - 1, now);
  return now < last.nextApplications() ? last : cupOf(db, week, now);
}

// Stores the winners of the previous stage and makes the pairs of `stage`. If the previous stage was the final,
// gives its winner the cup's prize instead.
void advance(ServerDatabase& db, const CupTime& cup, int stage) {
  std::vector<std::int64_t> winners;
  if (stage == 1) {
    winners = drawParticipants(db, cup.id);
  } else {
    engine::Random dice = diceFor(cup.id * 101 + stage);
    for (const Pair& pair : pairsOf(db, cup.id, stage - 1)) {
      winners.push_back(winnerOf(db, cup, stage - 1, pair, dice));
      db.run("UPDATE cup_pairs SET winner = ? WHERE cup = ? AND stage = ? AND slot = ?", winners.back(),
             cup.id, stage - 1, pair.slot);
    }
  }
  if (stage <= cup.stages)
    storePairs(db, cup.id, stage, winners);
  else if (!winners.empty() && !isBot(winners[0]))
    addAward(db, winners[0], Contest::cup, cup.id, 1, {{api::ServerPrize::medal, 0, 10}});
  db.run("INSERT OR REPLACE INTO cups (id, stage) VALUES (?, ?)", cup.id, stage);
}

// The last stage that the player has reached, and the number of the player's pair in that stage. Stage 0: the
// player is in no pair.
struct Progress {
  int stage = 0, slot = 0;
  bool isOut = false;
};
Progress progressOf(ServerDatabase& db, std::int64_t cup, std::int64_t player) {
  Progress progress;
  db.each(
      R"(SELECT stage, slot, winner FROM cup_pairs WHERE cup = ?1 AND (player1 = ?2 OR player2 = ?2)
           ORDER BY stage DESC LIMIT 1)",
      [&](const store::Statement& row) {
        progress = {int(row.integer(0)), int(row.integer(1)), row.integer(2) > 0 && row.integer(2) != player};
      },
      cup, player);
  return progress;
}

constexpr int KEPT_CUPS = 5;  // one a week

// The stages that the player has won in each cup. The client gives a prize for each stage.
std::vector<api::GetTournamentInfo::Answer::Won> wonBy(ServerDatabase& db, std::int64_t player) {
  std::vector<api::GetTournamentInfo::Answer::Won> won;
  db.each(
      R"(SELECT cup, count(*) FROM cup_pairs WHERE winner = ?1 AND (player1 = ?1 OR player2 = ?1)
           GROUP BY cup ORDER BY cup)",
      [&](const store::Statement& row) {
        const std::int64_t id = row.integer(0);
        const int before = int(std::size(api::STAGES)) - cupOf(db, id, db.now()).stages;
        won.push_back({id, before + 1, before + int(row.integer(1))});
      },
      player);
  return won;
}

}

std::int64_t nextCupDeadline(ServerDatabase& db) {
  const CupTime cup = cupNow(db);
  if (db.number("SELECT stage FROM cups WHERE id = ?", cup.id) == cup.stage) return cup.end;
  // Battles of the previous stage may still be running, so closeCupStages() has to run again soon.
  constexpr std::int64_t CHECK_INTERVAL = 20;  // seconds
  return std::min(db.now() + CHECK_INTERVAL, cup.start(cup.stage) + LONGEST_BATTLE);
}

void closeCupStages(ServerDatabase& db) {
  const std::int64_t current = cupNow(db).id;
  // Includes earlier cups. If no request came for some time, their last stages are still open.
  std::vector<std::int64_t> cups;
  db.each(
      "SELECT DISTINCT cup FROM cup_players WHERE cup < ? ORDER BY cup",
      [&](const store::Statement& row) { cups.push_back(row.integer(0)); }, current);
  cups.push_back(current);
  // Calls cupOf() again for each stage, because the number of stages is unknown until advance() has made the
  // pairs of stage 1.
  for (const std::int64_t id : cups)
    while (true) {
      const CupTime cup = cupOf(db, id, db.now());
      const int next = int(db.number("SELECT stage FROM cups WHERE id = ?", id)) + 1;
      if (next > cup.stage || hasOpenBattles(db, cup, next - 1)) break;
      advance(db, cup, next);
    }
  // Later cups than the current one were held while the device's date was ahead.
  for (const char* table : {"cup_players WHERE cup", "cup_pairs WHERE cup", "cups WHERE id"})
    db.run("DELETE FROM " + std::string(table) + " NOT BETWEEN ? AND ?", current - KEPT_CUPS, current);
}

std::int64_t cupOpponent(ServerDatabase& db, std::int64_t player) {
  const CupTime cup = cupNow(db);
  if (!cup.isFought()) return 0;
  const std::int64_t opponent = db.number(
      R"(SELECT iif(player1 = ?1, player2, player1) FROM cup_pairs WHERE cup = ?2 AND stage = ?3
           AND (player1 = ?1 OR player2 = ?1))",
      player, cup.id, cup.stage);
  return opponent && !victoryOf(db, cup, cup.stage, player, opponent) ? opponent : 0;
}

void addCupInfo(ServerDatabase& db, std::int64_t player, api::GetMyData::Answer& answer) {
  using enum api::CupState::Phase;
  using enum api::CupState::Participation;
  const std::int64_t now = db.now();
  const CupTime cup = cupNow(db);
  const Progress progress = progressOf(db, cup.id, player);
  const bool hasApplied = db.number("SELECT 1 FROM cup_players WHERE cup = ? AND player = ?", cup.id, player);
  const std::int64_t opponent = cupOpponent(db, player);
  const bool hasWonFinal = progress.stage == cup.stages && !opponent;  // so no stage follows
  answer["tournament_id"] = cup.id;
  answer["tournament_active"] = cup.stage == 0                   ? open
                                : cup.stage < cup.stages         ? running
                                : cup.isFought() && !hasWonFinal ? lastStage
                                                                 : over;
  answer["tournament_participation"] = cup.stage == 0        ? (hasApplied ? takesPart : invited)
                                       : progress.stage == 0 ? none
                                       : progress.isOut      ? isOut
                                                             : takesPart;
  // While battles of the previous stage are still running, the current stage has no pairs.
  const bool isPreviousStageOpen = db.number("SELECT stage FROM cups WHERE id = ?", cup.id) < cup.stage;
  answer.cupStageEnd = cup.stage > cup.stages || isPreviousStageOpen ? 0 : cup.end - now;
  answer["opponent_id"] = opponent;
}

namespace {

// How long ago player `side` of the pair (0 or 1) beat the opponent. "1h" means less than an hour.
// Empty: that player hasn't won.
std::string sinceVictory(ServerDatabase& db, const Pair& pair, int side, const CupTime& cup) {
  const auto victory = victoryOf(db, cup, cup.stage, pair.players[side], pair.players[1 - side]);
  return victory ? std::to_string((db.now() - victory->ended) / HOUR + 1) + "h" : "";
}

// Returns the current stage and the stage before it. In stage 1, returns stages 1 and 2. If a stage has too
// many pairs for the client's window, returns only the part with the player's pair.
//
// While players apply for the next cup, returns stages of the last cup to those who took part in it. The client
// may still have to give them a prize.
api::Result<api::GetTournamentInfo> getCup(ServerDatabase& db, std::int64_t player,
                                           const api::GetTournamentInfo&) {
  const std::int64_t now = db.now();
  CupTime cup = cupNow(db);
  const bool isLastWeeks = cup.stage < 1;
  if (isLastWeeks) cup = cupOf(db, db.number("SELECT max(id) FROM cups WHERE id < ?", cup.id), now);
  const Progress progress = progressOf(db, cup.id, player);
  if (isLastWeeks && !progress.stage) return api::Refused{"it hasn't begun"};
  const int left = std::clamp((isLastWeeks ? progress.stage : cup.stage) - 1, 1, cup.stages - 1);
  api::GetTournamentInfo::Answer answer{.id = cup.id,
                                        .roundEnd = cup.isFought() ? cup.end - now : 0,
                                        .next = isLastWeeks ? 0 : cup.nextApplications() - now,
                                        .target = isLastWeeks ? 0 : cupOpponent(db, player),
                                        .won = wonBy(db, player)};
  constexpr int MOST_PAIRS = 8;  // the left column has at most this many pairs, the next column half as many
  // Index of the player's pair in stage 1. In each further stage, the index is half as large.
  const int firstStageIndex = progress.stage ? (progress.slot - 1) << (progress.stage - 1) : 0;
  std::optional<api::CupStage>* groups[] = {&answer.left, &answer.centre};
  for (int i = 0; i < 2; ++i) {
    api::CupStage& stage = groups[i]->emplace();
    stage.name = nameOf(cup, left + i);
    const int seen = std::min(MOST_PAIRS >> i, 1 << (cup.stages - left - i)),
              first = (firstStageIndex >> (left + i - 1)) / seen * seen;
    stage.pairs.resize(std::size_t(seen));  // pairs that aren't known yet stay empty
    for (const Pair& pair : pairsOf(db, cup.id, left + i)) {
      const int at = pair.slot - 1 - first;
      if (at < 0 || at >= seen) continue;
      api::CupPair& shown =
          stage.pairs[std::size_t(at)] = {pair.players[0], pair.players[1], pair.winner,
                                          cardOf(db, pair.players[0]), cardOf(db, pair.players[1])};
      if (pair.winner) continue;
      shown.card1->hour = sinceVictory(db, pair, 0, cup);
      shown.card2->hour = sinceVictory(db, pair, 1, cup);
    }
  }
  return answer;
}

api::Result<api::JoinTournament> joinCup(ServerDatabase& db, std::int64_t player,
                                         const api::JoinTournament&) {
  const CupTime cup = cupNow(db);
  if (cup.stage == 0) db.run("INSERT OR IGNORE INTO cup_players (cup, player) VALUES (?, ?)", cup.id, player);
  return api::YesNo{db.number("SELECT 1 FROM cup_players WHERE cup = ? AND player = ?", cup.id, player) == 1};
}

}

static void addActions(Actions& actions) {
  actions.add<api::GetTournamentInfo>(getCup);
  actions.add<api::JoinTournament>(joinCup);
}
const Feature CUP{SCHEMA, addActions};

}
