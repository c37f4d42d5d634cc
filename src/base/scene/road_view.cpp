/*
 * Keeps the road net in memory, the player's stored roads and the road cells on the land's grid in
 * step, and draws the roads from them. pave() searches a route on the grid and stores it before
 * the net learns of it, while destroy() changes the net first and then the stored rows. Both
 * finish by marking the grid and redrawing the whole layer. The constructor only marks the grid,
 * so nothing is drawn until rebuild() runs.
 */
#include "base/scene/road_view.h"

#include "home/first_buildings.h"
#include "player/home_base.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace base {

using namespace engine;

namespace {

// Pictures that join a built road to a road of the background. RoadPiece::connector counts them from 101.
struct Connector {
  const char* picture;
  Vec size;
  float rotation;
  Vec at;
};
constexpr Connector CONNECTORS[] = {
    {"5", {64, 32}, 0, {-25, 12}},
    {"5", {64, 32}, 0, {19.5f, -9.5f}},
    {"9", {44.8f, 32}, 8, {-20.5f, 9.5f}},
    {"10", {44.8f, 30.08f}, 112, {-15.5f, 11}},
    {"9", {38.4f, 28.8f}, 73, {-16, -11.5f}},
    {"5", {64, 32}, 0, {-3, 1}},
    {"9", {35.84f, 32.64f}, -97, {14, 10}},
    {"10", {38.4f, 28.8f}, -72, {13.5f, -9.5f}},
    {"5", {64, 32}, 0, {1.5f, -0.5f}},
    {"5", {64, 32}, 0, {-11.5f, 5.5f}},
};

}

RoadView::RoadView(kit::Context& context, const BaseArt& art, Land& land)
    : Owner(land.app()), context(context), art(art), land(land), roads(home::storedRoads(context.player)) {
  mark();
}

void RoadView::mark() {
  // Goes over the whole net, not just one changed road, so the info on the grid matches what
  // roads.piece() now gives for each cell.
  for (home::BaseCell cell : roads.cells())
    land.grid.mark(cell, 1, 1, home::Use::road, roads.piece(cell).info());
}

void RoadView::pave(const player::Building& building) {
  const auto entrance = home::entranceOf(building, context.player.dict.buildings[building.dict_building_id]);
  // A building has at most one road. After a move, the old one must be gone through destroy(), or
  // no new one is built.
  if (!entrance || roads.ofBuilding(building.id)) return;
  const std::optional<home::Route> route = home::findRoute(land.grid, *entrance);
  if (!route) return;
  // The id is 0 until the row is stored. If storing fails, it stays 0, and the net and the grid
  // are left as they were.
  home::Road road{0, building.id, *entrance, route->finish, route->cells};
  road.id = context.player.homeBase.roads.add(home::rowOf(road));
  if (road.id == 0) return;
  roads.add(std::move(road));
  mark();
  rebuild();
}

void RoadView::destroy(int building) {
  const home::RoadNet::Change change = roads.destroy(building);
  if (change.removed.empty()) return;
  // If this can't be saved, the road is there again at the next visit to the base.
  std::ignore = context.player.transaction([&] {
    // Removing one road can alter others, so their rows are updated first. The first failure ends
    // the block before any row is removed.
    for (const home::Road& road : change.changed)
      if (!context.player.homeBase.roads.update(home::rowOf(road))) return false;
    return context.player.homeBase.roads.removeAll(change.removed);
  });
  // Done even if saving failed, because the net has already given up these cells.
  for (home::BaseCell cell : change.freed) land.grid.free(cell, 1, 1);
  mark();
  rebuild();
}

void RoadView::rebuild() {
  Group& layer = land.roads();
  layer.clear();
  for (home::BaseCell cell : roads.cells()) {
    const home::RoadPiece piece = roads.piece(cell);
    if (piece.kind == 0) continue;
    Group& section = layer.add<Group>();
    section.place(centre(cell));
    if (piece.connector) {
      // The number must lie between 101 and 110, as the table has ten entries. For example, 103
      // picks entry 2, picture "9" turned by 8.
      const Connector& bit = CONNECTORS[piece.connector - 101];
      Picture& picture = section.add<Picture>(std::string("basescene/") + bit.picture, bit.size);
      picture.place(bit.at);
      picture.rotation = bit.rotation;
    }
    section.add<Picture>("basescene/" + std::to_string(piece.kind));
  }

  // If a building's entrance lies directly beside a fixed road, draws the piece that joins them.
  for (const player::Building& building : context.player.homeBase.buildings) {
    const home::Road* road = roads.ofBuilding(building.id);
    // A road without cells of its own means that the entrance already touches another road, so the
    // loop above drew nothing for it.
    if (!road || !road->cells.empty() || !road->finish) continue;
    const home::Road* met = roads.at(*road->finish);
    if (!met || !met->fixed()) continue;
    const auto& joins = art.kind(building.dict_building_id).joins;
    // A join for this very cell goes before the general one: for road 7, the key "7:" with the
    // cell's text is tried first, then "7".
    auto found = joins.find(std::to_string(met->id) + ':' + text(*road->finish));
    if (found == joins.end()) found = joins.find(std::to_string(met->id));
    if (found == joins.end()) continue;
    for (const Join& join : found->second) {
      Picture& picture = layer.add<Picture>(join.picture);
      picture.place(Vec{building.position.x, building.position.y} + join.at);
      picture.scale(join.scale);
    }
  }
}

}
