// Battles of two players, the quests and the top lists that belong to them. Two devices can't meet here yet,
// so every player who looks for an opponent gets one of the server's own commanders.
#include <algorithm>

#include "server/actions.h"
#include "server/rivals.h"

namespace server {

const char* const DUEL_TABLES = R"(
  CREATE TABLE IF NOT EXISTS battles (
    id INTEGER PRIMARY KEY, player INT, made INT, army TEXT, general TEXT, price INT, result INT DEFAULT 0,
    vehicles INT DEFAULT 0, infantry INT DEFAULT 0, artillery INT DEFAULT 0);  -- enemies destroyed, when won
  CREATE INDEX IF NOT EXISTS battles_of_player ON battles (player, made);
  CREATE TABLE IF NOT EXISTS quest_prizes (player INT, quest INT, PRIMARY KEY (player, quest)) WITHOUT ROWID;
)";

namespace {

enum { OPEN = 0, WON = 1, LOST = 2 };
constexpr std::int64_t DAY = 86'400, MONTH = 30;
constexpr std::string_view MAPS[] = {"multiplayer_2_1", "multiplayer_2_2", "multiplayer_2_3",
                                     "multiplayer_2_8"};

std::int64_t startOf(Period period, std::int64_t now) {
  const std::int64_t today = now / DAY;
  return period == Period::total ? 0 : DAY * (period == Period::day ? today : today - today % MONTH);
}
Period periodOf(std::string_view name) {
  return name == "daily" ? Period::day : name == "month" ? Period::month : Period::total;
}

json cardOf(World& world, std::int64_t player) {
  json card{{"name", ""},     {"photo", 1}, {"wins", 0},
            {"clan_logo", 0}, {"stars", 0}, {"rewards", json::array()}};
  world.each(
      "SELECT name, avatar, stars, lower(country), (SELECT 100 * total(result = 1) / max(count(*), 1) FROM "
      "battles WHERE player = players.id AND result > 0) FROM players WHERE id = ?",
      [&](const store::Statement& row) {
        card["name"] = row.text(0);
        card["photo"] = std::clamp<std::int64_t>(row.integer(1), 1, 20);
        card["stars"] = row.integer(2);
        card["player_flag"] = row.text(3);
        card["wins"] = row.integer(4);
      },
      player);
  return card;
}

}

// --- battles

json findOpponent(World& world, const Request& request) {
  constexpr std::size_t LONGEST_GENERAL = 2000;
  const auto army = net::readArmy(request.text("army"));
  const std::string_view general = request.text("general");
  if (!army || army->empty()) return refused("no army");
  if (general.size() > LONGEST_GENERAL) return refused("no general");
  world.run("DELETE FROM battles WHERE player = ? AND result = 0 AND made < ?", request.player,
            world.now() - DAY);
  world.run("INSERT INTO battles (player, made, army, general, price) VALUES (?, ?, ?, ?, ?)", request.player,
            world.now(), net::writeArmy(*army), general, std::max<std::int64_t>(0, request.number("price")));
  return {{"request_id", world.number("SELECT last_insert_rowid()")}, {"is_server", 1}, {"fake_battle", 1}};
}

json getBattleData(World& world, const Request& request) {
  const std::int64_t battle = request.number("battle_id");
  json answer = refused("no such battle");
  std::string army, general;
  std::int64_t price = 0, made = 0;
  world.each(
      "SELECT army, general, price, made FROM battles WHERE id = ? AND player = ?",
      [&](const store::Statement& row) {
        army = row.text(0), general = row.text(1), price = row.integer(2), made = row.integer(3);
      },
      battle, request.player);
  const auto own = net::readArmy(army);
  if (army.empty() || !own) return answer;

  // Asked twice, it is the same battle.
  core::Random dice(std::uint64_t(made) * 7919 + std::uint64_t(battle + request.player));
  const std::int64_t party = world.number("SELECT party FROM players WHERE id = ?", request.player);
  Rival enemy;
  do enemy = rival(dice.whole(0, RIVALS - 1));
  while (enemy.party == party);
  const std::size_t map = std::size_t(dice.whole(0, int(std::size(MAPS)) - 1));
  const json ownGeneral = net::parseJson(general).value_or(json::object());
  return {{"player_id1", request.player},
          {"player_id2", BOT},
          {"army1", army},
          {"army2", net::writeArmy(armyAgainst(world, *own, enemy.party, dice))},
          {"general1", ownGeneral.dump()},
          {"general2", generalAgainst(world, ownGeneral, dice).dump()},
          {"price1", price},
          {"price2", 0},
          {"player_data1", cardOf(world, request.player)},
          {"player_data2",
           {{"name", enemy.name},
            {"photo", enemy.avatar},
            {"wins", enemy.skill},
            {"clan_logo", 0},
            {"player_flag", enemy.flag},
            {"party", enemy.party},
            {"stars", std::max<std::int64_t>(
                          0, world.number("SELECT stars FROM players WHERE id = ?", request.player) +
                                 dice.whole(-2, 3))},
            {"rewards", json::array()}}},
          {"map", int(map) + 1},
          {"map_file", MAPS[map]},
          {"game_type", 1},
          {"status", 1}};
}

json cancelSearch(World& world, const Request& request) {
  world.run("DELETE FROM battles WHERE player = ? AND result = 0", request.player);
  return nullptr;
}

// Each battle ends once, whatever is reported later.
json reportVictory(World& world, const Request& request) {
  constexpr int MOST = 500;
  std::array<std::int64_t, 3> kills{};
  if (const auto list = net::parseJson(request.text("kills"), 1000); list && list->is_array())
    for (std::size_t i = 0; i < kills.size() && i < list->size(); ++i)
      if ((*list)[i].is_number_integer()) kills[i] = std::clamp<std::int64_t>((*list)[i], 0, MOST);
  world.run(
      "UPDATE battles SET result = 1, vehicles = ?, infantry = ?, artillery = ? WHERE id = ? AND player = ? "
      "AND "
      "result = 0",
      kills[0], kills[1], kills[2], request.number("battle_id"), request.player);
  return nullptr;
}

json reportDefeat(World& world, const Request& request) {
  world.run("UPDATE battles SET result = 2 WHERE id = ? AND player = ? AND result = 0",
            request.number("battle_id"), request.player);
  return nullptr;
}

// --- top lists

namespace {

struct Place {
  std::int64_t player = BOT;
  std::string name;
  std::int64_t avatar = 1, wins = 0;
  bool isPremium = false;
};

std::vector<Place> ranking(World& world, Period period) {
  std::vector<Place> list;
  for (int i = 0; i < RIVALS; ++i) {
    const Rival one = rival(i);
    list.push_back({BOT, std::string(one.name), one.avatar, winsOf(one, i, period, world.now()), i % 7 == 0});
  }
  world.each(
      "SELECT id, name, avatar, (SELECT count(*) FROM battles WHERE player = players.id AND result = 1 AND "
      "made "
      ">= ?), (SELECT value FROM told WHERE player = players.id AND setting = 'premium_end') FROM players "
      "WHERE name <> ''",
      [&](const store::Statement& row) {
        list.push_back({row.integer(0), std::string(row.text(1)),
                        std::clamp<std::int64_t>(row.integer(2), 1, 20), row.integer(3),
                        row.integer(4) > world.now()});
      },
      startOf(period, world.now()));
  std::ranges::stable_sort(list, std::greater{}, &Place::wins);
  return list;
}

}

json getRating(World& world, const Request& request) {
  constexpr std::size_t SHOWN = 50;
  json list = json::array();
  for (const Place& place : ranking(world, periodOf(request.text("type")))) {
    if (list.size() == SHOWN) break;
    list.push_back({{"id", list.size() + 1},
                    {"name", place.name},
                    {"avatar", place.avatar},
                    {"wins", place.wins},
                    {"is_premium", int(place.isPremium)}});
  }
  return list;
}

json getMyRating(World& world, const Request& request) {
  json answer;
  for (const std::string name : {"daily", "month", "total"}) {
    const std::vector<Place> list = ranking(world, periodOf(name));
    const auto own = std::ranges::find(list, request.player, &Place::player);
    if (own == list.end()) return refused("not ranked");
    answer["rating_" + name] = own - list.begin() + 1;
    answer["wins_" + name] = own->wins;
    answer["name"] = own->name;
    answer["avatar"] = own->avatar;
  }
  answer["id"] = answer["rating_daily"];
  answer["wins"] = answer["wins_daily"];
  return answer;
}

json getOnlinePlayers(World& world, const Request&) {
  constexpr int AWAY = 900;  // s without a word
  const std::int64_t here = world.number("SELECT count(*) FROM players WHERE seen > ?", world.now() - AWAY);
  return {{"online", here + RIVALS}};
}

// --- quests of the day

namespace {

struct Quest {
  std::int64_t id = 0, count = 0, done = 0, unit = 0, units = 0;
  json texts = json::object();
};

// Three a day: to win, to destroy vehicles, to defeat soldiers. Texts and prizes are those of the tasks on
// the base.
std::vector<Quest> questsOf(World& world, std::int64_t player) {
  constexpr struct {
    int mission, unit, fewest, most;
    const char* done;
  } KINDS[] = {{1, 0, 2, 4, "count(*)"}, {2, 1, 8, 20, "total(vehicles)"}, {2, 2, 15, 40, "total(infantry)"}};
  constexpr std::string_view LANGUAGES[] = {"ru", "pl", "de", "es", "it", "pt",
                                            "nl", "cs", "tr", "fr", "hu", "en"};
  std::vector<Quest> quests;
  if (!world.game) return quests;
  const std::int64_t today = world.now() / DAY;
  core::Random dice(std::uint64_t(today) + 17);
  dice.next();
  const std::int64_t party = world.number("SELECT party FROM players WHERE id = ?", player);
  const std::string table = party == 2   ? "quests_local_ger"
                            : party == 3 ? "quests_local_usa"
                                         : "quests_local";
  std::vector<std::pair<std::int64_t, std::int64_t>> prizes;
  world.game->each("SELECT reward_id, reward_count FROM " + table + " WHERE reward_type = 1 AND id <= 20",
                   [&](const store::Statement& row) { prizes.emplace_back(row.integer(0), row.integer(1)); });
  if (prizes.empty()) return quests;
  for (const auto& kind : KINDS) {
    Quest& quest = quests.emplace_back();
    quest.id = today * 10 + std::int64_t(quests.size());
    quest.count = dice.whole(kind.fewest, kind.most);
    std::tie(quest.unit, quest.units) = dice.pick(prizes);
    std::string columns;
    for (const std::string_view language : LANGUAGES)
      columns += (columns.empty() ? "text_" : ", text_") + std::string(language);
    world.game->each(
        "SELECT " + columns + " FROM " + table + " WHERE mission_type = ? AND unit_type = ? LIMIT 1",
        [&](const store::Statement& row) {
          for (std::size_t i = 0; i < std::size(LANGUAGES); ++i)
            quest.texts["text_" + std::string(LANGUAGES[i])] = row.text(int(i));
        },
        kind.mission, kind.unit);
    quest.done = world.number("SELECT CAST(" + std::string(kind.done) +
                                  " AS INT) FROM battles WHERE player = ? AND result = 1 AND made >= ?",
                              player, today * DAY);
  }
  std::erase_if(quests, [&](const Quest& quest) {
    return world.number("SELECT 1 FROM quest_prizes WHERE player = ? AND quest = ?", player, quest.id) == 1;
  });
  return quests;
}

}

json getMyQuests(World& world, const Request& request) {
  json list = json::array();
  for (Quest& quest : questsOf(world, request.player)) {
    json row = std::move(quest.texts);
    row["id"] = quest.id;
    row["mission_count"] = quest.count;
    row["mission_count_current"] = std::min(quest.done, quest.count);
    row["reward_id"] = quest.unit;
    row["reward_count"] = quest.units;
    list.push_back(std::move(row));
  }
  return list;
}

json getQuestReward(World& world, const Request& request) {
  for (const Quest& quest : questsOf(world, request.player)) {
    if (quest.id != request.number("quest_id") || quest.done < quest.count) continue;
    world.run("INSERT INTO quest_prizes VALUES (?, ?)", request.player, quest.id);
    return {{"result", 1}, {"reward_unit_id", quest.unit}, {"reward_unit_count", quest.units}};
  }
  return {{"result", 0}};
}

}
