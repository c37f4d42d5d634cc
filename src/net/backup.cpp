#include "net/backup.h"

#include <nlohmann/json.hpp>

#include "api/battles.h"
#include "api/clans.h"
#include "api/goods.h"
#include "api/tournaments.h"
#include "core/store_keys.h"
#include "player/receipts.h"

namespace net {

using nlohmann::json;

namespace {
std::int64_t dayNumber(std::string_view date) {  // "2024-12-31" -> 20241231
  std::int64_t number = 0;
  for (const char c : date)
    if (c != '-') number = number * 10 + (c - '0');
  return number;
}

int premiumDaysOf(const json& purchase) {
  const std::string key = purchase["key"];
  for (const core::StoreKey& sold : core::storeKeys())
    if (sold.key == key) return sold.premiumDays;
  return 0;
}

// The purchases that the server knows. `has_time`: their premium time is in the account already.
json knownPurchases(const api::LoadGame::Answer& account) {
  json bought = json::array();
  for (const auto& [receipt, key, goods] : account.purchases)
    bought.push_back({{"receipt", receipt}, {"key", key}, {"goods", goods}, {"has_time", true}});
  return bought;
}

// The purchases of the game that the backup replaces. `has_time`: the purchase's premium time is already in
// the loaded account or in the setting `premium_owed`.
json ownPurchases(const player::Player& player, bool isSamePlayer) {
  json bought = player::receipts::creditedIn(player.makeBackup());
  std::int64_t owed = player.getSetting("premium_owed");
  for (auto purchase = bought.rbegin(); purchase != bought.rend(); ++purchase) {
    const int days = purchase->is_object() ? premiumDaysOf(*purchase) : 0;
    if (!purchase->is_object() || (!isSamePlayer && (days == 0 || days > owed))) continue;
    (*purchase)["has_time"] = true;
    owed -= days;
  }
  return bought;
}
}

Backup::Backup(api::Gateway& gateway, Connection& connection)
    : Owner(connection.app()), gateway(gateway), connection(connection), player(connection.player) {}

std::string Backup::gameData() const {
  json backup = player.makeBackup();
  for (json& row : backup["settings"])
    if (row.at("var").get_ref<const std::string&>() == "last_search_data") row["text"] = json::array();
  return dumpJson(backup);
}

// The setting `last_save_date` holds the day of the last stored backup; 0 requests a new one. While a backup
// is being sent, the setting holds a negative number, a new one for each backup. If a purchase writes 0
// meanwhile, the 0 stays, because this backup doesn't contain the purchase.
void Backup::saveGameBackup(Done done) {
  if (player.getSetting("is_password_set") != 1) {
    if (done) after(0, [done = std::move(done)] { done(Outcome::refused); });
    return;
  }
  const std::int64_t day = dayNumber(connection.today());
  const std::string backup = gameData();
  app().log("A backup of " + std::to_string(backup.size()) + " bytes goes to the server");
  isSaving = true;
  const std::int64_t number = -++copies;
  player.setSetting("last_save_date", number);
  gateway.ask(*this, api::SaveGame{backup},
              [this, day, number, done = std::move(done)](const api::Result<api::SaveGame>& answer) {
                isSaving = false;
                if (player.getSetting("last_save_date") == number)
                  player.setSetting("last_save_date", answer ? day : 0);
                if (answer) {
                  if (!player.getSetting("saved_early") && player.setSetting("saved_early", 1))
                    app().bus.send(FirstBackup{});
                }
                if (done) done(answer.outcome());
              });
}

void Backup::doAutosave(bool isForced) {
  const bool isDue = player.getSetting("last_save_date") != dayNumber(connection.today()) && !isSaving;
  if (isForced || isDue) saveGameBackup();
}

// First stores a backup of the current game, if the player has a password and the last backup lacks purchases
// or gifts.
void Backup::loadGameBackup(std::string login, std::string password, Done done) {
  const bool isBackedUp = player.getSetting("last_save_date") > 0;
  if (isBackedUp || player.getSetting("is_password_set") != 1)
    return fetchGameBackup(std::move(login), std::move(password), isBackedUp, std::move(done));
  saveGameBackup([this, login, password, done = std::move(done)](Outcome outcome) mutable {
    if (outcome == Outcome::failed) return done(outcome);
    fetchGameBackup(std::move(login), std::move(password), outcome == Outcome::value, std::move(done));
  });
}

void Backup::fetchGameBackup(std::string login, std::string password, bool isBackedUp, Done done) {
  const api::LoadGame wish{login, password};
  gateway.ask(*this, wish,
              [this, login = std::move(login), password = std::move(password), isBackedUp,
               done = std::move(done)](const api::Result<api::LoadGame>& answer) {
                otherEdition = answer ? answer->edition : 0;
                if (!answer) return done(answer.outcome());
                // If a purchase or gift has arrived meanwhile, starts again and saves the current game first.
                if (isBackedUp && player.getSetting("last_save_date") <= 0)
                  return loadGameBackup(login, password, done);
                const auto backup = parseJson(answer->saveData, api::LoadGame::OPTIONS.longest);
                if (answer->result != 1 || !backup) return done(Outcome::refused);
                const bool isSamePlayer = answer->id > 0 && answer->id == player.getSetting("id");
                const auto goOn = [=, this](Outcome premium) {
                  if (premium == Outcome::failed)
                    done(premium);
                  else
                    loadGameBackup(login, password, done);
                };
                if (isBackedUp && !isSamePlayer && fetchOwedPremium(goOn)) return;
                done(restore(*answer, *backup, isBackedUp, isSamePlayer));
              });
}

// Fetches the premium time that the server still owes the current player, before another player's backup
// replaces the game.
bool Backup::fetchOwedPremium(Done done) {
  const std::int64_t asked = player.getSetting("premium_asked");  // -1: the server refused
  const std::int64_t days = asked ? asked : player.getSetting("premium_owed");
  if (days <= 0 || !player.setSetting("premium_asked", days)) return false;
  gateway.ask(*this, api::GetPremium{days}, [=, this](const api::Result<api::GetPremium>& given) {
    // A refusal without a reason means that shop::Checkout has already received these days and changed both
    // settings. It may be asking for more days by now, so don't change the settings here.
    if ((given || !given.why().empty()) && player.getSetting("premium_asked") == days) {
      if (given) player.addSettingValue("premium_owed", -days);
      player.setSetting("premium_asked", given ? 0 : -1);
    }
    after(0, [=, this] {  // after the transaction in Client::passAnswer()
      done(player.getSetting("premium_asked") > 0 ? Outcome::failed : Outcome::value);
    });
  });
  return true;
}

Outcome Backup::restore(const api::LoadGame::Answer& account, const json& backup, bool isBackedUp,
                        bool isSamePlayer) {
  json bought = knownPurchases(account);
  // Also keeps the purchases of the game that the backup replaces. The server may not know all of them: it
  // has no complete backup of that game, or the operator has restored an older database.
  if (!isBackedUp || isSamePlayer) {
    const json own = ownPurchases(player, isSamePlayer);
    bought.insert(bought.end(), own.begin(), own.end());
  }
  Credentials whose{account.id, account.secret};
  bool isSound = false;
  const bool isSaved = player.transaction([&] {
    isSound = player.restoreBackup(backup, bought);
    if (!isSound) return false;
    if (whose.id < 2) whose.id = player.getSetting("id");  // the server sent no id: keeps the present one
    // Forgets a pending request for premium time, because its answer is about the former player.
    if (!isBackedUp && !isSamePlayer && !player.setSetting("premium_asked", 0)) return false;
    return connection.credentialStore.storeForLater(connection.access.server, whose) &&
           player.setSetting("id", whose.id) &&
           player.setSetting("last_save_date", dayNumber(connection.today()));
  });
  if (!isSound) return connection.logFailure("loadGame", "the backup is damaged, or of another edition");
  if (!isSaved) return connection.logFailure("loadGame", "it can't be stored");
  connection.credentialStore.keep(connection.access.server, whose);
  if (!isSamePlayer)  // forgets answers about the former player
    gateway.invalidate<api::GetMyRating, api::GetMyQuests, api::GetTournamentInfo, api::GetCurrentWarInfo,
                       api::GetClanRatings, api::GetClanPrizes, api::GetClansListRoyal>();
  return Outcome::value;
}

}
