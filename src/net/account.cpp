#include "net/account.h"

#include "api/clans.h"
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

Account::Account(api::Gateway& gateway, Connection& connection)
    : Owner(connection.app()), gateway(gateway), connection(connection), player(connection.player) {}

void Account::registerUser(Done done) {
  if (done) waiting.push_back(std::move(done));
  if (std::exchange(connection.isRegistering, true)) return;
  const api::RegisterUser request{connection.texts.language};
  gateway.ask(*this, request, [this](const api::Result<api::RegisterUser>& answer) {
    connection.isRegistering = false;
    Outcome outcome = answer.outcome();
    if (answer) {
      api::RegisterUser::Answer kept = *answer;
      kept.secret.clear();  // the setting "userdata" gets into backups; the secret must not
      const bool isSaved = player.transaction([&] {
        if (answer->registered) player.setSetting("registered", *answer->registered);
        if (answer->logo) player.setSetting("logo", *answer->logo);
        player.setSetting("userdata", api::textOf(kept));
        return connection.become({answer->id, answer->secret});
      });
      if (isSaved)
        app().log("Registered as player " + std::to_string(answer->id));
      else
        outcome = connection.logFailure(api::RegisterUser::NAME, "the player's id can't be saved");
    }
    untilNextTry = outcome == Outcome::value ? 0 : std::clamp(2 * untilNextTry, FIRST_PAUSE, LONGEST_PAUSE);
    if (untilNextTry > 0)
      after(untilNextTry, [this] {
        if (!player.isRegistered()) registerUser();
      });
    else
      getMyData();  // the base has asked for it in vain if the player had no id yet
    for (const Done& tell : std::exchange(waiting, {})) tell(outcome);
  });
}

void Account::getMyData(Done done) {
  const std::int64_t id = player.getSetting("id");
  const auto read = [this, id, done = std::move(done)](const api::Result<api::GetMyData>& answer) {
    // Asks again if the player's id has changed meanwhile, because the answer is about the former id.
    if (answer && player.getSetting("id") != id) return getMyData(done);
    const Outcome outcome = answer && !storeData(*answer) ? Outcome::failed : answer.outcome();
    if (done) done(outcome);
  };
  gateway.ask(*this, api::GetMyData{}, read);
}

bool Account::storeData(const api::GetMyData::Answer& data) {
  // Accounts from old versions have no secret. The server sends them one now.
  if (data.secret && !connection.become({player.getSetting("id"), *data.secret})) return false;
  const std::int64_t now = player.now(), clan = player.getSetting("clan_id"),
                     requested = player.getSetting("clan_id_temp");
  const bool isSaved = player.transaction([&] {
    for (std::size_t i = 0; i < SETTINGS.size(); ++i)
      if (data.facts[i]) player.setSetting(SETTINGS[i], *data.facts[i]);
    // The server tells this time by its own clock, but the game compares it with the device's, which may be wrong.
    if (const std::int64_t last = data.of("daily_bonus_last"); last > 0)
      player.setSetting("daily_bonus_last", last + now - data.serverTime);
    player.setSetting("clan_war_start", now + data.clanWarStart);
    player.setSetting("clan_war_end", now + data.warEnd);
    player.setSetting("tournament_start", data.cupStageEnd ? now + data.cupStageEnd : 0);
    player.setSetting("top_bonus_last", std::max<std::int64_t>(now + data.topBonusLast, 0));
    if (data.of("lock_username") == 1 && !data.name.empty()) player.setSetting("username", data.name);
    return true;
  });
  if (!isSaved) return false;
  if (player.getSetting("clan_id") != clan)  // forgets answers about the player's former clan
    gateway.invalidate<api::GetClanFullInfo, api::GetClanRatings, api::GetClanPrizes, api::GetClansListRoyal,
                       api::GetCurrentWarInfo>();
  else if (player.getSetting("clan_id_temp") != requested)  // the clan's list of requests to join has changed
    gateway.invalidate<api::GetClanFullInfo>();

  using Task = player::TaskKind;
  if (data.onlineWinsInRow) player.quests.countForBigQuests(Task::winsInRow, *data.onlineWinsInRow);
  if (data.currentWar && data.lastWarWinner.value_or(0) > 0 && *data.lastWarWinner == data.of("clan_id"))
    player.quests.countForBigQuests(Task::clanWars, *data.currentWar);
  if (data.of("player_leadership") == 1) player.quests.countForBigQuests(Task::leadership, 1);
  if (std::abs(now - data.serverTime) > 2 * core::DAY) gateway.send(api::IWantBan{});
  return true;
}

void Account::remind(std::int64_t seconds, std::string text) {
  if (!text.empty()) gateway.send(api::AddUserNotification{std::move(text), seconds});
}

void Account::remind(const std::vector<std::int64_t>& seconds, std::string text) {
  std::string times;
  for (const std::int64_t time : seconds) (times += times.empty() ? "" : ",") += std::to_string(time);
  if (!text.empty()) gateway.send(api::AddMultipleUserNotifications{std::move(text), std::move(times)});
}

void Account::sendReferer(std::string referer) {
  if (referer.empty()) return;
  const api::SetReferer report{std::move(referer)};
  gateway.ask(*this, report, [this](const api::Result<api::SetReferer>& answer) {
    if (answer.outcome() != Outcome::failed) player.setSetting("referer_received", 1);
  });
}

void Account::sendAdID(std::string advertisingId) {
  const api::SetAdID report{app().ports().device.id, std::move(advertisingId),
                            player.getText("open_app_url")};
  gateway.ask(*this, report, [this](const api::Result<api::SetAdID>& answer) {
    if (answer.outcome() != Outcome::failed) player.setSetting("adid_received", 1);
  });
}

}
