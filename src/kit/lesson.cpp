#include "kit/lesson.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/scenes.h"
#include "kit/animations.h"
#include "kit/button.h"
#include "kit/press.h"
#include "kit/window.h"
#include "kit/windows.h"

namespace kit {

using namespace engine;

namespace {
constexpr Ms STILL_TIME = 100;  // ms for which the control must stand still before the lesson appears
// Ms without touches before the lesson appears: a pressed button may open a window after its animation.
constexpr Ms UNTOUCHED_TIME = 350;
// A lesson ends if it hasn't appeared within APPEAR_TIMEOUT after it was due.
constexpr Ms APPEAR_TIMEOUT = 3000;
// An animation can hide a control for a moment. A visible lesson ends when its control has been unusable for
// UNUSABLE_TIMEOUT ms.
constexpr Ms UNUSABLE_TIMEOUT = 150;
// A control that moves less than STILL_STEP units in a frame stands still. A visible lesson ends if its control
// is more than LOST_DISTANCE units from where it was when the lesson appeared.
constexpr float STILL_STEP = 0.5f, LOST_DISTANCE = 40;
}

Lesson::Lesson(Parent parent, Context& context, Group& host, Target lessonTarget, Ms delay,
               std::function<void(LessonEnd)> onEnd)
    : Group(parent),
      context(context),
      target(std::move(lessonTarget)),
      host(host),
      hasTarget(target.control),
      dueAt(app().now() + delay),
      ended(std::move(onEnd)) {
  place(host.toLocal({}));
  visible = false;
  const Stage& stage = app().stage();
  veil = &add<Box>(Vec{stage.width * 1.2f, stage.height * 1.2f}, Colour{0, 0, 0, 0});
  veil->place(stage.centre());
  veil->touchWhenHidden = true;
  guard(*veil);
  context.windows.holdSurprises(*this);
  app().input.onKey(*this, [this, &context](std::string_view key, bool isDown) {
    if (key != "back" || !isDown || !isSeen() || skipQuestion) return false;
    const bool leaves = !exitAreas().empty();
    visible = !leaves;  // uncovers the exit button, so that the back key can press it
    end(leaves ? LessonEnd::lost : LessonEnd::dismissed);
    return !leaves;
  });
  // A lesson that points at a control ends when a window opens, for example a window that the player
  // requested before the lesson appeared.
  listen<WindowOpens>([this](const WindowOpens&) {
    if (seen && hasTarget && !skipQuestion) end(LessonEnd::lost);
  });
  watch = eachFrame([this](Ms elapsed) { update(elapsed); });
}

void Lesson::guard(Node& part) {
  part.onTouch([this](const Touch& touch) { return handle(touch); });
  part.onTap([this](const Tap& tap) {
    if (over || letsThrough(tap.at)) return false;
    tapped();
    return true;
  });
}

// The control only gets the end of a touch, so that the player can't drag it away.
bool Lesson::handle(const Touch& touch) {
  if (over) return false;
  if (touch.phase != Touch::ended) return true;
  const auto isThere = [&](const Rect& exit) { return exit.contains(touch.at); };
  const bool leaves = std::ranges::any_of(exitAreas(), isThere);
  // Units. Controls ignore a tap that slips farther, see onPress(). Then the lesson waits for another one.
  const float most = dynamic_cast<const Button*>(target.control.get()) ? 20 : 60;
  const bool isTap = std::hypot(touch.travel.x, touch.travel.y) <= most;
  if (!leaves && (!isTap || !letsThrough(touch.at))) return true;
  end(leaves ? LessonEnd::lost : LessonEnd::pressed);
  return false;
}

bool Lesson::letsThrough(Vec at) const {
  constexpr float PLACE_RADIUS = 60;
  if (!target.control) return false;
  if (target.isAlternative && !isUnderBubble(at) && target.isAlternative(at)) return true;
  if (!target.place) return target.control->boundsOnScreen().contains(at);
  const Vec way = at - *targetPoint();
  return std::hypot(way.x, way.y) < PLACE_RADIUS;
}

std::vector<Rect> Lesson::exitAreas() {
  visible = false;
  std::vector<Rect> ways = context.tutor.exitAreas();
  visible = true;
  return ways;
}

std::vector<Rect> Lesson::buttonAreas() {
  constexpr float LARGEST_BUTTON = 40000;  // square units; larger nodes are backgrounds, not buttons
  visible = false;
  std::vector<Rect> found = app().input.touchable();
  visible = true;
  std::erase_if(found, [](const Rect& one) { return one.width * one.height > LARGEST_BUTTON; });
  return found;
}

std::optional<Vec> Lesson::targetPoint() const {
  if (!target.control) return {};
  if (target.place) return target.control->toScreen(*target.place);
  const Rect all = target.control->boundsOnScreen();
  const Stage& stage = app().stage();
  const float left = std::max(all.left, 0.f), top = std::max(all.top, 0.f),
              right = std::min(all.right(), stage.width), bottom = std::min(all.bottom(), stage.height);
  if (left >= right || top >= bottom) return {};
  return Vec{left + right, top + bottom} * 0.5f;
}

bool Lesson::isInFront() {
  const auto* popup = dynamic_cast<const Popup*>(&host);
  return host.shown() && !(popup && popup->closing()) && app().input.reaches(*this, app().stage().centre());
}

bool Lesson::isUsable() {
  if (!hasTarget) return true;
  const std::optional<Vec> at = targetPoint();
  const auto* button = dynamic_cast<const Button*>(target.control.get());
  if (!at || !target.control->shown() || (button && !button->active())) return false;
  if (target.isUseful && !target.isUseful()) return false;
  const Stage& stage = app().stage();
  if (!Rect{0, 0, stage.width, stage.height}.contains(*at)) return false;
  return app().input.reaches(*target.control, *at);
}

void Lesson::update(Ms elapsed) {
  // When the question has closed, the place where it was still catches late taps, as a window would.
  constexpr Ms LATE_TAP_TIME = 350;
  if (skipQuestion) dueAt = app().now() + LATE_TAP_TIME;
  if (app().now() < dueAt) return;
  // Shows the lesson to test whether it is in front. Hides it to test whether a tap would reach the control.
  const float shownAlpha = std::exchange(alpha, 1.f);
  visible = true;
  const bool isFront = isInFront();
  visible = false;
  const bool isUseful = isUsable();
  visible = seen;
  alpha = shownAlpha;

  const std::optional<Vec> point = targetPoint();
  const Vec way = point && lastTargetPoint ? *point - *lastTargetPoint : Vec{};
  const float moved = std::hypot(way.x, way.y);
  if (!seen) lastTargetPoint = point;
  unusableFor = isFront && isUseful ? 0 : unusableFor + elapsed;
  stillFor = unusableFor == 0 && moved < STILL_STEP ? stillFor + elapsed : 0;
  if (seen) {
    if (!isFront || unusableFor >= UNUSABLE_TIMEOUT || moved > LOST_DISTANCE) end(LessonEnd::lost);
    checkPlace();
  } else if (stillFor >= STILL_TIME && app().now() - app().input.lastTouch() >= UNTOUCHED_TIME) {
    seen = visible = true;
    toFront();  // a panel may have opened meanwhile, and would cover the words
    appear();
  } else if (app().now() - dueAt > APPEAR_TIMEOUT) {
    end(LessonEnd::lost);
  }
}

// Only in builds with sanitizers: ends the game if there are two lessons, or one on the wrong scene.
void Lesson::checkPlace() const {
#ifdef GAME_SANITIZE
  if (!isSeen()) return;
  const Node* scene = &host;
  while (scene && !dynamic_cast<const Scene*>(scene)) scene = scene->parent();
  const bool isForeign = scene && scene != app().scenes.current();
  if (!isForeign && context.tutor.shows(*this)) return;
  app().log("A lesson stands where it doesn't belong", Level::error);
  std::abort();
#endif
}

void Lesson::end(LessonEnd how) {
  if (std::exchange(over, true)) return;
  watch.cancel();
  context.windows.releaseSurprises(*this);
  if (how == LessonEnd::read || how == LessonEnd::dismissed) ignoreRepeatedTaps(app());
  stop();
  fadeOut(*this, 150, true);
  if (ended) ended(how);
}

}
