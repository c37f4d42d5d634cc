/*
 * Checks the way from a level's text to the ground of a battle. field::levelText writes rows of
 * characters as a level text, readLevel parses it into a LevelFile, buildLevelMap turns that and a
 * catalogue into a map, and BattleMap adds the state that changes in battle, such as damage to
 * houses. Reading and building both return a value or a problem, and the tests check the exact
 * words of the problem.
 */
#include <gtest/gtest.h>

#include "battle/level_map.h"
#include "battle/map.h"
#include "tests/battle/field.h"

using namespace battle;
using core::Cell;

TEST(LevelFile, RefusesInvalidTextsWithLineAndReason) {
  std::string good = field::levelText({"..", ".."});
  // `from` must occur in the text: if find fails, replace throws std::out_of_range and the test
  // fails.
  auto with = [&](std::string from, std::string to) {
    return good.replace(good.find(from), from.size(), to);
  };
  struct Case {
    std::string text, problem;
  };
  // The parser has to stop at a depth limit; following 100,000 tables by recursion could exhaust
  // the stack.
  std::string deep = "return " + std::string(100000, '{');
  for (const auto& [text, problem] : std::vector<Case>{
           {"", "bad:1: expected a table"},
           {"return { layers = os.exit() }", "bad:1: expected a number, a text, true, false or a table"},
           {"return {\n} os.exit()", "bad:2: nothing may follow the table"},
           {"return { layers = { } ", "bad:1: expected a comma or the end of the table"},
           {"return { a = 1e999 }", "bad:1: not a number"},
           {"return { a = \"never ends", "bad:1: a text has no end"},
           {deep, "bad:1: tables lie too deep in each other"},
           {"return { }", "bad:1: layers or tilesets are missing"},
           {field::levelText({"..", "."}), "bad:2: layer \"NoWay\" has 3 of 4 cells"},
           {with("width = 2", "width = 99999"), "bad:2: width is out of range"},
           {with("fence.png", "../../secret.png"), "bad:1: image is no picture of the game"}}) {
    good = field::levelText({"..", ".."});
    EXPECT_EQ(readLevel(text, "bad").problem, problem);
  }
}

TEST(LevelFile, ReadsDamagedTextsWithoutACrash) {
  std::string whole = field::levelText({"H.", ".f"}, {{field::TANK, 2, {1, 1}}});
  // The bound leaves out the text that lacks only its last character, because that one may still
  // be complete.
  for (std::size_t end = 0; end + 1 < whole.size(); end += 97)
    EXPECT_FALSE(readLevel(whole.substr(0, end), "cut"));
  for (std::size_t at = 0; at < whole.size(); at += 41) {  // any result is fine, as long as it doesn't crash
    auto broken = whole;
    // The string has 8 characters, and 41 % 8 is 1, so each damaged place gets the next character:
    // 0 gets {, 41 gets }, 82 gets =.
    broken[at] = "{}=9-\"\\."[at % 8];
    if (auto read = readLevel(broken, "broken"))
      buildLevelMap(std::make_shared<LevelFile>(std::move(read.value)), field::catalogue());
  }
}

TEST(LevelMap, UsesTheFirstLayerForMissingOnes) {
  auto text = field::levelText({"#s", ".."});
  text.replace(text.find("spawn_zone"), 10, "other_zone");
  auto file = std::make_shared<LevelFile>(readLevel(text, "few").value);
  auto map = buildLevelMap(file, field::catalogue());
  ASSERT_TRUE(map);
  // The s stands in cell {2, 1}, but its layer is renamed. The first layer, which marks the # in
  // {1, 1}, is used instead.
  EXPECT_EQ(map.value->spawn, std::vector({core::Cell{1, 1}}));

  // Brings the last layer to the front. It holds objects instead of cells, so it can't replace a
  // missing layer, and building must fail.
  std::rotate(file->layers.begin(), file->layers.end() - 1, file->layers.end());
  ASSERT_TRUE(file->layers.front().isObjects);
  EXPECT_EQ(buildLevelMap(file, field::catalogue()).problem, "few: layer \"spawn_zone\" is missing");
}

TEST(LevelFile, RemovesFlipBitsFromTileNumbers) {
  struct Case {
    const char* gid;
    bool x, y;
  };
  // The numbers are 3002 plus flip bits: 2^30 flips y, 2^31 flips x, and the third has both. The
  // picture must be the same in all cases.
  for (const auto& [gid, x, y] : std::vector<Case>{{"1073744826", false, true},
                                                   {"2147486650", true, false},
                                                   {"3221228474", true, true},
                                                   {"3002", false, false}}) {
    auto text = field::levelText({"f"});
    text.replace(text.find("gid = 3002"), 10, std::string("gid = ") + gid);
    auto map =
        buildLevelMap(std::make_shared<LevelFile>(readLevel(text, "flips").value), field::catalogue()).value;
    ASSERT_EQ(map->objects.size(), 1u) << gid;
    EXPECT_EQ(map->objects[0].tile->image, "assets/images/fence.png");
    EXPECT_EQ(map->objects[0].flippedX, x);
    EXPECT_EQ(map->objects[0].flippedY, y);
  }
}

TEST(LevelMap, FindsTrenchesZonesAndHouses) {
  auto map = field::level({"=..12..",  //
                           ".=...2.",  //
                           "...=...",  //
                           ".......",  //
                           "....H.."});
  ASSERT_EQ(map->trenches.size(), 2u);  // cells that touch at a corner are connected
  EXPECT_EQ(map->trenches[0], (std::vector<Cell>{{1, 1}, {2, 2}}));
  EXPECT_EQ(map->cellsOf(2), (std::vector<Cell>{{5, 1}, {6, 2}}));
  EXPECT_TRUE(map->cellsOf(77).empty());
  ASSERT_EQ(map->buildings.size(), 1u);
  EXPECT_EQ(map->buildings[0].base, (std::vector<Cell>{{4, 4}, {4, 3}, {3, 4}, {3, 3}}));

  BattleMap ground(map);
  // The entrances are the 8 cells along the sides of the 2 x 2 base; corners such as {5, 5} are
  // left out.
  EXPECT_EQ(ground.entrances(ground.buildings()[0]),
            (std::vector<Cell>{{5, 4}, {5, 3}, {4, 5}, {4, 2}, {3, 5}, {3, 2}, {2, 4}, {2, 3}}));
}

TEST(BattleMap, DestroysAHouseInStages) {
  BattleMap ground(field::level({"....", "....", "....", "...H"}));
  auto& house = ground.building(ground.buildingAt({3, 3}));
  struct Case {
    float damage;
    bool changed;
    int stage;
  };
  // The stage rises when the total damage passes 100, 200 and 300, not when it reaches them: 100
  // keeps stage 1, 101 gives stage 2. Past the last stage, even 500 more changes nothing.
  for (auto [damage, changed, stage] : std::vector<Case>{{100, false, 1},
                                                         {1, true, 2},
                                                         {99, false, 2},
                                                         {1, true, 3},
                                                         {99, false, 3},
                                                         {1, true, 4},
                                                         {500, false, 4}}) {
    EXPECT_EQ(ground.damage(house, damage), changed);
    EXPECT_EQ(house.stage, stage);
  }
  EXPECT_TRUE(house.isDestroyed);
}

TEST(BattleMap, FindsTheNearestFreeCell) {
  BattleMap ground(
      field::level({".......", ".......", "..###..", "..###..", "..###..", ".......", "......."}));
  std::vector<Cell> taken{{2, 2}};
  EXPECT_EQ(ground.freeCell({1, 1}), (Cell{1, 1}));
  // All cells next to {4, 4} are closed, so the search goes on to the ring 2 cells away and starts
  // at its upper left corner. With {2, 2} taken, the next cell down follows.
  EXPECT_EQ(ground.freeCell({4, 4}), (Cell{2, 2}));
  EXPECT_EQ(ground.freeCell({4, 4}, 0, taken), (Cell{2, 3}));
  // The 1 is the smallest distance: {6, 2} itself is free but skipped, and the ring around it
  // begins with {5, 1}.
  EXPECT_EQ(ground.freeCell({6, 2}, 1), (Cell{5, 1}));
  EXPECT_EQ(BattleMap(field::level({"x.", "xx"})).freeCell({1, 1}, 0, {}, VEHICLE), (Cell{2, 1}))
      << "a vehicle must not be sent to a cell that is closed to tanks";
  EXPECT_EQ(BattleMap(field::level(field::openField(15, 15, '#'))).freeCell({8, 8}), std::nullopt);
}
