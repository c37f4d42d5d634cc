#include "net/client.h"

#include <nlohmann/json.hpp>

#include "core/constants.h"
#include "player/device.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"

namespace net {

using nlohmann::json;

namespace {

constexpr engine::Ms PATIENCE = 20'000;
constexpr int MOST_DATES = 2;  // told to one request: midnight may lie between them

}

Client::Client(engine::App& app, player::Player& player, const core::Texts& texts, Access access)
    : Owner(app),
      network(app),
      relay(access, app.ports().sockets, app.ports().clock),
      player(player),
      texts(texts),
      access(std::move(access)),
      credentialStore(app.ports().folders.documents /
                      ("identity" + std::to_string(player.edition.party) + ".json")) {
  player.device.server = this->access.server;
  enter();
  usePicturesFromOutside();
}

Outcome Client::wrong(std::string_view what, std::string_view why) {
  app().log("server: " + std::string(what) + ": " + std::string(why), engine::Level::warning);
  return Outcome::failed;
}

std::string Client::today() const {
  const std::int64_t now = player.now();
  return isoDate(now + player.zone(now) + daysAhead * core::DAY);
}

// Numbers rise from one request to the next, also over a restart: the server takes each once.
std::string Client::sign(std::string form) {
  lastNumber = std::max(lastNumber + 1, player.now() * 1000);
  const Credentials* credentials = isRegistering ? nullptr : credentialStore.find(access.server);
  return signForm(std::move(form), access.requestKey + (credentials ? credentials->secret : ""), lastNumber,
                  today(), player.getSetting("id"));
}

// A server that doesn't know him yet gives him a number of its own. Whoever has none of these notes played
// before there were any, with the server inside the game.
void Client::enter() {
  credentialStore.decide(access.server, player.getSetting("id"));
  if (const Credentials* credentials = credentialStore.find(access.server))
    become(*credentials);
  else if (!credentialStore.isNew() || access.server != EMBEDDED_SERVER)
    player.setSetting("id", 0);

  // What another server has told of his clan isn't true here, and no news either.
  const std::string told = player.getText("clan_server");
  if (told == access.server || !player.setSetting("clan_server", access.server) || told.empty()) return;
  player.setSetting("clan_id", 0);
  player.setSetting("clan_id_temp", 0);
  player.setSetting("player_leadership", 0);
}

bool Client::become(const Credentials& credentials) {
  return credentialStore.keep(access.server, credentials) &&
         (player.getSetting("id") == credentials.id || player.setSetting("id", credentials.id));
}

std::string Client::authString() const {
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
                   .add("lang", texts.lang)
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
                   .add("max_hq", isTester ? 10 : player.homeBase.highestLevel(player.edition.hqId))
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

std::string Client::authStringShort() const {
  return '&' + Form()
                   .add("id", player.getSetting("id"))
                   .add("version", core::GAME_VERSION)
                   .add("auth_number", "")
                   .add("auth_hash", "")
                   .text();
}

void Client::post(std::shared_ptr<Post> post) {
  engine::HttpRequest request{.url = access.address + std::string(post->path),
                              .method = "POST",
                              .headers = {{"User-Agent", std::string(post->agent)},
                                          {"Content-Type", "application/x-www-form-urlencoded"},
                                          {"Accept-Language", "en-US"}},
                              .limit = PATIENCE};
  const auto read = [this, post](const engine::HttpAnswer& came) {
    if (!came.status) return post->done({Outcome::failed, came.error}, false);
    // Nobody has heard the report: the server's disk is full, or a gateway doesn't find the server.
    if (post->isRepeated && (came.status >= 500 || came.status == 404))
      return post->done({Outcome::failed, "status " + std::to_string(came.status)}, false);
    if (came.status < 400 && (came.body.empty() || came.body == "null"))
      return post->done({Outcome::value, nullptr}, true);
    auto body = parseJson(came.body, post->longest);
    if (!body)
      return post->done({Outcome::failed, "no sound JSON, status " + std::to_string(came.status)}, true);
    const bool isRefused = body->is_object() && body->contains("refused");
    // Several were on their way when the first answer told the date. A server that names another one each time is
    // followed no further.
    if (isRefused && body->contains("date") && post->dates < MOST_DATES) {
      const bool isLate = post->signedAhead != daysAhead;
      if (isLate || followCalendar(*body)) return ++post->dates, this->post(post);
    }
    if (isRefused && !post->isAgain && isMisunderstood(*body, post->form)) {
      post->isAgain = true;
      return this->post(post);
    }
    post->done({isRefused ? Outcome::refused : Outcome::value, *body}, true);
  };
  if (const auto parcels = player.device.lastParcels(); !parcels.empty() && !post->isWhole)
    post->form = Form(std::move(post->form)).add(PARCELS, json(parcels).dump());
  post->isWhole = true;
  const auto sign = [this, post](engine::HttpRequest& outgoing) {
    post->signedAhead = daysAhead;
    outgoing.body = this->sign(post->form);
  };
  if (post->isRepeated) {
    network.expeditedRequest(*this, std::move(request), read, sign, true);  // many are answered by nothing
  } else {
    sign(request);
    app().http.send(*this, std::move(request), read);
  }
}

// True: the server has done nothing yet, and will if it is asked again.
bool Client::isMisunderstood(const json& refusal, std::string_view form) {
  if (refusal.contains("number")) {  // another device of this player is ahead
    lastNumber = std::max(lastNumber, api::wholeNumber(refusal["number"]).value_or(0));
    return true;
  }
  const std::string why = refusal["refused"].is_string() ? refusal["refused"].get<std::string>() : "";
  const bool isForgotten =
      why == UNKNOWN_PLAYER || (why == WRONG_SIGNATURE && !credentialStore.find(access.server));
  // Who has a new number meanwhile keeps it, though something is still told under the old one.
  const std::int64_t id = player.getSetting("id");
  if (isForgotten && id > 0 && !isRegistering && form.starts_with("&id=" + std::to_string(id) + '&'))
    registerUser();
  return false;
}

// The date is a part of each signature. Players turn their clocks, and empty batteries do.
bool Client::followCalendar(const json& refusal) {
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

void Client::exchange(engine::Owner* owner, const Request& request, std::string form, AnswerHandler done) {
  const int number = ++requests;
  auto self = std::make_shared<engine::Task>();
  *self = (owner ? owner : this)
              ->listen<Answered>(answers, [this, number, self, done = std::move(done)](const Answered& came) {
                if (came.request != number) return;
                self->cancel();
                passAnswer(came.answer, done);
              });
  const std::string name(request.name);
  const api::RequestOptions& options = request.options;
  if (player.getSetting("id") <= 0 && !options.isEarly) {
    lastAction = name;
    after(0, [this, number] { answers.send(Answered{number, {Outcome::refused, nullptr}}); });
    return;
  }
  if (options.savesFirst) doAutosave(true);
  lastAction = name;
  const json report = options.isRepeated ? json{access.server, name, form} : json();
  if (options.isRepeated) {
    reporting.insert(report.dump());
    keepUnsentReport(report, false);
  }

  std::string body = (options.isShort ? authStringShort() : authString()) + "&action=" + urlEncode(name);
  if (!form.empty()) (body += '&') += form;
  const auto read = [this, number, name, options, report](const RawAnswer& came, bool reached) {
    const bool isFailed = came.outcome == Outcome::failed;
    if (options.isRepeated) reporting.erase(report.dump());
    if (options.isRepeated && reached) keepUnsentReport(report, true);
    if (!reached && !options.isEarly) player.addSettingValue("http_error", 1);
    if (isFailed) wrong(name, came.body.get<std::string>());
    if (came.outcome == Outcome::refused) app().log("server: " + name + " is refused: " + came.body.dump());
    answers.send(Answered{number, isFailed ? RawAnswer{Outcome::failed, nullptr} : came});
    if (reached && options.refreshes) updateMyData();
  };
  post(std::make_shared<Post>(Post{.path = GATEWAY,
                                   .agent = options.isEarly ? STARTING : PLAYING,
                                   .form = std::move(body),
                                   .done = read,
                                   .longest = options.longest,
                                   .isRepeated = options.isRepeated}));
}

void Client::keepUnsentReport(const json& report, bool isHeard) {
  constexpr std::size_t MOST = 20;
  json reports = player.settings.getJson("reports");
  if (!reports.is_array()) reports = json::array();
  reports.erase(std::remove(reports.begin(), reports.end(), report), reports.end());
  if (!isHeard) reports.push_back(report);
  if (reports.size() > MOST) reports.erase(reports.begin());
  player.settings.setJson("reports", reports);
}

void Client::resendReports() {
  for (const json& report : player.settings.getJson("reports")) {
    const bool isWhole = report.is_array() && report.size() == 3 &&
                         std::ranges::all_of(report, [](const json& part) { return part.is_string(); });
    if (!isWhole || report[0] != access.server || reporting.contains(report.dump())) continue;
    exchange(nullptr, {report[1].get_ref<const std::string&>(), {.isRepeated = true, .refreshes = true}},
             report[2], [](const RawAnswer&) {});
  }
}

// Where an answer brings goods, what its hearer does with them is stored together with the parcel's number.
// So they count once, and come again if he was gone.
void Client::passAnswer(const RawAnswer& answer, const AnswerHandler& hearer) {
  std::int64_t parcel = 0;
  if (answer.outcome == Outcome::value && answer.body.is_object() && answer.body.contains("parcel"))
    parcel = api::wholeNumber(answer.body["parcel"]).value_or(0);
  if (parcel <= 0) return hearer(answer);
  bool isNew = false;
  std::ignore = player.transaction([&] {
    isNew = player.device.takeParcel(parcel);
    if (isNew) hearer(answer);
    return isNew;
  });
  if (!isNew) hearer({Outcome::refused, nullptr});
}

}
