#include "server/wars.h"

#include <algorithm>

#include "core/tuning.h"
#include "server/backups.h"
#include "server/clan_scores.h"
#include "server/clans.h"
#include "server/matchmaking.h"
#include "server/parcels.h"
#include "server/profiles.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS wars (id INTEGER PRIMARY KEY, kind INT, winner INT, winner_name TEXT);  -- closed ones
  CREATE TABLE IF NOT EXISTS war_ends (clan INTEGER PRIMARY KEY, war INT);  -- clans whose prizes are due
  CREATE TABLE IF NOT EXISTS awards (
    id INTEGER PRIMARY KEY AUTOINCREMENT, player INT, battle_type INT, place INT, prizes TEXT, taken INT DEFAULT 0,
    reached INT DEFAULT 0,  -- the place to show, if it isn't that of the prize
    number INT DEFAULT 0);  -- id of the war or cup
  CREATE INDEX IF NOT EXISTS awards_of_player ON awards (player, taken);
)";

// --- the end of a war

namespace {

constexpr api::ServerPrize MEDAL{api::ServerPrize::medal, 0, 1};

// A war's id grows by 4 a week, and most lists have an even number of tanks. By the id alone, the same war would
// bring the same two tanks all year. With steps of 7, each tank has its turn.
api::ServerPrize tankFor(const War& war, const std::vector<int>& tanks, int further = 0) {
  const auto turn = std::size_t(war.id + 3 * weekOf(war.start) + further);
  return {.type = api::ServerPrize::unit, .id = tanks[turn % tanks.size()], .count = 1};
}
api::ServerPrize prizeOf(const War& war) {
  static const core::Tuning tuning;
  return tankFor(war, tuning.rare_tanks[war.kind == Contest::superClanWar ? 0 : 1]);
}

// In a clan war, a clan in one of the first places also gets `prize` if it has at least `points`.
struct Step {
  api::ServerPrize prize;
  int points = 0;
};
std::vector<Step> stepsOf(const War& war, std::size_t place) {  // place: from 0
  constexpr int STEPS = 4, POINTS_PER_STEP = 100;
  static const core::Tuning tuning;
  std::vector<Step> steps;
  for (int i = 1; i < STEPS; ++i) {
    const auto& tanks = tuning.rare_tanks[std::min<std::size_t>(place + std::size_t(STEPS - i) + 1, 5)];
    steps.push_back({tankFor(war, tanks, i), POINTS_PER_STEP * i});
  }
  steps.push_back({{api::ServerPrize::medal, 0, 3}, POINTS_PER_STEP * STEPS});
  return steps;
}

std::size_t prizedPlaces(Contest kind) {
  static const core::Tuning tuning;
  return tuning.contest_prizes[std::size_t(kind)].size();
}

void awardBest(ServerDatabase& db, const War& war) {
  const auto fighters = bestFighters(db, war, int(prizedPlaces(war.kind)));
  for (std::size_t i = 0; i < fighters.size(); ++i)
    if (fighters[i].wins > 0 && !isBot(fighters[i].player))
      addAward(db, fighters[i].player, war.kind, war.id, int(i) + 1, {prizeOf(war)});
}

// Gives the prizes of a leaders' war to the members who have won a battle. With fewer than ten such members,
// the prizes of the first places are left over: three members get those of places 8 to 10. But on the server
// inside the game, where nobody else can join, three members get those of places 1 to 3.
void awardMembers(ServerDatabase& db, const War& war, const std::vector<Fighter>& fighters) {
  const int places = int(prizedPlaces(war.kind)),
            winnerCount =
                int(std::ranges::count_if(fighters, [](const Fighter& one) { return one.wins > 0; }));
  const int missing = db.isEmbedded ? 0 : std::max(places - winnerCount, 0);
  for (int i = 0; i < std::min(winnerCount, places); ++i) {
    const int prized = i + 1 + missing;
    if (!isBot(fighters[std::size_t(i)].player))
      addAward(db, fighters[std::size_t(i)].player, war.kind, war.id, prized,
               {prized <= api::CLAN_POSTS || db.isEmbedded ? prizeOf(war) : MEDAL}, i + 1);
  }
}

// Gives the best clans their cups, and the prizes of their places to all members who have won a battle for them.
// Returns the winner; 0: nobody has won a battle.
std::int64_t awardClans(ServerDatabase& db, const War& war) {
  std::int64_t winner = 0;
  const auto clans = bestClans(db, war, int(prizedPlaces(war.kind)));
  // If a player has won battles for several of `clans`, `sides` contains the clan for which they have won the
  // most battles.
  json prized;
  for (const ClanScore& one : clans) prized.push_back(one.clan);
  std::map<std::int64_t, std::int64_t> sides;
  db.each(
      R"(SELECT player, clan FROM war_scores WHERE war = ? AND wins > 0  -- a victory may have been taken back
           AND clan IN (SELECT value FROM json_each(?))
           ORDER BY wins DESC, points DESC, reached DESC)",
      [&](const store::Statement& row) { sides.emplace(row.integer(0), row.integer(1)); }, war.id,
      prized.dump());
  for (std::size_t i = 0; i < clans.size(); ++i) {
    if (!clans[i].wins) break;
    if (!i) winner = clans[i].clan;
    constexpr const char* CUPS[] = {"gold", "silver", "bronze"};
    if (i < std::size(CUPS))
      db.run("UPDATE clans SET " + std::string(CUPS[i]) + " = " + CUPS[i] + " + 1 WHERE id = ?",
             clans[i].clan);
    std::vector<api::ServerPrize> prizes{i ? MEDAL : prizeOf(war)};
    for (const Step& step : stepsOf(war, i))
      if (clans[i].points >= step.points) prizes.push_back(step.prize);
    for (const auto& [player, clan] : sides)  // players who have left the clan get the award, too
      if (clan == clans[i].clan) addAward(db, player, war.kind, war.id, int(i) + 1, prizes);
  }
  return winner;
}

void closeWar(ServerDatabase& db, const War& war) {
  std::int64_t winner = 0;
  if (war.isOfClans()) {
    winner = awardClans(db, war);
  } else if (war.kind == Contest::best) {
    awardBest(db, war);
  } else {
    // Clans whose members haven't come since the last leaders' war.
    std::vector<std::int64_t> late;
    db.each("SELECT clan FROM war_ends",
            [&](const store::Statement& row) { late.push_back(row.integer(0)); });
    for (const std::int64_t clan : late) closeLeadersWar(db, clan);
    db.run(
        R"(INSERT INTO war_ends (clan, war)
             SELECT DISTINCT clan, war FROM war_scores WHERE war = ? AND clan > 0 AND wins > 0)",
        war.id);
  }
  db.run("INSERT INTO wars (id, kind, winner, winner_name) VALUES (?, ?, ?, ?)", war.id, int(war.kind),
         winner, readClan(db, winner).name);
}

}

// The best fighters get the posts. Members who held a post but have won nothing come behind them, in their
// old order.
void closeLeadersWar(ServerDatabase& db, std::int64_t clan) {
  const std::int64_t war = db.number("SELECT war FROM war_ends WHERE clan = ?", clan);
  if (!war) return;
  db.run("DELETE FROM war_ends WHERE clan = ?", clan);
  const std::vector<Fighter> fighters = membersByWins(db, warOf(war), clan);
  awardMembers(db, warOf(war), fighters);
  std::vector<std::int64_t> order;
  for (const Fighter& one : fighters)
    if (one.wins > 0) order.push_back(one.player);
  db.each(
      "SELECT player FROM members WHERE clan = ? AND post > 0 ORDER BY post",
      [&](const store::Statement& row) {
        if (std::ranges::find(order, row.integer(0)) == order.end()) order.push_back(row.integer(0));
      },
      clan);
  if (order.empty()) return;  // the clan doesn't exist any more
  // On the server inside the game, bots join the clan that the player has founded, but don't take it over.
  const std::int64_t oldest =
      db.number("SELECT player FROM members WHERE clan = ? ORDER BY since LIMIT 1", clan);
  if (db.isEmbedded && isHuman(oldest) && isBot(order[0])) {
    std::erase(order, oldest);
    order.insert(order.begin(), oldest);
  }
  assignPosts(db, clan, order);
}

void closeEndedWars(ServerDatabase& db) {
  const std::int64_t current = warAt(db.now()).id;
  db.run("DELETE FROM wars WHERE id > ?", current);  // ended while the date was ahead
  while (true) {
    const std::int64_t last = db.number("SELECT max(id) FROM wars");
    if (last >= current - 1) return;
    // Skips wars in which no player has won a battle, except the war that ended last. If the server was off for
    // long, there are many such wars.
    const std::int64_t fought =
        db.number("SELECT min(war) FROM war_scores WHERE war > ? AND war < ?", last, current);
    closeWar(db, warOf(fought ? fought : current - 1));
  }
}

// --- awards

void addAward(ServerDatabase& db, std::int64_t player, Contest kind, std::int64_t number, int place,
              const std::vector<api::ServerPrize>& prizes, int reached) {
  std::vector<api::ServerPrize> single;  // one entry for each medal, as the client expects
  for (const api::ServerPrize& prize : prizes) {
    const bool isMedals = prize.type == api::ServerPrize::medal;
    single.insert(single.end(), isMedals ? std::size_t(prize.count) : 1, isMedals ? MEDAL : prize);
  }
  db.run(
      R"(INSERT INTO awards (player, battle_type, number, place, prizes, reached) SELECT ?1, ?2, ?3, ?4, ?5, ?6
           WHERE NOT EXISTS (SELECT 1 FROM awards WHERE player = ?1 AND battle_type = ?2 AND number = ?3))",
      player, int(kind), number, place, api::jsonOf(single).dump(), reached ? reached : place);
}

namespace {

constexpr std::string_view AWARD = "award";

std::int64_t nextAward(ServerDatabase& db, std::int64_t player) {
  if (pendingParcel(db, player, AWARD))  // the client hasn't acknowledged the last award
    return db.number("SELECT id FROM awards WHERE player = ? AND taken = 1 ORDER BY id DESC LIMIT 1", player);
  return db.number("SELECT id FROM awards WHERE player = ? AND taken = 0 ORDER BY id LIMIT 1", player);
}

api::Result<api::CheckRewardsNew> checkRewards(ServerDatabase& db, const Request& request,
                                               const api::CheckRewardsNew&) {
  closeLeadersWar(db, membershipOf(db, request.player).clan);
  api::CheckRewardsNew::Answer answer;
  db.each(
      "SELECT battle_type, place, prizes, reached FROM awards WHERE id = ?",
      [&](const store::Statement& row) {
        answer.contest = Contest(row.integer(0));
        answer.place = int(row.integer(1));
        api::read(json::parse(row.text(2)), answer.rewards);
        if (row.integer(3) && row.integer(3) != answer.place) answer.reached = int(row.integer(3));
      },
      nextAward(db, request.player));
  return answer.rewards.empty() || !hasNewerBackup(db, request) ? answer : api::CheckRewardsNew::Answer();
}

api::Result<api::GetRewardNew> getReward(ServerDatabase& db, std::int64_t player, const api::GetRewardNew&) {
  const std::int64_t award = nextAward(db, player);
  // The client has acknowledged all awards that were taken before. Their prizes aren't needed any more.
  db.run("UPDATE awards SET prizes = '' WHERE player = ? AND taken = 1", player);
  if (award) db.run("UPDATE awards SET taken = 1 WHERE id = ?", award);
  return api::YesNo{award > 0};
}

// --- requests

constexpr int SHOWN_PLACES = 10;

api::Result<api::GetCurrentWarInfo> getWarInfo(ServerDatabase& db, std::int64_t player,
                                               const api::GetCurrentWarInfo&) {
  const std::int64_t now = db.now();
  const War war = nextWar(now, [](const War& one) { return one.isOfClans(); });
  api::GetCurrentWarInfo::Answer answer{
      .isRunning = war.start <= now, .start = war.start - now, .end = war.end - now};
  if (const std::int64_t clan = membershipOf(db, player).clan) {
    answer.own = api::GetCurrentWarInfo::Standing{.clan = clan};
    if (answer.isRunning) {
      const ClanScore own = scoreOf(db, war, clan);
      answer.own->position = placeOf(db, war, own);
      answer.own->wins = int(own.wins);
      const std::int64_t
          lost = db.number(
              "SELECT count(*) FROM battles WHERE player = ? AND made >= ? AND war = ? AND result = ?",
              player, war.start, war.id, int(BattleResult::lost)),
          won = victoriesIn(db, war, player);
      answer.own->winRate = int(won + lost ? 100 * won / (won + lost) : 0);
    }
  }
  db.each("SELECT id, winner_name FROM wars WHERE winner > 0 ORDER BY id DESC LIMIT 1",
          [&](const store::Statement& row) {
            answer.winner = row.text(1);
            answer.prize = prizeOf(warOf(row.integer(0)));
          });
  return answer;
}

// Returns the best ten clans of the running clan war. If the player's clan has a place from 11 to 50, the list
// continues up to that clan.
api::Result<api::GetClanPrizes> getClanWar(ServerDatabase& db, std::int64_t player,
                                           const api::GetClanPrizes&) {
  constexpr int LAST_PLACE = 50;
  const War war = warAt(db.now());
  api::GetClanPrizes::Answer answer;
  if (!war.isOfClans()) return answer;
  std::vector<ClanScore> scores = bestClans(db, war, LAST_PLACE);
  const auto own = std::ranges::find(scores, membershipOf(db, player).clan, &ClanScore::clan);
  if (scores.size() > SHOWN_PLACES)
    scores.resize(own == scores.end()
                      ? SHOWN_PLACES
                      : std::max<std::size_t>(SHOWN_PLACES, std::size_t(own - scores.begin()) + 1));
  for (const ClanScore& score : scores) {
    const std::size_t place = answer.clans.size();
    auto& racer = answer.clans.emplace_back();
    racer.wins = int(score.wins), racer.points = int(score.points);
    const Clan clan = readClan(db, score.clan);
    racer.clan = {clan.flag, clan.name};
    auto& steps = answer.prizes.emplace_back().steps;
    if (place >= prizedPlaces(war.kind)) continue;
    const auto wanted = stepsOf(war, place);
    for (std::size_t i = 0; i < wanted.size(); ++i)
      steps[i] = {int(wanted[i].prize.type), wanted[i].prize.id, wanted[i].points};
  }
  return answer;
}

api::Result<api::GetClansListRoyal> getLeadersWar(ServerDatabase& db, std::int64_t player,
                                                  const api::GetClansListRoyal&) {
  const War war = warAt(db.now());
  const std::int64_t id = membershipOf(db, player).clan;
  api::GetClansListRoyal::Answer answer;
  if (war.kind != Contest::leadersWar || !id) return answer;
  const Clan clan = readClan(db, id);
  auto& battle = answer.emplace_back();
  battle.flag = clan.flag, battle.name = clan.name;
  for (const Fighter& one : membersByWins(db, war, id)) {
    const auto profile = profileOf(db, one.player);
    if (profile)
      battle.members.push_back(
          {int(battle.members.size()) + 1, profile->avatar, int(one.wins), profile->flag, profile->name});
  }
  return answer;
}

api::Result<api::GetTopTenInfo> getBest(ServerDatabase& db, std::int64_t, const api::GetTopTenInfo&) {
  const War war = warAt(db.now());
  api::GetTopTenInfo::Answer answer;
  if (war.kind != Contest::best) return answer;
  for (const Fighter& one : bestFighters(db, war, SHOWN_PLACES)) {
    const auto profile = profileOf(db, one.player);
    if (!profile) continue;
    auto& fighter = answer.participants.emplace_back();
    fighter = {.id = one.player, .avatar = profile->avatar, .wins = int(one.wins), .name = profile->name};
    if (!one.clan) continue;
    const Clan clan = readClan(db, one.clan);
    fighter.clan = {one.clan, clan.name, clan.flag};
  }
  return answer;
}

}

void addWarInfo(ServerDatabase& db, std::int64_t player, api::GetMyData::Answer& answer) {
  const std::int64_t now = db.now();
  closeLeadersWar(db, membershipOf(db, player).clan);
  const War war = warAt(now), clanWar = nextWar(now, [](const War& one) { return one.isOfClans(); });
  for (const std::int64_t clan : {membershipOf(db, player).clan, clanAskedBy(db, player)})
    replaceInactiveLeader(db, clan);
  const Membership membership = membershipOf(db, player);
  answer["clan_id"] = membership.clan;
  answer["clan_id_temp"] = clanAskedBy(db, player);
  answer["player_leadership"] = int(membership.post == Post::leader);
  answer.clanWarStart = clanWar.start - now;
  answer.warEnd = war.end - now;
  answer["battle_type"] = war.kind == Contest::superClanWar ? api::SUPER_CLAN_WAR
                          : war.kind == Contest::best       ? api::BATTLE_OF_THE_BEST
                                                            : api::USUAL_WAR;
  answer["royal_wins"] = war.kind == Contest::leadersWar ? victoriesIn(db, war, player) : 0;
  db.each("SELECT id, winner FROM wars WHERE winner > 0 ORDER BY id DESC LIMIT 1",
          [&](const store::Statement& row) {
            answer.currentWar = row.integer(0);
            answer.lastWarWinner = row.integer(1);
          });
}

static void addActions(Actions& actions) {
  actions.add<api::CheckRewardsNew>(checkRewards);
  actions.addWithGoods<api::GetRewardNew>(AWARD, getReward);
  actions.add<api::GetCurrentWarInfo>(getWarInfo);
  actions.add<api::GetClanPrizes>(getClanWar);
  actions.add<api::GetClansListRoyal>(getLeadersWar);
  actions.add<api::GetTopTenInfo>(getBest);
}
const Feature WARS{SCHEMA, addActions};

}
