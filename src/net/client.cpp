#include "net/client.h"

#include <charconv>

#include "core/constants.h"
#include "net/reader.h"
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
      player(player),
      texts(texts),
      access(std::move(access)),
      random(std::uint64_t(app.random.whole(1, std::int64_t(1) << 62))) {}

Outcome Client::wrong(std::string_view what, std::string_view why) {
  app().log("server: " + std::string(what) + ": " + std::string(why), engine::Level::warning);
  return Outcome::failed;
}

std::string Client::today() const {
  const std::int64_t now = player.now();
  return isoDate(now + player.zone(now));
}

std::pair<std::int64_t, std::string> Client::sign() {
  const std::int64_t number = random.whole(1, 999'999'999);
  return {number, requestHash(access.requestKey, number, today(), player.getSetting("id"))};
}

std::string Client::authString() {
  const auto [number, hash] = sign();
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
                   .add("auth_number", number)
                   .add("auth_hash", hash)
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

std::string Client::authStringShort() {
  const auto [number, hash] = sign();
  return '&' + Form()
                   .add("id", player.getSetting("id"))
                   .add("version", core::GAME_VERSION)
                   .add("auth_number", number)
                   .add("auth_hash", hash)
                   .text();
}

// `reached`: some answer came, whatever it says.
void Client::post(std::string_view path, std::string_view agent, std::string body,
                  std::function<void(const Answer&, bool)> done, std::size_t longest, Way way) {
  engine::HttpRequest request{.url = access.address + std::string(path),
                              .method = "POST",
                              .body = std::move(body),
                              .headers = {{"User-Agent", std::string(agent)},
                                          {"Content-Type", "application/x-www-form-urlencoded"},
                                          {"Accept-Language", "en-US"}},
                              .limit = PATIENCE};
  const auto read = [done = std::move(done), longest](const engine::HttpAnswer& came) {
    if (!came.status) return done({Outcome::failed, came.error}, false);
    if (came.status < 400 && (came.body.empty() || came.body == "null")) return done({Outcome::value}, true);
    auto body = parseJson(came.body, longest);
    if (!body) return done({Outcome::failed, "no sound JSON, status " + std::to_string(came.status)}, true);
    const bool isRefused = body->is_object() && body->contains("refused");
    done({isRefused ? Outcome::refused : Outcome::value, std::move(*body)}, true);
  };
  if (way == Way::expedited)
    network.expeditedRequest(*this, std::move(request), read);
  else
    app().http.send(*this, std::move(request), read);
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
    waiting = *self =
        owner.listen<Answered>(answers, [number, self, done = std::move(done)](const Answered& answered) {
          if (answered.request != number) return;
          self->cancel();
          done(answered.answer);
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
