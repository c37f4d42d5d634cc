/*
 * Lists the test battles and plays one of them in a scene. The constructor picks the entry and
 * loads a mission into the setup; didShow() may ask the server for events, then loads the map and,
 * in three steps, places the army and creates the battle, builds the field and adds the controls.
 * After that each frame runs the field, until the Ended event brings up the box with the result.
 * The bits in the entry's `extras` decide which tools are added.
 */
#include "devtools/test_battle.h"

#include <algorithm>

#include "api/battles.h"
#include "api/server.h"
#include "base/open_base.h"
#include "battle/line_up.h"
#include "battle/missions.h"
#include "battle/referee.h"
#include "battle/staging.h"
#include "battle/zones.h"
#include "battlefield/cell_marks.h"
#include "battlefield/controls.h"
#include "battlefield/end_box.h"
#include "battlefield/load_battle.h"
#include "battlefield/open_battle.h"
#include "campaign/open_campaign.h"
#include "core/units.h"
#include "devtools/editor_page.h"
#include "engine/random.h"
#include "kit/overlays.h"
#include "online/versus_bar.h"
#include "online/zone_signs.h"
#include "player/player.h"

namespace devtools {

using battle::BattleRules;

namespace {
using core::unit::RECRUIT, core::unit::T_26;
// Limit of the search for an open cell in placeTestArmy().
constexpr int FARTHEST = 40;
constexpr int ROUNDS = 1000;  // number of frames that the stopwatch measures

// Takes the rules by value, so that an entry of the table can alter a few of them inside its
// initializer.
BattleRules changed(BattleRules rules, void (*change)(BattleRules&)) {
  change(rules);
  return rules;
}

// A name that isn't in the list, or an empty one, gives the first entry. didShow() tells the
// developer when that happens to a name that was typed.
const TestBattle& find(const std::string& name) {
  const auto found = std::ranges::find(testBattles(), name, &TestBattle::name);
  return found == testBattles().end() ? testBattles().front() : *found;
}
}

const std::vector<TestBattle>& testBattles() {
  using T = TestBattle;
  // Static, so that the reference which a scene keeps to its entry stays valid. The first entry is
  // the default of find().
  static const std::vector<TestBattle> all = {
      {.name = "skirmish",
       .description = "an online map against its own units and garrisons: the zones decide",
       .rules = battle::skirmishRules(),
       .army =
           {{1, 24, 1, {1, 10}, 0}, {1, 24, 1, {10, 10}, 0}, {1, 24, 1, {1, 1}, 0}, {1, 24, 1, {10, 1}, 0}},
       .onlineMap = 1,
       .hasGeneral = true},
      {.name = "fog",
       .description = "fog in blocks of any size, with rounded corners",
       .rules = battle::olderRules(),
       .army = {{1, T_26, 5, {35, 35}}},
       .hasGeneral = true},
      {.name = "live-fog",
       .description = "fog that follows every step, square-cut; the white square leads to the mission",
       .rules = changed(battle::olderRules(),
                        [](BattleRules& rules) { rules.visionPeriodMs = 0, rules.pathPeriodMs = 35; }),
       .fog = {.isRounded = false},
       .army = {{1, T_26, 20, {25, 45}}},
       .extras = T::missionButton,
       .hasGeneral = true},
      {.name = "paths",
       .description =
           "units stand in each other's way; searches show their cells until you tap the white square",
       .rules = changed(battle::olderRules(),
                        [](BattleRules& rules) {
                          rules.pathPeriodMs = 0;
                          rules.unitsBlockPaths = true;
                          rules.unitsSeekTargets = false;
                        }),
       .fog = {.block = 1},
       .army = {{1, RECRUIT, 10, {15, 8}},
                {2, RECRUIT, 10, {15, 65}},
                {3, RECRUIT, 10, {15, 65}},
                {4, T_26, 10, {15, 65}},
                {5, T_26, 10, {15, 65}},
                {6, T_26, 10, {15, 65}}},
       .extras = T::routes | T::zoomButtons | T::stopwatch},
      {.name = "cells",
       .description = "fog cell by cell and a small army, with the meter on",
       .rules = changed(battle::olderRules(),
                        [](BattleRules& rules) { rules.pathPeriodMs = 0, rules.unitsSeekTargets = false; }),
       .fog = {.block = 1},
       .army = {{1, RECRUIT, 10, {30, 20}}},
       .extras = T::exitsToBase | T::frameMeter | T::zoomButtons | T::stopwatch | T::cellNumbers},
      {.name = "old-units",
       .description = "plain units of an older kind, which fire only when they are told to",
       .rules = battle::olderUnitRules(),
       .army = {{1, T_26, 5, {35, 35}}, {2, RECRUIT, 5, {35, 40}}}}};
  return all;
}

// Adds the units behind those that the setup's army already has. It reads setup.level without a
// check, so the level must be loaded first; the scene calls this from a loading step.
void placeTestArmy(battle::BattleSetup& setup, const TestBattle& test, std::vector<battle::PlacedUnit> army) {
  // The same seed and the same groups give the same cells.
  engine::Random dice(setup.seed);
  if (army.empty())
    for (const TestBattle::Group& group : test.army)
      for (int i = 0; i < group.count; ++i) {
        // A spread of 3 leaves at most 7 x 7 = 49 cells, so two units of a group may draw the same
        // one. The search below looks at the marks of the map, not at other units.
        const auto away = [&] { return int(dice.whole(-group.spread, group.spread)); };
        // Braces evaluate the two draws from left to right. As arguments in parentheses their
        // order would be open, and a seed could give different cells with another compiler.
        army.push_back({group.kind, group.group, group.around + core::Cell{away(), away()}});
      }
  const auto start = setup.level->start[std::size_t(battle::Side::own)];
  // All units shift by the same amount, so the formation keeps its shape. If the map's start lies
  // 10 columns to the right of FIELD_START, each unit moves 10 columns to the right; without a
  // start the cells count as written.
  const core::Cell from = start ? *start - battle::FIELD_START : core::Cell{};
  // holds() is asked first, so that a cell outside the map isn't looked up.
  const auto isOpen = [&marks = setup.level->marks](core::Cell cell) {
    return marks.holds(cell) && !(marks[cell] & (battle::CLOSED | battle::NO_TANKS));
  };
  for (battle::PlacedUnit& unit : army) {  // moves each unit to the nearest cell that vehicles can enter
    // If there is no open cell within FARTHEST, the unit stays in the army and gets the default
    // cell.
    unit.cell = battle::nearestCell(from + unit.cell, FARTHEST, isOpen).value_or(core::Cell{});
    unit.isLent = true;  // nothing is taken from the player's stock
    setup.army.push_back(unit);
  }
  // Has to wait until the army is complete.
  battle::lineUp(setup);
}

// `setup` takes its rules from `test`, so `test` must stay before `setup` in the class: members
// are initialised in the order of their declaration, not of this list.
TestBattleScene::TestBattleScene(engine::Parent parent, kit::Context& context, const OpenTestBattle& request)
    : Scene(parent),
      context(context),
      open(request),
      test(find(request.scene)),
      setup(battlefield::setupFor(app(), context.player, test.rules, request.seed)) {
  battle::General& general = setup.generals[std::size_t(battle::Side::own)];
  // An entry without a general gets an empty one; the gadgets go in both cases.
  if (!test.hasGeneral) general = {};
  general.gadgets.clear();
  setup.online.endsInDraw = false;
  battle::loadMission(setup, context.player.dict, open.level.mission, open.level.isPacked);
}

void TestBattleScene::didShow() {
  // A map named in the request wins over the entry's online map, and then the server isn't asked.
  const bool isSkirmish = test.onlineMap && open.level.map.empty();
  // Set before the question is sent, because a later assignment could overwrite the `true` of an
  // answer.
  hasEvents = !isSkirmish;
  if (isSkirmish) askForEvents();
  battlefield::loadBattle(
      *this, context, setup,
      {.map = isSkirmish ? std::to_string(test.onlineMap) : open.level.name(context.player.dict),
       .isOnline = isSkirmish || open.level.isOnlineMap(),
       .ready = [this] { return hasEvents; },
       .steps = {[this] {
                   // The order of the steps is fixed: the army must be in the setup before the
                   // battle takes it over, the field needs the battle, and the controls need the
                   // field. Later code reads battle->setup(), since `setup` has been moved from.
                   placeTestArmy(setup, test, open.army);
                   battle = std::make_unique<battle::Battle>(std::move(setup));
                 },
                 [this] { buildField(); }, [this] { addControls(); }},
       .done =
           [this] {
             // An empty name asks for the default, so it isn't reported as unknown.
             const bool isKnown = open.scene.empty() || open.scene == test.name;
             say(isKnown ? test.description
                         : "there is no test battle \"" + open.scene + "\", so this is " + test.name);
             eachFrame([this](engine::Ms elapsed) {
               field->run(elapsed);
               if (open.isTour) field->camera().sweep();
             });
           },
       .failed =
           [this](const std::string& problem) {
             say(problem);
             app().scenes.go(base::OpenBase{});
           }});
}

// Shows a text, which is added to the stage so that it stays when the scene ends.
void TestBattleScene::say(const std::string& text) {
  constexpr engine::Ms LASTS = 5000;
  app().stage().add<kit::Hint>(context, text, LASTS);
}

// Asks the server for mission events. This battle doesn't carry them out, but it searches their paths while it
// loads.
void TestBattleScene::askForEvents() {
  // Drops what the mission brought along. If the request fails, the script stays empty.
  setup.script.clear();
  // The type comes from the app's random numbers and not from the setup's seed, so a repeated seed
  // can still meet other events.
  const api::GetEventForOnlineLevel request{.type = int(app().random.whole(1, 4)), .mission = 1};
  context.server.ask(*this, request, [this](const api::Result<api::GetEventForOnlineLevel>& answer) {
    // A failed request counts as an answer too, otherwise the loading would go on waiting for
    // `ready`.
    hasEvents = true;
    if (answer && !battle::readScript(api::textOf(*answer), setup.script))
      app().log("The server's events for this map make no sense", engine::Level::warning);
  });
}

void TestBattleScene::buildField() {
  battlefield::FieldOptions options{.fog = test.fog};
  // A block of 0 in the request keeps the size that the entry has chosen.
  if (open.block > 0) options.fog.block = open.block;
  if (test.extras & TestBattle::stopwatch) {
    // Created before the field, which gets a plain pointer to it in the options. The scene remains
    // the owner.
    stopwatch =
        std::make_unique<engine::Stopwatch>([this](const std::string& line) { app().log(line); }, ROUNDS);
    options.stopwatch = stopwatch.get();
    // The Staging is a temporary object, needed only to reach watchPaths(). This adds the path
    // searches to the parts that the stopwatch times.
    battle::Staging(*battle).watchPaths([this](std::string_view name, bool begins) {
      if (begins)
        stopwatch->start(name);
      else
        stopwatch->end(name);
    });
  }
  field = &add<battlefield::Field>(context, *battle, options);
}

void TestBattleScene::addControls() {
  commandPanel = &add<battlefield::CommandPanel>(context, *field);
  // The rules decide here, not the map: battles for zones get the bar and the signs, others a
  // timer if their mission needs one.
  if (test.rules.winCondition == BattleRules::WinCondition::zones) {
    commandPanel->add<online::VersusBar>(context, battle->zones());
    // null: these zones give no units that the player could call
    field->aboveFog().add<online::ZoneSigns>(context, *field, battle->zones(), nullptr);
  } else if (battlefield::MissionTimer::isNeeded(battle->setup().mission))
    commandPanel->add<battlefield::MissionTimer>(context, *battle);
  battlefield::addBackButton(context, *commandPanel, [this] {
    if (test.extras & TestBattle::exitsToBase) return app().scenes.go(base::OpenBase{});
    // Surrendering ends the battle by its own rules, so the result appears through finish() as
    // after other defeats.
    battle->give({.what = battle::order::Surrender{}});
  });
  listen<battle::Event>(field->events, [this](const battle::Event& event) {
    if (std::holds_alternative<battle::event::Ended>(event)) finish();
  });
  addExtras();
}

// The extras are independent bits, so an entry can combine them: routes, zoomButtons and stopwatch
// make 2 + 16 + 32 = 50. Two of them are handled elsewhere, `stopwatch` in buildField() and
// `exitsToBase` at the back button. The command panel and the field must exist by now.
void TestBattleScene::addExtras() {
  const engine::Stage& screen = app().stage();
  const engine::Colour white = engine::rgb(0xFFFFFF);
  if (test.extras & TestBattle::missionButton)
    addSquare(*commandPanel, {screen.width / 2, screen.height - 50}, {100, 100}, white, "", [this] {
      app().scenes.go(battlefield::OpenBattle{
          .mission = open.level.mission, .isPacked = open.level.isPacked, .isArmyLent = true});
    });
  if (test.extras & TestBattle::routes) {
    auto& shown = field->aboveFog().add<battlefield::Routes>(*field, true);
    addSquare(*commandPanel, {screen.width / 2 + 300, 50}, {100, 100}, white, "",
              [&shown] { shown.clear(); });
    // The drawings themselves listen, not the scene, because the callback uses a reference to
    // them.
    shown.listen<battle::Event>(field->events, [&shown](const battle::Event& event) { shown.hear(event); });
  }
  if (test.extras & TestBattle::cellNumbers) field->onGround().add<battlefield::CellMarks>(*field);
  if (test.extras & TestBattle::frameMeter) add<engine::FrameMeter>().y = app().stage().height - 20;
  // The divisors are floats because 1 / 2 and 1 / 6 in whole numbers would be 0.
  if (test.extras & TestBattle::zoomButtons)
    battlefield::addZoomButtons(context, *commandPanel, field->camera(), {1, 1 / 2.f, 1 / 6.f});
}

// Closes the panel and shows the result, with a reason only after a defeat. The first action opens
// the same request again, including its army and seed.
void TestBattleScene::finish() {
  commandPanel->close();
  const auto& texts = context.texts;
  const battle::Outcome& outcome = battle->referee().outcome();
  add<battlefield::EndBox>(
      context, texts[outcome.won ? "mission_completed" : "mission_failed"],
      outcome.won ? "" : battlefield::reasonOf(texts, outcome.reason),
      [this] { app().scenes.go(OpenTestBattle(open)); },
      [this] {
        // Depends on the entry alone: it leads to the base even if the request named another map.
        if (test.onlineMap) return app().scenes.go(base::OpenBase{});
        app().scenes.go(campaign::OpenMissions{{open.level.mission, open.level.isPacked}});
      });
}

}
