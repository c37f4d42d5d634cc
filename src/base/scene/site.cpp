/*
 * Holds what the parts of the base scene share, and finds building views by walking through the
 * scene, without a list of its own that could go stale. Buildings on the ground are children of
 * the land, and a carried or waiting one is a direct child of the view. So buildings() and find()
 * see only the first sort, and inAir() only the second.
 */
#include "base/scene/site.h"

#include "player/building_kind.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

Site::Site(engine::Group& view, kit::Context& context)
    : view(view),
      context(context),
      player(context.player),
      art(view.app().ports().folders.resources),
      economy(player, view.app().bus) {}

std::vector<BuildingView*> Site::buildings() const {
  std::vector<BuildingView*> found;
  // Before there is land, the result is empty, so find() and firstOf() give nullptr.
  if (!land) return found;
  for (int i = 0; i < land->buildings().count(); ++i)
    if (auto* view = dynamic_cast<BuildingView*>(&land->buildings().child(i))) found.push_back(view);
  return found;
}

BuildingView* Site::find(int building) const {
  for (BuildingView* view : buildings())
    if (view->id == building) return view;
  return nullptr;
}

BuildingView* Site::firstOf(int kind) const {
  // Searches the player's rows, not the views, so the result is also nullptr if the building found
  // is being carried.
  const player::Building* row = player.homeBase.buildings.find(&player::Building::dict_building_id, kind);
  return row ? find(row->id) : nullptr;
}

BuildingView& Site::show(const player::Building& building) {
  BuildingView& view = land->buildings().add<BuildingView>(context, art, building);
  view.place({building.position.x, building.position.y});
  const auto [w, h] = view.cells();
  // The building must already have a cell. A new one that still waits for its place has none, and
  // the result of parseCell() is used unchecked.
  land->grid.mark(*home::parseCell(building.position.cell), w, h, home::Use::building, view.kind);
  if (player::roleOf(view.kind) == player::BuildingRole::station)
    tracks = &view.yard().add<Tracks>(context, art, economy.trackCount());
  return view;
}

BuildingView* Site::inAir() const {
  for (int i = 0; i < view.count(); ++i)
    if (auto* building = dynamic_cast<BuildingView*>(&view.child(i));
        building && player.homeBase.buildings.find(building->id))  // skip removed buildings that still shrink
      return building;
  return nullptr;
}

}
