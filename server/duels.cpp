// Battles of two players. Who searches first waits for the next one; who finds nobody fights against one of
// the server's own commanders, or against the army that another player led last.
#include <algorithm>

#include "core/kinds.h"
#include "core/units.h"
#include "server/actions.h"
#include "server/clans.h"
#include "server/cup.h"
#include "server/people.h"
#include "server/scores.h"

namespace server {

// A meeting is what both sides of a battle share, and its id the number by which they know it. Each player in
// it has a row of battles. armies: what each player led last.
constexpr const char* TABLES = R"(
  CREATE TABLE IF NOT EXISTS battles (
    id INTEGER PRIMARY KEY, player INT, made INT, army TEXT, general TEXT, price INT, result INT DEFAULT 0,
    vehicles INT DEFAULT 0, infantry INT DEFAULT 0, artillery INT DEFAULT 0,  -- enemies destroyed, when won
    meeting INT DEFAULT 0, kind INT DEFAULT 0, opponent INT DEFAULT 0, is_base INT DEFAULT 0, ended INT DEFAULT 0,
    clan INT DEFAULT 0, war INT DEFAULT 0, points INT DEFAULT 0,  -- for which they count, and what they brought it
    is_own_word INT DEFAULT 0,  -- he reported the end himself
    is_disputed INT DEFAULT 0);  -- both have said that they won
  CREATE INDEX IF NOT EXISTS battles_of_player ON battles (player, made);
  CREATE INDEX IF NOT EXISTS battles_of_meeting ON battles (meeting);
  CREATE INDEX IF NOT EXISTS battles_open ON battles (player) WHERE result = 0;
  CREATE TABLE IF NOT EXISTS meetings (
    id INTEGER PRIMARY KEY AUTOINCREMENT, made INT, kind INT, map INT, game_type INT, seed INT,
    ready INT DEFAULT 0,  -- who has fetched the record: 1 the host, 2 the guest, 3 both
    host INT, guest INT DEFAULT 0, target INT DEFAULT 0,  -- guest 0: nobody yet, 1: a bot
    strength INT DEFAULT 0,  -- of the host's army
    key TEXT DEFAULT '');
  CREATE INDEX IF NOT EXISTS meetings_waiting ON meetings (made) WHERE guest = 0;
  CREATE TABLE IF NOT EXISTS armies (player INTEGER PRIMARY KEY, army TEXT, general TEXT, made INT);
)";

namespace {

enum { OPEN = 0, WON = 1, LOST = 2, DISPUTED = 3 };
constexpr int BOTH = 3;  // are ready
using Record = api::GetBattleData::Answer;
constexpr std::int64_t PATIENCE = 20;  // s that a host is thought to wait for a guest
constexpr std::string_view MAPS[] = {"multiplayer_2_1", "multiplayer_2_2", "multiplayer_2_3",
                                     "multiplayer_2_8", "multiplayer_7_1"};
constexpr int LAND_MAPS = 4, SEA_MAP = 4;

bool isSound(Books& books, const api::Army& army) {  // of units that exist
  constexpr std::size_t MOST = 100;
  return !army.empty() && army.size() <= MOST && std::ranges::all_of(army, [&](const api::ArmyEntry& entry) {
    return !books.game || books.game->number("SELECT 1 FROM units WHERE id = ?", entry.unit);
  });
}

struct Meeting {
  std::int64_t id = 0, made = 0, kind = 0, host = 0, guest = 0, target = 0, seed = 0;
  int map = 0, gameType = Record::zones, ready = 0;
  std::string key;
};
std::optional<Meeting> findMeeting(Books& books, std::int64_t id) {
  std::optional<Meeting> meeting;
  books.each(
      "SELECT made, kind, host, guest, target, seed, map, game_type, ready, key FROM meetings WHERE id = ?",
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
                   int(row.integer(8)),
                   std::string(row.text(9))};
      },
      id);
  return meeting;
}

// Neither the sea nor the hunt is for beginners, nor where somebody fights for a place.
bool isPlain(Books& books, std::int64_t player, BattleKind kind) {
  constexpr int BEGINNER = 3;
  return kind != BattleKind::ordinary || standingOf(books, player).battles() < BEGINNER;
}

// Mostly the zones of a land map; now and then the sea, or the hunt for the super-heavy tank, which both hunt
// together.
std::int64_t makeMeeting(Books& books, std::int64_t host, BattleKind kind, std::int64_t guest,
                         std::int64_t target, std::int64_t strength) {
  constexpr int SELDOM = 8;
  const std::int64_t now = books.now();
  books.run("DELETE FROM meetings WHERE id IN (SELECT id FROM meetings ORDER BY id LIMIT 3) AND made < ?",
            now - 2 * DAY);
  books.run(
      "INSERT INTO meetings (made, kind, host, guest, target, strength, key) VALUES (?, ?, ?, ?, ?, ?, ?)",
      now, int(kind), host, guest, target, strength, net::newKey());
  const std::int64_t id = books.number("SELECT last_insert_rowid()");
  engine::Random dice(std::uint64_t(now) * 7919 + std::uint64_t(id));
  dice.next();
  const int chance = isPlain(books, host, kind) ? SELDOM : dice.whole(0, SELDOM - 1);
  const int map = chance == 0 ? SEA_MAP : dice.whole(0, LAND_MAPS - 1);
  books.run("UPDATE meetings SET map = ?, game_type = ?, seed = ? WHERE id = ?", map,
            int(chance == 1 ? Record::hunt : Record::zones), dice.whole(1, 1'000'000'000), id);
  return id;
}

// Nobody has seen yet where it takes place.
void joinMeeting(Books& books, std::int64_t meeting, std::int64_t guest, BattleKind kind) {
  books.run("UPDATE meetings SET guest = ? WHERE id = ?", guest, meeting);
  if (isPlain(books, guest, kind))
    books.run("UPDATE meetings SET map = iif(map = ?, id % ?, map), game_type = ? WHERE id = ?", SEA_MAP,
              LAND_MAPS, int(Record::zones), meeting);
}

// Units weigh what they are worth in battle.
std::int64_t strengthOf(Books& books, const api::Army& army) {
  std::int64_t strength = 0;
  for (const api::ArmyEntry& entry : army)
    strength += books.game ? books.game->number("SELECT weight FROM units WHERE id = ?", entry.unit) : 1;
  return strength;
}

// What an army does to the super-heavy tank in a second. Guns under 350 don't pierce it even from behind.
std::int64_t firepowerOf(Books& books, const api::Army& army) {
  std::int64_t power = 0;
  if (books.game)
    for (const api::ArmyEntry& entry : army)
      power += books.game->number(
          "SELECT 1000 * fire_damage / fire_delay FROM units WHERE id = ? AND fire_damage > 350 AND type < 40",
          entry.unit);
  return power;
}

// Where many play, nobody meets twice his strength: an equal one comes soon. Among a few friends whoever searches wants
// to meet whoever is there.
bool isChoice(Books& books) {
  constexpr int MANY = 10;
  return books.number("SELECT count(*) FROM (SELECT 1 FROM players WHERE seen > ? LIMIT ?)",
                      books.now() - HOUR, MANY + 1) > MANY;
}

// Of those who wait the one whose army is nearest to his, and nobody from his own clan in a war of clans. Where many
// play, both fight for the same.
std::int64_t findHost(Books& books, std::int64_t player, BattleKind kind, std::int64_t clan,
                      std::int64_t strength) {
  return books.number(
      R"(SELECT id FROM meetings WHERE guest = 0 AND target = 0 AND made > ?1 AND host <> ?3
           AND (?4 NOT IN (kind, ?2) OR coalesce((SELECT clan FROM members WHERE player = host), 0) <> ?5)
           AND (NOT ?7 OR (kind = ?2 AND strength BETWEEN (?6 + 1) / 2 AND 2 * ?6))
           ORDER BY abs(strength - ?6), made LIMIT 1)",
      books.now() - PATIENCE, int(kind), player, int(BattleKind::clanWar), clan, strength, isChoice(books));
}

// The friend who waits for just him, though he looks for anybody.
std::int64_t awaitedBy(Books& books, std::int64_t player, std::int64_t strength) {
  return books.number(
      R"(SELECT host FROM meetings WHERE guest = 0 AND target = ?1 AND kind = ?2 AND made > ?3
           AND (NOT ?5 OR strength BETWEEN (?4 + 1) / 2 AND 2 * ?4) ORDER BY made DESC LIMIT 1)",
      player, int(BattleKind::duel), books.now() - ONE_SEARCH, strength, isChoice(books));
}

// Two who challenge each other meet. Who was there a moment ago may still come, from a battle, too; for who is away a
// bot stands in at once.
bool isAbout(Books& books, std::int64_t player, int attempt) {
  const std::int64_t recently = 300 + (attempt - 1) * ONE_SEARCH;  // s before the first one
  return books.number("SELECT 1 FROM players WHERE id = ? AND seen > ?", player, books.now() - recently);
}
std::int64_t findChallenger(Books& books, std::int64_t player, std::int64_t target, int attempt) {
  // After the first try the longest search counts.
  return books.number("SELECT id FROM meetings WHERE guest = 0 AND host = ? AND target = ? AND made > ?",
                      target, player, books.now() - (attempt > 1 ? ONE_SEARCH : PATIENCE));
}

// He searches anew, or not at all: nobody shall wait for him. A battle that has begun stays, for the report
// of its end may still be on its way.
void takeBack(Books& books, std::int64_t player) {
  books.run(
      R"(DELETE FROM battles WHERE player = ? AND result = 0 AND (made < ? OR EXISTS (SELECT 1
           FROM meetings m WHERE m.id = battles.meeting
           AND (m.guest = 0 OR m.ready < iif(m.guest = ?, 1, 3)))))",
      player, books.now() - DAY, BOT);
  books.run("DELETE FROM meetings WHERE guest = 0 AND host = ?", player);
}

}

// --- the way into a battle

namespace {

// What he fights for. A clan's wars take only its members.
struct Occasion {
  BattleKind kind = BattleKind::ordinary;
  std::int64_t war = 0;
};
Occasion occasionOf(Books& books, std::int64_t player, const Membership& his, std::int64_t target,
                    api::FindOpponent::War wish) {
  if (target > 0) {  // whom a friend awaits accepts a challenge, though the cup has paired them, too
    const bool isCup = cupOpponent(books, player) == target && !findChallenger(books, player, target, 2);
    return {isCup ? BattleKind::cup : BattleKind::duel};
  }
  const War war = warAt(books.now());
  if (wish == api::FindOpponent::clans && war.isOfClans() && his.clan) return {BattleKind::clanWar, war.id};
  if (wish == api::FindOpponent::leaders && war.kind == WarKind::royal && his.clan)
    return {BattleKind::leadersWar, war.id};
  if (war.kind == WarKind::best) return {BattleKind::best, war.id};
  return {};
}

api::Result<api::FindOpponent> findOpponent(Books& books, std::int64_t player,
                                            const api::FindOpponent& wish) {
  if (!isSound(books, wish.army)) return api::Refused{"no army"};
  if (wish.target == player) return api::Refused{"he can't fight himself"};
  takeBack(books, player);

  const Membership his = membershipOf(books, player);
  const std::int64_t strength = strengthOf(books, wish.army);
  std::int64_t target = wish.target;
  auto [kind, war] = occasionOf(books, player, his, target, wish.war);
  if (const std::int64_t one = kind == BattleKind::ordinary ? awaitedBy(books, player, strength) : 0)
    target = one, kind = BattleKind::duel;
  const bool isDuel = kind == BattleKind::duel;
  // Searches until a commander comes. For a friend who is there they last as long as the game's clock, 180 s: he has
  // to see it, and to draw up his army.
  const int patience = isDuel ? 8 : 1;
  const bool isAlone = books.isOwn || (target > 0 && !(isDuel && isAbout(books, target, wish.attempt)));
  std::int64_t meeting = 0;
  if (!books.isOwn && wish.attempt <= patience + 1) {
    if (isDuel) meeting = findChallenger(books, player, target, wish.attempt);
    if (target <= 0) meeting = findHost(books, player, kind, his.clan, strength);
  }
  const bool isGuest = meeting > 0, isFake = !isGuest && (isAlone || wish.attempt > patience);
  if (isGuest)
    joinMeeting(books, meeting, player, kind);
  else
    meeting = makeMeeting(books, player, kind, isFake ? BOT : 0, target, strength);

  // What older ones have brought is counted. The longest memory has the history of duels.
  books.run("DELETE FROM battles WHERE id IN (SELECT id FROM battles ORDER BY id LIMIT 3) AND made < ?",
            books.now() - 10 * DAY);
  const std::string army = api::writeArmy(wish.army), general = api::textOf(wish.general);
  books.run(
      R"(INSERT INTO battles (player, made, army, general, price, meeting, kind, opponent, clan, war, is_base)
           VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?))",
      player, books.now(), army, general, wish.price, meeting, int(kind), target, his.clan, war,
      wish.isBaseArmy);
  books.run("INSERT OR REPLACE INTO armies VALUES (?, ?, ?, ?)", player, army, general, books.now());
  return {{meeting, !isGuest, isFake, findMeeting(books, meeting)->key}};
}

api::Result<api::CancelSearch> cancelSearch(Books& books, std::int64_t player, const api::CancelSearch&) {
  takeBack(books, player);
  return api::Nothing{};
}

// --- the record that both sides fetch

using Side = api::GetBattleData::Side;

// `sql` asks for army, general, price, whether it was a ready one, and the kind of his battle.
std::optional<Side> readSide(Books& books, std::int64_t player, std::string_view sql, const auto&... values) {
  std::optional<Side> side;
  books.each(
      sql,
      [&](const store::Statement& row) {
        side = Side{.player = player, .price = row.integer(2), .isBaseArmy = row.integer(3) == 1};
        const auto kind = BattleKind(row.integer(4));
        side->isWar = kind == BattleKind::clanWar || kind == BattleKind::leadersWar;
        side->army = api::readArmy(row.text(0)).value_or(api::Army());
        api::read(row.text(1), side->general);
      },
      values...);
  if (side) side->card = cardOf(books, player);
  return side;
}

std::optional<Side> sideOf(Books& books, const Meeting& meeting, std::int64_t player) {
  return readSide(books, player,
                  "SELECT army, general, price, is_base, kind FROM battles WHERE meeting = ? AND player = ?",
                  meeting.id, player);
}

// The army that another player led last, led by a bot.
std::optional<Side> standIn(Books& books, std::int64_t player) {
  return readSide(books, player, "SELECT army, general, 0, 0, 0 FROM armies WHERE player = ?", player);
}

// From another country and another clan, and about as high in rank.
std::int64_t commanderAgainst(Books& books, const Side& side, engine::Random& dice) {
  constexpr std::size_t CHOICE = 8;
  const std::int64_t clan = membershipOf(books, side.player).clan;
  const int stars = side.card.stars.value_or(0);
  std::vector<std::int64_t> others;
  for (std::int64_t one = FIRST_COMMANDER; isCommander(one); ++one)
    if (commander(one).party != side.card.party && (!clan || membershipOf(books, one).clan != clan))
      others.push_back(one);
  std::ranges::stable_sort(others, {},
                           [&](std::int64_t one) { return std::abs(commander(one).stars - stars); });
  others.resize(std::min(others.size(), CHOICE));
  return dice.pick(others);
}

// One of the server's own, or the one who was challenged.
Side ofCommander(Books& books, const Side& against, std::int64_t target, engine::Random& dice) {
  const int headquarters = int(books.number("SELECT max_hq FROM players WHERE id = ?", against.player));
  if (target > BOT && !isCommander(target)) {  // a player who has never led an army online
    const api::PlayerCard card = cardOf(books, target);
    return {.player = target,
            .army = armyAgainst(books, against.army, headquarters, card.party, dice),
            .general = generalAgainst(books, against.general, dice),
            .card = card};
  }
  const std::int64_t enemy = isCommander(target) ? target : commanderAgainst(books, against, dice);
  return {.player = BOT,
          .army = armyAgainst(books, against.army, headquarters, commander(enemy).party, dice),
          .general = generalAgainst(books, against.general, dice),
          .card = cardOf(books, enemy)};
}

// It lasts some minutes against any armies, if they fight.
void addPrey(Books& books, Record& record) {
  constexpr std::int64_t LEAST = 450'000, TENDER = 15;
  const std::int64_t power =
      (firepowerOf(books, record.sides[0].army) + firepowerOf(books, record.sides[1].army)) / 2;
  record.tankHp = int(std::max(LEAST, power * power / TENDER));
  record.tankTime = 600, record.tankDelay = 5;
}

// Whoever has lost his line asks whether the other one has won meanwhile. If both have lost theirs, the first wins,
// and takes nothing from the other.
void tellEnd(Books& books, const Meeting& meeting, std::int64_t player, Record& record) {
  const std::int64_t result =
      books.number("SELECT result FROM battles WHERE meeting = ? AND player = ?", meeting.id, player);
  const bool isTaken =
      meeting.gameType == Record::zones &&
      books.number("SELECT 1 FROM battles WHERE meeting = ? AND result = ?", meeting.id, int(WON));
  if (!result && !isTaken) return;
  record.status = Record::over;
  record.isSpared = result != LOST;
}

api::Result<api::GetBattleData> getRecord(Books& books, std::int64_t player,
                                          const api::GetBattleData& asked) {
  const auto meeting = findMeeting(books, asked.battle);
  if (!meeting || (meeting->host != player && meeting->guest != player))
    return api::Refused{"no such battle"};
  if (!meeting->guest) return api::Refused{"nobody has come yet"};
  const auto host = sideOf(books, *meeting, meeting->host);
  const bool isMet = meeting->guest > BOT;
  auto guest = isMet             ? sideOf(books, *meeting, meeting->guest)
               : meeting->target ? standIn(books, meeting->target)
                                 : std::nullopt;
  if (!host || (isMet && !guest)) return api::Refused{"the other one has gone"};
  engine::Random dice(std::uint64_t(meeting->seed));  // asked twice, it is the same battle
  dice.next();
  if (!guest) guest = ofCommander(books, *host, meeting->target, dice);
  // Nobody shall think that he fights his friend.
  if (!isMet && guest->player == meeting->target) guest->card.name += " (bot)";
  books.run("UPDATE meetings SET ready = ready | ? WHERE id = ?", meeting->host == player ? 1 : 2,
            meeting->id);

  Record record{.sides = {*host, *guest},
                .map = meeting->map + 1,
                .mapFile = std::string(MAPS[meeting->map]),
                .seed = meeting->seed,
                .target = meeting->target,
                .type = Record::Type(meeting->gameType),
                .status = Record::running};
  if (record.type == Record::hunt) addPrey(books, record);
  tellEnd(books, *meeting, player, record);
  if (!isMet) record.sides[1].isWar = record.sides[0].isWar;
  return record;
}

// --- how it ended

// Against an enemy of his own choice he wins nothing for his clan.
bool isForClan(const Victory& victory) {
  return victory.kind != BattleKind::duel && victory.kind != BattleKind::cup;
}

// Each battle ends once, whatever is reported later. False: it had ended.
bool end(Books& books, std::int64_t meeting, std::int64_t player, int result, std::array<int, 3> kills = {},
         bool isOwnWord = true) {
  std::int64_t battle = 0;
  Victory victory{.player = player, .kills = kills[0] + kills[1] + kills[2]};
  books.each(
      "SELECT id, clan, war, kind FROM battles WHERE meeting = ? AND player = ? AND result = 0",
      [&](const store::Statement& row) {
        battle = row.integer(0);
        victory.clan = row.integer(1), victory.war = row.integer(2);
        victory.kind = BattleKind(row.integer(3));
      },
      meeting, player);
  if (!battle) return false;
  // What only the running battle needs would soon fill the disk.
  books.run(
      R"(UPDATE battles SET result = ?, ended = ?, army = '', general = '', vehicles = ?, infantry = ?,
           artillery = ?, is_own_word = ? WHERE id = ?)",
      result, books.now(), kills[0], kills[1], kills[2], isOwnWord, battle);
  countBattle(books, player, result == WON);
  if (result == WON && isForClan(victory)) countForClan(books, victory);
  return true;
}

// Lines break and players lie, but it doesn't happen to the same one again and again, with others each time.
bool isQuarrelsome(Books& books, std::int64_t player, std::int64_t than) {
  constexpr std::int64_t OFTEN = 3;
  const auto quarrels = [&](std::int64_t who) {
    return books.number(
        R"(SELECT count(DISTINCT b.player) FROM battles a JOIN battles b ON b.meeting = a.meeting
             AND b.player <> a.player WHERE a.player = ? AND a.is_disputed = 1)",
        who);
  };
  const std::int64_t his = quarrels(player);
  return his > OFTEN && his > 2 * quarrels(than);
}

// Both say that they have won. One of them lies, and the server hasn't seen the battle: nobody gets anything
// from it, unless one of them is known for that. False: they don't.
bool dispute(Books& books, const Meeting& meeting, std::int64_t player, std::int64_t other,
             const std::array<int, 3>& kills) {
  const auto has = [&](std::int64_t who, int result, bool isOwnWord) {
    return books.number(
        "SELECT count(*) FROM battles WHERE meeting = ? AND player = ? AND result = ? AND is_own_word = ?",
        meeting.id, who, result, isOwnWord);
  };
  if (!has(player, LOST, false) || !has(other, WON, true)) return false;
  if (books.number("SELECT max(is_disputed) FROM battles WHERE meeting = ?", meeting.id)) return true;
  books.run("UPDATE battles SET is_disputed = 1 WHERE meeting = ?", meeting.id);
  if (isQuarrelsome(books, player, other)) return true;
  struct Ended {
    Victory counted;
    std::int64_t at;
    bool isWon;
  };
  std::vector<Ended> both;
  books.each(
      R"(SELECT player, clan, war, kind, vehicles + infantry + artillery, ended, result FROM battles
           WHERE meeting = ?)",
      [&](const store::Statement& row) {
        both.push_back({{row.integer(0), row.integer(1), row.integer(2), BattleKind(row.integer(3)),
                         int(row.integer(4))},
                        row.integer(5),
                        row.integer(6) == WON});
      },
      meeting.id);
  for (const Ended& one : both) {
    takeBackBattle(books, one.counted.player, one.isWon, one.at);
    if (one.isWon && isForClan(one.counted)) takeBackFromClan(books, one.counted, one.at);
  }
  const bool isHis = isQuarrelsome(books, other, player);
  books.run("UPDATE battles SET result = ? WHERE meeting = ?", int(isHis ? OPEN : DISPUTED), meeting.id);
  if (isHis) end(books, meeting.id, player, WON, kills), end(books, meeting.id, other, LOST, {}, false);
  return true;
}

// One battle at a time: it was over when he began the next one, however late he tells of it.
bool hasFought(Books& books, std::int64_t player, const Meeting& meeting) {
  if (books.isOwn) return true;  // nobody is robbed of a place in a list
  // s, from the search to a victory. A person may give up at once, a commander never does.
  const std::int64_t shortest = meeting.guest > BOT ? 10 : 30;
  const std::int64_t next = books.number(
      R"(SELECT coalesce(min(made), ?) FROM battles WHERE player = ? AND id >
           (SELECT id FROM battles WHERE player = ? AND meeting = ?))",
      books.now(), player, player, meeting.id);
  return next - meeting.made >= shortest;
}

// A victory over a player is his defeat: the loser reports nothing. Partners in a hunt win together, and who
// won because the line was cut takes nothing from the other.
void win(Books& books, std::int64_t player, const api::IWin& victory, bool isTold) {
  constexpr int MOST = 60;  // more than anybody can fight in an hour
  const auto meeting = findMeeting(books, victory.battle);
  if (!meeting || !hasFought(books, player, *meeting) ||
      !books.pace.allows("victories of " + std::to_string(player), MOST, HOUR, books.now()))
    return;
  const std::int64_t other = meeting->host == player ? meeting->guest : meeting->host;
  if (other > BOT && meeting->ready != BOTH) return;  // they have never met
  const bool isAgainst = other > BOT && meeting->gameType == Record::zones && isTold;
  if (isAgainst && dispute(books, *meeting, player, other, victory.kills)) return;
  if (end(books, meeting->id, player, WON, victory.kills) && isAgainst)
    end(books, meeting->id, other, LOST, {}, false);
}

api::Result<api::IWin> reportVictory(Books& books, std::int64_t player, const api::IWin& victory) {
  win(books, player, victory, true);
  return api::Nothing{};
}
api::Result<api::ICheated> reportLoneVictory(Books& books, std::int64_t player, const api::ICheated& report) {
  win(books, player, report.victory, false);
  return api::Nothing{};
}

api::Result<api::BotFail> reportDefeat(Books& books, std::int64_t player, const api::BotFail& report) {
  end(books, report.battle, player, LOST);
  return api::Nothing{};
}

// It doesn't tell which one, but nobody hunts twice at once.
api::Result<api::ZevoFail> reportLostHunt(Books& books, std::int64_t player, const api::ZevoFail&) {
  end(books,
      books.number(R"(SELECT m.id FROM battles b JOIN meetings m ON m.id = b.meeting WHERE b.player = ?
                        AND b.result = 0 AND m.game_type = ? ORDER BY b.id DESC LIMIT 1)",
                   player, int(Record::hunt)),
      player, LOST);
  return api::Nothing{};
}

// Who comes at the player on the map where he tries his army out: each time others, from three sides.
api::Result<api::GetEventForOnlineLevel> getSkirmish(Books&, std::int64_t,
                                                     const api::GetEventForOnlineLevel& asked) {
  constexpr int MAP = 1;  // the only one of its kind
  using namespace core::unit;
  const std::vector<std::vector<int>> armies[] = {{{MILITIAMAN, 6}, {MP40_GUNNER, 4}},
                                                  {{PZ_1C, 3}, {MP40_GUNNER, 3}},
                                                  {{STUG_3, 2}, {MILITIAMAN, 5}},
                                                  {{STUG_3, 2}, {PZ_1C, 3}}};
  api::GetEventForOnlineLevel::Answer events;
  if (asked.mission != MAP) return events;
  constexpr int WAYS[][2] = {{1, 5}, {2, 4}, {3, 1}};
  for (const auto& [from, to] : WAYS)
    events.push_back({int(events.size()) + 1, int(core::EventKind::come), from, to, armies[asked.type - 1]});
  return events;
}

}

static void addActions(Actions& actions) {
  actions.add<api::FindOpponent>(findOpponent);
  actions.add<api::CancelSearch>(cancelSearch);
  actions.add<api::GetBattleData>(getRecord);
  actions.add<api::IWin>(reportVictory);
  actions.add<api::ICheated>(reportLoneVictory);
  actions.add<api::BotFail>(reportDefeat);
  actions.add<api::ZevoFail>(reportLostHunt);
  actions.add<api::GetEventForOnlineLevel>(getSkirmish);
}
const Subject DUELS{TABLES, addActions};

}
