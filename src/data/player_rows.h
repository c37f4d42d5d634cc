#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "data/columns.h"

// Rows of the player's own tables.
// `dict_..._id` names a row of the dictionary; all times are calendar seconds.
namespace data {

using Time = std::int64_t;

struct BuildingPlace {
  float x = 0, y = 0;  // middle of the footprint
  std::string cell;    // "column-row" of its top cell
};

struct Building {
  int id = 0;
  int dict_building_id = 0;
  int level = 1;
  enum { idle = 0, upgraded = 1, upgrading = 2 };  // `upgraded`: idle after an upgrade
  int status = idle;
  // Gift building: the waiting gadget. Allied factory: count 1 if built without premium.
  int dict_resource_id = 0, resource_count = 0;
  BuildingPlace position;
  Time time_start = 0, time_end = 0;  // of the upgrade; idle gift building: when the next gift is due
  COLUMNS("buildings", dict_building_id, level, status, dict_resource_id, resource_count, position,
          time_start, time_end)
};

struct Unit {
  int id = 0;
  int dict_unit_id = 0;
  // ready: in the army; produced: waits at the factory.
  enum { queued = 0, ready = 1, inProduction = 2, produced = 3 };
  int status = queued;
  Time time_start = 0, time_end = 0;
  int building_id = 0;  // the factory's row
  COLUMNS("units", dict_unit_id, status, time_start, time_end, building_id)
};

struct Research {
  int id = 0;
  int dict_research_id = 0;
  enum { queued = 0, done = 1, running = 2 };
  int status = queued;
  Time time_start = 0, time_end = 0;
  int building_id = 0;  // the laboratory's row
  COLUMNS("researches", dict_research_id, status, time_start, time_end, building_id)
};

struct RoadCell {
  int column = 0, row = 0;
  bool operator==(const RoadCell&) const = default;
};
struct Road {
  int id = 0;           // 1 to 6 the fixed roads, 7 to 10 those of the first buildings
  int building_id = 0;  // the row it leads to
  RoadCell start, finish;
  std::vector<RoadCell> cells;
  COLUMNS("roads", building_id, start, finish, cells)
};

struct General {
  int id = 0;
  int dict_general_id = 0;
  int level = 1, wins = 0;
  std::array<int, 20> skill{};  // points on top of the dictionary's
  std::array<int, 3> gadget{};  // `gadgets` rows; 0: empty
  COLUMNS("generals", dict_general_id, level, wins, skill, gadget)
};
struct GeneralEnable {  // rental; runs while time_end is later than now
  int id = 0;
  int general_id = 0;  // dictionary id
  int status = 1;
  Time time_start = 0, time_end = 0;
  COLUMNS("generals_enabled", general_id, status, time_start, time_end)
};
struct Gadget {
  int id = 0;
  int dict_gadget_id = 0;
  int count = 0;       // battles left
  int general_id = 0;  // row of the general who holds it; 0: in stock
  COLUMNS("gadgets", dict_gadget_id, count, general_id)
};
struct Reward {
  int id = 0;
  int reward_id = 0, status = 1;
  COLUMNS("rewards", reward_id, status)
};

struct Goal {
  int id = 0;
  int mission_id = 0;
  int goal = 0;  // 1 won, 2 secondary goal, 3 in time, 4 fewer losses than the enemy, 5 no losses
  COLUMNS("goals", mission_id, goal)
};

struct Barrel {
  int id = 0;
  int building_id = 0, barrel_number = 1;
  int capacity = 0, value = 0;
  COLUMNS("barrels", building_id, barrel_number, capacity, value)
};

struct LocalQuest {  // the newest row is the current quest
  int id = 0;
  int quest_id = 0;
  Time time_end = 0;
  int result = 0, completed = 0;
  COLUMNS("quests_local", quest_id, time_end, result, completed)
};
struct BigQuest {  // its prize has been taken
  int id = 0;
  int big_quest_id = 0, status = 1;
  COLUMNS("big_quests", big_quest_id, status)
};
struct PremiumQuest {
  int id = 0;
  int big_quest_id = 0;
  int progress = 0;  // per cent; 101: prize taken
  COLUMNS("premium_quests", big_quest_id, progress)
};
struct Event {
  int id = 0;
  int event_id = 0;
  int showed = 0;  // day of the event on which it was last announced
  COLUMNS("events", event_id, showed)
};

struct Notification {  // a reminder that this device would show by itself; the server sends them all
  int id = 0;
  int type = 0;
  Time time = 0;
  std::string data;
  COLUMNS("notifications", type, time, data)
};
struct QueuedPopup {  // a window that waits for its turn over a restart; today's windows wait in memory
  int id = 0;
  int type = 0;
  std::string data;
  COLUMNS("popup_queue", type, data)
};

struct Prebuilded {  // buildings that may be placed for nothing
  int id = 0;
  int dict_building_id = 0;
  int count = 0, parts = 0;  // whole ones, and pieces towards the next
  COLUMNS("prebuilded", dict_building_id, count, parts)
};
struct SpecialOffer {  // the newest row is the current offer
  int id = 0;
  int offer_id = 0;
  Time time_start = 0, time_end = 0;
  int used = 0;  // purchases made
  COLUMNS("special_offers", offer_id, time_start, time_end, used)
};
struct Promo {
  int id = 0;
  std::string number;  // the code
  enum { expired = 0, fresh = 1, active = 2, closed = 3 };
  int status = fresh;
  int target_dict_id = 0, prize_dict_id = 0, prize_number = 0;
  Time date = 0, time = 0;
  int progress = 0;
  COLUMNS("promo", number, status, target_dict_id, prize_dict_id, prize_number, date, time, progress)
};

struct CachedImage {
  int id = 0;
  std::string original_table;
  int local_id = 0, downloaded = 0;
  COLUMNS("cached_images", original_table, local_id, downloaded)
};
struct LevelCache {
  int id = 0;
  int level_id = 0;
  int pack_type = 1;  // 1 campaign, 2 mission pack
  std::string version;
  COLUMNS("level_caches", level_id, pack_type, version)
};
struct Rating {  // a place of the server's lists; the id is the place
  int id = 0;
  std::string name, avatar;
  int wins = 0, is_premium = 0;
  COLUMNS("top_total", name, avatar, wins, is_premium)
};

}
