#include <cstdlib>

#include "core/constants.h"
#include "net/client.h"
#include "net/reader.h"
#include "player/quests.h"

namespace net {

using nlohmann::json;

namespace {

constexpr std::string_view STARTING = "Varnholt 2 Network Agent/1.00", PLAYING = "Tarnel Network Agent/1.00";
constexpr std::int64_t TWO_DAYS = 172'800;

// Settings that the refresh takes over as they come. What an answer lacks stays as it was.
struct Refreshed {
  consteval Refreshed(const char* name) : name(name), key(name) {}
  std::string_view name;
  store::NumberKey key;
};
constexpr Refreshed REFRESHED[] = {
    "online_wins",
    "online_loses",
    "online_loses_in_row",
    "online_battles",
    "is_premium",
    "clan_id",
    "clan_id_temp",
    "premium_end",
    "is_banned",
    "avatar",
    "lock_username",
    "rename_pending",
    "game_version_min",
    "player_leadership",
    "last_rating",
    "royal_wins",
    "opponent_id",
    "stars",
    "daily_bonus_count",
    "daily_bonus_last",
    "allow_load",
    "new_poll",
    "strike_until",
    "is_password_set",
    "battle_type",
    "today_wins",
    "zevo_building",
    "tournament_active",
    "tournament_id",
    "tournament_participation",
    "top_1_wins",
    "top_50_wins",
    "top_100_wins",
    "top_200_wins",
    "top_wins",
    "top_position",
};

}

// --- registration

void Client::registerUser(Done done) {
  isRegistering = true;
  postAction(
      "registerUser", STARTING, Form(authString()).add("action", "registerUser").add("lang", texts.lang),
      [this, done](const Answer& answer, bool) {
        isRegistering = false;
        Outcome outcome = answer.outcome;
        if (answer) {
          std::int64_t registered = -1, logo = -1;
          Identity identity;
          Reader reader(answer.body);
          reader.number("id", identity.id, 2)
              .optional()
              .text("secret", identity.secret)
              .number("registered", registered, 0)
              .number("logo", logo, 0);
          json kept = answer.body;
          if (kept.is_object()) kept.erase("secret");
          const std::string whole = kept.dump();
          if (!reader || whole.size() > 10'000) {
            outcome = wrong("registerUser", reader ? "is too long" : reader.problem());
          } else {
            const bool isSaved = player.transaction([&] {
              return become(identity) && (registered < 0 || player.setSetting("registered", registered)) &&
                     (logo < 0 || player.setSetting("logo", logo)) && player.setSetting("userdata", whole);
            });
            app().log("Registered as player " + std::to_string(identity.id));
            if (!isSaved) outcome = Outcome::failed;
          }
        }
        if (done) done(outcome);
      });
}

// --- refresh

void Client::updateMyData(Done done) {
  sendServerRequest(*this, "getMyData", {}, [this, done = std::move(done)](const Answer& answer) {
    if (done) done(answer.outcome);
    if (answer) doAutosave();
  });
}

Outcome Client::takeMyData(const json& answer) {
  std::array<std::optional<std::int64_t>, std::size(REFRESHED)> values;
  std::int64_t warStart = 0, warEnd = 0, tournament = 0, topBonus = 0, serverTime = 0;
  Reader reader(answer);
  reader.number("clan_war_start", warStart)
      .number("clan_war_end", warEnd)
      .number("tournament_start", tournament)
      .number("top_bonus_last", topBonus)
      .number("server_time", serverTime)
      .optional();
  for (std::size_t i = 0; i < values.size(); ++i) {
    constexpr std::int64_t ABSENT = HIGHEST + 1;
    std::int64_t value = ABSENT;
    reader.number(REFRESHED[i].name, value);
    if (value != ABSENT) values[i] = value;
  }
  std::int64_t winsInRow = -1, warWinner = 0, war = 0, clan = 0, leads = 0, isNamed = 0;
  std::string name, secret;
  reader.text("secret", secret)
      .number("online_wins_in_row", winsInRow, 0)
      .number("last_war_winner", warWinner)
      .number("current_war", war)
      .number("clan_id", clan)
      .number("player_leadership", leads)
      .number("lock_username", isNamed)
      .text("name", name);
  if (!reader) return wrong("getMyData", reader.problem());
  if (!secret.empty()) become({player.getSetting("id"), secret});  // he played before there were secrets

  const std::int64_t now = player.now();
  const bool isSaved = player.transaction([&] {
    for (std::size_t i = 0; i < values.size(); ++i)
      if (values[i] && !player.setSetting(REFRESHED[i].key, *values[i])) return false;
    return player.setSetting("clan_war_start", now + warStart) &&
           player.setSetting("clan_war_end", now + warEnd) &&
           player.setSetting("tournament_start", tournament ? now + tournament : 0) &&
           player.setSetting("top_bonus_last", std::max<std::int64_t>(now + topBonus, 0)) &&
           (isNamed != 1 || name.empty() || player.setSetting("username", name));
  });
  if (!isSaved) return Outcome::failed;

  enum { wonWars = 3, leadership = 6, onlineWinsInRow = 12 };  // objectives of big quests
  if (winsInRow >= 0) player.quests.updateGlobalMission(onlineWinsInRow, winsInRow);
  if (warWinner > 0 && warWinner == clan && answer.contains("current_war"))
    player.quests.updateGlobalMission(wonWars, war);
  if (leads == 1) player.quests.updateGlobalMission(leadership, 1);
  if (std::abs(now - serverTime) > TWO_DAYS) sendServerRequest("iWantBan");  // a clock that was turned
  return Outcome::value;
}

// --- reminders, which the server sends

void Client::clearUserNotifications() {
  const std::int64_t id = player.getSetting("id");
  if (!id) return;
  postAction("clearUserNotifications", PLAYING,
             Form(authString()).add("action", "clearUserNotifications").add("id", id));
}

void Client::addUserNotification(std::int64_t seconds, std::string_view text) {
  const std::int64_t id = player.getSetting("id");
  if (!id || text.empty()) return;
  postAction("addUserNotification", PLAYING,
             Form(authStringShort())
                 .add("action", "addUserNotification")
                 .add("id", id)
                 .add("notification", text)
                 .add("timeVal", seconds)
                 .add("Type", 1));
}

void Client::addMultipleUserNotifications(const std::vector<std::int64_t>& seconds, std::string_view text) {
  const std::int64_t id = player.getSetting("id");
  if (!id || text.empty()) return;
  std::string times;
  for (const std::int64_t time : seconds) {
    if (!times.empty()) times += ',';
    times += std::to_string(time);
  }
  postAction("addMultipleUserNotifications", PLAYING,
             Form(authStringShort())
                 .add("action", "addMultipleUserNotifications")
                 .add("id", id)
                 .add("notification", text)
                 .add("timeVals", times)
                 .add("Type", 1));
}

// --- reports that are made until an answer came once

void Client::sendReferer(std::string_view referer) {
  if (referer.empty()) return;
  postAction("setReferer", STARTING, Form(authString()).add("action", "setReferer").add("referer", referer),
             [this](const Answer&, bool reached) {
               if (reached) player.setSetting("referer_received", 1);
             });
}

void Client::sendAdID(std::string_view advertisingId) {
  postAction("setAdID", STARTING,
             Form(authString())
                 .add("action", "setAdID")
                 .add("did", app().ports().device.id)
                 .add("adid", advertisingId)
                 .add("deeplink", player.getText("open_app_url")),
             [this](const Answer&, bool reached) {
               if (reached) player.setSetting("adid_received", 1);
             });
}

void Client::sendUserOpenAppParams(std::string_view parameters) {
  if (parameters.empty()) return;
  postAction("openAppParams", PLAYING,
             Form(authString()).add("action", "openAppParams").add("notification", parameters));
}

void Client::pingSpeed() {
  const engine::Ms start = app().ports().clock.now();
  app().http.send(*this, {.url = access.address + std::string(PING), .limit = 10'000},
                  [this, start](const engine::HttpAnswer&) {
                    const engine::Ms passed = app().ports().clock.now() - start;
                    player.setSetting("ping", std::int64_t(passed + 0.5));
                    app().log("Server answers in " + std::to_string(std::int64_t(passed + 0.5)) + " ms");
                  });
}

// --- other players

void Client::findOpponent(engine::Owner& owner, const json& army,
                          std::function<void(const std::optional<Search>&)> done) {
  postAction(
      "findOpponent", PLAYING, Form(authString()).add("action", "findOpponent").add("army", army.dump()),
      [this, waiting = engine::Ref(owner), done = std::move(done)](const Answer& answer, bool) {
        std::optional<Search> search;
        if (answer) {
          int side = 0;
          Reader reader(answer.body);
          reader.number("request_id", search.emplace().request_id, 1).optional().number("is_server", side);
          search->is_server = side == 1;
          if (!reader) wrong("findOpponent", reader.problem()), search.reset();
        }
        if (waiting) done(search);
      });
}

void Client::getAvatar(engine::Owner& owner, std::int64_t player,
                       std::function<void(const std::filesystem::path&)> done) {
  std::string id = std::to_string(player);
  const auto file = app().ports().folders.caches / (id + ".jpg");
  if (player <= 0 || std::filesystem::exists(file)) {
    owner.after(0, [done = std::move(done), file = player > 0 ? file : ""] { done(file); });
    return;
  }
  if (id.size() < 3) id.insert(0, 3 - id.size(), '0');
  std::string url = access.address + std::string(STATIC) + '/';
  for (const char digit : id.substr(id.size() - 3)) (url += digit) += '/';
  app().http.send(owner, {.url = url + "avatar" + id + ".jpg", .saveTo = file},
                  [done = std::move(done), file](const engine::HttpAnswer& answer) {
                    done(answer.status == 200 ? file : "");
                  });
}

}
