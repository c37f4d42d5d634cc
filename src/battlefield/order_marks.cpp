#include "battlefield/order_marks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "battle/map.h"

namespace battlefield {

namespace {
constexpr float SIGN_MS = 600;  // a sign's animation repeats after this time
constexpr float MARK_MS = 1500, DOT_MS = 1400, MARK_FADE_MS = 300;
constexpr float HEAD = 71;  // a pin bounces above each dock; this is the middle height of its head
const engine::Look PARTNERS{.hue = 75};

struct Pictures {
  int first, count;
};
constexpr Pictures picturesOf(TapAnswer::Mark kind) {
  return kind == TapAnswer::Mark::attack ? Pictures{1, 7}
         : kind == TapAnswer::Mark::deny ? Pictures{8, 6}
                                         : Pictures{15, 7};
}
}

OrderMarks::OrderMarks(const battle::Battle& battle, SpriteImages& images)
    : battle(battle),
      signs(images.sheet("gui/battle/map-marks")),
      dot(images.picture("gui/battle/unit-mark")),
      pin(images.picture("basescene/res-metal")),
      pinShadow(images.picture("basescene/pin-shadow")),
      anchor(images.picture("icons/anchor")) {}

void OrderMarks::put(Vec at, TapAnswer::Mark kind) {
  if (kind == TapAnswer::Mark::none) return;
  constexpr float SAME = 40;  // a sign this close replaces the older one
  std::erase_if(marks, [at](const Mark& mark) {
    return !mark.isGoal && std::abs(mark.at.x - at.x) < SAME && std::abs(mark.at.y - at.y) < SAME;
  });
  marks.push_back({kind, at, MARK_MS});
}
void OrderMarks::putGoal(Vec at) { marks.push_back({TapAnswer::Mark::move, at, DOT_MS, 0, true}); }

void OrderMarks::step(double ms) {
  time += ms;
  docksShownMs = docksShown ? docksShownMs + ms : 0;
  for (Mark& mark : marks) {
    mark.age += float(ms);
    mark.left -= float(ms);
  }
  std::erase_if(marks, [](const Mark& mark) { return mark.left <= 0; });
}

void OrderMarks::draw(SpriteLayer& layer) const {
  for (const Mark& mark : marks) {
    const float alpha = std::min({1.f, mark.left / MARK_FADE_MS, mark.age / 60 + 0.3f});
    const auto [first, count] = picturesOf(mark.kind);
    if (mark.isGoal)
      layer.draw({.image = &dot, .at = mark.at, .scale = {1.3f, 1.3f}, .alpha = alpha});
    else
      layer.draw({.image = &signs,
                  .frame = first + int(mark.age / SIGN_MS * float(count)) % count,
                  .at = mark.at,
                  .alpha = alpha,
                  .look = mark.kind == TapAnswer::Mark::partner ? &PARTNERS : nullptr});
  }
  if (!docksShown) return;
  const float bounce = float(std::abs(std::sin(time / 1600 * std::numbers::pi)));
  for (const core::Cell dock : battle.map().level().docks) {
    const Vec foot = toVec(core::centre(dock)) + Vec{0, 30};
    const float shadow = 1 - bounce / 2;
    layer.draw({.image = &pinShadow, .at = foot - Vec{0, 12}, .scale = {shadow, shadow}});
    layer.draw({.image = &pin, .at = foot - Vec{0, 30 * bounce}, .anchor = {0.5f, 1}});
    layer.draw({.image = &anchor, .at = foot - Vec{0, 30 * bounce + 86}});
  }
}

// If the point is on several pins, returns the dock of the nearest pin. Pins that have just appeared don't count:
// the second tap of a double tap is meant for the ship below them.
std::optional<core::Cell> OrderMarks::dockUnder(Vec point) const {
  constexpr double NEW = 350;
  std::optional<core::Cell> nearest;
  if (!docksShown || docksShownMs < NEW) return nearest;
  float best = 1e9f;
  for (const core::Cell dock : battle.map().level().docks) {
    const Vec at = toVec(core::centre(dock));
    if (std::abs(point.x - at.x) >= 56 || point.y >= at.y + 30 || point.y <= at.y - 130) continue;
    const float away = std::hypot(point.x - at.x, point.y - (at.y - HEAD));
    if (away < best) {
      best = away;
      nearest = dock;
    }
  }
  return nearest;
}

}
