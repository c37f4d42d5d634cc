#include <gtest/gtest.h>

#include <set>

#include "api/clans.h"
#include "base/news.h"
#include "base/scene/pin.h"
#include "base/windows/oil_window.h"
#include "core/constants.h"
#include "core/tuning.h"
#include "home/deals.h"
#include "home/first_buildings.h"
#include "kit/loading_screen.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "kit/press.h"
#include "kit/window.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/lessons.h"
#include "player/quests.h"
#include "player/task_kind.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "tests/base/home.h"

using namespace base;

TEST(Newcomer, GetsEightBuildingsAndTheirRoads) {
  const struct {
    int party, hq;
    std::vector<std::string> cells;
    std::vector<int> roads;
  } editions[] = {
      {1,
       1,
       {"19-5", "30-3", "27-11", "16-14", "12-10", "38-22", "1-3", "36-23"},
       {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}},
      {2,
       29,
       {"14-4", "30-3", "27-11", "16-14", "23-7", "38-22", "1-3", "36-23"},
       {1, 2, 3, 4, 5, 6, 8, 9, 10}},
      {3,
       35,
       {"11-8", "30-3", "27-11", "16-4", "25-17", "38-22", "1-3", "36-23"},
       {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}},
  };
  for (const auto& edition : editions) {
    kit::Game game(edition.party);
    game.player.quests.updateBigQuests();  // the server's first answer can start the premium quests
    const auto fail = [&] { return !home::placeFirstBuildings(game.player); };
    EXPECT_FALSE(game.player.transaction(fail));  // as if the disk had been full at the first visit
    ASSERT_TRUE(home::placeFirstBuildings(game.player));
    ASSERT_TRUE(home::placeFirstBuildings(game.player));
    for (const int task : {player::TaskKind::headquarters, player::TaskKind::laboratory})
      EXPECT_EQ(game.player.quests.bigQuestState(true).value(task), 1) << task;
    std::vector<std::string> cells;
    for (const auto& building : game.player.homeBase.buildings) cells.push_back(building.position.cell);
    EXPECT_EQ(cells, edition.cells);
    EXPECT_EQ(game.player.homeBase.buildings.find(1)->dict_building_id, edition.hq);
    EXPECT_EQ(game.player.homeBase.barrelsOf(3).size(), 1u);
    std::vector<int> roads;
    for (const auto& road : game.player.homeBase.roads) roads.push_back(road.id);
    EXPECT_EQ(roads, edition.roads);
    for (const auto& building : game.player.homeBase.buildings) {
      const auto& kind = game.player.dict.buildings[building.dict_building_id];
      const Vec middle =
          home::footprintCentre(*home::parseCell(building.position.cell), kind.width, kind.height);
      EXPECT_EQ(middle, (Vec{building.position.x, building.position.y})) << building.position.cell;
    }
    // A player who has lost only the headquarters gets them back, not a second base.
    const int buildings = game.player.homeBase.buildings.size();
    game.player.homeBase.buildings.remove(game.player.homeBase.bestHeadquarters()->id);
    ASSERT_TRUE(home::placeFirstBuildings(game.player));
    EXPECT_EQ(game.player.homeBase.buildings.size(), buildings);
    EXPECT_FALSE(home::canRemoveBuilding(game.player, *game.player.homeBase.bestHeadquarters()));
  }
}

TEST(BaseScene, CanBeLeftWhileItLoads) {
  struct Elsewhere {};
  struct Empty : engine::Scene {
    Empty(engine::Parent parent, const Elsewhere&) : Scene(parent) {}
  };
  Home home;
  home.app.scenes.add<Elsewhere, Empty>("elsewhere");
  const int hired = home.player.generals.generals.add({.dict_general_id = 14});  // for no time
  home.player.setSetting("current_general", hired);
  home.app.scenes.go(OpenBase{});
  bool isGreeted = false;
  whenHome(home.stage, home.context, [&] { isGreeted = true; });
  home.run(1300);
  ASSERT_TRUE(home.find<kit::LoadingScreen>(home.stage));
  EXPECT_FALSE(isGreeted) << "no window may open above the loading screen";
  home.app.scenes.go(Elsewhere{});
  home.run(3000);
  EXPECT_FALSE(home.find<kit::LoadingScreen>(home.stage));
  EXPECT_NE(home.player.getSetting("current_general"), hired) << "the service of this general is over";
}

TEST(BaseScene, ShowsMedalsThatWereCreditedWhileItLoaded) {
  Home home;
  home.app.scenes.go(OpenBase{});
  home.run(100);
  while (!home.find<Hud>(*home.app.scenes.current())) home.run(10);
  home.player.addSettingValue("badges", 50);
  home.run(3000);
  EXPECT_EQ(home.find<Hud>(*home.app.scenes.current())->bar(store::Currency::badges).value(),
            home.player.getSetting("badges"));
}

TEST(BaseScene, PaysOilOnceWhenItsPinIsTappedTwice) {
  Home home;
  home.enter();
  const int rig = home.building(6).id;
  home.player.homeBase.barrels.update(home.player.homeBase.barrelsOf(rig)[0]->id,
                                      [](player::Barrel& barrel) { barrel.value = 12; });
  home.run(1000);
  auto* pin = home.find<base::Pin>(home.land().above());
  ASSERT_TRUE(pin);
  while (pin && pin->id != rig) pin->remove(), home.run(50), pin = home.find<base::Pin>(home.land().above());
  ASSERT_TRUE(pin);
  const auto before = home.player.getSetting("balance");
  const Vec at = pin->toScreen({0, -50});
  home.tap(at), home.tap(at), home.run(500);
  EXPECT_EQ(home.player.getSetting("balance"), before + 12);
}

TEST(BaseScene, CollectsTheNextPinByATapOnTheBuilding) {
  Home home;
  home.enter();
  const int rig = home.building(core::OIL_RIG).id;
  const auto pump = [&] {
    home.player.homeBase.barrels.update(home.player.homeBase.barrelsOf(rig)[0]->id,
                                        [](player::Barrel& barrel) { barrel.value = 12; });
  };
  const auto before = home.player.getSetting("balance");
  pump();
  home.run(1000);
  home.tap(home.onScreen(core::OIL_RIG));
  pump();  // the first pin is still shrinking
  home.run(2000);
  home.tap(home.onScreen(core::OIL_RIG));
  home.run(1000);
  EXPECT_EQ(home.player.getSetting("balance"), before + 24);
}

// The server tells the game how many online battles the player has fought. Its answer can arrive while the
// player is already in the base.
TEST(BaseScene, ShowsTheClansButtonAfterTheFirstOnlineBattle) {
  Home home;
  home.enter();
  const auto button = [&] { return home.find<ClansButton>(*home.app.scenes.current()); };
  EXPECT_FALSE(button());
  home.player.setSetting("online_battles", 1);
  ASSERT_TRUE(button());
  const auto sign = [&] { return home.find<engine::Picture>(*button())->visible; };
  EXPECT_FALSE(sign());
  home.player.setSetting("clan_war_end", home.player.now() + 2);
  home.run(100);
  EXPECT_TRUE(sign()) << "the button must show a sign while a clan war runs";
  home.run(3000);
  EXPECT_FALSE(sign());
}

TEST(BaseScene, OpensTheBattleOfTheBestForPlayersWithVictories) {
  using kit::open::OnlineWindow;
  Home game;
  auto tab = OnlineWindow::cup;
  game.windows.add<OnlineWindow>([&](engine::Group&, const OnlineWindow& request) {
    tab = request.tab;
    return nullptr;
  });
  const auto pressOnline = [&] {
    game.app.bus.send(ButtonPressed{.button = ButtonPressed::onlineGame});
    return tab;
  };
  game.player.setSetting("battle_type", api::BATTLE_OF_THE_BEST);
  game.player.setSetting("clan_war_end", game.player.now() + 3600);
  game.app.scenes.go(OpenBase{.showNetwork = true});
  game.run(8000);
  EXPECT_EQ(tab, OnlineWindow::game);
  game.player.setSetting("online_wins", 3);
  EXPECT_EQ(pressOnline(), OnlineWindow::best);
  game.app.bus.send(OpenClans{});
  EXPECT_EQ(tab, OnlineWindow::clans) << "the clans must open when the player asks for them";
  game.player.setSetting("battle_type", 1);
  EXPECT_EQ(pressOnline(), OnlineWindow::game) << "this is a clan war";
  game.player.setSetting("battle_type", api::BATTLE_OF_THE_BEST);
  game.player.setSetting("clan_war_end", game.player.now());
  EXPECT_EQ(pressOnline(), OnlineWindow::game) << "the battle of the best is over, so its page must not open";
}

// The game may end between an online victory and its prize.
TEST(BaseScene, OffersAPrizeWheelThatWasNotTurned) {
  for (const int turns : {0, 1}) {
    Home home;
    int wheels = 0;
    home.windows.add<kit::open::BattlePrize>(
        [&](engine::Group&, const kit::open::BattlePrize&) -> engine::Node* {
          ++wheels;
          return nullptr;
        });
    home.player.setSetting("prize_turns", turns);
    home.enter();
    EXPECT_EQ(wheels, turns);
  }
}

// Production and research only begin at the base. So what was just ordered must begin before the player leaves.
TEST(BaseScene, BeginsOrdersBeforeThePlayerLeaves) {
  for (const bool isSuspended : {true, false}) {
    Home home(1);
    home.enter();
    const auto& kinds = home.player.dict.units;
    const int man = std::ranges::find(kinds, core::Family::infantry, &store::dict::Unit::family)->id;
    home.player.army.addUnits(man, 1, player::Unit::queued);
    home.player.army.researches.add(
        {.dict_research_id = 2, .building_id = home.building(home.player.edition.labId).id});
    if (isSuspended)
      home.app.feed({engine::InputEvent::suspend});
    else
      home.app.scenes.go(OpenBase{});
    home.app.frame();
    const player::Unit* unit = home.player.army.units.find(&player::Unit::dict_unit_id, man);
    ASSERT_TRUE(unit);
    EXPECT_EQ(unit->status, player::Unit::inProduction) << isSuspended;
    const player::Research* research =
        home.player.army.researches.find(&player::Research::dict_research_id, 2);
    ASSERT_TRUE(research);
    EXPECT_EQ(research->status, player::Research::running) << isSuspended;
  }
}

// The store's payment window suspends the game. Afterwards, the shop shows what was bought.
TEST(BaseScene, KeepsAnOpenWindowDuringALongPayment) {
  for (const engine::Ms away : {60'000., 8 * 3'600'000.}) {
    Home home;
    home.enter();
    const engine::Ref<kit::Window> window = home.windows.currentView().add<kit::Window>(home.context);
    window->show();
    home.app.feed({engine::InputEvent::suspend});
    home.app.frame();
    home.clock.time += away;
    home.app.feed({engine::InputEvent::resume});
    home.run(5000);
    EXPECT_EQ(bool(window), away < 3'600'000) << "the next day brings its news";
  }
}

// The road of a building is gone if the game was killed while the player was dragging the building.
TEST(BaseScene, BuildsMissingRoads) {
  for (const int party : {1, 2, 3}) {
    Home home(party);
    home.enter();
    auto& roads = home.player.homeBase.roads;
    const auto buildings = [&] {
      std::set<int> ids;
      for (const player::Road& road : roads) ids.insert(road.building_id);
      return ids;
    };
    const std::set<int> before = buildings();
    for (const int id : before)
      if (id) roads.remove(roads.find(&player::Road::building_id, id)->id);
    home.enter();
    EXPECT_EQ(buildings(), before) << party;
  }
}

TEST(Traffic, LeadsCollectedUnitsOutOfTheBase) {
  Home home;
  home.enter();
  const struct {
    int kind;
    core::Family family;
  } cases[] = {{core::BARRACKS, core::Family::infantry},
               {home.player.edition.labId, core::Family::vehicle},
               {home.player.edition.hqId, core::Family::artillery}};
  for (const auto& [kind, family] : cases) {
    int unit = 0;
    for (const auto& row : home.player.dict.units)
      if (row.family() == family && !unit) unit = row.id;
    Site site(*home.app.scenes.current(), home.context);
    site.land = &home.land();
    Traffic traffic(site);
    traffic.output({{.dict_unit_id = unit}}, home.building(kind).id);
    home.run(5000);
    EXPECT_TRUE(home.find<SmallUnit>(home.land().traffic()))
        << "there must be a unit on the road, family " << int(family);
    home.run(120'000);
    EXPECT_FALSE(home.find<SmallUnit>(home.land().traffic()))
        << "the unit must leave the base, family " << int(family);
  }
}

TEST(BaseScene, ShowsOnlyAHintToPlayersWhoKnowTheLesson) {
  Home home;
  home.player.setSetting("no_tutorial", 0);
  for (int lesson : {1, 37}) home.player.lessons.pass(lesson);
  home.app.scenes.go(OpenBase{});
  kit::Hint* word = nullptr;
  for (int i = 0; i < 100 && !word; ++i)
    home.run(100), word = home.find<kit::Hint>(*home.app.scenes.current());
  EXPECT_TRUE(word) << "a hint must still point to the battle";
  EXPECT_FALSE(home.tutor.isBusy());
}

TEST(BaseScene, CollectsGoodsDuringALesson) {
  Home home;
  home.player.setSetting("no_tutorial", 0);
  home.player.lessons.pass(1);
  home.enter();
  ASSERT_TRUE(home.tutor.isBusy());
  // Removes the pin of the soldiers, so that find() returns the pin of the steel.
  home.find<Pin>(home.land().above())->remove();
  const std::int64_t steel = home.player.getSetting("steel");
  home.tap(home.find<Pin>(home.land().above())->toScreen() - Vec{0, 40});
  home.run(2000);
  EXPECT_GT(home.player.getSetting("steel"), steel);
  EXPECT_FALSE(home.tutor.isBusy()) << "the lesson must end, so that the next tap reaches the next pin";
}

// The lesson that is shown first is about the battle button.
TEST(BaseScene, KeepsTheSteelLessonForTheNextTrainIfAnotherOneIsShown) {
  Home home;
  home.player.setSetting("no_tutorial", 0);
  home.player.lessons.pass(1);
  home.enter();
  home.tap({home.stage.width / 2, 30});  // closes the officer's text; then the spotlight appears
  home.run(2000);
  ASSERT_TRUE(home.tutor.isBusy());
  home.find<Pin>(home.land().above())->remove();  // the pin of the soldiers; the next one is the steel's
  for (const bool isNext : {false, true}) {
    home.tap(home.find<Pin>(home.land().above())->toScreen() - Vec{0, 40});
    home.run(2000);
    EXPECT_EQ(home.tutor.isBusy(), isNext);
    home.player.setSetting("track1_arrival", home.player.now());
    home.app.bus.send(core::SecondTicker{});
    home.run(5000);
    if (!isNext) home.find<Pin>(home.land().above())->remove();
  }
}

TEST(BaseScene, ChargesForANewBuildingWhenItIsPutDown) {
  Home home;
  home.enter();
  const auto steel = home.player.getSetting("steel");
  const int before = home.player.homeBase.buildings.size(), kind = home.player.edition.tankFactoryId;
  const Vec middle = home.stage.centre();

  home.app.bus.send(NewBuilding{kind});
  home.run(500);
  const auto building = [&] { return home.find<BuildingView>(*home.app.scenes.current())->toScreen(); };
  home.drag(building(), middle + Vec{0, -200}, 400);  // onto other buildings, so the new one still waits
  home.run(500);
  EXPECT_EQ(home.player.homeBase.buildings.size(), before + 1);
  EXPECT_TRUE(home.find<kit::Hint>(*home.app.scenes.current()));
  home.drag(building(), Vec{middle.x, 20}, 400);  // out of the fence
  home.run(500);
  EXPECT_FALSE(home.find<kit::Hint>(*home.app.scenes.current()))
      << "the hint must disappear with the cancelled building";
  EXPECT_EQ(home.player.homeBase.buildings.size(), before);
  EXPECT_EQ(home.player.getSetting("steel"), steel);

  home.app.bus.send(NewBuilding{kind});
  home.run(500);
  home.touch(engine::Touch::began, building());
  home.touch(engine::Touch::moved, building() + Vec{4, 4});
  home.app.feed({engine::InputEvent::leave});
  home.run(500);
  EXPECT_EQ(home.player.getSetting("steel"), steel) << "the player hasn't put it down";
  home.tap(building());  // puts it down on the free place beneath it
  home.run(500);
  ASSERT_EQ(home.player.homeBase.buildings.size(), before + 1);
  EXPECT_EQ(home.player.getSetting("steel"), steel - home.player.homeBase.priceOf(kind).amount);
  EXPECT_TRUE(home.player.homeBase.roads.find(&player::Road::building_id, home.building(kind).id));
}

// The laboratory stands on the last field for an artillery factory.
TEST(BaseScene, ShowsWhichFieldToClearForANewBuilding) {
  Home home(1);
  home.enter();
  std::ignore = home.player.homeBase.buildings.add(
      {.dict_building_id = core::WAREHOUSE, .position = {352, 534, "7-15"}});
  home.enter();
  home.land().showPoint(1600);
  home.run(1500);
  home.app.bus.send(NewBuilding{core::ARTILLERY_FACTORY});
  home.run(1500);
  ASSERT_TRUE(home.find<kit::Popup>(home.stage));
  EXPECT_EQ(home.player.homeBase.count(core::ARTILLERY_FACTORY), 0);
  home.key("back");
  home.run(1500);
  const Vec laboratory = home.onScreen(home.player.edition.labId);
  EXPECT_GT(laboratory.x, 400) << "the screen must show the field";
  home.drag(laboratory, laboratory + Vec{20, 260}, 400);
  home.run(1500);
  home.app.bus.send(NewBuilding{core::ARTILLERY_FACTORY});
  home.run(1500);
  EXPECT_EQ(home.player.homeBase.count(core::ARTILLERY_FACTORY), 1);
}

// The laboratory blocks the last field for second barracks. But wherever it stands, its road crosses this field.
TEST(BaseScene, ShowsNoFieldThatStaysBlocked) {
  Home home(3);
  home.enter();
  home.app.bus.send(NewBuilding{core::BARRACKS});
  home.run(1500);
  const auto& texts = home.context.texts;
  EXPECT_TRUE(
      home.shows(texts["no_place_left"] + ' ' + texts["extend_to_make_room"] + ' ' + texts["hold_to_move"]));
}

// The building shrinks away for a moment, while fingers may still lie on it.
TEST(BaseScene, IgnoresFingersOnACancelledBuilding) {
  using engine::Touch;
  const struct {
    const char* name;
    int fingers;
    Vec way;
  } cases[] = {{"lifted", 1, {}}, {"dragged", 1, {60, 40}}, {"two", 2, {}}};
  for (const auto& [name, fingers, way] : cases) {
    Home home;
    home.enter();
    const int before = home.player.homeBase.buildings.size();
    home.app.bus.send(NewBuilding{home.player.edition.tankFactoryId});
    home.run(1500);
    const Vec at = home.find<BuildingView>(*home.app.scenes.current())->toScreen();
    for (int id = 0; id < fingers; ++id) home.touch(Touch::began, at, id);
    home.key("back");
    if (way.x != 0) home.touch(Touch::moved, at + way);
    for (int id = 0; id < fingers; ++id) home.touch(Touch::ended, at + way, id);
    home.run(1000);
    EXPECT_EQ(home.player.homeBase.buildings.size(), before) << name;
    EXPECT_FALSE(home.find<kit::BlackoutScreen>(*home.app.scenes.current())) << name;
  }
}

TEST(BaseScene, SpendsMedalsOnABuildingOnlyAfterAYes) {
  constexpr int BELL = 23;
  Home home;
  home.enter();
  home.player.setSetting("badges", 9);
  const struct {
    float height;  // y on the screen where the building is dropped; 40 is outside the fence
    std::string answer;
    int kept;
  } cases[] = {{40, "", 9}, {130, "Not now", 9}, {130, "Yes", 7}};
  for (const auto& [height, answer, kept] : cases) {
    home.app.bus.send(NewBuilding{BELL});
    home.run(1500);
    home.drag(home.find<BuildingView>(*home.app.scenes.current())->toScreen(), {500, height}, 400);
    home.run(1500);
    EXPECT_EQ(home.find<kit::Popup>(home.stage) != nullptr, !answer.empty()) << height;
    if (!answer.empty()) home.press(answer, 1500);
    EXPECT_EQ(home.player.getSetting("badges"), kept) << answer;
    EXPECT_EQ(home.player.homeBase.count(BELL), kept < 9) << answer;
  }
}

// A lesson or a window may cover a building that a finger presses. Then the building doesn't notice when the
// finger is lifted.
TEST(BaseScene, LiftsABuildingOnlyWhileItIsPressed) {
  for (const bool isCovered : {true, false}) {
    Home home;
    home.enter();
    engine::Owner ear(home.app);
    int lifted = 0;
    ear.listen<BuildingMoving>([&](const BuildingMoving& e) { lifted += e.phase == BuildingMoving::began; });
    const Vec at = home.onScreen(core::BARRACKS);
    home.touch(engine::Touch::began, at);
    if (isCovered) {
      auto& lid = home.stage.add<engine::Box>(Vec{4000, 4000}, engine::rgb(0));
      kit::blockTouches(lid);
      home.touch(engine::Touch::ended, at);
      lid.remove();
    }
    home.run(500);
    EXPECT_EQ(lifted, isCovered ? 0 : 1);
  }
}

// The player can tear down the warehouse, but not the barracks. So the area for tearing down opens only when
// they drag the warehouse.
TEST(BaseScene, NeverTearsDownANeededBuilding) {
  using engine::Touch;
  const struct {
    const char* name;
    engine::Ms press;  // on the warehouse
    bool isHeld;       // the finger stays on the warehouse
  } cases[] = {{"after a short press", 200, false}, {"by a second finger", 600, true}};
  for (const auto& [name, press, isHeld] : cases) {
    Home home;
    home.player.setSetting("online_battles", 1);  // shows the clans' button, which first has to move away
    home.enter();
    home.app.bus.send(NewBuilding{core::WAREHOUSE});
    home.run(1500);
    home.tap(home.find<BuildingView>(*home.app.scenes.current())->toScreen());
    home.run(1000);
    const Vec warehouse = home.onScreen(core::WAREHOUSE);
    const auto release = [&] {
      home.touch(Touch::ended, warehouse, 1);
      home.run(1000);
      home.key("back");  // closes the warehouse's window
    };
    home.touch(Touch::began, warehouse, 1);
    home.run(press);
    if (!isHeld) release();
    home.run(1000);
    const auto isAskedAfterDragging = [&](int kind) {
      home.drag(home.onScreen(kind), {home.stage.width / 2, 40}, 600);
      home.run(500);
      return home.find<kit::BlackoutScreen>(*home.app.scenes.current()) != nullptr;
    };
    EXPECT_FALSE(isAskedAfterDragging(core::BARRACKS)) << name;
    if (isHeld) release();
    home.run(1000);
    EXPECT_TRUE(isAskedAfterDragging(core::WAREHOUSE)) << name;
  }
}

// No finger keeps still. The land scrolls while a building is dragged near the edge of the screen, but not while it is
// only pressed there.
TEST(BaseScene, LeavesABuildingWhereItStoodUnlessItIsCarriedAway) {
  using engine::Touch;
  const struct {
    const char* name;
    std::vector<Vec> way;
    bool isPress;
  } cases[] = {{"trembling", std::vector<Vec>(60, {2, -2}), true},
               {"slipping", {{6, 3}, {12, 6}, {15, 8}}, true},
               {"brought back", {{2, 2}, {90, 60}, {30, 20}, {6, -5}}, false}};
  for (const auto& [name, way, isPress] : cases) {
    Home home(1);
    home.enter();
    engine::Owner ear(home.app);
    int opened = 0;
    ear.listen<TapBuilding>([&](const TapBuilding&) { ++opened; });
    for (const int kind : {home.player.edition.hqId, home.player.edition.labId, core::BARRACKS}) {
      const std::string cell = home.building(kind).position.cell;
      const float scrolled = home.land().position();
      const Vec at = home.onScreen(kind);
      opened = 0;
      home.touch(Touch::began, at);
      home.run(200);
      for (const Vec step : way) home.touch(Touch::moved, at), home.touch(Touch::moved, at + step);
      home.touch(Touch::ended, at + way.back());
      home.run(1500);
      EXPECT_EQ(home.building(kind).position.cell, cell) << name;
      EXPECT_EQ(opened, isPress) << name;
      EXPECT_TRUE(!isPress || home.land().position() == scrolled) << name;
      home.key("back");  // closes the building's window
      home.run(1500);
    }
  }
}

// While the barracks are dragged, their old place is free. If the laboratory could be dropped there, the
// barracks couldn't return.
TEST(BaseScene, MovesOneBuildingAtATime) {
  using engine::Touch;
  Home home;
  home.enter();
  const int kinds[] = {core::BARRACKS, home.player.edition.labId};
  const Vec barracks = home.onScreen(kinds[0]), laboratory = home.onScreen(kinds[1]);
  const auto cells = [&] {
    return std::pair{home.building(kinds[0]).position.cell, home.building(kinds[1]).position.cell};
  };
  const auto before = cells();
  home.touch(Touch::began, barracks, 0);
  home.touch(Touch::began, laboratory, 1);
  home.run(500);
  const auto carry = [&](int finger, Vec from, Vec to) {
    for (const Vec at : {from, to}) home.touch(Touch::moved, at, finger);
    home.touch(Touch::ended, to, finger);
  };
  carry(1, laboratory, barracks);
  carry(0, barracks, {barracks.x, 0});  // out of the fence: it returns
  EXPECT_EQ(cells(), before);
  home.touch(Touch::began, laboratory, 1);
  home.run(500);
  carry(1, laboratory, {450, 520});
  EXPECT_NE(cells(), before);
}

TEST(BaseScene, LiftsNoBuildingWhenTwoFingersPinch) {
  using engine::Touch;
  for (const int fingers : {1, 2}) {
    Home home;
    home.enter();
    engine::Owner ear(home.app);
    int lifted = 0;
    ear.listen<BuildingMoving>([&](const BuildingMoving& e) { lifted += e.phase == BuildingMoving::began; });
    const Vec at = home.onScreen(home.player.edition.labId);
    for (const Touch::Phase phase : {Touch::began, Touch::moved, Touch::ended})
      for (int finger = fingers; finger-- > 0;)  // the second finger is lifted first
        home.touch(phase, at - Vec{0, (phase == Touch::began ? 0 : 60.f) + 100 * float(finger)}, finger);
    EXPECT_EQ(lifted, fingers == 1);
  }
}

// Research may end while a finger presses the laboratory, or while the player drags the laboratory. Until the
// player taps the pin of the research, each visit to the base shows the pin.
TEST(BaseScene, ShowsFinishedResearchWhereTheLaboratoryStands) {
  using engine::Touch;
  for (const engine::Ms held : {50, 600}) {
    Home home;
    home.enter();
    auto& researches = home.player.army.researches;
    const int id = home.building(home.player.edition.labId).id;
    const int row = researches.add({.dict_research_id = 2, .building_id = id});
    const Vec laboratory = home.onScreen(home.player.edition.labId);
    home.touch(Touch::began, laboratory);
    home.run(held);
    ASSERT_TRUE(home::Economy(home.player, home.app.bus).speedUpResearch(row));
    home.run(400);
    for (const Vec at : {laboratory, Vec{450, 520}}) home.touch(Touch::moved, at);
    home.touch(Touch::ended, {450, 520});
    home.run(1000);
    for (const bool hasLeft : {false, true}) {
      if (hasLeft) home.enter();
      const Pin* pin = nullptr;
      for (int i = 0; i < home.land().above().count(); ++i)
        if (auto* found = dynamic_cast<Pin*>(&home.land().above().child(i)); found && found->id == id)
          pin = found;
      ASSERT_TRUE(pin) << held << hasLeft;
      const Vec way = pin->toScreen() - home.onScreen(home.player.edition.labId);
      EXPECT_LT(std::abs(way.x) + std::abs(way.y), 80) << held << hasLeft;
    }
  }
}

// A train may arrive while the station's window is open. The player can then begin the station's upgrade
// although its pins are shown.
TEST(BaseScene, MovesCargoPinsAwayFromTheSpeedUpButton) {
  Home home;
  home.enter();
  const auto apart = [&] {
    return std::abs(home.find<Pin>(home.land().above())->toScreen().x -
                    home.onScreen(core::RAILWAY_STATION).x);
  };
  ASSERT_LT(apart(), 100);
  home.player.setSetting("balance", 1000);
  ASSERT_TRUE(home::startUpgrade(home.player, home.building(core::RAILWAY_STATION).id));
  home.run(100);
  EXPECT_GT(apart(), 125);
}

// The train arrives in the frame in which the base shows all that waits there.
TEST(BaseScene, LetsATrainRollInThatWasDueBefore) {
  Home home;
  home.player.setSetting("track_count", 2);
  home.player.setSetting("track2_arrived", 0);
  home.player.setSetting("track2_arrival", home.player.now());
  home.app.scenes.go(OpenBase{});
  home.run(4000);
  const Train& train = *home.find<Train>(home.land().buildings());  // the one in front, on the second track
  const float before = train.x;
  home.run(1000);
  EXPECT_LT(train.x, before - 10);
}

TEST(BaseScene, PlaysNoTrainSoundWhileTheGameIsHidden) {
  for (const bool isSeen : {true, false}) {
    Home home;
    home.enter();
    if (!isSeen) home.app.feed({engine::InputEvent::hide});
    home.run(100);
    home.TestGame::sounds.clear();
    home.app.bus.send(home::TrainArrived{2});
    home.run(100);
    EXPECT_EQ(std::ranges::count(home.TestGame::sounds, "train-arrival.mp3"), isSeen);
  }
}

// Received goods are shown over the base. A tap on them must not speed up the upgrade beneath them.
TEST(BaseScene, IgnoresSpeedUpTapsWhileAPrizeIsShown) {
  Home home;
  home.enter();
  home.player.setSetting("badges", 10);
  ASSERT_TRUE(home::startUpgrade(home.player, home.building(home.player.edition.hqId).id));
  home.run(1000);
  engine::Owner ear(home.app);
  int asked = 0;
  ear.listen<SpeedUp>([&](const SpeedUp&) { ++asked; });
  const auto tapAll = [&] {
    for (const engine::Rect& thing : home.app.input.touchable()) {
      home.tap(thing.centre());
      home.run(1000);
      if (home.windows.isAnyOpen()) home.key("back");  // the window of a building
      home.run(1000);
    }
  };
  auto& prize = home.stage.add<engine::Group>();
  home.context.windows.goodsShown(prize);
  tapAll();
  EXPECT_EQ(asked, 0);
  prize.remove();
  home.run(1000);
  tapAll();
  EXPECT_GT(asked, 0);
}

TEST(BaseScene, AsksBeforeOilWithoutRoomIsLost) {
  Home home;
  home.enter();
  const player::Barrel barrel = home.player.homeBase.barrels.newest();
  const auto left = [&](std::int64_t balance) {
    home.player.setSetting("balance", balance);
    home.player.homeBase.barrels.update(barrel.id, [](player::Barrel& row) { row.value = 10; });
    home::Economy(home.player, home.app.bus).collectOil(barrel.building_id);
    return home.player.homeBase.barrelsOf(barrel.building_id).total_value;
  };
  const std::int64_t limit = home.player.homeBase.treasuryLimit();
  EXPECT_EQ(left(0), 0);
  EXPECT_EQ(left(limit), 10);
  EXPECT_TRUE(home.find<kit::Hint>(home.stage));
  EXPECT_EQ(left(limit - 5), 10);
  home.run(1000);
  home.press("Yes", 1000);
  EXPECT_EQ(home.player.homeBase.barrelsOf(barrel.building_id).total_value, 0);
  EXPECT_EQ(home.player.getSetting("balance"), limit);
}

TEST(BaseScene, OpensTheOilRigAfterANoToLosingCoins) {
  Home home;
  home.enter();
  home.player.setSetting("balance", home.player.homeBase.treasuryLimit() - 5);
  home.player.homeBase.barrels.update(home.player.homeBase.barrels.newest().id,
                                      [](player::Barrel& row) { row.value = 10; });
  home.run(1000);
  home.tap(home.onScreen(core::OIL_RIG));
  home.run(10000);  // the player reads the question
  home.key("back");
  home.run(1000);
  home.tap(home.onScreen(core::OIL_RIG));
  home.run(1000);
  EXPECT_TRUE(home.find<OilWindow>(*home.app.scenes.current()));
}

TEST(BaseScene, SpendsMedalsOnLandOnlyAfterAYes) {
  Home home;
  home.player.setSetting("badges", 2);
  home.enter();
  const float range = home.land().range();
  home.app.bus.send(LocationExtending{});
  home.run(1000);
  EXPECT_EQ(home.player.getSetting("badges"), 2) << "the player must be asked before medals are spent";
  home.press("Yes", 1500);
  EXPECT_EQ(home.player.getSetting("base_location_size"), 2);
  EXPECT_EQ(home.player.getSetting("badges"), 0);
  EXPECT_EQ(home.land().range(), range + 340);
  EXPECT_EQ(home.land().grid.at({38, 10}).use, home::Use::none);  // the old fence
  EXPECT_EQ(home.land().grid.at({49, 10}).use, home::Use::fence);
  EXPECT_EQ(home.building(12).position.cell, "39-3");
}

TEST(BaseScene, AsksAgainIfLandArrivesBeforeTheYes) {
  Home home;
  home.player.setSetting("badges", 50);
  home.player.setSetting("base_location_size", 4);
  home.enter();
  home.player.homeBase.buildings.update(1, [](player::Building& headquarters) { headquarters.level = 20; });
  home.app.bus.send(LocationExtending{});
  home.run(1000);
  std::ignore = home.player.wallet.credit({{store::Goods::baseExtension, 2}});
  home.run(1000);
  home.press("Yes", 1500);
  EXPECT_EQ(home.player.getSetting("badges"), 50) << "the question named a lower price";
  home.press("Yes", 1500);
  EXPECT_EQ(home.player.getSetting("badges"), 50 - home.player.tuning.baseExtendPrice(7));
}

TEST(BaseScene, AddsCornerPostsToLandBoughtElsewhere) {
  Home home;
  home.player.setSetting("base_location_size", 3);
  home.enter();
  EXPECT_EQ(home.building(12).position.cell, "39-3");
  EXPECT_EQ(home.building(13).position.cell, "39-21");
}

TEST(BaseScene, DrawsTheHeadquartersOverATreeBehindThem) {
  Home home;
  std::ignore = home::placeFirstBuildings(home.player);
  const auto [x, y] = home::footprintCentre({6, 8}, 2, 2);
  const int fir = home.player.homeBase.buildings.add({.dict_building_id = 26, .position = {x, y, "6-8"}});
  home.enter();
  std::vector<int> drawn;
  engine::Group& buildings = home.land().buildings();
  for (int i = 0; i < buildings.count(); ++i)
    if (auto* view = dynamic_cast<BuildingView*>(&buildings.child(i))) drawn.push_back(view->id);
  const int headquarters = home.player.homeBase.bestHeadquarters()->id;
  EXPECT_LT(std::ranges::find(drawn, fir), std::ranges::find(drawn, headquarters));
}

TEST(RemovedFactory, DeliversFinishedUnitsAndPaysOthersBack) {
  kit::Game game(3);
  home::placeFirstBuildings(game.player);
  const int factory = game.player.homeBase.buildings.add(
      {.dict_building_id = core::VEHICLE_FACTORY, .position = {0, 0, "20-9"}});
  const int car = [&] {
    for (const auto& unit : game.player.dict.units)
      if (unit.type == 15 && unit.country == 3) return unit.id;
    return 0;
  }();
  const int built = game.player.army.units.add(
      {.dict_unit_id = car, .status = player::Unit::produced, .building_id = factory});
  const int begun = game.player.army.units.add(
      {.dict_unit_id = car, .status = player::Unit::inProduction, .building_id = factory});
  const auto steel = game.player.getSetting("steel");
  EXPECT_TRUE(home::removeBuilding(game.player, factory));
  EXPECT_EQ(game.player.army.units.find(built)->status, player::Unit::ready);
  EXPECT_FALSE(game.player.army.units.find(begun));  // no other factory could finish it
  EXPECT_EQ(game.player.getSetting("steel"), steel + game.player.dict.units[car].build_price);
}

// The shop sells a headquarters together with two pieces of land.
static void sellHeadquarters(Home& home) {
  using store::Goods;
  const int kind = home.player.edition.hqId;
  ASSERT_TRUE(home.player.wallet.credit({{Goods::building, 1, kind}, {Goods::baseExtension, 2}}));
  home.app.bus.send(BuildingBought{kind});
  home.run(100);
}

TEST(BaseScene, PlacesABoughtHeadquartersWithoutAFurtherPayment) {
  Home home;
  home.enter();
  const auto badges = home.player.getSetting("badges");
  sellHeadquarters(home);
  EXPECT_EQ(home.player.getSetting("base_location_size"), 3);
  EXPECT_EQ(home.player.getSetting("badges"), badges);
  const player::Building& bought = home.player.homeBase.buildings.newest();
  EXPECT_EQ(bought.dict_building_id, 35);
  EXPECT_GT(bought.position.x, 1344);
  EXPECT_TRUE(home.player.homeBase.roads.find(&player::Road::building_id, bought.id));
}

TEST(BaseScene, PutsABoughtHeadquartersOnTheNewLand) {
  const std::pair<int, const char*> cases[] = {
      {2, "58-9"}, {3, "64-9"}, {4, "74-9"}};  // size before the purchase, cell of the headquarters
  for (const auto& [size, cell] : cases) {
    Home home;
    home.player.setSetting("base_location_size", size);
    home.enter();
    sellHeadquarters(home);
    EXPECT_EQ(home.player.homeBase.buildings.newest().position.cell, cell);
  }
}
