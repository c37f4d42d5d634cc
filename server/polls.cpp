/*
 * Runs polls from their creation to the count of the votes. addPoll checks and stores a poll,
 * checkPoll sends the client the one that pollFor picks, and answerPoll records the player's
 * choices for pollResults. The steps are tied together by the tables: an answer or a recent offer
 * keeps pollFor from picking an open poll, while an unacknowledged parcel makes it eligible again.
 */
#include "server/polls.h"

#include <algorithm>

#include "api/polls.h"
#include "server/actions.h"
#include "server/parcels.h"

namespace server {

// `answers` is a JSON array of texts, `answer` one of choice numbers, which count from 1.
// poll_answers takes one row per player and poll. poll_offers holds only the time of the last
// offer to a player, whichever poll it was.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS polls (id INTEGER PRIMARY KEY AUTOINCREMENT, question TEXT, answers TEXT, selectable INT, end INT);
  CREATE TABLE IF NOT EXISTS poll_answers (poll INT, player INT, answer TEXT, PRIMARY KEY (poll, player)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS poll_offers (player INTEGER PRIMARY KEY, made INT);
)";

std::string addPoll(ServerDatabase& db, std::string_view text) {
  constexpr const char* FORM =
      R"(A poll is written as {"question": "...", "answers": ["...", "..."]}, with 2 to 8 answers)";
  constexpr std::size_t FEWEST_ANSWERS = 2, MOST_ANSWERS = 8;  // the window has no room for more
  const auto poll = net::parseJson(text);
  // A missing question is read as null, which isn't a string, so it is refused before the
  // conversion below.
  if (!poll || !poll->is_object() || !poll->value("question", json()).is_string()) return FORM;
  const std::string question = (*poll)["question"];
  const auto days = api::wholeNumber(poll->value("days", json(14)));
  if (!days || *days < 0 || *days > 365) return "\"days\" is a number from 0 to 365";
  // A poll ends by moving its end to now, because pollFor wants a later one. Polls that are
  // already over don't match, so changes() gives 0 for them. It counts the rows of the latest
  // change and must directly follow the UPDATE.
  if (*days == 0) {
    db.run("UPDATE polls SET end = ?1 WHERE question = ?2 AND end > ?1", db.now(), question);
    return db.number("SELECT changes()") ? "" : "No running poll asks this question";
  }
  const json answers = poll->value("answers", json::array());
  if (question.empty() || !answers.is_array() || answers.size() < FEWEST_ANSWERS ||
      answers.size() > MOST_ANSWERS ||
      !std::ranges::all_of(answers, [](const json& one) { return one.is_string() && one != ""; }))
    return FORM;
  // The poll takes the form in which checkPoll sends it, so that api::problemIn can judge it
  // before it is stored. The id 1 is only for this check; the database assigns the real one.
  api::CheckPoll::Poll shown{.id = 1, .question = question};
  for (const json& answer : answers) shown.answers.push_back({answer});
  if (const std::string problem = api::problemIn(shown); !problem.empty()) return "The poll's " + problem;
  const auto selectable = api::wholeNumber(poll->value("selectable", json(1)));
  if (!selectable || *selectable < 1 || *selectable > std::int64_t(answers.size()))
    return "\"selectable\" is a number from 1 to " + std::to_string(answers.size());
  db.run("INSERT INTO polls (question, answers, selectable, end) VALUES (?, ?, ?, ?)", question,
         answers.dump(), *selectable, db.now() + *days * DAY);
  return "";
}

std::string pollResults(ServerDatabase& db) {
  std::string results;
  db.each("SELECT id, question, answers FROM polls ORDER BY id", [&](const store::Statement& poll) {
    const json answers = json::parse(poll.text(2));
    std::vector<int> counts(answers.size());
    // Voters are counted apart from choices, because one voter can add to several counts. If two
    // players chose [1, 2] and [2], the heading shows 2 and the answers get 1 and 2.
    int voters = 0;
    db.each(
        "SELECT answer FROM poll_answers WHERE poll = ?",
        [&](const store::Statement& row) {
          ++voters;
          for (const json& choice : json::parse(row.text(0))) ++counts[choice.get<std::size_t>() - 1];
        },
        poll.integer(0));
    results += std::string(poll.text(1)) + " (" + std::to_string(voters) + ")\n";
    for (std::size_t i = 0; i < counts.size(); ++i)
      results += "  " + std::to_string(counts[i]) + "  " + answers[i].get<std::string>() + '\n';
  });
  return results;
}

// Returns the oldest poll that the client should show: an open one that the player hasn't answered, or an
// answered one whose medal the client hasn't confirmed. The client asks at each visit to the base, so who closes a
// poll without an answer is left alone for a day.
std::int64_t pollFor(ServerDatabase& db, std::int64_t player) {
  // The day's pause applies only to unanswered polls: one with a pending parcel can come back at
  // once, even after its end. Offers later than now are ignored, so they can't stretch the pause
  // if the clock was set back.
  return db.number(
      R"(SELECT id FROM polls WHERE
             (end > ?1 AND NOT EXISTS (SELECT 1 FROM poll_answers WHERE poll = polls.id AND player = ?2)
               AND NOT EXISTS (SELECT 1 FROM poll_offers WHERE player = ?2 AND made BETWEEN ?1 - ?3 AND ?1))
             OR EXISTS (SELECT 1 FROM parcels WHERE player = ?2 AND kind = ?4 AND about = polls.id)
           ORDER BY id LIMIT 1)",
      db.now(), player, DAY, POLL);
}

namespace {

// pollFor returns 0 if there is nothing to show. No poll has this id, so `poll` stays empty and no
// offer is recorded.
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
  // Must come after pollFor, which would otherwise see this offer and pass over the open poll. As
  // a player has one row, the offer of one poll also delays other open ones by a day.
  if (answer.poll) db.run("INSERT OR REPLACE INTO poll_offers VALUES (?, ?)", player, db.now());
  return answer;
}

// Accepts an answer also after the poll's end, because the player's window still promises a medal for it.
api::Result<api::PollSendAnswer> answerPoll(ServerDatabase& db, std::int64_t player,
                                            const api::PollSendAnswer& request) {
  // Both stay 0 for an unknown poll, and then even a single choice is more than `selectable`
  // permits.
  std::size_t choices = 0, selectable = 0;
  db.each(
      "SELECT answers, selectable FROM polls WHERE id = ?",
      [&](const store::Statement& row) {
        choices = json::parse(row.text(0)).size();
        selectable = std::size_t(row.integer(1));
      },
      request.poll);
  std::vector<int> chosen = request.answer;
  // Sorting moves the largest number to the back and equal ones next to each other: [2, 1, 2]
  // becomes [1, 2, 2] and is refused even where three choices are allowed.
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

static void addActions(Actions& actions) {
  actions.add<api::CheckPoll>(checkPoll);
  // pollFor searches for the parcel by the kind POLL and the poll's id, so a change to either here
  // must be made there too.
  actions.addWithGoods<api::PollSendAnswer>(POLL, &api::PollSendAnswer::poll, answerPoll);
}
const Feature POLLS{SCHEMA, addActions};

}
