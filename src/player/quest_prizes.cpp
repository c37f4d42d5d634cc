#include "core/constants.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace player {

// Returns the decoration. If the player already has it, returns the one that can be held several times.
Goods Quests::decoration(int id) const {
  const bool isOwned = player.generals.rewards.find(&Reward::reward_id, id);
  return {Goods::reward, 1, isOwned ? Generals::REPEATED_REWARD : id};
}

// Returns the research `id`. If the player has already ordered or finished this research, returns a different
// one, if possible of the same type. If none is left, returns the price of the research `id` in coins.
Goods Quests::research(int id) const {
  const auto isOwned = [this](int research) {
    return player.army.researches.find(&Research::dict_research_id, research) != nullptr;
  };
  const dict::Research* named = dict.research.find(id);
  if (!named || !isOwned(id)) return {Goods::research, 1, id};
  const dict::Research* next = nullptr;
  for (const dict::Research& other : dict.research) {
    if (isOwned(other.id)) continue;
    if (other.type == named->type) return {Goods::research, 1, other.id};
    if (!next) next = &other;
  }
  return next ? Goods{Goods::research, 1, next->id} : Goods{Goods::balance, named->price};
}

GoodsList Quests::prizeOf(const dict::BigQuest& quest) const {
  const int number = quest.prize_number;
  using dict::BigQuest;
  switch (quest.prize_type) {
    case BigQuest::baseExtension:
      return {{Goods::baseExtension}};
    case BigQuest::oilRig:
      return {{Goods::building, 1, core::OIL_RIG}};
    case BigQuest::missionPack:
      return {{Goods::missionPack, 1, MOSCOW_PACK}};
    case BigQuest::medals:
      return {{Goods::badges, number}};
    case BigQuest::general:
      return {store::generalFor(30, number)};
    case BigQuest::reward:
      return {decoration(number)};
    case BigQuest::thirdReward:
      return {decoration(3)};
    case BigQuest::units:
      return {{Goods::unit, 30, number}};
    case BigQuest::steel:
      return {{Goods::steel, number}};
    case BigQuest::coins:
      return {{Goods::balance, number}};
    case BigQuest::soldiers:
      return {{Goods::soldiers, number}};
    case BigQuest::research:
      return {research(number)};
    case BigQuest::giftBuilding:
      return {{Goods::building, 1, core::GIFT_BUILDING}};
    case BigQuest::warehouse:
      return {{Goods::building, 1, core::WAREHOUSE}};
  }
  return quest.prize_type > BigQuest::gadget
             ? GoodsList{{Goods::gadget, number, quest.prize_type - BigQuest::gadget}}
             : GoodsList{};
}

}
