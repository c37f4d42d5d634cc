#define KNOWS_SETTING_NAMES 1  // each fact that the server tells needs a setting, in all builds
#include <cstdlib>

#include "api/clans.h"
#include "net/client.h"
#include "player/quests.h"
#include "player/task_kind.h"

namespace net {

namespace {

constexpr engine::Ms FIRST_PAUSE = 5'000, LONGEST_PAUSE = 60'000;

template <std::size_t... I>
constexpr std::array<store::NumberKey, sizeof...(I)> keysOf(std::index_sequence<I...>) {
  return {store::NumberKey(api::FACTS[I].data())...};
}
constexpr auto SETTINGS = keysOf(std::make_index_sequence<api::FACTS.size()>());

}

// --- registration

void Client::registerUser(Done done) {
  isRegistering = true;
  ask(*this, api::RegisterUser{texts.lang}, [this, done](const api::Result<api::RegisterUser>& who) {
    isRegistering = false;
    Outcome outcome = who.outcome();
    if (who) {
      api::RegisterUser::Answer kept = *who;
      kept.secret.clear();  // the player's data travel with backups
      const bool isSaved = player.transaction([&] {
        return become({who->id, who->secret}) &&
               (!who->registered || player.setSetting("registered", *who->registered)) &&
               (!who->logo || player.setSetting("logo", *who->logo)) &&
               player.setSetting("userdata", api::textOf(kept));
      });
      app().log("Registered as player " + std::to_string(who->id));
      if (!isSaved) outcome = Outcome::failed;
    }
    // Without a number he can't play with others: the game asks until it has one.
    untilNextTry = outcome == Outcome::failed ? std::clamp(2 * untilNextTry, FIRST_PAUSE, LONGEST_PAUSE) : 0;
    if (untilNextTry > 0)
      after(untilNextTry, [this] {
        if (player.getSetting("id") <= 1 && !isRegistering) registerUser();
      });
    if (done) done(outcome);
  });
}

// --- refresh

void Client::updateMyData(Done done) {
  const std::int64_t id = player.getSetting("id");
  ask(*this, api::GetMyData{}, [this, id, done = std::move(done)](const api::Result<api::GetMyData>& answer) {
    // Meanwhile he has loaded another player's game.
    if (answer && player.getSetting("id") != id) return updateMyData(done);
    const Outcome outcome = answer && !applyMyData(*answer) ? Outcome::failed : answer.outcome();
    if (done) done(outcome);
    if (outcome != Outcome::value) return;
    doAutosave();
    resendReports();
  });
}

bool Client::applyMyData(const api::GetMyData::Answer& his) {
  if (his.secret) become({player.getSetting("id"), *his.secret});  // he played before there were secrets
  const std::int64_t now = player.now(), clan = player.getSetting("clan_id");
  const bool isSaved = player.transaction([&] {
    for (std::size_t i = 0; i < SETTINGS.size(); ++i)
      if (his.facts[i] && !player.setSetting(SETTINGS[i], *his.facts[i])) return false;
    return player.setSetting("clan_war_start", now + his.clanWarStart) &&
           player.setSetting("clan_war_end", now + his.clanWarEnd) &&
           player.setSetting("tournament_start", his.tournamentStart ? now + his.tournamentStart : 0) &&
           player.setSetting("top_bonus_last", std::max<std::int64_t>(now + his.topBonusLast, 0)) &&
           (his.of("lock_username") != 1 || his.name.empty() || player.setSetting("username", his.name));
  });
  if (!isSaved) return false;
  if (player.getSetting("clan_id") != clan)  // others have let him in, or sent him away
    forget<api::GetClanFullInfo, api::GetClanRatings, api::GetClanPrizes, api::GetClansListRoyal,
           api::GetCurrentWarInfo>();

  using Task = player::TaskKind;
  if (his.onlineWinsInRow) player.quests.updateGlobalMission(Task::winsInRow, *his.onlineWinsInRow);
  if (his.currentWar && his.lastWarWinner.value_or(0) > 0 && *his.lastWarWinner == his.of("clan_id"))
    player.quests.updateGlobalMission(Task::clanWars, *his.currentWar);
  if (his.of("player_leadership") == 1) player.quests.updateGlobalMission(Task::leadership, 1);
  if (std::abs(now - his.serverTime) > 2 * core::DAY) send(api::IWantBan{});  // a clock that was turned
  return true;
}

// --- reminders, which the server sends

void Client::remind(std::int64_t seconds, std::string text) {
  if (!text.empty()) send(api::AddUserNotification{std::move(text), seconds});
}

void Client::remind(const std::vector<std::int64_t>& seconds, std::string text) {
  std::string times;
  for (const std::int64_t time : seconds) (times += times.empty() ? "" : ",") += std::to_string(time);
  if (!text.empty()) send(api::AddMultipleUserNotifications{std::move(text), std::move(times)});
}

// --- reports that are made until an answer came once

void Client::sendReferer(std::string referer) {
  if (referer.empty()) return;
  ask(*this, api::SetReferer{std::move(referer)}, [this](const api::Result<api::SetReferer>& answer) {
    if (answer.outcome() != Outcome::failed) player.setSetting("referer_received", 1);
  });
}

void Client::sendAdID(std::string advertisingId) {
  const api::SetAdID wish{app().ports().device.id, std::move(advertisingId), player.getText("open_app_url")};
  ask(*this, wish, [this](const api::Result<api::SetAdID>& answer) {
    if (answer.outcome() != Outcome::failed) player.setSetting("adid_received", 1);
  });
}

void Client::pingSpeed() {
  const engine::Ms start = app().ports().clock.now();
  app().http.send(*this, {.url = access.address + std::string(PING), .limit = 10'000},
                  [this, start](const engine::HttpAnswer& answer) {
                    if (!answer.status) return app().log("The server doesn't answer: " + answer.error);
                    const engine::Ms passed = app().ports().clock.now() - start;
                    player.setSetting("ping", std::int64_t(passed + 0.5));
                    app().log("Server answers in " + std::to_string(std::int64_t(passed + 0.5)) + " ms");
                  });
}

// --- other players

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
