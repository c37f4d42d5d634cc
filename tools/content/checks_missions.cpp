/*
 * Checks missions, their events and the tables that refer to them. The campaign check serves both
 * the edition's own missions and the mission packs: it looks at goals, groups, ready army and map
 * of each mission, then at the events that belong to them. Around it stand rules for single rows
 * the game relies on, such as the first mission. Tables that aren't made for one edition are
 * checked only in the Soviet run.
 */
#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "checks.h"
#include "core/constants.h"
#include "core/units.h"
#include "store/dictionary.h"

namespace content {

using core::MissionClock;
using store::dict::Event;
using store::dict::Mission;

namespace {

void checkGoals(const Audit& audit, const std::string& table, const Mission& mission) {
  const auto wrong = [&](std::string_view column, std::string_view what) {
    audit.wrong(table, mission.id, column, what);
  };
  using enum core::GoalKind;
  // Compares as int, because a number from the table may match no enumerator at all.
  const auto isOneOf = [](int type, std::initializer_list<core::GoalKind> kinds) {
    return std::ranges::any_of(kinds, [type](core::GoalKind kind) { return int(kind) == type; });
  };
  // Serves both goals of a mission. The prefix completes the column name, so "target2_" reports at
  // "target2_type". An unknown kind returns at once, because what else the goal needs depends on
  // its kind.
  const auto check = [&](int type, int unit, int number, int zone, const std::string& prefix) {
    if (!isOneOf(type, {clearZone, destroyKind, holdZone, fewLosses, fewSupportLosses, destroyAll, reachZone,
                        reachEmptyZone, kills}))
      return wrong(prefix + "type", "there is no such goal");
    if (isOneOf(type, {clearZone, holdZone, reachZone, reachEmptyZone}) && zone < 1)
      wrong(prefix + "tiled_id", "this goal needs a zone");
    if (isOneOf(type, {destroyKind, kills}) && !audit.dict.units.find(unit))
      wrong(prefix + "unit_id", "this goal needs a kind of unit");
    if (isOneOf(type, {fewLosses, fewSupportLosses, kills}) && number < 1)
      wrong(prefix + "unit_number", "this goal needs a number");
  };
  check(mission.win_type, mission.win_unit_id, mission.win_unit_number, mission.win_tiled_id, "win_");
  check(mission.target2_type, mission.target2_unit_id, mission.target2_unit_number, mission.target2_tiled_id,
        "target2_");

  // Applies to the main goal only. A time of 10 is still reported, 11 passes.
  if (isOneOf(mission.win_type, {holdZone, fewLosses, fewSupportLosses, kills}) && mission.win_time <= 10)
    wrong("win_time", "this goal is decided when the time runs out");
  if (isOneOf(mission.win_type, {holdZone}) && mission.clock() != MissionClock::holdOut)
    wrong("win_time_type", "must be 1, hold out");
  const double fastTime = mission.fastVictorySeconds();
  if (fastTime <= 0) wrong("medal_time", "must be above 0");
  // Leaves more than a second after the end: with a win_time of 300, a medal time of 301 is
  // reported and 302 passes.
  if (mission.clock() == MissionClock::holdOut && fastTime <= mission.win_time + 1)
    wrong("medal_time", "nobody can win before the time runs out");
  // An equal time is reported too, since every victory in time would then count as fast.
  if (mission.clock() == MissionClock::winInTime && fastTime >= mission.win_time)
    wrong("medal_time", "must be shorter than the time to win");
}

void checkGroups(const Audit& audit, const std::string& table, const Mission& mission) {
  if (mission.army.empty() || mission.army.size() > core::ARMY_GROUPS)
    audit.wrong(table, mission.id, "army", "needs 1 to " + std::to_string(core::ARMY_GROUPS) + " groups");
  for (const int group : mission.army) {
    const core::Family family = audit.dict.units[group].family();
    // Works as a range test, so the families of an army must stay next to each other in the enum,
    // from vehicle to aircraft.
    if (family < core::Family::vehicle || family > core::Family::aircraft)
      audit.wrong(table, mission.id, "army", std::to_string(group) + " is no unit of an army");
  }
}

// Players can hire the ready army, so it must meet the mission's limits.
void checkArmy(const Audit& audit, const std::string& table, const Mission& mission) {
  const std::vector<int>& army = mission.army;
  if (mission.army_price < 1) audit.wrong(table, mission.id, "army_price", "must be above 0");
  // Indexed by the family's number. Entry 0 stays unused.
  std::array<int, 5> weights{};
  for (const int group : army) {
    const store::dict::Unit& unit = audit.dict.units[group];
    // Keeps the index inside the array. Units of other families add no weight here; checkGroups
    // reports them.
    if (const auto family = std::size_t(unit.family()); family >= 1 && family < weights.size())
      weights[family] += core::GROUP_SIZE * unit.weight;
  }
  // A budget equal to the weight is enough. The message names the smallest value that would pass.
  const auto check = [&](core::Family family, int budget, std::string_view column) {
    if (weights[std::size_t(family)] > budget)
      audit.wrong(table, mission.id, column,
                  "must be at least " + std::to_string(weights[std::size_t(family)]) +
                      ", the weight of the ready army");
  };
  check(core::Family::vehicle, mission.tank_weight, "tank_weight");
  check(core::Family::infantry, mission.soldier_weight, "soldier_weight");
  check(core::Family::artillery, mission.artillery_weight, "artillery_weight");
  check(core::Family::aircraft, mission.aircraft_weight, "aircraft_weight");

  for (const store::dict::MissionLimit& limit : audit.dict.mis_limit) {
    if (limit.mission != mission.id) continue;
    // A limit with a unit_id counts only that unit. With unit_id 0, its type is the number of a
    // family, and every unit of that family counts.
    const auto fits = [&](int group) {
      return limit.unit_id ? group == limit.unit_id
                           : audit.dict.units[group].family() == core::Family(limit.type);
    };
    // The army lists groups, but the limit counts single units, so two fitting groups count as
    // twice GROUP_SIZE.
    if (core::GROUP_SIZE * std::ranges::count_if(army, fits) < limit.count)
      audit.wrong("mis_limit", limit.id, "count", "the ready army of " + table + " doesn't have so many");
  }
}

void checkCampaign(const Audit& audit, const std::string& table, const std::string& eventTable,
                   const store::List<Mission>& missions, const store::List<Event>& events) {
  // Filled anew for each call, so map names are compared within one table of missions only.
  std::set<std::string> maps;
  for (const Mission& mission : missions) {
    checkGoals(audit, table, mission);
    // An army that is the same as in the row above has been checked there.
    if (mission.id == 1 || mission.army != missions[mission.id - 1].army) checkGroups(audit, table, mission);
    checkArmy(audit, table, mission);
    if (mission.map_id.empty() || !maps.insert(mission.map_id).second)
      audit.wrong(table, mission.id, "map_id", "every mission has a map of its own");
    // Cuts off the digits at the end of the name: "map_12" gives "12" and fits mission 12, while
    // "map_012" gives "012" and doesn't. If the name has only digits, the search returns npos, and
    // adding 1 wraps to 0, so the whole name is compared.
    if (mission.map_id.substr(mission.map_id.find_last_not_of("0123456789") + 1) !=
        std::to_string(mission.id))
      audit.wrong(table, mission.id, "map_id",
                  "must end with the mission's id. Saved games contain the ids, so a new mission comes last");
    if (!mission.pic.ends_with(".png")) audit.wrong(table, mission.id, "pic", "must end in .png");
  }
  for (const Event& event : events) {
    const auto wrong = [&](std::string_view column, std::string_view what) {
      audit.wrong(eventTable, event.id, column, what);
    };
    audit.refers(eventTable, event.id, "mission_id", event.mission_id, missions);
    if (event.event_type < 1 || event.event_type > int(core::LAST_EVENT))
      wrong("event_type", "there is no such event");
    // 0 means that the event waits for no other. An event of another mission is no valid trigger.
    if (event.trigger_event && events[event.trigger_event].mission_id != event.mission_id)
      wrong("trigger_event", "isn't an event of this mission");
    if (event.trigger_event == event.id) wrong("trigger_event", "waits for itself");
    if (event.units_side != 1 && event.units_side != 2) wrong("units_side", "must be 1 or 2");
    // The side matters only when the event has a zone that triggers it.
    if (event.trigger_zone && event.trigger_player_side != 1 && event.trigger_player_side != 2)
      wrong("trigger_player_side", "says whose unit must stand in the zone, 1 or 2");
    if (!event.zone_to) wrong("zone_to", "without a zone, nothing happens");
    std::set<int> kinds;
    // The first unit decides for the whole event. A train may name the same unit several times,
    // other events may not.
    const bool isTrain =
        !event.units.empty() && audit.dict.units[event.units[0].unit].family() == core::Family::train;
    for (const store::dict::EventUnits& units : event.units) {
      if (!isTrain && !kinds.insert(units.unit).second) wrong("units", "names a unit twice");
      const auto kind = core::EventKind(event.event_type);
      // For salvos and mines, the unit number isn't looked up in the units table, but the other
      // rules for the entry still hold.
      if (kind != core::EventKind::salvos && kind != core::EventKind::layMines)
        audit.refers(eventTable, event.id, "units", units.unit, audit.dict.units);
      if (units.unit == core::unit::MINE || units.unit == core::unit::HEAVY_MINE ||
          units.unit == core::unit::SNOWMAN)
        wrong("units", "mines and snowmen don't come");
      if (units.count < 1) wrong("units", "needs a count of at least 1");
      for (const int passenger : units.passengers)
        audit.refers(eventTable, event.id, "units", passenger, audit.dict.units);
    }
  }
}

}

void checkMissions(const Audit& audit) {
  const store::Dictionary& dict = audit.dict;
  const std::string table = audit.ofEdition("missions");
  checkCampaign(audit, table, audit.ofEdition("events"), dict.missions, dict.events);
  // The mission and the party must match in the same row; a backup for another edition doesn't
  // count.
  for (const Mission& mission : dict.missions)
    if (std::ranges::none_of(dict.mission_backups, [&](const store::dict::MissionBackup& backup) {
          return backup.mission == mission.id && backup.game_party == audit.edition.party;
        }))
      audit.wrong(table, mission.id, "id",
                  "mission_backups.tsv has no row with this mission and game_party " +
                      std::to_string(audit.edition.party));
  const Mission& first = dict.missions[1];
  // If a recruit weighed 2, the budget would have to be at least 30.
  if (first.soldier_weight < 15 * dict.units[core::unit::RECRUIT].weight)
    audit.wrong(table, 1, "soldier_weight", "the first army is 15 recruits");
  if (first.clock() == MissionClock::holdOut)
    audit.wrong(table, 1, "win_time_type", "online battles read this row too: 0 or 2");
  // The tables below have no edition in their names, so one run is enough to report their
  // mistakes.
  if (audit.edition.party != core::SOVIETS) return;

  if (dict.missions[3].aircraft_weight < 5 * dict.units[core::unit::IL_2].weight)
    audit.wrong(table, 3, "aircraft_weight", "this mission lends five planes");
  checkCampaign(audit, "pack_missions", "pack_events", dict.pack_missions, dict.pack_events);
  // Counts the missions seen so far in each pack, and a new pack starts at 0. Packs may be mixed,
  // but within a pack the rows must ascend without gaps: 1, 3, 4 reports both 3 and 4, because 2
  // and 3 were expected.
  std::map<int, int> sizes;
  for (const Mission& mission : dict.pack_missions) {
    audit.refers("pack_missions", mission.id, "pack", mission.pack, dict.packs);
    if (mission.mission_number != ++sizes[mission.pack])
      audit.wrong("pack_missions", mission.id, "mission_number",
                  "missions of a pack are numbered 1, 2, 3 ...");
  }
  for (const store::dict::MissionLimit& limit : dict.mis_limit) {
    if (limit.unit_id) audit.refers("mis_limit", limit.id, "unit_id", limit.unit_id, dict.units);
    // The type matters only without a unit_id, as in checkArmy.
    if (!limit.unit_id && (limit.type < 1 || limit.type > 3))
      audit.wrong("mis_limit", limit.id, "type", "1 to 3");
  }
  // All three units are reported at the column unit1; the message tells which id is missing.
  for (const store::dict::MissionBackup& backup : dict.mission_backups)
    for (const int unit : {backup.unit1, backup.unit2, backup.unit3})
      audit.refers("mission_backups", backup.id, "unit1", unit, dict.units);
  for (const store::dict::MissionHelp& help : dict.help_missons)
    for (const int unit : {help.icon_1, help.icon_2})
      audit.refers("help_missons", help.id, "icon_1", unit, dict.units);
}

}
