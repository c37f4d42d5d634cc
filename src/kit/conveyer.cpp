#include "kit/conveyer.h"

#include <algorithm>
#include <cmath>

namespace kit {

Conveyer::Conveyer(engine::Parent parent, Style bandStyle) : Group(parent), style(std::move(bandStyle)) {
  const engine::Vec size{style.length / 2, style.width};
  Group& window = style.isClipped ? add<engine::Clip>(size) : add<Group>();
  for (int i = 0; i < 2; ++i) {
    belts[i] = &window.add<Group>();
    const float grey = i == 0 ? 0.5f : 0.8f;
    belts[i]->add<engine::Box>(size, style.ground.value_or(engine::Colour{grey, grey, grey, 0.8f})).visible =
        style.isGroundVisible;
  }
  show();
  eachFrame([this](engine::Ms elapsed) {
    if (state != stopped) advance(style.speed * float(elapsed));
  });
}

void Conveyer::put(engine::Node& node, float x) {
  const float at = std::min(std::abs(x), style.length), length = style.length;
  const bool isFirst = at < length / 2;
  node.moveTo(*belts[isFirst ? 0 : 1]);
  node.x = length * (isFirst ? 0.25f : 0.75f) - at;
}

void Conveyer::forward(std::optional<float> speed) {
  if (speed) style.speed = *speed;
  state = forwards;
}
void Conveyer::reverse(std::optional<float> speed) {
  if (speed) style.speed = *speed;
  state = backwards;
}
void Conveyer::halt() { state = stopped; }

void Conveyer::advance(float way) {
  const float length = style.length / 2;
  while (way > 0 && state != stopped) {  // a listener may have stopped the band
    const bool isForward = state == forwards;
    const float end = isForward ? length : 0;
    if (part == end) {
      half = 1 - half;
      part = length - end;
    }
    const float left = std::abs(end - part);
    const bool arrives = way >= left;
    part = arrives ? end : part + (isForward ? way : -way);
    way -= left;
    if (arrives) callListeners();
  }
  show();
}

void Conveyer::callListeners() {
  const bool isWhole = half == (state == forwards ? 1 : 0);
  if (style.onRollover) style.onRollover();
  if (isWhole && style.onRepeat) style.onRepeat();
}

void Conveyer::show() {
  const float length = style.length;
  const float gone = float(half) * length / 2 + part;  // how far the band is from its start position
  for (int i = 0; i < 2; ++i) {
    const float at = std::fmod(gone + float(i) * length / 2, length);
    belts[i]->x = at < length / 2 ? at : at - length;
  }
}

}
