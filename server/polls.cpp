#include "server/polls.h"

#include <algorithm>

#include "api/polls.h"
#include "server/actions.h"
#include "server/parcels.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS polls (id INTEGER PRIMARY KEY AUTOINCREMENT, question TEXT, answers TEXT, selectable INT, end INT);
  CREATE TABLE IF NOT EXISTS poll_answers (poll INT, player INT, answer TEXT, PRIMARY KEY (poll, player)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS poll_offers (player INTEGER PRIMARY KEY, made INT);
  CREATE TABLE IF NOT EXISTS phrases (id INTEGER PRIMARY KEY AUTOINCREMENT, key TEXT UNIQUE, text TEXT);
  CREATE TABLE IF NOT EXISTS translations (
    id INTEGER PRIMARY KEY AUTOINCREMENT, phrase INT, lang TEXT, player INT, text TEXT, UNIQUE (phrase, lang, player));
  CREATE INDEX IF NOT EXISTS translations_of ON translations (lang, phrase);
  CREATE TABLE IF NOT EXISTS votes (translation INT, player INT, vote INT, PRIMARY KEY (translation, player)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS hidden (phrase INT, player INT, PRIMARY KEY (phrase, player)) WITHOUT ROWID;
)";

// --- polls

std::string addPoll(ServerDatabase& db, std::string_view text) {
  constexpr const char* FORM =
      R"(A poll is written as {"question": "...", "answers": ["...", "..."]}, with 2 to 20 answers)";
  constexpr std::size_t FEWEST_ANSWERS = 2, MOST_ANSWERS = 20;
  const auto poll = net::parseJson(text);
  if (!poll || !poll->is_object()) return FORM;
  const json answers = poll->value("answers", json::array());
  if (!poll->value("question", json()).is_string() || !answers.is_array() ||
      answers.size() < FEWEST_ANSWERS || answers.size() > MOST_ANSWERS ||
      !std::ranges::all_of(answers, [](const json& one) { return one.is_string(); }))
    return FORM;
  api::CheckPoll::Poll shown{.id = 1, .question = (*poll)["question"]};
  for (const json& answer : answers) shown.answers.push_back({answer});
  if (const std::string problem = api::problemIn(shown); !problem.empty()) return "The poll's " + problem;
  const auto days = api::wholeNumber(poll->value("days", json(14))),
             selectable = api::wholeNumber(poll->value("selectable", json(1)));
  if (!days || *days < 0 || *days > 365) return "\"days\" is a number from 0 to 365";
  if (!selectable || *selectable < 1 || *selectable > std::int64_t(answers.size()))
    return "\"selectable\" is a number from 1 to " + std::to_string(answers.size());
  if (*days == 0) {
    db.run("UPDATE polls SET end = ?1 WHERE question = ?2 AND end > ?1", db.now(), shown.question);
    return db.number("SELECT changes()") ? "" : "No running poll asks this question";
  }
  db.run("INSERT INTO polls (question, answers, selectable, end) VALUES (?, ?, ?, ?)", shown.question,
         answers.dump(), *selectable, db.now() + *days * DAY);
  return "";
}

std::string pollResults(ServerDatabase& db) {
  std::string results;
  std::vector<std::pair<std::int64_t, json>> polls;
  db.each("SELECT id, answers, question FROM polls ORDER BY id", [&](const store::Statement& row) {
    polls.emplace_back(row.integer(0),
                       json{{"question", row.text(2)}, {"answers", json::parse(row.text(1))}});
  });
  for (const auto& [id, poll] : polls) {
    std::vector<int> counts(poll["answers"].size());
    int voters = 0;
    db.each(
        "SELECT answer FROM poll_answers WHERE poll = ?",
        [&](const store::Statement& row) {
          ++voters;
          for (const json& choice : json::parse(row.text(0))) ++counts[choice.get<std::size_t>() - 1];
        },
        id);
    results += poll["question"].get<std::string>() + " (" + std::to_string(voters) + ")\n";
    for (std::size_t i = 0; i < counts.size(); ++i)
      results += "  " + std::to_string(counts[i]) + "  " + poll["answers"][i].get<std::string>() + '\n';
  }
  return results;
}

// Returns the oldest poll that the client should show: an open one that the player hasn't answered, or an
// answered one whose medal the client hasn't confirmed. The client asks at each visit to the base, so who closes a
// poll without an answer is left alone for a day.
std::int64_t pollFor(ServerDatabase& db, std::int64_t player) {
  return db.number(
      R"(SELECT id FROM polls WHERE
             (end > ?1 AND NOT EXISTS (SELECT 1 FROM poll_answers WHERE poll = polls.id AND player = ?2)
               AND NOT EXISTS (SELECT 1 FROM poll_offers WHERE player = ?2 AND made BETWEEN ?1 - ?3 AND ?1))
             OR EXISTS (SELECT 1 FROM parcels WHERE player = ?2 AND kind = ?4 AND about = polls.id)
           ORDER BY id LIMIT 1)",
      db.now(), player, DAY, POLL);
}

namespace {

api::Result<api::CheckPoll> checkPoll(ServerDatabase& db, std::int64_t player, const api::CheckPoll&) {
  api::CheckPoll::Answer answer;
  db.each(
      "SELECT id, question, answers, selectable FROM polls WHERE id = ?",
      [&](const store::Statement& row) {
        answer.result = 1;
        answer.poll = api::CheckPoll::Poll{
            .id = row.integer(0), .question = std::string(row.text(1)), .selectable = int(row.integer(3))};
        for (const json& choice : json::parse(row.text(2)))
          answer.poll->answers.push_back({choice.get<std::string>()});
      },
      pollFor(db, player));
  if (answer.poll) db.run("INSERT OR REPLACE INTO poll_offers VALUES (?, ?)", player, db.now());
  return answer;
}

// Accepts an answer also after the poll's end, because the player's window still promises a medal for it.
api::Result<api::PollSendAnswer> answerPoll(ServerDatabase& db, std::int64_t player,
                                            const api::PollSendAnswer& request) {
  std::size_t choices = 0, selectable = 0;
  db.each(
      "SELECT answers, selectable FROM polls WHERE id = ?",
      [&](const store::Statement& row) {
        choices = json::parse(row.text(0)).size();
        selectable = std::size_t(row.integer(1));
      },
      request.poll);
  std::vector<int> chosen = request.answer;
  std::ranges::sort(chosen);
  const bool isSound = !chosen.empty() && chosen.size() <= selectable &&
                       std::size_t(chosen.back()) <= choices &&
                       std::ranges::adjacent_find(chosen) == chosen.end();
  if (!isSound || db.number("SELECT 1 FROM poll_answers WHERE poll = ? AND player = ?", request.poll, player))
    return api::YesNo{0};
  db.run("INSERT INTO poll_answers (poll, player, answer) VALUES (?, ?, ?)", request.poll, player,
         json(request.answer).dump());
  return api::YesNo{1};
}

}

// --- translations by players

void addPhrases(ServerDatabase& db, std::string_view texts) {
  const auto all = net::parseJson(texts, 4 << 20);
  if (!all || !all->is_object()) return;
  for (const auto& [key, text] : all->items())
    if (text.is_string() && !text.get_ref<const std::string&>().empty())
      db.run("INSERT INTO phrases (key, text) VALUES (?, ?) ON CONFLICT DO UPDATE SET text = excluded.text",
             key, text.get<std::string>());
}

namespace {

constexpr int ENOUGH_TRANSLATIONS = 3;  // of a phrase into one language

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
  const std::int64_t from = (player * 7919 + db.now()) % most;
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
  if (!isLanguage(request.lang) || request.answer.empty() ||
      !db.number("SELECT 1 FROM phrases WHERE id = ?", request.phrase) ||
      !db.rateLimiter.allows("translations of " + std::to_string(player), MOST_PER_DAY, DAY, db.now()))
    return api::Refused{"no translation"};
  db.run("INSERT OR IGNORE INTO translations (phrase, lang, player, text) VALUES (?, ?, ?, ?)",
         request.phrase, request.lang, player, request.answer);
  return api::Nothing{};
}

api::Result<api::VoteAnswer> vote(ServerDatabase& db, std::int64_t player, const api::VoteAnswer& request) {
  if (!db.number("SELECT 1 FROM translations WHERE id = ? AND player <> ?", request.answer, player))
    return api::Refused{"no translation of another player"};
  db.run("INSERT OR IGNORE INTO votes (translation, player, vote) VALUES (?, ?, ?)", request.answer, player,
         int(request.vote));
  return api::Nothing{};
}

api::Result<api::HidePhrase> hide(ServerDatabase& db, std::int64_t player, const api::HidePhrase& request) {
  db.run("INSERT OR IGNORE INTO hidden (phrase, player) SELECT id, ? FROM phrases WHERE id = ?", player,
         request.phrase);
  return api::Nothing{};
}

}

std::string translationsInto(ServerDatabase& db, std::string_view language) {
  json texts = json::object();  // the best translation comes last and replaces the others
  db.each(
      R"(SELECT p.key, t.text, (SELECT sum(CASE vote WHEN 1 THEN 1 ELSE -1 END) FROM votes
           WHERE translation = t.id) good FROM translations t JOIN phrases p ON p.id = t.phrase
           WHERE t.lang = ? AND coalesce(good, 0) >= 0 ORDER BY coalesce(good, 0), t.id DESC)",
      [&](const store::Statement& row) { texts[std::string(row.text(0))] = row.text(1); }, language);
  return texts.dump(2, ' ', false, json::error_handler_t::replace) + '\n';
}

static void addActions(Actions& actions) {
  actions.add<api::CheckPoll>(checkPoll);
  actions.addWithGoods<api::PollSendAnswer>(POLL, &api::PollSendAnswer::poll, answerPoll);
  actions.add<api::GetPhrase>(getPhrase);
  actions.add<api::GetAnswer>(getAnswer);
  actions.add<api::SendAnswer>(translate);
  actions.add<api::VoteAnswer>(vote);
  actions.add<api::HidePhrase>(hide);
}
const Feature POLLS{SCHEMA, addActions};

}
