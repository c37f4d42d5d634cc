/*
 * Checks the tables behind the base: buildings with their pictures and entrances, level tables,
 * generals and gadgets. Each function walks the rows of its tables and reports every broken rule
 * at its row and column, then goes on, so one run can find many mistakes. Sets filled on the way
 * answer questions about a whole table afterwards, such as whether each specialization has a
 * silver and a gold general. A few rows are also looked up by fixed id, because the first lessons
 * depend on their values.
 */
#include <algorithm>
#include <set>

#include "checks.h"
#include "core/constants.h"
#include "store/dictionary.h"

namespace content {

namespace {

void checkBuildings(const Audit& audit) {
  std::set<int> withPicture;
  int last = 0, lastLevel = 0;
  // Each row is compared only with the one before it, so the order of levels is checked where rows
  // of a building stand together. Levels 1, 3, 3 report the third row.
  for (const store::dict::BuildingLevelPic& pic : audit.dict.building_level_pic) {
    const auto wrong = [&](std::string_view column, std::string_view what) {
      audit.wrong("building_level_pic", pic.id, column, what);
    };
    audit.refers("building_level_pic", pic.id, "building_id", pic.building_id, audit.dict.buildings);
    if (pic.building_id == last && pic.building_level <= lastLevel)
      wrong("building_level", "levels of a building must ascend: the last fitting row wins");
    if (pic.building_level == 1) withPicture.insert(pic.building_id);
    // Only the first digit counts: "house2_10.png" has picture 2. A name without a digit is
    // reported too.
    const std::size_t digit = pic.pic.find_first_of("0123456789");
    if (digit == std::string::npos || pic.pic[digit] < '1' || pic.pic[digit] > '5')
      wrong("pic", "the first digit of the name is the picture's number, 1 to 5");
    last = pic.building_id;
    lastLevel = pic.building_level;
  }
  for (const store::dict::Building& building : audit.dict.buildings) {
    const auto wrong = [&](std::string_view column, std::string_view what) {
      audit.wrong("buildings", building.id, column, what);
    };
    // Relies on the loop above having seen every picture row.
    if (building.type == store::dict::Building::upgradable && !withPicture.contains(building.id))
      wrong("pic", "has no building_level_pic row for level 1");
    // The way to the entrance begins at the top cell. Positive steps go down-right, negative steps down-left.
    int column = 0, row = 0;
    // Either number may go either way, and steps in the same direction add up: 3 and -2 end at
    // column 3, row 2, while 1 and 2 end at column 3, row 0. A 0 moves nothing.
    for (const int steps : {building.entrance.i, building.entrance.j}) {
      if (steps > 0) column += steps;
      if (steps < 0) row -= steps;
    }
    // Neither value can be negative, so only the far sides need a test for leaving the footprint.
    // The second part finds cells strictly inside: with height and width 4, column 3, row 2 is on
    // the edge, but column 2, row 1 is not.
    if (column >= building.height || row >= building.width ||
        (column > 0 && row > 0 && column < building.height - 1 && row < building.width - 1))
      wrong("entrance", "doesn't end on the edge of the footprint");
  }
  const auto& buildings = audit.dict.buildings;
  using namespace core;
  // The Soviet headquarters is the measure for the other two.
  for (const int id : {GERMAN_HEADQUARTERS, AMERICAN_HEADQUARTERS})
    if (buildings[id].price != buildings[SOVIET_HEADQUARTERS].price)
      audit.wrong("buildings", id, "price", "headquarters cost the same in all editions");
  for (const int id : {SOVIET_TANK_FACTORY, GERMAN_TANK_FACTORY, AMERICAN_TANK_FACTORY})
    if (buildings[id].price > 20 || buildings[id].headquarters_level > 1)
      audit.wrong("buildings", id, "price", "the first lessons need a tank factory for at most 20");
  if (buildings[OIL_RIG].price > 120 || buildings[OIL_RIG].headquarters_level > 1)
    audit.wrong("buildings", OIL_RIG, "price", "the first lessons need a second oil rig at once");
}

// Compares each row with the row whose id is one lower, so ids must run without gaps. Equal
// neighbours are allowed: 100, 100, 90 reports only the third row. The member pointer lets one
// loop serve columns of different tables.
template <class Row>
void checkRising(const Audit& audit, std::string_view table, const store::List<Row>& rows, int Row::* member,
                 std::string_view column) {
  for (const Row& row : rows)
    if (row.id > 1 && row.*member < rows[row.id - 1].*member) audit.wrong(table, row.id, column, "falls");
}

template <class Row>
void checkPaid(const Audit& audit, std::string_view table, const store::List<Row>& rows, int Row::* price,
               int Row::* time) {
  for (const Row& row : rows)
    if (row.*price <= 0 || row.*time <= 0)
      audit.wrong(table, row.id, "price", "price and time must be above 0");
}

void checkLevels(const Audit& audit) {
  using store::dict::Headquarters, store::dict::PumpPrice, store::dict::Railway, store::dict::Storage;
  const store::Dictionary& dict = audit.dict;
  // All four columns are int members of the same row type, which is what lets them stand in one
  // list of pairs.
  for (const auto& [member, column] :
       {std::pair(&Headquarters::building_max_upgrade, "building_max_upgrade"),
        std::pair(&Headquarters::building_copy_number, "building_copy_number"),
        std::pair(&Headquarters::buiding_at_the_same_time, "buiding_at_the_same_time"),
        std::pair(&Headquarters::base_expansion, "base_expansion")})
    checkRising(audit, "headquarters", dict.headquarters, member, column);
  // A rising column can still start too low, so level 1 is checked by itself.
  if (dict.headquarters[1].building_copy_number < 2 || dict.headquarters[1].base_expansion < 1)
    audit.wrong("headquarters", 1, "building_copy_number",
                "the lessons want an extension and a second oil rig at level 1");
  checkRising(audit, "railway", dict.railway, &Railway::resource_total_count, "resource_total_count");
  checkRising(audit, "storage", dict.storage, &Storage::capacity, "capacity");
  checkRising(audit, "pump_price", dict.pump_price, &PumpPrice::limit_up, "limit_up");
  checkPaid(audit, "railway", dict.railway, &Railway::upgrade_price, &Railway::upgrade_time);
  checkPaid(audit, "storage", dict.storage, &Storage::price, &Storage::time);
  checkPaid(audit, "pump_price", dict.pump_price, &PumpPrice::price, &PumpPrice::time);
  for (const PumpPrice& pump : dict.pump_price) {
    if (pump.barrel_number < 1 || pump.barrel_number > 3)
      audit.wrong("pump_price", pump.id, "barrel_number", "must be 1 to 3");
    // A limit of 7 would leave one barrel with more than the other.
    if (pump.oil_store_limit % 2)
      audit.wrong("pump_price", pump.id, "oil_store_limit", "must be even: two barrels share it");
  }
}

void checkGenerals(const Audit& audit) {
  const store::Dictionary& dict = audit.dict;
  std::set<int> gold, silver;
  for (const store::dict::General& general : dict.generals) {
    const auto wrong = [&](std::string_view column, std::string_view what) {
      audit.wrong("generals", general.id, column, what);
    };
    // Counts entries that aren't 0, so a negative value also counts as a skill.
    if (std::count_if(general.skill.begin(), general.skill.end(), [](int points) { return points != 0; }) !=
        3)
      wrong("skill_1", "a general has exactly three skills");
    // Skills are numbered from 1 but stored from 0, so skill 6 is at index 5.
    for (const int skill : {6, 12, 14, 20})
      if (general.skill[skill - 1]) wrong("skill_" + std::to_string(skill), "more points would do harm");
    // Hidden generals may have the price 0.
    if (general.isvisible && general.price <= 0)
      wrong("price", "0 would give him away free in every edition");
    audit.refers("generals", general.id, "military_rank", general.military_rank, dict.generals_military_rank);
    audit.refers("generals", general.id, "specialization", general.specialization,
                 dict.generals_specialization);
    if (general.type == general.silver) silver.insert(general.specialization);
    if (general.type == general.golden) gold.insert(general.specialization);
  }
  // Can only be judged after all generals have been read, since either set may be filled by any
  // row.
  for (const store::dict::Specialization& arm : dict.generals_specialization)
    if (!gold.contains(arm.id) || !silver.contains(arm.id))
      audit.wrong("generals_specialization", arm.id, "name", "needs a silver and a gold general");
  for (const store::dict::MilitaryRank& rank : dict.generals_military_rank)
    if (rank.sort != rank.id)
      audit.wrong("generals_military_rank", rank.id, "sort", "ranks stand in their order");
}

void checkGadgets(const Audit& audit) {
  std::set<int> types;
  for (const store::dict::Gadget& gadget : audit.dict.gadgets) {
    const auto wrong = [&](std::string_view column, std::string_view what) {
      audit.wrong("gadgets", gadget.id, column, what);
    };
    types.insert(gadget.type);
    if (gadget.type < 1 || gadget.type > 5) wrong("type", "must be 1 to 5");
    if (gadget.count < 1) wrong("count", "must last at least one battle");
    // A gadget that names a unit is checked for that unit, and the number of its influence pairs
    // is left open. Without a unit, it has either no pairs or exactly three.
    if (gadget.unit_influence)
      audit.refers("gadgets", gadget.id, "unit_influence", gadget.unit_influence, audit.dict.units);
    else if (!gadget.influence.empty() && gadget.influence.size() != 3)
      wrong("influence", "three pairs of skill and points");
    // Runs for both kinds of gadget. Skills count from 1, so the size of the list is itself a
    // valid number.
    for (const store::dict::Influence& influence : gadget.influence)
      if (influence.skill < 1 || influence.skill > int(core::SKILLS.size()))
        wrong("influence", "there is no such skill");
  }
  if (!types.contains(store::dict::Gadget::golden) || !types.contains(store::dict::Gadget::silver))
    audit.problems.table("gadgets", "types 1 and 2 are drawn as bonus and need rows");
  for (const store::dict::GadgetOffer& offer : audit.dict.gadget_shop)
    audit.refers("gadget_shop", offer.id, "gadget_id", offer.gadget_id, audit.dict.gadgets);
}

}

void checkBase(const Audit& audit) {
  checkBuildings(audit);
  checkLevels(audit);
  checkGenerals(audit);
  checkGadgets(audit);
}

}
