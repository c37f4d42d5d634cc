// The request dispatcher: maps the name of each request to the function that answers it.
//
// Each feature of the server has a .cpp file, which defines the feature's tables and registers a handler for
// each type of request:
//   static void addActions(Actions& actions) { actions.add<api::GetRating>(getRating); }
//   const Feature LEADERBOARD{SCHEMA, addActions};
//   api::Result<api::GetRating> getRating(ServerDatabase&, std::int64_t player, const api::GetRating&);
#pragma once
#include <cstdlib>
#include <functional>
#include <map>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "api/request.h"
#include "api/text.h"
#include "server/database.h"
#include "server/sockets.h"

namespace server {

using nlohmann::json;

struct Request {
  std::string_view action;
  std::int64_t player = 0;  // authenticated by the signature; below FIRST_PLAYER: not registered
  const net::FormFields& fields;
  std::int64_t serialNumber = 0;      // accepted only once per player, against replay attacks; 0: none
  std::string address = "127.0.0.1";  // IP address of the client

  std::string_view text(std::string_view name) const {
    const auto found = fields.find(name);
    return found == fields.end() ? std::string_view() : found->second;
  }
  std::int64_t number(std::string_view name) const { return std::atoll(std::string(text(name)).c_str()); }
};

inline json refused(std::string_view why) { return {{"refused", why}}; }
// Clients look for the same field. So runInTransaction() undoes an action if its client will read a refusal.
inline bool isRefusal(const json& answer) { return answer.contains("refused"); }

// Only an answer with the result 1 becomes a parcel (parcels.h).
template <class R>
concept TellsResult = requires(typename R::Answer answer) { answer.result; };

class Actions {
 public:
  struct Action {
    std::function<json(ServerDatabase&, const Request&)> act;
    bool isSlow = false;   // `act` runs outside a transaction, and calls withoutLock()
    bool isEarly = false;  // also allowed for players who aren't registered yet
  };

  // The second parameter of `act` is the player's id or the whole Request.
  template <class R, class Act>
  Action& add(Act act) {
    const auto [place, isNew] = table.try_emplace(R::NAME);
    if (!isNew) throw std::logic_error("Two requests are named " + std::string(R::NAME));
    Action& action = place->second;
    action.isEarly = api::optionsOf<R>().isEarly;
    action.act = [&action, act = std::move(act)](ServerDatabase& db, const Request& request) -> json {
      R asked;
      if (std::string problem = api::read(request.fields, asked); !problem.empty()) return refused(problem);
      api::Result<R> result;
      if constexpr (std::is_invocable_v<Act, ServerDatabase&, const Request&, const R&>)
        result = act(db, request, asked);
      else
        result = act(db, request.player, asked);
      if (!result) return refused(result.why());
      json answer;
      const auto write = [&] { answer = api::jsonOf(*result); };
      action.isSlow ? db.withoutLock(write) : write();
      return answer;
    };
    return action;
  }
  // For a request whose answer contains goods. If the client repeats the request before it has confirmed the
  // goods, it gets the same answer again (parcels.h). `about`: the field that must be the same in both
  // requests, such as the number of the quest.
  template <TellsResult R, class Act>
  void addWithGoods(std::string_view kind, std::int64_t R::* about, Act act) {
    add<R>(act);
    wrapInParcel(table[R::NAME], kind, [about](const net::FormFields& fields) {
      R asked;
      return api::read(fields, asked).empty() ? asked.*about : 0;
    });
  }
  template <TellsResult R, class Act>
  void addWithGoods(std::string_view kind, Act act) {
    add<R>(act);
    wrapInParcel(table[R::NAME], kind, [](const net::FormFields&) { return std::int64_t(0); });
  }

  const Action* find(std::string_view name) const {
    const auto found = table.find(name);
    return found == table.end() ? nullptr : &found->second;
  }

 private:
  static void wrapInParcel(Action&, std::string_view kind,
                           std::function<std::int64_t(const net::FormFields&)> about);
  std::map<std::string_view, Action> table;
};

const Actions& allActions();
json dispatch(ServerDatabase&, const Request&);
// Runs the action for an authenticated player: refuses a signature that was used before, closes events that are
// due, updates the profile, and undoes the action if it is refused.
json runInTransaction(ServerDatabase&, const Request&, const std::function<json()>& action);

// A feature of the server: its database tables, and the requests that it answers.
struct Feature {
  // SQL that creates the tables; runs at each start. Older databases get new columns, too (database.cpp).
  const char* tables;
  void (*add)(Actions&) = [](Actions&) {};
};
extern const Feature ACCOUNTS, BACKUPS, BANNERS, BATTLE_RESULTS, CHAT, CLANS, CUP, MATCHMAKING, FRIENDS,
    GOODS, PARCELS, POLLS, PRESENTS, PROMO_CODES, QUESTS, REPORTS, CLAN_SCORES, LEADERBOARD, TRANSLATIONS,
    WARS;
constexpr const Feature* FEATURES[] = {&ACCOUNTS, &BACKUPS,     &BANNERS,     &BATTLE_RESULTS, &CHAT,
                                       &CLANS,    &CUP,         &MATCHMAKING, &FRIENDS,        &GOODS,
                                       &PARCELS,  &POLLS,       &PRESENTS,    &PROMO_CODES,    &QUESTS,
                                       &REPORTS,  &CLAN_SCORES, &LEADERBOARD, &TRANSLATIONS,   &WARS};

}
