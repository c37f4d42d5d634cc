#include "server/actions.h"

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
    {"getRating", getRating},
    {"getMyRating", getMyRating},
    {"getOnlinePlayers", getOnlinePlayers},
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

}

json act(World& world, const Request& request) {
  if (!net::isAction(request.action)) return refused("unknown action");
  const auto entry = std::find_if(std::begin(TABLE), std::end(TABLE),
                                  [&](const Entry& entry) { return entry.name == request.action; });
  if (entry == std::end(TABLE)) return refused("not offered by this server");
  if (request.player < FIRST_PLAYER && request.action != "registerUser") return refused("not registered");
  store::Transaction change(world.database);
  if (request.player >= FIRST_PLAYER) meet(world, request);
  json answer = entry->action(world, request);
  if (!answer.is_object() || !answer.contains("refused")) change.commit();
  return answer;
}

}
