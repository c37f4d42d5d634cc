#include <nlohmann/json.hpp>

#include "api/battles.h"
#include "api/clans.h"
#include "api/goods.h"
#include "api/tournaments.h"
#include "core/store_keys.h"
#include "net/client.h"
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

// Those that the account knows of. Their premium time is with it already.
json knownPurchases(const api::LoadGame::Answer& account) {
  json bought = json::array();
  for (const auto& [receipt, key, goods] : account.purchases)
    bought.push_back({{"receipt", receipt}, {"key", key}, {"goods", goods}, {"has_time", true}});
  return bought;
}

// Those of the game that is here. What the server still owes of premium time is that of the last ones, and comes
// without them.
json ownPurchases(const player::Player& player, bool isHis) {
  json bought = player::receipts::creditedIn(player.makeBackup());
  std::int64_t owed = player.getSetting("premium_owed");
  for (auto purchase = bought.rbegin(); purchase != bought.rend(); ++purchase) {
    const int days = purchase->is_object() ? premiumDaysOf(*purchase) : 0;
    if (!purchase->is_object() || (!isHis && (days == 0 || days > owed))) continue;
    (*purchase)["has_time"] = true;
    owed -= days;
  }
  return bought;
}
}

std::string Client::gameData() const {
  json backup = player.makeBackup();
  for (json& row : backup["settings"])
    if (row.at("var").get_ref<const std::string&>() == "last_search_data") row["text"] = json::array();
  return backup.dump(-1, ' ', false, json::error_handler_t::replace);
}

// The day counts as saved only when the server has said so: without an answer the next refresh tries again. Who needs
// a new copy sets the date to 0. He may do so while one is on its way: until its answer, the date is its number.
void Client::saveGameBackup(Done done) {
  if (player.getSetting("is_password_set") != 1) {
    if (done) after(0, [done = std::move(done)] { done(Outcome::refused); });
    return;
  }
  const std::int64_t day = dayNumber(today());
  const std::string backup = gameData();
  app().log("A backup of " + std::to_string(backup.size()) + " bytes goes to the server");
  isSaving = true;
  const std::int64_t number = -++copies;
  player.setSetting("last_save_date", number);
  ask(*this, api::SaveGame{backup},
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

void Client::doAutosave(bool isForced) {
  const bool isDue = player.getSetting("last_save_date") != dayNumber(today()) && !isSaving;
  if (isForced || isDue) saveGameBackup();
}

// What was bought or given since the last copy would be lost for good with this game: it is saved before.
void Client::loadGameBackup(std::string login, std::string password, Done done) {
  const bool isWhole = player.getSetting("last_save_date") > 0;
  if (isWhole || player.getSetting("is_password_set") != 1)
    return fetchGameBackup(std::move(login), std::move(password), isWhole, std::move(done));
  saveGameBackup([this, login, password, done = std::move(done)](Outcome outcome) mutable {
    if (outcome == Outcome::failed) return done(outcome);
    fetchGameBackup(std::move(login), std::move(password), outcome == Outcome::value, std::move(done));
  });
}

void Client::fetchGameBackup(std::string login, std::string password, bool isWhole, Done done) {
  const api::LoadGame wish{login, password};
  ask(*this, wish,
      [this, login = std::move(login), password = std::move(password), isWhole,
       done = std::move(done)](const api::Result<api::LoadGame>& answer) {
        otherEdition = answer ? answer->edition : 0;
        if (!answer) return done(answer.outcome());
        // Meanwhile the store has told of a purchase.
        if (isWhole && player.getSetting("last_save_date") <= 0) return loadGameBackup(login, password, done);
        const auto backup = parseJson(answer->saveData, api::LoadGame::OPTIONS.longest);
        if (answer->result != 1 || !backup) return done(Outcome::refused);
        const bool isHis = answer->id > 0 && answer->id == player.getSetting("id");
        const auto goOn = [=, this](Outcome premium) {
          premium == Outcome::failed ? done(premium) : loadGameBackup(login, password, done);
        };
        if (isWhole && !isHis && fetchOwedPremium(goOn)) return;
        done(restore(*answer, *backup, isWhole, isHis));
      });
}

// Premium time that he is still owed is his: the next player would get it. The server may have given it already.
bool Client::fetchOwedPremium(Done done) {
  const std::int64_t asked = player.getSetting("premium_asked");  // -1: it was refused
  const std::int64_t days = asked ? asked : player.getSetting("premium_owed");
  if (days <= 0 || !player.setSetting("premium_asked", days)) return false;
  ask(*this, api::GetPremium{days}, [=, this](const api::Result<api::GetPremium>& given) {
    // Refused without a reason: the shop has heard it first, and may ask for as many days once more.
    if ((given || !given.why().empty()) && player.getSetting("premium_asked") == days) {
      if (given) player.addSettingValue("premium_owed", -days);
      player.setSetting("premium_asked", given ? 0 : -1);
    }
    after(0, [=, this] {  // that is stored
      done(player.getSetting("premium_asked") > 0 ? Outcome::failed : Outcome::value);
    });
  });
  return true;
}

Outcome Client::restore(const api::LoadGame::Answer& account, const json& backup, bool isWhole, bool isHis) {
  json bought = knownPurchases(account);
  // The game that ends here may be the only one with its purchases: nobody has saved it, or the server was put back to
  // an earlier day.
  if (!isWhole || isHis) {
    const json own = ownPurchases(player, isHis);
    bought.insert(bought.end(), own.begin(), own.end());
  }
  Credentials whose{account.id, account.secret};
  bool isSound = false;
  const bool isSaved = player.transaction([&] {
    isSound = player.restoreBackup(backup, bought);
    if (!isSound) return false;
    if (whose.id < 2) whose.id = player.getSetting("id");  // a server that knows no secrets
    // An answer that is still on its way is about another player.
    if (!isWhole && !isHis && !player.setSetting("premium_asked", 0)) return false;
    return credentialStore.await(access.server, whose) && player.setSetting("id", whose.id) &&
           player.setSetting("last_save_date", dayNumber(today()));
  });
  if (!isSound) return wrong("loadGame", "the backup is damaged, or of another edition");
  if (!isSaved) return wrong("loadGame", "it can't be stored");
  credentialStore.keep(access.server, whose);
  if (!isHis)  // that was told to the player before him
    forget<api::GetMyRating, api::GetMyQuests, api::GetTournamentInfo, api::GetCurrentWarInfo,
           api::GetClanRatings, api::GetClanPrizes, api::GetClansListRoyal>();
  return Outcome::value;
}

}
