/*
 * Players translate the game's phrases into other languages and vote on each other's translations.
 * addPhrases fills the table of phrases, without which the requests have nothing to offer or
 * accept. The requests then meet in the tables: stored translations, votes and hidden phrases
 * decide what a player is offered next. translationsInto adds up the votes and picks one
 * translation for each key.
 */
#include "server/translations.h"

#include <algorithm>

#include "api/translations.h"
#include "server/actions.h"

namespace server {

// The INSERT OR IGNORE statements below rely on the unique keys. IF NOT EXISTS leaves an existing
// table as it is, so a column added here doesn't reach a database that already has that table.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS phrases (id INTEGER PRIMARY KEY AUTOINCREMENT, key TEXT UNIQUE, text TEXT);
  CREATE TABLE IF NOT EXISTS translations (
    id INTEGER PRIMARY KEY AUTOINCREMENT, phrase INT, lang TEXT, player INT, text TEXT, UNIQUE (phrase, lang, player));
  CREATE INDEX IF NOT EXISTS translations_of ON translations (lang, phrase);
  CREATE TABLE IF NOT EXISTS votes (translation INT, player INT, vote INT, PRIMARY KEY (translation, player)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS hidden (phrase INT, player INT, PRIMARY KEY (phrase, player)) WITHOUT ROWID;
)";

void addPhrases(ServerDatabase& db, std::string_view texts) {
  const auto all = net::parseJson(texts, 4 << 20);
  if (!all || !all->is_object()) return;
  // A known key gets the new text but keeps its id, so its translations and votes still belong to
  // it. Keys that are missing from `texts` stay in the table.
  for (const auto& [key, text] : all->items())
    if (text.is_string() && !text.get_ref<const std::string&>().empty())
      db.run("INSERT INTO phrases (key, text) VALUES (?, ?) ON CONFLICT DO UPDATE SET text = excluded.text",
             key, text.get<std::string>());
}

namespace {

constexpr int ENOUGH_TRANSLATIONS = 3;  // of a phrase into one language

// Accepts "de" and "fil", but neither "DE" nor "pt-br".
bool isLanguage(std::string_view text) {
  return text.size() >= 2 && text.size() <= 3 &&
         std::ranges::all_of(text, [](char c) { return c >= 'a' && c <= 'z'; });
}

api::Result<api::GetPhrase> getPhrase(ServerDatabase& db, std::int64_t player,
                                      const api::GetPhrase& request) {
  api::GetPhrase::Answer answer{{1}};
  if (!isLanguage(request.lang)) return answer;
  // The search begins at a phrase that depends on the player and the time. Otherwise all players would get the
  // first phrase.
  const std::int64_t most = std::max<std::int64_t>(db.number("SELECT max(id) FROM phrases"), 1);
  // With player 5, time 1000 and 300 as the highest id, (39595 + 1000) % 300 is 95, so the search
  // begins at id 96. As `most` is at least 1, an empty table causes no division by zero.
  const std::int64_t from = (player * 7919 + db.now()) % most;
  // The second pass starts from the lowest id, in case nothing after `from` was suitable.
  for (const std::int64_t start : {from, std::int64_t(0)}) {
    db.each(
        R"(SELECT id, text FROM phrases p WHERE id > ?
             AND NOT EXISTS (SELECT 1 FROM hidden WHERE phrase = p.id AND player = ?)
             AND NOT EXISTS (SELECT 1 FROM translations WHERE phrase = p.id AND lang = ? AND player = ?)
             AND (SELECT count(*) FROM translations WHERE phrase = p.id AND lang = ?) < ? ORDER BY id
             LIMIT 1)",
        [&](const store::Statement& row) { answer.id = row.integer(0), answer.text = row.text(1); }, start,
        player, request.lang, player, request.lang, ENOUGH_TRANSLATIONS);
    if (answer.id) break;
  }
  return answer;
}

// A translation by another player, which this player hasn't judged yet.
api::Result<api::GetAnswer> getAnswer(ServerDatabase& db, std::int64_t player,
                                      const api::GetAnswer& request) {
  api::GetAnswer::Answer answer;
  db.each(
      R"(SELECT p.id, t.id, p.text, t.text FROM translations t JOIN phrases p ON p.id = t.phrase
           WHERE t.lang = ? AND t.player <> ?
           AND NOT EXISTS (SELECT 1 FROM votes WHERE translation = t.id AND player = ?)
           AND NOT EXISTS (SELECT 1 FROM hidden WHERE phrase = p.id AND player = ?) LIMIT 1)",
      [&](const store::Statement& row) {
        answer = {row.integer(0), row.integer(1), std::string(row.text(2)), std::string(row.text(3))};
      },
      request.lang, player, player, player);
  return answer;
}

api::Result<api::SendAnswer> translate(ServerDatabase& db, std::int64_t player,
                                       const api::SendAnswer& request) {
  constexpr int MOST_PER_DAY = 500;
  // The limiter comes last, so it isn't asked about requests that are refused anyway.
  if (!isLanguage(request.lang) || request.answer.empty() ||
      !db.number("SELECT 1 FROM phrases WHERE id = ?", request.phrase) ||
      !db.rateLimiter.allows("translations of " + std::to_string(player), MOST_PER_DAY, DAY, db.now()))
    return api::Refused{"no translation"};
  // A second translation of the same phrase into the same language is dropped without an error;
  // the player's first one stays.
  db.run("INSERT OR IGNORE INTO translations (phrase, lang, player, text) VALUES (?, ?, ?, ?)",
         request.phrase, request.lang, player, request.answer);
  return api::Nothing{};
}

api::Result<api::VoteAnswer> vote(ServerDatabase& db, std::int64_t player, const api::VoteAnswer& request) {
  if (!db.number("SELECT 1 FROM translations WHERE id = ? AND player <> ?", request.answer, player))
    return api::Refused{"no translation of another player"};
  // The first vote counts. A later one by the same player changes nothing, but isn't refused.
  db.run("INSERT OR IGNORE INTO votes (translation, player, vote) VALUES (?, ?, ?)", request.answer, player,
         int(request.vote));
  return api::Nothing{};
}

api::Result<api::HidePhrase> hide(ServerDatabase& db, std::int64_t player, const api::HidePhrase& request) {
  // Selecting from phrases means that an unknown id adds no row. The entry has no language, so
  // getPhrase and getAnswer skip the phrase for this player in every language.
  db.run("INSERT OR IGNORE INTO hidden (phrase, player) SELECT id, ? FROM phrases WHERE id = ?", player,
         request.phrase);
  return api::Nothing{};
}

}

std::string translationsInto(ServerDatabase& db, std::string_view language) {
  json texts = json::object();  // the best translation comes last and replaces the others
  // Without votes the sum is NULL, which coalesce turns into 0, so such translations are kept.
  // DESC applies only to the id: of two translations with the sum 2 and the ids 4 and 9, id 4
  // comes last and wins.
  db.each(
      R"(SELECT p.key, t.text, (SELECT sum(CASE vote WHEN 1 THEN 1 ELSE -1 END) FROM votes
           WHERE translation = t.id) good FROM translations t JOIN phrases p ON p.id = t.phrase
           WHERE t.lang = ? AND coalesce(good, 0) >= 0 ORDER BY coalesce(good, 0), t.id DESC)",
      [&](const store::Statement& row) { texts[std::string(row.text(0))] = row.text(1); }, language);
  // Invalid UTF-8 in a player's text becomes a replacement character; by default, dump would throw
  // an exception.
  return texts.dump(2, ' ', false, json::error_handler_t::replace) + '\n';
}

static void addActions(Actions& actions) {
  actions.add<api::GetPhrase>(getPhrase);
  actions.add<api::GetAnswer>(getAnswer);
  actions.add<api::SendAnswer>(translate);
  actions.add<api::VoteAnswer>(vote);
  actions.add<api::HidePhrase>(hide);
}
const Feature TRANSLATIONS{SCHEMA, addActions};

}
