// All parts of a battle. Each part gets the World, and reaches the other parts through it. The constructor of a
// part must not use the members after `map`, because they may not exist yet. The parts are members, not
// references, so that nobody can change them through a `const World&`.
#pragma once
#include <vector>

#include "battle/air_support.h"
#include "battle/blast.h"
#include "battle/events.h"
#include "battle/map.h"
#include "battle/mines.h"
#include "battle/path_queue.h"
#include "battle/projectiles.h"
#include "battle/random.h"
#include "battle/referee.h"
#include "battle/script.h"
#include "battle/setup.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battle/zones.h"

namespace battle {

struct World {
  explicit World(BattleSetup battleSetup) : setup(std::move(battleSetup)) {}

  const BattleSetup setup;
  const BattleRules& rules = setup.rules;
  Random random{setup.seed};
  std::vector<Event> events;  // for the view, the bots and the other device; filled by tell()
  double now = 0;             // ms since the battle began, without pauses
  bool stopped = false;       // the battle is over, or the host waits until the guest confirms the end
  Connection connection = setup.online.hasPeer ? Connection::connected : Connection::none;
  BattleMap map{setup.level};
  PathQueue pathQueue{*this};
  Vision vision{*this};
  Blasts blasts{*this};
  Referee referee{*this};
  Script script{*this};
  Units units{*this};
  Projectiles projectiles{*this};
  Mines mines{*this};
  AirSupport air{*this};
  Zones zones{*this};

  void tell(Event event) { events.push_back(std::move(event)); }
  const Catalogue& catalogue() const { return *setup.catalogue; }
  const General& general(Side army) const { return setup.generals[int(army)]; }
  // Whose general leads the units with this side and controller: a side, or PARTNER.
  Side armyOf(Side side, Controller controller) const {
    const bool isPartners = setup.online.arePartners() && side == Side::own &&
                            controller != setup.controllers[std::size_t(Side::own)];
    return isPartners ? PARTNER : side;
  }
};

}
