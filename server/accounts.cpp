/*
 * Keeps a row in `players` for each account, and answers the requests that create, describe or
 * rename it or plan reminders. For a registered player, runInTransaction() calls updatePlayer()
 * before the action, so handlers find `seen` and the profile up to date unless the player is
 * banned. registerUser() calls it itself, because its player has no row before. The column
 * is_named decides where the name comes from: while it is 0, the client's profile sets the name;
 * rename() sets it to 1, and from then on getMyData() tells the client the name.
 */
#include "server/accounts.h"

#include <charconv>
#include <cmath>

#include "api/account.h"
#include "core/constants.h"
#include "server/cup.h"
#include "server/goods.h"
#include "server/leaderboard.h"
#include "server/parcels.h"
#include "server/polls.h"
#include "server/text_filter.h"
#include "server/wars.h"

namespace server {

// `folded` is foldCase(name), by which names are compared, so a statement that writes `name` must
// write `folded`, too. `told` holds values by the name of a setting; getMyData() passes on those
// that are listed in api::FACTS.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS players (
    id INTEGER PRIMARY KEY, seen INT,
    secret TEXT, auth_number INT DEFAULT 0,  -- key of the signature; highest number used
    is_named INT DEFAULT 0,  -- not a default name
    name TEXT, folded TEXT, avatar INT, stars INT, battles INT, wins INT, max_hq INT, party INT,  -- from the client
    lang TEXT, country TEXT,
    device TEXT,  -- written by older servers
    rewards TEXT DEFAULT '[]',  -- medals, by dictionary id
    is_banned INT DEFAULT 0);
  DROP INDEX IF EXISTS players_by_name;
  CREATE INDEX IF NOT EXISTS players_folded ON players (folded, is_named, seen);
  CREATE INDEX IF NOT EXISTS players_seen ON players (seen);
  CREATE INDEX IF NOT EXISTS players_banned ON players (id) WHERE is_banned;
  CREATE TABLE IF NOT EXISTS reminders (player INT, due INT, text TEXT);
  CREATE INDEX IF NOT EXISTS reminders_of_player ON reminders (player);
  CREATE INDEX IF NOT EXISTS reminders_due ON reminders (due);
  CREATE TABLE IF NOT EXISTS told (player INT, setting TEXT, value INT, PRIMARY KEY (player, setting)) WITHOUT ROWID;
)";

bool hasChosenName(ServerDatabase& db, std::int64_t player) {
  return db.number("SELECT is_named FROM players WHERE id = ?", player) == 1;
}

// The callback runs only if there is a row. That keeps a missing player (std::nullopt) apart from
// one without a secret ("").
std::optional<std::string> secretOf(ServerDatabase& db, std::int64_t player) {
  std::optional<std::string> secret;
  db.each(
      "SELECT secret FROM players WHERE id = ?",
      [&](const store::Statement& row) { secret.emplace(row.text(0)); }, player);
  return secret;
}

bool isBanned(ServerDatabase& db, std::int64_t player) {
  return db.number("SELECT is_banned FROM players WHERE id = ?", player) != 0;
}
void setBanned(ServerDatabase& db, std::int64_t player, bool isBanned) {
  db.run("UPDATE players SET is_banned = ? WHERE id = ?", isBanned, player);
}

// The player's row must exist. Otherwise the UPDATE changes nothing, and the returned key is
// stored nowhere.
std::string ensureSecret(ServerDatabase& db, std::int64_t player) {
  std::string secret = secretOf(db, player).value_or("");
  if (!secret.empty()) return secret;
  secret = net::newKey();
  db.run("UPDATE players SET secret = ? WHERE id = ?", secret, player);
  return secret;
}

// The query makes at most two groups, chosen names and default ones. A default name counts only if
// a single player has it, and the chosen group comes first. So three players with the default name
// "tom" give 0, but if a fourth has chosen it, the fourth is found. If several have chosen it, the
// highest id wins.
std::int64_t findByName(ServerDatabase& db, std::string_view name, std::int64_t besides) {
  return db.number(
      R"(SELECT max(id) FROM players WHERE folded = ? AND id <> ? GROUP BY is_named HAVING is_named OR count(*) = 1
           ORDER BY is_named DESC LIMIT 1)",
      foldCase(name), besides);
}

namespace {

// What most requests tell about their player. net::Connection::profileFields() writes it.
struct SentProfile {
  // These defaults are stored, too: if a request has a username but no valid avatar, the player's
  // avatar becomes 1.
  std::string name, lang, country;
  int avatar = 1, party = 1, headquarters = 0, stars = 0, battles = 0, wins = 0;
  std::vector<int> decorations;
};
// The numbers are limits: a game_party of 4 is invalid, so `party` stays 1.
void fields(api::Fields& f, SentProfile& p) {
  f.maybe("username", p.name, 1000).maybe("lang", p.lang, 8).maybe("country", p.country, 8);
  f.maybe("avatar", p.avatar, 1, 20).maybe("game_party", p.party, 1, 3).maybe("max_hq", p.headquarters, 0);
  f.maybe("stars_legacy", p.stars, 0, 1'000'000).maybe("battles", p.battles, 0);
  f.maybe("wins", p.wins, 0, api::MOST_WINS).maybe("rewards", p.decorations, 1000);
}

}

void updatePlayer(ServerDatabase& db, const Request& request) {
  if (isBanned(db, request.player)) return;  // counts as away, so the clan gets another leader
  // max() keeps the highest number when requests arrive out of order, and a request without a
  // number (0) changes nothing. runInTransaction() compares later numbers with this column.
  db.run("UPDATE players SET seen = ?, auth_number = max(auth_number, ?) WHERE id = ?", db.now(),
         request.serialNumber, request.player);
  // Comes before the check for the profile, because a request without a profile can confirm
  // parcels, too.
  if (request.fields.contains(net::PARCELS)) acknowledgeParcels(db, request);
  if (!request.fields.contains("username")) return;  // not every request contains the profile
  SentProfile sent;
  api::read(request.fields, sent);  // an invalid value keeps its default
  // Doesn't overwrite a name that the player has chosen. The client may still send the old name until its
  // next getMyData.
  if (!hasChosenName(db, request.player)) {
    std::erase_if(sent.name, [](char c) { return c == '#' || c == '@'; });  // the game's marks in texts
    const std::string name = filterText(sent.name, 60);
    db.run("UPDATE players SET name = ?, folded = ? WHERE id = ?", name, foldCase(name), request.player);
  }
  constexpr std::size_t MOST_DECORATIONS = 100;
  // Cut before the check below, which runs a query for each id that is left.
  sent.decorations.resize(std::min(sent.decorations.size(), MOST_DECORATIONS));
  std::erase_if(sent.decorations, [&](int decoration) {
    return !db.dictionary.number("SELECT 1 FROM rewards WHERE id = ?", decoration);
  });
  db.run(
      R"(UPDATE players SET avatar = ?, stars = ?, battles = ?, wins = ?, max_hq = ?, party = ?, lang = ?,
           country = ?, rewards = ? WHERE id = ?)",
      sent.avatar, sent.stars, sent.battles, sent.wins, sent.headquarters, sent.party, sent.lang,
      sent.country, api::textOf(sent.decorations), request.player);
}

// Moves all times by the same amount, so the order of the players and the gaps between them stay.
// If the last player was seen 10 days ago, `beyond` is 9 days, and that player now counts as seen
// one day ago. For clans, min() keeps line_since out of the future.
void shortenPause(ServerDatabase& db) {
  const std::int64_t beyond = db.now() - DAY - db.number("SELECT max(seen) FROM players");
  if (beyond <= 0) return;
  db.run("UPDATE players SET seen = seen + ?", beyond);
  // The server inside the game is only off while its player is away.
  if (!db.isEmbedded) db.run("UPDATE clans SET line_since = min(line_since + ?, ?)", beyond, db.now());
}

namespace {

// Needs the whole Request for the address, which the limit is counted by, and for the profile
// fields. Players on this machine have no limit.
api::Result<api::RegisterUser> registerUser(ServerDatabase& db, const Request& request,
                                            const api::RegisterUser&) {
  constexpr int MOST_PER_HOUR = 100;
  if (!isThisMachine(request.address) &&
      !db.rateLimiter.allows("register " + request.address, MOST_PER_HOUR, HOUR, db.now()))
    return api::Refused{"too many new players"};
  // Ids grow with the time. So a server that continues from an old copy of its database hardly ever gives an id
  // twice. If it did, it would refuse all requests of the id's first owner, who has another secret.
  constexpr std::int64_t START = 1'767'225'600;  // 1 January 2026
  // The second value is FIRST_PLAYER plus the seconds since START. If two players register 1000 s
  // after START, the first gets FIRST_PLAYER + 1000 and the second, through last + 1, FIRST_PLAYER
  // + 1001. With a clock before START, the difference counts as 0. Ids from LAST_PLAYER on are
  // left out of `last`, or they would push new ids up to their range.
  const std::int64_t last = db.number("SELECT max(id) FROM players WHERE id < ?", LAST_PLAYER),
                     id = std::max(last + 1, FIRST_PLAYER + std::max<std::int64_t>(db.now() - START, 0));
  // The row must come first, because updatePlayer() and ensureSecret() only change existing rows.
  db.run("INSERT INTO players (id) VALUES (?)", id);
  // Passes the new id instead of request.player, and no serial number, so auth_number stays 0.
  updatePlayer(db, {request.action, id, request.fields});
  return {{.id = id, .secret = ensureSecret(db, id), .registered = 1}};
}

void addStats(ServerDatabase& db, std::int64_t player, api::GetMyData::Answer& answer) {
  const PlayerStats stats = statsOf(db, player);
  answer["online_battles"] = stats.battles();
  answer["online_wins"] = stats.wins;
  answer["online_loses"] = stats.loses;
  answer["online_loses_in_row"] = stats.losesInRow;
  answer.onlineWinsInRow = stats.winsInRow;
  // A place in the ranking, not a number of victories.
  answer["last_rating"] = placeWithWins(db, winsOf(db, player, Period::total), Period::total);
  const std::int64_t today = winsOf(db, player, Period::day);
  answer["today_wins"] = answer["top_wins"] = today;
  answer["top_position"] = placeWithWins(db, today, Period::day);
  const auto top = winsForTopBonuses(db);
  answer["top_1_wins"] = top[0], answer["top_50_wins"] = top[1];
  answer["top_100_wins"] = top[2], answer["top_200_wins"] = top[3];
}

// If the client hasn't confirmed the goods of a bonus, lets it request that bonus again.
void reofferBonuses(ServerDatabase& db, std::int64_t player, api::GetMyData::Answer& answer) {
  if (const auto bonus = pendingParcel(db, player, DAILY_BONUS)) {
    answer["daily_bonus_last"] = 0;
    // The count in the parcel already includes the unconfirmed bonus. If it says 5, the client is
    // told 4, so that the repeated bonus is the fifth again.
    answer["daily_bonus_count"] = (*bonus)["daily_bonus_count"].get<std::int64_t>() - 1;
  }
  // topBonusLast is relative to the server's time, so -now stands for a last bonus at time 0.
  if (pendingParcel(db, player, TOP_BONUS)) answer.topBonusLast = -db.now();
}

api::Result<api::GetMyData> getMyData(ServerDatabase& db, std::int64_t player, const api::GetMyData&) {
  // The monuments repeat after this many days: on day 20'003 since 1970, it is FIRST_MONUMENT + 3.
  constexpr std::int64_t MONUMENTS = 10;
  const std::int64_t now = db.now();
  correctBonusTimes(db, player);
  api::GetMyData::Answer answer{.serverTime = now,
                                .topBonusLast = db.clientValue(player, "top_bonus_last") - now};
  answer["allow_load"] = 1;
  // Thousandths of the version: "1.25" gives 1250. Rounded, because the product of doubles can lie
  // just below the whole number.
  answer["game_version_min"] = std::lround(1000 * std::atof(std::string(core::GAME_VERSION).c_str()));
  answer["is_banned"] = isBanned(db, player);
  answer["is_password_set"] = db.number("SELECT 1 FROM passwords WHERE player = ?", player);
  answer["new_poll"] = pollFor(db, player) > 0;
  // A victory in a tank hunt gives a part of this monument. The monument changes each day.
  answer["zevo_building"] = core::FIRST_MONUMENT + now / DAY % MONUMENTS;
  addStats(db, player, answer);
  addWarInfo(db, player, answer);
  addCupInfo(db, player, answer);
  db.each(
      "SELECT setting, value FROM told WHERE player = ?",
      [&](const store::Statement& row) {
        // The position of a name in api::FACTS is also its index in answer.facts. Settings that
        // aren't listed there are skipped.
        const auto fact = std::ranges::find(api::FACTS, row.text(0));
        if (fact != api::FACTS.end()) answer.facts[std::size_t(fact - api::FACTS.begin())] = row.integer(1);
      },
      player);
  // Must follow the loop that reads `told`, which can set this value. A value that isn't set stays
  // unset.
  if (auto& end = answer["premium_end"]; end && *end <= now) end = 0;
  // Also after that loop, so that a stored value can't replace what this sets.
  reofferBonuses(db, player, answer);
  answer["lock_username"] = hasChosenName(db, player);
  if (hasChosenName(db, player))
    db.each(
        "SELECT name FROM players WHERE id = ?",
        [&](const store::Statement& row) { answer.name = row.text(0); }, player);
  // Only for a row without a secret: std::nullopt, for a missing player, isn't equal to "". Once a
  // secret is stored, later answers leave it out.
  if (secretOf(db, player) == "") answer.secret = ensureSecret(db, player);
  return answer;
}

api::Result<api::RenameRequest> rename(ServerDatabase& db, std::int64_t player,
                                       const api::RenameRequest& request) {
  using Answer = api::RenameRequest::Answer;
  if (!isValidName(request.newName)) return Answer{Answer::refused};
  // A player's number is a login, too, and later players get the higher ones.
  if (api::wholeNumber(request.newName).value_or(0) >= FIRST_PLAYER) return Answer{Answer::taken};
  // A name that somebody else has by default is refused, too. Otherwise `player` would get presents for the
  // other one, because findByName() prefers a player who has chosen the name.
  if (!db.isEmbedded && db.number("SELECT 1 FROM players WHERE folded = ? AND id <> ? LIMIT 1",
                                  foldCase(request.newName), player))
    return Answer{Answer::taken};
  // With is_named = 1, updatePlayer() no longer takes the name from the client's profile.
  db.run("UPDATE players SET name = ?, folded = ?, is_named = 1 WHERE id = ?", request.newName,
         foldCase(request.newName), player);
  return Answer{Answer::given};
}

// Stores reminders to play, which the operator's push program sends (`--push`). `times`: seconds from now,
// separated by commas.
void storeReminders(ServerDatabase& db, std::int64_t player, std::string_view text, std::string_view times) {
  constexpr int MOST_REMINDERS = 50;
  while (!times.empty()) {
    std::int64_t seconds = 0;
    const auto [end, error] = std::from_chars(times.data(), times.data() + times.size(), seconds);
    // Goes on behind the next comma, or to the end if there is none. This must happen before
    // `continue`, or a bad entry would be read forever. "60,abc,3600" stores 60, skips "abc" and
    // stores 3600.
    times.remove_prefix(std::min(times.find(',', std::size_t(end - times.data())), times.size() - 1) + 1);
    if (error != std::errc() || seconds < 0 || seconds > 366 * DAY) continue;
    // Counts the reminders of earlier requests, too, so the limit holds for the player, not for
    // one list.
    if (db.number("SELECT count(*) FROM reminders WHERE player = ?", player) >= MOST_REMINDERS) break;
    db.run("INSERT INTO reminders (player, due, text) VALUES (?, ?, ?)", player, db.now() + seconds, text);
  }
}

api::Result<api::ClearUserNotifications> clearReminders(ServerDatabase& db, std::int64_t player,
                                                        const api::ClearUserNotifications&) {
  db.run("DELETE FROM reminders WHERE player = ?", player);
  return api::Nothing{};
}
api::Result<api::AddUserNotification> remind(ServerDatabase& db, std::int64_t player,
                                             const api::AddUserNotification& request) {
  // Passes the number as a list of one, so the same limits apply as for several reminders.
  storeReminders(db, player, request.notification, std::to_string(request.seconds));
  return api::Nothing{};
}
api::Result<api::AddMultipleUserNotifications> remindOften(ServerDatabase& db, std::int64_t player,
                                                           const api::AddMultipleUserNotifications& request) {
  storeReminders(db, player, request.notification, request.seconds);
  return api::Nothing{};
}

}

static void addActions(Actions& actions) {
  actions.add<api::RegisterUser>(registerUser);
  actions.add<api::GetMyData>(getMyData);
  actions.add<api::RenameRequest>(rename);
  actions.add<api::ClearUserNotifications>(clearReminders);
  actions.add<api::AddUserNotification>(remind);
  actions.add<api::AddMultipleUserNotifications>(remindOften);
}
// The extern declaration in actions.h makes this constant visible to other source files; a const
// is otherwise local to its own. FEATURES needs its address.
const Feature ACCOUNTS{SCHEMA, addActions};

}
