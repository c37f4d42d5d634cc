// The player's progress in the campaign and the mission packs: which missions are open, finished, and next.
#pragma once
#include <set>

#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

class Progress {
 public:
  explicit Progress(const player::Player&);

  bool isWon(int mission) const { return won.contains(mission); }
  bool hasAllObjectives(int mission) const;  // all five are reached
  // Finished missions leave the list. When all are finished, all are listed again.
  bool isListed(int mission) const;
  bool isOpen(int mission) const;
  // The number of won missions that opens this mission. A victory in mission 4 or a later one opens all
  // missions at once. 0: this mission is open from the start, or isn't in this edition.
  int victoriesNeeded(int mission) const;
  int wonCount() const { return int(won.size()); }
  int highestWon() const { return won.empty() ? 0 : *won.rbegin(); }
  int suggested() const;  // the mission that the player should fight next

 private:
  const player::Player& player;
  const int last;
  std::set<int> won;
};

// A newcomer hasn't won any mission yet, and hasn't finished the first mission with its lessons.
bool isNewcomer(const player::Player&);

// --- mission packs

store::Price priceOf(const store::dict::Pack&);
[[nodiscard]] bool buyPack(player::Player&, const store::dict::Pack&);
// In a pack that the player owns, the first two missions are open from the start. After a victory in mission
// 5, all missions up to 7 are open.
bool isPackMissionOpen(const player::Player&, const store::dict::Mission&);

}
