/*
 * Picks the judge of a battle from its rules and hands its ownership to the caller. Rules without
 * a judge give a null pointer, which callers must expect.
 */
#include "battle/judges/judge.h"

#include "battle/judges/campaign.h"
#include "battle/judges/hunt.h"
#include "battle/judges/zones.h"
#include "battle/world.h"

namespace battle {

std::unique_ptr<Judge> judgeFor(World& world) {
  switch (world.rules.judge) {
    case BattleRules::Judge::campaign:
      return std::make_unique<CampaignJudge>(world);
    case BattleRules::Judge::zones:
      return std::make_unique<ZonesJudge>(world);
    case BattleRules::Judge::hunt:
      return std::make_unique<HuntJudge>(world);
    case BattleRules::Judge::none:
      break;
  }
  return nullptr;
}

}
