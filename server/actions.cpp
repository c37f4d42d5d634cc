#include "server/actions.h"
#include "server/accounts.h"
#include "server/clans.h"
#include "server/cup.h"
#include "server/server_clock.h"
#include "server/wars.h"

#include <algorithm>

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

// Protects against replay attacks: each serial number of a player is accepted only once. Clients send several
// requests at once, so the numbers may arrive in any order. But a number below all remembered ones is refused.
// Returns std::nullopt if the request is accepted, otherwise the player's highest number so far.
std::optional<std::int64_t> refuseReplay(ServerDatabase& db, const Request& request) {
  constexpr std::size_t FEW = 32, MANY = 5'000;
  if (!request.serialNumber) return {};
  if (db.recentNumbers.size() > MANY) db.recentNumbers.clear();  // the column auth_number still stops replays
  const auto [place, isNew] = db.recentNumbers.try_emplace(request.player);
  std::vector<std::int64_t>& used = place->second;
  if (isNew) used = {db.number("SELECT auth_number FROM players WHERE id = ?", request.player)};
  const auto after = std::ranges::upper_bound(used, request.serialNumber);
  if (after == used.begin() || *std::prev(after) == request.serialNumber) return used.back();
  used.insert(after, request.serialNumber);
  if (used.size() > FEW) used.erase(used.begin());
  return {};
}

// HTTP libraries may send a request twice if the connection breaks. Returns the answer to the first request, if
// that answer is still cached.
std::optional<json> cachedAnswer(ServerDatabase& db, const Request& request) {
  const auto recent = db.recentAnswers.find(request.player);
  if (recent == db.recentAnswers.end()) return {};
  const auto answer =
      std::ranges::find(recent->second, request.text("auth_hash"), &ServerDatabase::CachedAnswer::digest);
  if (answer == recent->second.end()) return {};
  return json::parse(answer->text);
}
void cacheAnswer(ServerDatabase& db, const Request& request, const json& answer) {
  // Answers longer than LONGEST aren't cached. Most requests with long answers only read data, so running
  // them twice does no harm.
  constexpr std::size_t FEW = 4, MANY = 5'000, LONGEST = 1'000;
  if (!request.serialNumber) return;
  std::string text = net::dumpJson(answer);
  if (text.size() > LONGEST) return;
  if (db.recentAnswers.size() > MANY) db.recentAnswers.clear();
  auto& recent = db.recentAnswers[request.player];
  if (recent.size() >= FEW) recent.pop_front();
  recent.push_back({std::string(request.text("auth_hash")), std::move(text)});
}

// Closes wars and cup stages that have ended. The server has no background jobs, so requests do this. Returns
// the next value of db.nextDue.
std::int64_t closeDueEvents(ServerDatabase& db, std::int64_t player) {
  constexpr std::int64_t LONGEST = 2 * DAY;  // the longest war. A nextDue further away is wrong
  updateClock(db);
  if (db.now() < db.nextDue && db.nextDue <= db.now() + LONGEST) return db.nextDue;
  foundBotClans(db);
  closeCupStages(db);
  if (!closeEndedWars(db, player)) return db.now();
  return std::min(warAt(db.now()).end, nextCupDeadline(db));
}

// Locks the dictionary once for the whole request. Otherwise SQLite would lock the file for each statement,
// and some requests look up every unit of two armies.
struct DictionaryLock {
  explicit DictionaryLock(std::optional<SqlConnection>& dictionary) : dictionary(dictionary) {
    if (dictionary) dictionary->database.run("BEGIN");
  }
  ~DictionaryLock() {
    try {
      if (dictionary) dictionary->database.run("ROLLBACK");  // the dictionary is read-only
    } catch (const store::DatabaseError&) {                  // an error has already ended the transaction
    }
  }
  std::optional<SqlConnection>& dictionary;
};

json runInTransaction(ServerDatabase& db, const Request& request, const std::function<json()>& action) {
  if (const auto highest = refuseReplay(db, request))
    return {{"refused", "an old signature"}, {"number", *highest}};
  const DictionaryLock lock(db.dictionary);
  store::Transaction change(db.database);
  const std::int64_t due = closeDueEvents(db, request.player);
  if (request.player >= FIRST_PLAYER) updatePlayer(db, request);
  db.run("SAVEPOINT action");
  json answer = action();
  if (answer.is_object() && answer.contains("refused")) db.run("ROLLBACK TO action");
  change.commit();
  db.nextDue = due;
  return answer;
}

}

json runOnce(ServerDatabase& db, const Request& request, const std::function<json()>& action) {
  if (auto answer = cachedAnswer(db, request)) return std::move(*answer);
  json answer = runInTransaction(db, request, action);
  if (!answer.is_object() || !answer.contains("number")) cacheAnswer(db, request, answer);
  return answer;
}

json dispatch(ServerDatabase& db, const Request& request) {
  const Actions::Action* action = allActions().find(request.action);
  if (!action) return refused("not offered by this server");
  if (request.player < FIRST_PLAYER && !action->isEarly) return refused("not registered");
  if (!action->isSlow) return runOnce(db, request, [&] { return action->act(db, request); });
  const json problem = runInTransaction(db, request, [] { return json(); });
  return problem.is_null() ? action->act(db, request) : problem;
}

}
