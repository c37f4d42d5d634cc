/*
 * Turns rows of the dictionary and script text from the server into the data that a battle starts
 * with. Events from both sources pass through eventFrom(), so campaign scripts and sent scripts
 * follow the same limits. loadMission() reads setup.edition, and placeArmy() reads the setup's
 * level and catalogue, so these must be set before the calls.
 */
#include "battle/missions.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "battle/unit_type.h"
#include "store/dictionary.h"
#include "store/schema.h"

namespace battle {

std::shared_ptr<const Catalogue> catalogueOf(const store::Dictionary& dictionary) {
  auto all = std::make_shared<Catalogue>();
  for (const auto& row : dictionary.units) {
    auto type = std::make_shared<UnitType>(fromDictionary(row));
    // Drops passengers that the dictionary doesn't know. The test asks the dictionary and not
    // `all`, which still lacks the units of later rows.
    std::erase_if(type->carries, [&](int passenger) { return !dictionary.units.find(passenger); });
    all->add(std::move(type));
  }
  for (const auto& row : dictionary.buildings_ingame) {
    BuildingType type;
    type.id = row.id;
    type.pic = row.pic;
    type.hp = row.hp;
    type.armor = row.armor;
    type.width = std::clamp(row.width, 1, 50);
    type.height = std::clamp(row.height, 1, 50);
    type.anchor = row.anchor_point;
    type.tile = row.tile_point;
    type.stages = row.destruction_stages;
    type.room = row.units;
    type.outline = row.selection_points;
    // There are four sides, numbered as in sideToward(). Further entries in the row are ignored.
    for (std::size_t side = 0; side < std::min<std::size_t>(4, row.fire_points.size()); ++side)
      type.firePoints[side] = row.fire_points[side];
    all->add(std::move(type));
  }
  return all;
}

namespace {

MissionEvent eventFrom(const store::dict::Event& line) {
  MissionEvent event;
  event.id = line.id;
  // Numbers out of range are moved to the nearest valid value before the cast, so a negative type
  // becomes 0 and a side of 7 becomes 2.
  event.kind = core::EventKind(std::clamp(line.event_type, 0, int(core::LAST_EVENT)));
  event.triggerTime = line.trigger_time;
  event.triggerEvent = line.trigger_event;
  event.triggerZone = line.trigger_zone;
  event.triggerSide = Side(std::clamp(line.trigger_player_side, 0, 2));
  event.zoneFrom = line.zone_from;
  event.zoneTo = line.zone_to;
  event.side = line.units_side == 1 ? Side::own : Side::enemy;
  for (const auto& entry : line.units) event.units.push_back({entry.unit, entry.count, entry.passengers});
  return event;
}

}

bool readScript(std::string_view text, std::vector<MissionEvent>& script) {
  constexpr std::size_t MOST = 100;
  auto list = nlohmann::json::parse(text, nullptr, false);
  if (!list.is_array() || list.size() > MOST) return false;
  // Events are collected here first, so that an error in a later entry leaves the caller's script
  // as it was.
  std::vector<MissionEvent> events;
  for (auto& entry : list) {
    // `units` is a list, or a string that contains the list as JSON.
    if (entry.is_object() && entry.contains("units") && entry["units"].is_string())
      entry["units"] = nlohmann::json::parse(entry["units"].get<std::string>(), nullptr, false);
    store::dict::Event line;
    if (!store::fromJson(entry, line, false).empty()) return false;
    events.push_back(eventFrom(line));
  }
  script = std::move(events);
  return true;
}

bool loadMission(BattleSetup& setup, const store::Dictionary& dictionary, int number, bool isPacked) {
  const auto& row = (isPacked ? dictionary.pack_missions : dictionary.missions)[number];
  // An id of 0 marks a missing mission. The test comes before the first change, so the setup stays
  // untouched on failure.
  if (!row.id) return false;
  Mission& mission = setup.mission;
  mission.id = row.id;
  mission.primary = {core::GoalKind(row.win_type), row.win_unit_id, row.win_unit_number, row.win_tiled_id};
  mission.secondary = {core::GoalKind(row.target2_type), row.target2_unit_id, row.target2_unit_number,
                       row.target2_tiled_id};
  mission.timeLimit = row.win_time;
  mission.clock = row.clock();
  mission.fastVictoryTime = row.fastVictorySeconds();
  mission.isPacked = isPacked;

  setup.script.clear();
  for (const store::dict::Event* line : dictionary.getMissionEvents(number, isPacked))
    setup.script.push_back(eventFrom(*line));

  // A row counts only if all three units are given. If several rows match, the last one wins; if
  // none does, the setup keeps the reinforcements it had.
  for (const auto& backup : dictionary.mission_backups)
    if (backup.mission == number && backup.game_party == setup.edition && backup.unit1 && backup.unit2 &&
        backup.unit3)
      setup.reinforcements = {backup.unit1, backup.unit2, backup.unit3};
  return true;
}

void placeArmy(BattleSetup& setup, const std::vector<int>& groups, int unitsInGroup) {
  std::vector<core::Cell> places = setup.level->spawn, taken;
  // Without this, the search for the least crowded cell would have nothing to return, and its
  // result is dereferenced below.
  if (places.empty()) return;
  // Fills the spawn zone row by row. A soldier leaves at least one cell free between itself and the units
  // placed before, a vehicle or gun at least two. If no cell has so much room, the unit goes where it is least
  // crowded.
  std::sort(places.begin(), places.end(), [](auto a, auto b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
  // Distance along one axis is enough. Beside a unit at x = 5 in the same row, room 2 allows x = 7
  // and room 3 allows x = 8. Only the new unit's own `room` counts, not that of its neighbours.
  const auto hasRoom = [&](core::Cell place, int room) {
    return std::none_of(taken.begin(), taken.end(), [&](core::Cell other) {
      return std::abs(other.x - place.x) < room && std::abs(other.y - place.y) < room;
    });
  };
  const auto crowd = [&](core::Cell place) {
    double sum = 0;
    for (const core::Cell other : taken) {
      const int x = other.x - place.x, y = other.y - place.y;
      // Near units weigh more: one at distance 1 adds 1, one at distance 2 adds 0.25. A shared
      // cell adds 100, as much as a hundred direct neighbours, so units share cells only as a last
      // resort.
      sum += x || y ? 1.0 / (x * x + y * y) : 100;
    }
    return sum;
  };
  for (std::size_t group = 0; group < groups.size(); ++group) {
    const UnitType* type = setup.catalogue->unit(groups[group]);
    for (int count = 0; count < unitsInGroup; ++count) {
      const int room = type && type->infantry() ? 2 : 3;
      auto place = std::find_if(places.begin(), places.end(), [&](auto at) { return hasRoom(at, room); });
      if (place == places.end())
        place = std::min_element(places.begin(), places.end(),
                                 [&](auto a, auto b) { return crowd(a) < crowd(b); });
      setup.army.push_back({groups[group], int(group) + 1, *place});
      // Aircraft take no room from others, so several in a row can get the same cell. An unknown
      // kind is placed too, with the room of a vehicle.
      if (!type || type->family != Family::aircraft) taken.push_back(*place);
    }
  }
}

}
