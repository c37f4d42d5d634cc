#include <algorithm>
#include <array>
#include <nlohmann/json.hpp>

#include "core/constants.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/receipts.h"
#include "player/records.h"
#include "store/dictionary.h"
#include "store/schema.h"

namespace player {

using nlohmann::json;

namespace {

constexpr std::size_t MOST_ROWS = 100'000;  // in each table of a backup; 8 MB have no room for more
constexpr int LAST_ID = 1'000'000'000;      // greatest id allowed in a backup, as new rows need greater ones
constexpr std::int64_t MOST_LAND = 3'000;   // pieces of land; more would slow down the game's start

// Settings that a backup doesn't replace: they belong to this device, or contain reports for the server. With
// the reports from an old backup, the game would report paid time or a lost battle a second time.
constexpr std::string_view DEVICE_SETTINGS[] = {"userdata",  "premium_owed", "running_duel", "reports",
                                                "kept_army", "orders",       "push_token"};

// Calls visit(name, table, isKnown) for each table that backups contain. isKnown(row) is false if the
// dictionary no longer has an entry for the row. `visit` returns false to stop.
template <class Player, class Visitor>
bool eachTable(Player& player, Visitor visit) {
  const auto known = [](const auto& table, auto id) {
    return [&table, id](const auto& row) { return table.find(row.*id) != nullptr; };
  };
  const auto any = [](const auto&) { return true; };
  const store::Dictionary& dict = player.dict;
  const auto [generals, records, homeBase, quests, army] =
      std::tie(player.generals, player.records, player.homeBase, player.quests, player.army);
  return visit("generals", generals.generals, known(dict.generals, &General::dict_general_id)) &&
         visit("generals_enabled", generals.generals_enabled,
               known(dict.generals, &GeneralRental::general_id)) &&
         visit("gadgets", generals.gadgets, known(dict.gadgets, &Gadget::dict_gadget_id)) &&
         visit("rewards", generals.rewards, known(dict.rewards, &Reward::reward_id)) &&
         visit("goals", records.goals, any) && visit("pack_goals", records.pack_goals, any) &&
         visit("buildings", homeBase.buildings, known(dict.buildings, &Building::dict_building_id)) &&
         visit("roads", homeBase.roads, any) && visit("barrels", homeBase.barrels, any) &&
         visit("prebuilded", homeBase.prebuilded, known(dict.buildings, &BuildingStock::dict_building_id)) &&
         visit("big_quests", quests.big_quests, any) && visit("premium_quests", quests.premium_quests, any) &&
         visit("quests_local", quests.quests_local, known(dict.quests_local, &LocalQuest::quest_id)) &&
         visit("units", army.units, known(dict.units, &Unit::dict_unit_id)) &&
         visit("researches", army.researches, known(dict.research, &Research::dict_research_id));
}

// A list that is missing in the backup leaves the table unchanged.
template <class Row, class Known>
bool replace(store::Table<Row>& table, const json& backup, const char* name, Known isKnown) {
  const auto list = backup.find(name);
  if (list == backup.end()) return true;
  if (!list->is_array() || list->size() > MOST_ROWS) return false;
  std::vector<Row> rows;
  for (const json& entry : *list) {
    Row row;
    if (!store::fromJson(entry, row, false).empty() || row.id < 0 || row.id > LAST_ID) return false;
    if (isKnown(row)) rows.push_back(std::move(row));
  }
  return table.clear() && (rows.empty() || table.addAll(std::move(rows)) != 0);
}

}

json Player::makeBackup() const {
  json backup{{"settings", settings.toJson()},
              {"railway_level", homeBase.highestLevel(core::RAILWAY_STATION)},
              {"hq_level", homeBase.hqLevel()}};
  // The last search for an opponent belongs to this device.
  for (json& row : backup["settings"])
    if (row["var"] == "last_search_data") row["text"] = json::array();
  eachTable(*this, [&](const char* name, const auto& table, auto) {
    json& rows = backup[name] = json::array();
    for (const auto& row : table) rows.push_back(store::toJson(row));
    return true;
  });
  return backup;
}

bool Player::restoreBackup(const json& backup, const std::vector<core::Purchase>& bought) {
  if (!backup.is_object()) return false;
  const auto isForeign = [&](const Building& row) {
    return std::ranges::any_of(std::array{core::SOVIETS, core::GERMANS, core::AMERICANS}, [&](int party) {
      return party != edition.party && row.dict_building_id == core::edition(party).hqId;
    });
  };
  return transaction([&] {
    if (const auto rows = backup.find("settings"); rows != backup.end() && rows->is_array())
      settings.restore(*rows, DEVICE_SETTINGS);
    const json orders = settings.getJson("orders"), merged = receipts::merge(orders, backup, bought);
    if (merged != orders) settings.setJson("orders", merged);
    if (const auto land = getSetting("base_location_size"); land < 0 || land > MOST_LAND) return false;
    const bool isReplaced = eachTable(*this, [&](const char* name, auto& table, auto isKnown) {
      return replace(table, backup, name, isKnown);
    });
    if (!isReplaced || std::ranges::any_of(homeBase.buildings, isForeign)) return false;
    army.cancelBattle();  // in case the backup was made during a battle
    setSetting("no_tutorial", 1);
    if (!generals.currentGeneral()) generals.updateCurrentGeneral();
    return true;
  });
}

}
