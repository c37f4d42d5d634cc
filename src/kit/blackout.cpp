#include "kit/blackout.h"

#include "kit/animations.h"
#include "kit/press.h"
#include "kit/text.h"

namespace kit {

using namespace engine;

// Below this width, the generals' button of the base stands higher (Hud::addGeneralsButton), so the text of a
// BlackoutScreen fits below the button.
static bool isNarrow(const Stage& stage) { return stage.width < 1046; }

BlackoutScreen::BlackoutScreen(Parent parent, Context&, BlackoutStyle style) : Group(parent) {
  const auto& stage = app().stage();
  auto& dark =
      add<Box>(Vec{stage.width * 1.2f, stage.height * 1.2f}, Colour{0, 0, 0, style.isTransparent ? 0 : 0.5f});
  dark.touchWhenHidden = true;
  if (style.blocksTouches) blockTouches(dark);
  const TextStyle words{
      .size = 32, .width = isNarrow(stage) ? 536.f : 680.f, .lineHeight = 1, .shadow = Colour{0, 0, 0, 0.5f}};
  comment = &add<Group>();
  auto& text = comment->add<Label>(style.comment, words);
  if (isNarrow(stage) && !style.comment.empty()) {  // buttons of the base may be behind the text
    comment->add<Box>(Vec{text.width + 40, text.height + 20}, rgb(0x10170B, 0.9f), 10.f);
    text.toFront();
  }
  keepClearOf(0);
  alpha = 0;
}

void BlackoutScreen::keepClearOf(float y) {
  const float half = app().stage().height / 2;
  // Distance from the lower edge of the screen to the middle of the text. On a narrow screen, the text is below
  // the generals' button. On a wide screen, the text is above the button.
  const float low = isNarrow(app().stage()) ? 80 : 166;
  comment->y = y > half ? 110 - half : half - low;
}
void BlackoutScreen::show() { to({.alpha = 1}, {150}); }
void BlackoutScreen::hide() { fadeOut(*this, 150, true); }

}
