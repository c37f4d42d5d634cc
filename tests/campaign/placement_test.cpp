/*
 * Plays the placement scene through taps, drags and keys at fixed points of the screen, and checks
 * the army that it saves as JSON in the setting "kept_army". Under a key such as "mission 5", that
 * JSON has one entry for each unit, with its kind, its group and its cell, in the order of
 * placing. Settings are made before the scene opens, and the game then runs for some seconds
 * before the first tap. Setting no_tutorial keeps lessons out of the way, so only the two tests
 * about lessons and arrows leave it unset.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "battlefield/map_pointer.h"
#include "battlefield/open_battle.h"
#include "campaign/campaign.h"
#include "campaign/open_campaign.h"
#include "campaign/placement_scene.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "core/units.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/lessons.h"
#include "tests/kit/game.h"

// The army is placed again after the game has ended, until its battle has a result. In the third Soviet mission,
// group 1 consists of lent planes, so the army is in group 2.
TEST(Placement, IsKeptWhenTheGameEnds) {
  constexpr int TANK = core::unit::T_26;
  for (const int mission : {2, 3}) {
    const int group = mission == 3 ? 2 : 1;
    const std::string battle = "mission " + std::to_string(mission);
    // A pair that begins with a string becomes a member of a JSON object. So this is one key with
    // an array of two tanks, on the cells 10, 10 and 11, 10.
    nlohmann::json kept{{battle, {{TANK, group, 10, 10}, {TANK, group, 11, 10}}}};
    for (const bool isFirst : {true, false}) {  // the second time, the units keep their cells
      kit::Game game(1);
      game.player.setSetting("no_tutorial", 1);
      game.player.army.addUnits(TANK, 2);
      // The whole campaign is built here instead of a single scene, because the test also leaves
      // the placement and goes on to the battle. Payments are declared first, since the campaign
      // is built with them and must be destroyed before them.
      kit::Payments payments{game.app, game.context};
      const campaign::Campaign campaign{game.app, game.context, payments};
      game.player.settings.setJson("kept_army", kept);
      game.app.scenes.go(campaign::OpenPlacement{{mission}});
      game.run(3000);
      const nlohmann::json again = game.player.settings.getJson("kept_army");
      // The scene may move the units from the cells given above. So the first round's result is
      // the input of the second, which must reproduce it exactly.
      if (isFirst)
        kept = again;
      else
        EXPECT_EQ(again, kept);
      EXPECT_EQ(again[battle].size(), 2u);
      EXPECT_EQ(again[battle][1][1], group);
      // A key press needs both phases. It leaves the placement as a player would, before another
      // mission is visited.
      for (const auto phase : {engine::Touch::began, engine::Touch::ended})
        game.app.feed({.kind = engine::InputEvent::key, .phase = phase, .name = "back"});
      game.run(1000);
      game.app.scenes.go(campaign::OpenPlacement{{mission + 1}});
      game.run(3000);
      EXPECT_EQ(game.player.settings.getJson("kept_army"), again)
          << "a visit to another mission must not change the saved army";
      game.app.scenes.go(campaign::OpenPlacement{{mission}});
      game.run(3000);
      game.tap({138, game.stage.height - 70});
      game.run(1000);
      EXPECT_TRUE(game.app.scenes.at<battlefield::OpenBattle>());
      EXPECT_EQ(game.player.settings.getJson("kept_army"), again);
      // Starting the battle has left the saved army as it was. The army goes only now, when the
      // result of this mission's battle is announced.
      game.app.bus.send(battlefield::BattleEnded{{.mission = mission}, {}});
      EXPECT_EQ(game.player.getText("kept_army"), "");
    }
  }
}

// Searches the whole tree below the group, depth first, and stops at the first arrow. The casts
// give null for a child of another type, so children that are neither arrows nor groups are passed
// over.
static bool hasArrow(engine::Group& group) {
  for (int i = 0; i < group.count(); ++i) {
    if (dynamic_cast<battlefield::MapPointer*>(&group.child(i))) return true;
    if (auto* inner = dynamic_cast<engine::Group*>(&group.child(i)); inner && hasArrow(*inner)) return true;
  }
  return false;
}

TEST(Placement, ShowsNewPlayersAnArrowOnlyWhileTheChosenUnitFits) {
  kit::Game game(1);
  // These lessons count as passed, so that they don't cover the map, but the tutorial itself stays
  // on, since the arrow is meant for new players.
  for (const int lesson : {core::lesson::PLACEMENT, core::lesson::PLACE_UNITS})
    game.player.lessons.pass(lesson);
  game.player.army.addUnits(core::unit::KV_5, 3);
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.go(campaign::OpenPlacement{{1}});
  game.run(3000);
  EXPECT_TRUE(hasArrow(*game.stage.parent()));
  // Two taps can't use up three tanks. So the arrow must vanish because the next tank no longer
  // fits, not because none is left.
  for (int i = 0; i < 2; ++i) {
    game.tap({683, 300});
    game.run(1000);
  }
  EXPECT_FALSE(hasArrow(*game.stage.parent()));
}

// The officer says "tap the bright ground". This tap mustn't only send him away.
TEST(Placement, PlacesAUnitByTheTapThatTheLessonAsksFor) {
  kit::Game game(1);
  game.player.army.addUnits(core::unit::T_26, 3);
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.go(campaign::OpenPlacement{{1}});
  game.run(4000);
  // Without a lesson on the screen, the tap below would prove nothing, so the test stops here if
  // the tutor is idle.
  ASSERT_TRUE(game.context.tutor.isBusy());
  game.tap({683, 300});
  game.run(1000);
  const nlohmann::json kept = game.player.settings.getJson("kept_army");
  EXPECT_EQ(kept["mission 1"].size(), 1u) << kept.dump();
  EXPECT_TRUE(hasArrow(*game.stage.parent())) << "nothing shows where the next unit can stand";
}

// After placing the last tank, the player may go on tapping in haste. At first, such taps place nothing.
// After a tap on a card, the next tap places that card's unit.
TEST(Placement, IgnoresHastyTapsAfterTheLastUnitOfAKind) {
  using namespace core::unit;
  // RECRUITS is a point on the recruits' card, which chooses that kind when it is tapped.
  constexpr engine::Vec GROUND{683, 300}, RECRUITS{781, 699};
  const struct {
    const char* what;
    // With a pause of 300, five taps come 300 to 1500 ms after the first one and place nothing.
    // With 500 they last until 2500 ms, and two of the five place a rifleman. A single tap after
    // 900 ms counts at once.
    engine::Ms pause;  // before each tap
    std::vector<engine::Vec> taps;
    std::vector<int> placed;
    // Cases that leave this out have nine riflemen. With five, the 14 taps place just these five,
    // and the other nine taps place no recruit, although nine recruits are in stock. With one, a
    // recruit follows within the five taps.
    int riflemen = 9;
  } CASES[] = {{"goes on", 300, {GROUND, GROUND, GROUND, GROUND, GROUND}, {KV_5}},
               {"goes on and on", 500, {GROUND, GROUND, GROUND, GROUND, GROUND}, {KV_5, RIFLEMAN, RIFLEMAN}},
               {"takes all", 500, {GROUND, GROUND, GROUND, GROUND, GROUND}, {KV_5, RIFLEMAN, RECRUIT}, 1},
               {"taps on after a squad",
                300,
                std::vector(14, GROUND),
                {KV_5, RIFLEMAN, RIFLEMAN, RIFLEMAN, RIFLEMAN, RIFLEMAN},
                5},
               {"has had time to look", 900, {GROUND}, {KV_5, RIFLEMAN}},
               {"chooses at once", 300, {RECRUITS, GROUND}, {KV_5, RECRUIT}},
               {"chooses after a look at the map", 2550, {RECRUITS, GROUND}, {KV_5, RECRUIT}},
               {"looks at them for long", 9000, {RECRUITS, GROUND}, {KV_5, RECRUIT}},
               {"has two thumbs", 100, {RECRUITS, GROUND}, {KV_5, RECRUIT}}};
  for (const auto& test : CASES) {
    kit::Game game(1);
    game.player.setSetting("no_tutorial", 1);
    for (const auto& [kind, count] : {std::pair(KV_5, 1), {RIFLEMAN, test.riflemen}, {RECRUIT, 9}})
      game.player.army.addUnits(kind, count);
    game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
    game.app.scenes.go(campaign::OpenPlacement{{5}});
    game.run(3000);
    // This tap places the only KV_5 and so uses up its kind. Each expected list therefore begins
    // with KV_5, and the pauses of the case count from here.
    game.tap(GROUND);
    for (const engine::Vec at : test.taps) {
      game.run(test.pause);
      game.tap(at);
    }
    const nlohmann::json kept = game.player.settings.getJson("kept_army");
    std::vector<int> placed;
    for (const auto& unit : kept["mission 5"]) placed.push_back(unit[0]);
    EXPECT_EQ(placed, test.placed) << test.what;
  }
}

// The mission itself has room for five planes.
TEST(Placement, HasRoomForThePlanesThatAGeneralAdds) {
  constexpr int AVIATOR = 5, ADDS = 3;
  kit::Game game(1);
  game.player.setSetting("no_tutorial", 1);
  // The new general gets his id when he is added, and the setting makes him the current one. This
  // must happen before the scene opens.
  game.player.setSetting("current_general", game.player.generals.generals.add({.dict_general_id = AVIATOR}));
  game.player.army.addUnits(core::unit::IL_2, 20);
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.go(campaign::OpenPlacement{{5}});
  game.run(3000);
  // Twelve taps and 20 planes are both more than the 5 + 3 = 8 places, so only the room in the
  // group can limit the result.
  for (int tap = 0; tap < 12; ++tap) {
    game.tap({683, 300});
    game.run(600);
  }
  EXPECT_EQ(game.player.settings.getJson("kept_army")["mission 5"].size(), core::GROUP_SIZE + ADDS);
}

// Kinds that have run out leave gaps, which may fill the whole row.
TEST(Placement, AlwaysShowsUnitsThatAreLeft) {
  kit::Game game(1);
  game.player.setSetting("no_tutorial", 1);
  constexpr int KINDS = 12;
  // Walks up the kinds from RECRUIT and adds one unit of each infantry kind until there are
  // twelve. Kinds of other families are skipped without being counted.
  for (int kind = core::unit::RECRUIT, left = KINDS; left > 0; ++kind)
    if (game.player.dict.units[kind].armyFamily() == core::Family::infantry)
      game.player.army.addUnits(kind, 1), --left;
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.go(campaign::OpenPlacement{{5}});
  game.run(3000);
  // A card is recognised by its place: its centre is in the lowest 100 units of the stage and
  // right of 470, and it is narrower than 150. This leaves out the other buttons.
  const auto isCard = [&](const engine::Rect& place) {
    return place.centre().y > game.stage.height - 100 && place.centre().x > 470 && place.width < 150;
  };
  // Each tap uses up a kind, as there is one unit of each. The loop ends after eleven, because
  // after the twelfth no card would be left to find. The long run keeps the next tap from being
  // taken for a hasty one.
  for (int placed = 1; placed < KINDS; ++placed) {
    game.tap({683, 300});
    game.run(2500);
    EXPECT_TRUE(std::ranges::any_of(game.app.input.touchable(), isCard)) << "after " << placed << " units";
  }
}

// The groups' buttons and the eraser act without waiting for their animation, because a second thumb may tap
// the map at once.
TEST(Placement, ReactsToTwoThumbsAtOnce) {
  constexpr engine::Vec GROUND{683, 300}, FIRST{1302, 52}, SECOND{1302, 136}, ERASER{62, 518};
  const struct {
    std::vector<engine::Vec> taps;
    std::vector<int> groups;                        // the group of each placed unit, after all taps
  } CASES[] = {{{GROUND, SECOND, GROUND}, {1, 2}},  // adds an empty group
               {{GROUND, SECOND, GROUND, FIRST, GROUND}, {1, 2, 1}},
               {{GROUND, ERASER, GROUND}, {}},
               {{GROUND, ERASER, ERASER, GROUND}, {}}};
  // In the first case, the second button opens group 2, so the units are in 1 and 2. In the last
  // two, the tap on the ground must erase the unit placed there. If a quick second tap on the
  // eraser put it away, the last case would end with two units.
  for (const auto& test : CASES) {
    kit::Game game(1);
    game.player.setSetting("no_tutorial", 1);
    game.player.army.addUnits(core::unit::T_26, 4);
    game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
    game.app.scenes.go(campaign::OpenPlacement{{5}});
    game.run(3000);
    for (const engine::Vec at : test.taps) {
      game.tap(at);
      game.run(100);
    }
    game.run(1000);
    const nlohmann::json kept = game.player.settings.getJson("kept_army");
    std::vector<int> groups;
    // The key may be absent when no unit is left. It has to be tested first, because operator[] on
    // a const JSON object must not be given a key that it lacks.
    if (kept.contains("mission 5"))
      for (const auto& unit : kept["mission 5"]) groups.push_back(unit[1]);
    EXPECT_EQ(groups, test.groups);
  }
}

// Planes don't stand on the map. The eraser takes them from the picture of their group.
TEST(Placement, ErasesPlanesByTheirGroup) {
  constexpr engine::Vec GROUND{683, 300}, ERASER{62, 518}, FIRST_GROUP{1302, 52}, SECOND_GROUP{1302, 136};
  kit::Game game(1);
  game.player.setSetting("no_tutorial", 1);
  for (const int kind : {core::unit::IL_2, core::unit::T_26}) game.player.army.addUnits(kind, 1);
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.go(campaign::OpenPlacement{{5}});
  game.run(3000);
  std::vector<std::size_t> kept;
  // The plane goes into group 1 and the tank into group 2, which makes two units. With the eraser,
  // a tap on the tank's group changes nothing, a tap on the plane's group leaves one unit, and a
  // tap on the ground takes the tank from the map.
  for (const engine::Vec at : {GROUND, GROUND, ERASER, SECOND_GROUP, FIRST_GROUP, GROUND}) {
    game.tap(at);
    game.run(3000);
    kept.push_back(game.player.settings.getJson("kept_army")["mission 5"].size());
  }
  EXPECT_EQ(kept, (std::vector<std::size_t>{1, 2, 2, 2, 1, 0}));
}

TEST(Placement, ErasesNoLentPlanes) {
  kit::Game game(1);
  game.player.setSetting("no_tutorial", 1);
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.go(campaign::OpenPlacement{{3}});
  game.run(3000);
  constexpr engine::Vec GROUND{683, 300}, ERASER{62, 518}, FIRST_GROUP{1302, 52};
  // The eraser is tapped again to put it away, so that the last tap tries to place a unit. It
  // would succeed if erasing had moved a lent plane into the player's stock.
  for (const engine::Vec at : {ERASER, FIRST_GROUP, ERASER, GROUND}) {
    game.tap(at);
    game.run(3000);
  }
  // For JSON, empty() is true for null as well as for an array without units.
  EXPECT_TRUE(game.player.settings.getJson("kept_army")["mission 3"].empty())
      << "a lent plane has become the player's own";
}

// Many players first try to drag a card onto the map.
TEST(Placement, KeepsTheMapStillUnderADraggedCard) {
  kit::Game game(1);
  game.player.setSetting("no_tutorial", 1);
  game.player.army.addUnits(core::unit::T_26, 3);
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.go(campaign::OpenPlacement{{5}});
  game.run(3000);
  // The drag starts on the card and ends high on the map. If the map scrolled with it, the tap
  // below could meet ground where no tank can stand.
  game.drag({545, 698}, {550, 200});
  game.run(3000);
  game.tap({683, 300});
  EXPECT_EQ(game.player.settings.getJson("kept_army")["mission 5"].size(), 1u);
}

// The shop can open above the scene, and bring units.
TEST(Placement, OffersUnitsThatComeMeanwhile) {
  constexpr int TANK = core::unit::T_26;
  kit::Game game(1);
  game.player.setSetting("no_tutorial", 1);
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.go(campaign::OpenPlacement{{5}});
  game.run(3000);
  // The scene opened without these tanks. It has 100 ms to notice them and must then let a tap on
  // the ground place one, without a tap on their card.
  game.player.army.addUnits(TANK, 3);
  game.run(100);
  game.tap({683, 300});
  EXPECT_EQ(game.player.settings.getJson("kept_army")["mission 5"].size(), 1u);
}

namespace {
// Takes the terms of any scene and ignores them, so one type can serve for both the missions and
// the battle. It is declared outside the test because a local class can't have a template
// constructor.
struct Elsewhere : engine::Scene {
  template <class Terms>
  Elsewhere(engine::Parent parent, const Terms&) : Scene(parent) {}
};
}

// The start deletes the saved placement. If the back button still worked, the player would have to place the
// army again.
TEST(Placement, IgnoresTheBackButtonAfterTheStart) {
  kit::Game game(1);
  game.player.setSetting("no_tutorial", 1);
  game.player.army.addUnits(core::unit::T_26, 1);
  game.app.scenes.add<campaign::OpenPlacement, campaign::PlacementScene>("placement", game.context);
  game.app.scenes.add<campaign::OpenMissions, Elsewhere>("missions");
  game.app.scenes.add<battlefield::OpenBattle, Elsewhere>("battle");
  game.app.scenes.go(campaign::OpenPlacement{{2}});
  game.run(3000);
  // The map, the start button, the back button.
  for (const engine::Vec at : {engine::Vec{683, 300}, {138, 698}, {61, 68}}) {
    // Only 50 ms lie between the start and the back button, so the second tap comes while the
    // change of scene is still under way.
    game.tap(at);
    game.run(50);
  }
  game.run(2000);
  // If the back button had won, the missions would be open here instead of the battle.
  EXPECT_TRUE(game.app.scenes.at<battlefield::OpenBattle>());
}
