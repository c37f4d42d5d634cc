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
  for (auto [kind, row] : {std::pair{GRENADIER, 22}, {FLAMETHROWER, 23}}) {
    auto soldier = std::make_shared<UnitType>(unitType(kind, row, 400, 10, 35, charge, rifle));
    all->add(soldier);
  }
  all->add(std::make_shared<UnitType>(unitType(CARRIER, 11, 1000, 100, 60, {})));
  for (int kind : {COMMANDER, MENDER}) {
    all->add(std::make_shared<UnitType>(unitType(kind, 11, 1000, 100, 60, {{}, 0, 400})));
  }
  all->add(std::make_shared<UnitType>(unitType(ENGINE, 71, 5000, 100, 90, {})));
  all->add(std::make_shared<UnitType>(unitType(WAGON, 72, 2000, 100, 0, {})));
  for (int kind : {SCOUT_PLANE, FIGHTER}) {
    all->add(std::make_shared<UnitType>(unitType(kind, 41, 1000, 0, kind == FIGHTER ? 30 : 22, {{}, 500})));
  }
  auto warship = std::make_shared<UnitType>(unitType(WARSHIP, 91, 2000, 100, 40, {{}, 300, 550, 4000}));
  warship->mount = UnitType::Mount::turret;
  all->add(warship);
  return all;
}

struct Field {
  explicit Field(battle::BattleSetup given)
      : battle([&] {
          given.catalogue = moreKinds();
          given.rules.fog = false;
          given.rules.winCondition = battle::BattleRules::WinCondition::none;
          return std::move(given);
        }()) {}
  explicit Field(int size = 40) : Field(setup(openField(size, size))) {}

  battle::Unit& add(int kind, battle::Side side, core::Cell cell, int group = 1) {
    return world.units.spawn({.kind = kind, .side = side, .cell = cell, .group = group});
  }
  template <class What>
  void order(What what) {
    battle.give({battle::Side::own, battle::Origin::local, what});
  }
  void run(double seconds) { field::run(battle, seconds); }
  template <class Event>
  int heard(double seconds) {
    int count = 0;
    for (double end = battle.time() + seconds * 1000; battle.time() < end;) {
      battle.step(FRAME);
      for (const auto& event : battle.events()) count += std::holds_alternative<Event>(event);
    }
    return count;
  }

  battle::Battle battle;
  battle::World& world = battle::BattleInternals::of(battle);
};

}
