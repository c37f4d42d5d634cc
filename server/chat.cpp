#include "server/chat.h"

#include <algorithm>
#include <ctime>

#include "api/battles.h"
#include "api/chat.h"
#include "server/actions.h"
#include "server/clans.h"
#include "server/dice.h"
#include "server/profiles.h"
#include "server/text_filter.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS messages (
    id INTEGER PRIMARY KEY AUTOINCREMENT, clan INT, player INT, text TEXT, sent INT, is_hidden INT DEFAULT 0,
    phrase INT DEFAULT 0);  -- of a bot, from 1; 0: see text
  CREATE INDEX IF NOT EXISTS messages_of_clan ON messages (clan, id);
  CREATE TABLE IF NOT EXISTS complaints (message INT, player INT, PRIMARY KEY (message, player)) WITHOUT ROWID;
)";

void deleteMessages(ServerDatabase& db, std::int64_t clan, std::int64_t last) {
  db.run("DELETE FROM complaints WHERE message IN (SELECT id FROM messages WHERE clan = ? AND id <= ?)", clan,
         last);
  db.run("DELETE FROM messages WHERE clan = ? AND id <= ?", clan, last);
}

namespace {

constexpr int SHOWN_MESSAGES = 50;

std::string utcText(std::int64_t time) {  // the client converts it to local time
  const std::time_t seconds = time;
  std::tm date{};
  gmtime_r(&seconds, &date);
  char text[32];
  return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &date)};
}

bool mayRead(ServerDatabase& db, std::int64_t player, std::int64_t clan) {
  return !clan || membershipOf(db, player).clan == clan;
}

// Adds a message to the chat of a clan, or to the public chat (clan 0). `phrase`: number of a bot's phrase,
// which each reader gets in their own language; 0: the message is `text`.
void addChatMessage(ServerDatabase& db, std::int64_t clan, std::int64_t player, std::string_view text,
                    std::int64_t when, int phrase = 0) {
  constexpr int KEPT_MESSAGES = 200;
  db.run("INSERT INTO messages (clan, player, text, sent, phrase) VALUES (?, ?, ?, ?, ?)", clan, player, text,
         when, phrase);
  const std::int64_t oldest = db.number(
      "SELECT id FROM messages WHERE clan = ? ORDER BY id DESC LIMIT 1 OFFSET ?", clan, KEPT_MESSAGES);
  if (oldest) deleteMessages(db, clan, oldest);
}

// Called when a player reads the chat. Adds messages that bots seem to have written since the last message: one
// every few hours, none older than 30 hours.
void addBotMessages(ServerDatabase& db, std::int64_t clan) {
  // Phrases with odd numbers are for clans, even ones for the public chat. So players don't read the same in
  // both.
  std::vector<int> phrases;
  for (int phrase = clan ? 1 : 2; phrase <= int(db.botPhrases.in("en").size()); phrase += 2)
    phrases.push_back(phrase);
  if (phrases.empty()) return;
  constexpr std::int64_t LONGEST_PAUSE = 5 * HOUR, OLDEST = 30 * HOUR;
  std::vector<std::int64_t> speakers;
  db.each(
      "SELECT player FROM members WHERE player BETWEEN ? AND ? AND (clan = ? OR ? = 0) ORDER BY player",
      [&](const store::Statement& row) { speakers.push_back(row.integer(0)); }, FIRST_BOT, LAST_BOT, clan,
      clan);
  if (speakers.empty()) return;
  const std::int64_t now = db.now();
  // Messages from a time when the date was ahead count as sent now (see correctBonusTimes() in goods.h).
  db.run("UPDATE messages SET sent = ?1 WHERE clan = ?2 AND sent > ?1", now, clan);
  const std::int64_t last =
      db.number("SELECT sent FROM messages WHERE clan = ? ORDER BY id DESC LIMIT 1", clan);
  // In a clan that a player has founded, bots write nothing before the first of them has joined.
  const std::int64_t joined = db.number(
      R"(SELECT min(since) FROM members WHERE clan = ?1 AND player BETWEEN ?2 AND ?3 AND since <= ?4
           AND since > (SELECT min(since) FROM members WHERE clan = ?1))",
      clan, FIRST_BOT, LAST_BOT, now);
  const std::size_t apart = phrases.size() * 3 / 4;
  std::vector<int> said;  // recent phrases, newest first; they aren't repeated
  db.each(
      "SELECT phrase FROM messages WHERE clan = ? AND phrase > 0 ORDER BY id DESC LIMIT ?",
      [&](const store::Statement& row) { said.push_back(int(row.integer(0))); }, clan, apart);
  engine::Random dice = diceFor(now / LONGEST_PAUSE * 31 + clan);
  for (std::int64_t time =
           std::max({last, joined, now - OLDEST}) + dice.whole(LONGEST_PAUSE / 2, LONGEST_PAUSE);
       time < now; time += dice.whole(LONGEST_PAUSE / 2, LONGEST_PAUSE)) {
    int phrase = 0;
    do phrase = dice.pick(phrases);
    while (std::ranges::find(said, phrase) != said.end());
    said.insert(said.begin(), phrase);
    said.resize(std::min(said.size(), apart));
    addChatMessage(db, clan, dice.pick(speakers), {}, time, phrase);
  }
}

api::Result<api::GetMessages> getMessages(ServerDatabase& db, std::int64_t player,
                                          const api::GetMessages& request) {
  if (!mayRead(db, player, request.clan)) return api::Refused{"not the player's clan"};
  addBotMessages(db, request.clan);
  std::string language;
  db.each(
      "SELECT lang FROM players WHERE id = ?", [&](const store::Statement& row) { language = row.text(0); },
      player);
  const std::vector<std::string>& phrases = db.botPhrases.in(language);
  api::GetMessages::Answer messages;
  db.each(
      R"(SELECT id, player, text, sent, phrase FROM messages m WHERE clan = ? AND is_hidden = 0
           AND NOT EXISTS (SELECT 1 FROM players WHERE id = m.player AND is_banned) ORDER BY id DESC LIMIT ?)",
      [&](const store::Statement& row) {
        const auto phrase = std::size_t(row.integer(4));
        if (phrase > phrases.size()) return;
        messages.push_back(
            {.id = row.integer(0),
             .player = db.admin && row.integer(1) == db.admin ? api::ADMINISTRATOR : row.integer(1),
             .text = phrase ? phrases[phrase - 1] : std::string(row.text(2)),
             .time = utcText(row.integer(3))});
      },
      request.clan, SHOWN_MESSAGES);
  std::ranges::reverse(messages);
  std::map<std::int64_t, Profile> profiles;
  for (api::ChatMessage& message : messages) {
    const auto [profile, isNew] = profiles.try_emplace(message.player);
    if (isNew)
      profile->second =
          profileOf(db, message.player == api::ADMINISTRATOR ? db.admin : message.player).value_or(Profile{});
    message.name = profile->second.name;
    message.stars = profile->second.stars;
  }
  return messages;
}

api::Result<api::SendMessage> sendMessage(ServerDatabase& db, std::int64_t player,
                                          const api::SendMessage& request) {
  constexpr int MOST_PER_MINUTE = 10, MINUTE = 60;
  if (!mayRead(db, player, request.clan)) return api::Refused{"not the player's clan"};
  const std::string text = filterText(request.text, api::LONGEST_MESSAGE);
  if (text.empty()) return api::Refused{"nothing that can be read"};
  if (!db.rateLimiter.allows("messages of " + std::to_string(player), MOST_PER_MINUTE, MINUTE, db.now()))
    return api::Refused{"too many messages"};
  addChatMessage(db, request.clan, player, text, db.now());
  return api::Nothing{};
}

// Complaints of three players hide a message. In a clan with at most three players, complaints of two players
// are enough. A single complaint may be a mistake and hides nothing, except on the server inside the game, where
// nobody else can complain.
api::Result<api::ClaimMessage> complain(ServerDatabase& db, std::int64_t player,
                                        const api::ClaimMessage& claim) {
  constexpr int ENOUGH_COMPLAINTS = 3;
  std::int64_t clan = -1, author = 0;
  db.each(
      "SELECT clan, player FROM messages WHERE id = ?",
      [&](const store::Statement& row) { clan = row.integer(0), author = row.integer(1); }, claim.message);
  if (clan < 0 || author == player || !mayRead(db, player, clan)) return api::Refused{"no such message"};
  if (db.admin && author == db.admin) return api::Refused{"the administrator's stays"};
  db.run("INSERT OR IGNORE INTO complaints (message, player) VALUES (?, ?)", claim.message, player);
  const std::int64_t others =
      clan ? db.number("SELECT count(*) - 1 FROM members WHERE clan = ? AND player >= ?", clan, FIRST_PLAYER)
           : ENOUGH_COMPLAINTS;
  if (db.isEmbedded || db.number("SELECT count(*) FROM complaints WHERE message = ?", claim.message) >=
                           std::clamp<std::int64_t>(others, 2, ENOUGH_COMPLAINTS))
    db.run("UPDATE messages SET is_hidden = 1 WHERE id = ?", claim.message);
  return api::Nothing{};
}

}

static void addActions(Actions& actions) {
  actions.add<api::GetMessages>(getMessages);
  actions.add<api::SendMessage>(sendMessage);
  actions.add<api::ClaimMessage>(complain);
}
const Feature CHAT{SCHEMA, addActions};

}
