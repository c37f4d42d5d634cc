// The requests for the list of friends, invitations to become friends, and challenges.
#pragma once
#include "api/request.h"

namespace api {

struct Friend {
  std::int64_t id = 0;
  std::string name;
  int position = 0, wins = 0, avatar = 1;  // position: on the leaderboard
};
inline void fields(Fields& f, Friend& p) {
  f("id", p.id, 0)("name", p.name).maybe("position", p.position, 0).maybe("wins", p.wins, 0);
  f.maybe("avatar", p.avatar, 1, 100);
}

struct GetAllFriends {
  static constexpr std::string_view NAME = "getAllFriends";
  using Answer = std::vector<Friend>;
  int a = 1;
};
inline void fields(Fields& f, GetAllFriends& r) { f.maybe("a", r.a); }

struct FindPlayer {
  static constexpr std::string_view NAME = "findPlayer";
  struct Answer {
    std::int64_t player = 0;  // 0: not found
  };
  std::string name;
};
inline void fields(Fields& f, FindPlayer& r) { f("target_name", r.name); }
inline void fields(Fields& f, FindPlayer::Answer& a) { f("result", a.player, 0); }

// --- invitations

struct SendInvite {
  static constexpr std::string_view NAME = "sendInvite";
  struct Answer {
    enum Result { notFound = -1, refused = 0, sent = 1, sentBefore = 2 } result = refused;
  };
  std::string name;
};
inline void fields(Fields& f, SendInvite& r) { f("friend_name", r.name); }
inline void fields(Fields& f, SendInvite::Answer& a) { f("result", a.result); }

struct GetNewInvites {
  static constexpr std::string_view NAME = "getNewInvites";
  struct Invite {
    std::int64_t id = 0;
    bool isOwn = false;       // the player's own invitation was accepted; false: the player is invited
    bool isRewarded = false;  // the player gets medals for inviting `other`
    Friend other;
  };
  using Answer = std::vector<Invite>;
};
inline void fields(Fields& f, GetNewInvites::Invite& i) {
  constexpr std::string_view TYPES[] = {"in", "out"};
  f("id", i.id, 1).word("type", i.isOwn, TYPES).maybe("reward", i.isRewarded)("friend", i.other);
}

struct DeclineInvite {
  static constexpr std::string_view NAME = "declineInvite";
  static constexpr RequestOptions OPTIONS{.isRepeated = true};  // a lost refusal would count as a yes
  using Answer = Nothing;
  std::int64_t player = 0;  // the player who sent the invitation
};
inline void fields(Fields& f, DeclineInvite& r) { f("friend_id", r.player); }

struct ProcessReward {
  static constexpr std::string_view NAME = "processReward";
  struct Answer : YesNo {
    bool isRewarded = false;
  };
  std::int64_t invite = 0;
};
inline void fields(Fields& f, ProcessReward& r) { f("request_id", r.invite); }
inline void fields(Fields& f, ProcessReward::Answer& a) {
  f("result", a.result).maybe("reward", a.isRewarded);
}

// --- challenges

struct GetDuels {
  static constexpr std::string_view NAME = "getDuels";
  struct Enemy {
    std::string name;
    int clanFlag = 0, general = 1, stars = 0;
  };
  struct Duel {
    int result = 0;  // 1: the player beat `enemy`
    std::int64_t enemyId = 0;
    Enemy enemy;
    bool isWaiting = false;  // `enemy` is searching for the player now
  };
  struct Answer {
    std::vector<Duel> history, active;  // active: challenges that the player can accept
  };
};
inline void fields(Fields& f, GetDuels::Enemy& e) {
  f("name", e.name)
      .maybe("clan_flag", e.clanFlag, 0, 100)
      .maybe("avatar", e.general, 0)
      .maybe("stars", e.stars, 0);
}
inline void fields(Fields& f, GetDuels::Duel& d) {
  f.maybe("result", d.result)("target_id", d.enemyId, 1)("enemy_data", d.enemy)
      .maybe("is_waiting", d.isWaiting);
}
inline void fields(Fields& f, GetDuels::Answer& a) {
  f.maybe("history", a.history).maybe("active", a.active);
}

}
