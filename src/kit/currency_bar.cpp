#include "kit/currency_bar.h"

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

CurrencyBar::CurrencyBar(Parent parent, Context& context, Style barStyle, std::function<void()> listener)
    : Group(parent), context(context), style(barStyle), amount(barStyle.value), cap(barStyle.limit) {
  body = &add<Group>();
  auto& plate =
      body->add<Button>(context, ButtonStyle{.image = {std::string(lookOf(style.currency).bar), 235, 108}},
                        std::move(listener));
  plate.setLocked(!style.isClickable);
  const bool hasLimit =
      style.currency == store::Currency::balance || style.currency == store::Currency::steel;
  number =
      &plate.add<Label>(core::formatNumber(amount),
                        TextStyle{.size = 34, .align = hasLimit && cap > 0 ? Align::right : Align::centre});
  if (hasLimit) limitLabel = &plate.add<Label>(outOf(cap), TextStyle{.size = 22, .align = Align::left});
  if (style.isClickable) plate.add<Picture>("basescene/add", Vec{46, 48}).place({-88, 26});
  layOut();
}

// Centres the amount and the limit, as one text, in the dark field of the plate.
void CurrencyBar::layOut() {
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

void CurrencyBar::setValue(std::int64_t value) {
  if (style.currency == store::Currency::balance && value > amount) context.sounds.play("coins");
  amount = value;
  number->setText(core::formatNumber(amount));
  layOut();
  number->animate(TextAnimation::bounce);
}

void CurrencyBar::setLimit(std::int64_t limit) {
  if (!limitLabel || limit == cap) return;
  cap = limit;
  limitLabel->setText(outOf(cap));
  layOut();
  limitLabel->animate(TextAnimation::expand);
}

void CurrencyBar::shake() {
  endOfShake.cancel();
  body->stop();
  body->x = 0;
  kit::shake(*body, 50, {10, 0});
  endOfShake = after(500, [this] {
    body->stop();
    body->to({.x = 0}, {50});
  });
}

void CurrencyBar::showMark(bool show) {
  if (show == (mark != nullptr)) return;
  if (!show) {
    mark->remove();
    mark = nullptr;
    return;
  }
  mark = &body->add<Picture>("gui/force/excl-icon", Vec{34.4f, 34.4f});
  mark->place({94, -34});
  pulse(*mark, {.time = 500, .range = 0.04f});
}

}
