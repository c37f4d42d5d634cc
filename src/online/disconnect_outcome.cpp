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

// Is it sure that the opponent hasn't won? Yes if the server has said so often enough, or if this device
// can't have missed the battle's end. If both sides win at the same time, the host reports first, so the
// guest asks once more.
bool DisconnectOutcome::isSure() const {
  return confirmed >= (battle.isHost ? 2 : 3) || !mayHaveMissedTheEnd();
}

bool DisconnectOutcome::confirms() {
  if (state == open) {
    state = claimed;
    confirmed = std::min(confirmed, 1);  // older answers may not be true any more
    unanswered = 0;                      // waits anew: the server may be back soon
  }
  if (state == claimed && isSure()) state = settled;
  return state == settled;
}

void DisconnectOutcome::step() {
  if (state == claimed && isSure()) return told();  // nothing speaks against our victory any more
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
