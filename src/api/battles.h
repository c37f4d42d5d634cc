// The requests of online battles: search for an opponent, battle data, reports of the result, leaderboards,
// and the quests of the day.
#pragma once
#include "api/army.h"
#include "api/clans.h"
#include "api/players.h"
#include "core/texts.h"

namespace api {

constexpr int MOST_WINS = 10'000'000;

// --- before the battle

struct BattleGeneral {
  static constexpr int HIGHEST_LEVEL = 1000;  // higher ones are sent as this one
  int id = 1, level = 1;
  std::vector<int> skills;
  std::array<int, 3> gadgets{};  // ids in the dictionary; 0: an empty place
};
inline void fields(Fields& f, BattleGeneral& g) {
  f.maybe("id", g.id, 0, 1'000'000).maybe("level", g.level, 0, g.HIGHEST_LEVEL);
  f.maybe("skills", g.skills).maybe("gadgets", g.gadgets);
}

// What is kept about the last battle: the opponent in the setting last_enemy_army, and the player's own general
// in last_used_gadgets.
struct LastEnemy {
  BattleGeneral general;
  Army units;
};
inline void fields(Fields& f, LastEnemy& l) { f.packed("general", l.general).packed("units", l.units, 500); }
struct LastGeneral {
  BattleGeneral own;
};
inline void fields(Fields& f, LastGeneral& l) { f.packed("gadgets", l.own); }

// What an online battle counts for. The server's database contains these values. The first three are also in
// FindOpponent; the server finds out itself about the others.
enum class BattleKind { ordinary, clanWar, leadersWar, best, cup, challenge };
constexpr bool isForClan(BattleKind kind) {
  return kind == BattleKind::clanWar || kind == BattleKind::leadersWar;
}

// Seconds after which a client that is waiting for an opponent sends FindOpponent again.
constexpr int SHORTEST_WAIT = 25, LONGEST_WAIT = 35;

struct FindOpponent {
  static constexpr std::string_view NAME = "findOpponent";
  static constexpr RequestOptions OPTIONS{.isShort = true};
  struct Answer {
    std::int64_t battle = 0;
    bool isHost = false;
    bool isFake = false;  // the second player is a bot that runs on this device
    std::string key;      // secret part of the names of this battle's relay channels
  };
  int extra = 1;
  Army army;
  bool isBaseArmy = false;
  BattleKind kind = BattleKind::ordinary;
  BattleGeneral general;
  std::int64_t price = 0;
  int attempt = 1;
  std::int64_t target = 0;   // id of the wanted opponent; 0: anyone
  bool meetsFriend = false;  // prefers a challenger who is waiting for this player
};
inline void fields(Fields& f, FindOpponent& r) {
  f.maybe("extra", r.extra)
      .spelled("army", r.army, writeArmy, readArmy)
      .maybe("is_base_army", r.isBaseArmy)
      .maybe("is_war", r.kind, 0, 2);
  f.maybe("general", r.general)
      .maybe("price", r.price, 0)
      .maybe("try", r.attempt, 0)
      .maybe("target_id", r.target)
      .maybe("meets_friend", r.meetsFriend);
}
inline void fields(Fields& f, FindOpponent::Answer& a) {
  f("request_id", a.battle, 1)
      .maybe("is_server", a.isHost)
      .maybe("fake_battle", a.isFake)
      .maybe("key", a.key, 64);
}

struct CancelSearch {
  static constexpr std::string_view NAME = "cancelSearch";
  using Answer = Nothing;
};

struct GetBattleData {
  static constexpr std::string_view NAME = "getBattleData";
  struct Side {
    std::int64_t player = 0, price = 0;
    Army army;
    BattleGeneral general;
    PlayerCard card;
    // isBaseArmy: a ready-made army. isWar: the battle isForClan().
    bool isBaseArmy = false, isWar = false;
  };
  struct Answer {
    std::array<Side, 2> sides;  // the host's first
    int map = 0;
    std::string mapFile;
    std::int64_t seed = 0;    // of the random numbers that both devices share
    std::int64_t target = 0;  // the player whom the host wanted to meet, in a challenge or the cup; 0: anyone
    enum Type { zones = 1, hunt = 2 } type = zones;
    int tankHp = 0, tankTime = 0;  // 0: the default. tankTime: seconds until the super-heavy tank wins
    std::optional<int> tankDelay;
    enum Status { open = 0, running = 1, over = 2 } status = open;
    bool isSpared = false;  // the battle is over, and the server has stored no defeat of the player who asks
  };
  std::int64_t battle = 0;
};
inline void fields(Fields& f, GetBattleData& r) { f("battle_id", r.battle); }
inline void fields(Fields& f, GetBattleData::Answer& a) {
  for (std::size_t i = 0; i < a.sides.size(); ++i) {
    const std::string side = std::to_string(i + 1);
    GetBattleData::Side& one = a.sides[i];
    f("player_id" + side, one.player)
        .spelled("army" + side, one.army, writeArmy, readArmy)("player_data" + side, one.card);
    f.packed("general" + side, one.general).maybe("price" + side, one.price);
    f.maybe("is_base" + side, one.isBaseArmy).maybe("is_war" + side, one.isWar);
  }
  f("map_file", a.mapFile, 60)
      .maybe("seed", a.seed, 0)
      .maybe("map", a.map, 0)
      .maybe("target_id", a.target)
      .maybe("game_type", a.type, 1, 2);
  f.maybe("zevo_hp", a.tankHp, 0).maybe("zevo_time", a.tankTime, 0)("zevo_delay", a.tankDelay, 0);
  f.maybe("status", a.status, 0, 2).maybe("is_spared", a.isSpared);
}

struct GetEventForOnlineLevel {  // gets mission events for the developers' test battles
  static constexpr std::string_view NAME = "getEventForOnlineLevel";
  struct Event {
    int id = 0, kind = 0, from = 0, to = 0;
    std::vector<std::vector<int>> units;  // each entry: unit id, number of units
  };
  using Answer = std::vector<Event>;
  int type = 1, mission = 0;
};
inline void fields(Fields& f, GetEventForOnlineLevel& r) {
  f("random_type", r.type, 1, 4)("mission_id", r.mission);
}
inline void fields(Fields& f, GetEventForOnlineLevel::Event& e) {
  f("id", e.id)("event_type", e.kind)("zone_from", e.from)("zone_to", e.to)("units", e.units, 20, 2);
}

// --- leaderboards

enum class Period : std::uint8_t { day, month, total };
constexpr std::string_view PERIODS[] = {"daily", "month", "total"};

struct TopPlace {
  int place = 1, avatar = 1, wins = 0;
  bool isPremium = false;
  std::string name;
};
inline void fields(Fields& f, TopPlace& p) {
  f("id", p.place, 1, MOST_WINS)("name", p.name)("wins", p.wins, 0, MOST_WINS);
  f.maybe("avatar", p.avatar, 1, 100).maybe("is_premium", p.isPremium);
}

struct GetRating {
  static constexpr std::string_view NAME = "getRating";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  using Answer = std::vector<TopPlace>;
  Period type = Period::day;
};
inline void fields(Fields& f, GetRating& r) { f.word("type", r.type, PERIODS); }

struct GetMyRating {
  static constexpr std::string_view NAME = "getMyRating";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Standing {
    int rating = 0, wins = 0;  // rating: the player's place, from 1
  };
  struct Answer {
    std::string name;
    int avatar = 1;
    std::array<Standing, 3> standings;  // index: Period
  };
};
inline void fields(Fields& f, GetMyRating::Answer& a) {
  f("name", a.name).maybe("avatar", a.avatar, 1, 100);
  // The day's standing comes twice: here, and below as "rating_daily" and "wins_daily".
  f.maybe("id", a.standings[0].rating, 0).maybe("wins", a.standings[0].wins, 0);
  for (std::size_t i = 0; i < a.standings.size(); ++i) {
    const std::string period(PERIODS[i]);
    f.maybe("rating_" + period, a.standings[i].rating, 0, MOST_WINS);
    f.maybe("wins_" + period, a.standings[i].wins, 0, MOST_WINS);
  }
}

struct GetOnlinePlayers {
  static constexpr std::string_view NAME = "getOnlinePlayers";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Answer {
    int online = 0;
  };
};
inline void fields(Fields& f, GetOnlinePlayers::Answer& a) { f("online", a.online, 0); }

// --- quests of the day

struct GetMyQuests {
  static constexpr std::string_view NAME = "getMyQuests";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Quest {
    std::int64_t id = 0;
    int count = 1, done = 0;  // count: how much is needed
    int unit = 0, units = 1;  // the reward: a kind of unit, and how many of them
    std::map<std::string, std::string, std::less<>> texts;  // by language
    bool isReached() const { return done >= count; }
  };
  using Answer = std::vector<Quest>;
};
inline void fields(Fields& f, GetMyQuests::Quest& q) {
  constexpr int MOST = 1'000'000;
  f("id", q.id, 1)("mission_count", q.count, 1, MOST).maybe("mission_count_current", q.done, 0, MOST);
  f("reward_id", q.unit, 1, MOST)("reward_count", q.units, 1, 1000);
  for (const std::string_view language : core::LANGUAGES)
    f.maybe("text_" + std::string(language), q.texts[std::string(language)], 500);
}

struct GetQuestReward {
  static constexpr std::string_view NAME = "getQuestReward";
  static constexpr std::string_view CHANGED[] = {GetMyQuests::NAME};
  static constexpr RequestOptions OPTIONS{.invalidates = CHANGED};
  struct Answer : YesNo {
    int unit = 0, count = 0;
  };
  std::int64_t quest = 0;
};
inline void fields(Fields& f, GetQuestReward& r) { f("quest_id", r.quest); }
inline void fields(Fields& f, GetQuestReward::Answer& a) {
  f("result", a.result).maybe("reward_unit_id", a.unit, 0).maybe("reward_unit_count", a.count, 0, 1000);
}

// --- after the battle

// What a victory changes.
constexpr std::span<const std::string_view> STANDINGS =
    NAMES<GetMyRating, GetRating, GetMyQuests, GetTopTenInfo, GetClansListRoyal, GetClanPrizes,
          GetCurrentWarInfo, GetClanRatings>;

struct IWin {
  static constexpr std::string_view NAME = "iWin";
  static constexpr RequestOptions OPTIONS{.isRepeated = true, .refreshes = true, .invalidates = STANDINGS};
  using Answer = Nothing;
  std::int64_t enemy = 0;
  std::array<int, 3> kills{};  // enemy vehicles, infantry, guns
  std::map<int, int> units;    // own side at the start: unit id, number of units
  int map = 0;
  std::int64_t battle = 0;
};
inline void fields(Fields& f, IWin& r) {
  f.maybe("enemy_id", r.enemy).maybe("kills", r.kills, 0, 500).maybe("units", r.units, 500, 0, 1000);
  f.maybe("mission_id", r.map)("battle_id", r.battle);
}

// Reports a victory after the winner's connection was lost, or if the opponent never joined the battle. The
// server then stores no defeat of the opponent.
struct ICheated {
  static constexpr std::string_view NAME = "iCheated";
  static constexpr RequestOptions OPTIONS{.isRepeated = true, .invalidates = STANDINGS};
  using Answer = Nothing;
  IWin victory;
};
inline void fields(Fields& f, ICheated& r) { fields(f, r.victory); }

struct BotFail {  // reports a defeat by a bot, or by a player who may be offline
  static constexpr std::string_view NAME = "botFail";
  static constexpr RequestOptions OPTIONS{.isRepeated = true, .invalidates = STANDINGS};
  using Answer = Nothing;
  std::int64_t battle = 0;
};
inline void fields(Fields& f, BotFail& r) { f("battle_id", r.battle); }

struct ZevoFail {  // reports that the player has lost a hunt for the super-heavy tank
  static constexpr std::string_view NAME = "zevoFail";
  static constexpr RequestOptions OPTIONS{.isRepeated = true, .invalidates = STANDINGS};
  using Answer = Nothing;
  std::int64_t battle = 0;  // older games don't tell it
};
inline void fields(Fields& f, ZevoFail& r) { f.maybe("battle_id", r.battle); }

struct ResetWinsInRow {
  static constexpr std::string_view NAME = "resetWinsInRow";
  using Answer = Nothing;
};

}
