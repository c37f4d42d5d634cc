#include "online_maps.h"

#include <stdexcept>
#include <string>

#include "battle/line_up.h"
#include "battle/missions.h"
#include "battle/unit_type.h"
#include "core/constants.h"
#include "core/tuning.h"
#include "store/dictionary.h"

using namespace battle;

OnlineMaps::OnlineMaps(const store::Dictionary& dictionary) : catalogue(catalogueOf(dictionary)) {
  for (std::size_t map = 0; map < maps.size(); ++map) {
    const std::string name(server::ONLINE_MAPS[map]);
    auto file = readLevelFile("server/static/orbek/maps/" + name + ".level");
    maps[map] = buildLevelMap(std::make_shared<LevelFile>(std::move(file.value)), catalogue).value;
    if (!maps[map]) throw std::runtime_error("no map " + name);
  }
}

BattleSetup OnlineMaps::setup(std::size_t map) const {
  static const core::Tuning tuning;
  BattleSetup setup;
  setup.catalogue = catalogue;
  setup.level = maps[map];
  setup.rules = onlineRules();
  setup.online.isOnWater = map >= LAND_MAPS;
  for (std::size_t level = 0; level < setup.online.zoneUnits.size(); ++level)
    setup.online.zoneUnits[level] = tuning.rare_tanks[5 - level];
  return setup;
}

BattleSetup OnlineMaps::setup(const Match& match, bool isHost) const {
  BattleSetup setup = this->setup(match.map);
  setup.seed = match.seed * 2 + isHost;  // each device has its own random numbers
  setup.controllers = {Controller::script, match.controller, Controller::peer};
  setup.online.isHost = isHost;
  for (const bool isHosts : {true, false}) {
    const core::Cell camp = *setup.level->start[std::size_t(isHosts ? Side::own : Side::enemy)];
    int group = 0;
    for (const int kind : match.armies[!isHosts])
      for (int man = (++group, 0); man < core::GROUP_SIZE; ++man) {
        const bool isOurs = isHosts == isHost;
        const core::Cell place = core::Cell{1 + 2 * man, 2 + group} - FIELD_START;
        // In a hunt, both armies are on side `own`. Only the partner's planes are on side `enemy`, because a
        // battle offers the player all planes of side `own`.
        const bool isBesideUs = match.tankHp > 0 && catalogue->unit(kind)->family != core::Family::aircraft;
        setup.army.push_back({.kind = kind,
                              .group = group,
                              .cell = camp + (isHosts ? place : core::Cell{} - place),
                              .side = isOurs || isBesideUs ? Side::own : Side::enemy,
                              .number = int(setup.army.size()) + 1,
                              .controller = isOurs ? match.controller : Controller::peer});
      }
  }
  lineUp(setup);
  setup.generals[std::size_t(Side::own)] = match.generals[!isHost];
  setup.generals[std::size_t(match.tankHp > 0 ? Side::none : Side::enemy)] = match.generals[isHost];
  return setup;
}
