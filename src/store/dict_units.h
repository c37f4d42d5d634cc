// The dictionary's rows for units, buildings of battle maps, generals and gadgets.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "core/kinds.h"
#include "core/skills.h"
#include "core/unit_abilities.h"
#include "store/columns.h"
#include "store/goods.h"

// Times are in seconds, but the delays between shots in ms. A point on a unit's picture is measured in screen
// units from the middle of the picture, with y pointing down.
namespace store::dict {

using Point = core::ScenePoint;
using Points = std::vector<Point>;

struct Wake {        // of a ship
  float offset = 0;  // how far behind the end of the ship's picture it begins
  float scale = 1;
};

struct FlightScale {  // of a plane's picture, which is smaller while the plane dives
  float high = 1.15f, low = 0.75f;
};

struct Unit {
  int id = 0;
  // Two digits. First: 1 vehicle, 2 infantry, 3 artillery, 4 aircraft, 6 decoration, 7 train, 8 transport
  // ship, 9 ship. Last: the column of its card (see home/factories.cpp).
  int type = 0;
  int country = 0;  // 1 to 3, as in core::Edition
  std::string pic;  // name of the sprite sheet and all icons
  Localised name;
  // `level`: the row of the unit's card in the factory's window. Players of another country see the card in
  // the row `hq_level`, and their factory needs this level to build the unit.
  int level = 1, hq_level = 1;
  std::array<int, 2> research{};           // must be finished first; 0: none
  int build_price = 0, resource_type = 0;  // 1 steel, 2 soldiers
  int build_time = 0;
  int weight = 0;  // counts towards the mission's weight limit for its family
  float hp = 0, armor = 0;
  float speed = 0;           // screen units a second; planes fly several times as fast; 0: it can't move
  float rotation_speed = 0;  // facings a second; a full turn has 16
  float tower_rotation_speed = 0;  // 10: the turret turns by one facing a second
  int gun_type = 0;                // 0 none, 1 fixed, 2 in a turret
  int gun_animation_type = 1;
  float fire_damage = 0, fire_distance = 0, fire_delay = 0;  // delay in ms
  int machine_gun_type = 0;
  float machine_gun_damage = 0, machine_gun_distance = 0, machine_gun_fire_delay = 0;
  float vision = 0;  // cells that the unit sees ahead; it sees less far to the sides and behind
  float towing_distance = 0;
  // Where the turret is drawn: how far in front of the hull's middle, and how far it is then moved down.
  float tower_position = 0, tower_offset_y = 0;
  // Muzzles of machine guns and of guns without a turret, by facing. Infantry: 8 standing, then 8 lying.
  Points machine_gun_rotation_positions;
  Points machine_gun_rotation_positions_upper;  // muzzles by the turret's facing when it fires at planes
  // Angles of the muzzle flash by facing, in degrees. For ships with two turrets, the list has another use: it
  // contains `tower_position` and `tower_offset_y` of the second turret.
  std::vector<int> machine_gun_rotation_angles;
  std::vector<Points> body_dimension_points;  // outline of the hull by facing
  float trench_scale = 1;

  // Abilities, as words of core/unit_abilities.h.
  std::string roles, munition, raid;
  std::vector<int> passengers;  // units that leave a carrier, or that a transport plane drops
  float commands = 0;           // factor for the damage that friendly vehicles nearby do; 0: no effect
  float heals = 0;              // hit points a second for friendly vehicles nearby (medic: soldiers)
  std::string sound;            // of its gun, or of a soldier's rifle; empty: the usual one
  float scale = 1;              // of its picture in battles
  Wake wake;
  FlightScale flight_scale;

  bool is(core::Role) const;
  Price price() const { return {build_price, resource_type == 1 ? Currency::steel : Currency::soldiers}; }
  bool isFromTankFactory() const { return type >= 11 && type <= 13; }  // also cars and motorcycles
  bool isGun() const { return family() == core::Family::artillery; }
  core::Family family() const { return core::familyOf(type); }
  // Weight limits and statistics count self-propelled guns as vehicles.
  core::Family armyFamily() const { return is(core::Role::selfPropelled) ? core::Family::vehicle : family(); }

  COLUMNS("units", type, country, pic, name, level, hq_level, research, build_price, resource_type,
          build_time, weight, hp, armor, speed, rotation_speed, tower_rotation_speed, gun_type,
          gun_animation_type, fire_damage, fire_distance, fire_delay, machine_gun_type, machine_gun_damage,
          machine_gun_distance, machine_gun_fire_delay, vision, towing_distance, tower_position,
          tower_offset_y, machine_gun_rotation_positions, machine_gun_rotation_positions_upper,
          machine_gun_rotation_angles, body_dimension_points, trench_scale, roles, munition, raid, passengers,
          commands, heals, sound, scale, wake, flight_scale)
};

// Buildings, bridges and towers of battle maps. Level files name them by their picture.
struct IngameBuilding {
  int id = 0;
  std::string pic;  // path below assets/images/, without the destruction stage ("-1") and ".png"
  float hp = 0, armor = 0;
  int width = 1, height = 1;  // cells on the ground
  Point anchor_point, tile_point;
  int destruction_stages = 0;       // intact and ruin included; 0: it can't be damaged
  int units = 0;                    // soldiers that fit inside
  Points selection_points;          // outline for taps
  std::vector<Points> fire_points;  // windows in each wall: lower right, lower left, upper left, upper right

  COLUMNS("buildings_ingame", pic, hp, armor, width, height, anchor_point, tile_point, destruction_stages,
          units, selection_points, fire_points)
};

struct General {
  enum Type { plain = 1, silver, golden };
  int id = 0;
  int type = plain;
  // 1: for sale, stays forever; 0: serves for a limited time, except Edition::permanentGenerals.
  int isvisible = 0;
  int price = 0;  // medals
  int hq_level = 0;
  int military_rank = 0, specialization = 0;
  std::string pic;
  Localised name;
  std::array<int, core::SKILLS.size()> skill{};  // exactly three of them aren't 0

  COLUMNS("generals", type, isvisible, price, hq_level, military_rank, specialization, pic, name, skill)
};

struct MilitaryRank {
  int id = 0;
  int sort = 0;  // number of the rank, from 1
  std::string pic;
  Localised name;
  COLUMNS("generals_military_rank", sort, pic, name)
};

struct Specialization {
  int id = 0;
  Localised name;
  COLUMNS("generals_specialization", name)
};

struct Influence {  // points for one of the 20 skills
  int skill = 0, points = 0;
};

struct Gadget {
  int id = 0;
  // The metal of its frame. Special gadgets have effects of their own instead of points for skills.
  enum { golden = 1, silver, bronze, specialGolden, specialBronze };
  int type = 0;
  int count = 1;  // number of battles for which it lasts
  std::vector<Influence> influence;
  int unit_influence = 0;  // the unit that it strengthens; 0: all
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
