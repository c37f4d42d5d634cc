/*
 * Keeps clans with their members, posts, applicants and levels in the database, and answers the
 * players' requests about them. CLANS bundles the tables and the request handlers. Accepted
 * players and founders enter through join(), which first takes them out of their old clan; leave()
 * then fills vacant posts or deletes the empty clan. Levels fall with time, but nothing runs in
 * the background: growthOf() works out the loss when somebody reads the clan, and stores it.
 * Giving points needs a victory that spendVictory() finds in the scores, and the ratings combine
 * those scores with the rows of `clans`.
 */
#include "server/clans.h"

#include <algorithm>

#include "core/tuning.h"
#include "server/actions.h"
#include "server/chat.h"
#include "server/clan_scores.h"
#include "server/leaderboard.h"
#include "server/profiles.h"
#include "server/text_filter.h"
#include "server/wars.h"

namespace server {

// A player can apply to one clan at a time, and stays in the old clan until the new one accepts.
constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS clans (
    id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT, folded TEXT, flag INT,
    level INT DEFAULT 1, line INT DEFAULT 1, line_since INT, points_1 INT DEFAULT 0, points_2 INT DEFAULT 0,
    points_3 INT DEFAULT 0, gold INT DEFAULT 0, silver INT DEFAULT 0, bronze INT DEFAULT 0);  -- cups won in wars
  CREATE INDEX IF NOT EXISTS clans_folded ON clans (folded);
  CREATE TABLE IF NOT EXISTS members (player INTEGER PRIMARY KEY, clan INT, post INT DEFAULT 0, since INT);
  CREATE INDEX IF NOT EXISTS members_of_clan ON members (clan, post);
  CREATE TABLE IF NOT EXISTS applicants (player INTEGER PRIMARY KEY, clan INT, asked INT);
  CREATE INDEX IF NOT EXISTS applicants_of_clan ON applicants (clan);
)";

// The position in this table decides the id: foundBotClans() stores entry 0 as clan 1, entry 9 as
// clan 10.
constexpr struct {
  const char* name;
  int flag;
} BOT_CLANS[] = {{"Iron Wall", 1},   {"Night Watch", 4},  {"Steppe Wolves", 7}, {"Old Guard", 9},
                 {"Red Foxes", 12},  {"Sea Breeze", 15},  {"Mud Larks", 17},    {"High Ground", 19},
                 {"Last Round", 22}, {"Free Company", 26}};
// Rounded down. If BOT_COUNT isn't a multiple of the number of clans, the first clans get one bot
// more. letBotApply() also uses it as the size up to which bots apply to a player's clan.
constexpr int BOTS_PER_CLAN = BOT_COUNT / int(std::size(BOT_CLANS));

// `player` is the primary key of `members`, so there is at most one row. Without a row the default
// Membership is returned; leave() recognizes it by clan 0.
Membership membershipOf(ServerDatabase& db, std::int64_t player) {
  Membership membership;
  db.each(
      "SELECT clan, post FROM members WHERE player = ?",
      [&](const store::Statement& row) { membership = {row.integer(0), Post(row.integer(1))}; }, player);
  return membership;
}

// An unknown id gives a default Clan, not an error.
Clan readClan(ServerDatabase& db, std::int64_t id) {
  Clan clan;
  db.each(
      "SELECT name, flag FROM clans WHERE id = ?",
      [&](const store::Statement& row) { clan = {std::string(row.text(0)), int(row.integer(1))}; }, id);
  return clan;
}

// At most one row, because `player` is the primary key of `applicants`. This clan can differ from
// the one in which the player is a member.
std::int64_t clanAskedBy(ServerDatabase& db, std::int64_t player) {
  return db.number("SELECT clan FROM applicants WHERE player = ?", player);
}

// The inner join gives no row for a player without a clan.
int logoOf(ServerDatabase& db, std::int64_t player) {
  return int(
      db.number("SELECT c.flag FROM members m JOIN clans c ON c.id = m.clan WHERE m.player = ?", player));
}

namespace {

// Applicants take up places like members. So accepting an applicant doesn't change the sum, and
// acceptMember() needs no check of the size.
std::int64_t entriesOf(ServerDatabase& db, std::int64_t clan) {
  return db.number(
      R"(SELECT (SELECT count(*) FROM members WHERE clan = ?1)
              + (SELECT count(*) FROM applicants WHERE clan = ?1))",
      clan);
}

// Compares the folded form, which newClan() and foundBotClans() store with each name. Names that
// fold alike therefore count as the same name. Callers take 0 as "no such clan".
std::int64_t clanNamed(ServerDatabase& db, std::string_view name) {
  return db.number("SELECT id FROM clans WHERE folded = ?", foldCase(name));
}

// Post 1 is the leader. changeClan() takes 0 as "no such clan", which fits because
// fillVacantPosts() leaves no clan with members but without a leader.
std::int64_t leaderOf(ServerDatabase& db, std::int64_t clan) {
  return db.number("SELECT player FROM members WHERE clan = ? AND post = 1", clan);
}

// Called after a member has left. Deputies move up to a vacant higher post. If nobody has a post any more,
// the member who joined first becomes the leader. A clan without members is deleted.
void fillVacantPosts(ServerDatabase& db, std::int64_t clan) {
  // Sorted by post, so the position in the list becomes the new post. If the leader leaves and the
  // deputies have posts 2 and 3, they get 1 and 2. Ordinary members don't move up as long as
  // somebody holds a post.
  std::vector<std::int64_t> holders;
  db.each(
      "SELECT player FROM members WHERE clan = ? AND post > 0 ORDER BY post",
      [&](const store::Statement& row) { holders.push_back(row.integer(0)); }, clan);
  if (holders.empty())
    if (const std::int64_t oldest =
            db.number("SELECT player FROM members WHERE clan = ? ORDER BY since, player LIMIT 1", clan))
      holders.push_back(oldest);
  // From here on the clan has no members at all: the search for the oldest would have found one.
  if (!holders.empty()) return assignPosts(db, clan, holders);
  // AUTOINCREMENT never gives the id to another clan. Still, the applications must go:
  // clanAskedBy() would otherwise go on returning a clan that doesn't exist.
  db.run("DELETE FROM clans WHERE id = ?", clan);
  db.run("DELETE FROM applicants WHERE clan = ?", clan);
  deleteScores(db, clan);
  deleteMessages(db, clan);
}

// Does nothing for a player without a clan, so join() can call it for everybody. The membership is
// read first, because the clan's id is still needed after the row is gone.
void leave(ServerDatabase& db, std::int64_t player) {
  const Membership membership = membershipOf(db, player);
  if (!membership.clan) return;
  // Comes before the deletion, while the player is still in `members`.
  closeLeadersWar(db, membership.clan);
  db.run("DELETE FROM members WHERE player = ?", player);
  fillVacantPosts(db, membership.clan);
}

// leave() must come first: `player` is the primary key, so a second row for the same player would
// be rejected. If the player was the last member of the old clan, that clan is deleted on the way.
void join(ServerDatabase& db, std::int64_t player, std::int64_t clan, Post post = Post::member) {
  leave(db, player);
  closeLeadersWar(db, clan);
  // Ends the application to whichever clan it was for, not just to this one. In the insertion
  // below, the aggregate max(since) gives one row even for an empty clan, so the founder gets in,
  // with the current time. If the newest member has 1200 and the clock says 1000, the next one
  // gets 1201.
  db.run("DELETE FROM applicants WHERE player = ?", player);
  // The founder stays the oldest member, even if the device's date has been set back since.
  db.run(
      R"(INSERT INTO members (player, clan, post, since)
           SELECT ?1, ?2, ?3, max(?4, coalesce(max(since) + 1, 0)) FROM members WHERE clan = ?2)",
      player, clan, int(post), db.now());
}

}

// The first of `best` becomes the leader, the next ones deputies; those beyond CLAN_POSTS are
// ignored. Players in `best` who aren't members of the clan get nothing, because the update also
// compares the clan.
void assignPosts(ServerDatabase& db, std::int64_t clan, const std::vector<std::int64_t>& best) {
  // Clears all posts first. Otherwise a former holder who isn't in `best` would keep the post, and
  // two members could share it.
  db.run("UPDATE members SET post = 0 WHERE clan = ? AND post > 0", clan);
  for (std::size_t i = 0; i < best.size() && i < api::CLAN_POSTS; ++i)
    db.run("UPDATE members SET post = ? WHERE clan = ? AND player = ?", int(i) + 1, clan, best[i]);
}

// Needs the tables of SCHEMA: SQLite creates sqlite_sequence along with the first AUTOINCREMENT
// table. Its row for `clans` appears with the first insertion and stays when clans are deleted, so
// bot clans that have died out aren't founded again. The clans of players get the ids after those
// of the bots.
void foundBotClans(ServerDatabase& db) {
  if (db.number("SELECT 1 FROM sqlite_sequence WHERE name = 'clans'")) return;  // not a new database
  for (int i = 0; i < BOT_COUNT; ++i) {
    // Deals the bots out in turn. Bot 23 gets clan 3 and place 2: it joins the clan with id 4 and
    // has post 3.
    const int clan = i % int(std::size(BOT_CLANS)), place = i / int(std::size(BOT_CLANS));
    if (!place)
      db.run(
          R"(INSERT INTO clans (id, name, folded, flag, level, line, line_since)
               VALUES (?, ?, ?, ?, ?, ?, ?))",
          clan + 1, BOT_CLANS[clan].name, foldCase(BOT_CLANS[clan].name), BOT_CLANS[clan].flag, 1 + clan % 4,
          1 + clan % 3, db.now());
    // Places 0 to 2 become the posts 1 to 3, so each clan needs three bots to fill them.
    static_assert(BOTS_PER_CLAN >= 3);
    db.run("INSERT INTO members (player, clan, post, since) VALUES (?, ?, ?, ?)", FIRST_BOT + i, clan + 1,
           place < 3 ? place + 1 : 0, db.now());
  }
}

// --- inactive members

namespace {

// Makes room in a full clan: removes one applicant who hasn't been online for 30 days. If there is none,
// removes such a member, but not the leader or a deputy. False: nobody was removed.
bool removeInactive(ServerDatabase& db, std::int64_t clan) {
  // Whoever was last seen before this time counts as inactive.
  const std::int64_t since = db.now() - 30 * DAY;
  // The one who has been away longest goes first. The join with `players` skips applicants who
  // have no row there.
  if (const std::int64_t gone = db.number(
          R"(SELECT player FROM applicants JOIN players ON id = player WHERE clan = ? AND seen < ?
               ORDER BY seen LIMIT 1)",
          clan, since)) {
    // Only the application is deleted. The player stays a member of the old clan, so leave() would
    // be wrong here.
    db.run("DELETE FROM applicants WHERE player = ?", gone);
    return true;
  }
  const std::int64_t gone = db.number(
      R"(SELECT player FROM members JOIN players ON id = player WHERE clan = ? AND post = 0 AND seen < ?
           ORDER BY seen LIMIT 1)",
      clan, since);
  // Goes through leave() so that the leaders' war is closed as for any other departure.
  if (gone) leave(db, gone);
  return gone;
}

}

// Hands the posts to members who are present if the leader hasn't been online for 14 days or is
// banned. A bot as leader is never replaced: it has no row in `players`, so the inner join finds
// nothing.
void replaceInactiveLeader(ServerDatabase& db, std::int64_t clan) {
  const std::int64_t since = db.now() - 14 * DAY;
  if (db.isEmbedded ||  // the leader plays another edition meanwhile
      !db.number(R"(SELECT 1 FROM members JOIN players ON id = player WHERE clan = ? AND post = 1
                      AND (seen < ? OR is_banned))",
                 clan, since))
    return;
  std::vector<std::int64_t> present;
  const auto add = [&](const store::Statement& row) { present.push_back(row.integer(0)); };
  // `post = 0` is 0 for holders of a post and 1 for the others, so holders come first, by rank,
  // then ordinary members by the time they joined. Say the leader is away, deputy 2 is present,
  // deputy 3 is away, and two members joined at 100 and 200: the deputy becomes leader and the two
  // members become deputies. For bots the LEFT JOIN gives NULL, which coalesce() turns into TRUE.
  db.each(
      R"(SELECT player FROM members LEFT JOIN players ON id = player WHERE clan = ?
           AND coalesce(seen >= ?2 AND NOT is_banned, TRUE)  -- bots are no players
           ORDER BY post = 0, post, since, player LIMIT 3)",
      add, clan, since);
  // If nobody is present, the posts stay as they are, and a later call tries again.
  if (!present.empty()) assignPosts(db, clan, present);
}

// --- levels

namespace {

// At this level, full lines stay full, and growthOf() gives the same level as the next one.
constexpr int HIGHEST_LEVEL = 20;

// Derives everything from the number of the level, so only the number is stored. Level 7 needs 70
// points; its prizes are 2 units from the second pool, 1 gadget and 140 steel. `level` must be at
// least 1.
api::ClanLevel levelOf(int level) {
  enum { coins = 1, steel, soldiers };
  // Static, so the tuning is built once, at the first call.
  static const core::Tuning tuning;
  const auto& pools = tuning.net_prizes.ids;
  // Each pool serves five levels: 1 to 5 the first, 6 to 10 the second. Higher levels than there
  // are pools for use the last one. There must be at least one pool, or size() - 1 would wrap
  // around.
  const auto& units = pools[std::min<std::size_t>(std::size_t(level - 1) / 5, pools.size() - 1)].units;
  const auto& gadgets = tuning.gifts[0].ids;
  // The resource changes with each level: steel at level 1, soldiers at level 2, coins at level 3,
  // then steel again.
  const int resource = coins + level % 3;
  return {.level = level,
          .neededPoints = 10 * level,
          .prizes = {{{units[std::size_t(level) % units.size()], 1 + level / 5},
                      {gadgets[std::size_t(level) % gadgets.size()], 1 + level / 10},
                      {resource, resource == soldiers ? 5 * level : 20 * level}}}};
}

// Not a pure read: it stores the levels lost since the last call. Empty if there is no such clan,
// which includes clan 0 of a player without a clan.
std::optional<api::ClanGrowth> growthOf(ServerDatabase& db, std::int64_t clan) {
  std::optional<api::ClanGrowth> growth;
  int level = 1;
  db.each(
      "SELECT flag, line, points_1, points_2, points_3, level, line_since FROM clans WHERE id = ?",
      [&](const store::Statement& row) {
        growth = api::ClanGrowth{.flag = int(row.integer(0)),
                                 .line = int(row.integer(1)),
                                 .points = {int(row.integer(2)), int(row.integer(3)), int(row.integer(4))},
                                 .levelSince = row.integer(6)};
        level = int(row.integer(5));
      },
      clan);
  if (!growth) return growth;
  // Whole periods only. If level 5 was reached two and a half periods ago, the clan falls to 3,
  // and levelSince moves on by two periods, so the half that has begun still counts towards the
  // next fall. Without moving it, the next call would subtract the same levels again.
  const std::int64_t fallen = (db.now() - growth->levelSince) / api::CLAN_LEVEL_TIME;
  if (fallen > 0) {
    // Never below 1. At level 1 just the start of the period moves on.
    level = int(std::max<std::int64_t>(level - fallen, 1));
    growth->levelSince += fallen * api::CLAN_LEVEL_TIME;
    db.run("UPDATE clans SET level = ?, line_since = ? WHERE id = ?", level, growth->levelSince, clan);
  }
  // Must follow the fall, because the limit below depends on the new level. After a fall from
  // level 3 to 2, a line with 25 points is cut to 19 of the 20 needed. The cut isn't stored here,
  // but addClanPoints() stores it with the new points.
  growth->level = levelOf(level);
  // The lower level needs fewer points. A line may have them already: then one more point raises the clan.
  if (level < HIGHEST_LEVEL)
    for (int& points : growth->points) points = std::min(points, growth->level.neededPoints - 1);
  growth->next = levelOf(std::min(level + 1, HIGHEST_LEVEL));
  return growth;
}

api::Result<api::GetClanInfo> getClanInfo(ServerDatabase& db, std::int64_t player,
                                          const api::GetClanInfo& request) {
  const auto growth = growthOf(db, request.clan);
  if (!growth || membershipOf(db, player).clan != request.clan) return api::Refused{"not the player's clan"};
  return *growth;
}

// A member gives points to the clan's lines: power, wisdom or wealth (see api::ClanLevel). When a line has
// enough points, the clan reaches the next level. From then on, this line decides which prize a member gets
// for a victory.
api::Result<api::AddClanPoints> addClanPoints(ServerDatabase& db, std::int64_t player,
                                              const api::AddClanPoints& request) {
  constexpr std::size_t MOST_POINTS = 13;  // 3 with premium time, 10 more with the best gadget
  // Clan 0, for a player without a clan, leads to an empty `growth` and so to the refusal below.
  const std::int64_t clan = membershipOf(db, player).clan;
  auto growth = growthOf(db, clan);
  std::vector<int> given = request.points;
  given.resize(std::min(given.size(), MOST_POINTS));
  // Stores the number of the player's own points with the victory. So it must come after the cut
  // to MOST_POINTS and before the bots' points are appended.
  const std::int64_t battle = spendVictory(db, player, clan, int(given.size()));
  if (!growth || !battle) return api::Refused{"for no victory"};
  // On the server inside the game, up to three bots of the clan give a point, too, each to another line.
  const std::int64_t bots =
      db.isEmbedded
          ? db.number("SELECT min(count(*), ?) FROM members WHERE clan = ? AND player BETWEEN ? AND ?",
                      growth->points.size(), clan, FIRST_BOT, LAST_BOT)
          : 0;
  for (int line = 1; line <= bots; ++line) given.push_back(line);
  for (const int line : given) {
    int& points = growth->points[std::size_t(line - 1)];
    if (++points < growth->level.neededPoints) continue;
    if (growth->level.level == HIGHEST_LEVEL) {
      points = growth->level.neededPoints;  // stays full: there is no higher level
      continue;
    }
    // All three lines start again from zero, not only the one that was filled.
    growth->points = {};
    growth->line = line;
    growth->level = levelOf(growth->level.level + 1);
    // Restarts the period after which the level falls.
    growth->levelSince = db.now();
  }
  db.run(
      R"(UPDATE clans SET points_1 = ?, points_2 = ?, points_3 = ?, line = ?, level = ?, line_since = ?
           WHERE id = ?)",
      growth->points[0], growth->points[1], growth->points[2], growth->line, growth->level.level,
      growth->levelSince, clan);
  return api::Nothing{};
}

// --- lists and details

api::Leader leaderCard(ServerDatabase& db, std::int64_t player) {
  // 0 stands for no leader, so no profile is looked up. Without a profile the card stays empty.
  const auto profile = player ? profileOf(db, player) : std::nullopt;
  if (!profile) return {};
  return {player, profile->name, profile->flag, profile->avatar};
}

// Empty if the clan has no row. `place` is only passed on: callers give 0 if they know none or set
// it later.
std::optional<api::ClanPlace> placeOfClan(ServerDatabase& db, const ClanScore& score, int place) {
  std::optional<api::ClanPlace> found;
  db.each(
      R"(SELECT name, flag, (SELECT count(*) FROM members WHERE clan = clans.id), gold, silver, bronze
           FROM clans WHERE id = ?)",
      [&](const store::Statement& row) {
        found = api::ClanPlace{.clan = score.clan,
                               .place = place,
                               .name = std::string(row.text(0)),
                               .flag = int(row.integer(1)),
                               .points = int(score.points),
                               .members = int(row.integer(2)),
                               .wins = int(score.wins)};
        // In the order gold, silver, bronze. A clan that has won none gets no list instead of
        // three zeros.
        const std::vector<int> cups{int(row.integer(3)), int(row.integer(4)), int(row.integer(5))};
        if (cups != std::vector{0, 0, 0}) found->cups = cups;
      },
      score.clan);
  if (found) found->leader = leaderCard(db, leaderOf(db, score.clan));
  return found;
}

api::Result<api::GetClanRatings> getClanRatings(ServerDatabase& db, std::int64_t,
                                                const api::GetClanRatings&) {
  constexpr int SHOWN_CLANS = 50;
  api::GetClanRatings::Answer answer;
  // Indexed by ClanPeriod below, so the order must be that of the enum: day, week, total.
  std::vector<api::ClanPlace>* lists[] = {&answer.daily, &answer.weekly, &answer.total};
  // A clan can be in all three lists, but its name, cups and leader are read once. An empty entry
  // remembers that a clan has no row, so it isn't looked up again.
  std::map<std::int64_t, std::optional<api::ClanPlace>> known;
  for (const ClanPeriod period : {ClanPeriod::day, ClanPeriod::week, ClanPeriod::total})
    for (const ClanScore& score : bestClans(db, period, SHOWN_CLANS)) {
      const auto [clan, isNew] = known.try_emplace(score.clan);
      if (isNew) clan->second = placeOfClan(db, score, 0);
      if (!clan->second) continue;
      std::vector<api::ClanPlace>& list = *lists[int(period)];
      // A copy, because place, points and wins differ from list to list while the rest is shared.
      api::ClanPlace& place = list.emplace_back(*clan->second);
      // Counted from the list, not from the scores: if the second score belongs to a clan without
      // a row, the third gets place 2.
      place.place = int(list.size());
      place.points = int(score.points), place.wins = int(score.wins);
    }
  return answer;
}

api::Result<api::FindClan> findClan(ServerDatabase& db, std::int64_t, const api::FindClan& request) {
  api::FindClan::Answer answer;
  const std::int64_t clan = clanNamed(db, request.name);
  if (!clan) return answer;
  // Place 0, because the rank isn't worked out for a single clan.
  answer.clan = placeOfClan(db, scoreOf(db, ClanPeriod::total, clan), 0);
  answer.result = 1;
  return answer;
}

// On the server inside the game, no other player can ask to join the player's clan. So a bot does, once a day, until
// the clan is as large as those of the bots.
void letBotApply(ServerDatabase& db, std::int64_t player, std::int64_t clan) {
  const Membership membership = membershipOf(db, player);
  // The number of the day. Comparing numbers lets a bot apply once per calendar day of the clock,
  // not once in 24 hours.
  const std::int64_t today = db.now() / DAY;
  if (!db.isEmbedded || membership.clan != clan || membership.post != Post::leader ||
      entriesOf(db, clan) >= BOTS_PER_CLAN || db.clientValue(player, "day_of_last_bot") == today)
    return;
  // Stored before a bot is chosen, so the day is used up even if no bot applies.
  db.setClientValue(player, "day_of_last_bot", today);
  // Takes only bots without a post, so the bot clans keep their leaders and deputies. If the
  // chosen bot already has an application, OR IGNORE keeps that one, and nobody applies today.
  db.run(
      R"(INSERT OR IGNORE INTO applicants (player, clan, asked) SELECT player, ?1, ?2 FROM members
           WHERE player BETWEEN ?3 AND ?4 AND clan <> ?1 AND post = 0 ORDER BY random() LIMIT 1)",
      clan, db.now(), FIRST_BOT, LAST_BOT);
}

api::Result<api::GetClanFullInfo> getClanFullInfo(ServerDatabase& db, std::int64_t asker,
                                                  const api::GetClanFullInfo& request) {
  const auto growth = growthOf(db, request.clan);
  if (!growth) return api::Refused{"no such clan"};
  // Before the applicants are read, so a new bot is already in this answer.
  letBotApply(db, asker, request.clan);
  const Membership membership = membershipOf(db, asker);
  const bool isOwnClan = membership.clan == request.clan;
  api::GetClanFullInfo::Answer answer{
      .id = request.clan, .name = readClan(db, request.clan).name, .growth = *growth};
  // The posts take the first places, post 1 at index 0. All others are appended behind them.
  answer.members.resize(api::CLAN_POSTS);  // a vacant post gets an empty member
  std::vector<api::Member> others, applicants;
  // A player without a profile is still listed, with the id and default values. Only members of
  // the clan learn how long somebody has been away.
  const auto describe = [&](std::int64_t player, bool isPending) {
    const auto profile = profileOf(db, player).value_or(Profile{});
    return api::Member{.id = player,
                       .name = profile.name,
                       .flag = profile.flag,
                       .avatar = profile.avatar,
                       .wins = int(profile.wins),
                       .isPremium = profile.isPremium,
                       .isPending = isPending,
                       .daysAway = isOwnClan ? profile.daysAway : 0};
  };
  db.each(
      "SELECT player, post FROM members WHERE clan = ?",
      [&](const store::Statement& row) {
        const auto post = std::size_t(row.integer(1));
        api::Member& to = post ? answer.members[post - 1] : others.emplace_back();
        to = describe(row.integer(0), false);
      },
      request.clan);
  db.each(
      "SELECT player FROM applicants WHERE clan = ? ORDER BY asked",
      [&](const store::Statement& row) { applicants.push_back(describe(row.integer(0), true)); },
      request.clan);
  // Most wins first; equal members keep the order in which they were read.
  std::ranges::stable_sort(others, std::greater{}, &api::Member::wins);
  // After the members are filled in, because it copies from the places of the posts. A vacant post
  // gives an empty leader.
  for (std::size_t i = 0; i < answer.leaders.size(); ++i) {
    const api::Member& one = answer.members[i];
    answer.leaders[i] = {one.id, one.name, one.flag, one.avatar};
  }
  // The leader and the deputies decide on applicants. So they see the applicants above the ordinary members.
  const bool mayAccept = isOwnClan && membership.post != Post::member;
  for (const auto* list : {mayAccept ? &applicants : &others, mayAccept ? &others : &applicants})
    answer.members.insert(answer.members.end(), list->begin(), list->end());
  const std::int64_t now = db.now();
  const War next = nextWar(now, [](const War& war) { return war.kind == Contest::leadersWar; });
  // A war whose start has passed gives 0 instead of a negative time.
  answer.nextLeaderWar = std::max<std::int64_t>(next.start - now, 0);
  return answer;
}

// --- membership

constexpr api::YesNo YES{1}, NO{0};

api::Result<api::NewClan> newClan(ServerDatabase& db, std::int64_t player, const api::NewClan& request) {
  using Answer = api::NewClan::Answer;
  if (!isValidName(request.name)) return Answer{Answer::refused};
  if (const std::int64_t same = clanNamed(db, request.name)) {
    // The player may repeat the request, because the answer was lost.
    const Membership membership = membershipOf(db, player);
    // Only the leader of the clan with this name can be repeating the request. For everybody else
    // the name is taken.
    if (membership.clan != same || membership.post != Post::leader) return Answer{Answer::taken};
    db.run("UPDATE clans SET flag = ? WHERE id = ?", request.flag, same);
    return Answer{Answer::founded};
  }
  // Level, line and points take the defaults of the table. The clan has no members until join()
  // below.
  db.run("INSERT INTO clans (name, folded, flag, line_since) VALUES (?, ?, ?, ?)", request.name,
         foldCase(request.name), request.flag, db.now());
  // The id is read before join() runs, whose own insertion would change last_insert_rowid().
  join(db, player, db.number("SELECT last_insert_rowid()"), Post::leader);
  return Answer{Answer::founded};
}

// A clan led by a bot accepts players at once. So do all clans on the server inside the game: a human leader there
// is the same person, who plays another edition. In other clans the leader or a deputy decides. If no member has
// been online for two weeks, the first who returns leads the clan and decides.
api::Result<api::ChangeClanNew> changeClan(ServerDatabase& db, std::int64_t player,
                                           const api::ChangeClanNew& request) {
  // Must come before leaderOf(): if a bot takes over from an absent leader, the clan accepts the
  // player at once.
  replaceInactiveLeader(db, request.clan);
  const std::int64_t leader = leaderOf(db, request.clan);
  if (!leader) return NO;
  // The player may repeat the request, because the answer was lost.
  if (membershipOf(db, player).clan == request.clan) return YES;
  // An earlier application of the player is already among the entries, so it is subtracted. With
  // one place left besides it, or none, the player who repeats the request isn't turned away and
  // nobody is removed for them.
  const bool hasAsked = clanAskedBy(db, player) == request.clan;
  if (entriesOf(db, request.clan) - hasAsked >= api::CLAN_MEMBERS && !removeInactive(db, request.clan))
    return NO;
  // join() also deletes an earlier application. Otherwise OR REPLACE swaps an application to
  // another clan for this one, while a repeated request keeps its time and so its place in the
  // list.
  if (isBot(leader) || db.isEmbedded)
    join(db, player, request.clan);
  else if (!hasAsked)
    db.run("INSERT OR REPLACE INTO applicants (player, clan, asked) VALUES (?, ?, ?)", player, request.clan,
           db.now());
  return YES;
}

api::Result<api::AcceptClanMember> acceptMember(ServerDatabase& db, std::int64_t player,
                                                const api::AcceptClanMember& request) {
  const Membership membership = membershipOf(db, player);
  // Deputies may accept, too. The applicant must have asked this very clan; an application that
  // was withdrawn or moved to another clan gives NO.
  if (membership.post == Post::member || clanAskedBy(db, request.member) != membership.clan) return NO;
  join(db, request.member, membership.clan);
  return YES;
}

// Serves three purposes: a player withdraws an application, the leader turns down an applicant, or
// the leader expels a member.
api::Result<api::ExpelClanMember> expelMember(ServerDatabase& db, std::int64_t player,
                                              const api::ExpelClanMember& request) {
  // Checked before the posts, because everybody may withdraw. Without an application, the request
  // for oneself ends in NO below: an ordinary member isn't the leader, and the leader has a post.
  if (request.member == player && clanAskedBy(db, player)) {
    db.run("DELETE FROM applicants WHERE player = ?", player);
    return YES;
  }
  const Membership membership = membershipOf(db, player), other = membershipOf(db, request.member);
  if (membership.post != Post::leader) return NO;
  // The applicant stays in the old clan, so only the application is deleted. Members with a post
  // can't be expelled.
  if (clanAskedBy(db, request.member) == membership.clan)
    db.run("DELETE FROM applicants WHERE player = ?", request.member);
  else if (other.clan == membership.clan && other.post == Post::member)
    leave(db, request.member);
  else
    return NO;
  return YES;
}

// Reminds the clan of an application: moves it to the top of the list.
api::Result<api::JoinNotification> remindClan(ServerDatabase& db, std::int64_t player,
                                              const api::JoinNotification& request) {
  // The list is sorted by `asked`, so one less than the smallest value comes first. With 100, 200
  // and 300, a reminder from the last turns 300 into 99. Without an application to this clan, no
  // row matches and nothing changes.
  db.run(
      R"(UPDATE applicants
           SET asked = min(asked, (SELECT min(asked) - 1 FROM applicants WHERE clan = ?))
           WHERE player = ? AND clan = ?)",
      request.clan, player, request.clan);
  return api::Nothing{};
}

}

// The handlers are in an unnamed namespace, so other code reaches them only through this
// registration. The type of the request selects the handler.
static void addActions(Actions& actions) {
  actions.add<api::GetClanInfo>(getClanInfo);
  actions.add<api::AddClanPoints>(addClanPoints);
  actions.add<api::GetClanRatings>(getClanRatings);
  actions.add<api::FindClan>(findClan);
  actions.add<api::GetClanFullInfo>(getClanFullInfo);
  actions.add<api::NewClan>(newClan);
  actions.add<api::ChangeClanNew>(changeClan);
  actions.add<api::AcceptClanMember>(acceptMember);
  actions.add<api::ExpelClanMember>(expelMember);
  actions.add<api::JoinNotification>(remindClan);
}
const Feature CLANS{SCHEMA, addActions};

}
