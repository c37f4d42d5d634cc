#include "net/connection.h"

#include <nlohmann/json.hpp>

#include "core/constants.h"
#include "net/expedited_request.h"
#include "player/device_data.h"
#include "player/generals.h"
#include "player/home_base.h"

namespace net {

using nlohmann::json;

namespace {

constexpr engine::Ms TIMEOUT = 20'000;
constexpr int MOST_RESENDS = 3;

}

struct Connection::Sending {
  Post post;
  int daysAhead = 0;  // Connection::daysAhead when the request was signed
  int resends = 0;    // how often the request was signed anew, after the server had refused its signature
};

Connection::Connection(engine::App& app, player::Player& player, const core::Texts& texts, Access access)
    : Owner(app),
      player(player),
      texts(texts),
      access(std::move(access)),
      credentialStore(
          app.ports().folders.documents / ("identity" + std::to_string(player.edition.party) + ".json"),
          this->access.server) {
  player.deviceData.server = this->access.server;
  app.http.trust(this->access.address, this->access.fingerprint);
  loadCredentials();
}

// Uses the player's credentials on this server. If there are none, sets the id to 0, so that the game
// registers the player. But players of old versions have an id without credentials, and the server inside the
// game still accepts that id.
void Connection::loadCredentials() {
  const std::int64_t last = player.getSetting("id");
  if (const Credentials* credentials = credentialStore.find(last))
    player.setSetting("id", credentials->id);
  else if (!credentialStore.isNew() || access.server != EMBEDDED_SERVER)
    player.setSetting("id", 0);
  if (player.getSetting("id") == last) return;
  // Forgets what the player was and had on the last server. Otherwise they would read that they have lost their
  // clan, or that this server knows their name and password.
  constexpr store::NumberKey LEFT_BEHIND[] = {"is_banned",         "clan_id",       "clan_id_temp",
                                              "player_leadership", "lock_username", "is_password_set",
                                              "last_save_date"};
  for (const store::NumberKey key : LEFT_BEHIND) player.setSetting(key, 0);
}

bool Connection::become(const Credentials& credentials) {
  return credentialStore.keep(credentials) && player.setSetting("id", credentials.id);
}

Outcome Connection::logFailure(std::string_view what, std::string_view why) {
  app().log("server: " + std::string(what) + ": " + std::string(why), engine::Level::warning);
  return Outcome::failed;
}

std::string Connection::today() const {
  const std::int64_t now = player.now();
  return isoDate(now + player.zone(now) + daysAhead * core::DAY);
}

// The signature contains a number, which the server accepts only once. The numbers follow the clock, so that
// a restarted game goes on with higher ones.
std::string Connection::sign(std::string form) {
  lastNumber = std::max(lastNumber + 1, player.now() * 1000);
  const std::int64_t id = player.getSetting("id");
  const Credentials* credentials = isRegistering ? nullptr : credentialStore.find(id);
  return signForm(std::move(form), access.requestKey + (credentials ? credentials->secret : ""), lastNumber,
                  today(), id);
}

std::string Connection::profileFields() const {
  const bool isTester = access.tester > 0 && player.getSetting("id") == access.tester;
  json rewards = json::array();
  for (const player::Reward& reward : player.generals.rewards) rewards.push_back(reward.reward_id);
  return '&' + Form()
                   .add("id", player.getSetting("id"))
                   .add("version", core::GAME_VERSION)
                   .add("purchases_count", player.getSetting("pches"))
                   .add("max_mission", player.getSetting("max_mission"))
                   .add("balance", player.getSetting("balance"))
                   .add("username", player.getText("username"))
                   .add("auth_number", "")
                   .add("auth_hash", "")
                   .add("norestore", "1" + std::to_string(player.getSetting("account_norestore")))
                   .add("lang", texts.language)
                   .add("country", texts.country)
                   .add("model", app().ports().device.model)
                   .add("device", app().ports().device.id)
                   .add("steel", player.getSetting("steel"))
                   .add("soldiers", player.getSetting("soldiers"))
                   .add("badges", player.getSetting("badges"))
                   .add("battles", player.getSetting("battles"))
                   .add("wins", player.getSetting("wins"))
                   .add("loses", player.getSetting("loses"))
                   .add("avatar", player.getSetting("avatar"))
                   .add("max_hq", isTester ? 10 : player.homeBase.hqLevel())
                   .add("lock_username", player.getSetting("lock_username"))
                   .add("horns", player.getSetting("horns"))
                   .add("last_tutorial_step", player.getSetting("last_tutorial_step"))
                   .add("no_tutorial", player.getSetting("no_tutorial"))
                   .add("game_party", player.edition.party)
                   .add("stars_legacy", player.getSetting("stars"))
                   .add("rewards", rewards.dump())
                   .add("push_token", player.getText("push_token"))
                   .add("http_error", player.getSetting("http_error"))
                   .add("ping", player.getSetting("ping"))
                   .text();
}

std::string Connection::idFields() const {
  return '&' + Form()
                   .add("id", player.getSetting("id"))
                   .add("version", core::GAME_VERSION)
                   .add("auth_number", "")
                   .add("auth_hash", "")
                   .text();
}

void Connection::post(Post post) {
  if (const auto parcels = player.deviceData.lastParcels(); !parcels.empty())
    post.form = Form(std::move(post.form)).add(PARCELS, json(parcels).dump());
  send(std::make_shared<Sending>(Sending{std::move(post)}));
}

void Connection::send(std::shared_ptr<Sending> sending) {
  engine::HttpRequest request{.url = access.address + std::string(sending->post.path),
                              .method = "POST",
                              .headers = {{"User-Agent", std::string(sending->post.agent)},
                                          {"Content-Type", "application/x-www-form-urlencoded"},
                                          {"Accept-Language", "en-US"}},
                              .limit = TIMEOUT};
  const auto readAnswer = [this, sending](const engine::HttpAnswer& answer) { read(sending, answer); };
  const auto sign = [this, sending](engine::HttpRequest& outgoing) {
    sending->daysAhead = daysAhead;
    outgoing.body = this->sign(sending->post.form);
  };
  if (sending->post.isRepeated) {
    expeditedRequest(*this, std::move(request), readAnswer, sign);
  } else {
    sign(request);
    app().http.send(*this, std::move(request), readAnswer);
  }
}

void Connection::read(std::shared_ptr<Sending> sending, const engine::HttpAnswer& answer) {
  const Post& post = sending->post;
  const auto fail = [&post](std::string problem, bool hasArrived) {
    post.done({Outcome::failed, nullptr, std::move(problem), hasArrived});
  };
  if (!answer.status) return fail(answer.error, false);
  // Such a status is no answer: the server's disk may be full, or the player may be banned for some time.
  if (post.isRepeated && answer.status >= 400) return fail("status " + std::to_string(answer.status), false);
  if (answer.status < 400 && (answer.body.empty() || answer.body == "null"))
    return post.done({Outcome::value, nullptr});
  const auto body = parseJson(answer.body, post.longest);
  // It may be the login page of a hotel's network, so a report is sent again.
  if (!body) return fail("no sound JSON, status " + std::to_string(answer.status), !post.isRepeated);
  const bool isRefused = body->contains("refused");
  if (isRefused) {
    const bool isCorrected = correctSignature(*body, *sending);
    if (isCorrected && sending->resends < MOST_RESENDS) {
      ++sending->resends;
      return send(sending);
    }
    if (!isCorrected) registerIfUnknown(*body, post.form);
  }
  post.done({isRefused ? Outcome::refused : Outcome::value, *body});
}

// True: the signature had a wrong date or number, and the next one has the right one.
bool Connection::correctSignature(const json& refusal, const Sending& sending) {
  // Another answer may have corrected the date since this request was signed.
  if (refusal.contains("date") && sending.daysAhead != daysAhead) return true;
  if (adoptDate(refusal)) return true;
  // The number is too low if another device of this player has sent a higher one, or if this device's clock
  // was set back.
  if (!refusal.contains("number")) return false;
  lastNumber = std::max(lastNumber, api::wholeNumber(refusal["number"]).value_or(0));
  return true;
}

// Registers the player again if the server doesn't know them.
void Connection::registerIfUnknown(const json& refusal, std::string_view form) {
  const std::string why = refusal["refused"].is_string() ? refusal["refused"].get<std::string>() : "";
  const std::int64_t id = player.getSetting("id");
  const bool isUnknown = why == UNKNOWN_PLAYER || (why == WRONG_SIGNATURE && !credentialStore.find(id));
  // A late refusal can concern the player's former id. Then the player already has a new id, and isn't
  // registered again.
  if (isUnknown && id > 0 && form.starts_with("&id=" + std::to_string(id) + '&')) onUnknownPlayer();
}

// Makes sign() use the server's date, because the device's date may be wrong. False: the date isn't the reason
// for the refusal.
bool Connection::adoptDate(const json& refusal) {
  const auto date = refusal.find("date");
  const auto theirs =
      date != refusal.end() && date->is_string() ? dayOf(date->get<std::string>()) : std::nullopt;
  if (!theirs) return false;
  const std::int64_t now = player.now();
  const auto days = int(*theirs - (now + player.zone(now)) / core::DAY);
  if (days == daysAhead || (std::abs(days) <= 1 && !daysAhead)) return false;
  if (!daysAhead) {
    app().log("The device's calendar is " + std::to_string(std::abs(days)) + " days from the server's",
              engine::Level::warning);
    app().bus.send(WrongClock{});
  }
  daysAhead = days;
  return true;
}

void Connection::pingSpeed() {
  const engine::Ms start = app().ports().clock.now();
  app().http.send(*this, {.url = access.address + std::string(PING), .limit = 10'000},
                  [this, start](const engine::HttpAnswer& answer) {
                    if (!answer.status)
                      return app().log(access.address + " doesn't answer: " + answer.error +
                                       ". If the server runs, ask its owner for the new access.json");
                    const engine::Ms passed = app().ports().clock.now() - start;
                    player.setSetting("ping", std::int64_t(passed + 0.5));
                    app().log("Server answers in " + std::to_string(std::int64_t(passed + 0.5)) + " ms");
                  });
}

}
