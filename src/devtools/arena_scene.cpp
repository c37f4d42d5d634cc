/*
 * Runs a test battle against a bot or against another device on the same channel. didShow() opens
 * the session, if there is one, and hands the building steps to loadBattle(); begin() then starts
 * the frame loop. From there the own side's reports go out while the battle steps, and the other
 * side's are applied once per frame. As long as no opponent is connected, lookForOthers() searches
 * for one and may replace the whole scene by a new one that takes the player's army along. A null
 * session means that the bot plays.
 */
#include "devtools/arena_scene.h"

#include "api/server.h"
#include "base/open_base.h"
#include "battle/bots/duel_bot.h"
#include "battle/referee.h"
#include "battle/zones.h"
#include "battlefield/controls.h"
#include "battlefield/end_box.h"
#include "battlefield/load_battle.h"
#include "core/constants.h"
#include "core/units.h"
#include "devtools/editor_page.h"
#include "kit/overlays.h"
#include "online/duel.h"
#include "online/handshake.h"
#include "online/versus_bar.h"
#include "online/zone_signs.h"
#include "player/player.h"

namespace devtools {

using battle::Side, engine::Vec;

namespace {
// The army that callArmy() places: the kind of unit in each of the groups 1 to 7.
constexpr int ARMY[] = {core::unit::PZ_1C,  core::unit::STUG_3,          core::unit::MP40_GUNNER,
                        core::unit::PZ_38T, core::unit::GERMAN_RIFLEMAN, core::unit::RESERVIST,
                        core::unit::PANTHER};
// SPREAD is the greatest distance in cells, along each axis, between a called unit and the zone's
// centre.
constexpr int SPREAD = 2, BOTS_ZONE = 2;
// The button of zone n stands at x = 210 + 110 * (n - 1), so zone 5 is at 650. With a width of 100
// this leaves gaps of 10.
constexpr Vec FIRST_PAD{210, 165}, NEXT_PAD{110, 0}, PAD{100, 100}, PAUSE{61, 190};
constexpr engine::Ms SEARCH_PERIOD = 1000;
constexpr int SILENT_CAPTURES = 2;  // number of captured zones before the first announcement
// The message by which a waiting device makes itself known, with its lot as the value.
constexpr std::string_view ALONE = "alone_in_the_arena";
constexpr char MAP[] = "multiplayer_2_8", CHANNEL[] = "game0";
}

ArenaScene::ArenaScene(engine::Parent parent, kit::Context& context, const OpenArena& open)
    : Scene(parent),
      context(context),
      hasBot(open.hasBot),
      isAwaited(open.isAwaited),
      army(open.army),
      lot(int(app().random.whole(1, 1'000'000'000))),
      setup(battlefield::setupFor(app(), context.player, battle::arenaRules())) {
  // Drops whatever generals setupFor() has filled in.
  setup.generals = {};
}

void ArenaScene::didShow() {
  if (!hasBot) {
    // A device that is awaited becomes the host at once, since the other one is going to call it.
    openSession(isAwaited);
    // If no device answers within this time, this device becomes the host. The time is random: if two devices
    // start together, usually only one of them becomes the host.
    after(double(app().random.whole(1500, 4500)), [this] {
      if (session->state() == online::Session::calling && !isHost) openSession(true);
    });
    // Starts before loading does, because `ready` below waits for the session to get on. It reads
    // the member anew each frame and so also serves a session that has replaced the first.
    eachFrame([this](engine::Ms elapsed) { session->step(elapsed); });
  }
  // Loading waits until it is settled who is the host, as buildBattle() places the armies by it.
  // The steps depend on each other: the field needs the battle, and the controls need both.
  battlefield::loadBattle(
      *this, context, setup,
      {.map = MAP,
       .isOnline = true,
       .ready =
           [this] { return hasBot || setup.online.isHost || session->state() != online::Session::calling; },
       .steps = {[this] { buildBattle(); },
                 [this] {
                   field = &add<battlefield::Field>(
                       context, *battle, battlefield::FieldOptions{.sidePins = true, .keepsPace = !hasBot});
                 },
                 [this] { addControls(); }},
       .done = [this] { begin(); },
       .failed = [this](const std::string&) { app().scenes.go(base::OpenBase{}); }});
}

void ArenaScene::willHide() {
  endAll();
  // The clock belongs to the context, not to this scene, so a pause must not outlast the battle.
  context.gameClock.start();
}

// Replaces any earlier session. The role is also written to `setup`, so this has to happen before
// buildBattle() moves `setup` away.
void ArenaScene::openSession(bool asHost) {
  isHost = setup.online.isHost = asHost;
  session = std::make_unique<online::Session>(
      context.server.join(CHANNEL), asHost,
      [this](const std::string& line) { app().log(line, engine::Level::warning); });
}

// A device that waits for an opponent announces itself with a random number. If two devices wait, the one
// with the lower number starts a new battle and calls the other device.
void ArenaScene::lookForOthers() {
  const auto state = session->state();
  pause->visible = state != online::Session::together;
  if (!pause->visible && field->isPaused) {  // a battle of two players can't be paused
    pause->set(false);
    setPaused(false);
  }
  // Connected devices need no search, nor does a guest whose call is still open.
  if (state == online::Session::together || (state == online::Session::calling && !isHost))
    return otherConnection.reset();
  // nextSearch starts at 0, so the first search is immediate. The same message is repeated each
  // period, and a lost connection is replaced first.
  if (app().now() >= nextSearch) {
    nextSearch = app().now() + SEARCH_PERIOD;
    if (!otherConnection || otherConnection->state() == api::PeerConnection::lost)
      otherConnection = context.server.join(CHANNEL);
    otherConnection->send(ALONE, lot);
  }
  const auto beginAnew = [this](bool isAwaited) {
    app().stage().add<kit::Hint>(context, "The other player is here: the battle begins anew", 4000);
    app().scenes.go(OpenArena{.isAwaited = isAwaited, .army = playersArmy()});
  };
  while (const auto message = otherConnection->take()) {
    // Somebody is calling while this device sits alone in its battle: it starts again as the
    // awaited host.
    if (state == online::Session::alone && message->action == online::Handshake::WHO_IS_HERE)
      return beginAnew(true);
    // With lots 100 and 700, the device with 100 sees the higher number and starts anew as the
    // caller. The one with 700 ignores the 100, stays, and restarts as host when the call arrives.
    // Equal lots move neither.
    if (message->action == ALONE && message->value.is_number_integer() && message->value > lot)
      return beginAnew(false);
  }
}

void ArenaScene::buildBattle() {
  online::placeArmies(setup, {.map = MAP, .isHost = setup.online.isHost}, context.player.tuning,
                      session != nullptr);
  setup.online.endsInDraw = false;
  // `setup` is empty of use from here on; later code asks battle->setup(), as begin() does for the
  // seed.
  battle = std::make_unique<battle::Battle>(std::move(setup));
  staging = std::make_unique<battle::Staging>(*battle);
  // Exists exactly when there is a session, so a test of one also covers the other.
  if (session) reporter = std::make_unique<battle::Reporter>(*battle);
}

void ArenaScene::addControls() {
  field->aboveFog().add<online::ZoneSigns>(context, *field, battle->zones(),
                                           [this](int zone) { commandPanel->groups.callUnits(zone); });
  commandPanel = &add<battlefield::CommandPanel>(context, *field, context.player.isPremium() ? 3 : 2);
  auto& versus = commandPanel->add<online::VersusBar>(context, battle->zones());
  listen<battle::Event>(field->events, [this, &versus,
                                        expected = SILENT_CAPTURES](const battle::Event& event) mutable {
    // `expected` goes down only when a zone changes hands: 2 and 1 stay silent, and at 0 the third
    // capture is the first to be announced.
    if (const auto* changed = std::get_if<battle::event::ZoneChanged>(&event); changed && expected-- <= 0)
      versus.tell(battle->zones().zone(changed->zone).owner);
    if (!std::holds_alternative<battle::event::Ended>(event)) return;
    commandPanel->close();
    // A finished battle takes in nobody else.
    if (session) session->refuseGuests();
    // The first action opens the arena again in the same mode but without an army; the second
    // leads to the base.
    add<battlefield::EndBox>(
        context, context.texts[battle->referee().outcome().won ? "network_win_title" : "network_lose_title"],
        "", [this] { app().scenes.go(OpenArena{hasBot}); }, [this] { app().scenes.go(base::OpenBase{}); });
  });
  battlefield::addBackButton(context, *commandPanel,
                             [this] { battle->give({.what = battle::order::Surrender{}}); });
  pause =
      &commandPanel->add<battlefield::PauseButton>(context, [this](bool isPaused) { setPaused(isPaused); });
  // Shifts the buttons to the right by the inset at the left edge of the screen.
  const Vec notch{battlefield::controlInsets(app().stage()).left, 0};
  pause->place(PAUSE + notch);
  for (int zone = 1; zone <= 5; ++zone)
    addSquare(
        *commandPanel, FIRST_PAD + notch + NEXT_PAD * float(zone - 1), PAD, engine::rgb(0x00FF00, 0.5f),
        std::to_string(zone), [this, zone] { callArmy(zone, Side::own); }, 40);
}

// The field and the game clock have to stop and start together.
void ArenaScene::setPaused(bool isPaused) {
  field->isPaused = isPaused;
  if (isPaused)
    context.gameClock.stop();
  else
    context.gameClock.start();
}

void ArenaScene::begin() {
  app().input.onKey(*this, [this](std::string_view key, bool isDown) {
    // Logs the armies as a text that Staging::load() can read.
    if (key == "p" && isDown) app().log("Armies: " + staging->save());
    return key == "p";
  });
  if (hasBot) {
    bot = std::make_unique<battle::DuelBot>(Side::enemy, battle::DuelBot::Strategy::diversifier,
                                            battle->setup().seed);
    callArmy(BOTS_ZONE, Side::enemy);
  }
  // The army that the player had when lookForOthers() restarted the arena; otherwise the list is
  // empty.
  for (const battle::PlacedUnit& unit : army)
    staging->add(unit.kind, Side::own, core::centre(unit.cell), 1, unit.group);
  field->stepped = [this] {
    if (reporter)
      for (const battle::Report& report : reporter->step()) session->tell(report);
    // Without an opponent, the bot would soon own all zones. So it waits for the player's army.
    if (bot && battle->units().count(Side::own)) bot->step(*battle);
  };
  // Connection and reports come before the field runs, so the battle steps with the latest news.
  // lookForOthers() comes last because it may leave the scene.
  eachFrame([this](engine::Ms elapsed) {
    if (session) battle->setConnection(session->connectionState());
    if (reporter)
      for (const battle::Report& report : session->take()) battle->applyReport(report);
    field->run(elapsed);
    if (session) lookForOthers();
  });
}

// Places GROUP_SIZE units of each kind in ARMY. Index 0 becomes group 1. Each unit draws its own
// cell around the centre, so several may land on the same one.
void ArenaScene::callArmy(int zone, Side side) {
  const core::Cell middle = battle->zones().zone(zone).centre;
  for (int group = 0; group < int(std::size(ARMY)); ++group)
    for (int i = 0; i < core::GROUP_SIZE; ++i) {
      const auto away = [this] { return int(app().random.whole(-SPREAD, SPREAD)); };
      staging->add(ARMY[group], side, core::centre(middle + core::Cell{away(), away()}), 1, group + 1);
    }
}

// Keeps only kind, group and cell, so the units are placed afresh in the next battle. A battle
// that is over hands on nothing.
std::vector<battle::PlacedUnit> ArenaScene::playersArmy() const {
  if (battle->over()) return {};
  std::vector<battle::PlacedUnit> units;
  for (const battle::Unit& unit : battle->units())
    if (unit.side == Side::own && unit.obeysPlayer())
      units.push_back({.kind = unit.type->id, .group = unit.group, .cell = unit.cell});
  return units;
}

}
