#include "base/scene/workbench.h"

#include <algorithm>

#include "base/model/orders.h"
#include "core/constants.h"
#include "kit/button.h"

namespace base {

using namespace engine;

namespace {
constexpr int OIL = 50, FIRST_BARREL = 100;
}

Workbench::Workbench(Parent parent, Site& site) : Group(parent), site(site), data(site.data) {
  const struct {
    const char* name;
    std::function<void()> action;
  } controls[] = {{"TANK", [this] { finishUnit(data.edition.tankId); }},
                  {"MAN", [this] { finishUnit(core::BARRACKS); }},
                  {"ARTA", [this] { finishUnit(core::ARTILLERY_FACTORY); }},
                  {"BARREL", [this] { fillBarrel(); }},
                  {"TRAIN", [this] { this->site.economy.speedUpTrain(1); }},
                  {"RESEAR", [this] { finishResearch(); }}};
  const Stage& stage = app().stage();
  Vec at{stage.width / 2 - 260, stage.height - 170};
  for (const auto& control : controls) {
    add<kit::SimpleButton>(site.context, control.name, 46, control.action).place(at);
    at.x += 104;
  }
}

void Workbench::finishUnit(int kind) {
  const data::Building* factory = data.buildings.find(&data::Building::dict_building_id, kind);
  const std::vector<FactoryUnit> units = factoryUnits(data, kind);
  if (factory && !units.empty())
    data.units.add(
        {.dict_unit_id = units.front().id, .status = data::Unit::produced, .building_id = factory->id});
}

void Workbench::fillBarrel() {
  const data::Building* rig = data.buildings.find(&data::Building::dict_building_id, core::OIL_RIG);
  if (!rig) return;
  const auto barrels = data.getBuildingBarrels(rig->id);
  if (barrels.empty())
    data.barrels.add(
        {.building_id = rig->id, .barrel_number = 1, .capacity = FIRST_BARREL, .value = FIRST_BARREL});
  else
    data.barrels.update(barrels.front()->id, [](data::Barrel& barrel) { barrel.value += OIL; });
}

void Workbench::finishResearch() {
  const data::Building* laboratory =
      data.buildings.find(&data::Building::dict_building_id, data.edition.labId);
  if (!laboratory) return;
  const data::Research* known = data.researches.find(&data::Research::dict_research_id, 1);
  const int id =
      known ? known->id
            : data.researches.add(
                  {.dict_research_id = 1, .status = data::Research::running, .building_id = laboratory->id});
  if (!known || known->status != data::Research::done) site.economy.speedUpResearch(id);
}

}
