// A battle on an open field without fog and without an end. The test adds units and gives them orders.
#pragma once
#include "battle/world.h"
#include "tests/battle/field.h"

namespace field {

constexpr int GRENADIER = 24, FLAMETHROWER = 128, CARRIER = 7, COMMANDER = 129, MENDER = 131;
constexpr int ENGINE = 88, WAGON = 89, SCOUT_PLANE = 60, FIGHTER = 65, WARSHIP = 117;

inline std::shared_ptr<const battle::Catalogue> moreKinds() {
  using battle::UnitType;
  auto all = std::make_shared<battle::Catalogue>(*catalogue());
  battle::Gun rifle{{}, 50, 400, 900}, charge{{}, 700, 350, 6000};
  const auto add = [&](UnitType type) { all->add(std::make_shared<UnitType>(std::move(type))); };
  add(unitType(GRENADIER, 22, 400, 10, 35, charge, rifle, "gun_only_at_vehicles"));
  add(unitType(FLAMETHROWER, 23, 400, 10, 35, charge, rifle, "flamethrower"));
  add(unitType(CARRIER, 11, 1000, 100, 60, {}, {}, "never_digs_in", {31, 28, 29}));
  UnitType commander = unitType(COMMANDER, 11, 1000, 100, 60, {{}, 0, 400});
  commander.commandFactor = 1.5f;
  add(commander);
  UnitType mender = unitType(MENDER, 11, 1000, 100, 60, {{}, 0, 400});
  mender.healingRate = 1000;
  add(mender);
  add(unitType(ENGINE, 71, 5000, 100, 90, {}));
  add(unitType(WAGON, 72, 2000, 100, 0, {}));
  UnitType scout = unitType(SCOUT_PLANE, 41, 1000, 0, 22, {{}, 500});
  scout.raid = battle::planOf(core::RaidKind::patrol);
  add(scout);
  UnitType fighter = unitType(FIGHTER, 41, 1000, 0, 30, {{}, 500}, {}, "fighter");
  fighter.raid = scout.raid;
  add(fighter);
  UnitType warship = unitType(WARSHIP, 91, 2000, 100, 40, {{}, 300, 550, 4000});
  warship.mount = UnitType::Mount::turret;
  add(warship);
  return all;
}

struct Field {
  explicit Field(battle::BattleSetup setup)
      : battle([&] {
          setup.catalogue = moreKinds();
          setup.rules.fog = false;
          setup.rules.winCondition = battle::BattleRules::WinCondition::none;
          return std::move(setup);
        }()) {}
  explicit Field(int size = 40) : Field(setup(openField(size, size))) {}

  battle::Unit& add(int kind, battle::Side side, core::Cell cell, int group = 1) {
    return world.units.spawn({.kind = kind, .side = side, .cell = cell, .group = group});
  }
  template <class What>
  bool order(What what) {
    return battle.give({battle::Side::own, battle::Controller::local, what});
  }
  void run(double seconds) { field::run(battle, seconds); }
  template <class Event>
  int heard(double seconds) {
    int count = 0;
    for (double end = battle.time() + seconds * 1000; battle.time() < end;) {
      battle.step();
      for (const auto& event : battle.events()) count += std::holds_alternative<Event>(event);
    }
    return count;
  }

  battle::Battle battle;
  battle::World& world = battle::BattleInternals::of(battle);
};

}
