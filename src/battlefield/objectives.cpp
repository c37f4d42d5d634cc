#include "battlefield/objectives.h"

#include <algorithm>
#include <cmath>

#include "kit/text.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace battlefield {

using engine::rgb, engine::Vec;

namespace {
constexpr float PLATE_W = 445, PLATE_H = 106;
constexpr engine::Ms PAGE_PERIOD = 4000, SCROLL = 2000, LEFT_ALONE = 10000;
}

std::array<ObjectiveText, core::STARS> objectiveTexts(const kit::Context& context, int mission,
                                                      bool isPacked) {
  const auto& dict = context.player.dict;
  const auto& row = dict.missionsOf(isPacked)[mission];
  const auto& texts = context.texts;
  const int seconds = int(row.medalSeconds());
  return {
      {{texts["primary_objective"], row.target1_name},
       {texts["secondary_objective"], row.target2_name},
       {texts["objective_3"], texts["objective_3_desc"] + std::to_string(seconds) + " " + texts["seconds"]},
       {texts["objective_4"], texts["objective_4_desc"]},
       {texts["objective_5"], texts["objective_5_desc"]}}};
}

Objectives::Objectives(engine::Parent parent, kit::Context& context, int mission, bool isPacked, float room,
                       bool isInBattle)
    : Group(parent) {
  // One or two objectives fill the whole width of the strip.
  const float width = std::min(std::clamp(app().stage().width - 650, 425.f, 800.f), room);
  pitch = width / std::max(1.f, std::round(width / PLATE_W));
  strip = &Group::add<engine::ScrollView>(Vec{width, PLATE_H}, engine::ScrollStyle{.across = true});
  strip->x = width / 2;
  strip->length = pitch * core::STARS;
  const auto texts = objectiveTexts(context, mission, isPacked);
  const auto reached = context.player.records.reachedGoals(mission, isPacked);
  for (std::size_t i = 0; i < texts.size(); ++i)
    add(int(i) + 1, texts[i], reached[i], reached[i] && !isInBattle);

  strip->onTouch([this](const engine::Touch&) {
    lastTouch = app().now();
    return false;
  });
  strip->onTap([this](const engine::Tap&) {
    if (pressed) pressed();
    return true;
  });
  every(PAGE_PERIOD, [this, &context](int) {
    // Objectives don't scroll while a window covers them.
    if (context.windows.isAnyOpen()) lastTouch = app().now();
    if (app().now() - lastTouch < LEFT_ALONE) return;
    if (shown == core::STARS) direction = -1;
    if (shown == 1) direction = 1;
    shown += direction;
    strip->scrollTo(std::min(pitch * float(shown - 1), strip->range()),
                    {SCROLL, 0, engine::ease::inOutCubic});
  });
}

void Objectives::add(int number, const ObjectiveText& texts, bool hasStar, bool isTicked) {
  const auto& [title, text] = texts;
  auto& one = strip->content().add<Group>();
  one.place({pitch * float(number - 1), PLATE_H / 2});
  const float width = pitch - 12, words = width - 104;
  one.add<engine::Picture>("gui/missions/objective-bg", Vec{width, PLATE_H}).x = width / 2;
  one.add<engine::Picture>(hasStar ? "gui/missions/medal-big" : "gui/missions/medal-bw-big", Vec{58, 60}).x =
      46;
  if (isTicked) one.add<engine::Picture>("gui/missions/check", Vec{40, 38}).place({64, 18});
  auto& head = one.add<kit::Label>(
      title, engine::TextStyle{.size = 22, .colour = rgb(0xFFC322), .align = engine::Align::left});
  head.place({86, -24});
  head.fit(words);
  engine::TextStyle style{.size = 20, .align = engine::Align::left, .lineHeight = 1};
  style.size = kit::fittingSize(app(), text, style, {words, 46});
  auto& body = one.add<kit::Label>(kit::wrap(app(), text, style, words), style);
  body.place({86, 14});
  if (isTicked) head.alpha = body.alpha = 0.6f;
}

}
