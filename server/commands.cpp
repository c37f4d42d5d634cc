#include "server/commands.h"

#include <algorithm>
#include <charconv>
#include <iostream>

#include "engine/files.h"
#include "server/accounts.h"
#include "server/backups.h"
#include "server/banners.h"
#include "server/goods.h"
#include "server/polls.h"
#include "server/promo_codes.h"
#include "server/text_filter.h"
#include "server/translations.h"

namespace server {

const char COMMANDS_HELP[] =
    R"(Commands. PLAYER is a name or a number; the game shows the player's number in the window "Save the game".
  --gift PLAYER BUILDING PARTS TEXT    gives a player parts of a building, with a message. The player gets them at
                                       the next start of the game. BUILDING is an id of
                                       content/dictionary/buildings.tsv; six parts make a whole building
  --deliver PLAYER FILE                gives a player the goods of a JSON file, without a message:
                                       {"badges": 5, "units": [12, 40], "units_multiplier": 3}. Badges are medals.
                                       Other goods: balance (coins), steel, soldiers, horns, "gadgets": [7].
                                       A negative amount is taken away
  --ban PLAYER                         refuses everything that this player's game asks for, and the password. The
                                       leaderboards leave the player out, and the chats what the player has written
  --unban PLAYER                       lets the player in again, with the same account and password
  --new-password PLAYER                replaces a forgotten password and prints the new one. The player can load
                                       the saved game with it
  --poll FILE                          asks all players: {"question": "...", "answers": ["...", "..."],
                                       "selectable": 1, "days": 14}. With "days": 0, it ends the running poll with
                                       this question
  --poll-results                       prints the answers
  --translations LANG                  prints the players' best translations into a language: "fi", "sv" ...
  --banner FILE                        shows players an advert for another game: {"app": "its name", "title": "...",
                                       "text": "...", "link": "https://...", "bonus": 50, "icon": "a.png",
                                       "picture": "b.png", "active": 1}. With "active": 0, players don't see it any
                                       more. The pictures lie beside the file. A tap on the upper right corner of
                                       "picture" closes it, so draw a cross there
  --banner-results                     prints how often players saw the adverts and followed them
  --code PRIZE NUMBER DAYS             prints a new promo code for one player. Prizes: 1 premium days, 2 coins,
                                       3 medals, 4 steel, 5 soldiers, 8 horns
)";

std::int64_t numberOf(const std::string& word) {
  std::int64_t number = 0;
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
  if (error != std::errc() || end != word.data() + word.size()) throw UsageError(word + " is no number");
  return number;
}

namespace {

// Says who the player is, because players can share a name. A number always means its owner, even if it is also
// another player's name.
std::int64_t playerOf(ServerDatabase& db, const std::string& word) {
  std::vector<std::int64_t> found;
  std::string who, list;  // the list has last messages, too, to tell namesakes apart
  db.each(
      R"(SELECT id, name, (SELECT text FROM messages WHERE player = p.id ORDER BY id DESC LIMIT 1) FROM players p
           WHERE id = ?1 OR (folded = ?2 AND NOT EXISTS (SELECT 1 FROM players WHERE id = ?1))
           ORDER BY seen DESC LIMIT 20)",
      [&](const store::Statement& row) {
        found.push_back(row.integer(0));
        who.assign(row.text(0)).append(" ").append(row.text(1));
        list.append("\n").append(who);
        if (!row.text(2).empty()) list.append(", last message: ").append(row.text(2));
      },
      api::wholeNumber(word).value_or(0), foldCase(word));
  // An empty word comes from a script's empty variable. It mustn't mean a player without a name.
  if (found.empty() || word.empty()) throw UsageError("There is no player \"" + word + '"');
  if (found.size() > 1)
    throw UsageError("Several players are called " + word + ". Use a number instead of the name:" + list);
  std::cerr << "Player " << who << "\n";
  return found[0];
}

void check(const std::string& problem) {
  if (!problem.empty()) throw UsageError(problem);
}
std::string textIn(const std::string& file) {
  auto text = engine::readFile(file);
  if (!text) throw UsageError("Can't read " + file);
  return std::move(*text);
}

constexpr Command COMMANDS[] = {
    {"--gift", 4,
     [](ServerDatabase& db, const Words& words, const auto&) {
       check(addGift(db, playerOf(db, words[0]), numberOf(words[1]), numberOf(words[2]), words[3]));
     }},
    {"--deliver", 2,
     [](ServerDatabase& db, const Words& words, const auto&) {
       const auto parcel = net::parseJson(textIn(words[1]));
       if (!parcel) throw UsageError(words[1] + " holds no delivery");
       check(addDelivery(db, playerOf(db, words[0]), *parcel));
     }},
    {"--poll", 1,
     [](ServerDatabase& db, const Words& words, const auto&) { check(addPoll(db, textIn(words[0]))); }},
    {"--poll-results", 0,
     [](ServerDatabase& db, const Words&, const auto&) { std::cout << pollResults(db); }},
    {"--translations", 1,
     [](ServerDatabase& db, const Words& words, const auto&) {
       std::cout << translationsInto(db, words[0]);
     }},
    {"--banner", 1,
     [](ServerDatabase& db, const Words& words, const auto& data) { check(addBanner(db, words[0], data)); }},
    {"--banner-results", 0,
     [](ServerDatabase& db, const Words&, const auto&) { std::cout << bannerResults(db); }},
    {"--code", 3,
     [](ServerDatabase& db, const Words& words, const auto&) {
       const auto made = addPromo(db, numberOf(words[0]), numberOf(words[1]), numberOf(words[2]));
       check(made.why());
       std::cout << made->code << "\n";
     }},
    {"--ban", 1,
     [](ServerDatabase& db, const Words& words, const auto&) {
       setBanned(db, playerOf(db, words[0]), true);
     }},
    {"--unban", 1,
     [](ServerDatabase& db, const Words& words, const auto&) {
       const std::int64_t player = playerOf(db, words[0]);
       if (!isBanned(db, player))
         throw UsageError(words[0] + " isn't banned. A player who can't log in needs a --new-password");
       setBanned(db, player, false);
     }},
    {"--new-password", 1,
     [](ServerDatabase& db, const Words& words, const auto&) {
       const std::string password = resetPassword(db, playerOf(db, words[0]));
       if (password.empty())
         throw UsageError("The server has no saved game of " + words[0] + " to log in to");
       std::cout << password << "\n";
     }},
};

}

const Command* findCommand(std::string_view name) {
  const auto found = std::ranges::find(COMMANDS, name, &Command::name);
  return found == std::end(COMMANDS) ? nullptr : found;
}

}
