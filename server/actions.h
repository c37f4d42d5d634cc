// The request dispatcher: maps the name of each request to the function that answers it.
//
// Each feature of the server lives in a file of its own, which defines its tables and registers its handlers
// by the types of their requests:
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

namespace server {

using nlohmann::json;

struct Request {
  std::string_view action;
  std::int64_t player = 0;  // authenticated by the signature; below FIRST_PLAYER: not registered
  const net::FormFields& fields;
  std::int64_t serialNumber = 0;  // 0: none
  std::string address;            // IP address of the client
  // The request comes from this machine. Requests that a reverse proxy on this machine passes on look the
  // same.
  bool isNear() const { return address.empty() || address.starts_with("127.") || address == "::1"; }

  std::string_view text(std::string_view name) const {
    const auto found = fields.find(name);
    return found == fields.end() ? std::string_view() : found->second;
  }
  std::int64_t number(std::string_view name) const { return std::atoll(std::string(text(name)).c_str()); }
};

// The answer to a refused request. A successful request without data is answered with null.
inline json refused(std::string_view why) { return {{"refused", why}}; }

class Actions {
 public:
  struct Action {
    std::function<json(ServerDatabase&, const Request&)> act;
    bool isSlow = false;   // runs outside a transaction; may let other requests run meanwhile
    bool isEarly = false;  // allowed before registration
  };

  // `act` takes the player's id or the whole Request.
  template <class R, class Act>
  Action& add(Act act) {
    const auto [place, isNew] = table.try_emplace(R::NAME);
    if (!isNew) throw std::logic_error("Two requests are named " + std::string(R::NAME));
    Action& action = place->second;
    action.isEarly = api::optionsOf<R>().isEarly;
    action.act = [act = std::move(act)](ServerDatabase& db, const Request& request) -> json {
      R asked;
      if (std::string problem = api::read(request.fields, asked); !problem.empty()) return refused(problem);
      api::Result<R> result;
      if constexpr (std::is_invocable_v<Act, ServerDatabase&, const Request&, const R&>)
        result = act(db, request, asked);
      else
        result = act(db, request.player, asked);
      return result ? api::jsonOf(*result) : refused(result.why());
    };
    return action;
  }
  // For a request whose answer contains goods. If the client asks again before it has confirmed the goods, it
  // gets the same answer again (parcels.h). `about`: the field that distinguishes answers of one kind, such
  // as the number of the quest.
  template <class R, class Act>
  void addWithGoods(std::string_view kind, std::int64_t R::* about, Act act) {
    add<R>(act);
    wrapInParcel(table[R::NAME], kind, [about](const net::FormFields& fields) {
      R asked;
      return api::read(fields, asked).empty() ? asked.*about : 0;
    });
  }
  template <class R, class Act>
  void addWithGoods(std::string_view kind, Act act) {
    add<R>(act);
    wrapInParcel(table[R::NAME], kind, [](const net::FormFields&) { return std::int64_t(0); });
  }
  // `repeated` is called when an answer is sent again, because the client hasn't confirmed it. It gets the
  // new request, which may differ from the first one.
  template <class R, class Act>
  void addWithGoods(std::string_view kind, Act act,
                    void (*repeated)(ServerDatabase&, std::int64_t player, const R&)) {
    addWithGoods<R>(kind, act);
    Action& action = table[R::NAME];
    action.act = [kind, repeated, act = std::move(action.act)](ServerDatabase& db, const Request& request) {
      R asked;
      if (hasPendingParcel(db, request.player, kind) && api::read(request.fields, asked).empty())
        repeated(db, request.player, asked);
      return act(db, request);
    };
  }

  const Action* find(std::string_view name) const {
    const auto found = table.find(name);
    return found == table.end() ? nullptr : &found->second;
  }

 private:
  static bool hasPendingParcel(ServerDatabase&, std::int64_t player, std::string_view kind);
  static void wrapInParcel(Action&, std::string_view kind,
                           std::function<std::int64_t(const net::FormFields&)> about);
  std::map<std::string_view, Action> table;
};

const Actions& allActions();
json dispatch(ServerDatabase&, const Request&);
// Runs `action` in one transaction. If a player's client repeats a request, `action` doesn't run again: the
// client gets the cached answer or a refusal.
json runOnce(ServerDatabase&, const Request&, const std::function<json()>& action);

// A feature of the server: its database tables, and the requests that it answers.
struct Feature {
  const char* tables;  // SQL that creates the tables; runs at each start
  void (*add)(Actions&) = [](Actions&) {};
};
extern const Feature ACCOUNTS, BACKUPS, BANNERS, SERVER_CLOCK, CHAT, CLANS, CUP, MATCHMAKING, FRIENDS, GOODS,
    PARCELS, POLLS, PRESENTS, QUESTS, REPORTS, CLAN_SCORES, LEADERBOARD, WARS;
constexpr const Feature* FEATURES[] = {&ACCOUNTS, &BACKUPS,     &BANNERS, &SERVER_CLOCK, &CHAT,        &CLANS,
                                       &CUP,      &MATCHMAKING, &FRIENDS, &GOODS,        &PARCELS,     &POLLS,
                                       &PRESENTS, &QUESTS,      &REPORTS, &CLAN_SCORES,  &LEADERBOARD, &WARS};

}
