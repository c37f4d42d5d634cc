#include "kit/info_bar.h"

#include "kit/animations.h"
#include "kit/sounds.h"
#include "store/goods.h"

namespace kit {

using namespace engine;

static std::string outOf(std::int64_t limit) {
  std::string text = core::formatNumber(limit);
  text.insert(0, 1, '/');
  return text;
}

InfoBar::InfoBar(Parent parent, Context& context, Style given, std::function<void()> listener)
    : Group(parent), context(context), style(given), amount(given.value), cap(given.limit) {
  body = &add<Group>();
  auto& plate = body->add<Button>(
      context, ButtonStyle{.image = {std::string(look(style.kind).bar), 235, 108}}, std::move(listener));
  plate.setLocked(!style.isClickable);
  const bool hasLimit = style.kind == store::Currency::balance || style.kind == store::Currency::steel;
  number = &plate.add<TextShadow>(
      core::formatNumber(amount),
      TextStyle{.size = 34, .align = hasLimit && cap > 0 ? Align::right : Align::centre});
  if (hasLimit) limitLabel = &plate.add<TextShadow>(outOf(cap), TextStyle{.size = 22, .align = Align::left});
  if (style.isClickable) plate.add<Picture>("basescene/add", Vec{46, 48}).place({-88, 26});
  layOut();
}

// Centres the amount and the limit, as one text, in the dark field of the plate.
void InfoBar::layOut() {
  constexpr float LEFT = -21, RIGHT = 93, MIDDLE = (LEFT + RIGHT) / 2, Y = -6;
  number->fit(0);
  if (!limitLabel || cap <= 0) {
    if (limitLabel) limitLabel->visible = false;
    number->fit(RIGHT - LEFT);
    number->place({number->style().align == Align::right ? MIDDLE + number->width / 2 : MIDDLE, Y});
    return;
  }
  limitLabel->visible = true;
  limitLabel->fit(0);
  const float whole = number->width + limitLabel->width, room = RIGHT - LEFT;
  if (whole > room) {
    number->fit(number->width * room / whole);
    limitLabel->fit(limitLabel->width * room / whole);
  }
  const float left = MIDDLE - (number->width + limitLabel->width) / 2;
  number->place({left + number->width, Y});
  limitLabel->place({left + number->width, Y + 4});
}

void InfoBar::setValue(std::int64_t value) {
  if (style.kind == store::Currency::balance && value > amount) context.sounds.play("coins");
  amount = value;
  number->setText(core::formatNumber(amount));
  layOut();
  number->animate(TextAnimation::bounce);
}
void InfoBar::setValue() { setValue(amount); }

void InfoBar::setLimit(std::int64_t limit) {
  if (!limitLabel || limit == cap) return;
  cap = limit;
  limitLabel->setText(outOf(cap));
  layOut();
  limitLabel->animate(TextAnimation::expand);
}

void InfoBar::shake() {
  rest.cancel();
  body->stop();
  body->x = 0;
  kit::shake(*body, 50, {10, 0});
  rest = after(500, [this] {
    body->stop();
    body->to({.x = 0}, {50});
  });
}

void InfoBar::showExcl(bool show) {
  if (show == (excl != nullptr)) return;
  if (!show) {
    excl->remove();
    excl = nullptr;
    return;
  }
  excl = &body->add<Picture>("gui/force/excl-icon", Vec{34.4f, 34.4f});
  excl->place({94, -34});
  pulse(*excl, {.time = 500, .range = 0.04f});
}

// Below this width, the generals' button of the base stands higher (Hud::addGeneralsButton), so the text of a
// BlackoutScreen fits below the button.
static bool isNarrow(const Stage& stage) { return stage.width < 1046; }

BlackoutScreen::BlackoutScreen(Parent parent, Context&, BlackoutStyle style) : Group(parent) {
  const auto& stage = app().stage();
  auto& dark =
      add<Box>(Vec{stage.width * 1.2f, stage.height * 1.2f}, Colour{0, 0, 0, style.isTransparent ? 0 : 0.5f});
  dark.touchWhenHidden = true;
  if (style.isPreventTouch) block(dark);
  const TextStyle words{.size = 32, .lineHeight = 1, .shadow = Colour{0, 0, 0, 0.5f}};
  comment = &add<Group>();
  auto& text =
      comment->add<TextShadow>(wrap(app(), style.comment, words, isNarrow(stage) ? 536 : 680), words);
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
