#include "server/wars.h"

#include <algorithm>

#include "core/tuning.h"
#include "server/clans.h"
#include "server/parcels.h"
#include "server/people.h"

namespace server {

const char* const WAR_TABLES = R"(
  CREATE TABLE IF NOT EXISTS clan_points (
    period INT, start INT, clan INT, wins INT, points INT, PRIMARY KEY (period, start, clan)) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS clan_points_best ON clan_points (period, start, points);
  CREATE TABLE IF NOT EXISTS war_scores (
    war INT, clan INT, player INT, wins INT, points INT, PRIMARY KEY (war, clan, player)) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS war_scores_best ON war_scores (war, wins);
  CREATE TABLE IF NOT EXISTS war_clans (
    war INT, clan INT, wins INT, points INT, PRIMARY KEY (war, clan)) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS war_clans_best ON war_clans (war, points);
  CREATE TABLE IF NOT EXISTS wars (id INTEGER PRIMARY KEY, kind INT, winner INT, winner_name TEXT);  -- settled ones
  CREATE TABLE IF NOT EXISTS awards (
    id INTEGER PRIMARY KEY AUTOINCREMENT, player INT, battle_type INT, place INT, prizes TEXT, taken INT DEFAULT 0);
  CREATE INDEX IF NOT EXISTS awards_of_player ON awards (player, taken);
)";

namespace {

// Commanders have other things to do, too: so many of their victories make one for their clan. Otherwise a
// player who founds a clan alone would never win a war.
constexpr int FOR_THE_CLAN = 4;
constexpr int VICTORY = 10, KILLS_FOR_POINT = 5, MOST_KILLS = 50;  // points of a victory, and for its kills

std::int64_t startOf(ClanPeriod period, std::int64_t now) {
  return period == ClanPeriod::total ? 0
         : period == ClanPeriod::day ? now / DAY * DAY
                                     : startOfWeek(weekOf(now));
}

// What the commanders do for their clans from one moment to another, by clan.
std::map<std::int64_t, ClanScore> commandersScores(World& world, std::int64_t from, std::int64_t to) {
  std::map<std::int64_t, ClanScore> scores;
  world.each(
      "SELECT player, clan FROM members WHERE player BETWEEN ? AND ?",
      [&](const store::Statement& row) {
        const int number = int(row.integer(0) - FIRST_COMMANDER);
        const std::int64_t wins = winsBetween(rival(number), number, from, to) / FOR_THE_CLAN;
        ClanScore& score = scores[row.integer(1)];
        score.clan = row.integer(1);
        score.wins += wins;
        score.points += wins * (VICTORY + 3);
      },
      FIRST_COMMANDER, FIRST_COMMANDER + RIVALS - 1);
  return scores;
}

std::map<std::int64_t, ClanScore> commandersScores(World& world, ClanPeriod period) {
  constexpr std::int64_t ALL = 8 * WEEK;  // what they did before is forgotten
  const std::int64_t now = world.now();
  return commandersScores(world, period == ClanPeriod::total ? now - ALL : startOf(period, now), now);
}

// Counted scores and those of the commanders in one list.
std::vector<ClanScore> merged(std::vector<ClanScore> counted, std::map<std::int64_t, ClanScore> commanders,
                              const std::function<ClanScore(std::int64_t clan)>& countedOf, int most) {
  std::erase_if(counted, [&](const ClanScore& score) { return commanders.contains(score.clan); });
  for (auto& [clan, score] : commanders) {
    const ClanScore more = countedOf(clan);
    counted.push_back({clan, score.wins + more.wins, score.points + more.points});
  }
  std::ranges::stable_sort(counted, [](const ClanScore& a, const ClanScore& b) {
    return std::tuple(-a.points, -a.wins, a.clan) < std::tuple(-b.points, -b.wins, b.clan);
  });
  counted.resize(std::min(counted.size(), std::size_t(most)));
  return counted;
}

ClanScore countedOf(World& world, ClanPeriod period, std::int64_t clan) {
  ClanScore score{clan};
  world.each(
      "SELECT wins, points FROM clan_points WHERE period = ? AND start = ? AND clan = ?",
      [&](const store::Statement& row) {
        score = {clan, row.integer(0), row.integer(1)};
      },
      int(period), startOf(period, world.now()), clan);
  return score;
}

ClanScore countedOf(World& world, const War& war, std::int64_t clan) {
  ClanScore score{clan};
  world.each(
      "SELECT wins, points FROM war_clans WHERE war = ? AND clan = ?",
      [&](const store::Statement& row) {
        score = {clan, row.integer(0), row.integer(1)};
      },
      war.id, clan);
  return score;
}

const auto readScore = [](std::vector<ClanScore>& to) {
  return [&to](const store::Statement& row) {
    to.push_back({row.integer(0), row.integer(1), row.integer(2)});
  };
};

// His place among the clans of a war, from 1.
int placeIn(World& world, const War& war, const ClanScore& own) {
  std::int64_t better =
      world.number("SELECT count(*) FROM war_clans WHERE war = ? AND points > ?", war.id, own.points);
  for (const auto& [clan, score] : commandersScores(world, war.start, std::min(war.end, world.now()))) {
    const std::int64_t counted = countedOf(world, war, clan).points;
    better += clan != own.clan && score.points + counted > own.points && counted <= own.points;
  }
  return int(better) + 1;
}

}

// --- counting

void countForClan(World& world, const Victory& victory) {
  const int points = VICTORY + std::min(victory.kills, MOST_KILLS) / KILLS_FOR_POINT;
  const bool isWar = victory.kind == BattleKind::clanWar;
  if (victory.clan)
    for (const ClanPeriod period : {ClanPeriod::day, ClanPeriod::week, ClanPeriod::total})
      world.run(
          "INSERT INTO clan_points VALUES (?, ?, ?, ?, ?) "
          "ON CONFLICT DO UPDATE SET wins = wins + excluded.wins, points = points + excluded.points",
          int(period), startOf(period, world.now()), victory.clan, int(isWar), points);
  if (!victory.war) return;
  world.run(
      "INSERT INTO war_scores VALUES (?, ?, ?, 1, ?) "
      "ON CONFLICT DO UPDATE SET wins = wins + 1, points = points + excluded.points",
      victory.war, victory.clan, victory.player, points);
  if (victory.clan)
    world.run(
        "INSERT INTO war_clans VALUES (?, ?, 1, ?) "
        "ON CONFLICT DO UPDATE SET wins = wins + 1, points = points + excluded.points",
        victory.war, victory.clan, points);
}

std::int64_t takeVictory(World& world, std::int64_t player, std::int64_t clan, int points) {
  if (!clan || points < 1) return 0;
  const std::int64_t battle = world.number(
      "SELECT id FROM battles WHERE player = ? AND made > ? AND result = 1 AND clan = ? AND points = 0 "
      "AND kind NOT IN (?, ?) ORDER BY made DESC LIMIT 1",
      player, world.now() - WEEK, clan, int(BattleKind::duel), int(BattleKind::cup));
  if (battle) world.run("UPDATE battles SET points = ? WHERE id = ?", points, battle);
  return battle;
}

// --- lists

std::vector<ClanScore> bestClans(World& world, ClanPeriod period, int most) {
  std::vector<ClanScore> counted;
  world.each(
      "SELECT clan, wins, points FROM clan_points WHERE period = ? AND start = ? ORDER BY points DESC LIMIT "
      "?",
      readScore(counted), int(period), startOf(period, world.now()), most + RIVALS);
  return merged(
      std::move(counted), commandersScores(world, period),
      [&](std::int64_t clan) { return countedOf(world, period, clan); }, most);
}

ClanScore scoreOf(World& world, ClanPeriod period, std::int64_t clan) {
  ClanScore score = countedOf(world, period, clan);
  const auto commanders = commandersScores(world, period);
  if (const auto found = commanders.find(clan); found != commanders.end())
    score.wins += found->second.wins, score.points += found->second.points;
  return score;
}

std::vector<ClanScore> bestClans(World& world, const War& war, int most) {
  std::vector<ClanScore> counted;
  world.each("SELECT clan, wins, points FROM war_clans WHERE war = ? ORDER BY points DESC LIMIT ?",
             readScore(counted), war.id, most + RIVALS);
  return merged(
      std::move(counted), commandersScores(world, war.start, std::min(war.end, world.now())),
      [&](std::int64_t clan) { return countedOf(world, war, clan); }, most);
}

std::vector<Fighter> fightersOf(World& world, const War& war, std::int64_t clan) {
  std::vector<Fighter> fighters;
  world.each(
      "SELECT m.player, s.wins, s.points FROM members m LEFT JOIN war_scores s ON s.war = ? AND s.clan = "
      "m.clan AND "
      "s.player = m.player WHERE m.clan = ? ORDER BY m.since",
      [&](const store::Statement& row) {
        Fighter& one = fighters.emplace_back(Fighter{row.integer(0), clan, row.integer(1), row.integer(2)});
        if (!isCommander(one.player)) return;
        const int number = int(one.player - FIRST_COMMANDER);
        one.wins =
            winsBetween(rival(number), number, war.start, std::min(war.end, world.now())) / FOR_THE_CLAN;
        one.points = one.wins * VICTORY;
      },
      war.id, clan);
  std::ranges::stable_sort(fighters, std::greater{}, &Fighter::wins);
  return fighters;
}

std::vector<Fighter> bestFighters(World& world, const War& war, int most) {
  std::vector<Fighter> fighters;
  world.each(
      "SELECT player, max(clan), sum(wins), sum(points) FROM (SELECT * FROM war_scores WHERE war = ? "
      "ORDER BY wins DESC LIMIT ?) GROUP BY player",
      [&](const store::Statement& row) {
        fighters.push_back({row.integer(0), row.integer(1), row.integer(2), row.integer(3)});
      },
      war.id, 3 * most);  // who changed his clan meanwhile has two rows
  for (int i = 0; i < RIVALS; ++i) {
    const std::int64_t wins = winsBetween(rival(i), i, war.start, std::min(war.end, world.now()));
    if (wins) fighters.push_back({FIRST_COMMANDER + i, 0, wins, wins * VICTORY});
  }
  std::ranges::stable_sort(fighters, std::greater{}, &Fighter::wins);
  fighters.resize(std::min(fighters.size(), std::size_t(most)));
  for (Fighter& one : fighters) one.clan = membershipOf(world, one.player).clan;
  return fighters;
}

std::int64_t victoriesIn(World& world, const War& war, std::int64_t player) {
  return world.number("SELECT sum(wins) FROM war_scores WHERE war = ? AND clan = ? AND player = ?", war.id,
                      membershipOf(world, player).clan, player);
}

// --- the end of a war

namespace {

// A prize of its own for each war: a rare tank, which the winners get beside medals.
api::ServerPrize prizeOf(const War& war) {
  static const core::Tuning tuning;
  const auto& tanks = tuning.rare_tanks[war.kind == WarKind::superbowl ? 0 : 1];
  return {.type = api::ServerPrize::unit, .id = tanks[std::size_t(war.id) % tanks.size()], .count = 1};
}

std::size_t prizedPlaces(WarKind kind) {
  static const core::Tuning tuning;
  const auto& prizes = tuning.clan_prizes;
  const std::vector<core::Prizes>* tables[] = {&prizes.royal, &prizes.clans, &prizes.superbowl, &prizes.best,
                                               &prizes.champ};
  return tables[int(kind)]->size();
}

void awardFighters(World& world, const War& war, const std::vector<Fighter>& fighters) {
  const std::size_t places = prizedPlaces(war.kind);
  for (std::size_t i = 0; i < fighters.size() && i < places; ++i)
    if (fighters[i].wins > 0 && !isCommander(fighters[i].player))
      addAward(world, fighters[i].player, war.kind, int(i) + 1, {prizeOf(war)});
}

void settle(World& world, const War& war) {
  std::int64_t winner = 0;
  if (war.isOfClans()) {
    const auto clans = bestClans(world, war, int(prizedPlaces(war.kind)));
    for (std::size_t i = 0; i < clans.size(); ++i) {
      if (!clans[i].wins) break;
      if (!i) winner = clans[i].clan;
      constexpr const char* CUPS[] = {"gold", "silver", "bronze"};
      if (i < std::size(CUPS))
        world.run("UPDATE clans SET " + std::string(CUPS[i]) + " = " + CUPS[i] + " + 1 WHERE id = ?",
                  clans[i].clan);
      std::vector<std::int64_t> fighters;  // whoever fought for it then, wherever he is now
      world.each(
          "SELECT player FROM war_scores WHERE war = ? AND clan = ?",
          [&](const store::Statement& row) { fighters.push_back(row.integer(0)); }, war.id, clans[i].clan);
      for (const std::int64_t player : fighters)
        addAward(world, player, war.kind, int(i) + 1, {prizeOf(war)});
    }
  } else if (war.kind == WarKind::best) {
    awardFighters(world, war, bestFighters(world, war, int(prizedPlaces(war.kind))));
  } else {  // the posts of each clan go to its best fighters; who has fought for nothing keeps his place
            // behind them
    std::vector<std::int64_t> clans;
    world.each(
        "SELECT DISTINCT clan FROM war_scores WHERE war = ? AND clan > 0",
        [&](const store::Statement& row) { clans.push_back(row.integer(0)); }, war.id);
    for (const std::int64_t clan : clans) {
      const std::vector<Fighter> fighters = fightersOf(world, war, clan);
      awardFighters(world, war, fighters);
      std::vector<std::int64_t> order;
      for (const Fighter& one : fighters)
        if (one.wins > 0) order.push_back(one.player);
      world.each(
          "SELECT player FROM members WHERE clan = ? AND post > 0 ORDER BY post",
          [&](const store::Statement& row) {
            if (std::ranges::find(order, row.integer(0)) == order.end()) order.push_back(row.integer(0));
          },
          clan);
      if (!order.empty()) givePosts(world, clan, order);
    }
  }
  std::string name;
  world.each(
      "SELECT name FROM clans WHERE id = ?", [&](const store::Statement& row) { name = row.text(0); },
      winner);
  world.run("INSERT INTO wars VALUES (?, ?, ?, ?)", war.id, int(war.kind), winner, name);
}

}

void settleWars(World& world) {
  constexpr std::int64_t KEPT = 8;  // of older wars only the winner is remembered
  const std::int64_t current = warAt(world.now()).id, last = world.number("SELECT max(id) FROM wars");
  // The server may have slept for long: of that time only the wars count in which somebody fought.
  std::vector<std::int64_t> ended;
  world.each(
      "SELECT DISTINCT war FROM war_scores WHERE war > ? AND war < ? ORDER BY war",
      [&](const store::Statement& row) { ended.push_back(row.integer(0)); }, last, current);
  if (last < current - 1 && (ended.empty() || ended.back() < current - 1)) ended.push_back(current - 1);
  for (const std::int64_t war : ended) settle(world, warOf(war));
  world.run("DELETE FROM war_scores WHERE war < ?", current - KEPT);
  world.run("DELETE FROM war_clans WHERE war < ?", current - KEPT);
  const std::int64_t now = world.now();
  for (const ClanPeriod period : {ClanPeriod::day, ClanPeriod::week})
    world.run("DELETE FROM clan_points WHERE period = ? AND start < ?", int(period), startOf(period, now));
}

// --- awards

void addAward(World& world, std::int64_t player, WarKind kind, int place,
              const std::vector<api::ServerPrize>& prizes) {
  world.run("INSERT INTO awards (player, battle_type, place, prizes) VALUES (?, ?, ?, ?)", player, int(kind),
            place, api::jsonOf(prizes).dump());
}

namespace {

constexpr std::string_view AWARD = "award";

std::int64_t nextAward(World& world, std::int64_t player) {
  if (owed(world, player, AWARD))  // the last one was given, but it never arrived
    return world.number("SELECT id FROM awards WHERE player = ? AND taken = 1 ORDER BY id DESC LIMIT 1",
                        player);
  return world.number("SELECT id FROM awards WHERE player = ? AND taken = 0 ORDER BY id LIMIT 1", player);
}

api::Result<api::CheckRewardsNew> checkRewards(World& world, std::int64_t player,
                                               const api::CheckRewardsNew&) {
  api::CheckRewardsNew::Answer answer;
  world.each(
      "SELECT battle_type, place, prizes FROM awards WHERE id = ?",
      [&](const store::Statement& row) {
        answer.battle = WarKind(row.integer(0));
        answer.place = int(row.integer(1));
        api::read(json::parse(row.text(2)), answer.rewards);
      },
      nextAward(world, player));
  return answer;
}

api::Result<api::GetRewardNew> getReward(World& world, std::int64_t player, const api::GetRewardNew&) {
  const std::int64_t award = nextAward(world, player);
  if (award) world.run("UPDATE awards SET taken = 1 WHERE id = ?", award);
  return api::Verdict{award > 0};
}

// --- what runs

constexpr int SHOWN = 10;

api::Result<api::GetCurrentWarInfo> getWarInfo(World& world, std::int64_t player,
                                               const api::GetCurrentWarInfo&) {
  const std::int64_t now = world.now();
  const War war = nextWar(now, [](const War& one) { return one.isOfClans(); });
  api::GetCurrentWarInfo::Answer answer{
      .isRunning = war.start <= now, .start = war.start - now, .end = war.end - now};
  if (const std::int64_t clan = membershipOf(world, player).clan) {
    answer.own = api::GetCurrentWarInfo::Standing{.clan = clan};
    if (answer.isRunning) {
      ClanScore own = countedOf(world, war, clan);
      const auto commanders = commandersScores(world, war.start, now);
      if (const auto found = commanders.find(clan); found != commanders.end())
        own.wins += found->second.wins, own.points += found->second.points;
      answer.own->position = placeIn(world, war, own);
      answer.own->wins = int(own.wins);
      const std::int64_t
          lost = world.number(
              "SELECT count(*) FROM battles WHERE player = ? AND made >= ? AND war = ? AND result = 2",
              player, war.start, war.id),
          won = victoriesIn(world, war, player);
      answer.own->winRate = int(won + lost ? 100 * won / (won + lost) : 0);
    }
  }
  world.each("SELECT id, winner_name FROM wars WHERE winner > 0 ORDER BY id DESC LIMIT 1",
             [&](const store::Statement& row) {
               answer.winner = row.text(1);
               answer.prize = prizeOf(warOf(row.integer(0)));
             });
  return answer;
}

// The clan war seen as a race: each place has prizes that are reached with so many points.
api::Result<api::GetClanPrizes> getRace(World& world, std::int64_t, const api::GetClanPrizes&) {
  constexpr int STEPS = 4, FIRST_STEP = 100, MEDALS = 4;
  const War war = warAt(world.now());
  if (!war.isOfClans()) return api::Refused{"no race is run"};
  static const core::Tuning tuning;
  api::GetClanPrizes::Answer answer;
  for (const ClanScore& score : bestClans(world, war, SHOWN)) {
    const std::size_t place = answer.clans.size();
    auto& racer = answer.clans.emplace_back();
    racer.wins = int(score.wins), racer.points = int(score.points);
    world.each(
        "SELECT flag, name FROM clans WHERE id = ?",
        [&](const store::Statement& row) {
          racer.clan = {int(row.integer(0)), std::string(row.text(1))};
        },
        score.clan);
    auto& steps = answer.prizes.emplace_back().steps;
    if (place >= prizedPlaces(war.kind)) continue;
    for (int i = 0; i < STEPS; ++i) {
      const auto& tanks = tuning.rare_tanks[std::min<std::size_t>(place + std::size_t(STEPS - i), 5)];
      const bool isLast = i + 1 == STEPS;
      steps[std::size_t(i)] = {isLast ? MEDALS : int(api::ServerPrize::unit),
                               isLast ? 0 : tanks[std::size_t(war.id) % tanks.size()], FIRST_STEP * (i + 1)};
    }
  }
  return answer;
}

api::Result<api::GetClansListRoyal> getRoyal(World& world, std::int64_t player,
                                             const api::GetClansListRoyal&) {
  const War war = warAt(world.now());
  const std::int64_t clan = membershipOf(world, player).clan;
  api::GetClansListRoyal::Answer answer;
  if (war.kind != WarKind::royal || !clan) return answer;
  auto& battle = answer.emplace_back();
  world.each(
      "SELECT flag, name FROM clans WHERE id = ?",
      [&](const store::Statement& row) { battle.flag = int(row.integer(0)), battle.name = row.text(1); },
      clan);
  for (const Fighter& one : fightersOf(world, war, clan)) {
    const auto person = personOf(world, one.player);
    if (person)
      battle.members.push_back(
          {int(battle.members.size()) + 1, person->avatar, int(one.wins), person->flag, person->name});
  }
  return answer;
}

api::Result<api::GetTopTenInfo> getBest(World& world, std::int64_t, const api::GetTopTenInfo&) {
  const War war = warAt(world.now());
  api::GetTopTenInfo::Answer answer;
  if (war.kind != WarKind::best) return answer;
  for (const Fighter& one : bestFighters(world, war, SHOWN)) {
    const auto person = personOf(world, one.player);
    if (!person) continue;
    auto& fighter = answer.participants.emplace_back();
    fighter = {.id = one.player, .avatar = person->avatar, .wins = int(one.wins), .name = person->name};
    world.each(
        "SELECT name, flag FROM clans WHERE id = ?",
        [&](const store::Statement& row) {
          fighter.clan = {one.clan, std::string(row.text(0)), int(row.integer(1))};
        },
        one.clan);
  }
  return answer;
}

}

void tellWars(World& world, std::int64_t player, api::GetMyData::Answer& answer) {
  const std::int64_t now = world.now();
  const War war = warAt(now), clanWar = nextWar(now, [](const War&one) { return one.isOfClans(); });
  const Membership his = membershipOf(world, player);
  answer["clan_id"] = his.clan;
  answer["clan_id_temp"] = clanAskedBy(world, player);
  answer["player_leadership"] = int(his.post == leader);
  answer.clanWarStart = clanWar.start - now;
  answer.clanWarEnd = war.end - now;
  answer["battle_type"] = war.kind == WarKind::superbowl ? 2 : war.kind == WarKind::best ? 3 : 1;
  answer["royal_wins"] = war.kind == WarKind::royal ? victoriesIn(world, war, player) : 0;
  world.each("SELECT id, winner FROM wars WHERE winner > 0 ORDER BY id DESC LIMIT 1",
             [&](const store::Statement& row) {
               answer.currentWar = row.integer(0);
               answer.lastWarWinner = row.integer(1);
             });
}

void addWars(Actions& actions) {
  actions.add<api::CheckRewardsNew>(checkRewards);
  actions.give<api::GetRewardNew>(AWARD, getReward);
  actions.add<api::GetCurrentWarInfo>(getWarInfo);
  actions.add<api::GetClanPrizes>(getRace);
  actions.add<api::GetClansListRoyal>(getRoyal);
  actions.add<api::GetTopTenInfo>(getBest);
}

}
