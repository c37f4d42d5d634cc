#include "campaign/placement_map.h"

#include <gtest/gtest.h>

#include "tests/battle/field.h"
#include "tests/kit/game.h"

// More soldiers are placed by taps on one spot than it has room for. The eraser removes the one that it
// touches, and no other unit moves, not even one that was moved aside before.
TEST(PlacementMap, FindsTheUnitOnATappedCell) {
  kit::Game game;
  auto rows = field::openField(30, 30);
  for (std::size_t y = 14; y < 17; ++y) rows[y].replace(14, 3, "sss");
  auto setup = field::setup(rows);
  auto& placementMap = game.stage.add<campaign::PlacementMap>(
      game.context, std::make_unique<battle::Battle>(std::move(setup)));
  std::vector<battle::PlacedUnit> army;
  army.push_back({.kind = field::BOMBER, .cell = {3, 3}});
  for (int i = 0; i < 5; ++i) {
    army.push_back({.kind = 9, .cell = {15, 15}});
    placementMap.show(army);
  }
  for (std::size_t i = 1; i < army.size(); ++i) EXPECT_EQ(placementMap.unitAt(army[i].cell), i);

  for (int i = 0; i < 6; ++i) {
    army.push_back({.kind = 9, .cell = {15, 15}});
    placementMap.show(army);
  }
  army.erase(army.begin() + 2);
  const auto cells = [&] {
    std::vector<core::Cell> all;
    for (const battle::PlacedUnit& unit : army) all.push_back(unit.cell);
    return all;
  };
  const auto before = cells();
  placementMap.show(army);
  EXPECT_EQ(cells(), before);
  EXPECT_FALSE(placementMap.unitAt({3, 3})) << "planes don't stand on the map";
}

TEST(PlacementMap, TakesAPinchForNoTap) {
  using engine::Touch;
  kit::Game game;
  auto rows = field::openField(30, 30);
  for (std::size_t y = 5; y < 25; ++y) rows[y].replace(5, 20, std::string(20, 's'));
  auto& placementMap = game.stage.add<campaign::PlacementMap>(
      game.context, std::make_unique<battle::Battle>(field::setup(rows)));
  int taps = 0;
  placementMap.tapped = [&](core::Cell) { ++taps; };
  // How far each finger moves. Often, the thumb stays where it is.
  for (const auto& far : {std::array{0.f, 0.f}, {90.f, 90.f}, {90.f, 0.f}, {0.f, 90.f}}) {
    for (const Touch::Phase phase : {Touch::began, Touch::moved, Touch::ended})
      for (const int finger : {0, 1}) {
        const float way =
            (phase == Touch::began ? 60 : 60 + far[std::size_t(finger)]) * (finger ? 1.f : -1.f);
        game.touch(phase, game.stage.centre() + engine::Vec{way, 0}, finger);
      }
    EXPECT_EQ(taps, 2) << far[0] << ", " << far[1];
  }
}
