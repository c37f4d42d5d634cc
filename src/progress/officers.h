// Whom the player may send into battle, and what his generals carry.
#pragma once
#include "core/texts.h"
#include "data/data.h"

namespace progress {

struct Officer {  // a line of the list
  const data::dict::General* meta;
  int general = 0;            // the player's row; 0: he isn't in service
  bool isLocked = false;      // waits for a greater headquarters
  data::Time serviceEnd = 0;  // of one who serves for a time only
};
std::vector<Officer> listOfficers(const data::Data&);
// Those who cost nothing join by themselves; who has served his time leaves his gadgets in the stock.
bool muster(data::Data&);
// False: he isn't for sale, or the player can't pay.
bool hire(data::Data&, int dictGeneralId);

bool giveGadget(data::Data&, int general, int slot, int gadget);  // slot 0 to 2, which must be empty
bool takeGadget(data::Data&, int general, int slot);
bool takeAllGadgets(data::Data&);  // from all generals

struct Skill {
  int number;                          // 1 to 20
  int own = 0, learned = 0, worn = 0;  // points: from the start, by promotion, by gadgets
  double percent() const;
};
std::vector<Skill> skillsOf(const data::Data&, const data::dict::General&,
                            const data::General* row = nullptr);
std::string percentText(double);  // "+1.5%"

}
