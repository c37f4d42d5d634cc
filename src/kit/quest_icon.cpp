#include "kit/quest_icon.h"

#include "kit/icon.h"
#include "player/player.h"
#include "player/quests.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace kit {

using engine::Picture;
using store::Goods;

QuestIcon::QuestIcon(Parent parent, Context& context, const store::dict::BigQuest& quest, float side)
    : Group(parent) {
  const store::GoodsList prize = context.player.quests.prizeOf(quest);
  if (prize.empty()) return;
  const auto fill = [&](engine::Node& picture, float part = 1) {
    fitInto(picture, {side * part, side * part});
  };
  const auto& [kind, number, id] = prize.front();
  const bool isThing = kind == Goods::baseExtension || kind == Goods::building || kind == Goods::missionPack;
  if (isThing && !quest.pic.empty()) {
    fill(add<Picture>("gui/quests/" + quest.pic));
    return;
  }
  switch (kind) {
    case Goods::unit:
      fill(add<Icon>(context, Icon::unit, id, IconStyle{.mode = IconMode::big}));
      break;
    case Goods::gadget:
      fill(add<Icon>(context, Icon::gadget, id), 0.88f);
      break;
    case Goods::general:
      if (const auto* general = context.player.dict.generals.find(id))
        add<Avatar>(general->pic, side * 0.86f);
      break;
    case Goods::building:
      fill(add<Icon>(context, Icon::building, id));
      break;
    case Goods::research:
      fill(add<Icon>(context, Icon::research, id), 0.9f);
      break;
    case Goods::reward:
      fill(add<Picture>("gui/loading/" + context.player.dict.rewards[id].pic));
      break;
    case Goods::baseExtension:
      fill(add<Picture>("gui/quests/land"));
      break;
    case Goods::missionPack:
      fill(add<Picture>("gui/quests/missions"));
      break;
    default:
      fill(add<Icon>(context, store::Currency(kind)), 0.74f);
  }
}

}
