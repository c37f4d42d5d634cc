// The daily quests for online battles.
#include <algorithm>
#include <set>

#include "api/battles.h"
#include "core/edition.h"
#include "core/kinds.h"
#include "core/texts.h"
#include "server/dice.h"
#include "server/leaderboard.h"
#include "server/matchmaking.h"
#include "server/parcels.h"
#include "store/dict_shop.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS quest_prizes (player INT, quest INT, PRIMARY KEY (player, quest)) WITHOUT ROWID;
)";

namespace {

using Quest = api::GetMyQuests::Quest;

// Three quests a day: win battles, destroy vehicles, defeat infantry. Their texts and prizes are those of the
// daily tasks at the base (`quests_local` in the dictionary).
using Task = store::dict::LocalQuest;
constexpr struct {
  int mission, unit, fewest, most;
  const char* done;
} KINDS[] = {{Task::winBattles, 0, 2, 4, "count(*)"},
             {Task::destroyFamily, int(core::Family::vehicle), 8, 20, "total(vehicles)"},
             {Task::destroyFamily, int(core::Family::infantry), 15, 40, "total(infantry)"}};

std::string tasksOf(ServerDatabase& db, std::int64_t player) {
  const std::int64_t party = db.number("SELECT party FROM players WHERE id = ?", player);
  return "quests_local" + std::string(core::edition(party ? int(party) : core::SOVIETS).tableSuffix);
}

std::vector<Quest> questsOf(ServerDatabase& db, std::int64_t player, std::int64_t today) {
  std::vector<Quest> quests;
  engine::Random dice = diceFor(today + 17);
  std::vector<std::pair<int, int>> prizes;
  db.dictionary.each(
      "SELECT reward_id, reward_count FROM " + tasksOf(db, player) + " WHERE reward_type = 1 AND id <= 20",
      [&](const store::Statement& row) { prizes.emplace_back(int(row.integer(0)), int(row.integer(1))); });
  if (prizes.empty()) return quests;
  for (const auto& kind : KINDS) {
    Quest& quest = quests.emplace_back();
    quest.id = today * 10 + std::int64_t(quests.size());
    quest.count = dice.whole(kind.fewest, kind.most);
    std::tie(quest.unit, quest.units) = dice.pick(prizes);
    // Only `made` has an index, so the query limits it, too. Assumes that a battle ends within 6 hours.
    constexpr std::int64_t LONGEST_BATTLE = DAY / 4;
    quest.done = int(db.number("SELECT CAST(" + std::string(kind.done) + R"( AS INT) FROM battles
                                    WHERE player = ? AND result = ? AND made > ? AND ended >= ? AND ended < ?)",
                               player, int(BattleResult::won), today * DAY - LONGEST_BATTLE, today * DAY,
                               (today + 1) * DAY));
  }
  std::erase_if(quests, [&](Quest& quest) {
    if (!db.number("SELECT 1 FROM quest_prizes WHERE player = ? AND quest = ?", player, quest.id))
      return false;
    quest.done = quest.count;
    // Keeps the quest until the client has confirmed the reward, because the client may have to request the
    // reward again.
    return !pendingParcel(db, player, QUEST, quest.id);
  });
  return quests;
}

// Returns today's quests, and completed ones of earlier days. Leaves out quests whose reward the
// client has confirmed. Progress is counted in the table `battles`, which keeps a battle for at least 10 days.
std::vector<Quest> questsOf(ServerDatabase& db, std::int64_t player) {
  const std::int64_t today = db.now() / DAY;
  std::set<std::int64_t> days;
  db.each(
      "SELECT DISTINCT ended / ?2 FROM battles WHERE player = ?1 AND result = ?3",
      [&](const store::Statement& row) { days.insert(std::min(row.integer(0), today - 1)); }, player, DAY,
      int(BattleResult::won));
  db.each(
      "SELECT about / 10 FROM parcels WHERE player = ? AND kind = ?",
      [&](const store::Statement& row) { days.insert(std::min(row.integer(0), today - 1)); }, player, QUEST);
  std::vector<Quest> quests;
  for (const std::int64_t day : days)
    std::ranges::move(questsOf(db, player, day), std::back_inserter(quests));
  std::erase_if(quests, [](const Quest& quest) { return !quest.isReached(); });
  std::ranges::move(questsOf(db, player, today), std::back_inserter(quests));
  return quests;
}

api::Result<api::GetMyQuests> getQuests(ServerDatabase& db, std::int64_t player, const api::GetMyQuests&) {
  std::vector<Quest> quests = questsOf(db, player);
  std::string columns;
  for (const std::string_view language : core::LANGUAGES)
    columns += (columns.empty() ? "text_" : ", text_") + std::string(language);
  for (Quest& quest : quests) {
    quest.done = std::min(quest.done, quest.count);
    const auto& kind = KINDS[quest.id % 10 - 1];
    db.dictionary.each(
        "SELECT " + columns + " FROM " + tasksOf(db, player) +
            " WHERE mission_type = ? AND unit_type = ? LIMIT 1",
        [&](const store::Statement& row) {
          for (std::size_t i = 0; i < std::size(core::LANGUAGES); ++i)
            quest.texts[std::string(core::LANGUAGES[i])] = row.text(int(i));
        },
        kind.mission, kind.unit);
  }
  return quests;
}

api::Result<api::GetQuestReward> getReward(ServerDatabase& db, std::int64_t player,
                                           const api::GetQuestReward& request) {
  for (const Quest& quest : questsOf(db, player)) {
    if (quest.id != request.quest || !quest.isReached()) continue;
    db.run("INSERT INTO quest_prizes (player, quest) VALUES (?, ?)", player, quest.id);
    return api::GetQuestReward::Answer{{1}, quest.unit, quest.units};
  }
  return api::GetQuestReward::Answer{};
}

}

static void addActions(Actions& actions) {
  actions.add<api::GetMyQuests>(getQuests);
  actions.addWithGoods<api::GetQuestReward>(QUEST, &api::GetQuestReward::quest, getReward);
}
const Feature QUESTS{SCHEMA, addActions};

}
