/*
 * Stages a battle of 300 units and a Field view of it in a test game, and in each iteration times
 * one run of the view and then one plain step of the battle. The cost of the view is the
 * difference of the two sums, so both must be taken on the same battle and equally often.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "battle/missions.h"
#include "battlefield/field.h"
#include "player/player.h"
#include "tests/battle/field.h"
#include "tests/kit/game.h"

// The time per frame to place and sort the sprites of 300 fighting units, without the simulation. Nothing is
// drawn.
namespace {

void fightingFrame(benchmark::State& state) {
  kit::Game game(3);
  battle::BattleSetup setup;
  setup.catalogue = battle::catalogueOf(game.player.dict);
  auto text = battle::readLevel(field::levelText(field::openField(60, 60)), "bench");
  setup.level = battle::buildLevelMap(std::make_shared<battle::LevelFile>(text.value), setup.catalogue).value;
  setup.rules.winCondition = battle::BattleRules::WinCondition::none;
  for (auto& general : setup.generals)
    general.skillPoints[0] = general.skillPoints[6] = 1e6f;  // no unit is destroyed
  // The units fill 24 columns from 18 and 13 rows from 24, the last one half full. The sides
  // alternate with the unit number, so neighbours in a row are enemies.
  for (int unit = 0; unit < 300; ++unit)
    setup.army.push_back({unit % 3 ? 31 : 113,
                          1,
                          {18 + unit % 24, 24 + unit / 24},
                          unit % 2 ? battle::Side::own : battle::Side::enemy});
  battle::Battle battle(std::move(setup));
  auto& field = game.stage.add<battlefield::Field>(game.context, battle);

  double whole = 0, fight = 0;
  const auto timed = [](auto work) {
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
  };
  for (auto _ : state) {
    whole += timed([&] { field.run(battle::STEP_MS); });
    fight += timed([&] { battle.step(); });  // the simulation alone
  }
  const double frames = double(state.iterations());
  state.counters["view_ms"] = (whole - fight) / frames;
  state.counters["battle_ms"] = fight / frames;
}
BENCHMARK(fightingFrame)->Unit(benchmark::kMillisecond);

}
