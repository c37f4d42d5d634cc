#include <gtest/gtest.h>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/random.h"
#include "battle/world.h"
#include "tests/battle/pair.h"

using namespace battle;

namespace {

// Checks the links between units and their houses, ships, tractors and trenches. Returns the first fault, or an
// empty text.
std::string contradiction(World& world) {
  auto has = [](const auto& list, UnitId id) {
    return std::find(list.begin(), list.end(), id) != list.end();
  };
  for (const Unit& unit : std::as_const(world.units)) {
    const Unit *ship = world.units.alive(unit.carriedBy), *tractor = world.units.alive(unit.pulledBy),
               *load = world.units.alive(unit.pulls);
    if (unit.building && !has(world.map.building(unit.building).garrison, unit.id))
      return "sits in a house that doesn't know";
    if (unit.carriedBy && (!ship || !has(ship->aboard, unit.id))) return "is aboard of nothing";
    if ((unit.pulledBy && (!tractor || tractor->pulls != unit.id)) ||
        (unit.pulls && (!load || load->pulledBy != unit.id)))
      return "a gun or a tractor without the other";
    TrenchCell* place = unit.trench ? world.map.trenchCell(unit.trenchCell) : nullptr;
    if (unit.trench && (!place || place->holder != unit.id)) return "no place in its trench";
    if (unit.inTrench && !unit.trench) return "in no trench";
  }
  for (const auto& house : world.map.buildings()) {
    for (UnitId id : house.garrison) {
      const Unit* man = world.units.alive(id);
      if (!man || man->building != house.id) return "a garrison of ghosts";
    }
  }
  return world.units.remains().size() > Units::REMAINS ? "too many wrecks" : "";
}

const std::vector<int> KINDS{field::RECRUIT,
                             field::TANK,
                             field::FIELD_GUN,
                             field::HOWITZER,
                             field::LAUNCHER,
                             field::FLAK,
                             field::TRACTOR,
                             field::SHIP,
                             field::MINER,
                             24,
                             28,
                             30};

std::vector<std::string> roughGround(battle::Random& dice, int size) {
  auto rows = field::openField(size, size);
  for (int mark = size * size / 6; mark > 0; --mark) {
    int x = dice.whole(0, size - 1), y = dice.whole(0, size - 1);
    char kind = "####wxx==fffddllssHH^123"[dice.whole(0, 23)];
    rows[std::size_t(y)][std::size_t(x)] = kind == 'H' && (x < 4 || y < 4) ? '.' : kind;
  }
  return rows;
}

}

TEST(Battle, StaysConsistentUnderRandomOrders) {
  for (int seed = 0; seed < 40; ++seed) {
    battle::Random dice(std::uint64_t(seed) + 1);
    int size = dice.whole(12, 50);
    auto setup = field::setup(roughGround(dice, size));
    setup.seed = std::uint64_t(seed);
    setup.rules.winCondition = BattleRules::WinCondition::none;
    Battle battle(std::move(setup));
    World& world = BattleInternals::of(battle);
    auto cell = [&] { return core::Cell{dice.whole(-2, size + 2), dice.whole(-2, size + 2)}; };

    std::vector<UnitId> ids;
    for (int count = 0; count < 60; ++count) {
      Side side = dice.percent(50) ? Side::own : Side::enemy;
      core::Cell at{dice.whole(1, size), dice.whole(1, size)};
      ids.push_back(world.units.spawn({.kind = dice.pick(KINDS), .side = side, .cell = at}).id);
    }
    for (int frame = 0; frame < 60 * 30; ++frame) {
      battle.step();
      ASSERT_EQ(contradiction(world), "") << "seed " << seed << ", frame " << frame;
      if (!dice.percent(15)) continue;
      std::vector<UnitId> some;
      for (int count = dice.whole(0, 8); count > 0; --count) some.push_back(dice.pick(ids));
      UnitId one = dice.pick(ids), two = dice.pick(ids);
      auto houses = world.map.buildings();
      auto trenches = world.map.trenches();
      BuildingId house =
          houses.empty() ? BuildingId{} : houses[std::size_t(dice.whole(0, int(houses.size()) - 1))].id;
      TrenchId trench =
          trenches.empty() ? TrenchId{} : trenches[std::size_t(dice.whole(0, int(trenches.size()) - 1))].id;
      bool yes = dice.percent(50);
      world.air.offer({1, yes ? field::BOMBER : field::TRANSPORT, 2});
      static_assert(std::variant_size_v<Order::What> == 23, "the new order is missing here");
      const std::vector<Order::What> all{order::Move{some, cell()},
                                         order::Move{some, cell()},
                                         order::AttackUnit{some, one},
                                         order::AttackBuilding{some, house},
                                         order::AttackCell{some, cell()},
                                         order::CeaseFire{some},
                                         order::EnterBuilding{some, house},
                                         order::LeaveBuilding{some},
                                         order::EnterTrench{some, trench},
                                         order::Board{some, one},
                                         order::Dock{some, cell()},
                                         order::Disembark{some},
                                         order::SetLying{some, yes},
                                         order::Dig{some, yes},
                                         order::SetDeployed{some, yes},
                                         order::SpreadOut{some, dice.whole(-1, 4)},
                                         order::Hook{one, two},
                                         order::Unhook{some},
                                         order::LayMine{some},
                                         order::AirSupport{1, cell()},
                                         order::Stop{some}};
      battle.give({yes ? Side::own : Side::enemy, dice.percent(50) ? Controller::local : Controller::script,
                   dice.pick(all)});
    }
  }
}

// The other device may send any report.
TEST(Battle, StaysConsistentUnderRandomReports) {
  for (int seed = 0; seed < 40; ++seed) {
    battle::Random dice(std::uint64_t(seed) + 1);
    const int size = dice.whole(12, 50);
    auto setup = field::onlineSetup(field::level(roughGround(dice, size)));
    setup.seed = std::uint64_t(seed);
    setup.online.isHost = seed % 2;
    if (seed % 3 == 0) setup.online.hunt.emplace();
    for (int number = 1; number <= 40; ++number)
      setup.army.push_back({.kind = dice.pick(KINDS),
                            .cell = {dice.whole(1, size), dice.whole(1, size)},
                            .side = number % 2 ? Side::own : Side::enemy,
                            .number = number});
    Battle battle(std::move(setup));
    const auto number = [&] { return dice.whole(-1, 45); };
    const auto cell = [&] { return core::Cell{dice.whole(-2, size + 2), dice.whole(-2, size + 2)}; };
    const auto at = [&] { return core::centre(cell()); };
    const auto side = [&] { return Side(dice.whole(0, 2)); };
    const auto yes = [&] { return dice.percent(50); };
    const auto seedOf = [&] { return dice.next() >> 12; };
    for (int frame = 0; frame < 60 * 30; ++frame) {
      battle.step();
      ASSERT_EQ(contradiction(BattleInternals::of(battle)), "") << "seed " << seed << ", frame " << frame;
      const std::vector<int> dead{number(), number()};
      const std::vector<Report> all{
          report::Joined{number(), dice.whole(0, 180), side(), cell()},
          report::SetOut{number(),
                         {cell(), cell(), cell()},
                         dice.whole(-1, 20),
                         {std::uint32_t(dice.whole(0, 9)), std::uint32_t(yes())}},
          report::UnitPlace{number(), at(), float(dice.whole(-5, 2000)), dice.whole(-1, 9),
                            dice.whole(-1, 20)},
          report::HitPoints{number(), float(dice.whole(-5, 2000))},
          report::InBuilding{number(), {std::uint32_t(dice.whole(0, 9)), std::uint32_t(yes())}},
          report::InTrench{
              number(), {std::uint32_t(dice.whole(0, 9)), std::uint32_t(yes())}, dice.whole(-1, 9)},
          report::Aboard{number(), number()},
          report::Landed{number()},
          report::Hooked{number(), number(), float(dice.whole(-9, 99))},
          report::Dug{number(), yes()},
          report::Lying{number(), yes()},
          report::Aimed{number(), number()},
          report::Deployed{number(), yes()},
          report::Raised{number(), yes(), dice.whole(-1, 20)},
          report::FiredAtCell{number(), cell(), seedOf(), dice.whole(-1, 20)},
          report::MineLaid{side(), at(), float(dice.whole(0, 2000))},
          report::Raid{dice.whole(0, 180),
                       side(),
                       cell(),
                       dice.whole(-1, 99),
                       {cell(), cell()},
                       1,
                       number(),
                       seedOf()},
          report::Patrol{dice.whole(0, 180), side(), seedOf()},
          frame % 99 ? Report(report::Dug{}) : Report(report::Died{number(), yes()}),
          frame % 999 ? Report(report::Dug{})
                      : Report(report::BuildingLost{{std::uint32_t(dice.whole(0, 9)), 1}}),
          report::Score{{side(), side(), side(), side(), side()}, dice.whole(-1, 99)}};
      battle.applyReport(dice.pick(all));
    }
  }
}
