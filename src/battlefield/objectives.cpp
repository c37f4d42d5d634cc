#include "battlefield/objectives.h"

#include <algorithm>

#include "data/data.h"
#include "kit/text.h"

namespace battlefield {

using engine::rgb, engine::Vec;

namespace {
constexpr float WIDE = 445, HIGH = 96;
constexpr engine::Ms PERIOD = 4000, SCROLL = 2000, LEFT_ALONE = 10000;
}

Objectives::Objectives(engine::Parent parent, kit::Context& context, int mission, bool isPacked)
    : Group(parent) {
  const auto& dict = context.data.dict;
  const auto& row = (isPacked ? dict.pack_missions : dict.missions)[mission];
  const auto reached = context.data.getMissionGoals(mission, isPacked);
  const auto& texts = context.texts;
  const float width = std::clamp(app().stage().width - 650, 425.f, 800.f);
  strip = &Group::add<engine::ScrollView>(Vec{width, HIGH}, engine::ScrollStyle{.across = true});
  strip->x = width / 2;
  strip->length = WIDE * 5 - 20;
  add(context, 1, texts["primary_objective"], row.target1_name, reached[0]);
  add(context, 2, texts["secondary_objective"], row.target2_name, reached[1]);
  add(context, 3, texts["objective_3"],
      texts["objective_3_desc"] + std::to_string(int(row.medal_time * (row.win_time_type ? 20 : 1))) + " " +
          texts["seconds"],
      reached[2]);
  add(context, 4, texts["objective_4"], texts["objective_4_desc"], reached[3]);
  add(context, 5, texts["objective_5"], texts["objective_5_desc"], reached[4]);

  strip->onTouch([this](const engine::Touch&) {
    lastTouch = app().now();
    return false;
  });
  every(PERIOD, [this](int) {
    if (app().now() - lastTouch < LEFT_ALONE) return;
    if (shown == 5) direction = -1;
    if (shown == 1) direction = 1;
    shown += direction;
    strip->scrollTo(std::min(WIDE * float(shown - 1), strip->range()), {SCROLL, 0, engine::ease::inOutCubic});
  });
}

void Objectives::add(kit::Context& context, int number, const std::string& title, const std::string& text,
                     bool isReached) {
  (void)context;
  auto& one = strip->content().add<Group>();
  one.place({WIDE * float(number - 1), HIGH / 2});
  one.add<engine::Picture>("gui/missions/objective-bg", Vec{430, 96}).x = 215;
  one.add<engine::Picture>(isReached ? "gui/missions/medal-big" : "gui/missions/medal-bw-big", Vec{62, 64})
      .x = 46;
  if (isReached) one.add<engine::Picture>("gui/missions/check", Vec{40, 38}).place({64, 18});
  auto& head = one.add<kit::TextShadow>(
      title, engine::TextStyle{.size = 22, .colour = rgb(0xFFC322), .align = engine::Align::left});
  head.place({92, -26});
  head.fit(320);
  const engine::TextStyle style{.size = 19, .align = engine::Align::left, .lineHeight = 1.05f};
  const float size = kit::fittingSize(app(), text, style, {320, 50});
  engine::TextStyle fitted = style;
  fitted.size = size;
  auto& body = one.add<kit::TextShadow>(kit::wrap(app(), text, fitted, 320), fitted);
  body.place({92, 14});
  if (isReached) head.alpha = body.alpha = 0.6f;
}

}
