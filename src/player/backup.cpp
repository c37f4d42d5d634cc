#include <algorithm>
#include <array>
#include <nlohmann/json.hpp>

#include "core/constants.h"
#include "player/army.h"
#include "player/estate.h"
#include "player/officers.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/records.h"
#include "store/dictionary.h"
#include "store/schema.h"

namespace player {

using nlohmann::json;

namespace {

constexpr std::size_t MOST_ROWS = 20'000;  // more than any player has

// What belongs to a device and what it has yet to say to the server. In an old copy that is said already: it would
// give paid time or a prize twice, or lose a battle once more.
constexpr std::string_view OF_THE_DEVICE[] = {"userdata", "premium_owed", "premium_asked", "running_duel",
                                              "reports",  "prize_turns",  "kept_army"};

template <class Row>
json allOf(const store::Table<Row>& table) {
  json rows = json::array();
  for (const Row& row : table) rows.push_back(store::toJson(row));
  return rows;
}

// The rows of one table of a backup;
// none where the backup lacks it. Rows that `isKnown` refuses are left out.
template <class Row, class Known>
bool read(const json& backup, const char* name, std::optional<std::vector<Row>>& rows, Known isKnown) {
  const auto list = backup.find(name);
  if (list == backup.end()) return true;
  if (!list->is_array() || list->size() > MOST_ROWS) return false;
  rows.emplace();
  for (const json& entry : *list) {
    Row row;
    if (!store::fromJson(entry, row, false).empty() || row.id < 0) return false;
    if (isKnown(row)) rows->push_back(std::move(row));
  }
  return true;
}

template <class Row>
bool replace(store::Table<Row>& table, std::optional<std::vector<Row>>& rows) {
  if (!rows) return true;
  return table.clear() && (rows->empty() || table.addAll(std::move(*rows)) != 0);
}

}

json Player::makeBackup() const {
  return {{"settings", settings.save()},
          {"generals", allOf(officers.generals)},
          {"gadgets", allOf(officers.gadgets)},
          {"goals", allOf(records.goals)},
          {"pack_goals", allOf(records.pack_goals)},
          {"buildings", allOf(estate.buildings)},
          {"roads", allOf(estate.roads)},
          {"barrels", allOf(estate.barrels)},
          {"big_quests", allOf(quests.big_quests)},
          {"researches", allOf(army.researches)},
          {"quests_local", allOf(quests.quests_local)},
          {"railway_level", estate.highestLevel(core::RAILWAY_STATION)},
          {"hq_level", estate.getHQLevel().level}};
}

bool Player::restoreBackup(const json& backup) {
  if (!backup.is_object()) return false;
  std::optional<std::vector<General>> newGenerals;
  std::optional<std::vector<Gadget>> newGadgets;
  std::optional<std::vector<Goal>> newGoals, newPackGoals;
  std::optional<std::vector<Building>> newBuildings;
  std::optional<std::vector<Road>> newRoads;
  std::optional<std::vector<Barrel>> newBarrels;
  std::optional<std::vector<BigQuest>> newBigQuests;
  std::optional<std::vector<Research>> newResearches;
  std::optional<std::vector<LocalQuest>> newLocalQuests;
  const auto any = [](const auto&) { return true; };
  const bool isSound = read(backup, "generals", newGenerals,
                            [&](const General& row) { return dict.generals.find(row.dict_general_id); }) &&
                       read(backup, "gadgets", newGadgets,
                            [&](const Gadget& row) { return dict.gadgets.find(row.dict_gadget_id); }) &&
                       read(backup, "goals", newGoals, any) &&
                       read(backup, "pack_goals", newPackGoals, any) &&
                       read(backup, "buildings", newBuildings,
                            [&](const Building& row) { return dict.buildings.find(row.dict_building_id); }) &&
                       read(backup, "roads", newRoads, any) && read(backup, "barrels", newBarrels, any) &&
                       read(backup, "big_quests", newBigQuests, any) &&
                       read(backup, "researches", newResearches,
                            [&](const Research& row) {
                              return row.status == Research::done && dict.research.find(row.dict_research_id);
                            }) &&
                       read(backup, "quests_local", newLocalQuests,
                            [&](const LocalQuest& row) { return dict.quests_local.find(row.quest_id); });
  const auto isForeign = [&](const Building& row) {
    return std::ranges::any_of(std::array{core::SOVIETS, core::GERMANS, core::AMERICANS}, [&](int party) {
      return party != edition.party && row.dict_building_id == core::edition(party).hqId;
    });
  };
  if (!isSound || (newBuildings && std::ranges::any_of(*newBuildings, isForeign))) return false;

  return transaction([&] {
    if (const auto rows = backup.find("settings"); rows != backup.end() && rows->is_array()) {
      const auto isOfTheDevice = [](const json& row) {
        const auto name = row.find("var");
        return name != row.end() && name->is_string() &&
               std::ranges::find(OF_THE_DEVICE, name->get_ref<const std::string&>()) !=
                   std::end(OF_THE_DEVICE);
      };
      json his = json::array();
      for (const json& row : *rows)
        if (row.is_object() && !isOfTheDevice(row)) his.push_back(row);
      if (!settings.restore(his)) return false;
    }
    const bool isReplaced =
        replace(officers.generals, newGenerals) && replace(officers.gadgets, newGadgets) &&
        replace(records.goals, newGoals) && replace(records.pack_goals, newPackGoals) &&
        replace(estate.buildings, newBuildings) && replace(estate.roads, newRoads) &&
        replace(estate.barrels, newBarrels) && replace(quests.big_quests, newBigQuests) &&
        replace(army.researches, newResearches) && replace(quests.quests_local, newLocalQuests) &&
        officers.processGadgets(true) && setSetting("no_tutorial", 1);
    if (!isReplaced) return false;
    if (!quests.takeOverLocalQuest()) return false;
    if (!officers.currentGeneral()) officers.checkGeneralLevelup();
    return true;
  });
}

}
