#include "net/client.h"

#include <charconv>

#include "core/constants.h"
#include "net/reader.h"
#include "player/device.h"
#include "player/estate.h"
#include "player/officers.h"
#include "player/player.h"

namespace net {

using nlohmann::json;

namespace {

constexpr std::size_t LONGEST_ANSWER = 1 << 20, LONGEST_BACKUP = 16 << 20;
constexpr engine::Ms PATIENCE = 20'000;

// Those after which the server's picture of the player has changed.
constexpr std::string_view REFRESHING[] = {"joinTournament", "getPremium", "changeClanNew", "iWin"};

template <class List>
bool has(const List& list, std::string_view name) {
  return std::find(std::begin(list), std::end(list), name) != std::end(list);
}

}

Client::Client(engine::App& app, player::Player& player, const core::Texts& texts, Access access)
    : Owner(app),
      network(app),
      relay(access, app.ports().sockets, app.ports().clock),
      player(player),
      texts(texts),
      access(std::move(access)),
      identities(app.ports().folders.documents /
                 ("identity" + std::to_string(player.edition.party) + ".json")) {
  player.device.server = this->access.server;
  enter();
}

Outcome Client::wrong(std::string_view what, std::string_view why) {
  app().log("server: " + std::string(what) + ": " + std::string(why), engine::Level::warning);
  return Outcome::failed;
}

std::string Client::today() const {
  const std::int64_t now = player.now();
  return isoDate(now + player.zone(now));
}

// Numbers rise from one request to the next, also over a restart: the server takes each once.
std::string Client::sign(std::string form) {
  lastNumber = std::max(lastNumber + 1, player.now() * 1000);
  const Identity* identity = isRegistering ? nullptr : identities.find(access.server);
  return signForm(std::move(form), access.requestKey + (identity ? identity->secret : ""), lastNumber,
                  today(), player.getSetting("id"));
}

// A server that doesn't know him yet gives him a number of its own. Whoever has none of these notes played
// before there were any, with the server inside the game.
void Client::enter() {
  if (const Identity* identity = identities.find(access.server))
    become(*identity);
  else if (!identities.isNew() || access.server != OWN_SERVER)
    player.setSetting("id", 0);
}

bool Client::become(const Identity& identity) {
  return identities.keep(access.server, identity) &&
         (player.getSetting("id") == identity.id || player.setSetting("id", identity.id));
}

std::string Client::authString() const {
  const bool isTester = access.tester > 0 && player.getSetting("id") == access.tester;
  json rewards = json::array();
  for (const player::Reward& reward : player.officers.rewards) rewards.push_back(reward.reward_id);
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
                   .add("steel", player.getSetting("steel"))
                   .add("soldiers", player.getSetting("soldiers"))
                   .add("badges", player.getSetting("badges"))
                   .add("battles", player.getSetting("battles"))
                   .add("wins", player.getSetting("wins"))
                   .add("loses", player.getSetting("loses"))
                   .add("avatar", player.getSetting("avatar"))
                   .add("max_hq", isTester ? 10 : player.estate.highestLevel(player.edition.hqId))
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

struct Client::Post {
  std::string_view path, agent;
  std::string form;  // not signed yet
  std::function<void(const Answer&, bool)> done;
  std::size_t longest;
  Way way;
  bool isAgain = false;
};

// `reached`: some answer came, whatever it says.
void Client::post(std::string_view path, std::string_view agent, std::string form,
                  std::function<void(const Answer&, bool)> done, std::size_t longest, Way way) {
  send(std::make_shared<Post>(Post{path, agent, std::move(form), std::move(done), longest, way}));
}

void Client::send(std::shared_ptr<Post> post) {
  engine::HttpRequest request{.url = access.address + std::string(post->path),
                              .method = "POST",
                              .headers = {{"User-Agent", std::string(post->agent)},
                                          {"Content-Type", "application/x-www-form-urlencoded"},
                                          {"Accept-Language", "en-US"}},
                              .limit = PATIENCE};
  const auto read = [this, post](const engine::HttpAnswer& came) {
    if (!came.status) return post->done({Outcome::failed, came.error}, false);
    if (came.status < 400 && (came.body.empty() || came.body == "null"))
      return post->done({Outcome::value}, true);
    auto body = parseJson(came.body, post->longest);
    if (!body)
      return post->done({Outcome::failed, "no sound JSON, status " + std::to_string(came.status)}, true);
    const bool isRefused = body->is_object() && body->contains("refused");
    if (isRefused && !post->isAgain && isMisunderstood(*body)) {
      post->isAgain = true;
      return send(post);
    }
    post->done({isRefused ? Outcome::refused : Outcome::value, std::move(*body)}, true);
  };
  if (const auto parcels = player.device.lastParcels(); !parcels.empty() && !post->isAgain)
    post->form = Form(std::move(post->form)).add(PARCELS, json(parcels).dump());
  const auto sign = [this, post](engine::HttpRequest& request) { request.body = this->sign(post->form); };
  if (post->way == Way::expedited) {
    network.expeditedRequest(*this, std::move(request), read, sign);
  } else {
    sign(request);
    app().http.send(*this, std::move(request), read);
  }
}

// True: the server has done nothing yet, and will if it is asked again.
bool Client::isMisunderstood(const json& refusal) {
  std::int64_t number = 0;
  if (Reader(refusal).number("number", number)) {  // another device of this player is ahead
    lastNumber = std::max(lastNumber, number);
    return true;
  }
  const std::string why = refusal["refused"].is_string() ? refusal["refused"].get<std::string>() : "";
  const bool isForgotten =
      why == UNKNOWN_PLAYER || (why == WRONG_SIGNATURE && !identities.find(access.server));
  if (isForgotten && player.getSetting("id") > 0 && !isRegistering) registerUser();
  return false;
}

void Client::postAction(std::string_view action, std::string_view agent, std::string body,
                        std::function<void(const Answer&, bool)> done) {
  post(GATEWAY, agent, std::move(body),
       [this, action = std::string(action), done = std::move(done)](const Answer& answer, bool reached) {
         if (answer.outcome == Outcome::failed) wrong(action, answer.body.get<std::string>());
         if (done) done(answer, reached);
       });
}

engine::Task Client::sendServerRequest(engine::Owner& owner, std::string_view action, std::string parameters,
                                       std::function<void(const Answer&)> done, Way way) {
  const bool isShort = action == "findOpponentSh";
  lastAction = isShort ? "findOpponent" : action;

  const int number = ++requests;
  engine::Task waiting;
  if (done) {
    auto self = std::make_shared<engine::Task>();
    waiting = *self = owner.listen<Answered>(
        answers, [this, number, self, done = std::move(done)](const Answered& answered) {
          if (answered.request != number) return;
          self->cancel();
          hand(answered.answer, done);
        });
  }
  const auto refuse = [&] {
    after(0, [this, number] { answers.send(Answered{number, {Outcome::refused}}); });
    return waiting;
  };
  if (!isAction(action)) {
    wrong(action, "there is no such action");
    return refuse();
  }

  std::string body = isShort ? authStringShort() + "&action=findOpponent&extra=1"
                             : authString() + "&action=" + urlEncode(action);
  body += '&' + parameters;
  if (action == "sendStatsHelp") {
    constexpr std::string_view BEFORE = "help_id=";
    std::int64_t step = 0;
    if (parameters.starts_with(BEFORE) &&
        std::from_chars(parameters.data() + BEFORE.size(), parameters.data() + parameters.size(), step).ec ==
            std::errc())
      player.setSetting("last_tutorial_step", step);
  }
  if (player.getSetting("id") <= 0) return refuse();
  if (action == "changeClanNew" || action == "newClan") {
    doAutosave(true);
    lastAction = action;
  }

  post(
      GATEWAY, "Tarnel Network Agent/1.00", std::move(body),
      [this, number, action = std::string(action)](const Answer& came, bool reached) {
        Answer answer = came;
        if (!reached) player.addSettingValue("http_error", 1);
        if (came.outcome == Outcome::failed) {
          wrong(action, came.body.get<std::string>());
          answer.body = nullptr;
        }
        if (came.outcome == Outcome::refused)
          app().log("server: " + action + " is refused: " + came.body.dump());
        if (answer) answer.outcome = take(action, answer.body);
        answers.send(Answered{number, answer});
        if (reached && has(REFRESHING, action)) updateMyData();
      },
      action == "loadGame" ? LONGEST_BACKUP : LONGEST_ANSWER, way);
  return waiting;
}

// Where an answer brings goods, what its hearer does with them is stored together with the parcel's number.
// So they count once, and come again if he was gone.
void Client::hand(const Answer& answer, const std::function<void(const Answer&)>& hearer) {
  std::int64_t parcel = 0;
  if (answer && answer.body.is_object()) Reader(answer.body).number("parcel", parcel);
  if (parcel <= 0) return hearer(answer);
  bool isNew = false;
  player.transaction([&] {
    isNew = player.device.takeParcel(parcel);
    if (isNew) hearer(answer);
    return isNew;
  });
  if (!isNew) hearer({Outcome::refused});
}

// What some answers mean for the player's data, whoever asked.
Outcome Client::take(std::string_view action, const json& answer) {
  if (action == "getMyData") return takeMyData(answer);
  if (action == "loadGame") return takeBackup(answer);
  if (action != "getDailyBonus" && action != "getTopBonus") return Outcome::value;

  std::int64_t result = 0, count = 0, last = 0;
  if (!Reader(answer).number("result", result)) return wrong(action, "lacks its result");
  if (result != 1) return Outcome::value;
  Reader reader(answer);
  if (action == "getTopBonus") {
    if (!reader.number("top_bonus_last", last)) return wrong(action, reader.problem());
    player.setSetting("top_bonus_last", std::max<std::int64_t>(player.now() + last, 0));
  } else {
    if (!reader.number("daily_bonus_count", count).number("daily_bonus_last", last))
      return wrong(action, reader.problem());
    player.transaction([&] {
      return player.setSetting("daily_bonus_count", count) && player.setSetting("daily_bonus_last", last);
    });
  }
  return Outcome::value;
}

}
