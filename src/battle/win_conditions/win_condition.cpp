#include "battle/win_conditions/win_condition.h"

#include "battle/win_conditions/campaign.h"
#include "battle/win_conditions/tank_hunt.h"
#include "battle/win_conditions/zones.h"
#include "battle/world.h"

namespace battle {

std::unique_ptr<WinCondition> makeWinCondition(World& world) {
  switch (world.rules.winCondition) {
    case BattleRules::WinCondition::campaign:
      return std::make_unique<CampaignWinCondition>(world);
    case BattleRules::WinCondition::zones:
      return std::make_unique<ZonesWinCondition>(world);
    case BattleRules::WinCondition::hunt:
      return std::make_unique<TankHuntWinCondition>(world);
    case BattleRules::WinCondition::none:
      break;
  }
  return nullptr;
}

}
