// Whom the player may send into battle, and what his generals carry.
#pragma once
#include "core/texts.h"
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace progress {

struct GeneralEntry {  // a line of the list
  const store::dict::General* meta;
  int general = 0;              // the player's row; 0: he isn't in service
  bool isLocked = false;        // waits for a greater headquarters
  player::Time serviceEnd = 0;  // of one who serves for a time only
};
std::vector<GeneralEntry> listGenerals(const player::Player&);
// Those who cost nothing join by themselves; who has served his time leaves his gadgets in the stock.
bool updateRoster(player::Player&);
// False: he isn't for sale, or the player can't pay.
[[nodiscard]] bool hire(player::Player&, int dictGeneralId);

bool giveGadget(player::Player&, int general, int slot, int gadget);  // slot 0 to 2, which must be empty
bool takeGadget(player::Player&, int general, int slot);
bool takeAllGadgets(player::Player&);  // from all generals

struct Skill {
  int number;                          // 1 to 20
  int own = 0, learned = 0, worn = 0;  // points: from the start, by promotion, by gadgets
  double percent() const;
};
std::vector<Skill> skillsOf(const player::Player&, const store::dict::General&,
                            const player::General* row = nullptr);
std::string percentText(const core::Texts&, double);  // "+1.5%"

}
