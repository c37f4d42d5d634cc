#include "net/backup.h"

#include <nlohmann/json.hpp>

#include "api/battles.h"
#include "api/clans.h"
#include "api/tournaments.h"
#include "player/device_data.h"
#include "player/receipts.h"
#include "store/table.h"

namespace net {

using nlohmann::json;

namespace {
std::int64_t dayNumber(std::string_view date) {  // "2024-12-31" -> 20241231
  std::int64_t number = 0;
  for (const char c : date)
    if (c != '-') number = number * 10 + (c - '0');
  return number;
}

}

Backup::Backup(api::Server& server, Connection& connection)
    : Owner(connection.app()), server(server), connection(connection), player(connection.player) {
  // The game ended before the server had the last backup.
  if (player.getSetting("last_save_date") < 0) player.setSetting("last_save_date", 0);
}

// The setting `last_save_date` holds the day of the last backup, as a negative number until the server has it. 0
// requests a new one: a purchase writes it, also while a backup without the purchase is being sent.
bool Backup::isMadeToday() const {
  return std::abs(player.getSetting("last_save_date")) == dayNumber(connection.today());
}
bool Backup::hasAllPurchases() const { return player.getSetting("last_save_date") > 0; }

void Backup::saveGameBackup(Done done) {
  if (player.getSetting("is_password_set") != 1) {
    if (done) after(0, [done = std::move(done)] { done(Outcome::unsent); });
    return;
  }
  // If the disk damages the saved game, the copy takes its place, and then replaces this backup.
  player.keepCopy();
  const std::string backup = dumpJson(player.makeBackup());
  const bool staysHere = player.deviceData.server == EMBEDDED_SERVER;
  app().log("A backup of " + std::to_string(backup.size()) + " bytes " +
            (staysHere ? "stays on this device" : "goes to the server"));
  player.setSetting("last_save_date", -dayNumber(connection.today()));
  server.ask(*this, api::SaveGame{backup},
             [this, done = std::move(done)](const api::Result<api::SaveGame>& answer) {
               const std::int64_t day = std::abs(player.getSetting("last_save_date"));
               player.setSetting("last_save_date", answer.outcome() == Outcome::failed ? 0 : day);
               const bool isFirst =
                   answer && !player.getSetting("saved_early") && player.setSetting("saved_early", 1);
               if (done) return done(answer.outcome());
               if (isFirst) app().bus.send(FirstBackup{});
             });
}

void Backup::saveWithPassword(std::string password, std::function<void(Result)> done) {
  const api::SetPassword request{std::move(password)};
  server.ask(*this, request, [this, done = std::move(done)](const api::Result<api::SetPassword>& answer) {
    if (!answer) return done(answer.outcome() == Outcome::refused ? tooManyTries : failed);
    const auto tell = [done](Outcome outcome) {
      done(outcome == Outcome::value ? saved : outcome == Outcome::refused ? serverIsAhead : failed);
    };
    // saveGameBackup() needs the setting `is_password_set`, which this request updates.
    server.updateMyData([this, tell](Outcome outcome) {
      if (outcome != Outcome::value) return tell(Outcome::failed);
      saveGameBackup(tell);
    });
  });
}

void Backup::doAutosave() {
  if (!isMadeToday()) saveGameBackup();
}

// First stores a backup of the current game, if the last one lacks purchases or gifts.
void Backup::loadGameBackup(std::string login, std::string password,
                            std::function<void(Result, int edition)> done) {
  const api::LoadGame request{std::move(login), std::move(password)};
  const auto fetch = [this, request, done] {
    server.ask(*this, request, [this, done](const api::Result<api::LoadGame>& answer) {
      if (!answer) return done(answer.outcome() == Outcome::refused ? tooManyTries : failed, 0);
      if (answer->edition) return done(otherEdition, answer->edition);
      if (answer->result != 1 || answer->id <= 0) return done(wrongLogin, 0);
      const bool isOwnGame = answer->id == player.getSetting("id");
      if (isOwnGame || player.getSetting("is_password_set") != 1) return done(restore(*answer, isOwnGame), 0);
      // Somebody else wants to play here. Later, the owner of the replaced game can go on where they stopped.
      saveGameBackup([this, done, answer](Outcome outcome) {
        done(outcome == Outcome::failed ? failed : restore(*answer, false), 0);
      });
    });
  };
  if (hasAllPurchases() || player.getSetting("is_password_set") != 1) return fetch();
  saveGameBackup([fetch, done](Outcome outcome) {
    if (outcome == Outcome::failed) return done(failed, 0);
    fetch();
  });
}

Backup::Result Backup::restore(const api::LoadGame::Answer& answer, bool isOwnGame) {
  const json backup = parseJson(answer.saveData, api::LoadGame::OPTIONS.longest).value_or(json());
  std::vector<core::Purchase> bought = answer.purchases;
  // Also keeps the purchases of the game that the backup replaces, unless the server has them with that game's
  // backup.
  if (isOwnGame || !hasAllPurchases()) {
    const auto own = player::receipts::credited(player.settings.getJson("orders"));
    bought.insert(bought.end(), own.begin(), own.end());
  }
  const Credentials credentials{answer.id, answer.secret};
  const std::int64_t replaced = isOwnGame ? 0 : player.getSetting("id");
  bool isDamaged = false;  // stays false if the disk is full
  // Players may have joined a clan since the backup. With its values, they would read that they have lost it.
  constexpr store::NumberKey CLAN[] = {"clan_id", "clan_id_temp", "player_leadership"};
  std::vector<std::pair<store::NumberKey, std::int64_t>> clan;
  if (isOwnGame)
    for (const auto key : CLAN) clan.emplace_back(key, player.getSetting(key));
  const bool isSaved = player.transaction([&] {
    isDamaged = !player.restoreBackup(backup, bought);
    for (const auto& [key, value] : clan) player.setSetting(key, value);
    player.setSetting("id", answer.id);
    player.setSetting("last_save_date", dayNumber(connection.today()));
    return !isDamaged && connection.credentialStore.prepare(credentials);
  });
  if (!isSaved) {
    connection.logFailure("loadGame", isDamaged ? "the backup is damaged" : "it can't be stored");
    if (!isDamaged) app().bus.send(store::DiskFull{});
    return isDamaged ? failed : diskFull;
  }
  player.keepCopy();  // the last copy has the replaced game
  // If this fails, the prepared credentials remain.
  std::ignore = connection.credentialStore.keep(credentials, replaced);
  if (!isOwnGame)  // forgets answers about the former player
    server.invalidate<api::GetMyRating, api::GetMyQuests, api::GetTournamentInfo, api::GetCurrentWarInfo,
                      api::GetClanRatings, api::GetClanPrizes, api::GetClansListRoyal>();
  return loaded;
}

}
