#include "battlefield/camera.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace battlefield {

namespace {
constexpr engine::Ms FOCUS_MS = 500;
constexpr float FRICTION = 0.93f;  // share of the speed that is left after 1/60 s
constexpr float MARGIN = 2;        // how many cells the middle of the screen may be outside the map
constexpr float SWEEP = 15, SWEEP_END = 2000;
constexpr float LAG = 500;           // ms by which the camera is late when it follows a moving place
constexpr engine::Ms STILL_MS = 60;  // if a finger rests longer before it is lifted, the map doesn't glide on
constexpr engine::Ms SAME_FRAME_MS = 4, LONGEST_MS = 400;
constexpr float SLIP = 30;  // units of the screen; a shorter drag is only a tap that slipped
}

Camera::Camera(engine::Group& map, int columns, int rows) : map(map), columns(columns), rows(rows) {}

Vec Camera::centre() const { return (map.app().stage().centre() - Vec{map.x, map.y}) * (1 / zoom()); }

engine::Rect Camera::view() const {
  const auto& stage = map.app().stage();
  return {-map.x / zoom(), -map.y / zoom(), stage.width / zoom(), stage.height / zoom()};
}

void Camera::setZoom(float zoom) {
  const Vec middle = centre();
  map.scale(zoom);
  moveTo(middle);
}

void Camera::moveTo(Vec centre) {
  auto at = toMapPoint(centre);
  at.x = std::clamp(at.x, (1 - MARGIN) * core::TILE, (float(columns) + MARGIN) * core::TILE);
  at.y = std::clamp(at.y, (1 - MARGIN) * core::TILE, (float(rows) + MARGIN) * core::TILE);
  map.place(map.app().stage().centre() - toVec(at) * zoom());
}

Vec Camera::push(Vec step) {
  const Vec from = centre();
  moveTo(from + step);
  const Vec went = centre() - from;
  const float far = went.x * went.x + went.y * went.y;
  const float part = far > 0 ? (step.x * went.x + step.y * went.y) / far : 0;
  if (part < 1) moveTo(from + went * std::max(0.f, part));
  return centre() - from;
}

void Camera::drag(Vec step, engine::Ms now) {
  motion.cancel();
  if (!std::exchange(isHeld, true)) dragged = {};
  dragged = dragged + step;
  step = step * (1 / zoom());
  way = way + step;
  // After a slow frame, many movements arrive at once. Only the first one updates the speed; the others count
  // for the next measurement.
  if (const double time = now - lastMove; time >= SAME_FRAME_MS) {
    speed = speed * 0.4f + way * float(0.6 / std::min(time, LONGEST_MS));
    way = {};
    lastMove = now;
  }
  push(step * -1);
}

void Camera::release(engine::Ms now) {
  isHeld = false;
  if (now - lastMove > STILL_MS || std::hypot(dragged.x, dragged.y) < SLIP) speed = {};
}

void Camera::stop() {
  isHeld = false;
  speed = way = {};
  followed = nullptr;
  offeredFrom.reset();
  motion.cancel();
}

void Camera::touched() {
  const std::optional<Vec> from = offeredFrom;
  stop();
  if (from) moveTo(*from);
}

void Camera::jumpTo(Vec point) {
  stop();
  moveTo(point);
}

void Camera::glideTo(Vec point, std::function<void()> done) {
  stop();
  const Vec from = centre();
  motion = map.animate(
      {.time = FOCUS_MS, .ease = engine::ease::outQuint},
      [this, from, point](float part) { moveTo(from + (point - from) * part); }, std::move(done));
}

void Camera::offer(Vec point) {
  const Vec from = centre();
  glideTo(point, [this] { offeredFrom.reset(); });
  offeredFrom = from;
}

void Camera::follow(std::function<std::optional<Vec>()> place) {
  stop();
  followed = std::move(place);
}

void Camera::sweep() {
  if (std::abs(map.x) > SWEEP_END && map.x * sweeping > 0) sweeping = -sweeping;
  map.x += SWEEP * sweeping;
}

void Camera::step(engine::Ms elapsed) {
  if (followed) {
    const std::optional<Vec> at = followed();
    if (!at) return stop();
    moveTo(centre() + (*at - centre()) * (1 - std::exp(-float(elapsed) / LAG)));
  }
  if (speed == Vec{} || isHeld) return;
  if (std::hypot(speed.x, speed.y) < 0.02f) return void(speed = {});
  if (elapsed > 0) speed = push(speed * -float(elapsed)) * float(-1 / elapsed);
  speed = speed * std::pow(FRICTION, float(elapsed) * 0.06f);
}

}
