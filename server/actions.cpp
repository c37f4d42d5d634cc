#include "server/actions.h"
#include "server/clans.h"
#include "server/cup.h"
#include "server/wars.h"

#include <algorithm>

namespace server {

namespace {

const Actions& allActions() {
  static const Actions all = [] {
    Actions actions;
    for (const auto add : {addAccounts, addBackups, addChat, addClans, addCup, addDuels, addFriends, addGoods,
                           addPolls, addPresents, addQuests, addReports, addStandings, addWars})
      add(actions);
    return actions;
  }();
  return all;
}

// Requests run side by side, so the last few may come in any order, each once. Answers the highest number if
// this one is too old or was used before.
std::optional<std::int64_t> ahead(World& world, const Request& request) {
  constexpr std::size_t FEW = 32, MANY = 5'000;
  if (!request.signature) return {};
  if (world.signatures.size() > MANY) world.signatures.clear();  // then the highest one counts
  const auto [place, isNew] = world.signatures.try_emplace(request.player);
  std::vector<std::int64_t>& used = place->second;
  if (isNew) used = {world.number("SELECT auth_number FROM players WHERE id = ?", request.player)};
  const auto after = std::ranges::upper_bound(used, request.signature);
  if (after == used.begin() || *std::prev(after) == request.signature) return used.back();
  used.insert(after, request.signature);
  if (used.size() > FEW) used.erase(used.begin());
  return {};
}

}

namespace {

// There is no work in the background, so that the server can sleep: what fell due since the last request is
// closed by the next one. Answers when the next thing will.
std::int64_t settle(World& world) {
  if (world.now() < world.due) return world.due;
  foundCommandersClans(world);
  settleWars(world);
  settleCups(world);
  return std::min(warAt(world.now()).end, cupAt(world.now()).end);
}

}

json perform(World& world, const Request& request, const std::function<json()>& action) {
  if (const auto highest = ahead(world, request))
    return {{"refused", "an old signature"}, {"number", *highest}};
  store::Transaction change(world.database);
  const std::int64_t due = settle(world);
  if (request.player >= FIRST_PLAYER) meet(world, request);
  world.run("SAVEPOINT action");
  json answer = action();
  if (answer.is_object() && answer.contains("refused")) world.run("ROLLBACK TO action");
  change.commit();
  world.due = due;
  return answer;
}

json act(World& world, const Request& request) {
  const Actions::Action* action = allActions().find(request.action);
  if (!action) return refused("not offered by this server");
  if (request.player < FIRST_PLAYER && !action->isEarly) return refused("not registered");
  if (!action->isSlow) return perform(world, request, [&] { return action->act(world, request); });
  const json problem = perform(world, request, [] { return json(); });
  return problem.is_null() ? action->act(world, request) : problem;
}

}
