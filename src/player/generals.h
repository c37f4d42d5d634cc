#pragma once
#include <array>
#include <string>
#include <vector>

#include "core/skills.h"
#include "player/player_module.h"
#include "store/columns.h"
#include "store/dict_units.h"
#include "store/table.h"

namespace player {

struct General {
  int id = 0;
  int dict_general_id = 0;
  int level = 1, wins = 0;
  std::array<int, core::SKILLS.size()> skill{};  // points on top of the dictionary's
  std::array<int, 3> gadget{};                   // `gadgets` rows; 0: empty
  COLUMNS("generals", dict_general_id, level, wins, skill, gadget)
};
struct GeneralEnable {  // rental; runs while time_end is later than now
  int id = 0;
  int general_id = 0;  // dictionary id
  int status = 1;
  Time time_start = 0, time_end = 0;
  COLUMNS("generals_enabled", general_id, status, time_start, time_end)
};
struct Gadget {
  int id = 0;
  int dict_gadget_id = 0;
  int count = 0;       // battles left
  int general_id = 0;  // row of the general who holds it; 0: in stock
  COLUMNS("gadgets", dict_gadget_id, count, general_id)
};
struct Reward {
  int id = 0;
  int reward_id = 0, status = 1;
  COLUMNS("rewards", reward_id, status)
};

// Generals, the gadgets that they carry into battles, and medals.
class Generals : PlayerModule {
 public:
  Generals(Player&, store::Store&);

  store::Table<General> generals;
  store::Table<GeneralEnable> generals_enabled;
  store::Table<Gadget> gadgets;
  store::Table<Reward> rewards;

  using Rates = std::array<int, core::SKILLS.size()>;  // points by skill; [0] is skill 1
  Rates currentGeneralRates(int unitId = 0) const;
  Rates currentGeneralRatesLocal(int unitId = 0) const;  // of gadgets alone
  Rates ratesOfGadgets(const General&, int unitId = 0) const;
  const General* currentGeneral() const { return generals.find(int(getSetting("current_general"))); }
  bool addGadgets(int dictGadgetId, int uses, int generalId = 0);
  bool processGadgets(bool isForced = false);  // one row for each kind of gadget
  bool activateGeneral(int dictGeneralId, double hours);
  static constexpr int REPEATED_REWARD = 4;  // the only medal a player may hold more than once
  bool addReward(int rewardId);
  struct Rank {
    const dict::MilitaryRank* row;
    std::string pic;
    int stars;  // 0 to 5 are lit
  };
  Rank getMilitaryRank(int stars) const;
  struct SkillValue {
    int skill;
    double percent;
  };
  // What a general of another player brings, by the points that the server tells for his 20 skills.
  std::vector<SkillValue> genGadgedInfluence(int dictGeneralId, const std::vector<int>& points) const;

  // Puts another general in command where the current one is gone or his service has ended, and clears spent
  // gadgets. Answers the row of the general who has earned a level-up, else 0.
  int checkGeneralLevelup();
  int levelupPoints(int generalId) const;  // points that a level-up gives him now
  int levelupGadget(int generalId);        // the gadget that comes with it, drawn once; 0: none
  // `skills`: one for each point that the player assigned; the other points go round the general's skills.
  bool applyLevelup(int generalId, const std::vector<int>& skills, int points);
  bool releaseGadgets(int generalId);  // back to the stock
  bool consumeGeneral();               // a battle begins: each gadget of the current general wears by one
};

}
