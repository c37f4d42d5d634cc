#include "kit/spotlight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "kit/animations.h"
#include "kit/button.h"

namespace kit {

using namespace engine;

constexpr Colour DARKNESS{0, 0, 0, 0.7f};
constexpr float SOFT_EDGE = 0.2f;  // width of the hole's soft edge, as a share of the radius

Spotlight::Spotlight(Parent parent, Context& context, Tutor::Key, Group& host, Light light)
    : Lesson(parent, context, host, std::move(light.target), light.delay, std::move(light.ended)),
      finalRadius(light.size) {
  dark = &add<Mesh>();
  arrow = &add<Picture>("gui/kit/pointer-down", Vec{76, 76});
  comment = &add<Group>();
  auto& plate = comment->add<Picture>("gui/kit/row-bg-small");
  guard(plate);
  auto& words = comment->add<Label>(
      light.words.empty() ? std::string(context.texts["press_button"]) : std::move(light.words),
      TextStyle{.size = 35, .shadow = Colour{0, 0, 0, 0.5f}});
  words.fit(app().stage().width - 260);
  plate.width = words.bounds().width + 180;
  comment
      ->add<Button>(context, ButtonStyle{.image = {"gui/basescene/close", 66, 67}},
                    [this] { end(LessonEnd::dismissed); })
      .x = plate.width / 2 - 36;
}

void Spotlight::pointAtHole() {
  const auto& stage = app().stage();
  const bool isAtRight = at.x > stage.width * 0.8f, isLow = at.y > stage.height / 2;
  const Vec from = isAtRight ? Vec{-1, 0} : isLow ? Vec{0, -1} : Vec{0, 1};
  arrow->set(isAtRight ? "gui/kit/pointer-right"
             : isLow   ? "gui/kit/pointer-down"
                       : "gui/kit/pointer-up",
             Vec{76, 76});
  // An arrow that points to the right stands left of the control, even if the control is wide.
  const float reach = std::max(finalRadius * stage.height, isAtRight ? lit.width / 2 + 10 : 0);
  // Outside the light of a building, the arrow would stand on the neighbouring building. So it stands on the
  // building itself. Only buildings have a light with a radius above BUILDING_RADIUS.
  constexpr float BUILDING_RADIUS = 150, ON_BUILDING = -75, BESIDE = 44;
  arrow->place(at + from * (reach + (target.place && reach > BUILDING_RADIUS ? ON_BUILDING : BESIDE)));
  shake(*arrow, 350, from * 9);
  // The words stand at the lower edge, unless they would cover the control there.
  const float apart = (comment->bounds().width + std::max(lit.width, 2 * finalRadius * stage.height)) / 2;
  const bool isCovered = at.y > stage.height - 180 && std::abs(at.x - stage.width / 2) < apart;
  comment->place({stage.width / 2, isCovered ? 36 : stage.height - 80});
}

bool Spotlight::letsThrough(Vec point) const {
  if (target.isAlternative && target.isAlternative(point)) return true;
  return lit.contains(point) ||
         std::hypot(point.x - at.x, point.y - at.y) <= finalRadius * app().stage().height;
}

// Ends the lesson at the third tap that misses the control: the player wants to do something else.
void Spotlight::tapped() {
  constexpr int STRAYS_ALLOWED = 3;
  if (++strays == STRAYS_ALLOWED) end(LessonEnd::lost);
}

void Spotlight::appear() {
  const auto& stage = app().stage();
  at = *targetPoint();
  if (!target.place) lit = target.control->boundsOnScreen();
  const Vec start = hole = stage.centre();
  // `way`: seconds in which the hole moves to the control and shrinks to its final size.
  const float way = std::max({std::abs(at.x - start.x) / stage.width, std::abs(at.y - start.y) / stage.height,
                              holeRadius - finalRadius, 0.01f});
  animate({way * 1000}, [this, start, way, &stage](float part) {
    const float gone = way * part;
    const auto near = [gone](float from, float to, float whole) {
      return from + std::clamp(to - from, -gone * whole, gone * whole);
    };
    hole = {near(start.x, at.x, stage.width), near(start.y, at.y, stage.height)};
    holeRadius = std::max(finalRadius, 0.5f - gone);
    drawHole();
  });
  drawHole();
  pointAtHole();
  alpha = 0;
  to({.alpha = 1}, {150});
}

void Spotlight::drawHole() {
  constexpr int SIDES = 64;
  const float radius = holeRadius * app().stage().height;
  const float rings[] = {radius * (1 - SOFT_EDGE / 2), radius * (1 + SOFT_EDGE / 2), 3000};
  // Widens the hole for wide controls, such as buttons with a price.
  const float longer = std::max(lit.width / 2 + 10 - radius, 0.f);
  dark->place(hole);
  dark->corners.clear();
  dark->triangles.clear();
  for (int i = 0; i < SIDES; ++i) {
    const float angle = float(i) * 2 * std::numbers::pi_v<float> / SIDES;
    const Vec way{std::cos(angle), std::sin(angle)}, end{way.x > 0 ? longer : -longer, 0};
    for (int ring = 0; ring < 3; ++ring)
      dark->corners.push_back({end + way * rings[ring], ring == 0 ? Colour{0, 0, 0, 0} : DARKNESS});
    const auto here = std::uint32_t(i * 3), next = std::uint32_t((i + 1) % SIDES * 3);
    for (std::uint32_t ring = 0; ring < 2; ++ring)
      dark->triangles.insert(dark->triangles.end(), {here + ring, here + ring + 1, next + ring + 1,
                                                     here + ring, next + ring + 1, next + ring});
  }
}

}
