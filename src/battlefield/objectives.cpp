#include "battlefield/objectives.h"

#include <algorithm>
#include <cmath>

#include "kit/text.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace battlefield {

using core::Objective;
using engine::rgb, engine::Vec;

namespace {
constexpr float PLATE_W = 445, PLATE_H = 106;
constexpr int COUNT = int(core::OBJECTIVES.size());
constexpr engine::Ms PAGE_PERIOD = 4000, SCROLL = 2000, LEFT_ALONE = 10000;
}

ObjectiveText objectiveText(const kit::Context& context, int mission, bool isPacked, Objective objective) {
  const store::dict::Mission& row = context.player.dict.missionsOf(isPacked)[mission];
  const core::Texts& texts = context.texts;
  const int seconds = int(row.fastVictorySeconds());
  switch (objective) {
    case Objective::victory:
      return {texts["primary_objective"], row.target1_name};
    case Objective::secondary:
      return {texts["secondary_objective"], row.target2_name};
    case Objective::fastVictory:
      return {texts["objective_3"],
              texts["objective_3_desc"] + std::to_string(seconds) + " " + texts["seconds"]};
    case Objective::fewerLosses:
      return {texts["objective_4"], texts["objective_4_desc"]};
    case Objective::noLosses:
      return {texts["objective_5"], texts["objective_5_desc"]};
  }
  return {};
}

Objectives::Objectives(engine::Parent parent, kit::Context& context, int mission, bool isPacked, float room,
                       bool isInBattle)
    : Group(parent) {
  // One or two objectives fill the whole width of the strip.
  const float width = std::min(std::clamp(app().stage().width - 650, 425.f, 800.f), room);
  pitch = width / std::max(1.f, std::round(width / PLATE_W));
  strip = &Group::add<engine::ScrollView>(Vec{width, PLATE_H}, engine::ScrollStyle{.across = true});
  strip->x = width / 2;
  strip->length = pitch * COUNT;
  const auto reached = context.player.records.reachedObjectives(mission, isPacked);
  for (const Objective objective : core::OBJECTIVES) {
    const bool isReached = reached.contains(objective);
    add(int(objective), objectiveText(context, mission, isPacked, objective), isReached,
        isReached && !isInBattle);
  }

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
    if (shown == COUNT) direction = -1;
    if (shown == 1) direction = 1;
    shown += direction;
    strip->scrollTo(std::min(pitch * float(shown - 1), strip->range()),
                    {SCROLL, 0, engine::ease::inOutCubic});
  });
}

void Objectives::add(int number, const ObjectiveText& texts, bool hasMedal, bool isTicked) {
  const auto& [title, text] = texts;
  auto& one = strip->content().add<Group>();
  one.place({pitch * float(number - 1), PLATE_H / 2});
  const float width = pitch - 12, words = width - 104;
  one.add<engine::Picture>("gui/missions/objective-bg", Vec{width, PLATE_H}).x = width / 2;
  one.add<engine::Picture>(hasMedal ? "gui/missions/medal-big" : "gui/missions/medal-bw-big", Vec{58, 60}).x =
      46;
  if (isTicked) one.add<engine::Picture>("gui/missions/check", Vec{40, 38}).place({64, 18});
  auto& head = one.add<kit::Label>(
      title, engine::TextStyle{.size = 22, .colour = rgb(0xFFC322), .align = engine::Align::left});
  head.place({86, -24});
  head.fit(words);
  auto& body =
      one.add<kit::Label>(text, engine::TextStyle{.size = 20, .align = engine::Align::left, .lineHeight = 1});
  body.fit({words, 46});
  body.place({86, 14});
  if (isTicked) head.alpha = body.alpha = 0.6f;
}

}
