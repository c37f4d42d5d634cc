// The quests of the day, which are about battles of two players.
#include <algorithm>

#include "server/parcels.h"
#include "server/standing.h"

namespace server {

const char* const QUEST_TABLES = R"(
  CREATE TABLE IF NOT EXISTS quest_prizes (player INT, quest INT, PRIMARY KEY (player, quest)) WITHOUT ROWID;
)";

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
  std::erase_if(
      quests, [&](const Quest& quest) {  // one whose reward is still on its way may be asked for again
        return !owed(world, player, QUEST, quest.id) &&
               world.number("SELECT 1 FROM quest_prizes WHERE player = ? AND quest = ?", player, quest.id) ==
                   1;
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
  if (auto again = owed(world, request.player, QUEST, request.number("quest_id"))) return *again;
  for (const Quest& quest : questsOf(world, request.player)) {
    if (quest.id != request.number("quest_id") || quest.done < quest.count) continue;
    world.run("INSERT INTO quest_prizes VALUES (?, ?)", request.player, quest.id);
    return handOver(world, request.player, QUEST, quest.id,
                    {{"result", 1}, {"reward_unit_id", quest.unit}, {"reward_unit_count", quest.units}});
  }
  return {{"result", 0}};
}

}
