#include "kit/fit.h"

#include <algorithm>
#include <cmath>

namespace kit {

engine::Node& fit(engine::Drawable& picture, const Fit& to) {
  const float across = to.size.x / std::abs(picture.width), down = to.size.y / std::abs(picture.height);
  float ratio = 1;
  if (to.size.x <= 0 || to.size.y <= 0)
    ratio = to.size.x > 0 ? across : to.size.y > 0 ? down : 1;
  else if (to.mode != Fit::none)
    ratio = to.mode == Fit::fill ? std::max(across, down) : std::min(across, down);
  picture.width *= ratio, picture.height *= ratio;
  const bool isLarger = std::abs(picture.width) > to.size.x || std::abs(picture.height) > to.size.y;
  if (!to.isCropped || !isLarger || to.size.x <= 0 || to.size.y <= 0) return picture;

  auto& clip = picture.parent()->add<engine::Clip>(to.size);
  clip.place({picture.x, picture.y});
  picture.moveTo(clip);
  picture.place({float(to.alignX) * to.size.x / 2, float(to.alignY) * to.size.y / 2});
  if (to.alignX) picture.anchor.x = to.alignX < 0 ? 0.f : 1.f;
  if (to.alignY) picture.anchor.y = to.alignY < 0 ? 0.f : 1.f;
  return clip;
}

}
