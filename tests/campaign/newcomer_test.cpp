/*
 * Adds up the weight of a new player's army and of the army that each mission proposes, family by
 * family, and compares the sums with the mission's limits. This is done for three parties, each
 * with its own game and dictionary. The new player's army is checked against mission 1 only, the
 * proposed ones against their own missions.
 */
#include <gtest/gtest.h>

#include "campaign/campaign.h"
#include "kit/payments.h"
#include "player/army.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "tests/kit/game.h"

// The weights of units and the limits of missions are in two tables, which must fit together.
TEST(MissionLimits, AllowTheFirstArmyAndAllSuggestedArmies) {
  for (const int party : {1, 2, 3}) {
    kit::Game game(party);
    kit::Payments payments{game.app, game.context};
    const campaign::Campaign campaign{game.app, game.context, payments};
    const auto& dict = game.player.dict;
    const auto expectFits = [&](const store::dict::Mission& mission, const std::map<int, int>& army,
                                const char* whose) {
      std::map<core::Family, int> weight;
      for (const auto& [kind, count] : army)
        weight[dict.units[kind].armyFamily()] += count * dict.units[kind].weight;
      const std::string where = whose + std::to_string(party) + " " + mission.map_id;
      // For a family that the army lacks, operator[] creates a weight of 0, so the comparison
      // needs no special case.
      EXPECT_LE(weight[core::Family::infantry], mission.soldier_weight) << where;
      EXPECT_LE(weight[core::Family::artillery], mission.artillery_weight) << where;
      EXPECT_LE(weight[core::Family::vehicle], mission.tank_weight) << where;
    };
    std::map<int, int> first;
    for (const auto* unit : game.player.army.getAllUnits(player::Unit::ready)) ++first[unit->dict_unit_id];
    ASSERT_EQ(first.size(), 2u);
    expectFits(dict.missions[1], first, "newcomer ");
    for (const auto& mission : dict.missions) {
      std::map<int, int> proposed;
      // Each mention of a kind stands for five units, so a kind listed twice counts as ten.
      for (const int kind : mission.army) proposed[kind] += 5;
      expectFits(mission, proposed, "proposed ");
    }
  }
}
