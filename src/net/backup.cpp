#include "net/client.h"
#include "net/reader.h"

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

std::string Client::gameData() const {
  json backup = player.makeBackup();
  for (json& row : backup["settings"])
    if (row.at("var").get_ref<const std::string&>() == "last_search_data") row["text"] = json::array();
  return backup.dump(-1, ' ', false, json::error_handler_t::replace);
}

// The day counts as saved only when the server has said so: without an answer the next refresh tries again.
void Client::saveGameBackup(Done done) {
  if (player.getSetting("is_password_set") != 1) {
    if (done) after(0, [done = std::move(done)] { done(Outcome::refused); });
    return;
  }
  const std::int64_t day = dayNumber(today());
  const std::string backup = gameData();
  app().log("A backup of " + std::to_string(backup.size()) + " bytes goes to the server");
  isSaving = true;
  sendServerRequest(*this, "saveGame", Form().add("gamedata", backup),
                    [this, day, done = std::move(done)](const Answer& answer) {
                      isSaving = false;
                      if (answer) {
                        player.setSetting("last_save_date", day);
                        if (!player.getSetting("saved_early") && player.setSetting("saved_early", 1))
                          app().bus.send(FirstBackup{});
                      }
                      if (done) done(answer.outcome);
                    });
}

void Client::doAutosave(bool isForced) {
  const bool isDue = player.getSetting("last_save_date") != dayNumber(today()) && !isSaving;
  if (isForced || isDue) saveGameBackup();
}

void Client::loadGameBackup(std::string_view login, std::string_view password, Done done) {
  sendServerRequest(*this, "loadGame", Form().add("login", login).add("password", password),
                    [done = std::move(done)](const Answer& answer) { done(answer.outcome); });
}

Outcome Client::takeBackup(const json& answer) {
  std::int64_t result = 0;
  if (answer.is_null() || !Reader(answer).number("result", result))
    return wrong("loadGame", "lacks its result");
  const auto backup = answer.find("save_data");
  if (result != 1 || backup == answer.end()) return Outcome::refused;
  Identity owner;
  Reader reader(answer);
  if (!reader.number("id", owner.id, 2).text("secret", owner.secret))
    return wrong("loadGame", reader.problem());
  if (!player.restoreBackup(*backup)) return wrong("loadGame", "the backup is damaged");
  become(owner);
  player.setSetting("last_save_date", dayNumber(today()));
  return Outcome::value;
}

}
