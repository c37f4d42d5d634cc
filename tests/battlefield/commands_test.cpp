#include <gtest/gtest.h>

#include "battle/map.h"
#include "battle/world.h"
#include "battlefield/actions.h"
#include "battlefield/refusal.h"
#include "battlefield/tap_answer.h"
#include "tests/battle/field.h"

using namespace battlefield;
using battle::Side, battle::Unit, battle::UnitId;
namespace order = battle::order;
using Mark = TapAnswer::Mark;

namespace {

struct Chosen {
  int kind;
  // d deployed, b barrage, l lying, h in a house, r in a trench, t tows, o in tow, g dug in
  char state = ' ';
};

std::string buttonsFor(const std::vector<Chosen>& chosen) {
  static const auto catalogue = field::catalogue();
  std::vector<Unit> units(chosen.size());
  std::vector<const Unit*> pointers;
  for (std::size_t i = 0; i < chosen.size(); ++i) {
    Unit& unit = units[i];
    unit.type = catalogue->unit(chosen[i].kind);
    unit.deployed = chosen[i].state == 'd' || chosen[i].state == 'b';
    unit.barrage.on = chosen[i].state == 'b';
    unit.lying = chosen[i].state == 'l';
    unit.dug = chosen[i].state == 'g';
    unit.inTrench = chosen[i].state == 'r';
    if (chosen[i].state == 'h') unit.building = {0, 1};
    if (chosen[i].state == 't') unit.pulls = {0, 1};
    if (chosen[i].state == 'o') unit.pulledBy = {0, 1};
    pointers.push_back(&unit);
  }
  static const char* NAMES[] = {"mine",   "desant", "hook", "unhook", "transport", "shot", "longshot",
                                "cancel", "leave",  "lie",  "stand",  "bury",      "move"};
  std::string text;
  for (const ActionButton& button : chooseActions(pointers)) {
    if (!text.empty()) text += ' ';
    text += button.action ? NAMES[int(*button.action)] : "spread";
    if (button.isIdle) text += '-';
    if (button.tier == 2) text += '^';
  }
  return text;
}

TEST(ActionButtons, BelongToTheFirstUnitKindThatHasSome) {
  const struct {
    std::vector<Chosen> units;
    const char* buttons;
  } CASES[] = {
      {{}, ""},
      {{{field::MINER}, {field::RECRUIT}}, "mine"},
      {{{field::TRACTOR}}, "hook"},
      {{{field::TRACTOR, 't'}}, "unhook"},
      {{{field::HOWITZER, 'o'}}, "unhook"},
      {{{field::FIELD_GUN}, {field::TANK}}, "shot"},
      {{{field::FIELD_GUN, 'd'}}, "transport"},
      {{{field::FIELD_GUN, 'd'}, {field::FIELD_GUN}}, "shot"},  // half of the guns are deployed
      {{{field::HOWITZER, 'd'}}, "transport longshot^"},
      {{{field::HOWITZER, 'b'}}, "transport cancel^"},
      {{{field::LAUNCHER}}, "longshot"},
      {{{field::LAUNCHER, 'b'}}, "cancel"},
      {{{field::RECRUIT}}, "lie"},
      {{{field::RECRUIT, 'l'}}, "stand"},
      {{{field::RECRUIT}, {field::RECRUIT, 'l'}}, "stand spread^"},
      {{{field::RECRUIT, 'h'}, {field::RECRUIT}}, "leave spread^"},
      {{{field::TANK}}, "bury^"},
      {{{field::TANK, 'g'}}, "move^"},
      {{{field::RECRUIT, 'r'}, {field::RECRUIT, 'r'}}, "lie- spread^"},
      {{{field::RECRUIT, 'r'}, {field::RECRUIT, 'r'}, {field::RECRUIT, 'l'}}, "stand spread^"},
      {{{field::TANK}, {field::SLOW_TANK}}, "spread bury^"},
      {{{field::TANK, 'g'}, {field::TANK}}, "spread move^"},
      {{{field::TANK, 'g'}, {field::TANK, 'g'}}, "move^"},
      {{{field::TANK}, {field::RECRUIT}}, "lie"},
  };
  for (const auto& test : CASES) EXPECT_EQ(buttonsFor(test.units), test.buttons);
}

struct Taps : testing::Test {
  explicit Taps(bool fog = false) : fog(fog) {}
  const bool fog;
  battle::Battle battle{[this] {
    auto setup = field::setup(
        {"............", "............", "....H.......", "......==....", "............", "#....l......",
         "............", "............", "............", "............", "..........ww", "..........w."},
        {{field::RECRUIT, 1, {2, 2}}, {field::TANK, 1, {8, 8}}, {field::TANK, 2, {10, 10}}});
    setup.rules.fog = fog;
    return setup;
  }()};
  const UnitId soldier = field::unitOf(battle, field::RECRUIT)->id,
               tank = field::unitOf(battle, field::TANK)->id,
               enemy = field::unitOf(battle, field::TANK, Side::enemy)->id;
  const battle::BuildingId house = battle.map().buildings().front().id;
  const battle::TrenchId trench = battle.map().trenches().front().id;

  void SetUp() override {
    for (Unit& unit : battle::BattleInternals::of(battle).units)
      unit.controller = unit.side == Side::enemy ? battle::Controller::script : battle::Controller::local;
  }
  template <class Order>
  bool orders(const TapAnswer& answer) {
    return answer.order && std::holds_alternative<Order>(*answer.order);
  }
};

TEST_F(Taps, GiveOrdersThatTheSelectedUnitsCanFollow) {
  const auto tap = [&](std::vector<UnitId> selected, PickedTarget target, TapMode mode = {}) {
    return answerTap(battle, selected, mode, target);
  };
  const core::Cell open{6, 8};

  EXPECT_FALSE(tap({}, {.cell = open}).order);
  EXPECT_TRUE(orders<order::Move>(tap({soldier}, {.cell = open})));
  EXPECT_EQ(tap({soldier}, {.cell = open}).mark, Mark::move);
  EXPECT_EQ(tap({soldier}, {.cell = {1, 6}}).mark, Mark::deny);

  EXPECT_EQ(tap({}, {.unit = tank}).select, std::vector{tank});
  EXPECT_FALSE(tap({soldier}, {.unit = tank}).wholeGroup);
  EXPECT_TRUE(tap({tank}, {.unit = tank}).wholeGroup);
  EXPECT_TRUE(orders<order::AttackUnit>(tap({soldier, tank}, {.unit = enemy})));
  EXPECT_EQ(tap({}, {.unit = enemy}).mark, Mark::none);

  for (const std::vector<UnitId>& squad : {std::vector{soldier, tank}, {tank, soldier}}) {
    EXPECT_TRUE(orders<order::EnterBuilding>(tap(squad, {.building = house})));
    EXPECT_TRUE(orders<order::EnterTrench>(tap(squad, {.trench = trench, .cell = {6, 3}})));
  }
  EXPECT_EQ(tap({tank}, {.building = house}).mark, Mark::deny);
  EXPECT_EQ(tap({tank}, {.trench = trench}).mark, Mark::deny);

  // While the player aims a barrage or an air strike, a tap on a unit attacks the cell there, and a tap on a house
  // attacks the house, even if the cell lies behind it. But a tap on an own unit selects that unit.
  const TapAnswer shelling = tap({tank}, {.unit = enemy, .cell = {10, 10}}, {TapMode::barrage});
  ASSERT_TRUE(orders<order::AttackCell>(shelling));
  EXPECT_EQ(std::get<order::AttackCell>(*shelling.order).enemy, enemy) << "the shells must follow it";
  EXPECT_EQ(std::get<order::AttackCell>(*shelling.order).target, battle.units().alive(enemy)->cell);
  const PickedTarget roof{.building = house, .cell = {1, 1}};
  EXPECT_EQ(battle.map().buildingAt(
                std::get<order::AttackCell>(*tap({tank}, roof, {TapMode::barrage}).order).target),
            house);
  EXPECT_EQ(battle.map().buildingAt(
                std::get<order::AirSupport>(*tap({}, roof, {TapMode::airStrike, 4}).order).target),
            house);
  EXPECT_EQ(tap({tank}, {.unit = soldier}, {TapMode::barrage}).select, std::vector{soldier});
  const auto strike = tap({}, {.cell = open}, {TapMode::airStrike, 4});
  EXPECT_TRUE(orders<order::AirSupport>(strike));
  EXPECT_FALSE(strike.keepMode);
  for (const TapMode& mode : {TapMode{TapMode::airStrike, 4}, TapMode{TapMode::barrage}})
    EXPECT_FALSE(tap({tank}, {.cell = {99, 1}}, mode).order) << "the cell lies beside the map";
}

// Such a tap is for the ground behind the house, if the cell under the finger lies there.
TEST_F(Taps, DontAimAtAHouseWithOwnSoldiersNorDropParatroopersOnAHouse) {
  auto& world = battle::BattleInternals::of(battle);
  const PickedTarget roof{.building = house, .cell = {1, 1}};
  world.air.offer({.group = 5, .kind = field::TRANSPORT, .count = 1});
  const TapAnswer drop = answerTap(battle, {}, {TapMode::airStrike, 5}, roof);
  EXPECT_EQ(std::get<order::AirSupport>(*drop.order).target, roof.cell);
  world.map.building(house).garrison = {soldier};
  const TapAnswer barrage = answerTap(battle, {tank}, {TapMode::barrage}, roof);
  EXPECT_EQ(std::get<order::AttackCell>(*barrage.order).target, roof.cell);
}

TEST_F(Taps, SendSoldiersAboardALandingCraftWithRoom) {
  auto& world = battle::BattleInternals::of(battle);
  Unit& ship = world.units.spawn({.kind = field::SHIP, .cell = {6, 6}});
  const auto boards = [&](std::vector<UnitId> selected) {
    return orders<order::Board>(answerTap(battle, selected, {}, {.unit = ship.id}));
  };
  EXPECT_FALSE(boards({soldier}));
  ship.docked = true;
  EXPECT_TRUE(boards({soldier}));
  EXPECT_FALSE(boards({ship.id, soldier})) << "soldiers must not board if their ship was selected first";
  EXPECT_TRUE(boards({soldier, ship.id})) << "soldiers must board if one of them was selected first";
  EXPECT_TRUE(orders<order::EnterBuilding>(answerTap(battle, {ship.id, soldier}, {}, {.building = house})));
  EXPECT_FALSE(boards({tank}));
  for (const int aboard : {3, 4}) {  // two more are sent there
    ship.aboard.assign(std::size_t(aboard), soldier);
    const TapAnswer answer = answerTap(battle, {soldier, tank}, {}, {.unit = ship.id});
    battle.give({.what = *answer.order});
    EXPECT_EQ(whyRefused(battle, {{.unit = ship.id}, answer, {soldier, tank}}).has_value(), aboard == 4);
  }
  ship.aboard.clear();
  world.units.find(soldier)->cell = {12, 12};  // surrounded by water
  EXPECT_FALSE(boards({soldier}));
  const TapAnswer far = answerTap(battle, {soldier}, {}, {.unit = ship.id});
  EXPECT_TRUE(far.isCraftFar && far.showDocks) << "the ship can be sent to soldiers who can't reach it";
  world.units.find(soldier)->cell = {2, 2};
  ship.aboard.assign(5, soldier);
  EXPECT_FALSE(boards({soldier}));
  EXPECT_TRUE(answerTap(battle, {soldier}, {}, {.unit = ship.id}).isCraftFull);
}

TEST_F(Taps, OnHousesDependOnTheGarrison) {
  auto& world = battle::BattleInternals::of(battle);
  auto& held = world.map.building(house);
  held.garrison = {soldier};
  EXPECT_EQ(answerTap(battle, {}, {}, {.building = house}).select, std::vector{soldier});
  const auto withTank = answerTap(battle, {tank}, {}, {.building = house});
  EXPECT_EQ(withTank.select, std::vector{soldier});
  EXPECT_TRUE(withTank.stopSelected);
  const UnitId ally =
      world.units.spawn({.kind = field::RECRUIT, .cell = {2, 2}, .controller = battle::Controller::script})
          .id;
  held.garrison = {ally};
  EXPECT_FALSE(answerTap(battle, {}, {}, {.building = house}).select);
  held.garrison = {ally, soldier};
  EXPECT_EQ(answerTap(battle, {}, {}, {.building = house}).select, std::vector{soldier});
  held.garrison = {enemy};
  EXPECT_TRUE(orders<order::AttackBuilding>(answerTap(battle, {soldier}, {}, {.building = house})));
  EXPECT_FALSE(answerTap(battle, {}, {}, {.building = house}).select);
  held.garrison.clear();
  held.isDestroyed = true;
  EXPECT_EQ(answerTap(battle, {soldier}, {}, {.building = house}).mark, Mark::deny);
}

TEST_F(Taps, ExplainWhyRiflemenAttackABunkerInVain) {
  battle::Building& bunker = battle::BattleInternals::of(battle).map.building(house);
  battle::BuildingType type = *bunker.type;
  bunker.type = &type;
  bunker.garrison = {enemy};
  for (const float armor : {20.f, 100.f})
    for (const std::vector<UnitId>& squad : {std::vector{soldier}, {soldier, tank}}) {
      type.armor = armor;
      const PickedTarget target{.building = house};
      const auto refusal = whyRefused(battle, {target, answerTap(battle, squad, {}, target), squad});
      EXPECT_EQ(refusal.has_value(), armor == 100 && squad.size() == 1);
    }
}

struct TapsInTheDark : Taps {
  TapsInTheDark() : Taps(true) {}
};

TEST_F(TapsInTheDark, SendAllUnitsAndRevealNoEnemies) {
  auto& world = battle::BattleInternals::of(battle);
  battle::UnitType machineGunner = *battle.units().find(soldier)->type;
  machineGunner.hasHeavyWeapon = true;  // so he can't enter houses
  Unit& heavy = world.units.spawn({.kind = field::RECRUIT, .cell = {2, 3}});
  heavy.type = &machineGunner;
  const UnitId gunner = heavy.id, launcher = world.units.spawn({.kind = field::LAUNCHER, .cell = {2, 5}}).id,
               gun = world.units.spawn({.kind = field::FIELD_GUN, .cell = {2, 6}}).id;
  EXPECT_TRUE(orders<order::EnterBuilding>(answerTap(battle, {gunner, soldier}, {}, {.building = house})));
  for (const bool isHeld : {false, true}) {
    if (isHeld) world.map.building(house).garrison = {enemy};
    for (const battle::TrenchCell& place : battle.map().trenches().front().cells)
      world.map.trenchCell(place.cell)->holder = isHeld ? enemy : UnitId{};
    for (const PickedTarget& target :
         {PickedTarget{.building = house, .cell = {4, 2}}, {.trench = trench, .cell = {6, 3}}})
      for (const UnitId unit : {soldier, gunner, tank})
        EXPECT_EQ(answerTap(battle, {unit}, {}, target).mark, Mark::move) << isHeld;
    for (const std::vector<UnitId>& squad : {std::vector{launcher}, {gun, launcher}})
      EXPECT_TRUE(orders<order::AttackCell>(answerTap(battle, squad, {}, {.building = house}))) << isHeld;
  }
  battle::UnitType rockets = *world.units.find(launcher)->type;
  rockets.gun.range = 1;
  world.units.find(launcher)->type = &rockets;
  EXPECT_EQ(answerTap(battle, {launcher}, {}, {.building = house}).mark, Mark::move) << "it is out of range";
  EXPECT_TRUE(orders<order::Move>(answerTap(battle, {soldier}, {}, {.trench = trench, .cell = {6, 3}})));
  // Soldiers in a house stay inside and fire back.
  world.units.find(soldier)->building = house;
  for (const bool isKnown : {false, true}) {
    const PickedTarget target{.building = house, .cell = {4, 2}, .isGarrisonKnown = isKnown};
    EXPECT_EQ(orders<order::AttackBuilding>(answerTap(battle, {soldier}, {}, target)), isKnown);
  }
}

TEST_F(TapsInTheDark, ExplainWhyDugInTanksRefuse) {
  Unit& dugIn = *battle::BattleInternals::of(battle).units.find(tank);
  dugIn.dug = true;
  const auto reason = [&](const PickedTarget& target) {
    const auto refusal = whyRefused(battle, {target, answerTap(battle, {tank}, {}, target), {tank}, true});
    return std::string(refusal ? refusal->text : "");
  };
  EXPECT_EQ(reason({.unit = enemy}), "target_out_of_sight");
  dugIn.at.x += 9999;
  EXPECT_EQ(reason({.unit = enemy}), "target_out_of_reach");
  EXPECT_EQ(reason({.cell = {1, 6}}), "tanks_are_dug_in");
  dugIn.diggingMs = 1;
  EXPECT_EQ(reason({.cell = {1, 6}}), "") << "the player has pressed the button already";
}

}
