#include "base/windows/amount_slider.h"

#include <algorithm>
#include <cmath>

namespace base {

using namespace engine;
using namespace kit;

AmountSlider::AmountSlider(Parent parent, Context&, Style given, std::function<void(int)> changed)
    : Group(parent),
      style(given),
      changed(std::move(changed)),
      amount(std::clamp(given.value, given.from, std::max(given.from, given.to))) {
  add<Picture>("gui/kit/bar-bg", Vec{style.length + 12, 34});
  fill = &add<Picture>("gui/kit/bar-green", Vec{style.length, 22});
  fill->wipe.kind = Wipe::linear;
  knob = &add<Picture>("gui/kit/slider-knob");
  if (style.isLocked) fill->look.saturation = knob->look.saturation = 0;
  lay();

  // Takes touches on an area larger than the knob, because thumbs are thick.
  auto& area = add<Box>(Vec{style.length + 70, 84}, Colour{0, 0, 0, 0});
  area.touchWhenHidden = true;
  area.onTap([](const Tap&) { return true; });
  area.onTouch([this, &area](const Touch& touch) {
    if (style.isLocked) return true;
    // Ignores a finger that went down elsewhere and only passes over the slider.
    if (touch.phase != Touch::began && app().input.holder(touch.id) != &area) return false;
    const float at = toLocal(touch.at).x;
    switch (touch.phase) {
      case Touch::began: {
        // A touch on the knob holds it where it is; elsewhere the knob jumps to the finger.
        grip = std::abs(at - knob->x) < 45 ? at - knob->x : 0;
        app().input.focus(touch.id, area);
        knob->to({.scale = 1.12f}, {80});
        put(at - grip);
        break;
      }
      case Touch::moved:
        put(at - grip);
        break;
      case Touch::ended:
      case Touch::cancelled:
        knob->to({.scale = 1}, {80});
        if (released) released(amount);
    }
    return true;
  });
}

void AmountSlider::put(float x) {
  x = std::clamp(x, -style.length / 2, style.length / 2);
  knob->x = x;
  const float part = std::round((x / style.length + 0.5f) * 100) / 100;
  fill->wipe.shown = x / style.length + 0.5f;
  const int now = style.from + int(std::lround(part * float(style.to - style.from)));
  if (now == amount) return;
  amount = now;
  if (changed) changed(amount);
}

void AmountSlider::lay() {
  const float part = style.to > style.from ? float(amount - style.from) / float(style.to - style.from) : 1;
  knob->x = (part - 0.5f) * style.length;
  fill->wipe.shown = part;
}

}
