// Rules about the player's generals: who can be hired, what they carry, and how strong their skills are.
#pragma once
#include "player/generals.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace progress {

struct GeneralEntry {  // a row in the list of generals
  const store::dict::General* dictRow;
  int general = 0;              // id of the player's general; 0: not hired
  bool isLocked = false;        // needs a higher headquarters level
  player::Time serviceEnd = 0;  // 0: serves without a time limit
};
std::vector<GeneralEntry> listGenerals(const player::Player&);
// Hires the generals who cost nothing, as soon as the headquarters has the level for them. Generals whose time
// is over return their gadgets to the stock. Returns false if this can't be saved.
bool updateRoster(player::Player&);
store::Price priceOf(const store::dict::General&);
[[nodiscard]] bool hire(player::Player&, int dictGeneralId);

bool giveGadget(player::Player&, int general, int slot, int gadget);  // `slot`: 0 to 2, must be empty
bool takeGadget(player::Player&, int general, int slot);
bool takeAllGadgets(player::Player&);

struct Skill {
  int number;  // 1 to 20
  // Points from the dictionary, from promotions, and from gadgets.
  int own = 0, learned = 0, fromGadgets = 0;
  double bonus() const;  // in per cent, or a number of planes
};
std::vector<Skill> skillsOf(const player::Player&, const store::dict::General&,
                            const player::General* row = nullptr);

}
