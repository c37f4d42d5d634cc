/*
 * Builds a popup about one event entirely in the constructor; afterwards, just the countdown keeps
 * changing. The layout is cut from `rest` from top to bottom, so the order of the cuts decides
 * what is drawn where. The status of the event supplies the prizes, the percentage and the quest
 * that the button leads to.
 */
#include "progress/event_window.h"

#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/countdown.h"
#include "kit/open_windows.h"
#include "kit/pane.h"
#include "kit/quest_icon.h"
#include "player/player.h"
#include "player/quests.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace progress {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::Pane;

EventWindow::EventWindow(Parent parent, kit::Context& context, int id)
    : Popup(parent, context,
            {.frame = "gui/store/spec-events-popup",
             .frameSize = {700, 711},
             .title = context.texts["part_event"]}) {
  const player::Player& player = context.player;
  const store::dict::BigQuestEvent& event = player.dict.big_quests_events[id];
  const auto status = player.quests.statusOf(event);
  Pane rest(body(), {560, 436}, {0, -36});
  Pane head = rest.top(152, 18);
  const Pane icon = head.left(108, 31).top(116);
  if (!event.icon.empty()) {
    icon.add<Picture>("gui/kit/glow", Vec{260, 190});
    icon.add<Picture>("gui/quests/" + event.icon, Vec{0, 130});
  }
  head.top(96).text(event.name.text, {.size = 42, .height = 96, .colour = GOLD});
  head.text(context.texts["win_prizes"], {.size = 25, .height = 60, .colour = CREAM});
  drawPrizes(rest.top(156, 22), status.quests);
  // Returns the text element of the value, so that the countdown can replace its text later.
  const auto addValue = [](Pane half, std::string words, std::string value) -> auto& {
    half.top(40).write(std::move(words), 24, CREAM);
    return half.write(std::move(value), 42);
  };
  addValue(rest.left(280), context.texts["progress"], context.texts.percent(status.percent));
  // `end` is copied because `status` is gone once the constructor returns, while the clock goes on
  // calling this.
  const auto left = [&context, end = status.end] {
    return kit::timeText(context.texts, end - context.player.now());
  };
  auto& clock = addValue(rest, context.texts.withColon("till_event_end"), left());
  clock.every(1000, [&clock, left](int) { clock.setText(left()); });

  // A prize that waits to be picked up comes before the next quest. Without one, and with 12 as
  // the next quest, the button says "participate_event" and opens quest 12; with 0 for both, it
  // says "ok" and just closes the window.
  const int quest =
      status.questWithPrize ? status.questWithPrize : status.nextQuest;  // 0: all quests are finished
  const char* text = status.questWithPrize ? "pick_up_prize" : quest ? "participate_event" : "ok";
  auto& button = body().add<kit::Button>(
      context, kit::plateButton(context.texts[text], kit::ButtonColour::green, kit::ButtonSize::wide),
      [this, &context, quest] {
        // Set before hide(), so that the quests open once this window has closed. It captures the
        // context and the quest instead of `this`, so it doesn't depend on the window still
        // existing.
        if (quest) closed = [&context, quest] { context.windows.open(kit::open::BigQuests{quest}); };
        hide();
      });
  button.y = 268;
  if (status.questWithPrize) kit::pulse(button, {.time = 700, .range = 0.03f});
}

// Takes the quests by value, because it shuffles and shortens its own copy.
void EventWindow::drawPrizes(Pane shelf, std::vector<int> quests) {
  constexpr std::size_t MOST = 4;
  constexpr float TILE = 140, GAP = 8;
  player::Player& player = context.player;
  if (quests.size() > MOST) {
    // A partial shuffle: each of the first 4 places is swapped with a random one from itself to
    // the end. With 6 quests, the first draws from places 0 to 5 and the last from 3 to 5, so no
    // quest appears twice.
    for (std::size_t i = 0; i < MOST; ++i)
      std::swap(quests[i], quests[std::size_t(player.random.whole(int(i), int(quests.size()) - 1))]);
    quests.resize(MOST);
  }
  // Centres the tiles. The last one needs no gap after it, hence the extra GAP: 3 tiles take 436
  // of 560, which leaves 62 on both sides.
  Pane row = shelf.inside((shelf.width() + GAP - (TILE + GAP) * float(quests.size())) / 2);
  for (int id : quests) {
    const store::dict::BigQuest& quest = player.dict.big_quests[id];
    const store::GoodsList prize = player.quests.prizeOf(quest);
    Pane tile = row.left(TILE, GAP);
    tile.add<Picture>("gui/kit/card-bg-small", tile.size());
    tile.inside(0, 10).top(116).add<kit::QuestIcon>(context, quest, 108);
    // Only the first goods of a prize are counted on the tile. A number of 1 goes without saying,
    // and for a general the number isn't a quantity of pieces.
    if (!prize.empty() && prize[0].number > 1 && prize[0].kind != store::Goods::general)
      tile.inside(10).bottom(48).write(std::to_string(prize[0].number), 28, GOLD);
    // HERO_QUEST belongs to each event, but its prize can be taken only once.
    if (player.quests.big_quests.find(&player::BigQuest::big_quest_id, id))
      tile.top(46).right(46).add<Picture>("gui/kit/check", Vec{44, 44});
  }
}

}
