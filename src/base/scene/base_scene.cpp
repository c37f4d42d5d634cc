#include "base/scene/base_scene.h"

#include "base/model/newcomer.h"
#include "core/constants.h"

namespace base {

using namespace engine;

BaseScene::BaseScene(Parent parent, kit::Context& context, const OpenBase& entry)
    : Scene(parent),
      context(context),
      data(context.data),
      entry(entry),
      art(app().ports().folders.resources),
      economy(data, app().bus),
      loader(app().stage().add<kit::LoadingScreen>(context)) {
  loader->show();
  onRemove([this] {
    if (loader) loader->remove();
  });
}

void BaseScene::didShow() {
  if (land || !loader) return;
  loader->run({[this] { buildLand(); }, [this] { buildFence(); }, [this] { buildRoads(); },
               [this] { buildBuildings(); }, [this] { buildHud(); }, [this] { buildServices(); }},
              [this] {
                loader->hide(true);
                arrive();
              });
}

void BaseScene::buildLand() {
  settleNewcomer(data, economy);
  land = &add<Land>(context, art);
}

void BaseScene::buildFence() {
  for (BaseCell cell : fence(int(data.getSetting("base_location_size"))))
    land->grid.mark(cell, 1, 1, Use::fence);
}

void BaseScene::buildRoads() { paving = std::make_unique<Paving>(context, art, *land); }

void BaseScene::buildBuildings() {
  // Whatever never found its place is forgotten: it wasn't paid for either.
  std::vector<int> lost;
  for (const data::Building& building : data.buildings)
    if (!parseCell(building.position.cell)) lost.push_back(building.id);
  if (!lost.empty()) data.buildings.removeAll(lost);

  for (const data::Building& building : data.buildings) show(building);
  land->sortBuildings();
  paving->draw();
}

BuildingView& BaseScene::show(const data::Building& building) {
  BuildingView& view = land->buildings().add<BuildingView>(context, art, building);
  view.place({building.position.x, building.position.y});
  const auto [w, h] = view.cells();
  land->grid.mark(*parseCell(building.position.cell), w, h, Use::building, view.kind);
  if (view.kind == core::RAILWAY_STATION)
    tracks = &view.yard().add<Tracks>(context, art, economy.trackCount());
  return view;
}

void BaseScene::buildHud() {}
void BaseScene::buildServices() {}
void BaseScene::arrive() {}

}
