/*
 * Gives a new base its first buildings and roads, and answers later questions that depend on this
 * layout. placeFirstBuildings() saves the table of firstBuildings() together with the roads in one
 * transaction. Roads name their building by id, so a new base needs exactly the ids of the table,
 * and canRemoveBuilding() protects the lowest of them. Roads exist in two forms, the planned one
 * and the saved row, and rowOf() and storedRoads() convert between them.
 */
#include "home/first_buildings.h"

#include <algorithm>

#include "core/constants.h"
#include "core/edition.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/quests.h"

namespace home {

namespace {

struct First {
  int id;  // in a new base, for firstRoads(); 0: the next free one
  int kind;
  player::BuildingPlace at;
};

std::vector<First> firstBuildings(const core::Edition& edition) {
  static const First HEADQUARTERS[] = {{1, core::SOVIET_HEADQUARTERS, {816, 254, "19-5"}},
                                       {1, core::GERMAN_HEADQUARTERS, {624, 190, "14-4"}},
                                       {1, core::AMERICAN_HEADQUARTERS, {432, 350, "11-8"}}};
  static const First LABORATORIES[] = {{5, core::SOVIET_LABORATORY, {528, 350, "12-10"}},
                                       {5, core::LABORATORY, {864, 294, "23-7"}},
                                       {5, core::LABORATORY, {928, 614, "25-17"}}};
  // The arrays above are ordered by party, so `party` must be 1 to 3 and their order must not
  // change.
  const std::size_t place = std::size_t(edition.party - 1);
  return {HEADQUARTERS[place],
          {2, core::RAILWAY_STATION, {1072, 158, "30-3"}},
          {3, core::OIL_RIG, {1040, 462, "27-11"}},
          {4, core::BARRACKS,
           edition.party == core::AMERICANS ? player::BuildingPlace{752, 238, "16-4"}
                                            : player::BuildingPlace{752, 558, "16-14"}},
          LABORATORIES[place],
          {6, core::EAST_GATE, {1344, 694, "38-22"}},
          {7, core::WEST_GATE, {160, 102, "1-3"}},
          {8, core::SOUTH_GATE, {1280, 726, "36-23"}}};
}

constexpr int LAST_PERMANENT_ID = 5;  // of firstBuildings(); the gates have the ids 6 to 8

player::RoadCell row(BaseCell cell) { return {cell.column, cell.row}; }
BaseCell cell(player::RoadCell row) { return {row.column, row.row}; }

}

// A road without a finish is saved with a default cell, which storedRoads() reads as no finish
// again. So no real finish may equal that cell.
player::Road rowOf(const Road& road) {
  player::Road stored{.id = road.id, .building_id = road.building, .start = row(road.start)};
  if (road.finish) stored.finish = row(*road.finish);
  for (BaseCell at : road.cells) stored.cells.push_back(row(at));
  return stored;
}

// Compares ids only, so a fixed road that is already saved is never changed.
void addMissingRoads(player::Player& player) {
  std::vector<player::Road> missing;
  for (const Road& road : fixedRoads())
    if (!player.homeBase.roads.find(road.id)) missing.push_back(rowOf(road));
  // If they can't be saved, the next visit to the base adds them.
  if (!missing.empty()) std::ignore = player.homeBase.roads.addAll(std::move(missing));
}

std::vector<Road> storedRoads(const player::Player& player) {
  std::vector<Road> roads;
  for (const player::Road& stored : player.homeBase.roads) {
    Road road{stored.id, stored.building_id, cell(stored.start), {}, {}};
    if (stored.finish != player::RoadCell{}) road.finish = cell(stored.finish);
    for (player::RoadCell at : stored.cells) road.cells.push_back(cell(at));
    roads.push_back(std::move(road));
  }
  return roads;
}

// Can be called again at any time: a base with headquarters is left alone.
bool placeFirstBuildings(player::Player& player) {
  if (player.homeBase.bestHeadquarters()) return true;
  const bool isNew = player.homeBase.buildings.empty();  // else only the headquarters is missing
  return player.transaction([&] {
    for (const First& first : firstBuildings(player.edition)) {
      if (!isNew && first.kind != player.edition.hqId) continue;
      // When only the headquarters is added to an existing base, its id from the table may be
      // taken, so the store chooses one.
      const int id = player.homeBase.buildings.add(
          {.id = isNew ? first.id : 0, .dict_building_id = first.kind, .position = first.at});
      // createBarrels() is called for every kind of building and must also return true for those
      // without barrels, or the whole base would be undone.
      if (id == 0 || !player.homeBase.createBarrels(id)) return false;
      player.quests.countLevel(first.kind, 1);  // premium quests can begin before the base is built
    }
    // An existing base keeps its roads; the first ones are only laid in a new base.
    if (!isNew) return true;
    std::vector<player::Road> roads;
    for (const Road& road : fixedRoads()) roads.push_back(rowOf(road));
    for (const Road& road : firstRoads(player.edition.party)) roads.push_back(rowOf(road));
    return player.homeBase.roads.addAll(std::move(roads)) != 0;
  });
}

void removeUnplacedBuildings(player::Player& player) {
  // The ids are gathered first, so that no row is removed while the loop still walks through the
  // buildings.
  std::vector<int> unplaced;
  for (const player::Building& building : player.homeBase.buildings)
    if (building.position.cell.empty()) unplaced.push_back(building.id);
  if (!unplaced.empty()) player.homeBase.buildings.removeAll(unplaced);
}

// Looks for each kind anywhere in the base, so repeated calls add no second one. Only ids added by
// this call are returned; a corner that couldn't be saved is missing from the list and is tried
// again next time.
std::vector<int> settleCorners(player::Player& player) {
  static const First CORNERS[] = {{0, core::TRAINING_GROUND, {1376, 102, "39-3"}},
                                  {0, core::DRILL_SQUARE, {1376, 678, "39-21"}}};
  std::vector<int> added;
  if (player.getSetting("base_location_size") < 2) return added;
  for (const First& corner : CORNERS)
    if (!player.homeBase.buildings.find(&player::Building::dict_building_id, corner.kind))
      if (const int id =
              player.homeBase.buildings.add({.dict_building_id = corner.kind, .position = corner.at}))
        added.push_back(id);
  return added;
}

bool canRemoveBuilding(const player::Player& player, const player::Building& building) {
  if (building.position.cell.empty() || building.id <= LAST_PERMANENT_ID) return false;
  constexpr int NEEDED[] = {core::ARTILLERY_FACTORY,     core::AIRFIELD,
                            core::SOVIET_TANK_FACTORY,   core::GERMAN_TANK_FACTORY,
                            core::AMERICAN_TANK_FACTORY, core::ALLIED_FACTORY};
  // Headquarters that were added later have an id above LAST_PERMANENT_ID, so they are checked by
  // kind here.
  if (building.dict_building_id != player.edition.hqId &&
      std::ranges::find(NEEDED, building.dict_building_id) == std::end(NEEDED))
    return true;
  // The count includes this building: of two airfields either can go, the last one can't.
  return player.homeBase.count(building.dict_building_id) > 1;
}

// A first building needs a road only if firstRoads() leads one to it. It is recognised by kind and
// cell instead of id, so one that stands elsewhere counts as an ordinary building, which needs a
// road.
bool needsRoad(const player::Building& building, const core::Edition& edition) {
  for (const First& first : firstBuildings(edition))
    if (first.kind == building.dict_building_id && first.at.cell == building.position.cell)
      return std::ranges::count(firstRoads(edition.party), first.id, &Road::building) > 0;
  return true;
}

std::optional<BaseCell> entranceOf(const player::Building& building, const store::dict::Building& kind) {
  const std::optional<BaseCell> top = parseCell(building.position.cell);
  if (!top) return {};
  // From level 2 on, the artillery factory has a larger hall. Its entrance is two cells nearer to the hall.
  constexpr int OF_LARGE_HALL = -4;
  const bool isLarge = building.dict_building_id == core::ARTILLERY_FACTORY && building.level > 1;
  const int away = isLarge ? OF_LARGE_HALL : kind.entrance.j;
  BaseCell at = *top;
  // The sign gives the direction and the amount gives the number of steps: an entrance of i = 2
  // and j = -3 lies two cells down right and then three down left. For the large hall, -4 replaces
  // j, so the second part has four steps.
  for (int steps : {kind.entrance.i, away})
    for (int i = 0; i < std::abs(steps); ++i) at = neighbour(at, steps > 0 ? Way::downRight : Way::downLeft);
  return at;
}

}
