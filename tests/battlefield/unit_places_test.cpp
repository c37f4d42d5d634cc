#include "battlefield/unit_places.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <utility>

#include "battle/map.h"
#include "battle/missions.h"
#include "battle/world.h"
#include "battlefield/landscape.h"
#include "battlefield/order_marks.h"
#include "battlefield/picking.h"
#include "battlefield/unit_renderer.h"
#include "core/units.h"
#include "player/player.h"
#include "tests/battle/field.h"
#include "tests/kit/game.h"

constexpr int TANK = 19;

static battle::BattleSetup besideWater(const kit::Game& game) {
  auto rows = field::openField(30, 30);
  for (auto& row : rows) row[16] = 'w';
  battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict), field::levelText(rows));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  return setup;
}

// Two tanks are at the same position in the simulation. They are drawn side by side on dry land, and can be
// tapped where they are drawn.
TEST(UnitPlaces, DrawsOverlappingTanksSideBySide) {
  kit::Game game(3);
  battle::BattleSetup setup = besideWater(game);
  for (int i = 0; i < 2; ++i) setup.army.push_back({TANK, 1, {16, 15}});
  battle::Battle battle(std::move(setup));
  battlefield::SpriteImages images(game.stage.add<engine::Group>());
  battlefield::UnitSprites sprites(game.player.dict, images);
  battlefield::UnitPlaces places(battle, sprites);
  battlefield::Selection selection;
  battlefield::UnitRenderer unitRenderer(battle, selection, places, sprites, images);
  const battlefield::Landscape landscape(battle, images, game.stage.add<engine::Group>());
  const battlefield::OrderMarks marks(battle, images);
  const battlefield::Picker picker(battle, selection, places, sprites, landscape, marks);
  auto& layer = game.stage.add<battlefield::SpriteLayer>();
  places.step(0);  // units that arrive during a pause are visible at once
  unitRenderer.drawSorted(layer, {-5000, -5000, 10'000, 10'000});
  EXPECT_GT(layer.size(), 0u);

  const auto tanks = battle.units().of(battle::Side::own);
  ASSERT_EQ(tanks.size(), 2);
  for (int frame = 0; frame < 600; ++frame) {
    places.step(16);
    for (const battle::Unit* tank : tanks)
      ASSERT_TRUE(battle.map().passable(core::cellAt(battlefield::toMapPoint(places.of(*tank)))));
  }
  const engine::Vec one = places.of(*tanks[0]), other = places.of(*tanks[1]);
  EXPECT_GT(std::hypot(one.x - other.x, one.y - other.y), 40);
  for (const battle::Unit* tank : tanks) EXPECT_EQ(picker.unitUnder(places.of(*tank)), tank);

  // After a squad was selected, a tap beside another unit is an order for the ground there. Only a tap right on
  // that unit selects it. A tap beside a unit of the squad still selects this unit.
  selection.units = {tanks[0]->id};
  const engine::Vec beside = other + engine::Vec{other.x > one.x ? 26.f : -26.f, -6};
  EXPECT_EQ(picker.unitUnder(beside), tanks[1]);
  selection.squadAwaitsOrder = true;
  EXPECT_EQ(picker.unitUnder(beside), nullptr);
  EXPECT_EQ(picker.unitUnder(other), tanks[1]);
  selection.units.push_back(tanks[1]->id);
  EXPECT_EQ(picker.unitUnder(beside), tanks[1]);
}

// The frames of this assault gun are more than twice as wide as its picture.
TEST(UnitPlaces, LeavesTheGroundBesideAnAssaultGunFree) {
  constexpr int SU_122 = 53;
  kit::Game game(3);
  battle::BattleSetup setup = besideWater(game);
  setup.army.push_back({SU_122, 1, {10, 15}});
  const battle::Battle battle(std::move(setup));
  battlefield::SpriteImages images(game.stage.add<engine::Group>());
  battlefield::UnitSprites sprites(game.player.dict, images);
  const battlefield::UnitPlaces places(battle, sprites);
  const battle::Unit* gun = battle.units().of(battle::Side::own).front();
  const battlefield::Selection selection{.units = {gun->id}};
  const battlefield::Landscape landscape(battle, images, game.stage.add<engine::Group>());
  const battlefield::OrderMarks marks(battle, images);
  const battlefield::Picker picker(battle, selection, places, sprites, landscape, marks);
  const engine::Vec at = places.of(*gun);
  EXPECT_EQ(picker.unitUnder(at), gun);
  EXPECT_EQ(picker.unitUnder(at + engine::Vec{75, 0}), nullptr);
}

// Eight tanks stand just inside a zone, and eight just outside. They need more room than these cells have.
TEST(UnitPlaces, DrawsTanksOnTheirSideOfAZonesBorder) {
  kit::Game game(3);
  auto rows = field::openField(30, 30);
  for (std::size_t y = 10; y < 20; ++y) rows[y].replace(10, 6, "111111");
  battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict), field::levelText(rows));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  for (int i = 0; i < 8; ++i)
    for (const core::Cell at : {core::Cell{15, 12}, {17, 18}})  // the zone ends after column 16
      setup.army.push_back({TANK, 1, at + core::Cell{i % 2, 0}});
  battle::Battle battle(std::move(setup));
  battlefield::SpriteImages images(game.stage.add<engine::Group>());
  battlefield::UnitSprites sprites(game.player.dict, images);
  battlefield::UnitPlaces places(battle, sprites);
  for (int frame = 0; frame < 600; ++frame) places.step(16);
  for (const battle::Unit& tank : battle.units()) {
    const core::Cell seen = core::cellAt(battlefield::toMapPoint(places.of(tank)));
    EXPECT_EQ(battle.map().zoneOf(seen), battle.map().zoneOf(tank.cell)) << tank.number;
  }
}

// A tank is drawn at an offset from its position in the battle. Sends the tanks to `to`, and returns the
// greatest change of an offset in one frame, in px.
static float fastestSlide(kit::Game& game, battle::BattleSetup setup, core::Cell to) {
  battle::Battle battle(std::move(setup));
  battlefield::SpriteImages images(game.stage.add<engine::Group>());
  battlefield::UnitSprites sprites(game.player.dict, images);
  battlefield::UnitPlaces places(battle, sprites);
  std::vector<battle::UnitId> squad;
  for (const battle::Unit& tank : battle.units()) squad.push_back(tank.id);
  battle.give({.what = battle::order::Move{squad, to}});
  std::map<int, engine::Vec> aside;
  float fastest = 0;
  for (int frame = 0; frame < 60 * 40; ++frame) {
    places.savePositions();
    battle.step();
    places.step(battle::STEP_MS);
    for (const battle::Unit& tank : battle.units()) {
      const engine::Vec now = places.of(tank) - battlefield::toVec(tank.at);
      const engine::Vec was = std::exchange(aside[tank.number], now);
      fastest = std::max(fastest, std::hypot(now.x - was.x, now.y - was.y));
    }
  }
  return fastest;
}

// Tanks that drive beside each other move inwards before the railing begins.
TEST(UnitPlaces, MovesTanksSmoothlyOntoABridge) {
  kit::Game game(3);
  auto rows = field::openField(30, 30);
  for (std::size_t x = 0; x < 30; ++x)
    for (std::size_t y = 13; y < 17; ++y)
      if (x != 14 && x != 15) rows[y][x] = 'w';
  rows[14][15] = rows[16][15] = 'B';
  battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict), field::levelText(rows));
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  for (int i = 0; i < 10; ++i) setup.army.push_back({TANK, 1, {13 + i % 5, 9 + i / 5}});
  EXPECT_LT(fastestSlide(game, std::move(setup), {15, 22}), 2.5f);
}

static battle::BattleSetup besideBridge(const kit::Game& game) {
  auto rows = field::openField(30, 30);
  for (std::size_t y = 13; y < 18; ++y) rows[y] = std::string(14, 'w') + "..." + std::string(13, 'w');
  rows[17][15] = 'B';
  std::string level = field::levelText(rows);
  level.replace(level.rfind("hut1-1"), 6, "bridge-y-1");
  battle::BattleSetup setup = field::setup(battle::catalogueOf(game.player.dict), level);
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  return setup;
}

// The last cells of a bridge lie on the bank, and its railing continues there.
TEST(UnitPlaces, KeepsTanksInsideTheRailingsAtABridgesEnd) {
  kit::Game game(3);
  battle::BattleSetup setup = besideBridge(game);
  const core::Cell corner = setup.level->buildings.front().corner;
  for (int i = 0; i < 3; ++i) setup.army.push_back({TANK, 1, corner});
  battle::Battle battle(std::move(setup));
  battlefield::SpriteImages images(game.stage.add<engine::Group>());
  battlefield::UnitSprites sprites(game.player.dict, images);
  battlefield::UnitPlaces places(battle, sprites);
  for (int frame = 0; frame < 600; ++frame) places.step(16);
  for (const battle::Unit& tank : battle.units()) {
    const float across = battlefield::toMapPoint(places.of(tank)).x - core::centre(corner).x;
    EXPECT_GE(across, -2 * core::TILE);
    EXPECT_LE(across, -core::TILE / 2);
  }
}

// A tank turns on the spot before it drives onto a bridge.
TEST(UnitPlaces, TurnsTanksBeforeABridgeWithoutSliding) {
  kit::Game game(3);
  battle::BattleSetup setup = besideBridge(game);
  const core::Cell corner = setup.level->buildings.front().corner;
  for (int i = 0; i < 6; ++i) setup.army.push_back({TANK, 1, corner + core::Cell{2 + i, -6}});
  EXPECT_LT(fastestSlide(game, std::move(setup), corner + core::Cell{0, 8}), 2.5f);
}

// A tank drives past the end of a bridge. The railing must not push the tank aside.
TEST(UnitPlaces, MovesTanksEvenlyPastABridge) {
  kit::Game game(3);
  battle::BattleSetup setup = besideBridge(game);
  const core::Cell corner = setup.level->buildings.front().corner;
  setup.army = {{TANK, 1, corner + core::Cell{-10, -5}}};
  EXPECT_LT(fastestSlide(game, std::move(setup), corner + core::Cell{8, -5}), 0.1f);
}

// A train is many cells long. A part of it can be lit when a tank at the same place is in the dark.
TEST(UnitPlaces, DrawsATrainUntilAllOfItIsInTheDark) {
  kit::Game game(3);
  battle::BattleSetup setup = besideWater(game);
  for (const int kind : {core::unit::LOCOMOTIVE, TANK})
    setup.army.push_back({.kind = kind, .cell = {15, 5}, .side = battle::Side::enemy});
  battle::Battle battle(std::move(setup));
  battlefield::SpriteImages images(game.stage.add<engine::Group>());
  battlefield::UnitSprites sprites(game.player.dict, images);
  battlefield::UnitPlaces places(battle, sprites);
  const auto enemies = battle.units().of(battle::Side::enemy);
  ASSERT_EQ(enemies.size(), 2);
  int light = 16;  // the first column that isn't dark
  places.isDark = [&](core::Cell cell) { return cell.x < light; };
  EXPECT_TRUE(places.shows(*enemies[0]));
  EXPECT_FALSE(places.shows(*enemies[1]));
  light = 22;
  EXPECT_FALSE(places.shows(*enemies[0]));
}

// After a shot, the battle shows an enemy in the dark for a second. That is too short for a tap. An enemy that fires
// every few seconds must not flicker either.
TEST(UnitPlaces, DrawsWhoFiresFromTheDarkUntilTheNextShot) {
  kit::Game game(3);
  battle::BattleSetup setup = besideWater(game);
  setup.army = {{.kind = TANK, .cell = {15, 5}, .side = battle::Side::enemy}};
  battle::Battle battle(std::move(setup));
  battlefield::SpriteImages images(game.stage.add<engine::Group>());
  battlefield::UnitSprites sprites(game.player.dict, images);
  battlefield::UnitPlaces places(battle, sprites);
  battle::Unit& enemy = *battle::BattleInternals::of(battle).units.of(battle::Side::enemy)[0];
  EXPECT_FALSE(places.shows(enemy));
  enemy.seenMs = 1000;
  double shown = 0;
  for (; places.shows(enemy) && shown < 9000; shown += battle::STEP_MS) {
    battle.step();
    places.step(battle::STEP_MS);
  }
  EXPECT_GT(shown, 5000);
  EXPECT_LT(shown, 6000);
}
