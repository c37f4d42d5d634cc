// Requests about the player's account: registration, data, name, photo, push notifications, backup.
#pragma once
#include "api/request.h"
#include "core/app_store_products.h"

namespace api {

struct RegisterUser {
  static constexpr std::string_view NAME = "registerUser";
  static constexpr RequestOptions OPTIONS{.isEarly = true};
  struct Answer {
    std::int64_t id = 0;
    std::string secret;  // proves the player's identity from now on
    std::optional<int> registered, logo;
  };
  std::string lang;
};
inline void fields(Fields& f, RegisterUser& r) { f.maybe("lang", r.lang); }
inline void fields(Fields& f, RegisterUser::Answer& a) {
  f("id", a.id, 2).maybe("secret", a.secret)("registered", a.registered, 0)("logo", a.logo, 0);
}

struct Launch {
  static constexpr std::string_view NAME = "launch";
  using Answer = Nothing;
  int a = 1;
};
inline void fields(Fields& f, Launch& l) { f.maybe("a", l.a); }

// Values in the answer to getMyData. The game stores each of them in the setting of the same name. If an
// answer lacks a value, its setting stays as it is.
constexpr std::array FACTS = std::to_array<std::string_view>({
    "online_wins",
    "online_loses",
    "online_loses_in_row",
    "online_battles",
    "is_premium",
    "clan_id",
    "clan_id_temp",
    "premium_end",
    "is_banned",
    "avatar",
    "lock_username",
    "rename_pending",
    "game_version_min",
    "player_leadership",
    "last_rating",
    "royal_wins",
    "opponent_id",
    "stars",
    "daily_bonus_count",
    "daily_bonus_last",
    "allow_load",
    "new_poll",
    "strike_until",
    "is_password_set",
    "battle_type",
    "today_wins",
    "zevo_building",
    "tournament_active",
    "tournament_id",
    "tournament_participation",
    "top_1_wins",
    "top_50_wins",
    "top_100_wins",
    "top_200_wins",
    "top_wins",
    "top_position",
});
struct Fact {
  consteval Fact(const char* name)
      : index(std::size_t(std::ranges::find(FACTS, std::string_view(name)) - FACTS.begin())) {
    if (index == FACTS.size()) throw "there is no such fact";
  }
  std::size_t index;
};

struct GetMyData {
  static constexpr std::string_view NAME = "getMyData";
  struct Answer {
    std::array<std::optional<std::int64_t>, FACTS.size()> facts;
    std::optional<std::int64_t>& operator[](Fact fact) { return facts[fact.index]; }
    std::int64_t of(Fact fact) const { return facts[fact.index].value_or(0); }

    std::int64_t serverTime = 0;
    // In seconds from now; negative: in the past. `warEnd`: the end of the war that is running, of any kind;
    // `clanWarStart`: the start of the running or next clan war.
    std::int64_t warEnd = 0, clanWarStart = 0, topBonusLast = 0;
    // Seconds until the current stage of the cup ends. 0 if the cup is over, or if battles of the previous
    // stage are still running.
    std::int64_t cupStageEnd = 0;
    std::optional<std::int64_t> onlineWinsInRow, lastWarWinner, currentWar;
    std::string name;                   // the name that the player has chosen, if any
    std::optional<std::string> secret;  // a new secret, if the player had none
  };
};
inline void fields(Fields& f, GetMyData::Answer& a) {
  for (std::size_t i = 0; i < FACTS.size(); ++i) f(FACTS[i], a.facts[i]);
  f("server_time", a.serverTime)("clan_war_start", a.clanWarStart)("clan_war_end", a.warEnd);
  f("top_bonus_last", a.topBonusLast)("tournament_start", a.cupStageEnd);
  f("online_wins_in_row", a.onlineWinsInRow, 0)("last_war_winner", a.lastWarWinner)("current_war",
                                                                                    a.currentWar);
  f.maybe("name", a.name)("secret", a.secret);
}

struct RenameRequest {
  static constexpr std::string_view NAME = "renameRequest";
  static constexpr std::string_view CHANGED[] = {"getMyRating", "getRating", "getClanFullInfo",
                                                 "getClanRatings", "getClansListRoyal"};
  static constexpr RequestOptions OPTIONS{.invalidates = CHANGED};
  struct Answer {
    enum Result { taken = -1, refused = 0, given = 1 } result = refused;
  };
  std::string newName;
};
inline void fields(Fields& f, RenameRequest& r) { f("new_name", r.newName); }
inline void fields(Fields& f, RenameRequest::Answer& a) { f("result", a.result); }

struct IWantBan {  // reports that the device's clock is over two days off; the server bans nobody for that
  static constexpr std::string_view NAME = "iWantBan";
  using Answer = Nothing;
};

struct SetUserPhoto {
  static constexpr std::string_view NAME = "setUserPhoto";
  using Answer = Nothing;
  std::string url;
};
inline void fields(Fields& f, SetUserPhoto& s) { f("url", s.url, 1000); }

// --- how the player found and opened the game

struct SetReferer {
  static constexpr std::string_view NAME = "setReferer";
  static constexpr RequestOptions OPTIONS{.isEarly = true};
  using Answer = Nothing;
  std::string referer;
};
inline void fields(Fields& f, SetReferer& s) { f("referer", s.referer, 1000); }

struct SetAdID {
  static constexpr std::string_view NAME = "setAdID";
  static constexpr RequestOptions OPTIONS{.isEarly = true};
  using Answer = Nothing;
  std::string did, adid, deeplink;  // id of the device, advertising id, address that opened the game
};
inline void fields(Fields& f, SetAdID& s) {
  f.maybe("did", s.did).maybe("adid", s.adid).maybe("deeplink", s.deeplink, 1000);
}

struct OpenAppParams {
  static constexpr std::string_view NAME = "openAppParams";
  using Answer = Nothing;
  std::string notification;
};
inline void fields(Fields& f, OpenAppParams& o) { f("notification", o.notification, 1000); }

// --- reminders: push notifications from the server

struct ClearUserNotifications {
  static constexpr std::string_view NAME = "clearUserNotifications";
  using Answer = Nothing;
};

struct AddUserNotification {
  static constexpr std::string_view NAME = "addUserNotification";
  static constexpr RequestOptions OPTIONS{.isShort = true};
  using Answer = Nothing;
  std::string notification;
  std::int64_t seconds = 0;  // from now
  int type = 1;
};
inline void fields(Fields& f, AddUserNotification& a) {
  f("notification", a.notification, 1000)("timeVal", a.seconds).maybe("Type", a.type);
}

struct AddMultipleUserNotifications {
  static constexpr std::string_view NAME = "addMultipleUserNotifications";
  static constexpr RequestOptions OPTIONS{.isShort = true};
  using Answer = Nothing;
  std::string notification, seconds;  // seconds: from now, such as "3600,90000"
  int type = 1;
};
inline void fields(Fields& f, AddMultipleUserNotifications& a) {
  f("notification", a.notification, 1000)("timeVals", a.seconds, 1000).maybe("Type", a.type);
}

// --- backup

constexpr std::size_t LONGEST_BACKUP = 8 << 20;

struct SetPassword {
  static constexpr std::string_view NAME = "setPassword";
  using Answer = Nothing;
  std::string password;  // MD5 hash of the typed password, in hexadecimal
};
inline void fields(Fields& f, SetPassword& s) { f("password", s.password); }

struct SaveGame {
  static constexpr std::string_view NAME = "saveGame";
  using Answer = Nothing;
  std::string gamedata;  // JSON
};
inline void fields(Fields& f, SaveGame& s) { f("gamedata", s.gamedata, LONGEST_BACKUP); }

struct LoadGame {
  static constexpr std::string_view NAME = "loadGame";
  static constexpr RequestOptions OPTIONS{.longest = 2 * LONGEST_BACKUP};
  struct Answer {
    int result = 0;
    std::string saveData;  // JSON
    std::int64_t id = 0;   // of the backup's player; the client continues as that player
    std::string secret;
    std::vector<core::Purchase> purchases;  // newest first; the backup may lack some
    int edition = 0;  // not 0: the backup is of another edition, and `saveData` is empty
  };
  std::string login, password;
};
inline void fields(Fields& f, LoadGame& l) { f("login", l.login)("password", l.password); }
inline void fields(Fields& f, core::Purchase& p) {
  f("receipt", p.receipt, 12'000)("key", p.key)("goods", p.goods, 12'000);
}
inline void fields(Fields& f, LoadGame::Answer& a) {
  f("result", a.result).raw("save_data", a.saveData).maybe("id", a.id, 0).maybe("secret", a.secret);
  f.maybe("purchases", a.purchases).maybe("edition", a.edition, 0, 3);
}

}
