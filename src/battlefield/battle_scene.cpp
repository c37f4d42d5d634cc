#include "battlefield/battle_scene.h"

#include "api/reports.h"
#include "api/server.h"
#include "battle/air_support.h"
#include "battle/line_up.h"
#include "battle/missions.h"
#include "battle/units.h"
#include "battlefield/goal_places.h"
#include "battlefield/load_battle.h"
#include "battlefield/objective_alerts.h"
#include "battlefield/save_losses.h"
#include "core/format.h"
#include "kit/message_box.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/records.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace battlefield {

using battle::Side;

BattleScene::BattleScene(engine::Parent parent, kit::Context& context, const OpenBattle& request)
    : Scene(parent),
      context(context),
      parameters(request),
      setup(setupFor(app(), context.player, battle::campaignRules(), request.seed)) {
  if (context.isDeveloper && parameters.kinds.empty()) {
    parameters.army.clear();
    parameters.kinds = DebugCommands::army();
    parameters.isArmyLent = true;  // the player's own units stay in the stock
  }
  const player::Player& player = context.player;
  if (battle::loadMission(setup, player.dict, parameters.mission, parameters.isPacked))
    setup.mission.reachedBefore = player.records.reachedObjectives(parameters.mission, parameters.isPacked);
  setup.isArmyLent = parameters.isArmyLent;
  setup.army = parameters.army;
  listen<engine::WindowLeft>([this](const engine::WindowLeft&) { wasLeft = true; });
}

void BattleScene::didShow() {
  const store::dict::Mission& mission =
      context.player.dict.missionsOf(parameters.isPacked)[parameters.mission];
  loadBattle(
      *this, context, setup,
      {.map = parameters.level.empty() ? mission.map_id : parameters.level,
       .steps = {[this, &mission] {
                   if (setup.army.empty())
                     battle::placeArmy(setup, parameters.kinds.empty() ? mission.army : parameters.kinds);
                   battle::lineUp(setup);
                   battle = std::make_unique<battle::Battle>(std::move(setup));
                 },
                 [this] { field = &add<Field>(context, *battle); }, [this] { addControls(); },
                 [this] { field->run(0); }},
       .done = [this] { begin(); },
       .failed = [this](const std::string& problem) { app().bus.send(BattleFailed{parameters, problem}); }});
}

void BattleScene::addControls() {
  commandPanel = &add<CommandPanel>(context, *field);
  if (MissionTimer::isNeeded(battle->setup().mission)) commandPanel->add<MissionTimer>(context, *battle);

  // The very first battle, also in a pack, has no buttons for leaving and pausing.
  const bool isFirst = parameters.mission == 1 && context.player.getSetting("first_mission_first_time") != 1;
  if (isFirst) context.player.setSetting("first_mission_first_time", 1);
  if (!isFirst) addBackButton(context, *commandPanel, [this] { askToLeave(); });
  battlePause = &commandPanel->add<BattlePause>(context, *field, commandPanel->groups, !isFirst);
  commandPanel->add<ObjectiveAlerts>(context, *field).placeTaken = [this] { battlePause->showArrows(); };
  lessons = std::make_unique<BattleLessons>(*this, context, *field, commandPanel->groups, parameters,
                                            [this](bool isOn) { battlePause->setHeld(isOn); });
  if (context.isDeveloper) debugCommands = std::make_unique<DebugCommands>(*this, *field, parameters);

  commandPanel->groups.tapped = [this](int squad) { lessons->happened(Occasion::squadChosen, squad); };
  commandPanel->actions.pressed = [this] { lessons->happened(Occasion::actionPressed); };
  field->input.orderedByTap = [this](bool isObeyed) {
    // When the player comes back to the game, the battle is still paused. During lessons, an order ends this
    // pause.
    if (lessons->isTeaching()) battlePause->goOn();
    lessons->happened(isObeyed ? Occasion::ordered : Occasion::refused);
  };
  if (parameters.isWatched) bot.emplace(Side::own);
  field->stepped = [this] {
    lessons->stepped();
    if (bot && !battle->over()) stepBot();
  };
  listen<battle::Event>(field->events, [this](const battle::Event& event) {
    if (std::holds_alternative<battle::event::Ended>(event)) finish();
  });
}

void BattleScene::begin() {
  player::Player& player = context.player;
  player::Army::Counts placed;  // units from the player's stock; the game lends the others
  for (const battle::PlacedUnit& unit : parameters.army)
    if (!unit.isLent && !parameters.isArmyLent) ++placed[unit.kind];
  const bool isPaid = player.transaction([&] {
    // Another try costs no steel and no units. Units that fell in an earlier try fight again, but they only
    // return to the player's stock after a victory.
    const bool isThere =
        parameters.isRestart || player.army.sendToBattle(placed, {parameters.price, store::Currency::steel});
    return isThere && player.setSetting("last_search_data", "") && player.generals.useGadgets();
  });
  if (!isPaid) return app().bus.send(BattleFailed{parameters, "the army can't be paid"});
  if (!placed.empty()) every(1000, [this](int) { saveSurvivors(context.player, *battle); });
  if (parameters.price > 0 && !parameters.isRestart)
    every(1000, [this](int) { saveHireRefund(context.player, *battle, parameters.price); });
  // Both requests also contain the setting `battles`: SendStats its old value, UnitStats the new one.
  context.server.send(api::SendStats{parameters.mission, "started"});
  player.addSettingValue("battles", 1);
  api::UnitStats army{parameters.mission};
  for (const auto& [kind, count] : battle->referee().tally().start) army.units.push_back({kind, count});
  context.server.send(army);
  eachFrame([this](engine::Ms elapsed) { field->run(elapsed); });
  every(1000, [this](int) { offerWayOut(); });
  lessons->happened(Occasion::begins);
  // Shows where the main objective lies. During lessons, this is only done for a zone that has to be held,
  // because the battle is lost as soon as one or two enemies are in the zone.
  if (battle->setup().mission.primary.kind == core::GoalKind::holdZone || !lessons->isTeaching())
    battlePause->showArrows();
  // Shows the objectives, because the player may not have read them before the battle.
  if (!lessons->isTeaching()) battlePause->showObjectivesBriefly();
  if (wasLeft && !lessons->isSpeaking()) battlePause->waitForPlayer();
}

void BattleScene::stepBot() {
  bot->step(*battle);
  Vec middle;
  float count = 0;
  for (const battle::Unit* unit : battle->units().of(Side::own))
    if (unit->alive() && !unit->isLedByComputer()) {
      middle = middle + toVec(unit->at);
      ++count;
    }
  if (count > 0) field->camera().jumpTo({middle.x / count, middle.y / count});
}

static bool hasAnybody(const battle::Battle& battle) {
  const auto obeys = [](const battle::Unit* unit) { return unit->alive() && unit->obeysPlayer(); };
  // Planes and parachutes may still bring units.
  const auto isOwn = [](const auto& one) { return one.side == Side::own; };
  const battle::AirSupport& air = battle.air();
  return !air.wings().empty() || std::ranges::any_of(battle.units().of(Side::own), obeys) ||
         std::ranges::any_of(air.planes(), isOwn) || std::ranges::any_of(air.parachutes(), isOwn);
}

// Offers reinforcements or surrender if the player has no units left, but allied units fight on. That fight
// can last very long.
void BattleScene::offerWayOut() {
  constexpr int SOON = 3;
  if (field->isPaused || battle->over() || bot) return;
  secondsWithoutUnits = hasAnybody(*battle) ? 0 : secondsWithoutUnits + 1;
  if (secondsWithoutUnits != SOON) return;
  const auto self = engine::Ref<BattleScene>(*this);
  const auto leave = [self] {
    if (self) self->leave();
  };
  const auto call = [self] {
    if (self) self->commandPanel->groups.call.call();
  };
  kit::Notice notice{.title = context.texts["no_squads_left"],
                     .text = context.texts["nobody_to_command"],
                     .button = context.texts["surrender"],
                     .pressed = leave,
                     .other = context.texts["not_now"],
                     .isSurprise = true};
  if (commandPanel->groups.call.hasFreeCall()) {
    notice.text += '\n' + core::fill(context.texts["free_backups"], "##1",
                                     std::to_string(context.player.getSetting("backups_left")));
    notice.isLong = true;
    notice.button = context.texts["get_backups"], notice.pressed = call;
    notice.other = context.texts["surrender"], notice.refused = leave;
  }
  kit::showNotice(context, app(), notice);
}

// Asks whether to leave the battle, which is paused meanwhile.
void BattleScene::askToLeave() {
  if (battle->over()) return;
  const std::string loss = !parameters.isArmyLent ? context.texts["surrender_question"]
                           : parameters.price > 0 ? core::fill(context.texts["surrender_ready"], "##1",
                                                               std::to_string(parameters.price))
                                                  : context.texts["surrender_free"];
  kit::showNotice(context, app(),
                  {.title = context.texts["surrender"],
                   .text = loss,
                   .button = context.texts["yes"],
                   .pressed =
                       [self = engine::Ref<BattleScene>(*this)] {
                         if (self) self->leave();
                       },
                   .other = context.texts["not_now"],
                   .isSurprise = true});
}

void BattleScene::leave() {
  if (battle->over()) return;
  battlePause->end();
  battle->give({.what = battle::order::Surrender{}});
  context.server.send(api::SendStats{parameters.mission, "leave"});
}

void BattleScene::finish() {
  lessons->end();
  battlePause->end();
  commandPanel->close();
  const BattleEnded end{parameters, battle->referee().outcome()};
  if (const auto& place = end.outcome.lostPlace) field->camera().glideTo(toVec(core::centre(place->at)));
  app().bus.send(end);
  countLosses(context.player, end.outcome.tally);
}

void BattleScene::willHide() {
  endAll();
  if (battlePause) battlePause->end();  // a pause stops the game clock, but the base needs it
}

OpenBattle battleFrom(const core::StartOptions& words) {
  return {.mission = words.number("mission", 1),
          .isPacked = words.number("pack") != 0,
          .kinds = words.list("army"),
          .isArmyLent = true,
          .level = words.text("level"),
          .seed = std::uint64_t(words.number("seed")),
          .isWatched = words.number("watch") != 0};
}

}
