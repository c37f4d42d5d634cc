// Functions that fill a BattleSetup with kinds of units and buildings, a mission, its script, and an army.
#pragma once
#include <string_view>
#include <vector>

#include "battle/setup.h"
#include "store/dictionary.h"

namespace battle {

std::shared_ptr<const Catalogue> catalogueOf(const store::Dictionary&);

// Loads the goals, script and reinforcements of a campaign mission, or of a mission from a bought pack. The
// pack's mission gets the reinforcements of the campaign mission with the same number. False: there is no such
// mission.
bool loadMission(BattleSetup&, const store::Dictionary&, int number, bool isPacked);

// Reads a mission script as the server sends it: a JSON list of events. False: it is invalid, and nothing has
// changed.
bool readScript(std::string_view text, std::vector<MissionEvent>& script);

// Places an army in the spawn zone for a player who hasn't placed one. `groups`: for each group, the id of its
// kind of unit.
void placeArmy(BattleSetup&, const std::vector<int>& groups, int unitsInGroup = 5);

}
