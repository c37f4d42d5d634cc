#include "online/quest_list.h"

#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/motion.h"
#include "kit/reward_button.h"
#include "kit/windows.h"
#include "player/player.h"
#include "store/goods.h"

namespace online {

using namespace engine;

namespace {
constexpr float QUEST = 112;
using kit::GOLD, kit::IVORY;

}

QuestList::QuestList(Parent parent, kit::Context& context, Vec size, std::function<void(const Quest&)> take)
    : Group(parent), context(context), taken(std::move(take)), list(add<ListView>(size)) {
  wait();
}

void QuestList::wait() {
  list.rows({}, [](Group&, int) {});
  if (spinner) spinner->remove();
  spinner = add<kit::Spinner>(context);
}

void QuestList::fail() {
  if (!spinner) return;  // what he sees may still be true
  wait();
  spinner->giveUp(list.size.x - 40);
}

void QuestList::show(std::vector<Quest> given) {
  quests = std::move(given);
  const bool isNew = bool(spinner);
  if (isNew) spinner->remove();
  list.rows(std::vector<float>(quests.size(), QUEST),
            [this](Group& row, int i) { draw(row, quests[std::size_t(i)]); });
  if (isNew) kit::arrange(list);
}

void QuestList::draw(Group& row, const Quest& quest) {
  const float width = list.size.x, middle = QUEST / 2 - 2;
  const bool isReached = quest.isReached();
  row.add<Picture>(isReached ? "gui/kit/plate-sel" : "gui/kit/plate", Vec{width, QUEST - 6})
      .place({width / 2, middle});
  row.add<Picture>("gui/netplay/task-btn", Vec{86, 89}).place({54, middle});
  auto& icon = row.add<kit::Icon>(context, kit::Icon::unit, quest.unit,
                                  kit::IconStyle{.mode = kit::IconMode::pin, .scale = 0.8f});
  icon.place({54, middle});
  row.add<Picture>("gui/basescene/count", Vec{36, 38}).place({86, middle + 28});
  auto& units = row.add<kit::TextShadow>(std::to_string(quest.units), TextStyle{.size = 21, .colour = IVORY});
  units.place({86, middle + 27});
  units.fit(26);

  if (isReached) {
    const bool isPremium = context.player.isPremium();
    for (const bool isDouble : {false, true}) {
      auto& button = row.add<Group>();
      button.scale(0.78f);
      button.place({isDouble ? width - 82 : width - 206, middle + 28});
      button.add<kit::RewardButton>(context, isDouble, isDouble == isPremium, [this, quest] { take(quest); });
    }
    return;
  }
  const float left = 112, room = width - left - 18;
  const std::string count = std::to_string(quest.count);
  const core::Placeholder number{"#", count};
  const auto text = quest.texts.find(context.texts.lang);
  row.add<kit::RichText>(text == quest.texts.end() ? "" : text->second,
                         kit::RichStyle{.size = 24, .width = room, .height = 52, .colour = IVORY},
                         std::span(&number, 1))
      .place({left + room / 2, middle - 18});
  const float bar = room - 84;
  row.add<Picture>("gui/kit/bar-bg", Vec{bar, 22}).place({left + bar / 2, middle + 28});
  auto& fill = row.add<Picture>("gui/kit/bar-green", Vec{bar - 4, 18});
  fill.place({left + bar / 2, middle + 28});
  fill.wipe = {Wipe::linear, float(quest.done) / float(quest.count)};
  auto& progress = row.add<kit::TextShadow>(std::to_string(quest.done) + '/' + count,
                                            TextStyle{.size = 24, .colour = GOLD});
  progress.place({width - 54, middle + 27});
  progress.fit(74);
}

// Premium would double it. Whoever doesn't want that takes it by leaving the offer.
void QuestList::take(const Quest& quest) {
  if (!context.player.isPremium()) {
    const kit::open::MorePrizes offer{.prize = {store::Goods::unit, quest.units, quest.unit},
                                      .bought =
                                          [list = engine::Ref<QuestList>(*this)] {
                                            if (list) list->show(list->quests);
                                          },
                                      .refused =
                                          [list = engine::Ref<QuestList>(*this), quest] {
                                            if (list) list->taken(quest);
                                          }};
    if (context.windows.open(offer)) return;
  }
  taken(quest);
}

}
