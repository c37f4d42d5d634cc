#pragma once
#include <set>

#include "core/tuning.h"
#include "player/player.h"

namespace campaign {

// How far the player has come in the campaign, or in the mission packs.
class Progress {
 public:
  explicit Progress(const player::Player&, bool isPacked = false);

  bool isCompleted(int mission) const { return done.contains(mission); }
  bool isFinished(int mission) const;  // all five goals: nothing is left to win there
  // Finished ones leave the list. Whoever has won all there is may play any of them again.
  bool isListed(int mission) const;
  bool isOpen(int mission) const;
  int opensAfter(int mission) const;  // so many others are won; 0: not in this edition
  int completed() const { return int(done.size()); }
  int highest() const { return done.empty() ? 0 : *done.rbegin(); }
  int next() const;  // the mission to propose

 private:
  const player::Player& player;
  const bool isPacked;
  const int last;
  std::set<int> done;
};

// He hasn't fought a battle of the campaign to its end: the phone may have ended his first one.
bool isNewcomer(const player::Player&);

// The army that the game proposes.
core::ReadyArmy readyArmyFor(const player::Player&, int mission, bool isPacked);

}
