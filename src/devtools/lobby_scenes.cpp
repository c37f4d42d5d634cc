/*
 * Holds two scenes that play through the steps before an online battle. The first puts a versus
 * screen on the stage, fills it with two made-up players after a delay, and must take it off again
 * when the scene hides. The second asks the server for an opponent, joins a channel with them and
 * exchanges short messages. Both devices load the battle's record, and the host repeats READY
 * until the other side answers ME_TOO; then each enters the duel.
 */
#include "devtools/lobby_scenes.h"

#include "api/server.h"
#include "core/tuning.h"
#include "core/units.h"
#include "online/battle_record.h"
#include "online/handshake.h"
#include "player/player.h"

namespace devtools {

using engine::Ms, online::Handshake;

namespace {

constexpr Ms OPPONENT_DELAY = 3000, CALL_INTERVAL = 1500;
constexpr int ARMY_SIZE = 10, KIND = core::unit::RECRUIT, WIDTH = 15;

std::vector<int> someSkills() {
  std::vector<int> skills;
  // Repeats 20, 3, -3, so that large, small and negative values all appear; the twentieth value is
  // 3.
  for (int i = 0; i < 20; ++i) skills.push_back(i % 3 == 0 ? 20 : i % 3 == 1 ? 3 : -3);
  return skills;
}

}

LobbyDemo::LobbyDemo(engine::Parent parent, kit::Context& context, const OpenLobbyDemo&)
    : Scene(parent), context(context) {
  const engine::Stage& stage = app().stage();
  add<engine::Box>(engine::Vec{stage.width, stage.height}, engine::rgb(0x545728)).place(stage.centre());
}

void LobbyDemo::didShow() {
  context.server.updateMyData();
  // This goes onto the stage, not into the scene, so willHide has to remove it.
  auto& versus = app().stage().add<online::Versus>(context);
  overlay = versus;
  const auto& tuning = context.player.tuning;
  versus.wait(tuning.mp_opponent_timeout, [] {});
  // An invisible sheet, added after the versus screen, that catches the tap leading back to the
  // menu.
  auto& glass = app().stage().add<engine::Box>(engine::Vec{3000, 3000}, engine::Colour{0, 0, 0, 0});
  glass.touchWhenHidden = true;
  glass.onTouch([this](const engine::Touch& touch) {
    if (touch.phase == engine::Touch::ended) app().scenes.go(OpenMenu{});
    return true;
  });
  cover = glass;
  after(OPPONENT_DELAY, [&versus, seconds = tuning.mp_battle_delay] {
    const auto skills = someSkills();
    const auto leave = [&versus] { versus.hide(); };
    const bool isHunt = true;
    versus.introduce({.name = "ПЕРВЫЙ ИГРОК",
                      .flag = "by",
                      .avatar = 1,
                      .wins = 50,
                      .stars = 10,
                      .clanLogo = 1,
                      .rewards = {1, 1, 1, 1, 4, 4, 4},
                      .general = 28,
                      .level = 1,
                      .skills = skills,
                      .gadgets = {14, 13, 12}},
                     {.name = "ВТОРОЙ ИГРОК",
                      .flag = "ru",
                      .avatar = 2,
                      .wins = 50,
                      .stars = 1,
                      .clanLogo = 25,
                      .rewards = {1, 2, 4, 1, 3},
                      .general = 27,
                      .level = 2,
                      .skills = skills,
                      .gadgets = {5, 4, 3}},
                     isHunt, seconds, leave);
  });
}

void LobbyDemo::willHide() {
  // Comes before the removal because the delayed introduction holds a plain reference to the
  // versus screen.
  endAll();
  if (overlay) overlay->remove();
  if (cover) cover->remove();
}

OldHandshake::OldHandshake(engine::Parent parent, kit::Context& context, const OpenOldHandshake&)
    : Scene(parent), context(context) {
  add<engine::Text>("Waits for another player on this server who is here, too", engine::TextStyle{.size = 30})
      .place(app().stage().centre());
}

// Also serves as the retry: while no opponent is found, it runs again after RETRY_DELAY, with a
// new request and newly drawn places for the army.
void OldHandshake::didShow() {
  constexpr Ms RETRY_DELAY = 3000;
  api::FindOpponent request{.extra = 0};
  for (int i = 0; i < ARMY_SIZE; ++i)
    request.army.push_back(
        {1, KIND, false, int(app().random.whole(1, WIDTH)), int(app().random.whole(1, WIDTH))});
  context.server.ask(*this, request, [this](const api::Result<api::FindOpponent>& found) {
    if (found)
      meet(*found);
    else
      after(RETRY_DELAY, [this] { didShow(); });
  });
}

void OldHandshake::meet(const api::FindOpponent::Answer& found) {
  duel = {.battleId = found.battle, .key = found.key, .isHost = found.isHost, .isFake = false};
  connection = context.server.join(online::channelName("lobbyChannel", found.battle, found.key));
  eachFrame([this](Ms) {
    while (const auto message = connection->take()) hear(*message);
    // The greeting waits until the connection is up. As hasGreeted takes the result of send, a
    // failed greeting is repeated in the next frame.
    if (!hasGreeted && connection->state() == api::PeerConnection::up)
      hasGreeted = connection->send(Handshake::WHO_IS_HERE);
  });
}

void OldHandshake::hear(const api::Message& message) {
  // GET_UNITS answers only WHO_IS_HERE. If it also answered GET_UNITS, the two devices would send
  // it back and forth without end.
  if (message.action == Handshake::WHO_IS_HERE) connection->send(Handshake::GET_UNITS);
  if (message.action == Handshake::WHO_IS_HERE || message.action == Handshake::GET_UNITS) fetch();
  if (message.action == Handshake::ME_TOO) enter();
  // A READY that arrives before the record is dropped; the host's next one, CALL_INTERVAL later,
  // gets another chance.
  if (message.action != Handshake::READY || !hasRecord) return;
  connection->send(Handshake::ME_TOO);
  enter();
}

void OldHandshake::fetch() {
  context.server.ask(*this, api::GetBattleData{duel.battleId},
                     [this](const api::Result<api::GetBattleData>& record) {
                       if (record) hasRecord = bool(online::readRecord(*record, context.player, duel));
                       // Both messages that lead here can arrive, so this may run twice; the check
                       // of the running task prevents a second series of calls.
                       if (!hasRecord || !duel.isHost || announcing.active()) return;
                       announcing = every(CALL_INTERVAL, [this](int) { connection->send(Handshake::READY); });
                     });
}

void OldHandshake::enter() {
  // ME_TOO may come before the record has been read, and the duel can't start without it.
  if (!hasRecord) return;
  announcing.cancel();
  app().scenes.go(duel);
}

}
