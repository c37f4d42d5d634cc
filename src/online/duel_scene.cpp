#include "online/duel_scene.h"

#include "api/battles.h"
#include "api/reports.h"
#include "api/server.h"
#include "base/open_base.h"
#include "battle/bots/tank_hunt_bot.h"
#include "battle/referee.h"
#include "battlefield/controls.h"
#include "battlefield/load_battle.h"
#include "battlefield/save_losses.h"
#include "core/lessons.h"
#include "core/tuning.h"
#include "core/units.h"
#include "kit/message_box.h"
#include "kit/text.h"
#include "kit/tutor.h"
#include "online/duel_result_window.h"
#include "online/handshake.h"
#include "player/player.h"

namespace online {

using battle::Side;

namespace {
constexpr engine::Ms AT_THE_RESULT = 10'000,  // ms for which the result of a battle between bots is shown
    AGAIN = 3'000;                            // ms until the next try to save the result
}

DuelScene::DuelScene(engine::Parent parent, kit::Context& context, const OpenDuel& given)
    : Scene(parent),
      context(context),
      duel(given),
      setup(battlefield::setupFor(app(), context.player, battle::onlineRules(), given.seed)) {
  duel.seed = setup.seed;
}

void DuelScene::didShow() {
  if (!duel.isFake) callPlayer();
  const auto buildField = [this] {
    field = &add<battlefield::Field>(
        context, *battle, battlefield::FieldOptions{.sidePins = true, .keepsPace = other == Other::player});
  };
  battlefield::loadBattle(
      *this, context, setup,
      {.map = duel.map,
       .isOnline = true,
       .isCovered = duel.isCovered,
       .findProblem =
           [this] {
             const auto& start = setup.level->start;
             return start[1] && start[2] ? "" : duel.map + " has no places for two armies";
           },
       .ready = [this] { return !session || session->state() != Session::calling; },
       .steps = {[this] { buildBattle(); }, buildField, [this] { addControls(); }, [this] { field->run(0); }},
       .done = [this] { begin(); },
       .failed =
           [this](const std::string&) {
             kit::showMessageWindow(this->context, app(), kit::Message::disconnect);
             app().scenes.go(base::OpenBase{.showNetwork = true});
           }});
}

void DuelScene::callPlayer() {
  session = std::make_unique<Session>(
      context.server.join(channelName("game", duel.battleId, duel.key)), duel.isHost,
      [this](const std::string& line) { app().log(line, engine::Level::warning); });
  eachFrame([this](engine::Ms elapsed) { session->step(elapsed); });
  constexpr int LATE = 4;  // seconds; most devices join earlier
  const int patience = context.player.tuning.mp_battle_delay;
  after(LATE * 1000, [this, patience] {
    if (session->state() == Session::calling) app().bus.send(OpponentIsLate{patience - LATE});
  });
  after(patience * 1000, [this] {
    if (session->state() == Session::calling) session->goAlone();
  });
}

// Builds the battle, once it is known whether another player takes part.
void DuelScene::buildBattle() {
  if (session) other = session->state() == Session::together ? Other::player : Other::absent;
  if (other == Other::absent) duel.opponent.name += " (bot)";
  placeArmies(setup, duel, context.player.tuning, other == Other::player);
  if (duel.isLedByBot) setup.controllers[std::size_t(Side::own)] = battle::Controller::bot;
  // Makes tests easier, but would be unfair against another player.
  if (context.isDeveloper && other != Other::player) {
    setup.rules.fog = setup.rules.enemyFog = false;
    setup.online.zoneUnits.fill({core::unit::KV_1, core::unit::PANTHER, core::unit::LI_2});
  }
  battle = std::make_unique<battle::Battle>(std::move(setup));
  if (other == Other::player) reporter = std::make_unique<battle::Reporter>(*battle);
}

void DuelScene::addControls() {
  field->aboveFog().add<ZoneSigns>(context, *field, battle->zones(), [this](int zone) { callUnits(zone); });
  commandPanel = &add<battlefield::CommandPanel>(context, *field, context.player.isPremium() ? 3 : 2);
  listen<battle::Event>(field->events, [this](const battle::Event& event) { hear(event); });
  if (context.isDeveloper && other != Other::player)
    commandPanel
        ->add<battlefield::PauseButton>(context, [this](bool isPaused) { field->isPaused = isPaused; })
        .place({55 + battlefield::controlInsets(app().stage()).left, 180});
  // In a tank hunt with another player nobody can surrender, because both win or lose together.
  if (!duel.hunt || other != Other::player) addSurrenderButton();
  if (duel.hunt) {
    commandPanel->add<battlefield::MissionTimer>(context, *battle);
  } else {
    auto& versus = commandPanel->add<VersusBar>(context, battle->zones());
    hints = std::make_unique<DuelHints>(*this, context, *field, *commandPanel, versus);
  }
}

void DuelScene::addSurrenderButton() {
  battlefield::addBackButton(context, *commandPanel, [this] { askToSurrender(); });
}

// Asks whether to surrender. The battle goes on meanwhile, so a hasty tap on the battlefield mustn't answer
// the question.
void DuelScene::askToSurrender() {
  if (battle->over()) return;
  const int stars = starsAtStake(context.player);
  std::string loss = stars > 0 ? core::fill(context.texts["surrender_stars"], "##1", std::to_string(stars))
                               : std::string(context.texts["surrender_battle"]);
  const bool isOwn = std::ranges::any_of(duel.army, [](const auto& unit) { return !unit.isLent; });
  if (isOwn) loss = context.texts["living_come_home"] + ' ' + loss;
  question = kit::showNotice(context, app(),
                             {.title = context.texts["surrender"],
                              .text = loss,
                              .button = context.texts["yes"],
                              .pressed =
                                  [self = engine::Ref<DuelScene>(*this)] {
                                    if (self) self->battle->give({.what = battle::order::Surrender{}});
                                  },
                              .other = context.texts["not_now"],
                              .isSurprise = true});
}

// Adds a line that appears when the other player is silent, when the player's own connection is lost, or when the
// battle waits for the opponent's device. In a hunt, it also tells a player without an army what to wait for, even
// if a bot leads the partner's army.
void DuelScene::addSilenceSign() {
  constexpr int OFTEN = 250, SOON = 6;
  auto& sign = commandPanel->add<engine::Group>();
  auto &ours = sign.add<engine::Group>(), &theirs = sign.add<engine::Group>(),
       &fallen = sign.add<engine::Group>();
  battlefield::addLine(ours, context.texts["network_problems"]);
  battlefield::addLine(theirs, context.texts[duel.hunt ? "partner_silent" : "no_answer"]);
  battlefield::addLine(fallen, context.texts["partner_fights_on"]);
  sign.x = app().stage().width / 2;
  sign.visible = false;
  sign.every(OFTEN, [this, &sign, &ours, &theirs, &fallen, still = 0](int) mutable {
    const battle::Referee& referee = battle->referee();
    still = referee.isStopped() && !referee.over() ? still + 1 : 0;
    ours.visible = other == Other::player && session->isCut();
    const bool isSilent =
        ours.visible || (other == Other::player && session->connectionState() == battle::Connection::silent);
    fallen.visible = !isSilent && duel.hunt && !referee.isStopped() && !commandPanel->groups.groups();
    theirs.visible = !ours.visible && !fallen.visible;
    sign.visible = isSilent || still >= SOON || fallen.visible;
    // Makes room for the text that tells the player where to aim.
    sign.y = field->input.mode().kind == battlefield::TapMode::none ? 150 : 103;
  });
}

void DuelScene::begin() {
  // No bot replaces a chosen opponent who hasn't joined.
  if (other == Other::absent && duel.isChosenOpponent) {
    kit::showMessageWindow(context, app(), kit::Message::no_answer);
    return app().scenes.go(base::OpenBase{.showNetwork = true});
  }
  if (!payForDuel(context.player, duel)) return app().scenes.go(base::OpenBase{.showNetwork = true});
  every(1000, [this](int) { battlefield::saveSurvivors(context.player, *battle); });
  if (battle->setup().online.isOnWater) showFirstShip();
  // The camera starts at the player's units, and the message mustn't cover them.
  if (duel.hunt && context.tutor.markShown(core::lesson::TANK_HUNT))
    field->officer.say("hunt_together", field->camera().centre() - engine::Vec{0, 1});
  if (hints) hints->begin();
  addBots();
  if (other == Other::player || duel.hunt) addSilenceSign();
  if (other == Other::player && duel.hunt) shareTaps();
  field->stepped = [this] { step(); };
  eachFrame([this](engine::Ms elapsed) { runFrame(elapsed); });
  app().bus.send(DuelStarted{});
}

// Moves the camera to the point halfway between the army and its home zone. The first ship appears in that
// zone, and neither the squads' buttons nor the edge of a tablet's screen may hide it.
void DuelScene::showFirstShip() {
  core::MapPoint army;
  float count = 0;
  for (const battle::Unit* unit : battle->units().of(Side::own)) {
    army = army + unit->at;
    ++count;
  }
  if (count == 0) return;
  const core::MapPoint ship = battle->zones().zone(battle->zones().camp(Side::own)).centrePoint;
  engine::Vec middle = battlefield::toVec({(army.x / count + ship.x) / 2, (army.y / count + ship.y) / 2});
  // Screen units beside the zone's flag. The ship's icon hangs left of the flag.
  constexpr float RIGHT = 30, LEFT = 150;
  const float half = app().stage().width / 2, flag = battlefield::toVec(ship).x;
  middle.x = std::clamp(middle.x, flag - (half - field->coveredRight - RIGHT), flag + (half - LEFT));
  field->camera().jumpTo(middle);
}

// Partners in a tank hunt see each other's taps.
void DuelScene::shareTaps() {
  field->input.tapped = [this](core::MapPoint at) { session->point(at); };
  session->pointed = [this](core::MapPoint at) { field->showTap(at); };
}

void DuelScene::runFrame(engine::Ms elapsed) {
  if (other == Other::player) {
    battle->setConnection(session->connectionState());
    for (const battle::Report& report : session->take()) battle->applyReport(report);
    if (session->state() == Session::alone) losePlayer();
  }
  field->run(elapsed);
}

// The two devices have lost each other for good.
void DuelScene::losePlayer() {
  other = Other::gone;
  if (!battle->losePeer(session->isCut())) return;
  bots.push_back(std::make_unique<battle::TankHuntBot>());
  addSurrenderButton();
}

void DuelScene::addBots() {
  using battle::DuelBot;
  if (duel.isLedByBot)
    bots.push_back(std::make_unique<DuelBot>(Side::own, DuelBot::Strategy::zerg, app().random.next()));
  if (other == Other::player) return;
  if (duel.hunt) {
    bots.push_back(std::make_unique<battle::TankHuntBot>());
    return;
  }
  auto bot = botAgainst(context.player, duel.seed);
  context.server.send(api::SendAItype{std::string(nameOf(bot->strategy)), duel.battleId});
  bots.push_back(std::move(bot));
}

void DuelScene::step() {
  if (other == Other::player)
    for (const battle::Report& report : reporter->step()) session->tell(report);
  for (const auto& bot : bots) bot->step(*battle);
}

void DuelScene::hear(const battle::Event& event) {
  if (hints) hints->hear(event);
  if (std::holds_alternative<battle::event::Ended>(event)) finish();
}

void DuelScene::callUnits(int zone) {
  if (!commandPanel->groups.freeSlot() && !field->officer.hint)
    field->officer.hint = field->officer.showWords(*commandPanel, context.texts["reinforcements_full"]);
  if (!commandPanel->groups.callUnits(zone)) return;
  field->officer.rememberLesson(core::lesson::ZONE_UNITS);
  if (hints) hints->unitsCalled();
}

OpponentState DuelScene::opponentState() const {
  if (other == Other::bot || session->connectionState() == battle::Connection::connected)
    return OpponentState::there;
  return other == Other::absent || session->isCut() ? OpponentState::cut : OpponentState::silent;
}

void DuelScene::finish() {
  // The connection may come back. Then the opponent learns how the battle has ended.
  if (other == Other::player && !duel.hunt && session->isCut()) {
    after(AGAIN, [this] { finish(); });
    return;
  }
  const battle::Outcome& outcome = battle->referee().outcome();
  std::optional<DuelResult> stored;
  // Saves the result together with the report for the server.
  const bool isStored = context.player.transaction([&] {
    stored = recordDuel(context.player, outcome, duel);
    if (stored) tellServer(context.server, duel, outcome, *stored, opponentState());
    return stored.has_value();
  });
  if (!isStored) {  // tries again: the player was asked to free space
    after(AGAIN, [this] { finish(); });
    return;
  }
  const DuelResult result = *stored;
  commandPanel->close();
  if (question) question->hide();  // the result would open below it
  app().bus.send(DuelEnded{duel, result.kind == DuelResult::won, result.kind == DuelResult::drawn});
  after(1200, [this, result] { showDuelResult(context, app(), duel, result); });
  if (duel.isLedByBot)
    after(AT_THE_RESULT, [this] { app().scenes.go(base::OpenBase{.isFromBattle = true}); });
}

OpenDuel duelFrom(const core::StartOptions& words, const player::Player& player) {
  const std::vector<int>& kinds = player.dict.missions[8].army;
  OpenDuel duel;
  duel.map = words.text("map", "multiplayer_2_1");
  duel.opponent = {.id = 1, .name = "Bot", .edition = player.edition.party % 3 + 1};
  duel.army = placeInRows(words.list("army", kinds));
  duel.opponentArmy = placeInRows(words.list("enemy", kinds));
  if (const int hp = words.number("hunt")) duel.hunt = TankHunt{.hp = hp};
  duel.seed = std::uint64_t(words.number("seed"));
  return duel;
}

}
