#include "server/actions.h"
#include "server/clans.h"
#include "server/cup.h"
#include "server/wars.h"

#include <algorithm>

namespace server {

namespace {

struct Entry {
  std::string_view name;
  Action action;
};

constexpr Entry TABLE[] = {
    {"registerUser", registerUser},
    {"launch", launch},
    {"getMyData", getMyData},
    {"renameRequest", renameRequest},
    {"setReferer", setReferer},
    {"setAdID", setAdID},
    {"iWantBan", iWantBan},

    {"clearUserNotifications", clearReminders},
    {"addUserNotification", planReminders},
    {"addMultipleUserNotifications", planReminders},

    {"checkGifts", checkGifts},
    {"checkDailyReward", checkDailyReward},
    {"getDailyReward", getDailyReward},
    {"getPremium", getPremium},
    {"getDailyBonus", getDailyBonus},
    {"getTopBonus", getTopBonus},
    {"getRewardNew", getReward},
    {"processReward", processReward},

    {"sendPresent", sendPresent},
    {"checkPresents", checkPresents},
    {"getPresent", getPresent},
    {"genPromo", genPromo},
    {"checkPromo", checkPromo},
    {"updatePromo", updatePromo},

    {"findOpponent", findOpponent},
    {"getBattleData", getBattleData},
    {"cancelSearch", cancelSearch},
    {"iWin", reportVictory},
    {"iCheated", reportVictory},  // won after the line was cut
    {"botFail", reportDefeat},
    {"zevoFail", reportLostHunt},
    {"getMyQuests", getMyQuests},
    {"getQuestReward", getQuestReward},

    {"setPassword", setPassword},
    {"saveGame", saveGame},
    {"loadGame", loadGame},

    {"sendStats", countReport},
    {"sendQuestStats", countReport},
    {"sendStatsHelp", countReport},
    {"last_tutorial_step2", countReport},
    {"unitStats", countReport},
    {"goalStats", countReport},
    {"purchaseDone", countReport},
    {"openAppParams", countReport},
    {"sendAItype", countReport},
};

const Actions& typedActions() {
  static const Actions all = [] {
    Actions actions;
    addStandings(actions);
    addClans(actions);
    addChat(actions);
    addWars(actions);
    addCup(actions);
    addFriends(actions);
    addPolls(actions);
    return actions;
  }();
  return all;
}

// These look after their own transactions, since they let others go on while they think.
constexpr std::string_view SLOW[] = {"setPassword", "loadGame"};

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
  if (!net::isAction(request.action)) return refused("unknown action");
  const auto entry = std::find_if(std::begin(TABLE), std::end(TABLE),
                                  [&](const Entry& entry) { return entry.name == request.action; });
  const auto* typed = typedActions().find(request.action);
  if (!typed && entry == std::end(TABLE)) return refused("not offered by this server");
  if (request.player < FIRST_PLAYER && request.action != "registerUser") return refused("not registered");
  if (typed) return perform(world, request, [&] { return (*typed)(world, request); });
  const bool isSlow = std::ranges::find(SLOW, request.action) != std::end(SLOW);
  json answer = perform(world, request, [&] { return isSlow ? json() : entry->action(world, request); });
  return isSlow && answer.is_null() ? entry->action(world, request) : answer;
}

}
