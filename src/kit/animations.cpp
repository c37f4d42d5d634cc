/*
 * Builds the repeating animations from chains of tweens, and the single effects from one or two. A
 * public function notes the node's scale, position or rotation at the start, and the matching step
 * function passes these rest values on from tween to tween. Each swing is therefore measured from
 * the same rest, and errors don't add up. Starting a second animation of the same kind in
 * mid-swing would take the current pose as the rest.
 */
#include "kit/animations.h"

#include "engine/app.h"
#include "engine/widgets.h"

namespace kit {

using namespace engine;

// Each step starts the next one when its tween ends. So Node::stop() ends the whole animation.

static void pulseStep(Node& node, Swing s, Vec scale, float rotation, float side, Ms time) {
  Pose pose{.xScale = scale.x * (1 + s.range * side), .yScale = scale.y * (1 + s.range * side)};
  if (s.rotation != 0) pose.rotation = rotation + s.rotation * side;
  node.to(pose, {time, s.delay, ease::inOutSine}, [=, &node]() mutable {
    // The delay holds only before the first swing.
    s.delay = 0;
    pulseStep(node, s, scale, rotation, -side, s.time);
  });
}
void pulse(Node& node, Swing s) {
  // The first swing is shorter, as it starts from rest and not from the opposite extreme.
  pulseStep(node, s, {node.xScale, node.yScale}, node.rotation, 1, s.time * 0.6);
}

static void bounceStep(Node& node, Swing s, Vec scale, float side, std::function<void()> done) {
  node.to({.xScale = scale.x + s.range * side, .yScale = scale.y + s.range * side},
          {s.time, s.delay, ease::outInQuad}, [=, &node, done = std::move(done)]() mutable {
            s.delay = 0;
            // The range halves after each shrink, so growth and shrinkage come in equal pairs. A
            // range of 0.1 falls below the limit after eight halvings, or 16 tweens.
            if (side < 0) s.range /= 2;
            if (s.range > 0.0005f) return bounceStep(node, s, scale, -side, std::move(done));
            node.xScale = scale.x, node.yScale = scale.y;
            if (done) done();
          });
}
void bounce(Node& node, Swing s, std::function<void()> done) {
  bounceStep(node, s, {node.xScale, node.yScale}, 1, std::move(done));
}

static void shakeStep(Node& node, Vec rest, Vec by, float turn, float rotation, float side, Ms time, Ms first,
                      Ms delay) {
  // Only what really moves goes into the pose, so a shake along x leaves y and the rotation alone.
  Pose pose;
  if (by.x != 0) pose.x = rest.x + by.x * side;
  if (by.y != 0) pose.y = rest.y + by.y * side;
  if (rotation != 0) pose.rotation = turn + rotation * side;
  node.to(pose, {first, delay, ease::linear},
          [=, &node] { shakeStep(node, rest, by, turn, rotation, -side, time, time, 0); });
}
void shake(Node& node, Ms time, Vec by, float rotation, Ms delay) {
  shakeStep(node, {node.x, node.y}, by, node.rotation, rotation, 1, time, time * 0.7, delay);
}

static void flutterStep(Node& node, float rest, Ms time, float degrees, Ms delay) {
  // Each swing has 0.4 of the last one's angle, to the other side. From 0.5 degrees this gives
  // 0.2, 0.08, 0.032 and 0.0128. The next would be 0.00512, so that tween returns to the rest
  // instead.
  const bool isOver = std::abs(degrees) <= 0.01f;
  node.to({.rotation = isOver ? rest : rest + degrees}, {time, delay, ease::inOutQuad}, [=, &node] {
    if (!isOver) flutterStep(node, rest, time, degrees * -0.4f, 0);
  });
}
void flutter(Node& node, Ms time, float degrees, Ms delay) {
  const bool isLeft = node.app().random.whole(0, 1);
  flutterStep(node, node.rotation, time, isLeft ? -degrees : degrees, delay);
}

static void blinkStep(Node& node, Ms time, Ms delay, float alpha) {
  node.to({.alpha = alpha}, {time, delay}, [=, &node] { blinkStep(node, time, delay, 1 - alpha); });
}
void blink(Node& node, Ms time, Ms delay) {
  // With a time of 0, the endless chain would have no pause between its steps.
  if (time > 0) blinkStep(node, time, delay, 0);
}

void flyIn(ListView& list) {
  constexpr float FLIGHT_HEIGHT = 500;
  Ms last = 0;
  for (int i = 0, place = 1; i < list.count(); ++i) {
    Group* row = list.row(i);
    if (!row) continue;
    // The first visible row takes 396 ms after a delay of 170 ms, and lower rows are quicker. At
    // place 9 the time is negative, so at most eight rows fly and the rest stay in place.
    const Ms time = 450 * (1 - 0.12 * place), delay = std::max(0.0, 200 * (1 - 0.15 * place));
    ++place;
    if (time <= 0) break;
    row->from({.y = row->y + FLIGHT_HEIGHT}, {time, delay, ease::outBack});
    last = std::max(last, time + delay);
  }
  list.locked = true;
  list.after(last, [&list] { list.locked = false; });
}

void flip(Node& side, Node& other, std::function<void()> done) {
  // `side` keeps its narrow scale while hidden. A flip back works because the side to be shown is
  // set to 0.01 and always grows to 1.
  side.to({.xScale = 0.01f}, {100, 0, ease::inOutCubic}, [&side, &other, done = std::move(done)] {
    side.visible = false;
    other.visible = true;
    other.xScale = 0.01f;
    other.to({.xScale = 1}, {100, 0, ease::inOutCubic}, done);
  });
}

Group& coverWithBlur(Group& group, Ms time, std::function<void()> done) {
  Group& veil = group.add<Group>();
  veil.app().pictures.blurScreen(veil, [&veil, time, done = std::move(done)](const std::string& name) {
    const Vec middle = veil.app().stage().centre();
    Picture& picture = veil.add<Picture>(name, middle * 2);
    picture.place(veil.toLocal(middle));
    picture.alpha = 0;
    fadeIn(picture, time, done);
  });
  return veil;
}

void fadeIn(Node& node, Ms time, std::function<void()> done) {
  node.to({.alpha = 1}, {time}, std::move(done));
}
void fadeOut(Node& node, Ms time, bool remove, std::function<void()> done) {
  node.to({.alpha = 0}, {time}, [&node, remove, done = std::move(done)] {
    // `done` runs before the removal, so it can still use the node.
    if (done) done();
    if (remove) node.remove();
  });
}

}
