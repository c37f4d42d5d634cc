// Matchmaking for online battles.
//
// The player who searches first becomes the host and waits for a guest. If no guest comes, the host fights a
// bot. If a challenged player isn't online, a bot plays instead of that player. In the cup, a bot always plays
// instead of the opponent.
#include <algorithm>

#include "core/kinds.h"
#include "core/tuning.h"
#include "core/units.h"
#include "server/actions.h"
#include "server/clans.h"
#include "server/cup.h"
#include "server/dice.h"
#include "server/leaderboard.h"
#include "server/matchmaking.h"
#include "server/profiles.h"

namespace server {

// `meetings` has a row for each battle, also while the host still waits for a guest. Requests name the battle
// by the id of this row. `battles` has a row for each player in a battle; bots have none. `armies` contains
// the army of each player's last search.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS battles (
    id INTEGER PRIMARY KEY, player INT, made INT, army TEXT, general TEXT, price INT,
    result INT DEFAULT 0,  -- BattleResult
    vehicles INT DEFAULT 0, infantry INT DEFAULT 0, artillery INT DEFAULT 0,  -- enemies destroyed in a victory
    meeting INT DEFAULT 0,
    kind INT DEFAULT 0,  -- BattleKind
    opponent INT DEFAULT 0, is_base INT DEFAULT 0, ended INT DEFAULT 0,
    clan INT DEFAULT 0, war INT DEFAULT 0, points INT DEFAULT 0,  -- what the battle counted for
    is_own_word INT DEFAULT 0,  -- reported by the player
    is_disputed INT DEFAULT 0);  -- both players claimed the victory
  CREATE INDEX IF NOT EXISTS battles_of_player ON battles (player, made);
  CREATE INDEX IF NOT EXISTS battles_of_meeting ON battles (meeting);
  CREATE INDEX IF NOT EXISTS battles_open ON battles (player) WHERE result = 0;
  CREATE INDEX IF NOT EXISTS battles_against ON battles (opponent, made) WHERE kind = 5;  -- BattleKind::challenge
  CREATE TABLE IF NOT EXISTS meetings (
    id INTEGER PRIMARY KEY AUTOINCREMENT, made INT, kind INT, map INT, game_type INT, seed INT,
    ready INT DEFAULT 0,  -- Ready
    host INT, guest INT DEFAULT 0, target INT DEFAULT 0,  -- guest; 0: nobody yet, 1: a bot
    strength INT DEFAULT 0,  -- of the host's army
    key TEXT DEFAULT '');
  CREATE INDEX IF NOT EXISTS meetings_waiting ON meetings (made) WHERE guest = 0;
  CREATE TABLE IF NOT EXISTS armies (player INTEGER PRIMARY KEY, army TEXT, general TEXT, made INT);
)";

std::optional<Meeting> findMeeting(ServerDatabase& db, std::int64_t id) {
  std::optional<Meeting> meeting;
  db.each(
      "SELECT made, host, guest, target, seed, map, game_type, ready, key FROM meetings WHERE id = ?",
      [&](const store::Statement& row) {
        meeting = {.id = id,
                   .made = row.integer(0),
                   .host = row.integer(1),
                   .guest = row.integer(2),
                   .target = row.integer(3),
                   .seed = row.integer(4),
                   .map = int(row.integer(5)),
                   .gameType = int(row.integer(6)),
                   .ready = int(row.integer(7)),
                   .key = std::string(row.text(8))};
      },
      id);
  return meeting;
}

namespace {

using Record = api::GetBattleData::Answer;
// Guests can join in the first seconds of a host's search. The host's client waits longer, so there is time to
// connect.
constexpr std::int64_t JOINABLE_SECONDS = 20;
static_assert(JOINABLE_SECONDS < api::SHORTEST_WAIT);
// Battles stay for this time, because a device that was offline reports its victory late.
constexpr std::int64_t KEPT = 10 * DAY;

bool isValidArmy(ServerDatabase& db, const api::Army& army) {
  constexpr std::size_t LARGEST_ARMY = 100;
  return !army.empty() && army.size() <= LARGEST_ARMY &&
         std::ranges::all_of(army, [&](const api::ArmyEntry& entry) {
           return db.dictionary.number("SELECT 1 FROM units WHERE id = ?", entry.unit);
         });
}

// Beginners, and all battles except ordinary ones, get a land map with zones: no sea map and no tank hunt.
bool needsStandardMap(ServerDatabase& db, std::int64_t player, BattleKind kind) {
  return kind != BattleKind::ordinary || statsOf(db, player).battles() < core::BEGINNER_BATTLES;
}

// Creates a battle, on another map than the host's last one. If no standard map is needed, one battle in eight is at
// sea, and one in eight is a hunt. In a hunt, both players fight a super-heavy tank together.
std::int64_t makeMeeting(ServerDatabase& db, std::int64_t host, BattleKind kind, std::int64_t guest,
                         std::int64_t target, std::int64_t strength) {
  const std::int64_t now = db.now();
  db.run("DELETE FROM meetings WHERE id IN (SELECT id FROM meetings ORDER BY id LIMIT 3) AND made < ?",
         now - KEPT);
  // Searches without a guest go earlier, because each new search reads them.
  db.run(
      R"(DELETE FROM meetings WHERE id IN (SELECT id FROM meetings WHERE guest = 0 ORDER BY made LIMIT 3)
           AND made < ?)",
      now - 2 * DAY);
  db.run("INSERT INTO meetings (made, kind, host, guest, target, strength, key) VALUES (?, ?, ?, ?, ?, ?, ?)",
         now, int(kind), host, guest, target, strength, net::newKey());
  const std::int64_t id = db.number("SELECT last_insert_rowid()");
  engine::Random dice = diceFor(now * 7919 + id);
  const int roll = needsStandardMap(db, host, kind) ? 0 : dice.whole(1, 8);
  const std::int64_t last = db.number(
      R"(SELECT coalesce((SELECT map FROM battles b JOIN meetings m ON m.id = b.meeting WHERE b.player = ?
           ORDER BY b.made DESC LIMIT 1), -1))",
      host);
  const bool isAtSea = roll == 1 && last != SEA_MAP, isHunt = roll == 2;
  int map = isAtSea ? SEA_MAP : dice.whole(0, LAND_MAPS - 1);
  while (map == last) map = dice.whole(0, LAND_MAPS - 1);
  db.run("UPDATE meetings SET map = ?, game_type = ?, seed = ? WHERE id = ?", map,
         int(isHunt ? Record::hunt : Record::zones), dice.whole(1, 1'000'000'000), id);
  return id;
}

// Adds the guest, who may need a standard map. The map can still change: no client has fetched it yet.
void joinMeeting(ServerDatabase& db, std::int64_t meeting, std::int64_t guest, BattleKind kind) {
  db.run("UPDATE meetings SET guest = ? WHERE id = ?", guest, meeting);
  if (needsStandardMap(db, guest, kind))
    db.run("UPDATE meetings SET map = iif(map = ?, id % ?, map), game_type = ? WHERE id = ?", SEA_MAP,
           LAND_MAPS, int(Record::zones), meeting);
}

std::int64_t strengthOf(ServerDatabase& db, const api::Army& army) {
  std::int64_t strength = 0;
  for (const api::ArmyEntry& entry : army)
    strength += db.dictionary.number("SELECT weight FROM units WHERE id = ?", entry.unit);
  return strength;
}

// The army's damage per second against the super-heavy tank, without planes. Guns with a damage of 350 or less
// don't pierce the tank, not even from behind.
std::int64_t firepowerOf(ServerDatabase& db, const api::Army& army) {
  std::int64_t power = 0;
  for (const api::ArmyEntry& entry : army)
    power += db.dictionary.number(
        "SELECT 1000 * fire_damage / fire_delay FROM units WHERE id = ? AND fire_damage > 350 AND type < 40",
        entry.unit);
  return power;
}

// True if many players were online in the last hour. Then an opponent's army must have half to twice the
// strength of the player's army. Otherwise any strength is allowed, so that players find an opponent at all.
bool areManyOnline(ServerDatabase& db) {
  constexpr int MANY_PLAYERS = 10;
  return db.number("SELECT count(*) FROM (SELECT 1 FROM players WHERE seen > ? LIMIT ?)", db.now() - HOUR,
                   MANY_PLAYERS + 1) > MANY_PLAYERS;
}

// Returns the meeting of the waiting host whose army is closest in strength; 0: there is none. In a clan war,
// the host must be of another clan. If many players are online, the host must search for the same kind of
// battle.
std::int64_t findOpenMeeting(ServerDatabase& db, std::int64_t player, BattleKind kind, std::int64_t clan,
                             std::int64_t strength) {
  return db.number(
      R"(SELECT id FROM meetings WHERE guest = 0 AND target = 0 AND made > ?1 AND host <> ?3
           AND (?4 NOT IN (kind, ?2) OR coalesce((SELECT clan FROM members WHERE player = host), 0) <> ?5)
           AND (NOT ?7 OR (kind = ?2 AND strength BETWEEN (?6 + 1) / 2 AND 2 * ?6))
           ORDER BY abs(strength - ?6), made LIMIT 1)",
      db.now() - JOINABLE_SECONDS, int(kind), player, int(BattleKind::clanWar), clan, strength,
      areManyOnline(db));
}

// The player who has challenged `player`, is searching now and has an army of suitable strength.
// 0: nobody.
std::int64_t challengerOf(ServerDatabase& db, std::int64_t player, std::int64_t strength) {
  return db.number(
      R"(SELECT host FROM meetings WHERE guest = 0 AND target = ?1 AND kind = ?2 AND made > ?3
           AND (NOT ?5 OR strength BETWEEN (?4 + 1) / 2 AND 2 * ?4) ORDER BY made DESC LIMIT 1)",
      player, int(BattleKind::challenge), db.now() - LONGEST_SEARCH, strength, areManyOnline(db));
}

// True if the challenged player was online in the last minutes. They may be in a battle, and see the challenge
// after it.
bool isOnline(ServerDatabase& db, std::int64_t player, int attempt) {
  // Each attempt looks further back. So a player who was online at the first attempt still counts as online.
  const std::int64_t recently = 300 + (attempt - 1) * LONGEST_SEARCH;
  return db.number("SELECT 1 FROM players WHERE id = ? AND seen > ?", player, db.now() - recently);
}
std::int64_t findChallenge(ServerDatabase& db, std::int64_t player, std::int64_t target, int attempt) {
  // The first attempt joins only a new search, because the client of an older one may stop waiting before the
  // two players meet. Later attempts take this risk.
  return db.number("SELECT id FROM meetings WHERE guest = 0 AND host = ? AND target = ? AND made > ?", target,
                   player, db.now() - (attempt > 1 ? LONGEST_SEARCH : JOINABLE_SECONDS));
}

// Deletes the player's search, so that no guest joins it. A battle that has begun stays for a day, because its
// result may still be reported.
void cancelSearchOf(ServerDatabase& db, std::int64_t player) {
  db.run(
      R"(DELETE FROM battles WHERE player = ? AND result = 0 AND (made < ? OR EXISTS (SELECT 1
           FROM meetings m WHERE m.id = battles.meeting
           AND (m.guest = 0 OR m.ready < iif(m.guest = ?, ?, ?)))))",
      player, db.now() - DAY, BOT_PLAYER, int(Meeting::HOST), int(Meeting::BOTH));
  db.run("DELETE FROM meetings WHERE guest = 0 AND host = ?", player);
}

}

// --- the search

namespace {

// What the battle counts for, and against whom the player wants to fight.
struct Purpose {
  BattleKind kind = BattleKind::ordinary;
  std::int64_t war = 0;     // id; 0: none
  std::int64_t target = 0;  // the wanted opponent; 0: anybody
  // After this number of attempts, the player gets a bot as the opponent. A challenge allows so many attempts
  // that the client gives up first, after 180 s. This gives the challenged player time to see the challenge and
  // to choose an army.
  int attemptsBeforeBot() const { return kind == BattleKind::challenge ? 8 : 1; }
};

Purpose purposeOf(ServerDatabase& db, std::int64_t player, const Membership& membership,
                  std::int64_t strength, const api::FindOpponent& request) {
  if (request.target > 0) {
    // A battle against the player's next opponent in the cup counts for the cup, unless the player wants to meet this
    // opponent in a duel.
    const bool isForCup = !request.meetsFriend && cupOpponent(db, player) == request.target;
    return {isForCup ? BattleKind::cup : BattleKind::challenge, 0, request.target};
  }
  // Only the first two attempts look for somebody who has challenged `player`. Otherwise a challenger who never
  // comes to the battle could keep `player` from all other opponents.
  constexpr int ATTEMPTS_FOR_CHALLENGERS = 2;
  if (request.meetsFriend && request.attempt <= ATTEMPTS_FOR_CHALLENGERS)
    if (const std::int64_t challenger = challengerOf(db, player, strength))
      return {BattleKind::challenge, 0, challenger};
  const War war = warAt(db.now());
  if (request.kind == BattleKind::clanWar && war.isOfClans() && membership.clan)
    return {BattleKind::clanWar, war.id};
  if (request.kind == BattleKind::leadersWar && war.kind == Contest::leadersWar && membership.clan)
    return {BattleKind::leadersWar, war.id};
  if (war.kind == Contest::best) return {BattleKind::best, war.id};
  return {};
}

// Returns the search that the player can join as a guest; 0: none.
std::int64_t meetingFor(ServerDatabase& db, std::int64_t player, const Purpose& purpose, int attempt,
                        std::int64_t clan, std::int64_t strength) {
  if (db.isEmbedded || attempt > purpose.attemptsBeforeBot() + 1 || purpose.kind == BattleKind::cup) return 0;
  return purpose.target ? findChallenge(db, player, purpose.target, attempt)
                        : findOpenMeeting(db, player, purpose.kind, clan, strength);
}

// True if a guest may come. Friends often open their games at the same time, and one of them searches while the
// other's game is still starting. So a player's first battle in an hour waits for them, even if nobody is online.
// `excludedClan`: the clan whose members don't come; 0: none.
bool mayMeetSomebody(ServerDatabase& db, std::int64_t player, std::int64_t excludedClan) {
  constexpr std::int64_t RECENTLY = 900;  // while players place their army, their games send nothing
  return !db.number("SELECT 1 FROM battles WHERE player = ? AND made > ? LIMIT 1", player, db.now() - HOUR) ||
         db.number(
             R"(SELECT 1 FROM players WHERE seen > ? AND id <> ?
                  AND id NOT IN (SELECT player FROM members WHERE clan = ?) LIMIT 1)",
             db.now() - RECENTLY, player, excludedClan);
}

// True if the player, as the host, gets a bot instead of waiting for a guest.
bool needsBot(ServerDatabase& db, std::int64_t player, const Purpose& purpose, int attempt,
              std::int64_t clan) {
  if (db.isEmbedded || attempt > purpose.attemptsBeforeBot() || purpose.kind == BattleKind::cup) return true;
  return purpose.target ? !isOnline(db, purpose.target, attempt)
                        : !mayMeetSomebody(db, player, purpose.kind == BattleKind::clanWar ? clan : 0);
}

api::Result<api::FindOpponent> findOpponent(ServerDatabase& db, std::int64_t player,
                                            const api::FindOpponent& request) {
  if (!isValidArmy(db, request.army)) return api::Refused{"no army"};
  if (request.target == player) return api::Refused{"players can't fight themselves"};
  constexpr int MOST_PER_DAY = 1000;  // some requests read all battles of the last ten days
  if (!db.rateLimiter.allows("searches of " + std::to_string(player), MOST_PER_DAY, DAY, db.now()))
    return api::Refused{"too many searches"};
  cancelSearchOf(db, player);

  const Membership membership = membershipOf(db, player);
  const std::int64_t strength = strengthOf(db, request.army);
  const Purpose purpose = purposeOf(db, player, membership, strength, request);
  std::int64_t meeting = meetingFor(db, player, purpose, request.attempt, membership.clan, strength);
  const bool isGuest = meeting > 0,
             isFake = !isGuest && needsBot(db, player, purpose, request.attempt, membership.clan);
  if (isGuest)
    joinMeeting(db, meeting, player, purpose.kind);
  else
    meeting = makeMeeting(db, player, purpose.kind, isFake ? BOT_PLAYER : 0, purpose.target, strength);

  // Deletes some old battles. Other tables contain the sums of their results. The history of challenges shows
  // the battles of the last week, so these must stay.
  db.run("DELETE FROM battles WHERE id IN (SELECT id FROM battles ORDER BY id LIMIT 3) AND made < ?",
         db.now() - KEPT);
  const std::string army = api::writeArmy(request.army), general = api::textOf(request.general);
  db.run(
      R"(INSERT INTO battles (player, made, army, general, price, meeting, kind, opponent, clan, war, is_base)
           VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?))",
      player, db.now(), army, general, request.price, meeting, int(purpose.kind), purpose.target,
      membership.clan, purpose.war, request.isBaseArmy);
  db.run("INSERT OR REPLACE INTO armies (player, army, general, made) VALUES (?, ?, ?, ?)", player, army,
         general, db.now());
  return {{meeting, !isGuest, isFake, findMeeting(db, meeting)->key}};
}

api::Result<api::CancelSearch> cancelSearch(ServerDatabase& db, std::int64_t player,
                                            const api::CancelSearch&) {
  cancelSearchOf(db, player);
  return api::Nothing{};
}

// --- the battle's record, which both clients fetch

using Side = api::GetBattleData::Side;

// `sql` selects army, general, price, whether it is a ready-made army, and the kind of battle.
std::optional<Side> readSide(ServerDatabase& db, std::int64_t player, std::string_view sql,
                             const auto&... values) {
  std::optional<Side> side;
  db.each(
      sql,
      [&](const store::Statement& row) {
        side = Side{.player = player, .price = row.integer(2), .isBaseArmy = row.integer(3) == 1};
        const auto kind = BattleKind(row.integer(4));
        side->isWar = isForClan(kind);
        side->army = api::readArmy(row.text(0)).value_or(api::Army());
        api::read(row.text(1), side->general);
      },
      values...);
  if (side) side->card = cardOf(db, player);
  return side;
}

std::optional<Side> sideOf(ServerDatabase& db, const Meeting& meeting, std::int64_t player) {
  return readSide(db, player,
                  "SELECT army, general, price, is_base, kind FROM battles WHERE meeting = ? AND player = ?",
                  meeting.id, player);
}

std::optional<Side> lastArmyOf(ServerDatabase& db, std::int64_t player) {
  return readSide(db, player, "SELECT army, general, 0, 0, 0 FROM armies WHERE player = ?", player);
}

// Chooses an opponent for `side`: a bot from another country and another clan, with a similar number of
// stars.
std::int64_t chooseBot(ServerDatabase& db, const Side& side, engine::Random& dice) {
  constexpr std::size_t CANDIDATES = 16;
  const std::int64_t clan = membershipOf(db, side.player).clan;
  const int stars = side.card.stars.value_or(0);
  std::vector<std::int64_t> others;
  for (std::int64_t one = FIRST_BOT; isBot(one); ++one)
    if (botOf(one).party != side.card.party && (!clan || membershipOf(db, one).clan != clan))
      others.push_back(one);
  std::ranges::stable_sort(others, {}, [&](std::int64_t one) { return std::abs(botOf(one).stars - stars); });
  others.resize(std::min(others.size(), CANDIDATES));
  return dice.pick(others);
}

// Creates an army and a general for a bot. `target`: the challenged bot, or the challenged player whom the
// bot replaces; 0: nobody was challenged.
Side botSide(ServerDatabase& db, const Side& against, std::int64_t target, engine::Random& dice) {
  const int headquarters = int(db.number("SELECT max_hq FROM players WHERE id = ?", against.player));
  const PlayerStats stats = statsOf(db, against.player);
  const int lead = stats.battles() < core::BEGINNER_BATTLES ? int(stats.wins - stats.loses) : 0;
  if (isHuman(target)) {  // getRecord() has found no stored army of this player
    const api::PlayerCard card = cardOf(db, target);
    return {.player = target,
            .army = armyAgainst(db, against.army, headquarters, card.party, dice, lead),
            .general = generalAgainst(db, against.general, dice),
            .card = card};
  }
  const std::int64_t enemy = isBot(target) ? target : chooseBot(db, against, dice);
  return {.player = BOT_PLAYER,
          .army = armyAgainst(db, against.army, headquarters, botOf(enemy).party, dice, lead),
          .general = generalAgainst(db, against.general, dice),
          .card = cardOf(db, enemy)};
}

// The tank gets more hit points against strong armies, so that they don't destroy it too soon, and fewer against weak
// ones, so that they have a chance: all their guns have to hit it for LONGEST_FIRE seconds.
void addHuntedTank(ServerDatabase& db, Record& record) {
  constexpr std::int64_t LOWEST_HP = 100'000, USUAL_HP = 450'000, HP_DIVISOR = 15, LONGEST_FIRE = 100;
  const std::int64_t power =
      (firepowerOf(db, record.sides[0].army) + firepowerOf(db, record.sides[1].army)) / 2;
  record.tankHp =
      int(std::max(std::clamp(2 * power * LONGEST_FIRE, LOWEST_HP, USUAL_HP), power * power / HP_DIVISOR));
  record.tankTime = 600, record.tankDelay = 5;
}

// Tells the client whether the battle is over. Only older games read `isSpared`, after a lost connection: even if
// the opponent has won, the player has lost only if the server has stored this defeat (see recordVictory).
void addResult(ServerDatabase& db, const Meeting& meeting, std::int64_t player, Record& record) {
  const std::int64_t result =
      db.number("SELECT result FROM battles WHERE meeting = ? AND player = ?", meeting.id, player);
  const bool isTaken =
      meeting.gameType == Record::zones &&
      db.number("SELECT 1 FROM battles WHERE meeting = ? AND result = ?", meeting.id, int(BattleResult::won));
  if (!result && !isTaken) return;
  record.status = Record::over;
  record.isSpared = result != int(BattleResult::lost);
}

api::Result<api::GetBattleData> getRecord(ServerDatabase& db, std::int64_t player,
                                          const api::GetBattleData& request) {
  const auto meeting = findMeeting(db, request.battle);
  if (!meeting || (meeting->host != player && meeting->guest != player))
    return api::Refused{"no such battle"};
  if (!meeting->guest) return api::Refused{"nobody has come yet"};
  const auto host = sideOf(db, *meeting, meeting->host);
  const bool isMet = isHuman(meeting->guest);
  auto guest = isMet             ? sideOf(db, *meeting, meeting->guest)
               : meeting->target ? lastArmyOf(db, meeting->target)
                                 : std::nullopt;
  if (!host || (isMet && !guest)) return api::Refused{"the other one has gone"};
  engine::Random dice = diceFor(meeting->seed);  // a repeated request gets the same bot
  if (!guest) guest = botSide(db, *host, meeting->target, dice);
  // The player must see that a bot plays instead of the challenged player.
  if (!isMet && guest->player == meeting->target) guest->card.name += " (bot)";
  db.run("UPDATE meetings SET ready = ready | ? WHERE id = ?",
         int(meeting->host == player ? Meeting::HOST : Meeting::GUEST), meeting->id);

  Record record{.sides = {*host, *guest},
                .map = meeting->map + 1,
                .mapFile = std::string(ONLINE_MAPS[std::size_t(meeting->map)]),
                .seed = meeting->seed,
                .target = meeting->target,
                .type = Record::Type(meeting->gameType),
                .status = Record::running};
  if (record.type == Record::hunt) addHuntedTank(db, record);
  addResult(db, *meeting, player, record);
  if (!isMet) record.sides[1].isWar = record.sides[0].isWar;
  return record;
}

// Mission events for the developers' test battles: units come from three zones.
api::Result<api::GetEventForOnlineLevel> getSkirmish(ServerDatabase&, std::int64_t,
                                                     const api::GetEventForOnlineLevel& request) {
  constexpr int MAP = 1;
  using namespace core::unit;
  const std::vector<std::vector<int>> armies[] = {{{RESERVIST, 6}, {MP40_GUNNER, 4}},
                                                  {{PZ_1C, 3}, {MP40_GUNNER, 3}},
                                                  {{STUG_3, 2}, {RESERVIST, 5}},
                                                  {{STUG_3, 2}, {PZ_1C, 3}}};
  api::GetEventForOnlineLevel::Answer events;
  if (request.mission != MAP) return events;
  constexpr int WAYS[][2] = {{1, 5}, {2, 4}, {3, 1}};
  for (const auto& [from, to] : WAYS)
    events.push_back(
        {int(events.size()) + 1, int(core::EventKind::come), from, to, armies[request.type - 1]});
  return events;
}

}

static void addActions(Actions& actions) {
  actions.add<api::FindOpponent>(findOpponent);
  actions.add<api::CancelSearch>(cancelSearch);
  actions.add<api::GetBattleData>(getRecord);
  actions.add<api::GetEventForOnlineLevel>(getSkirmish);
}
const Feature MATCHMAKING{SCHEMA, addActions};

}
