#include "online/disconnect_outcome.h"

#include <algorithm>

#include "api/battles.h"
#include "online/session.h"

namespace online {

namespace {
constexpr engine::Ms OFTEN = 3000, LONGEST = 30'000;
}

DisconnectOutcome::DisconnectOutcome(engine::Owner& scene, api::Server& server, const Session& session,
                                     const Battle& battle, std::function<void()> told)
    : scene(scene), server(server), session(session), battle(battle), told(std::move(told)) {
  scene.every(OFTEN, [this](int) { step(); });
}

bool DisconnectOutcome::mayHaveMissedTheEnd() const { return session.isCut() || session.cameBackToNobody(); }

// Whether our victory is sure: the server has said often enough that there is no winner yet, or this device
// can't have missed the battle's end. The guest needs one more answer than the host, so that they don't both
// report a victory at the same time.
bool DisconnectOutcome::isSure() const {
  return confirmed >= (battle.isHost ? 2 : 3) || !mayHaveMissedTheEnd();
}

bool DisconnectOutcome::claimVictory() {
  if (state == open) {
    state = claimed;
    // At least one new answer is needed, because the opponent may have won since the last answer.
    confirmed = std::min(confirmed, 1);
    unanswered = 0;  // the server's time to answer starts again
  }
  if (state == claimed && isSure()) state = settled;
  return state == settled;
}

void DisconnectOutcome::step() {
  if (state == claimed && isSure()) return told();
  const bool isAlone = session.state() == Session::alone && mayHaveMissedTheEnd();
  if ((state != open && state != claimed) || !isAlone) return;
  if ((unanswered += OFTEN) > LONGEST) return end(false);
  if (!std::exchange(isAsking, true)) ask();
}

void DisconnectOutcome::ask() {
  server.ask(scene, api::GetBattleData{battle.id}, [this](const api::Result<api::GetBattleData>& record) {
    isAsking = false;
    if (record.outcome() == api::Outcome::failed || (state != open && state != claimed)) return;
    unanswered = 0;
    if (record && record->status == api::GetBattleData::Answer::over) return end(!record->isSpared);
    ++confirmed;
    if (state == claimed && isSure()) told();
  });
}

void DisconnectOutcome::end(bool isLost) {
  state = isLost ? lost : unheard;
  told();
}

}
