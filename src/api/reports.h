// Reports for the operator's statistics: missions, quests, lessons and purchases.
#pragma once
#include "api/request.h"

namespace api {

struct SendStats {
  static constexpr std::string_view NAME = "sendStats";
  using Answer = Nothing;
  int mission = 0;
  std::string what;  // started, completed, lose, replays, leave
};
inline void fields(Fields& f, SendStats& s) { f("mission_id", s.mission)("field_name", s.what, 20); }

struct SendQuestStats {
  static constexpr std::string_view NAME = "sendQuestStats";
  using Answer = Nothing;
  int quest = 0;
  std::string what;  // started, failed, completed
};
inline void fields(Fields& f, SendQuestStats& s) { f("quest_id", s.quest)("field_name", s.what, 20); }

struct SendStatsHelp {
  static constexpr std::string_view NAME = "sendStatsHelp";
  using Answer = Nothing;
  int help = 0;  // number of the lesson that was shown
};
inline void fields(Fields& f, SendStatsHelp& s) { f("help_id", s.help); }

struct LastTutorialStep2 {
  static constexpr std::string_view NAME = "last_tutorial_step2";
  using Answer = Nothing;
};

struct UnitStats {
  static constexpr std::string_view NAME = "unitStats";
  using Answer = Nothing;
  int mission = 0;
  std::vector<std::array<int, 2>> units;  // kind and count of the army's units at the start
};
inline void fields(Fields& f, UnitStats& u) { f("mission_id", u.mission)("units", u.units, 500); }

struct GoalStats {
  static constexpr std::string_view NAME = "goalStats";
  using Answer = Nothing;
  int mission = 0;
  std::vector<int> goals;  // 1: reached
};
inline void fields(Fields& f, GoalStats& g) { f("mission_id", g.mission)("goals", g.goals); }

struct SendAItype {
  static constexpr std::string_view NAME = "sendAItype";
  using Answer = Nothing;
  std::string type;
  std::int64_t battle = 0;
};
inline void fields(Fields& f, SendAItype& s) { f("ai_type", s.type)("battle_id", s.battle); }

struct PurchaseDone {
  static constexpr std::string_view NAME = "purchaseDone";
  static constexpr RequestOptions OPTIONS{.refreshes = true};  // so that the purchase is in a backup soon
  using Answer = Nothing;
  std::string product, placement;  // product: its key; placement: the window that offered it
};
inline void fields(Fields& f, PurchaseDone& p) { f("product", p.product).maybe("placement", p.placement); }

struct LogPurchase {
  static constexpr std::string_view NAME = "logPurchase";
  using Answer = Nothing;
  std::string purchase, receipt;
};
inline void fields(Fields& f, LogPurchase& p) { f("purchase", p.purchase)("receipt", p.receipt, 10'000); }

}
