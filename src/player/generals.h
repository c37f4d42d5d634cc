// The player's generals, their gadgets and promotions, military ranks, and awards.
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
  std::array<int, core::SKILLS.size()> skill{};  // points in addition to the dictionary's
  std::array<int, 3> gadget{};                   // rows of `gadgets`; 0: an empty slot
  COLUMNS("generals", dict_general_id, level, wins, skill, gadget)
};
struct GeneralEnable {  // a rented general serves until time_end
  int id = 0;
  int general_id = 0;  // dictionary id
  int status = 1;
  Time time_start = 0, time_end = 0;
  COLUMNS("generals_enabled", general_id, status, time_start, time_end)
};
struct Gadget {
  int id = 0;
  int dict_gadget_id = 0;
  int count = 0;       // battles that are left
  int general_id = 0;  // row of the general who carries it; 0: in stock
  COLUMNS("gadgets", dict_gadget_id, count, general_id)
};
struct Reward {
  int id = 0;
  int reward_id = 0, status = 1;
  COLUMNS("rewards", reward_id, status)
};

class Generals : PlayerModule {
 public:
  Generals(Player&, store::Store&);

  store::Table<General> generals;
  store::Table<GeneralEnable> generals_enabled;
  store::Table<Gadget> gadgets;
  store::Table<Reward> rewards;

  using Rates = std::array<int, core::SKILLS.size()>;  // points by skill; [0] is skill 1
  Rates currentGeneralRates(int unitId = 0) const;
  Rates currentGeneralRatesLocal(int unitId = 0) const;  // only the points of gadgets
  Rates ratesOfGadgets(const General&, int unitId = 0) const;
  const General* currentGeneral() const { return generals.find(int(getSetting("current_general"))); }
  bool addGadgets(int dictGadgetId, int uses, int generalId = 0);
  bool processGadgets(bool isForced = false);  // merges gadgets of one kind into one row
  bool activateGeneral(int dictGeneralId, double hours);
  static constexpr int REPEATED_REWARD = 4;  // the only award that a player can have several times
  bool addReward(int rewardId);
  struct Rank {
    const dict::MilitaryRank* row;
    std::string pic;
    int stars;  // 0 to 5
  };
  Rank getMilitaryRank(int stars) const;
  struct SkillValue {
    int skill;
    double percent;
  };
  // The bonuses of another player's general, from the skill points that the server sends.
  std::vector<SkillValue> genGadgedInfluence(int dictGeneralId, const std::vector<int>& points) const;

  // Appoints the default general if the current one is missing or no longer rented, and removes used-up
  // gadgets. Returns the current general's row id if a promotion is due, else 0.
  int checkGeneralLevelup();
  int levelupPoints(int generalId) const;  // points that a promotion gives now
  int levelupGadget(int generalId);        // the gadget of a promotion, chosen at random once; 0: none
  // `skills`: one entry for each point that the player has assigned. The remaining points are spread over the
  // general's skills.
  bool applyLevelup(int generalId, const std::vector<int>& skills, int points);
  bool releaseGadgets(int generalId);  // returns the general's gadgets to the stock
  bool consumeGeneral();               // a battle begins: each gadget of the current general is used once
};

}
