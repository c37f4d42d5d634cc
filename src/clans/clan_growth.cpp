#include "clans/clan_growth.h"

#include "api/battles.h"
#include "api/text.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace clans {

std::optional<store::Goods> clanPrize(const player::Player& player, const api::ClanGrowth& clan) {
  using store::Goods;
  const auto& [prize, number] = clan.level.prizes[std::size_t(clan.line - 1)];
  if (number < 1) return {};
  if (clan.line == 1) {
    if (!player.dict.units.find(prize)) return {};
    return Goods{Goods::unit, number, prize};
  }
  if (clan.line == 2) {
    const store::dict::Gadget* gadget = player.dict.gadgets.find(prize);
    if (!gadget) return {};
    return Goods{Goods::gadget, number * gadget->count, prize};
  }
  return Goods{prize == 2 ? Goods::steel : prize == 3 ? Goods::soldiers : Goods::balance, number};
}

int growthPoints(const player::Player& player) {
  constexpr std::pair<int, int> CLAN_GADGETS[] = {{36, 2}, {37, 3}, {38, 10}};
  api::LastGeneral last;
  api::read(player.getText("last_used_gadgets"), last);
  int extra = 0;
  for (const auto& [id, points] : CLAN_GADGETS)
    if (std::ranges::count(last.own.gadgets, id)) extra = std::max(extra, points);
  return (player.isPremium() ? 3 : 1) + extra;
}

}
