#include "online/quest_list.h"

#include <algorithm>

#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "kit/reward_button.h"
#include "kit/shade.h"
#include "player/player.h"
#include "store/goods.h"

namespace online {

using namespace engine;

namespace {
constexpr float QUEST = 112;  // height
using kit::GOLD, kit::IVORY;

}

QuestList::QuestList(Parent parent, kit::Context& context, Vec size, std::function<void(const Quest&)> take)
    : Group(parent), context(context), taken(std::move(take)), list(add<ListView>(size)) {
  kit::shadeEnds(list);
  wait();
}

void QuestList::wait() {
  list.rows({}, [](Group&, int) {});
  if (spinner) spinner->remove();
  spinner = add<kit::Spinner>(context);
}

void QuestList::fail() {
  if (!spinner) return;  // the list already shows quests
  wait();
  spinner->giveUp(list.size.x - 40);
}

void QuestList::show(std::vector<Quest> given) {
  quests = std::move(given);
  const bool isNew = bool(spinner);
  if (isNew) spinner->remove();
  list.rows(std::vector<float>(std::max<std::size_t>(quests.size(), 1), QUEST), [this](Group& row, int i) {
    if (!quests.empty()) return fillRow(row, quests[std::size_t(i)]);
    kit::write(row, context.texts["all_tasks_done"], 24, {list.size.x / 2, QUEST / 2}, IVORY, list.size.x);
  });
  if (isNew) kit::flyIn(list);
}

void QuestList::fillRow(Group& row, const Quest& quest) {
  const Vec size{list.size.x, QUEST - 6};
  const float middle = QUEST / 2 - 2;
  const bool isReached = quest.isReached();
  kit::Pane rest(row, size, {size.x / 2, middle});
  rest.add<Picture>(isReached ? "gui/kit/plate-sel" : "gui/kit/plate", size);
  const kit::Pane sign = rest.left(108), count(row, {36, 38}, {86, middle + 28});
  sign.add<Picture>("gui/netplay/task-btn", Vec{86, 89});
  sign.add<kit::Icon>(context, kit::Icon::unit, quest.unit,
                      kit::IconStyle{.mode = kit::IconMode::pin, .scale = 0.8f});
  count.add<Picture>("gui/basescene/count", count.size());
  count.inside(5).write(std::to_string(quest.units), 21, IVORY);

  if (isReached) {
    const bool isPremium = context.player.isPremium();
    for (const bool isDouble : {false, true}) {
      auto& button = row.add<Group>();
      button.scale(0.78f);
      button.place({isDouble ? size.x - 82 : size.x - 206, middle + 28});
      button.add<kit::RewardButton>(context, isDouble, isDouble == isPremium, [this, quest] { take(quest); });
    }
    return;
  }
  rest = rest.inside(8, 8);
  const std::string goal = std::to_string(quest.count);
  const core::Placeholder number{"#", goal};
  const auto text = quest.texts.find(context.texts.language);
  rest.top(54).inside(6, 0).text(text == quest.texts.end() ? "" : text->second,
                                 {.size = 24, .height = 52, .colour = IVORY}, std::span(&number, 1));
  rest.right(72, 12).write(std::to_string(quest.done) + '/' + goal, 24, GOLD);
  rest.inside(0, 7).bar(double(quest.done) / quest.count);
}

// Offers premium to players without it, because it doubles the reward. Claims the reward if the player
// refuses or already has premium.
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
