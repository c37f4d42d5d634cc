#include "progress/event_window.h"

#include "kit/animations.h"
#include "kit/colours.h"
#include "kit/countdown.h"
#include "kit/quest_icon.h"
#include "kit/text.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/quests.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace progress {

using namespace engine;
using kit::CREAM, kit::GOLD, kit::write;

EventWindow::EventWindow(Parent parent, kit::Context& context, int id)
    : Popup(parent, context,
            {.frame = "gui/store/spec-events-popup",
             .frameSize = {700, 711},
             .title = context.texts["part_event"]}) {
  const player::Player& player = context.player;
  const store::dict::BigQuestEvent& event = player.dict.big_quests_events[id];
  const auto status = player.quests.getEventStatus(event);
  if (!event.icon.empty()) {
    body().add<Picture>("gui/kit/glow", Vec{260, 190}).place({-226, -196});
    body().add<Picture>("gui/quests/" + event.icon, Vec{0, 130}).place({-226, -196});
  }
  body()
      .add<kit::RichText>(event.name.text,
                          kit::RichStyle{.size = 42, .width = 400, .height = 96, .colour = GOLD})
      .place({66, -206});
  body()
      .add<kit::RichText>(context.texts["win_prizes"],
                          kit::RichStyle{.size = 25, .width = 400, .height = 60, .colour = CREAM})
      .place({66, -132});
  drawPrizes(context, status.quests);

  const float y = 142;
  write(body(), context.texts["progress"], 24, {-152, y - 28}, CREAM, 270);
  write(body(), context.texts.percent(status.percent), 42, {-152, y + 12}, {}, 270);
  write(body(), context.texts.headed("till_event_end"), 24, {152, y - 28}, CREAM, 270);
  write(body(), kit::timeLeft(context.texts, status.end - player.now()), 42, {152, y + 12}, {}, 270);

  const int quest = status.waiting ? status.waiting : status.next;  // 0: the player has finished all quests
  const char* text = status.waiting ? "pick_up_prize" : quest ? "participate_event" : "ok";
  auto& button = body().add<kit::Button>(
      context, kit::plateButton(context.texts[text], kit::ButtonColour::green, kit::ButtonSize::wide),
      [this, &context, quest] {
        if (quest) closed = [&context, quest] { context.windows.open(kit::open::GlobalMissions{quest}); };
        hide();
      });
  button.y = 268;
  if (status.waiting) kit::pulse(button, {.time = 700, .range = 0.03f});
}

void EventWindow::drawPrizes(kit::Context& context, std::vector<int> quests) {
  constexpr std::size_t MOST = 4;
  constexpr float TILE = 140, GAP = 8;
  player::Player& player = context.player;
  if (quests.size() > MOST) {
    for (std::size_t i = 0; i < MOST; ++i)
      std::swap(quests[i], quests[std::size_t(player.random.whole(int(i), int(quests.size()) - 1))]);
    quests.resize(MOST);
  }
  Group& row = body().add<Group>();
  row.y = -6;
  float x = -(TILE + GAP) * float(quests.size() - 1) / 2;
  for (int id : quests) {
    const store::dict::BigQuest& quest = player.dict.big_quests[id];
    const store::GoodsList prize = player.quests.prizeOf(quest);
    Group& tile = row.add<Group>();
    tile.x = x;
    x += TILE + GAP;
    tile.add<Picture>("gui/kit/card-bg-small", Vec{TILE, 156});
    tile.add<kit::QuestIcon>(context, quest, 108).y = -10;
    if (!prize.empty() && prize[0].number > 1 && prize[0].kind != store::Goods::general)
      write(tile, std::to_string(prize[0].number), 28, {0, 54}, GOLD, TILE - 20);
  }
}

}
