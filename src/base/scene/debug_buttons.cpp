/*
 * Adds a row of buttons that skip the waits of the game. finishUnit() and fillBarrel() write the
 * result straight into the player's tables, while the train and the research go through the
 * economy's usual speed-up. That speed-up costs a horn, so withHorn() lends one around the call.
 * An action whose building is missing does nothing.
 */
#include "base/scene/debug_buttons.h"

#include "core/constants.h"
#include "home/deals.h"
#include "home/factories.h"
#include "kit/button.h"
#include "player/army.h"
#include "player/home_base.h"

namespace base {

using namespace engine;

namespace {
constexpr int OIL = 50, FIRST_BARREL = 100;
}

DebugButtons::DebugButtons(Parent parent, Site& site) : Group(parent), site(site), player(site.player) {
  const struct {
    const char* name;
    std::function<void()> action;
  } controls[] = {{"TANK", [this] { finishUnit(player.edition.tankFactoryId); }},
                  {"MAN", [this] { finishUnit(core::BARRACKS); }},
                  {"ARTA", [this] { finishUnit(core::ARTILLERY_FACTORY); }},
                  {"BARREL", [this] { fillBarrel(); }},
                  {"TRAIN", [this] { withHorn([this] { return this->site.economy.speedUpTrain(1); }); }},
                  {"RESEAR", [this] { finishResearch(); }}};
  const Stage& stage = app().stage();
  // Centres the row: six buttons with a step of 104 reach from 260 left of the middle to 260 right
  // of it, as 5 * 104 = 520. Another button needs a new start.
  Vec at{stage.width / 2 - 260, stage.height - 170};
  for (const auto& control : controls) {
    add<kit::DebugButton>(site.context, control.name, 46, control.action).place(at);
    at.x += 104;
  }
}

void DebugButtons::finishUnit(int kind) {
  const player::Building* factory = player.homeBase.buildings.find(&player::Building::dict_building_id, kind);
  const std::vector<home::FactoryUnit> units = home::factoryUnits(player, kind);
  // Adds the first unit that the factory offers, already produced. No price is taken and no
  // production has to be running.
  if (factory && !units.empty())
    std::ignore = player.army.units.add(
        {.dict_unit_id = units.front().id, .status = player::Unit::produced, .building_id = factory->id});
}

void DebugButtons::fillBarrel() {
  const player::Building* rig =
      player.homeBase.buildings.find(&player::Building::dict_building_id, core::OIL_RIG);
  if (!rig) return;
  // Without barrels, the rig gets barrel number 1, full at 100 of 100. Otherwise the first barrel
  // gains 50.
  const auto barrels = player.homeBase.barrelsOf(rig->id);
  if (barrels.empty())
    std::ignore = player.homeBase.barrels.add(
        {.building_id = rig->id, .barrel_number = 1, .capacity = FIRST_BARREL, .value = FIRST_BARREL});
  else
    std::ignore = player.homeBase.barrels.update(barrels.front()->id,
                                                 [](player::Barrel& barrel) { barrel.value += OIL; });
}

void DebugButtons::finishResearch() {
  const player::Building* laboratory =
      player.homeBase.buildings.find(&player::Building::dict_building_id, player.edition.labId);
  if (!laboratory) return;
  const player::Research* known =
      player.army.researches.find(&player::Research::dict_research_id, core::LIGHT_TANKS_RESEARCH);
  const player::Research started{.dict_research_id = core::LIGHT_TANKS_RESEARCH,
                                 .building_id = laboratory->id};
  // The economy speeds up a research by the id of its row, so a research that the player hasn't
  // begun is first added as a new row in the laboratory.
  const int id = known ? known->id : player.army.researches.add(started);
  // A finished research is left alone, and no horn is lent for it.
  if (!known || known->status != player::Research::done)
    withHorn([&] { return site.economy.speedUpResearch(id); });
}

// Gives the player the horn that the action costs.
void DebugButtons::withHorn(const std::function<bool()>& action) {
  // The horn must be there before the action runs. If the action fails, it is taken back: 3 horns
  // become 4 and then 3 again.
  player.addSettingValue("horns", 1);
  if (!action()) player.addSettingValue("horns", -1);
}

}
