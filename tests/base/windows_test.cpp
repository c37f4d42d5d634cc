#include <gtest/gtest.h>

#include "base/windows/factory_window.h"
#include "base/windows/laboratory_window.h"
#include "base/windows/limit_windows.h"
#include "base/windows/railway_window.h"
#include "core/constants.h"
#include "kit/windows.h"
#include "player/army.h"
#include "store/dictionary.h"
#include "tests/base/home.h"

using namespace base;

// If the warehouses are full, the player can order another warehouse while the factory's window is open.
TEST(FactoryWindow, ClosesWhenABuildingWaitsForItsPlace) {
  Home game;
  game.enter();
  auto& stage = game.stage.add<engine::Group>();
  stage.add<FactoryWindow>(game.context,
                           game.player.homeBase.buildings.add({.dict_building_id = core::BARRACKS}));
  game.run(500);
  game.app.bus.send(NewBuilding{core::WAREHOUSE});
  game.run(700);
  EXPECT_EQ(stage.count(), 0);
}

TEST(FactoryWindow, TellsHowMuchTheNextLevelSpeedsUpProduction) {
  Home game;
  const int barracks = game.player.homeBase.buildings.add({.dict_building_id = core::BARRACKS, .level = 5});
  game.stage.add<FactoryWindow>(game.context, barracks);
  game.run(1000);
  EXPECT_TRUE(game.shows("Production time: -5% (level 6)"));
}

TEST(FactoryWindow, OffersNewUnitsAfterAnUpgrade) {
  Home game;
  auto& buildings = game.player.homeBase.buildings;
  const int factory = buildings.add({.dict_building_id = core::LENT_GERMAN_FACTORY, .level = 1});
  auto& window = game.stage.add<FactoryWindow>(game.context, factory);
  const auto open = [&] {
    engine::Group& cards = game.find<engine::ScrollView>(window)->content();
    int count = 0;
    for (int i = 0; i < cards.count(); ++i)
      if (auto* card = dynamic_cast<UnitCard*>(&cards.child(i))) count += card->orderButton() != nullptr;
    return count;
  };
  const int before = open();
  buildings.update(factory, [](player::Building& row) { row.level = 2; });
  EXPECT_GT(open(), before);
}

TEST(UnitCard, CountsDownToTheEndOfTheWholeOrder) {
  Home game;
  const int man =
      std::ranges::find(game.player.dict.units, core::Family::infantry, &store::dict::Unit::family)->id;
  const int barracks = game.player.homeBase.buildings.add({.dict_building_id = core::BARRACKS, .level = 1});
  const player::Time now = game.player.now();
  for (const int start : {0, 60})
    game.player.army.units.add({.dict_unit_id = man,
                                .status = player::Unit::inProduction,
                                .time_start = now + start,
                                .time_end = now + start + 60,
                                .building_id = barracks});
  game.stage.add<UnitCard>(game.context, game.player.dict.units[man], barracks);
  EXPECT_TRUE(game.shows("02:00"));
}

TEST(LaboratoryWindow, OffersNewResearchAfterAnUpgrade) {
  Home game;
  auto& buildings = game.player.homeBase.buildings;
  for (const int first : {1, 3})
    game.player.army.researches.add({.dict_research_id = first, .status = player::Research::done});
  const int laboratory = buildings.add({.dict_building_id = game.player.edition.labId, .level = 1});
  auto& window = game.stage.add<LaboratoryWindow>(game.context, laboratory);
  auto& list = *game.find<engine::ScrollView>(window);
  const auto open = [&] { return game.find<kit::Button>(list.content()); };
  EXPECT_GT(list.position(), 0) << "the list must start at the research that can begin now";
  const auto positionFor = [&](int wanted) {
    auto& sent = game.stage.add<LaboratoryWindow>(game.context, laboratory, wanted);
    return game.find<engine::ScrollView>(sent)->position();
  };
  constexpr int GUNS = 19, LATE_TANKS = 15;  // of levels 1 and 8; both need research of level 6 first
  EXPECT_EQ(positionFor(GUNS), 0) << "the list must show the research that was asked for";
  EXPECT_GT(positionFor(LATE_TANKS), list.position()) << "the list must show the research that was asked for";
  EXPECT_FALSE(open());
  buildings.update(laboratory, [](player::Building& row) { row.level = 2; });
  EXPECT_TRUE(open());
}

// While the oil rig is being upgraded, the barracks can't be. The rig's upgrade ends while the window of the
// barracks is open.
TEST(BuildingWindow, IgnoresTapsThatWereMeantForTheGreyButton) {
  Home game;
  auto& buildings = game.player.homeBase.buildings;
  game.player.setSetting("soldiers", 100);
  buildings.add({.dict_building_id = game.player.edition.hqId});
  const int rig = buildings.add({.dict_building_id = core::OIL_RIG, .status = player::Building::upgrading});
  const int barracks = buildings.add({.dict_building_id = core::BARRACKS});
  auto& window = game.stage.add<FactoryWindow>(game.context, barracks);
  game.run(1000);
  const auto button = [&] { return game.find<kit::Button>(window); };
  EXPECT_EQ(button()->image->name(), "gui/kit/btn-wide-grey");
  buildings.update(rig, [](player::Building& row) { row.status = player::Building::upgraded; });
  EXPECT_EQ(button()->image->name(), "gui/kit/btn-wide-green");
  game.press("Upgrade", 500);  // this tap was meant for the grey button
  EXPECT_EQ(game.player.homeBase.upgradesRunning(), 0);
  game.press("Upgrade", 500);
  EXPECT_EQ(game.player.homeBase.upgradesRunning(), 1);
}

TEST(RailwayWindow, ShowsTheLargerCargoWhenAnUpgradeEnds) {
  Home game;
  const int station = game.player.homeBase.buildings.add({.dict_building_id = core::RAILWAY_STATION});
  game.stage.add<RailwayWindow>(game.context, station);
  game.player.homeBase.buildings.update(station, [](player::Building& row) { row.level = 2; });
  const int cargo = game.player.dict.railway.level(2).resource_total_count;
  EXPECT_TRUE(game.shows("Total: " + std::to_string(cargo)));
}

TEST(HQLimitsWindow, OffersTheUpgradeThatRaisesALimit) {
  Home game;
  game.player.setSetting("badges", 100);
  game.player.homeBase.buildings.add({.dict_building_id = game.player.edition.hqId});
  const auto upgrade = [&](int wanted) {
    return game.find<kit::Button>(game.stage.add<HQLimitsWindow>(game.context, wanted))->image->name();
  };
  EXPECT_EQ(upgrade(core::AIRFIELD), "gui/kit/btn-wide-green")
      << "the headquarters must offer its upgrade if its level is too low for an airfield";
  for (int rigs = 0; rigs < 2; ++rigs)
    game.player.homeBase.buildings.add({.dict_building_id = core::OIL_RIG});
  EXPECT_EQ(upgrade(core::OIL_RIG), "gui/kit/btn-wide-green")
      << "the upgrade must be offered, although only the level after the next one allows a third oil rig";
}

// If all research of the first row is finished, the row disappears and the others move up. A button that
// starts research can then lie where the player wanted to speed up the research that has just ended.
TEST(LaboratoryWindow, IgnoresTapsThatWereMeantForThePreviousResearch) {
  Home game;
  auto& researches = game.player.army.researches;
  const int laboratory = game.player.homeBase.buildings.add({.dict_building_id = game.player.edition.labId});
  const int before =
      researches.add({.dict_research_id = 1, .status = player::Research::running, .building_id = laboratory});
  game.stage.add<LaboratoryWindow>(game.context, laboratory);
  game.run(2000);
  researches.update(before, [](player::Research& row) { row.status = player::Research::done; });
  for (const int begun : {1, 2}) {
    game.press("gui/kit/btn-small-green", 600);
    EXPECT_EQ(researches.size(), begun);
  }
}

// Each "Get" button unloads both trains. Then "Speed up" buttons, which cost a horn, replace both of them.
TEST(RailwayWindow, SpendsNoHornWhenBothTrainsAreUnloaded) {
  for (const engine::Ms pause : {300, 900}) {
    Home home;
    home.enter();
    home.player.setSetting("track_count", 2);
    home.player.setSetting("horns", 9);
    home.run(1500);
    home.stage.add<RailwayWindow>(home.context, home.building(core::RAILWAY_STATION).id);
    home.run(1500);
    const Vec first = home.shows("Get")->boundsOnScreen().centre();
    for (const float x : {first.x, home.stage.width - first.x}) home.tap({x, first.y}), home.run(pause);
    home.run(1000);
    EXPECT_EQ(home.player.getSetting("track1_arrived") + home.player.getSetting("track2_arrived"), 0);
    EXPECT_EQ(home.player.getSetting("horns"), 9) << pause;
    home.press("Speed up", 1000);
    EXPECT_EQ(home.player.getSetting("horns"), 8) << pause;
  }
}
