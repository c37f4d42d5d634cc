/*
 * Checks when and how a battle ends, both for campaign goals and for battles between two devices.
 * A test first fills in a setup, because map, army, mission and rules go into the constructor of
 * Battle, and then forces a situation with orders, reports or hit points set to 0. Units that are
 * killed this way are judged in the steps that follow, so the tests run the battle on before they
 * read the referee's outcome. The expected results cover the reason for the end, the surviving
 * units, the objectives reached and the owners of zones.
 */
#include <gtest/gtest.h>

#include "battle/map.h"
#include "battle/path_queue.h"
#include "battle/peer/report.h"
#include "battle/world.h"
#include "battle/zones.h"
#include "tests/battle/open_field.h"
#include "tests/battle/pair.h"

using namespace battle;
using core::Cell, core::Objective;

namespace {
// What happens in a case besides the passing of time. The two values standInZone and enemyInZone
// change the setup before the battle exists, while the others act on the finished battle before
// its first step.
enum class Deed { nothing, killAll, killOne, loseOne, loseAll, enterZone, standInZone, enemyInZone };

// Sets the hit points to 0 instead of waiting for a fight, because these tests are about the end of a battle.
void kill(Battle& battle, Side side, int count) {
  // The count goes down only for units of the given side, because the side is compared first. The
  // units die in the order of the list, so a count of 1 takes the first one, and a count above the
  // size of the side takes them all.
  for (const Unit& unit : battle.units())
    if (unit.side == side && count-- > 0) const_cast<Unit&>(unit).hp = 0;
}
}

TEST(CampaignWinCondition, JudgesEveryKindOfGoal) {
  // The fields type, unit, number and zone become the primary goal, time becomes the time limit,
  // and end is the name of the expected reason.
  struct Case {
    int type, unit, number, zone;
    double time;
    Deed deed;
    const char* end;
  };
  // Rows with the same goal often differ in one value to show both sides of a limit. For goal 4,
  // one lost tank fails the goal if the number is 1, but with the number 2 the goal is won when
  // the 20 seconds are over. A time of 0 sets no limit, so such a battle can still be running at
  // the end.
  for (const auto& [type, unit, number, zone, time, deed, end] : std::vector<Case>{
           {5, 0, 0, 0, 0, Deed::nothing, "running"},
           {5, 0, 0, 0, 0, Deed::killAll, "win_primary"},
           {5, 0, 0, 0, 0, Deed::loseAll, "fail_army"},
           {5, 0, 0, 0, 20, Deed::nothing, "fail_timeout"},
           {1, 0, 0, 1, 0, Deed::killOne, "running"},
           {1, 0, 0, 1, 0, Deed::killAll, "win_primary"},
           {2, field::TANK, 0, 0, 0, Deed::killOne, "win_primary"},
           {2, field::RECRUIT, 0, 0, 0, Deed::killOne, "running"},
           {3, 0, 0, 2, 20, Deed::nothing, "win_primary"},
           {3, 0, 0, 2, 20, Deed::enemyInZone, "fail_primary"},
           {4, 0, 1, 0, 20, Deed::loseOne, "fail_primary"},
           {4, 0, 2, 0, 20, Deed::loseOne, "win_primary"},
           {4, field::RECRUIT, 1, 0, 20, Deed::loseOne, "win_primary"},  // the lost unit is a tank
           {11, 0, 0, 2, 0, Deed::enterZone, "win_primary"},
           {11, field::RECRUIT, 0, 2, 0, Deed::enterZone, "running"},
           {12, 0, 0, 2, 0, Deed::enterZone, "win_primary"},
           {12, 0, 0, 2, 0, Deed::standInZone, "win_primary"},  // the army starts in the zone
           {12, 0, 0, 1, 0, Deed::standInZone, "running"},      // enemies are there, too
           {21, field::TANK, 1, 0, 20, Deed::killOne, "win_primary"},
           {21, field::TANK, 2, 0, 20, Deed::killOne, "fail_primary"},
           {41, 0, 1, 0, 20, Deed::loseOne, "win_primary"}}) {  // the lost unit belongs to the army
    // A wall keeps the sides apart. The first enemy is a tank, the others stand in zone 1.
    auto setup = field::setup(
        {"..........", "11........", "..........", "##########", "......2...", ".....222..", "......2..."},
        {{field::TANK, 2, {9, 1}}, {field::RECRUIT, 2, {1, 2}}, {field::RECRUIT, 2, {2, 2}}});
    setup.army = {{field::TANK, 1, {1, 7}}, {field::TANK, 1, {1, 5}}};
    if (deed == Deed::standInZone) setup.army[0].cell = setup.level->cellsOf(zone).front();
    setup.rules.unitsSeekTargets = false;
    setup.mission.primary = {core::GoalKind(type), unit, number, zone};
    setup.mission.timeLimit = time;
    // One slow tank both starts and ends its way in zone 2, so it breaks the goal of holding that
    // zone although the wall stops the other enemies.
    if (deed == Deed::enemyInZone) {
      setup.script = {{.id = 1,
                       .kind = core::EventKind::come,
                       .zoneFrom = 2,
                       .zoneTo = 2,
                       .units = {{field::SLOW_TANK, 1, {}}}}};
    }
    Battle battle(setup);
    if (deed == Deed::killAll || deed == Deed::killOne)
      kill(battle, Side::enemy, deed == Deed::killAll ? 3 : 1);
    if (deed == Deed::loseAll || deed == Deed::loseOne)
      kill(battle, Side::own, deed == Deed::loseAll ? 2 : 1);
    // The cell {7, 6} is in the middle of zone 2. A tank makes the journey, which is why the goal
    // that asks for a recruit stays open.
    if (deed == Deed::enterZone)
      battle.give(
          {Side::own, Controller::local, order::Move{{field::unitOf(battle, field::TANK)->id}, {7, 6}}});
    // The run must last longer than the limit of 20 seconds, or the cases that are decided by the
    // time limit would still be running.
    field::run(battle, 30);
    EXPECT_STREQ(nameOf(battle.referee().outcome().reason), end)
        << "type " << type << " unit " << unit << " number " << number << " deed " << int(deed);
  }
}

TEST(CampaignWinCondition, ReportsObjectivesAndSurvivorsOfAVictory) {
  for (const bool isFast : {true, false}) {
    auto setup = field::setup({"....", "....", "####", "...."},
                              {{field::TANK, 2, {1, 1}}, {field::TANK, 2, {2, 1}}, {field::TANK, 2, {3, 1}}});
    setup.army = {{field::TANK, 1, {1, 4}}, {field::TANK, 1, {3, 4}}, {field::BOMBER, 2, {1, 4}}};
    setup.mission.primary.kind = core::GoalKind::destroyAll;
    setup.mission.secondary = {core::GoalKind::fewLosses, 0, 0, 0};
    setup.mission.fastVictoryTime = isFast ? 100 : 0;
    // An objective from an earlier battle belongs in reached but not in newlyReached. So a fast
    // victory adds fastVictory only to the first of these sets.
    setup.mission.reachedBefore = {Objective::fastVictory};
    Battle battle(setup);
    kill(battle, Side::own, 1);
    // The loss of a reinforcement doesn't reduce the survivors of the same kind.
    BattleInternals::of(battle).units.spawn({.kind = field::TANK, .cell = {2, 4}, .group = 10}).hp = 0;
    // This step handles the player's losses while enemies are still alive, so the victory comes
    // only afterwards.
    battle.step();
    kill(battle, Side::enemy, 3);
    field::run(battle, 2);
    const Outcome& outcome = battle.referee().outcome();
    EXPECT_TRUE(outcome.won);
    // Units were lost, so neither the secondary objective nor noLosses is reached.
    std::set<Objective> reached{Objective::victory, Objective::fewerLosses};
    EXPECT_EQ(outcome.newlyReached, reached);
    if (isFast) reached.insert(Objective::fastVictory);
    EXPECT_EQ(outcome.reached, reached);
    // Two tanks started and one died, which leaves one. If the dead reinforcement counted as well,
    // no tank would be left.
    EXPECT_EQ(outcome.survivors, (UnitCounts{{field::TANK, 1}, {field::BOMBER, 1}}));
  }
}

TEST(Scorer, ReturnsThePlayersUnitsWhenOnlyLentOnesAreLost) {
  auto setup = field::setup(field::openField(20, 20));
  for (int x = 1; x <= 5; ++x)
    setup.army.push_back({.kind = field::TANK, .group = 1, .cell = {2 * x, 4}, .isLent = x <= 3});
  Battle battle(setup);
  // Kills the first living unit with the given flag and returns at once, so calling it twice kills
  // two different units.
  const auto loses = [&](bool isLent) {
    for (Unit& unit : BattleInternals::of(battle).units)
      if (unit.alive() && unit.isLent == isLent) return void(unit.hp = 0);
  };
  loses(true);
  loses(true);
  field::run(battle, 1);
  // Three tanks are still alive here, but one of them is lent, so only two go back to the player.
  EXPECT_EQ(battle.referee().scorer().unitsLeft(), (UnitCounts{{field::TANK, 2}}));
  loses(false);
  field::run(battle, 1);
  EXPECT_EQ(battle.referee().scorer().unitsLeft(), (UnitCounts{{field::TANK, 1}}));
}

TEST(ZonesWinCondition, EndsTheBattleWhenFourZonesAreHeld) {
  auto setup = field::setup({"1.2.3.4.5", "........."});
  setup.rules = onlineRules();
  // Zone n lies in column 2n - 1 of the first row, so the tanks stand on zones 1 to 4 from the
  // start and the countdown begins at once.
  for (int zone = 1; zone <= 4; ++zone) setup.army.push_back({field::TANK, 1, {2 * zone - 1, 1}});
  setup.army.push_back({field::BOMBER, 2, {1, 1}});
  setup.isArmyLent = true;
  Battle battle(setup);
  // The map has one entry for each zone, so a second announcement would just overwrite the first.
  // The counter makes such a repetition visible.
  int ready = 0;
  std::map<int, int> readyAt;
  for (int second = 1; second <= 59; ++second) {
    // The additional step lets the countdown pass the full second before it is compared. After
    // second 1, for example, 59 seconds must be left.
    while (battle.time() < second * 1000 + STEP_MS) {
      battle.step();
      for (const auto& event : battle.events())
        if (auto zone = std::get_if<event::ZoneUnitsReady>(&event)) readyAt[zone->zone] = second, ++ready;
    }
    ASSERT_FALSE(battle.over()) << second;
    EXPECT_EQ(battle.zones().holdLeft(), std::max(0, 60 - second));
  }
  EXPECT_EQ(readyAt, (std::map<int, int>{{1, 15}, {4, 15}}));
  EXPECT_EQ(ready, 2);  // each zone was announced only once
  field::run(battle, 2);
  EXPECT_STREQ(nameOf(battle.referee().outcome().reason), "win_time");
  EXPECT_EQ(battle.referee().outcome().survivors, (UnitCounts{{field::BOMBER, 1}}));  // the tanks were lent
}

TEST(Referee, ContinuesTheHuntWhenAPartnerIsBeaten) {
  Battle battle(field::huntSetup(true, {field::TANK}));
  battle.step();
  battle.applyReport(report::Beaten{});
  EXPECT_EQ(battle.referee().proposedEnd(), EndReason::none);
}

TEST(Referee, ContinuesOnlyAHuntWithoutTheOtherDevice) {
  for (const bool isHunt : {true, false})
    for (const bool isGivenUp : {true, false}) {
      Battle battle(isHunt ? field::huntSetup(true, {field::TANK}) : field::zonesSetup(true, {field::TANK}));
      battle.step();
      if (isGivenUp) battle.give({.what = order::Surrender{}});
      // losePeer returns true if the battle goes on without the other device, so its result must
      // be the opposite of over() in all four cases.
      EXPECT_EQ(battle.losePeer(false), isHunt && !isGivenUp);
      EXPECT_EQ(battle.over(), !isHunt || isGivenUp);
    }
}

// This device has seen a victory while it was offline. The opponent may have won meanwhile.
TEST(Referee, DeclaresNoVictoryAfterItsOwnLineFailed) {
  Battle battle(field::zonesSetup(true, {field::TANK}));
  battle.step();
  // The surrender of the enemy puts a victory within reach before the connection is lost. Without
  // it, the last check would prove nothing.
  battle.give({.side = Side::enemy, .what = order::Surrender{}});
  EXPECT_FALSE(battle.losePeer(true));
  EXPECT_FALSE(battle.referee().outcome().won);
}

// An opponent who withholds the reports that end the battle can't stop the player from winning.
TEST(Referee, EndsAWonBattleWithoutTheOpponentsHelp) {
  for (const bool isHost : {true, false})
    for (const bool tellsScore : {true, false}) {
      SCOPED_TRACE(isHost);
      SCOPED_TRACE(tellsScore);
      auto setup = field::zonesSetup(isHost, {field::TANK, field::TANK});
      Battle battle(setup);
      // The opponent reports its own losses.
      for (const Unit& unit : battle.units())
        if (unit.side == Side::enemy) battle.applyReport(report::Died{unit.number});
      // The limit on the number of steps makes a battle that doesn't end fail the check below
      // instead of blocking the test.
      for (int frame = 0; frame < 60 * 90 && !battle.over(); ++frame) {
        battle.step();
        if (tellsScore && frame % 60 == 0) battle.applyReport(report::Score{});
      }
      EXPECT_TRUE(battle.over() && battle.referee().outcome().won);
    }
}

// The soldiers fight on for both devices when their last carrier has gone.
TEST(Referee, CountsTheSoldiersOfCarriersAsTheArmy) {
  for (const bool isHost : {true, false}) {
    const auto setup = [](bool isHosting) {
      BattleSetup made = field::zonesSetup(isHosting, {field::CARRIER, field::CARRIER});
      made.catalogue = field::moreKinds();
      return made;
    };
    // The player that unloads is also the one that loses. It is the host in one round and the
    // guest in the other, so both roles have to count the soldiers.
    const field::Player idle = [](Battle&) {}, unload = [](Battle& battle) {
      std::vector<UnitId> units;
      for (const Unit* unit : std::as_const(battle).units().of(Side::own)) units.push_back(unit->id);
      if (battle.time() < 2000) battle.give({.controller = Controller::bot, .what = order::Disembark{units}});
      // A death makes both devices count the armies. The guest believes in its victory only after 30 seconds.
      if (battle.time() > 3000 && units.size() == 6) kill(battle, Side::own, 1);
      if (battle.time() > 40000) kill(battle, Side::own, 99);
    };
    field::Pair pair(1, {80, 2}, setup, {isHost ? unload : idle, isHost ? idle : unload});
    while (pair.time() < 39000) pair.step();
    // The first death comes soon after 3 seconds, so a guest that ignored the soldiers would have
    // declared its victory after about 33 seconds. The check at 39 seconds is later than that, but
    // still before the whole army is killed at 40 seconds.
    EXPECT_FALSE(pair.host().over() || pair.guest().over());
    while (pair.time() < 50000) pair.step();
    const Battle& loser = isHost ? pair.host() : pair.guest();
    EXPECT_EQ(loser.referee().outcome().reason, EndReason::loseArmy);
    EXPECT_EQ(pair.difference(), "");
  }
}

// An enemy ship lies in the player's camp from the start.
TEST(Zones, AtSeaLeaveEachSideItsCampUntilItCallsAShip) {
  auto setup = field::setup({"1.2.3.4.5", "........."});
  setup.rules = onlineRules();
  setup.online.isOnWater = true;
  setup.army = {{field::SHIP, 1, {6, 2}}};
  for (const core::Cell cell : {core::Cell{5, 1}, {3, 1}, {3, 2}})
    setup.army.push_back({.kind = field::SHIP, .cell = cell, .side = Side::enemy});
  Battle battle(setup);
  const Zone& camp = battle.zones().zone(3);
  field::run(battle, 100);
  EXPECT_EQ(camp.owner, Side::own);
  battle.give({.what = order::CallUnits{3, 10}});
  field::run(battle, 1);
  EXPECT_EQ(camp.owner, Side::own);
  // Only the called ship has group 10, so the ship that the player had from the start survives.
  // The camp must fall nevertheless, because its protection ended with the call.
  for (Unit& unit : BattleInternals::of(battle).units)
    if (unit.group == 10) unit.hp = 0;
  field::run(battle, 2);
  EXPECT_EQ(camp.owner, Side::enemy);
}
