#pragma once
#include <array>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "core/kinds.h"
#include "core/skills.h"
#include "core/units.h"
#include "store/columns.h"
#include "store/goods.h"

// Rows of the dictionary: what every player's game agrees on. Read-only. Times in seconds unless said
// otherwise, points in picture units from the middle of the picture, y down.
namespace store::dict {

using Point = core::ScenePoint;
using Points = std::vector<Point>;

struct Unit {
  int id = 0;
  // Two digits. First: 1 vehicle, 2 infantry, 3 artillery, 4 aircraft, 6 decoration, 7 train, 8 transport
  // ship, 9 ship. Last: its column among the cards of a factory.
  int type = 0;
  int country = 0;  // 1 to 3 like the editions
  std::string pic;  // names the sheet and all icons
  Localised name;
  int level = 1, hq_level = 1;             // row in its own factory; in an allied factory
  int research_1 = 0, research_2 = 0;      // must be done first; 0: none
  int build_price = 0, resource_type = 0;  // 1 steel, 2 soldiers
  int build_time = 0;
  int weight = 0;  // counts against the mission's budget of its class
  float hp = 0, armor = 0;
  float speed = 0;                 // picture units a second; 0: cannot move
  float rotation_speed = 0;        // facings a second, 16 to a turn
  float tower_rotation_speed = 0;  // the same times 10
  int gun_type = 0;                // 0 no main gun, 1 fixed in hull or hands, 2 turret
  int gun_animation_type = 1;
  float fire_damage = 0, fire_distance = 0, fire_delay = 0;  // delay in ms
  int machine_gun_type = 0;
  float machine_gun_damage = 0, machine_gun_distance = 0, machine_gun_fire_delay = 0;
  float vision = 0;  // cells ahead
  float towing_distance = 0;
  float tower_position = 0, tower_offset_y = 0;  // turret pivot along the heading; shift on the screen
  Points machine_gun_rotation_positions;         // muzzle by facing; infantry: 8 standing, then 8 lying
  Points machine_gun_rotation_positions_upper;   // muzzle by turret facing when it fires at planes
  std::vector<int> machine_gun_rotation_angles;  // degrees
  std::vector<Points> body_dimension_points;     // outline of the hull by facing
  float trench_scale = 1;

  Price price() const { return {build_price, resource_type == 1 ? Currency::steel : Currency::soldiers}; }
  bool isTank() const { return type >= 11 && type <= 13; }  // or another vehicle of a tank factory
  core::Family family() const { return core::familyOf(type); }
  // The M40 is served like a gun, but drives: budgets, skills and statistics count it as a vehicle.
  core::Family armyFamily() const { return id == core::unit::M40 ? core::Family::vehicle : family(); }

  COLUMNS("units", type, country, pic, name, level, hq_level, research_1, research_2, build_price,
          resource_type, build_time, weight, hp, armor, speed, rotation_speed, tower_rotation_speed, gun_type,
          gun_animation_type, fire_damage, fire_distance, fire_delay, machine_gun_type, machine_gun_damage,
          machine_gun_distance, machine_gun_fire_delay, vision, towing_distance, tower_position,
          tower_offset_y, machine_gun_rotation_positions, machine_gun_rotation_positions_upper,
          machine_gun_rotation_angles, body_dimension_points, trench_scale)
};

// Buildings, bridges and towers of battle maps. The picture's name finds them.
struct IngameBuilding {
  int id = 0;
  std::string pic;  // below assets/images/, without "-1" and ending
  float hp = 0, armor = 0;
  int width = 1, height = 1;  // base in cells
  Point anchor_point, tile_point;
  int destruction_stages = 0;       // the last one is the ruin; 1: never changes; 0: breakable thing
  int units = 0;                    // room for a garrison
  Points selection_points;          // outline that answers a tap
  std::vector<Points> fire_points;  // four sides: right, down, left, up

  COLUMNS("buildings_ingame", pic, hp, armor, width, height, anchor_point, tile_point, destruction_stages,
          units, selection_points, fire_points)
};

struct General {
  enum Type { plain = 1, silver, golden };
  int id = 0;
  int type = plain;
  int isvisible = 0;  // 1 bought for ever, 0 rented
  int price = 0;      // medals
  int hq_level = 0;
  int military_rank = 0, specialization = 0;
  std::string pic;
  Localised name;
  std::array<int, core::SKILLS.size()> skill{};  // exactly three aren't 0

  COLUMNS("generals", type, isvisible, price, hq_level, military_rank, specialization, pic, name, skill)
};

struct MilitaryRank {
  int id = 0;
  int sort = 0;  // rank number from 1 up; five stars make a rank
  std::string pic;
  Localised name;
  COLUMNS("generals_military_rank", sort, pic, name)
};

struct Specialization {
  int id = 0;
  Localised name;
  COLUMNS("generals_specialization", name)
};

struct Influence {  // adds to one of the 20 skills
  int skill = 0, points = 0;
};

struct Gadget {
  int id = 0;
  int type = 0;   // 1 and 4 gold, 2 silver, 3 and 5 bronze
  int count = 1;  // battles that one piece lasts
  std::vector<Influence> influence;
  int unit_influence = 0;  // the unit it works for; 0: all
  std::string pic;
  Localised name;
  COLUMNS("gadgets", type, count, influence, unit_influence, pic, name)
};

struct GadgetOffer {
  int id = 0;
  int group = 0;  // 1 tanks, 2 soldiers, 3 artillery, 4 universal
  int gadget_id = 0, count = 0;
  COLUMNS("gadget_shop", group, gadget_id, count)
};

struct Reward {
  int id = 0;
  std::string pic;
  COLUMNS("rewards", pic)
};

}
