#include "server/actions.h"
#include "server/accounts.h"
#include "server/clans.h"
#include "server/cup.h"
#include "server/wars.h"

namespace server {

const Actions& allActions() {
  static const Actions all = [] {
    Actions actions;
    for (const Feature* feature : FEATURES) feature->add(actions);
    return actions;
  }();
  return all;
}

namespace {

// Closes wars and cup stages that have ended. The server has no background jobs, so requests do this. Returns
// the next value of db.nextDue.
std::int64_t closeDueEvents(ServerDatabase& db) {
  // A later time than the end of this war was stored while the clock was ahead.
  if (db.now() < db.nextDue && db.nextDue <= warAt(db.now()).end) return db.nextDue;
  foundBotClans(db);
  closeCupStages(db);
  closeEndedWars(db);
  return std::min(warAt(db.now()).end, nextCupDeadline(db));
}

}

json runInTransaction(ServerDatabase& db, const Request& request, const std::function<json()>& action) {
  if (request.serialNumber) {
    const auto highest = [&] {
      return db.number("SELECT auth_number FROM players WHERE id = ?", request.player);
    };
    if (const auto last = db.replayGuard.refuses(request.player, request.serialNumber, highest))
      return {{"refused", "an old signature"}, {"number", *last}};
  }
  store::Transaction change(db.database);
  const std::int64_t due = closeDueEvents(db);
  if (request.player >= FIRST_PLAYER) updatePlayer(db, request);
  db.run("SAVEPOINT action");
  json answer = action();
  if (isRefusal(answer)) db.run("ROLLBACK TO action");
  change.commit();
  db.nextDue = due;
  return answer;
}

json dispatch(ServerDatabase& db, const Request& request) {
  const Actions::Action* action = allActions().find(request.action);
  if (!action) return refused("not offered by this server");
  if (request.player < FIRST_PLAYER && !action->isEarly) return refused("not registered");
  if (!action->isSlow) return runInTransaction(db, request, [&] { return action->act(db, request); });
  const json permission = runInTransaction(db, request, [] { return json(); });
  return isRefusal(permission) ? permission : action->act(db, request);
}

}
