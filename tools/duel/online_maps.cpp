/*
 * Loads all maps of online battles once and builds from them the setup that one device needs for a
 * battle. A Match describes the battle for both devices; setup() turns it into the view of the
 * host or the guest, so both calls must get the same Match.
 */
#include "online_maps.h"

#include <stdexcept>
#include <string>

#include "battle/line_up.h"
#include "battle/missions.h"
#include "core/constants.h"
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
  BattleSetup setup;
  setup.catalogue = catalogue;
  setup.level = maps[map];
  setup.rules = onlineRules();
  // The land maps come first in the list.
  setup.online.isOnWater = map >= LAND_MAPS;
  return setup;
}

BattleSetup OnlineMaps::setup(const Match& match, bool isHost) const {
  BattleSetup setup = this->setup(match.map);
  // Seed 5 becomes 11 for the host and 10 for the guest.
  setup.seed = match.seed * 2 + isHost;  // each device has its own random numbers
  setup.controllers[std::size_t(Side::own)] = match.controller;
  // Index 0 belongs to the host, so `!isHost` selects the device's own entry.
  setup.generals[std::size_t(Side::own)] = match.generals[!isHost];
  OnlineArmies armies{
      .othersGeneral = match.generals[isHost], .hunt = match.hunt, .isHost = isHost, .hasPeer = true};
  for (const bool isHosts : {true, false}) {
    int group = 0;
    // Each kind fills one group, numbered from 1.
    for (const int kind : match.armies[!isHosts])
      for (int man = (++group, 0); man < core::GROUP_SIZE; ++man) {
        const core::Cell place{1 + 2 * man, 2 + group};  // the guest's army stands the other way round
        (isHosts == isHost ? armies.own : armies.others)
            .push_back(
                {.kind = kind, .group = group, .cell = isHosts ? place : FIELD_START + FIELD_START - place});
      }
  }
  placeArmies(setup, armies, {});
  return setup;
}
