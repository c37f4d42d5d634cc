#include "campaign/campaign.h"

#include "api/reports.h"
#include "api/server.h"
#include "base/news.h"
#include "battlefield/battle_scene.h"
#include "campaign/mission_scene.h"
#include "campaign/placement_scene.h"
#include "campaign/reinforcement_offer.h"
#include "campaign/results.h"
#include "core/units.h"
#include "kit/currency.h"
#include "kit/message_box.h"
#include "kit/windows.h"
#include "player/army.h"
#include "player/player.h"
#include "player/records.h"
#include "player/wallet.h"

namespace campaign {

namespace {
constexpr engine::Ms VICTORY_DELAY = 2500,  // ms from the end of the battle to the result window
    RETRY_DELAY = 3'000;                    // ms until the next try to save the result
}

Campaign::Campaign(engine::App& app, kit::Context& context, kit::Payments& payments)
    : Owner(app), context(context) {
  app.scenes.add<OpenMissions, MissionScene>("missions", context);
  app.scenes.add<OpenPlacement, PlacementScene>("placement", context);
  app.scenes.add<battlefield::OpenBattle, battlefield::BattleScene>("battle", context);
  listen<battlefield::BattleEnded>([this](const battlefield::BattleEnded& event) { finishBattle(event); });
  listen<battlefield::BattleFailed>([this](const battlefield::BattleFailed& event) {
    // If this was another try after a defeat, its survivors return.
    this->context.player.army.cancelBattle();
    this->app().scenes.go(OpenMissions{{event.battle.mission, event.battle.isPacked}});
  });
  sellReinforcements(payments, app, context.player);
  listen<battlefield::ReinforcementsWanted>([this, &payments](const battlefield::ReinforcementsWanted&) {
    showReinforcementOffer(this->context, this->app(), payments);
  });
  returnFromBattle();
  giveFirstArmy();
}

// If the last run of the game ended during a battle, this counts as a retreat. Unlike after other retreats,
// the surviving units return.
void Campaign::returnFromBattle() {
  player::Player& player = context.player;
  const bool isBack = player.transaction([&] {
    returned = player.army.cancelBattle();
    return returned && (returned.wasLost || player.addSettingValue("loses_show", 1));
  });
  if (!isBack) return;
  listen<base::ArrivedHome>([this](const base::ArrivedHome&) {
    const auto [units, hirePrice, wasLost] = std::exchange(returned, {});
    if (units > 0) notifyAtBase("army_is_back", units);
    if (hirePrice.amount > 0)
      notifyAtBase("hire_is_back", hirePrice.amount, std::string(kit::lookOf(hirePrice.currency).icon));
    if (wasLost && units == 0) notifyAtBase("army_was_lost");
  });
}

void Campaign::notifyAtBase(const char* text, int number, std::string picture) {
  base::whenHome<OpenMissions>(*this, context, [this, text, number, picture = std::move(picture)] {
    kit::showNotice(context, app(),
                    {.title = context.texts["your_army"],
                     .text = context.texts[text],
                     .values = {{"##1", std::to_string(number)}},
                     .picture = picture});
  });
}

// Gives new players soldiers and light tanks for the first missions.
void Campaign::giveFirstArmy() {
  player::Player& player = context.player;
  if (player.getSetting("battles") > 0 || player.getSetting("army_given") || !player.army.units.empty())
    return;
  using namespace core::unit;
  constexpr int RIFLEMEN[] = {RECRUIT, RESERVIST, AMERICAN_RIFLEMAN}, TANKS[] = {T_26, PZ_2, STUART};
  const std::size_t edition = std::size_t(player.edition.party - 1);
  std::ignore = player.wallet.settle(  // if it fails, the next start of the game tries again
      {{},
       {{store::Goods::unit, FIRST_SOLDIERS, RIFLEMEN[edition]}, {store::Goods::unit, 4, TANKS[edition]}}},
      [&] { return player.setSetting("army_given", 1); });
}

void Campaign::finishBattle(const battlefield::BattleEnded& event) {
  const int mission = event.battle.mission;
  // Until now, the placed army was kept: if the game had ended during the battle, it would stand there again.
  if (!event.battle.isArmyLent)
    forgetSavedArmy(context.player, PlacementScene::savedArmyOf({mission, event.battle.isPacked}));
  if (event.outcome.won) {
    const auto payout = recordVictory(context.player, event.battle, event.outcome);
    if (!payout) {  // not saved, for example because the disk is full: tries again
      after(RETRY_DELAY, [this, event] { finishBattle(event); });
      return;
    }
    context.server.send(api::SendStats{mission, "completed"});
    const auto reached = context.player.records.reachedObjectives(mission, event.battle.isPacked);
    api::GoalStats stats{mission};
    for (const core::Objective objective : core::OBJECTIVES)
      stats.goals.push_back(reached.contains(objective));
    context.server.send(stats);
    after(VICTORY_DELAY,
          [this, event, payout] { showVictory(context, app(), event.battle, event.outcome, *payout); });
    return;
  }
  if (event.outcome.reason == battle::EndReason::failDisconnect) {
    context.player.army.cancelBattle();
    after(1200, [this] { showDisconnect(context, app()); });
    return;
  }
  recordDefeat(context.player, event.battle, event.outcome);
  context.server.send(api::SendStats{mission, "lose"});
  const bool left = event.outcome.reason == battle::EndReason::retreat;
  after(left                      ? 300
        : event.outcome.lostPlace ? VICTORY_DELAY  // the camera first moves to the place that the player lost
                                  : 1200,
        [this, event] { showDefeat(context, app(), event.battle, event.outcome); });
}

}
