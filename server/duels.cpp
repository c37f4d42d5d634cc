// Battles of two players. Who searches first waits for the next one; who finds nobody fights against one of
// the server's own commanders, or against the army that another player led last.
#include <algorithm>

#include "server/actions.h"
#include "server/clans.h"
#include "server/cup.h"
#include "server/people.h"
#include "server/wars.h"

namespace server {

// A meeting is what both sides of a battle share, and its id the number by which they know it. Each player in
// it has a row of battles. armies: what each player led last.
const char* const DUEL_TABLES = R"(
  CREATE TABLE IF NOT EXISTS battles (
    id INTEGER PRIMARY KEY, player INT, made INT, army TEXT, general TEXT, price INT, result INT DEFAULT 0,
    vehicles INT DEFAULT 0, infantry INT DEFAULT 0, artillery INT DEFAULT 0,  -- enemies destroyed, when won
    meeting INT DEFAULT 0, kind INT DEFAULT 0, opponent INT DEFAULT 0, is_base INT DEFAULT 0, ended INT DEFAULT 0,
    clan INT DEFAULT 0, war INT DEFAULT 0, points INT DEFAULT 0);  -- for which they count, and what they brought it
  CREATE INDEX IF NOT EXISTS battles_of_player ON battles (player, made);
  CREATE INDEX IF NOT EXISTS battles_of_meeting ON battles (meeting);
  CREATE INDEX IF NOT EXISTS battles_open ON battles (player) WHERE result = 0;
  CREATE TABLE IF NOT EXISTS meetings (
    id INTEGER PRIMARY KEY AUTOINCREMENT, made INT, kind INT, map INT, game_type INT, seed INT,
    ready INT DEFAULT 0,  -- who has fetched the record: 1 the host, 2 the guest, 3 both
    host INT, guest INT DEFAULT 0, target INT DEFAULT 0);  -- guest 0: nobody yet, 1: a commander or a stand-in
  CREATE INDEX IF NOT EXISTS meetings_waiting ON meetings (made) WHERE guest = 0;
  CREATE TABLE IF NOT EXISTS armies (player INTEGER PRIMARY KEY, army TEXT, general TEXT, made INT);
)";

namespace {

enum { OPEN = 0, WON = 1, LOST = 2 };
constexpr int BOTH = 3;                // are ready
enum { ZONES = 1, HUNT = 2 };          // game types
constexpr std::int64_t PATIENCE = 20;  // s that a host is thought to wait for a guest
constexpr std::string_view MAPS[] = {"multiplayer_2_1", "multiplayer_2_2", "multiplayer_2_3",
                                     "multiplayer_2_8", "multiplayer_7_1"};
constexpr int LAND_MAPS = 4, SEA_MAP = 4;

// What an army may be on this side: whole, and of units that exist.
std::string soundArmy(World& world, std::string_view text) {
  constexpr std::size_t MOST = 100;
  const auto army = net::readArmy(text);
  if (!army || army->empty() || army->size() > MOST) return "";
  if (world.game)
    for (const net::ArmyEntry& entry : *army)
      if (!world.game->number("SELECT 1 FROM units WHERE id = ?", entry.unit)) return "";
  return net::writeArmy(*army);
}

struct Meeting {
  std::int64_t id = 0, made = 0, kind = 0, host = 0, guest = 0, target = 0, seed = 0;
  int map = 0, gameType = ZONES, ready = 0;
};
std::optional<Meeting> findMeeting(World& world, std::int64_t id) {
  std::optional<Meeting> meeting;
  world.each(
      "SELECT made, kind, host, guest, target, seed, map, game_type, ready FROM meetings WHERE id = ?",
      [&](const store::Statement& row) {
        meeting = {id,
                   row.integer(0),
                   row.integer(1),
                   row.integer(2),
                   row.integer(3),
                   row.integer(4),
                   row.integer(5),
                   int(row.integer(6)),
                   int(row.integer(7)),
                   int(row.integer(8))};
      },
      id);
  return meeting;
}

// Mostly the zones of a land map; now and then the sea, or the hunt for the super-heavy tank, which both hunt
// together. Neither for beginners, nor where somebody fights for a place.
std::int64_t makeMeeting(World& world, std::int64_t host, BattleKind kind, std::int64_t guest,
                         std::int64_t target) {
  constexpr int SELDOM = 8, BEGINNER = 3;
  const std::int64_t now = world.now();
  world.run("DELETE FROM meetings WHERE id IN (SELECT id FROM meetings ORDER BY id LIMIT 3) AND made < ?",
            now - 2 * DAY);
  world.run("INSERT INTO meetings (made, kind, host, guest, target) VALUES (?, ?, ?, ?, ?)", now, int(kind),
            host, guest, target);
  const std::int64_t id = world.number("SELECT last_insert_rowid()");
  core::Random dice(std::uint64_t(now) * 7919 + std::uint64_t(id));
  dice.next();
  const bool isPlain = kind != BattleKind::ordinary || standingOf(world, host).battles() < BEGINNER;
  const int chance = isPlain ? SELDOM : dice.whole(0, SELDOM - 1);
  const int map = chance == 0 ? SEA_MAP : dice.whole(0, LAND_MAPS - 1);
  world.run("UPDATE meetings SET map = ?, game_type = ?, seed = ? WHERE id = ?", map,
            int(chance == 1 ? HUNT : ZONES), dice.whole(1, 1'000'000'000), id);
  return id;
}

// Somebody who waits for the same kind of battle. Nobody fights his own clan in a war of clans.
std::int64_t findHost(World& world, std::int64_t player, BattleKind kind, std::int64_t clan) {
  return world.number(
      "SELECT id FROM meetings WHERE guest = 0 AND made > ? AND kind = ? AND host <> ? AND (kind <> ? OR "
      "coalesce((SELECT clan FROM members WHERE player = host), 0) <> ?) ORDER BY made LIMIT 1",
      world.now() - PATIENCE, int(kind), player, int(BattleKind::clanWar), clan);
}

// He searches anew, or not at all: nobody shall wait for him. One that two people have begun stays, for the
// other may still report it.
void takeBack(World& world, std::int64_t player) {
  world.run(
      "DELETE FROM battles WHERE player = ? AND result = 0 AND (made < ? OR EXISTS (SELECT 1 FROM meetings m "
      "WHERE m.id = battles.meeting AND (m.guest < 2 OR m.ready < 3)))",
      player, world.now() - DAY);
  world.run("DELETE FROM meetings WHERE guest = 0 AND host = ?", player);
}

}

// --- the way into a battle

namespace {

// What he fights for. A clan's wars take only its members.
struct Occasion {
  BattleKind kind = BattleKind::ordinary;
  std::int64_t war = 0;
};
Occasion occasionOf(World& world, std::int64_t player, const Membership& his, std::int64_t target, int wish) {
  if (target > 0) return {cupOpponent(world, player) == target ? BattleKind::cup : BattleKind::duel};
  const War war = warAt(world.now());
  if (wish == 1 && war.isOfClans() && his.clan) return {BattleKind::clanWar, war.id};
  if (wish == 2 && war.kind == WarKind::royal && his.clan) return {BattleKind::leadersWar, war.id};
  if (war.kind == WarKind::best) return {BattleKind::best, war.id};
  return {};
}

}

json findOpponent(World& world, const Request& request) {
  constexpr std::size_t LONGEST_GENERAL = 2000;
  constexpr int MEETINGS = 2;  // tries to meet a player before a commander comes
  const std::string army = soundArmy(world, request.text("army"));
  const std::string_view general = request.text("general");
  if (army.empty()) return refused("no army");
  if (general.size() > LONGEST_GENERAL) return refused("no general");
  takeBack(world, request.player);

  const std::int64_t target = request.number("target_id"),
                     attempt = std::max<std::int64_t>(request.number("try"), 1);
  if (target == request.player) return refused("he can't fight himself");
  const Membership his = membershipOf(world, request.player);
  const auto [kind, war] = occasionOf(world, request.player, his, target, int(request.number("is_war")));
  const bool isAlone = world.isOwn || target > 0;
  std::int64_t meeting = isAlone || attempt > MEETINGS ? 0 : findHost(world, request.player, kind, his.clan);
  const bool isGuest = meeting > 0, isFake = !isGuest && (isAlone || attempt > 1);
  if (isGuest)
    world.run("UPDATE meetings SET guest = ? WHERE id = ?", request.player, meeting);
  else
    meeting = makeMeeting(world, request.player, kind, isFake ? BOT : 0, target);

  world.run(
      "INSERT INTO battles (player, made, army, general, price, meeting, kind, opponent, clan, war, is_base) "
      "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
      request.player, world.now(), army, general, std::max<std::int64_t>(0, request.number("price")), meeting,
      int(kind), target, his.clan, war, request.number("is_base_army") == 1);
  world.run("INSERT OR REPLACE INTO armies VALUES (?, ?, ?, ?)", request.player, army, general, world.now());
  return {{"request_id", meeting}, {"is_server", int(!isGuest)}, {"fake_battle", int(isFake)}};
}

json cancelSearch(World& world, const Request& request) {
  takeBack(world, request.player);
  return nullptr;
}

// --- the record that both sides fetch

namespace {

struct Side {
  std::int64_t player = 0, price = 0;
  std::string army, general;
  json card;
  bool isBase = false;
};

std::optional<Side> sideOf(World& world, const Meeting& meeting, std::int64_t player) {
  std::optional<Side> side;
  world.each(
      "SELECT army, general, price, is_base FROM battles WHERE meeting = ? AND player = ?",
      [&](const store::Statement& row) {
        side = {player,  row.integer(2),     std::string(row.text(0)), std::string(row.text(1)),
                nullptr, row.integer(3) == 1};
      },
      meeting.id, player);
  if (side) side->card = api::jsonOf(cardOf(world, player));
  return side;
}

// The army that another player led last, led by a bot.
std::optional<Side> standIn(World& world, std::int64_t player) {
  std::optional<Side> side;
  world.each(
      "SELECT army, general FROM armies WHERE player = ?",
      [&](const store::Statement& row) {
        side = {player, 0, std::string(row.text(0)), std::string(row.text(1)), nullptr, false};
      },
      player);
  if (side) side->card = api::jsonOf(cardOf(world, player));
  return side;
}

// One of the server's own, or the one who was challenged.
Side ofCommander(World& world, const Side& against, std::int64_t target, core::Random& dice) {
  const std::int64_t party = against.card["party"], stars = against.card["stars"];
  Rival enemy;
  do enemy = isCommander(target) ? commander(target) : rival(dice.whole(0, RIVALS - 1));
  while (enemy.party == party && !isCommander(target));
  const net::ArmyList army = armyAgainst(world, *net::readArmy(against.army), enemy.party, dice);
  const json general = generalAgainst(world, net::parseJson(against.general).value_or(json::object()), dice);
  return {BOT,
          0,
          net::writeArmy(army),
          general.dump(),
          {{"name", enemy.name},
           {"photo", enemy.avatar},
           {"wins", enemy.skill},
           {"clan_logo", 0},
           {"player_flag", enemy.flag},
           {"party", enemy.party},
           {"stars", std::max<std::int64_t>(0, stars + dice.whole(-2, 3))},
           {"rewards", json::array()}},
          false};
}

}

json getBattleData(World& world, const Request& request) {
  enum { running = 1 };
  const auto meeting = findMeeting(world, request.number("battle_id"));
  if (!meeting || (meeting->host != request.player && meeting->guest != request.player))
    return refused("no such battle");
  const auto host = sideOf(world, *meeting, meeting->host);
  if (!host) return refused("the host has gone");
  core::Random dice(std::uint64_t(meeting->seed));  // asked twice, it is the same battle
  dice.next();
  std::optional<Side> guest;
  if (meeting->guest > BOT)
    guest = sideOf(world, *meeting, meeting->guest);
  else if (meeting->guest == BOT)
    guest = meeting->target ? standIn(world, meeting->target) : std::nullopt;
  else
    return refused("nobody has come yet");
  if (!guest && meeting->guest > BOT) return refused("the guest has gone");
  if (!guest) guest = ofCommander(world, *host, meeting->target, dice);

  world.run("UPDATE meetings SET ready = ready | ? WHERE id = ?", meeting->host == request.player ? 1 : 2,
            meeting->id);
  json answer{{"id", meeting->id},
              {"map", meeting->map + 1},
              {"map_file", MAPS[meeting->map]},
              {"game_type", meeting->gameType},
              {"seed", meeting->seed},
              {"target_id", meeting->target},
              {"status", int(running)}};
  const bool isWar =
      meeting->kind == int(BattleKind::clanWar) || meeting->kind == int(BattleKind::leadersWar);
  const Side* sides[] = {&*host, &*guest};
  for (int i = 0; i < 2; ++i) {
    const std::string number(1, char('1' + i));
    const Side& side = *sides[i];
    answer["player_id" + number] = side.player;
    answer["army" + number] = side.army;
    answer["general" + number] = net::parseJson(side.general).value_or(json::object()).dump();
    answer["price" + number] = side.price;
    answer["is_base" + number] = int(side.isBase);
    answer["is_war" + number] = int(isWar);
    answer["player_data" + number] = side.card;
  }
  if (meeting->gameType == HUNT) {
    constexpr int HIT_POINTS = 100'000, SECONDS = 600, REST = 5;
    answer["zevo_hp"] = HIT_POINTS;
    answer["zevo_time"] = SECONDS;
    answer["zevo_delay"] = REST;
  }
  return answer;
}

// --- how it ended

namespace {

// Each battle ends once, whatever is reported later. False: it had ended.
bool end(World& world, std::int64_t meeting, std::int64_t player, int result, std::array<int, 3> kills = {}) {
  std::int64_t battle = 0;
  Victory victory{.player = player, .kills = kills[0] + kills[1] + kills[2]};
  world.each(
      "SELECT id, clan, war, kind FROM battles WHERE meeting = ? AND player = ? AND result = 0",
      [&](const store::Statement& row) {
        battle = row.integer(0);
        victory.clan = row.integer(1), victory.war = row.integer(2);
        victory.kind = BattleKind(row.integer(3));
      },
      meeting, player);
  if (!battle) return false;
  // What only the running battle needs would soon fill the disk.
  world.run(
      "UPDATE battles SET result = ?, ended = ?, army = '', general = '', vehicles = ?, infantry = ?, "
      "artillery = ? WHERE id = ?",
      result, world.now(), kills[0], kills[1], kills[2], battle);
  countBattle(world, player, result == WON);
  const bool isChosen = victory.kind == BattleKind::duel || victory.kind == BattleKind::cup;
  if (result == WON && !isChosen) countForClan(world, victory);
  return true;
}

}

json reportVictory(World& world, const Request& request) {
  constexpr int MOST_KILLS = 500, MOST_WINS = 60, HOUR = 3600;  // more than anybody can fight in an hour
  const auto meeting = findMeeting(world, request.number("battle_id"));
  if (!meeting ||
      !world.pace.allows("victories of " + std::to_string(request.player), MOST_WINS, HOUR, world.now()))
    return nullptr;
  const std::int64_t other = meeting->host == request.player ? meeting->guest : meeting->host;
  if (other > BOT && meeting->ready != BOTH) return nullptr;  // they have never met
  std::array<int, 3> kills{};
  if (const auto list = net::parseJson(request.text("kills"), 1000); list && list->is_array())
    for (std::size_t i = 0; i < kills.size() && i < list->size(); ++i)
      if ((*list)[i].is_number_integer()) kills[i] = int(std::clamp<std::int64_t>((*list)[i], 0, MOST_KILLS));
  if (!end(world, meeting->id, request.player, WON, kills)) return nullptr;
  // Of two people the loser reports nothing. Partners in a hunt win together, and who won because the line
  // was cut takes nothing from the other.
  if (other > BOT && meeting->gameType == ZONES && request.action == "iWin")
    end(world, meeting->id, other, LOST);
  return nullptr;
}

json reportDefeat(World& world, const Request& request) {
  end(world, request.number("battle_id"), request.player, LOST);
  return nullptr;
}

// It doesn't tell which one, but nobody hunts twice at once.
json reportLostHunt(World& world, const Request& request) {
  end(world,
      world.number("SELECT m.id FROM battles b JOIN meetings m ON m.id = b.meeting WHERE b.player = ? "
                   "AND b.result = 0 AND m.game_type = ? ORDER BY b.id DESC LIMIT 1",
                   request.player, int(HUNT)),
      request.player, LOST);
  return nullptr;
}

}
