// Requests about clans: lists of clans, their members and levels, wars and awards.
#pragma once
#include "api/request.h"
#include "core/format.h"
#include "core/kinds.h"

namespace api {

constexpr int CLAN_MEMBERS = 30;  // the most that a clan can have, including players who ask to join
constexpr int CLAN_POSTS = 3;     // leader, first and second deputy
constexpr int LOGOS = 28;         // logos for clans: coats of arms and flags
// In seconds. A clan above level 1 loses a level if it gains none in this time.
constexpr std::int64_t CLAN_LEVEL_TIME = 3 * core::DAY;

// --- lists of clans

struct Leader {
  std::int64_t id = 0;  // 0: the post is free
  std::string name, flag;
  int avatar = 1;
};
inline void fields(Fields& f, Leader& l) {
  f.maybe("id", l.id, 0).maybe("name", l.name).maybe("flag", l.flag, 8).maybe("avatar", l.avatar, 1, 100);
}

struct ClanPlace {
  std::int64_t clan = 0;
  int place = 0;
  std::string name;
  int flag = 1;  // number of the clan's logo
  Leader leader;
  int points = 0, members = 0, wins = 0;
  std::vector<int> cups;  // how many gold, silver and bronze cups; empty: none
};
inline void fields(Fields& f, ClanPlace& c) {
  f("clan_id", c.clan, 1)("name", c.name).maybe("id", c.place, 0).maybe("flag", c.flag, 1, LOGOS);
  f.maybe("leader_info", c.leader).maybe("points", c.points, 0).maybe("members", c.members, 0);
  f.maybe("wins", c.wins, 0).maybe("cups", c.cups, 3, 0);
}

struct GetClanRatings {
  static constexpr std::string_view NAME = "getClanRatings";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Answer {
    std::vector<ClanPlace> daily, weekly, total;
  };
};
inline void fields(Fields& f, GetClanRatings::Answer& a) {
  f.maybe("daily", a.daily).maybe("weekly", a.weekly).maybe("total", a.total);
}

struct FindClan {
  static constexpr std::string_view NAME = "findClan";
  struct Answer {
    int result = 0;  // above 0: the clan exists
    std::optional<ClanPlace> clan;
  };
  std::string name;
};
inline void fields(Fields& f, FindClan& r) { f("target_name", r.name); }
inline void fields(Fields& f, FindClan::Answer& a) { f("result", a.result)("clan_data", a.clan); }

// --- one clan

// A member's reward for a victory depends on the clan's level and specialization. The specializations are
// called lines: 1 power (units), 2 wisdom (gadgets), 3 wealth (coins, steel or soldiers).
struct ClanLevel {
  struct Prize {
    int id = 0, number = 0;
  };
  int level = 1, neededPoints = 1;  // a clan rises to the next level when one line has neededPoints
  std::array<Prize, 3> prizes;      // by line
};
inline void fields(Fields& f, ClanLevel& l) {
  f.maybe("level", l.level, 0, 1000)("need_wins", l.neededPoints, 1);
  for (std::size_t i = 0; i < l.prizes.size(); ++i) {
    const std::string line = "prize_type_" + std::to_string(i + 1);
    f.maybe(line, l.prizes[i].id, 0).maybe(line + "_number", l.prizes[i].number, 0);
  }
}

struct ClanGrowth {
  int flag = 1, line = 1;
  std::array<int, 3> points{};
  ClanLevel level, next;
  std::int64_t levelSince = 0;  // Unix time; the clan keeps the level for CLAN_LEVEL_TIME
};
inline void fields(Fields& f, ClanGrowth& g) {
  f.maybe("flag", g.flag, 1, LOGOS)("current_prize_type", g.line, 1, 3);
  for (std::size_t i = 0; i < g.points.size(); ++i)
    f("prize_type" + std::to_string(i + 1) + "_number", g.points[i], 0);
  f("clan_level_data", g.level).maybe("clan_level_data_next", g.next).maybe("prize_date", g.levelSince, 0);
}

struct GetClanInfo {
  static constexpr std::string_view NAME = "getClanInfo";
  using Answer = ClanGrowth;
  std::int64_t clan = 0;
};
inline void fields(Fields& f, GetClanInfo& r) { f("clan_id", r.clan); }

struct Member {
  std::int64_t id = 0;  // 0: not a player, but a vacant post of leader or deputy
  std::string name, flag;
  int avatar = 1, wins = 0;
  bool isPremium = false, isPending = false;  // isPending: the player asks to join
  int daysAway = 0;
};
inline void fields(Fields& f, Member& m) {
  f.maybe("id", m.id, 0).maybe("name", m.name).maybe("flag", m.flag, 8).maybe("avatar", m.avatar, 1, 100);
  f.maybe("wins", m.wins, 0).maybe("is_premium", m.isPremium).maybe("is_pending", m.isPending);
  f.maybe("days_away", m.daysAway, 0, 100'000);
}

struct GetClanFullInfo {
  static constexpr std::string_view NAME = "getClanFullInfo";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Answer {
    std::int64_t id = 0;
    std::string name;
    std::vector<Member> members;     // leader, first and second deputy; then all others
    std::int64_t nextLeaderWar = 0;  // seconds until the next war for the posts; 0: the war is running
    std::array<Leader, CLAN_POSTS> leaders;  // the players who hold the posts
    ClanGrowth growth;
    // Whether somebody asks to join, and the player holds a post and so decides on them.
    bool awaits(std::int64_t player) const {
      return std::ranges::count(leaders, player, &Leader::id) > 0 &&
             std::ranges::count(members, true, &Member::isPending) > 0;
    }
  };
  std::int64_t clan = 0;
};
inline void fields(Fields& f, GetClanFullInfo& r) { f("clan_id", r.clan); }
inline void fields(Fields& f, GetClanFullInfo::Answer& a) {
  f("id", a.id, 1)("name", a.name)("members_list", a.members).maybe("next_leader_war", a.nextLeaderWar, 0);
  for (std::size_t i = 0; i < a.leaders.size(); ++i) f.maybe("leader_" + std::to_string(i + 1), a.leaders[i]);
  fields(f, a.growth);
}

// --- membership

constexpr std::string_view CLAN_ANSWERS[] = {GetClanRatings::NAME, GetClanFullInfo::NAME,
                                             "getCurrentWarInfo"};

struct NewClan {
  static constexpr std::string_view NAME = "newClan";
  static constexpr RequestOptions OPTIONS{.savesFirst = true, .refreshes = true, .invalidates = CLAN_ANSWERS};
  struct Answer {
    enum Result { taken = -1, refused = 0, founded = 1 } result = refused;  // taken: a clan has this name
  };
  int flag = 1;
  std::string name;
};
inline void fields(Fields& f, NewClan& r) { f("flag", r.flag, 1, LOGOS)("name", r.name); }
inline void fields(Fields& f, NewClan::Answer& a) { f("result", a.result); }

struct ChangeClanNew {
  static constexpr std::string_view NAME = "changeClanNew";
  static constexpr RequestOptions OPTIONS{.savesFirst = true, .refreshes = true, .invalidates = CLAN_ANSWERS};
  using Answer = YesNo;
  std::int64_t clan = 0;
};
inline void fields(Fields& f, ChangeClanNew& r) { f("clan_id", r.clan); }

struct AcceptClanMember {
  static constexpr std::string_view NAME = "acceptClanMember";
  static constexpr RequestOptions OPTIONS{.invalidates = CLAN_ANSWERS};
  using Answer = YesNo;
  std::int64_t member = 0;
};
inline void fields(Fields& f, AcceptClanMember& r) { f("member_id", r.member); }

struct ExpelClanMember {  // also withdraws the player's own request to join
  static constexpr std::string_view NAME = "expelClanMember";
  static constexpr RequestOptions OPTIONS{.invalidates = CLAN_ANSWERS};
  using Answer = YesNo;
  std::int64_t member = 0;
};
inline void fields(Fields& f, ExpelClanMember& r) { f("member_id", r.member); }

struct JoinNotification {  // moves the player's request to the top of the clan's list of requests to join
  static constexpr std::string_view NAME = "joinNotification";
  using Answer = Nothing;
  std::int64_t clan = 0;
};
inline void fields(Fields& f, JoinNotification& r) { f("clan_id", r.clan); }

struct AddClanPoints {
  static constexpr std::string_view NAME = "addClanPoints";
  static constexpr RequestOptions OPTIONS{.invalidates = CLAN_ANSWERS};
  using Answer = Nothing;
  std::vector<int> points;  // for each point, the specialization that it supports, 1 to 3 (see ClanLevel)
};
inline void fields(Fields& f, AddClanPoints& r) { f("points", r.points, 100, 1, 3); }

// --- wars

// Values of the setting `battle_type`. USUAL_WAR: clans fight, or the members of each clan for its posts.
constexpr int USUAL_WAR = 1, SUPER_CLAN_WAR = 2, BATTLE_OF_THE_BEST = 3;

struct ServerPrize {
  enum Type { unit = 1, building, gadget, medal } type = unit;
  int id = 0, count = 1;
};
inline void fields(Fields& f, ServerPrize& p) {
  f("prize_unit_type", p.type, 1, 4)
      .maybe("prize_unit_id", p.id, 0)
      .maybe("prize_unit_count", p.count, 0, 1000);
}

struct GetCurrentWarInfo {
  static constexpr std::string_view NAME = "getCurrentWarInfo";
  static_assert(NAME == CLAN_ANSWERS[2], "it tells the place of the player's clan");
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Standing {
    std::int64_t clan = 0;
    int position = 0, wins = 0, winRate = 0;
  };
  struct Answer {
    bool isRunning = false;
    std::int64_t start = 0, end = 0;  // seconds from now
    std::optional<Standing> own;      // position and wins of the player's clan; winRate of the player
    std::string winner;               // name of the clan that won the last clan war
    std::optional<ServerPrize> prize;
    void pass(std::int64_t seconds) {
      api::pass(start, seconds);
      api::pass(end, seconds);
    }
  };
};
inline void fields(Fields& f, GetCurrentWarInfo::Standing& s) {
  f.maybe("clan_id", s.clan, 0).maybe("position", s.position, 0).maybe("wins", s.wins, 0);
  f.maybe("winrate", s.winRate, 0, 100);
}
inline void fields(Fields& f, GetCurrentWarInfo::Answer& a) {
  f("status", a.isRunning).maybe("war_start", a.start).maybe("war_end", a.end);
  f("player_clan_data", a.own).maybe("winner_name", a.winner);
  f("prize", a.prize);
}

struct GetClanPrizes {  // the best clans in the running clan war, and the prizes for their places
  static constexpr std::string_view NAME = "getClanPrizes";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Step {  // a prize for a number of points; the first step without a type ends the list
    std::optional<int> type, id, points;  // type: a ServerPrize::Type; points: what the clan needs
  };
  struct Place {
    std::array<Step, 10> steps;
  };
  struct Clan {
    int flag = 1;
    std::string name;
  };
  struct Racer {
    int wins = 0, points = 0;
    Clan clan;
  };
  struct Answer {
    std::vector<Place> prizes;  // by place, from the first
    std::vector<Racer> clans;   // the best clan first
  };
  std::optional<std::int64_t> clan;  // the player's clan, if they have one
};
inline void fields(Fields& f, GetClanPrizes& r) { f("clan_id", r.clan); }
inline void fields(Fields& f, GetClanPrizes::Place& p) {
  for (std::size_t i = 0; i < p.steps.size(); ++i) {
    const std::string step = "result_" + std::to_string(i + 1);
    f(step + "_type", p.steps[i].type, 1, 4)(step + "_id", p.steps[i].id, 0);
    f(step + "_number", p.steps[i].points, 0);
  }
}
inline void fields(Fields& f, GetClanPrizes::Clan& c) {
  f.maybe("flag", c.flag, 1, LOGOS).maybe("name", c.name);
}
inline void fields(Fields& f, GetClanPrizes::Racer& r) {
  f.maybe("wins", r.wins, 0).maybe("points", r.points, 0)("info", r.clan);
}
inline void fields(Fields& f, GetClanPrizes::Answer& a) {
  f.maybe("prizes", a.prizes).maybe("clans", a.clans);
}

struct GetClansListRoyal {  // the war in which members of a clan fight for the posts of leader and deputies
  static constexpr std::string_view NAME = "getClansListRoyal";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Fighter {
    int place = 0, avatar = 1, wins = 0;
    std::string flag, name;
  };
  struct Battle {
    int flag = 1;
    std::string name;
    std::vector<Fighter> members;
  };
  // Contains only the player's clan. Empty: the player has no clan, or there is no such war now.
  using Answer = std::vector<Battle>;
  std::int64_t clan = 0;
};
inline void fields(Fields& f, GetClansListRoyal& r) { f("clan_id", r.clan); }
inline void fields(Fields& f, GetClansListRoyal::Fighter& r) {
  f("name", r.name).maybe("rating_in_clan", r.place, 0).maybe("avatar", r.avatar, 1, 100);
  f.maybe("flag", r.flag, 8).maybe("wins", r.wins, 0);
}
inline void fields(Fields& f, GetClansListRoyal::Battle& b) {
  f.maybe("flag", b.flag, 1, LOGOS)("name", b.name)("members_list", b.members);
}

struct GetTopTenInfo {  // the battle of the best
  static constexpr std::string_view NAME = "getTopTenInfo";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Clan {
    std::int64_t id = 0;
    std::string name;
    int flag = 1;
  };
  struct Fighter {
    std::int64_t id = 0;
    int avatar = 1, wins = 0;
    std::string name;
    std::optional<Clan> clan;
  };
  struct Answer {
    std::vector<Fighter> participants;  // the best first
  };
  std::int64_t clan = 0;
};
inline void fields(Fields& f, GetTopTenInfo& r) { f("clan_id", r.clan); }
inline void fields(Fields& f, GetTopTenInfo::Clan& c) {
  f("id", c.id, 0).maybe("name", c.name).maybe("flag", c.flag, 1, LOGOS);
}
inline void fields(Fields& f, GetTopTenInfo::Fighter& r) {
  f("id", r.id, 0)("name", r.name).maybe("avatar", r.avatar, 1, 100).maybe("wins", r.wins, 0);
  f("clan_info", r.clan);
}
inline void fields(Fields& f, GetTopTenInfo::Answer& a) { f("participants", a.participants); }

// --- awards

struct CheckRewardsNew {
  static constexpr std::string_view NAME = "checkRewardsNew";
  struct Answer {
    std::vector<ServerPrize> rewards;  // empty: no award now
    core::Contest contest = core::Contest::leadersWar;
    int place = 1;  // decides the prize
    // The place that the player reached, if it isn't `place`. For example, if only three members have won
    // battles in a leaders' war, the best of the three gets the prize of place 8, except on the server inside the
    // game.
    std::optional<int> reached;
  };
};
inline void fields(Fields& f, CheckRewardsNew::Answer& a) {
  f.maybe("rewards", a.rewards)
      .maybe("battle_type", a.contest, 0, core::CONTESTS - 1)
      .maybe("clan_place", a.place, 1, 1000);
  f.maybe("place_reached", a.reached, 1, 1000);
}

struct GetRewardNew {
  static constexpr std::string_view NAME = "getRewardNew";
  using Answer = YesNo;
};

}
