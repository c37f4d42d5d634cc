// The dictionary's rows for missions, mission packs, mission scripts and lessons.
#pragma once
#include <string>
#include <vector>

#include "core/kinds.h"
#include "store/columns.h"

namespace store::dict {

// An object on the animated map of a mission's briefing, as it looks in one keyframe.
struct MapPiece {
  int objectId = 0;
  enum { arrow = 1 };  // the other types are marks
  int type = arrow;    // its picture is gui/missions/front<type>
  float x = 0, y = 0, xScale = 1, yScale = 1, rotation = 0, visibility = 1;
  enum { own = 1, enemy };
  int alliance = own;
};

struct Mission {
  int id = 0;
  std::string map_id;  // level file
  Localised name, dates, text, target1_name, target2_name;
  std::string pic;                                // below assets/images/maps/, with extension
  std::vector<std::vector<MapPiece>> animation;   // keyframes
  int min_sold = 0, min_arta = 0, min_tanks = 0;  // recommended soldiers, guns and vehicles
  // Limits for the total weight of the army's soldiers, guns, vehicles and aircraft.
  int soldier_weight = 0, artillery_weight = 0, tank_weight = 0, aircraft_weight = 0;
  // The ready army, which the player can hire for this battle: the kind of unit of each group, and the price in
  // steel. In the sources, an empty cell means: as in the row above. The price is low enough for players who
  // have lost everything, and high enough that building units pays off.
  std::vector<int> army;
  int army_price = 0;
  // The goal of the main objective: GoalKind (core/kinds.h), kind of unit, number and zone. `target2_`: of the
  // secondary objective.
  int win_type = 0, win_unit_id = 0, win_unit_number = 0, win_tiled_id = 0;
  int win_time = 0;       // seconds; 10 or less: no limit
  int win_time_type = 0;  // see clock()
  int target2_type = 0, target2_unit_id = 0, target2_unit_number = 0, target2_tiled_id = 0;
  double medal_time = 0;             // see fastVictorySeconds()
  int pack = 0, mission_number = 0;  // the mission's pack, and the position in it
  core::MissionClock clock() const { return core::MissionClock(win_time_type); }
  // The time limit of core::Objective::fastVictory. `medal_time` is in units of 20 s if the mission has a
  // clock(), otherwise in seconds.
  double fastVictorySeconds() const { return medal_time * (clock() == core::MissionClock::none ? 1 : 20); }

  COLUMNS("missions", map_id, name, dates, text, target1_name, target2_name, pic, animation, min_sold,
          min_arta, min_tanks, soldier_weight, artillery_weight, tank_weight, aircraft_weight, army,
          army_price, win_type, win_unit_id, win_unit_number, win_tiled_id, win_time, win_time_type,
          target2_type, target2_unit_id, target2_unit_number, target2_tiled_id, medal_time, pack,
          mission_number)
};

struct EventUnits {
  int unit = 0, count = 0;
  std::vector<int> passengers;  // of landing craft
};

// A line of a mission's script. It runs once, when all its conditions are met.
struct Event {
  int id = 0;
  int mission_id = 0;
  int event_type = 0;  // core::EventKind
  int trigger_time = 0, trigger_event = 0, trigger_zone = 0, trigger_player_side = 0;
  int zone_from = 0, zone_to = 0;
  std::vector<EventUnits> units;
  int units_side = 2;
  COLUMNS("events", mission_id, event_type, trigger_time, trigger_event, trigger_zone, trigger_player_side,
          zone_from, zone_to, units, units_side)
};

struct Pack {
  int id = 0;
  int position = 0;  // listed after this mission of the campaign
  int price = 0;     // medals
  Localised name;
  COLUMNS("packs", position, price, name)
};

struct MissionLimit {  // the army must have at least `count` of these units
  int id = 0;
  int mission = 0, unit_id = 0;
  int type = 0;  // if unit_id is 0: core::Family
  int count = 0;
  COLUMNS("mis_limit", mission, unit_id, type, count)
};

struct MissionBackup {  // reinforcements that the player can call
  int id = 0;
  int mission = 0, game_party = 0, unit1 = 0, unit2 = 0, unit3 = 0;
  COLUMNS("mission_backups", mission, game_party, unit1, unit2, unit3)
};

struct HForce {  // the headquarters, laboratory and research that the game recommends from `mission` on
  int id = 0;
  int mission = 0, hp_level = 0, lab_level = 0, research_id = 0;
  COLUMNS("h_force", mission, hp_level, lab_level, research_id)
};

struct Help {  // a text of the tutorial; its id is the lesson's number
  int id = 0;
  enum { large = 1, wide };  // large: on a darkened screen; wide: a low bubble at the bottom
  int type = large;
  Localised text;
  COLUMNS("help", type, text)
};

struct MissionHelp {
  int id = 0;
  int mission = 0, type = 0;  // `type`: as in Help
  Localised text_1, text_2;
  int icon_1 = 0, icon_2 = 0;  // unit ids
  COLUMNS("help_missons", mission, type, text_1, text_2, icon_1, icon_2)
};

struct OnlineHelp {
  int id = 0;
  Localised text;
  COLUMNS("help_online", text)
};

}
