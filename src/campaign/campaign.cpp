#include "campaign/campaign.h"

#include "api/reports.h"
#include "api/server.h"
#include "battlefield/battle_scene.h"
#include "campaign/building_notices.h"
#include "campaign/mission_scene.h"
#include "campaign/placement_scene.h"
#include "campaign/reinforcement_offer.h"
#include "campaign/results.h"
#include "core/units.h"
#include "player/army.h"
#include "player/player.h"
#include "player/records.h"

namespace campaign {

namespace {
constexpr engine::Ms VICTORY = 2500,  // until the last smoke has cleared over the place that was taken
    AGAIN = 3'000;                    // after the disk has refused
}

Campaign::Campaign(engine::App& app, kit::Context& context, kit::Payments& payments)
    : Owner(app), context(context) {
  app.scenes.add<OpenMissions, MissionScene>("missions", context);
  app.scenes.add<OpenPlacement, PlacementScene>("placement", context);
  app.scenes.add<battlefield::OpenBattle, battlefield::BattleScene>("battle", context);
  listen<battlefield::BattleEnded>([this](const battlefield::BattleEnded& event) { ended(event); });
  listen<battlefield::BattleFailed>([this](const battlefield::BattleFailed& event) {
    this->app().scenes.go(OpenMissions{event.battle.mission, event.battle.isPacked});
  });
  sellReinforcements(payments, app, context.player);
  listen<battlefield::ReinforcementsWanted>([this, &payments](const battlefield::ReinforcementsWanted&) {
    showReinforcementOffer(this->context, this->app(), payments);
  });
  addBuildingNotices(context);
  greet();
}

// Three squads and a few light tanks: enough for the first missions, until the factories deliver.
void Campaign::greet() {
  player::Player& player = context.player;
  if (player.getSetting("battles") > 0 || !player.army.units.empty()) return;
  using namespace core::unit;
  constexpr int RIFLEMEN[] = {RECRUIT, MILITIAMAN, AMERICAN_RIFLEMAN},
                TANKS[] = {T_26, PZ_2, STUART};  // by edition
  std::ignore = player.transaction([&] {         // or at the next start
    return player.army.addUnitsNumber(RIFLEMEN[player.edition.party - 1], 15) &&
           player.army.addUnitsNumber(TANKS[player.edition.party - 1], 4);
  });
}

void Campaign::ended(const battlefield::BattleEnded& event) {
  const int mission = event.battle.mission;
  if (event.outcome.won) {
    const auto rewards = recordVictory(context.player, event.battle, event.outcome);
    if (!rewards) {  // he has been asked to make room
      after(AGAIN, [this, event] { ended(event); });
      return;
    }
    context.server.send(api::SendStats{mission, "completed"});
    const auto goals = context.player.records.getMissionGoals(mission, event.battle.isPacked);
    context.server.send(api::GoalStats{mission, {goals.begin(), goals.end()}});
    after(VICTORY,
          [this, event, rewards] { showVictory(context, app(), event.battle, event.outcome, *rewards); });
    return;
  }
  if (event.outcome.reason == battle::EndReason::failDisconnect) {
    after(1200, [this] { showDisconnect(context, app()); });
    return;
  }
  recordDefeat(context.player, event.battle, event.outcome);
  context.server.send(api::SendStats{mission, "lose"});
  const bool left = event.outcome.reason == battle::EndReason::retreat;
  after(left ? 300 : 1200, [this, event] { showDefeat(context, app(), event.battle, event.outcome); });
}

}
