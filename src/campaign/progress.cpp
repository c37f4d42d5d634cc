#include "campaign/progress.h"

#include <algorithm>

#include "core/lessons.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/records.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace campaign {

Progress::Progress(const player::Player& player) : player(player), last(player.dict.missions.size()) {
  for (const player::ReachedObjective& row : player.records.goals)
    if (row.goal == int(core::Objective::victory)) won.insert(row.mission_id);
}

bool Progress::hasAllObjectives(int mission) const {
  return player.records.reachedObjectives(mission).size() == core::OBJECTIVES.size();
}

bool Progress::isListed(int mission) const {
  return !hasAllObjectives(mission) ||
         std::ranges::all_of(player.dict.missions, [this](const store::dict::Mission& other) {
           return hasAllObjectives(other.id);
         });
}

constexpr int LAST_BEGINNERS_MISSION = 3;  // a victory in a mission with a higher number opens all missions

bool Progress::isOpen(int mission) const {
  return mission <= last && (mission <= wonCount() + 2 || highestWon() > LAST_BEGINNERS_MISSION);
}

int Progress::victoriesNeeded(int mission) const {
  return mission <= last ? std::clamp(mission - 2, 0, LAST_BEGINNERS_MISSION + 1) : 0;
}

int Progress::suggested() const {
  const int next = std::min(highestWon() + 1, last);
  for (int mission = 1; hasAllObjectives(next) && mission < last; ++mission)
    if (!hasAllObjectives(mission)) return mission;  // medals are still to be won there
  return next;
}

bool isNewcomer(const player::Player& player) {
  return player.getSetting("battles") == 0 ||
         (player.getSetting("last_tutorial_step2") < core::FIRST_BATTLE_FOUGHT &&
          Progress(player).wonCount() == 0);
}

// --- mission packs

store::Price priceOf(const store::dict::Pack& pack) { return {pack.price, store::Currency::badges}; }

bool buyPack(player::Player& player, const store::dict::Pack& pack) {
  if (player.records.ownsPack(pack.id)) return false;
  return player.wallet.settle({priceOf(pack), {{store::Goods::missionPack, 1, pack.id}}}, [&] {
    // The running quest ends if its prize is this pack, which the player has now.
    player.quests.updateBigQuests();
    return true;
  });
}

bool isPackMissionOpen(const player::Player& player, const store::dict::Mission& mission) {
  int highestWon = 0;
  for (const player::ReachedObjective& row : player.records.pack_goals)
    if (const auto* won = player.dict.pack_missions.find(row.mission_id); won && won->pack == mission.pack)
      highestWon = std::max(highestWon, won->mission_number);
  return player.records.ownsPack(mission.pack) && mission.mission_number <= highestWon + 2;
}

}
