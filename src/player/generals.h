// The player's generals, their gadgets and promotions, military ranks, and decorations.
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
struct GeneralRental {  // a rented general serves until time_end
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
struct Reward {  // a decoration
  int id = 0;
  int reward_id = 0, status = 1;
  COLUMNS("rewards", reward_id, status)
};

class Generals : PlayerModule {
 public:
  Generals(Player&, store::Store&);

  store::Table<General> generals;
  store::Table<GeneralRental> generals_enabled;
  store::Table<Gadget> gadgets;
  store::Table<Reward> rewards;

  using SkillPoints = std::array<int, core::SKILLS.size()>;  // points by skill; [0] is skill 1
  SkillPoints currentSkillPoints() const;
  SkillPoints gadgetPoints(const General&) const;
  const General* currentGeneral() const { return generals.find(int(getSetting("current_general"))); }
  [[nodiscard]] bool addGadgets(int dictGadgetId, int uses, int generalId = 0);
  [[nodiscard]] bool rentGeneral(int dictGeneralId, double hours);
  static constexpr int REPEATED_REWARD = 4;  // the only decoration that a player can have several times
  [[nodiscard]] bool addReward(int rewardId);
  struct Rank {
    const dict::MilitaryRank* row;
    std::string pic;
    int stars;  // how many of the rank's five stars are lit: 0 to 4
  };
  Rank getMilitaryRank(int stars) const;
  struct SkillValue {
    int skill;
    double bonus;
  };
  // The bonus for each skill of a general. `points`: the points for skill 1, skill 2, and so on.
  std::vector<SkillValue> skillBonuses(int dictGeneralId, const std::vector<int>& points) const;

  // Appoints the default general if there is no current general, or if the current one's rental has ended.
  // Returns the row id of a general with enough victories for a promotion, or 0. It is the general who was
  // current before this call, or one whose rental has ended: that promotion may still be due, because the player
  // left the base before its news.
  int updateCurrentGeneral();
  bool isCommanderNew = false;  // the default general has replaced a rented one, and the player wasn't told
  static constexpr int MOST_POINTS = 20;     // that promotions can add to one skill
  int promotionPoints(int generalId) const;  // skill points: 3 with premium, else 1; fewer if skills are full
  int drawPromotionGadget(int generalId);    // dictionary id of the random gadget for the promotion; 0: none
  // `assigned`: which skill gets each point that the player has assigned. The remaining points go to the
  // general's skills in turn.
  [[nodiscard]] bool promote(int generalId, const std::vector<int>& assigned, int points);
  [[nodiscard]] bool releaseGadgets(int generalId);  // returns the general's gadgets to the stock
  [[nodiscard]] bool useGadgets();    // a battle begins: each gadget of the current general is used once
  [[nodiscard]] bool countVictory();  // the current general has won a battle

 private:
  bool isRentalOver(const General&) const;
  void appointDefaultGeneral();
};

}
