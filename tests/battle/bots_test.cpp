#include <gtest/gtest.h>

#include "battle/bots/duel_bot.h"
#include "battle/bots/mission_bot.h"
#include "battle/zones.h"
#include "tests/battle/field.h"

using namespace battle;

// A map with a river, a ford, a wood, a house with a garrison, and enemies out of sight.
TEST(MissionBot, WinsMissionsOfEveryKind) {
  auto rows = field::openField(50, 50);
  for (int x = 0; x < 50; ++x)
    if (x < 20 || x > 24) rows[25][std::size_t(x)] = 'w';
  for (int x = 5; x < 12; ++x) rows[12][std::size_t(x)] = rows[13][std::size_t(x)] = 'x';
  for (int y = 5; y < 9; ++y) rows[std::size_t(y)].replace(38, 4, "1111");
  for (int x = 20; x < 32; ++x)
    rows[45][std::size_t(x)] = rows[46][std::size_t(x)] = rows[47][std::size_t(x)] = 's';
  rows[15][30] = 'H';
  rows[2].replace(5, 5, "33333");
  rows[34].replace(21, 4, "2222");
  using Kind = core::GoalKind;
  struct Case {
    Goal goal;
    double time;
  };
  for (const auto& [goal, time] : std::vector<Case>{{{Kind::destroyAll}, 0},
                                                    {{Kind::clearZone, 0, 0, 1}, 0},
                                                    {{Kind::destroyKind, field::FIELD_GUN}, 0},
                                                    {{Kind::reachZone, 0, 0, 1}, 0},
                                                    {{Kind::reachEmptyZone, 0, 0, 1}, 0},
                                                    {{Kind::fewLosses, 0, 20}, 60},
                                                    {{Kind::holdZone, 0, 0, 2}, 240}}) {
    auto setup = field::setup(rows,
                              {{field::TANK, 2, {40, 6}},
                               {field::RECRUIT, 2, {39, 7}},
                               {field::RECRUIT, 2, {41, 8}},
                               {field::FIELD_GUN, 2, {12, 10}},
                               {field::RECRUIT, 2, {22, 20}}},
                              {field::RECRUIT, 2, 2});
    for (int place = 0; place < 15; ++place) {
      int kind = place < 6    ? field::SLOW_TANK
                 : place < 12 ? field::RECRUIT
                 : place < 14 ? field::FIELD_GUN
                              : field::LAUNCHER;
      setup.army.push_back({kind, 1 + place / 5, {20 + place % 8, 45 + place / 8}});
    }
    setup.mission.primary = goal;
    setup.mission.timeLimit = time;
    if (goal.kind == Kind::holdZone)
      for (int wave = 1; wave <= 4; ++wave)
        setup.script.push_back({.id = wave,
                                .kind = core::EventKind::come,
                                .triggerTime = wave * 30.0,
                                .zoneFrom = 3,
                                .zoneTo = 2,
                                .units = {{field::RECRUIT, 3, {}}, {field::TANK, 1, {}}}});
    Battle battle(setup);
    MissionBot commander(Side::own);
    for (double end = 30 * 60000; battle.time() < end && !battle.over(); battle.step())
      commander.step(battle);
    EXPECT_TRUE(battle.referee().outcome().won)
        << "goal " << int(goal.kind) << ": " << nameOf(battle.referee().outcome().reason) << ", "
        << battle.units().count(Side::own) << " own and " << battle.units().count(Side::enemy)
        << " enemy units left";
  }
}

// One soldier beside the zone sees enemies while the rest of the army is still far away.
TEST(MissionBot, SendsTheArmyToAPlaceUnderAttack) {
  auto rows = field::openField(50, 50);
  rows[12].replace(20, 4, "2222");
  rows[40].replace(20, 5, "sssss");
  auto setup = field::setup(
      rows, {{field::RECRUIT, 1, {21, 12}}, {field::FIELD_GUN, 2, {21, 9}}, {field::FIELD_GUN, 2, {24, 9}}});
  for (int place = 0; place < 5; ++place) setup.army.push_back({field::RECRUIT, 1, {20 + place, 40}});
  setup.mission.primary = {core::GoalKind::holdZone, 0, 0, 2};
  setup.mission.timeLimit = 240;
  Battle battle(setup);
  MissionBot commander(Side::own);
  for (battle.step(); battle.time() < 15000; battle.step()) commander.step(battle);
  for (const Unit* unit : battle.units().of(Side::own))
    EXPECT_LT(unit->cell.y, 40) << "the whole army must go to the place under attack";
}

TEST(DuelBot, SendsOffNoMoreUnitsThanABeginner) {
  struct Case {
    double pause;
    int held, sent;  // `held`: zones in which the beginner's units stand from the start
  };
  for (const auto& [pause, held, sent] :
       {Case{DuelBot::SLOW, 0, 2}, {DuelBot::SLOW, 4, 6}, {DuelBot::QUICK, 0, 6}}) {
    auto rows = field::openField(80, 80);
    for (int zone = 0; zone < 5; ++zone)
      rows[40].replace(std::size_t(10 + 12 * zone), 3, 3, char('1' + zone));
    auto setup = field::setup(rows);
    for (int place = 0; place < 6; ++place) {
      setup.army.push_back({field::TANK, 1, {30 + 2 * place, 5}});
      setup.army.push_back({field::TANK, 1, {30 + 2 * place, 75}, Side::enemy, false, 0, Controller::bot});
    }
    for (int zone = 0; zone < held; ++zone) setup.army.push_back({field::TANK, 2, {12 + 12 * zone, 41}});
    setup.rules = onlineRules();
    setup.controllers[std::size_t(Side::enemy)] = Controller::bot;
    Battle battle(std::move(setup));
    battle.step();
    const auto& own = battle.units().of(Side::own);
    battle.give({.what = order::Move{{own[0]->id, own[1]->id}, {30, 10}}});
    DuelBot bot(Side::enemy, DuelBot::Strategy::zerg, 1, pause);
    for (; battle.time() < 15000; battle.step()) bot.step(battle);
    EXPECT_EQ(
        std::ranges::count_if(battle.units().of(Side::enemy), [](auto* unit) { return unit->cell.y < 75; }),
        sent);
  }
}

// The player owns four zones, and wins by holding them for 60 s. So the bot attacks one of them. The bot must
// leave guards in its last zone, because a player with five zones wins at once.
TEST(DuelBot, LeavesGuardsInItsLastZone) {
  for (const auto& [wide, guards] : {std::pair{4, 4}, {12, 6}}) {
    auto rows = field::openField(80, 80);
    auto setup = field::setup(rows);
    const std::array<core::Cell, 5> places{{{5, 5}, {73, 5}, {5, 73}, {73, 73}, {34, 39}}};
    for (std::size_t zone = 0; zone < places.size(); ++zone) {
      const auto [x, y] = places[zone];
      rows[std::size_t(y - 1)].replace(std::size_t(x - 1), zone < 4 ? 4 : wide, zone < 4 ? 4 : wide,
                                       char('1' + zone));
      if (zone < 4) setup.army.push_back({field::TANK, 1, places[zone]});
    }
    for (int place = 0; place < 12; ++place)
      setup.army.push_back({field::TANK, 1, {34 + place, 39}, Side::enemy, false, 0, Controller::bot});
    setup.level = field::level(rows);
    setup.rules = onlineRules();
    setup.controllers[std::size_t(Side::enemy)] = Controller::bot;
    Battle battle(std::move(setup));
    DuelBot bot(Side::enemy, DuelBot::Strategy::cheater, 1, DuelBot::QUICK, true);
    for (battle.step(); battle.time() < 15000; battle.step()) bot.step(battle);
    EXPECT_EQ(battle.units().inZone(5, Side::enemy), guards)
        << "wrong number of guards in the last zone; the army has twelve tanks";
  }
}

// Two zones are attacked, and both lack a defender. The only free tank must help one of them.
TEST(DuelBot, DoesNotSendATankBackAndForth) {
  auto rows = field::openField(80, 80);
  rows[40] = ".........111........................................222.........................";
  rows[70] = ".........333....................444.....................555.....................";
  auto setup = field::setup(rows);
  for (const int x : {11, 54}) {
    setup.army.push_back({field::TANK, 1, {x, 41}, Side::enemy});
    for (const int side : {-3, 3}) setup.army.push_back({field::TANK, 1, {x + side, 31}});
  }
  setup.army.push_back({field::TANK, 1, {33, 41}, Side::enemy});
  setup.rules = onlineRules();
  setup.controllers[std::size_t(Side::enemy)] = Controller::bot;
  Battle battle(std::move(setup));
  while (battle.time() < 2000) battle.step();  // the tanks take their zones
  const UnitId helper = battle.units().of(Side::enemy).back()->id;
  for (const Unit* unit : battle.units().of(Side::own))
    battle.give({.what = order::Move{{unit->id}, unit->cell + core::Cell{0, 20}}});
  DuelBot bot(Side::enemy, DuelBot::Strategy::cheater, 1);
  int turns = 0;
  for (; battle.time() < 10000; battle.step()) {
    bot.step(battle);
    for (const Event& event : battle.events())
      if (const auto* out = std::get_if<event::SetOut>(&event)) turns += out->unit == helper;
  }
  EXPECT_EQ(turns, 1);
}
