// What players can ask the server to do. Each file of the server adds its actions by the types of their
// requests, and holds the tables that they need:
//   static void addActions(Actions& actions) { actions.add<api::GetRating>(getRating); }
//   const Feature LEADERBOARD{SCHEMA, addActions};
//   api::Result<api::GetRating> getRating(Books&, std::int64_t player, const api::GetRating&);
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
  std::int64_t player = 0;  // his signature was checked; 0 or 1: not registered
  const net::FormFields& fields;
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
inline json refused(std::string_view why) { return {{"refused", why}}; }

class Actions {
 public:
  struct Action {
    std::function<json(ServerDatabase&, const Request&)> act;
    bool isSlow = false;   // opens its own transactions, since it lets others go on while it thinks
    bool isEarly = false;  // also for those who aren't registered
  };

  // `act` gets the player's number, or the whole request where it must know more of who asks.
  template <class R, class Act>
  Action& add(Act act) {
    const auto [place, isNew] = table.try_emplace(R::NAME);
    if (!isNew) throw std::logic_error("Two requests are named " + std::string(R::NAME));
    Action& action = place->second;
    action.isEarly = api::mannerOf<R>().isEarly;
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
  // For an answer that brings goods: it has a number, and comes again until the game has stored it
  // (parcels.h). `about` tells apart what a player may get several of.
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
  // `repeated` hears what he wants now when the answer is handed over again: perhaps not quite the same.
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
json dispatch(ServerDatabase&, const Request&);  // looks the action up
// What a request does is done as a whole or not at all, and once: its signature is used up.
json runOnce(ServerDatabase&, const Request&, const std::function<json()>& action);

// A subject of the server: what it remembers, and what players can ask of it.
struct Feature {
  const char* tables;  // SQL, run whenever the file is opened
  void (*add)(Actions&) = [](Actions&) {};
};
extern const Feature ACCOUNTS, BACKUPS, BANNERS, SERVER_CLOCK, CHAT, CLANS, CUP, MATCHMAKING, FRIENDS, GOODS,
    PARCELS, POLLS, PRESENTS, QUESTS, REPORTS, CLAN_SCORES, LEADERBOARD, WARS;
constexpr const Feature* FEATURES[] = {&ACCOUNTS, &BACKUPS,     &BANNERS, &SERVER_CLOCK, &CHAT,        &CLANS,
                                       &CUP,      &MATCHMAKING, &FRIENDS, &GOODS,        &PARCELS,     &POLLS,
                                       &PRESENTS, &QUESTS,      &REPORTS, &CLAN_SCORES,  &LEADERBOARD, &WARS};

// accounts.cpp
std::optional<std::string> secretOf(ServerDatabase&,
                                    std::int64_t player);        // nothing: there is no such player
std::string ensureSecret(ServerDatabase&, std::int64_t player);  // a new one if he has none
bool hasChosenName(ServerDatabase&, std::int64_t player);        // nobody else has it
// Whoever has chosen it, or is the only one called so. 0: nobody.
std::int64_t findByName(ServerDatabase&, std::string_view name, std::int64_t besides);
void updatePlayer(ServerDatabase&, const Request&);  // notes what the request tells about its player

// backups.cpp
// The game that asks is older than the saved one, which its player will load there: what waits for him would be lost
// with it, and goes on waiting.
bool hasNewerBackup(ServerDatabase&, const Request&);
// goods.cpp
json nextDelivery(ServerDatabase&, const Request&, std::string_view key);
// reports.cpp
bool storeErrors(ServerDatabase&, std::string_view report);

}
