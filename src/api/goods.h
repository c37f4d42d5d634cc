// The requests about gifts, bonuses, premium time, presents between players, and promo codes.
#pragma once
#include "api/request.h"

namespace api {

// --- gifts, bonuses and premium time

struct CheckGifts {
  static constexpr std::string_view NAME = "checkGifts";
  struct Gift {
    int building = 0, parts = 0;  // building: id in the dictionary
    std::string text;
    std::int64_t parcel = 0;  // number of the parcel with this gift; the client credits each parcel only once
  };
  using Answer = std::vector<Gift>;
};
inline void fields(Fields& f, CheckGifts::Gift& g) {
  f("building_id", g.building, 1)("parts", g.parts, 1, 1000)
      .maybe("text", g.text, 2000)
      .maybe("parcel", g.parcel, 0);
}

struct CheckDailyReward {
  static constexpr std::string_view NAME = "checkDailyReward";
  struct Answer {
    std::int64_t timeLeft = 0;  // s
  };
};
inline void fields(Fields& f, CheckDailyReward::Answer& a) { f.maybe("time_left", a.timeLeft, 0); }

struct GetDailyReward {
  static constexpr std::string_view NAME = "getDailyReward";
  using Answer = YesNo;
};

struct GetDailyBonus {
  static constexpr std::string_view NAME = "getDailyBonus";
  struct Answer : YesNo {
    // `count`: number of daily bonuses, including this one. `last`: time of this one, s since 1970.
    std::int64_t count = 0, last = 0;
  };
};
inline void fields(Fields& f, GetDailyBonus::Answer& a) {
  f("result", a.result).maybe("daily_bonus_count", a.count).maybe("daily_bonus_last", a.last);
}

struct GetTopBonus {
  static constexpr std::string_view NAME = "getTopBonus";
  struct Answer : YesNo {
    std::int64_t last = 0;  // when the player got this bonus, in s from now; negative: in the past
  };
};
inline void fields(Fields& f, GetTopBonus::Answer& a) {
  f("result", a.result).maybe("top_bonus_last", a.last);
}

struct GetPremium {
  static constexpr std::string_view NAME = "getPremium";
  static constexpr RequestOptions OPTIONS{.refreshes = true};
  struct Answer : YesNo {
    std::int64_t end = 0;
  };
  std::int64_t days = 0;
  // Names a purchase that is already paid, by its receipt. The server gives the time of an order once.
  static constexpr std::size_t LONGEST_ORDER = 12'000;
  std::string order;
  static constexpr std::int64_t MOST_DAYS = 3660;  // in one request
};
inline void fields(Fields& f, GetPremium& g) {
  f("days", g.days).maybe("order", g.order, GetPremium::LONGEST_ORDER);
}
inline void fields(Fields& f, GetPremium::Answer& a) {
  f.maybe("result", a.result).maybe("premium_end", a.end);
}

// The same for time that the player has already paid.
struct GetPaidPremium : GetPremium {
  static constexpr RequestOptions OPTIONS{.isRepeated = true, .refreshes = true};
};

// --- presents of other players

struct PresentGoods {
  int gadget = 0, unit = 0, general = 0;  // ids in the dictionary
};
inline void fields(Fields& f, PresentGoods& p) {
  f.maybe("gadget_id", p.gadget, 0).maybe("unit_id", p.unit, 0).maybe("general_id", p.general, 0);
}

struct SendPresent {
  static constexpr std::string_view NAME = "sendPresent";
  static constexpr RequestOptions OPTIONS{.refreshes = true};
  struct Answer : YesNo {
    // Who got it. If the first answer was lost, the player may type another name, but has paid for one present.
    std::string target;
  };
  PresentGoods goods;
  std::string target;  // a player's name
};
inline void fields(Fields& f, SendPresent& s) { f("present_data", s.goods)("target_name", s.target); }
inline void fields(Fields& f, SendPresent::Answer& a) {
  f("result", a.result).maybe("target_name", a.target);
}

struct CheckPresents {
  static constexpr std::string_view NAME = "checkPresents";
  struct Sender {
    std::string name;
    int stars = 0;
  };
  struct Present {
    std::int64_t id = 0;
    PresentGoods goods;
    Sender sender;
  };
  using Answer = std::vector<Present>;
};
inline void fields(Fields& f, CheckPresents::Sender& s) { f("name", s.name).maybe("stars", s.stars, 0); }
inline void fields(Fields& f, CheckPresents::Present& p) {
  f("id", p.id, 1)("sender_info", p.sender);
  fields(f, p.goods);
}

struct GetPresent {
  static constexpr std::string_view NAME = "getPresent";
  using Answer = YesNo;
  std::int64_t present = 0;
};
inline void fields(Fields& f, GetPresent& g) { f("present_id", g.present); }

// --- codes

struct GenPromo {
  static constexpr std::string_view NAME = "genPromo";
  struct Answer {
    std::string code;
    std::int64_t date = 0;
  };
  int target = 0, status = 1;  // target: the condition for the prize, an id in the dictionary (promo_targets)
  std::string prefix;
  int prize = 0, amount = 0;  // prize: an id in the dictionary (promo_prize_type)
  // Seconds for which the code is valid. 0: the player who requests the code can use it for ever, other
  // players for 30 days.
  std::int64_t time = 0;
};
inline void fields(Fields& f, GenPromo& g) {
  f("target_id", g.target).maybe("status", g.status);
  f("prefix", g.prefix)("prize_id", g.prize)("prize_number", g.amount)("time", g.time);
}
inline void fields(Fields& f, GenPromo::Answer& a) { f("code", a.code, 40)("activation_date", a.date, 1); }

struct CheckPromo {
  static constexpr std::string_view NAME = "checkPromo";
  static constexpr int MOST_PRIZES = 1'000'000;
  struct Answer {
    bool exists = false;  // also true for a code that is used or expired
    int status = 0, target = 0, prize = 0, amount = 0;
    std::int64_t date = 0, end = 0;
  };
  std::string code;
};
inline void fields(Fields& f, CheckPromo& c) { f("code", c.code); }
inline void fields(Fields& f, CheckPromo::Answer& a) {
  f("is_valid", a.exists)
      .maybe("status", a.status)
      .maybe("target_id", a.target, 0)
      .maybe("prize_id", a.prize, 0);
  f.maybe("prize_count", a.amount, 0, CheckPromo::MOST_PRIZES)
      .maybe("activation_date", a.date, 0)
      .maybe("date_to", a.end, 0);
}

struct UpdatePromo {
  static constexpr std::string_view NAME = "updatePromo";
  struct Answer {
    bool isValid = false;
  };
  std::string code;
  enum Status {
    fresh = 1,  // the code's first status; not for requests
    active,     // reserves the code for the player who sends the request
    closed      // the player takes the prize
  } status = active;
};
inline void fields(Fields& f, UpdatePromo& u) {
  f("code", u.code)("status", u.status, UpdatePromo::active, UpdatePromo::closed);
}
inline void fields(Fields& f, UpdatePromo::Answer& a) { f("is_valid", a.isValid); }

}
