#include "kit/overlays.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "kit/events.h"
#include "kit/motion.h"
#include "kit/windows.h"
#include "player/player.h"

namespace kit {

using namespace engine;

// --- spotlight

constexpr Colour DARK{0, 0, 0, 0.7f};
constexpr float SOFT = 0.2f;  // of the hole's edge

Spotlight::Spotlight(Parent parent, Context& context, std::string text, bool isRecycling)
    : Group(parent), context(context), isRecycling(isRecycling) {
  const auto& stage = app().stage();
  alpha = 0;
  dark = &add<Mesh>();
  auto& area = add<Box>(Vec{stage.width * 1.2f, stage.height * 1.2f}, Colour{0, 0, 0, 0});
  area.place(stage.centre());
  area.touchWhenHidden = true;
  area.onTouch([this](const Touch& touch) {
    if (touch.phase != Touch::ended || !isInHole(touch.at)) return true;
    turnOff();
    if (done) done();
    return false;
  });
  area.onTap([this](const Tap& tap) { return !isInHole(tap.at); });
  arrow = &add<Picture>("gui/kit/pointer-down", Vec{76, 76});
  arrow->visible = false;
  comment = &add<Group>();
  // He was quicker than the light: what he has tapped opens as it begins to shine.
  listen<WindowOpens>([this](const WindowOpens&) { turnOff(); });
  if (text.empty()) return;
  auto& plate = comment->add<Picture>("gui/kit/row-bg-small");
  auto& words =
      comment->add<TextShadow>(std::move(text), TextStyle{.size = 35, .shadow = Colour{0, 0, 0, 0.5f}});
  words.fit(stage.width - 160);
  plate.width = words.bounds().width + 80;
}

void Spotlight::beckon() {
  const auto& stage = app().stage();
  const bool isAtRight = target.x > stage.width * 0.8f, isLow = target.y > stage.height / 2;
  const Vec from = isAtRight ? Vec{-1, 0} : isLow ? Vec{0, -1} : Vec{0, 1};
  arrow->stop();
  arrow->set(isAtRight ? "gui/kit/pointer-right"
             : isLow   ? "gui/kit/pointer-down"
                       : "gui/kit/pointer-up",
             Vec{76, 76});
  arrow->place(target + from * (size * stage.height + 44));
  arrow->visible = true;
  shake(*arrow, 350, from * 9);
  // The words stand at the lower edge, unless they would cover what they speak of.
  const bool isCovered = target.y > stage.height - 180 && std::abs(target.x - stage.width / 2) < 330;
  comment->place({stage.width / 2, isCovered ? 80 : stage.height - 80});
}

bool Spotlight::isInHole(Vec at) const {
  return lit.contains(at) || std::hypot(at.x - target.x, at.y - target.y) <= size * app().stage().height;
}

void Spotlight::direct(const Node& control, float size) {
  const Rect bounds = control.boundsOnScreen();
  direct(bounds.centre(), size, bounds);
  endWith(control);
}

void Spotlight::endWith(const Node& place) {
  watch.cancel();
  watch = eachFrame([this, place = Ref<const Node>(place)](Ms) {
    if (place) return;
    turnOff();
    watch.cancel();
  });
}

void Spotlight::direct(Vec at, float wanted, Rect control) {
  const auto& stage = app().stage();
  context.windows.teaches(*this);
  target = at;
  lit = control;
  size = wanted;
  hole = stage.centre();
  aperture = 0.5f;
  // Every part of the way at its own steady pace: a hundredth of the screen in 10 ms.
  const Vec start = hole;
  const float way = std::max({std::abs(at.x - start.x) / stage.width, std::abs(at.y - start.y) / stage.height,
                              aperture - size, 0.01f});
  movement.cancel();
  movement = animate({way * 1000}, [this, start, way, &stage](float part) {
    const float gone = way * part;
    const auto near = [gone](float from, float to, float whole) {
      return from + std::clamp(to - from, -gone * whole, gone * whole);
    };
    hole = {near(start.x, target.x, stage.width), near(start.y, target.y, stage.height)};
    aperture = std::max(size, 0.5f - gone);
    dig();
  });
  dig();
  beckon();
  to({.alpha = 1}, {150});
}

void Spotlight::dig() {
  constexpr int SIDES = 64;
  const float radius = aperture * app().stage().height;
  const float rings[] = {radius * (1 - SOFT / 2), radius * (1 + SOFT / 2), 3000};
  // At either side: a price belongs to its button.
  const float longer = std::max(lit.width / 2 + 10 - radius, 0.f);
  dark->place(hole);
  dark->corners.clear();
  dark->triangles.clear();
  for (int i = 0; i < SIDES; ++i) {
    const float angle = float(i) * 2 * std::numbers::pi_v<float> / SIDES;
    const Vec way{std::cos(angle), std::sin(angle)}, end{way.x > 0 ? longer : -longer, 0};
    for (int ring = 0; ring < 3; ++ring)
      dark->corners.push_back({end + way * rings[ring], ring == 0 ? Colour{0, 0, 0, 0} : DARK});
    const auto here = std::uint32_t(i * 3), next = std::uint32_t((i + 1) % SIDES * 3);
    for (std::uint32_t ring = 0; ring < 2; ++ring)
      dark->triangles.insert(dark->triangles.end(), {here + ring, here + ring + 1, next + ring + 1,
                                                     here + ring, next + ring + 1, next + ring});
  }
}

void Spotlight::turnOff() {
  context.windows.hasTaught(*this);
  movement.cancel();
  stop();
  fadeOut(*this, 150, !isRecycling);
}

// --- hint

Hint::Hint(Parent parent, Context& context, const std::string& text, Ms time) : Group(parent) {
  const auto& stage = app().stage();
  place(this->parent()->toLocal({stage.width / 2, stage.height - 78}));
  auto& plate = add<Picture>("gui/help/hint");
  auto& face = add<Picture>("gui/help/dunvelor-hint-" + std::to_string(context.player.edition.party));
  face.place({-plate.width / 2 + 70, plate.height / 2 - face.height / 2 - 4});
  const RichStyle style{.size = 28, .width = 440, .height = 84, .align = Align::left};
  add<RichText>(text, style).place({-plate.width / 2 + 166 + style.width / 2, -2});
  alpha = 0;
  to({.alpha = 1}, {150});
  after(time + 150, [this] { fadeOut(*this, 150, true); });
}

// --- horn

Horn::Horn(Parent parent, Context&, int value) : Group(parent) {
  add<TextShadow>(std::to_string(-value), TextStyle{.size = 43, .align = Align::right}).x = -26;
  add<Picture>("gui/hq/icon-boost", Vec{75, 79}).x = 14;
  scale(0.01f);
}
void Horn::use(Ms time) {
  to({.scale = 1}, {time * 0.2, 0, ease::inQuart});
  by({.y = -60}, {time});
  to({.alpha = 0}, {time * 0.4, time * 0.6}, [this] { remove(); });
}

// --- spinner

static void turn(Node& hand, Ms time) {
  hand.by({.rotation = 360}, {time}, [&hand, time] { turn(hand, time); });
}
Spinner::Spinner(Parent parent, Context& context, Kind kind, Ms time) : Group(parent), context(context) {
  const bool isYellow = kind == yellow;
  if (isYellow)
    add<Picture>("gui/store/spec-timer-icon-circle", Vec{64, 64});
  else
    add<Picture>("gui/battle/timer-icon", Vec{33, 33});
  auto& hand = isYellow ? add<Picture>("gui/store/spec-timer-icon-arrow", Vec{18, 41})
                        : add<Picture>("gui/battle/timer-arrow", Vec{14, 14});
  if (isYellow) hand.anchor = {0.5f, 0.78f};
  turn(hand, time);
}

void Spinner::giveUp(float width) {
  app().bus.send(NothingCame{});
  clear();
  add<TextShadow>(context.texts["network_problems"], TextStyle{.size = 26, .colour = rgb(0xFEF4DE)})
      .fit(width);
}

// --- cup

Cup::Cup(Parent parent, Context&, CupStyle style) : Group(parent) {
  const std::string name = style.img.empty() ? "gui/netplay/cup-" + style.kind : style.img;
  const Vec size{style.width, style.height};
  add<Picture>(name, size).look.exposure = 1;
  behind = &add<Picture>(name, size);
  before = &add<Picture>(name, size);
  behind->wipe = {Wipe::linear, 1, 25, 0.1f};
  before->wipe = {Wipe::linear, 1, 205, 0.1f};
}

void Cup::shine() { glint(0); }

// Behind the glint the plain picture grows, before it the other one gives way;
// between them the bright one shows.
void Cup::glint(Ms delay) {
  behind->wipe.shown = 0;
  before->wipe.shown = 1;
  before->to({.shown = 0}, {1200, delay, ease::outInQuad});
  behind->to({.shown = 1}, {1600, delay + 100, ease::outInQuad}, [this] { glint(1000); });
}

void Cup::grayscale(bool set) {
  behind->stop();
  before->stop();
  before->look.saturation = set ? 0 : 1;
  before->wipe.shown = 1;
  if (!set) glint(0);
}

}
