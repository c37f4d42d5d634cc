#include "server/cup.h"

#include <algorithm>

#include "api/tournaments.h"
#include "server/actions.h"
#include "server/people.h"
#include "server/standing.h"
#include "server/wars.h"

namespace server {

constexpr const char* TABLES = R"(
  CREATE TABLE IF NOT EXISTS cups (id INTEGER PRIMARY KEY, stage INT);  -- the stage whose pairs are drawn
  CREATE TABLE IF NOT EXISTS cup_players (cup INT, player INT, applied INT, PRIMARY KEY (cup, player)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS cup_pairs (
    cup INT, stage INT, slot INT, player1 INT, player2 INT, winner INT DEFAULT 0,
    PRIMARY KEY (cup, stage, slot)) WITHOUT ROWID;
)";

namespace {

constexpr int PLACES = 1 << CUP_STAGES, FIRST_STAGE = 5;  // of api::STAGES: "1/8"

struct Pair {
  int slot = 0;
  std::int64_t players[2] = {}, winner = 0;
};
std::vector<Pair> pairsOf(World& world, std::int64_t cup, int stage) {
  std::vector<Pair> pairs;
  world.each(
      "SELECT slot, player1, player2, winner FROM cup_pairs WHERE cup = ? AND stage = ? ORDER BY slot",
      [&](const store::Statement& row) {
        pairs.push_back({int(row.integer(0)), {row.integer(1), row.integer(2)}, row.integer(3)});
      },
      cup, stage);
  return pairs;
}

core::Random diceOf(std::int64_t cup, int stage) {
  core::Random dice(std::uint64_t(cup) * 101 + std::uint64_t(stage));
  dice.next();
  return dice;
}

// Who goes on. One victory beats none; of two winners the one who destroyed more; where nobody has fought,
// the better place in the list of all. Commanders don't fight against people who stay away: they just go on.
std::int64_t winnerOf(World& world, const Pair& pair, std::int64_t from, std::int64_t to,
                      core::Random& dice) {
  struct Deeds {
    std::int64_t wins = 0, kills = 0, place = 0;
  } deeds[2];
  const bool isCommanders = isCommander(pair.players[0]) && isCommander(pair.players[1]);
  for (int i = 0; i < 2; ++i) {
    const std::int64_t player = pair.players[i];
    if (isCommander(player)) {
      deeds[i] = {isCommanders, isCommanders ? dice.whole(1, commander(player).skill) : 0, 0};
      continue;
    }
    world.each(
        R"(SELECT count(*), sum(vehicles + infantry + artillery) FROM battles WHERE player = ?
             AND made BETWEEN ? AND ? AND result = 1 AND kind = ? AND opponent = ?)",
        [&](const store::Statement& row) {
          deeds[i] = {std::min<std::int64_t>(row.integer(0), 1), row.integer(1), 0};
        },
        player, from, to - 1, int(BattleKind::cup), pair.players[1 - i]);
    deeds[i].place = placeOf(world, winsOf(world, player, Period::total), Period::total);
  }
  const auto worth = [](const Deeds& one) { return std::tuple(one.wins, one.kills, -one.place); };
  return pair.players[worth(deeds[1]) > worth(deeds[0])];
}

void draw(World& world, std::int64_t cup, int stage, const std::vector<std::int64_t>& players) {
  for (std::size_t i = 0; i + 1 < players.size(); i += 2)
    world.run("INSERT INTO cup_pairs (cup, stage, slot, player1, player2) VALUES (?, ?, ?, ?, ?)", cup, stage,
              i / 2 + 1, players[i], players[i + 1]);
}

std::vector<std::int64_t> field(World& world, std::int64_t cup) {
  std::vector<std::int64_t> players;
  world.each(
      "SELECT player FROM cup_players WHERE cup = ? ORDER BY applied LIMIT ?",
      [&](const store::Statement& row) { players.push_back(row.integer(0)); }, cup, PLACES);
  core::Random dice = diceOf(cup, 0);
  while (players.size() < PLACES) {
    const std::int64_t one = FIRST_COMMANDER + dice.whole(0, RIVALS - 1);
    if (std::ranges::find(players, one) == players.end()) players.push_back(one);
  }
  for (std::size_t i = players.size() - 1; i > 0; --i)
    std::swap(players[i], players[std::size_t(dice.whole(0, int(i)))]);
  return players;
}

// Ends the stage that was fought and draws the next one.
void advance(World& world, std::int64_t cup, int stage) {
  std::vector<std::int64_t> winners;
  if (stage == 1) {
    winners = field(world, cup);
  } else {
    const std::int64_t end = CupTime{.id = cup}.start() + (stage - 1) * DAY;
    core::Random dice = diceOf(cup, stage);
    for (const Pair& pair : pairsOf(world, cup, stage - 1)) {
      winners.push_back(winnerOf(world, pair, end - DAY, end, dice));
      world.run("UPDATE cup_pairs SET winner = ? WHERE cup = ? AND stage = ? AND slot = ?", winners.back(),
                cup, stage - 1, pair.slot);
    }
  }
  if (stage <= CUP_STAGES)
    draw(world, cup, stage, winners);
  else if (!winners.empty() && !isCommander(winners[0]))
    addAward(world, winners[0], WarKind::champ, 1, {{api::ServerPrize::medal, 0, 10}});
  world.run("INSERT OR REPLACE INTO cups VALUES (?, ?)", cup, stage);
}

bool takesPart(World& world, std::int64_t cup, std::int64_t player) {
  return world.number("SELECT 1 FROM cup_players WHERE cup = ? AND player = ?", cup, player);
}

}

void settleCups(World& world) {
  constexpr std::int64_t KEPT = 4;
  const CupTime now = cupAt(world.now());
  std::vector<std::int64_t> open;  // earlier ones, too, if the server has slept
  world.each(
      R"(SELECT DISTINCT cup FROM cup_players WHERE cup < ?
           AND NOT EXISTS (SELECT 1 FROM cups WHERE id = cup AND stage > ?) ORDER BY cup)",
      [&](const store::Statement& row) { open.push_back(row.integer(0)); }, now.id, CUP_STAGES);
  open.push_back(now.id);
  for (const std::int64_t cup : open) {
    const int last = cup < now.id ? CUP_STAGES + 1 : std::min(now.stage, CUP_STAGES + 1);
    for (int stage = int(world.number("SELECT stage FROM cups WHERE id = ?", cup)) + 1; stage <= last;
         ++stage)
      advance(world, cup, stage);
  }
  for (const char* table : {"cup_players WHERE cup", "cup_pairs WHERE cup", "cups WHERE id"})
    world.run("DELETE FROM " + std::string(table) + " < ?", now.id - KEPT);
}

std::int64_t cupOpponent(World& world, std::int64_t player) {
  const CupTime cup = cupAt(world.now());
  if (cup.stage < 1 || cup.stage > CUP_STAGES) return 0;
  return world.number(
      R"(SELECT iif(player1 = ?, player2, player1) FROM cup_pairs WHERE cup = ? AND stage = ?
           AND (player1 = ? OR player2 = ?))",
      player, cup.id, cup.stage, player, player);
}

void tellCup(World& world, std::int64_t player, api::GetMyData::Answer& answer) {
  enum { open = 1, running = 3, last = 4, over = 5 };
  enum { invited = 1, takesPartIn = 2, out = 3 };
  const std::int64_t now = world.now();
  const CupTime cup = cupAt(now);
  const std::int64_t opponent = cupOpponent(world, player);
  const bool isIn = takesPart(world, cup.id, player),
             hasLost = world.number(
                 R"(SELECT 1 FROM cup_pairs WHERE cup = ? AND winner > 0 AND winner <> ?
                      AND (player1 = ? OR player2 = ?))",
                 cup.id, player, player, player);
  answer["tournament_id"] = cup.id;
  answer["tournament_active"] = int(cup.stage == 0            ? open
                                    : cup.stage < CUP_STAGES  ? running
                                    : cup.stage == CUP_STAGES ? last
                                                              : over);
  answer["tournament_participation"] = int(cup.stage == 0 ? (isIn ? takesPartIn : invited)
                                           : !isIn        ? 0
                                           : hasLost      ? out
                                                          : takesPartIn);
  answer.tournamentStart = cup.stage > CUP_STAGES ? 0 : cup.end - now;
  answer["opponent_id"] = opponent;
}

namespace {

// While a pair is open: how long ago this one of them has won.
std::string sinceVictory(World& world, const Pair& pair, int side, const CupTime& cup) {
  constexpr int HOUR = 3600;
  const std::int64_t won = world.number(
      "SELECT ended FROM battles WHERE player = ? AND opponent = ? AND made >= ? AND result = 1 AND kind = ?",
      pair.players[side], pair.players[1 - side], cup.end - DAY, int(BattleKind::cup));
  return won ? std::to_string((world.now() - won) / HOUR + 1) + "h" : "";
}

api::Result<api::GetTournamentInfo> getCup(World& world, std::int64_t player, const api::GetTournamentInfo&) {
  const std::int64_t now = world.now();
  const CupTime cup = cupAt(now);
  if (cup.stage < 1) return api::Refused{"it hasn't begun"};
  const int left = std::min(cup.stage, CUP_STAGES - 1);
  api::GetTournamentInfo::Answer answer{.id = cup.id,
                                        .roundEnd = cup.stage > CUP_STAGES ? 0 : cup.end - now,
                                        .target = cupOpponent(world, player)};
  std::optional<api::Stage>* groups[] = {&answer.left, &answer.centre};
  for (int i = 0; i < 2; ++i) {
    api::Stage& stage = groups[i]->emplace();
    stage.name = api::STAGES[FIRST_STAGE + left + i - 1];
    for (const Pair& pair : pairsOf(world, cup.id, left + i)) {
      api::Pair& shown =
          stage.pairs.emplace_back(pair.players[0], pair.players[1], pair.winner,
                                   cardOf(world, pair.players[0]), cardOf(world, pair.players[1]));
      if (pair.winner) continue;
      shown.card1->hour = sinceVictory(world, pair, 0, cup);
      shown.card2->hour = sinceVictory(world, pair, 1, cup);
    }
    stage.pairs.resize(std::size_t(PLACES >> (left + i)));  // those that aren't drawn yet stand empty
  }
  return answer;
}

api::Result<api::JoinTournament> joinCup(World& world, std::int64_t player, const api::JoinTournament&) {
  const CupTime cup = cupAt(world.now());
  if (takesPart(world, cup.id, player)) return api::Verdict{1};
  if (cup.stage > 0 || world.number("SELECT count(*) FROM cup_players WHERE cup = ?", cup.id) >= PLACES)
    return api::Verdict{0};
  world.run("INSERT INTO cup_players VALUES (?, ?, ?)", cup.id, player, world.now());
  return api::Verdict{1};
}

}

static void addActions(Actions& actions) {
  actions.add<api::GetTournamentInfo>(getCup);
  actions.add<api::JoinTournament>(joinCup);
}
const Subject CUP{TABLES, addActions};

}
