// Every action has a function of this form, declared here under the file in which it lives and entered in the
// table of actions.cpp. Its tables stand in the same file, in a text that World runs when it opens.
#pragma once
#include <cstdlib>
#include <functional>
#include <map>
#include <nlohmann/json.hpp>

#include "api/request.h"
#include "api/text.h"
#include "server/world.h"

namespace server {

using nlohmann::json;

struct Request {
  std::string_view action;
  std::int64_t player = 0;  // his signature was checked; 0 or 1: not registered
  const net::Fields& fields;
  std::int64_t signature = 0;  // its number; 0: there is none to count
  std::string address;         // where it comes from
  // The same machine, or a gateway on it that speaks for everybody.
  bool isNear() const { return address.empty() || address.starts_with("127.") || address == "::1"; }

  std::string_view text(std::string_view name) const {
    const auto found = fields.find(name);
    return found == fields.end() ? std::string_view() : found->second;
  }
  std::int64_t number(std::string_view name) const { return std::atoll(std::string(text(name)).c_str()); }
};

// null: nothing to say. {"refused": why}: no, and nothing has changed.
using Action = json (*)(World&, const Request&);
inline json refused(std::string_view why) { return {{"refused", why}}; }

// Actions by the types of their requests. Each file of the server adds its own:
//   void addStandings(Actions& actions) { actions.add<api::GetRating>(getRating); }
//   api::Result<api::GetRating> getRating(World&, std::int64_t player, const api::GetRating&);
class Actions {
 public:
  template <class R>
  void add(std::type_identity_t<std::function<api::Result<R>(World&, std::int64_t player, const R&)>> act) {
    table[R::NAME] = [act = std::move(act)](World& world, const Request& request) -> json {
      R asked;
      if (std::string problem = api::read(request.fields, asked); !problem.empty()) return refused(problem);
      const api::Result<R> result = act(world, request.player, asked);
      return result ? api::jsonOf(*result) : refused(result.why());
    };
  }
  const std::function<json(World&, const Request&)>* find(std::string_view name) const {
    const auto found = table.find(name);
    return found == table.end() ? nullptr : &found->second;
  }

 private:
  std::map<std::string_view, std::function<json(World&, const Request&)>> table;
};

json act(World&, const Request&);  // looks the action up
// What a request does is done as a whole or not at all, and once: its signature is used up.
json perform(World&, const Request&, const std::function<json()>& action);

// accounts.cpp
extern const char* const ACCOUNT_TABLES;
std::optional<std::string> secretOf(World&, std::int64_t player);  // nothing: there is no such player
std::string giveSecret(World&, std::int64_t player);               // a new one if he has none
// Of players with one name whoever has chosen it, and then whoever was here last. 0: nobody.
std::int64_t findByName(World&, std::string_view name, std::int64_t besides);
void meet(World&, const Request&);  // notes what the request tells about its player
json registerUser(World&, const Request&), launch(World&, const Request&), getMyData(World&, const Request&),
    renameRequest(World&, const Request&), setReferer(World&, const Request&),
    setAdID(World&, const Request&), iWantBan(World&, const Request&), clearReminders(World&, const Request&),
    planReminders(World&, const Request&);

// goods.cpp
extern const char* const GOODS_TABLES;
json checkGifts(World&, const Request&), checkDailyReward(World&, const Request&),
    getDailyReward(World&, const Request&), getPremium(World&, const Request&),
    getDailyBonus(World&, const Request&), getTopBonus(World&, const Request&);
json nextDelivery(World&, const Request&, std::string_view key);

// parcels.cpp
extern const char* const PARCEL_TABLES;

// presents.cpp
extern const char* const PRESENT_TABLES;
json sendPresent(World&, const Request&), checkPresents(World&, const Request&),
    getPresent(World&, const Request&), genPromo(World&, const Request&), checkPromo(World&, const Request&),
    updatePromo(World&, const Request&);

// duels.cpp
extern const char* const DUEL_TABLES;
json findOpponent(World&, const Request&), getBattleData(World&, const Request&),
    cancelSearch(World&, const Request&), reportVictory(World&, const Request&),
    reportDefeat(World&, const Request&), reportLostHunt(World&, const Request&);

// standing.cpp
extern const char* const STANDING_TABLES;
void addStandings(Actions&);

// clans.cpp, chat.cpp, wars.cpp, cup.cpp
extern const char *const CLAN_TABLES, *const CHAT_TABLES, *const WAR_TABLES, *const CUP_TABLES;
void addClans(Actions&), addChat(Actions&), addWars(Actions&), addCup(Actions&);
json getReward(World&, const Request&);

// friends.cpp, polls.cpp
extern const char *const FRIEND_TABLES, *const POLL_TABLES;
void addFriends(Actions&), addPolls(Actions&);
json processReward(World&, const Request&);

// quests.cpp
extern const char* const QUEST_TABLES;
json getMyQuests(World&, const Request&), getQuestReward(World&, const Request&);

// backups.cpp
extern const char* const BACKUP_TABLES;
json setPassword(World&, const Request&), saveGame(World&, const Request&), loadGame(World&, const Request&);

// reports.cpp
extern const char* const REPORT_TABLES;
json countReport(World&, const Request&);
bool keepErrors(World&, std::string_view report);

}
