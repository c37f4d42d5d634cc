#include "server/actions.h"
#include "server/calendar.h"
#include "server/clans.h"
#include "server/cup.h"
#include "server/wars.h"

#include <algorithm>

namespace server {

const Actions& allActions() {
  static const Actions all = [] {
    Actions actions;
    for (const Subject* subject : SUBJECTS) subject->add(actions);
    return actions;
  }();
  return all;
}

namespace {

// Requests run side by side, so the last few may come in any order, each once. Answers the highest number if
// this one is too old or was used before.
std::optional<std::int64_t> ahead(Books& books, const Request& request) {
  constexpr std::size_t FEW = 32, MANY = 5'000;
  if (!request.signature) return {};
  if (books.signatures.size() > MANY) books.signatures.clear();  // then the highest one counts
  const auto [place, isNew] = books.signatures.try_emplace(request.player);
  std::vector<std::int64_t>& used = place->second;
  if (isNew) used = {books.number("SELECT auth_number FROM players WHERE id = ?", request.player)};
  const auto after = std::ranges::upper_bound(used, request.signature);
  if (after == used.begin() || *std::prev(after) == request.signature) return used.back();
  used.insert(after, request.signature);
  if (used.size() > FEW) used.erase(used.begin());
  return {};
}

// Libraries that carry requests repeat them by themselves when a line breaks. What was done once is answered
// once more, and not done again.
std::optional<json> answeredBefore(Books& books, const Request& request) {
  const auto his = books.answers.find(request.player);
  if (his == books.answers.end()) return {};
  const auto answer = std::ranges::find(his->second, request.text("auth_hash"), &Books::Answered::digest);
  if (answer == his->second.end()) return {};
  return json::parse(answer->text);
}
void remember(Books& books, const Request& request, const json& answer) {
  constexpr std::size_t FEW = 4, MANY = 5'000, LONGEST = 1'000;  // longer ones are of questions
  if (!request.signature) return;
  std::string text = answer.dump(-1, ' ', false, json::error_handler_t::replace);
  if (text.size() > LONGEST) return;
  if (books.answers.size() > MANY) books.answers.clear();
  auto& his = books.answers[request.player];
  if (his.size() >= FEW) his.pop_front();
  his.push_back({std::string(request.text("auth_hash")), std::move(text)});
}

// There is no work in the background, so that the server can sleep: what fell due since the last request is
// closed by the next one. Answers when the next thing will.
std::int64_t settle(Books& books, std::int64_t player) {
  constexpr std::int64_t LONGEST = 2 * DAY;  // between two things that fall due
  followClock(books);
  if (books.now() < books.due && books.due <= books.now() + LONGEST) return books.due;
  foundCommandersClans(books);
  settleCups(books);
  if (!settleWars(books, player)) return books.now();
  return std::min(warAt(books.now()).end, cupIsDue(books));
}

// SQLite locks a file anew for each statement outside a transaction, and some requests look up all units of two
// armies. So the game's tables are locked once, from the first look at them.
struct OneLock {
  explicit OneLock(std::optional<Tables>& game) : game(game) {
    if (game) game->database.run("BEGIN");
  }
  ~OneLock() {
    try {
      if (game) game->database.run("ROLLBACK");  // it was only read
    } catch (const store::DatabaseError&) {      // it has ended by an error
    }
  }
  std::optional<Tables>& game;
};

json performUnheard(Books& books, const Request& request, const std::function<json()>& action) {
  if (const auto highest = ahead(books, request))
    return {{"refused", "an old signature"}, {"number", *highest}};
  const OneLock lock(books.game);
  store::Transaction change(books.database);
  const std::int64_t due = settle(books, request.player);
  if (request.player >= FIRST_PLAYER) meet(books, request);
  books.run("SAVEPOINT action");
  json answer = action();
  if (answer.is_object() && answer.contains("refused")) books.run("ROLLBACK TO action");
  change.commit();
  books.due = due;
  return answer;
}

}

json perform(Books& books, const Request& request, const std::function<json()>& action) {
  if (auto answer = answeredBefore(books, request)) return std::move(*answer);
  json answer = performUnheard(books, request, action);
  if (!answer.is_object() || !answer.contains("number")) remember(books, request, answer);
  return answer;
}

json act(Books& books, const Request& request) {
  const Actions::Action* action = allActions().find(request.action);
  if (!action) return refused("not offered by this server");
  if (request.player < FIRST_PLAYER && !action->isEarly) return refused("not registered");
  if (!action->isSlow) return perform(books, request, [&] { return action->act(books, request); });
  const json problem = performUnheard(books, request, [] { return json(); });
  return problem.is_null() ? action->act(books, request) : problem;
}

}
