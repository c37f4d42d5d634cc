#pragma once
#include <string_view>
#include <vector>

#include "battle/setup.h"
#include "store/dictionary.h"

namespace store {
class Dictionary;
}

namespace battle {

// From the dictionary's rows to what a battle needs of them.
std::shared_ptr<const Catalogue> catalogueOf(const store::Dictionary&);

// Goals, script and reinforcements of a campaign mission, or of one of a pack.
// False: there is no such mission.
bool takeMission(BattleSetup&, const store::Dictionary&, int mission, bool isPacked = false);

// A mission script as the server sends it: a JSON list of such rows. False: it is none, and nothing changed.
bool readScript(std::string_view text, std::vector<MissionEvent>& script);

// Places an army that nobody placed by hand:
// groups of units, given by kind, each together on free cells of the spawn zone.
void placeArmy(BattleSetup&, const std::vector<int>& groups, int unitsInGroup = 5);

}
