/*
 * Scrolls content by finger, wheel or code, shows long lists and edits text. Every movement of a
 * ScrollView goes through put(), which calls scrolled(); there a ListView builds the rows that
 * come near and removes the others. A released drag continues in glide() or ends in settle(),
 * which reports `rested` or first animates back into the range. `motion` holds the running glide
 * or animation, and `speed` is 0 during an animation. A TextField gets its keys in typed() between
 * focus() and leave(). Listeners may destroy a widget, so code that uses it after tell() checks a
 * Ref first.
 */
#include "engine/widgets.h"

#include <algorithm>
#include <cmath>

#include "engine/app_internals.h"
#include "engine/fonts.h"
#include "engine/listeners.h"
#include "engine/painter.h"

namespace engine {

namespace {
constexpr float FASTEST = 2;      // units per ms
constexpr float SLOWEST = 0.02f;  // below this the view is at rest
constexpr Ms LONGEST_FLING = 250, BACK = 400, SAME_FRAME = 4;
constexpr float SHORTEST_FLING = 40;  // units of the screen
// In units per ms. If a view scrolls faster, nobody can aim at its buttons: a touch stops the view and taps nothing.
constexpr float GLIDING = 0.1f;
}

struct ScrollView::ListenerLists {
  Listeners<Listener<Event>> all;
};

ScrollView::ScrollView(Parent parent, Vec size, ScrollStyle style)
    : Clip(parent, size), manner(style), listeners(std::make_unique<ListenerLists>()), inside(&add<Group>()) {
  // The view gets the touches for which no child returns true. It gets the focus only when a drag begins,
  // because with the focus, no tap would reach the children.
  onTouch([this](const Touch& touch) {
    touched(touch);
    return !manner.letsTapsThrough;
  });
  onTap([this](const Tap&) { return !manner.letsTapsThrough; });
  put(0);
}
ScrollView::~ScrollView() = default;

float ScrollView::position() const { return at; }

float ScrollView::range() const {
  const auto end = [this](const Rect& box) { return manner.across ? box.right() : box.bottom(); };
  // A list sets `length`, because most of its rows may not exist; otherwise the bounds of the
  // content count. Content that ends at 1000 with padding 10 in a view of 600 gives 1000 + 20 -
  // 600 = 420. Content that fits gives 0.
  const float whole = (length ? *length : end(inside->bounds())) + 2 * padding;
  return std::max(0.f, whole - (manner.across ? size.x : size.y));
}

void ScrollView::put(float position) {
  // Not clamped here, because a bouncing view may go beyond its ends. Callers that want a place
  // within the range clamp it themselves.
  at = position;
  // The origin is the centre of the view, so -size / 2 is its corner. In a view 600 high with
  // padding 10, position 100 puts the content at -300 + 10 - 100 = -390.
  inside->x = -size.x / 2 + (manner.across ? padding - at : 0);
  inside->y = -size.y / 2 + (manner.across ? 0 : padding - at);
  scrolled();
}

bool ScrollView::drags(const Touch& touch) const {
  const float along = manner.across ? touch.travel.x : touch.travel.y;
  // A touch that has just stopped a fast view counts as a drag without any travel. This holds only
  // in the frame that held() noted.
  if (caughtIn == app().internals().frame) return true;
  return !locked && std::abs(along) > manner.dragStart && (manner.bounce || range() > 0);
}

void ScrollView::held() {
  touchStart = app().now();
  // A further finger doesn't disturb a running drag. With speed 0 the view rests or follows
  // scrollTo(), and a touch doesn't stop that animation.
  if (finger >= 0 || speed == 0) return;
  // Must come before settle(), which sets the speed to 0.
  if (std::abs(speed) > GLIDING) caughtIn = app().internals().frame;
  motion.cancel();
  settle();
}

bool ScrollView::rolls(float steps) {
  constexpr float STEP = 90;
  if (locked || range() <= 0) return false;
  const bool isOnItsWay = motion.active() && speed == 0;  // not while it glides
  // Quick steps of the wheel add up from the goal, not from the place reached so far: two steps
  // from 0 lead to 180, even if the view has only come to 40. While it glides, `goal` is out of
  // date.
  scrollTo((isOnItsWay ? goal : at) + steps * STEP, {.time = 120, .ease = ease::outQuad});
  return true;
}

void ScrollView::touched(const Touch& touch) {
  const auto along = [&](Vec v) { return manner.across ? v.x : v.y; };
  const Ms now = app().now();
  if (app().input.holder(touch.id) != this) return;
  const float place = along(toLocal(touch.at));
  if (finger != touch.id) {  // the drag begins
    if (touch.phase != Touch::moved || std::abs(along(touch.travel)) <= manner.dragStart) return;
    motion.cancel();
    finger = touch.id;
    // The sum of finger and position stays constant during a drag. Gripped at 300 with position
    // 50, it is 350; a finger at 280 then wants position 70. As it is taken only now, the view
    // doesn't jump by the distance that started the drag.
    grip = place + at;
    speed = 0;
    lastMove = now;
    measured = at;
    return;
  }
  if (touch.phase == Touch::moved) {
    // With bounce, a wanted position of -40 becomes -20; without it, 0.
    float wanted = grip - place;
    const float end = range(), inRange = std::clamp(wanted, 0.f, end);
    // Beyond the ends the view follows the finger at half speed.
    wanted = manner.bounce ? inRange + (wanted - inRange) / 2 : inRange;
    // After a slow frame, several moves arrive at nearly the same time. Only the first one measures the speed.
    if (const Ms passed = now - lastMove; passed >= SAME_FRAME) {
      const float fresh = std::clamp(float((wanted - measured) / passed), -FASTEST, FASTEST);
      // The first measurement counts in full, later ones are mixed with the speed so far, so that
      // one uneven frame changes little.
      speed = speed == 0 ? fresh : speed * 0.4f + fresh * 0.6f;
      lastMove = now;
      // Changes only together with `lastMove`. The way of a skipped move thus counts in the next
      // measurement.
      measured = wanted;
    }
    put(wanted);
    return tell(moved);
  }
  finger = -1;
  // No fling if the finger only slipped during a tap, stood still before the release, or was down for long.
  const bool isSlip = std::abs(along(touch.travel)) < SHORTEST_FLING;
  if (touch.phase == Touch::cancelled || isSlip || now - touchStart > LONGEST_FLING || now - lastMove > 60)
    speed = 0;
  if (std::abs(speed) > SLOWEST)
    motion = eachFrame([this](Ms elapsed) { glide(elapsed); });
  else
    settle();
}

void ScrollView::glide(Ms elapsed) {
  // `friction` is the factor for 1/60 s, and the power adapts it to the real time: with 0.9, a
  // frame of 33.3 ms gives 0.81. So a glide slows down alike at any frame rate.
  speed *= std::pow(manner.friction, float(elapsed * 60 / 1000));
  const float end = range(), next = at + speed * float(elapsed);
  // Judged before the position is clamped, so that a view without bounce also notices its end and
  // stops.
  const bool outside = next < 0 || next > end;
  put(manner.bounce ? next : std::clamp(next, 0.f, end));
  const Ref<ScrollView> self(*this);
  tell(moved);
  // The listener may have removed the view, or stopped the glide with jumpTo().
  if (!self || !motion.active()) return;
  if (outside) speed *= 0.7f;
  // Beyond an end, a bouncing view turns back already below 0.2 instead of creeping on to SLOWEST.
  if (std::abs(speed) < SLOWEST || (outside && (!manner.bounce || std::abs(speed) < 0.2f))) {
    motion.cancel();
    settle();
  }
}

void ScrollView::settle() {
  speed = 0;
  const float target = std::clamp(at, 0.f, range());
  // The exact comparison works because clamp() returns a position within the range unchanged.
  // Otherwise `rested` follows when the way back is done.
  if (target == at) return tell(rested);
  scrollTo(target, {.time = BACK, .ease = ease::outQuad});
}

Task ScrollView::scrollTo(float position, Timing timing, std::function<void()> done) {
  motion.cancel();
  speed = 0;
  // Clamped to the range as it is now; content that is added later doesn't move the goal.
  goal = std::clamp(position, 0.f, range());
  const float from = at, way = goal - from;
  motion = animate(
      timing,
      [this, from, way](float part) {
        put(from + way * part);
        tell(moved);
      },
      [this, done = std::move(done)] {
        // Made before the call, because a listener may destroy the view; then `done` isn't called.
        const Ref<ScrollView> self(*this);
        tell(rested);
        if (self && done) done();
      });
  return motion;
}

void ScrollView::jumpTo(float position) {
  motion.cancel();
  speed = 0;
  const float before = at;
  put(std::clamp(position, 0.f, range()));
  // A jump reports `moved` but not `rested`, and nothing at all if the position stays the same.
  if (at != before) tell(moved);
}

void ScrollView::returnToEnd() {
  if (at > range()) jumpTo(range());
}

Task ScrollView::onScroll(std::function<void(Event)> call) {
  auto listener = std::make_shared<Listener<Event>>();
  listener->hear = [call = std::move(call)](const Event& e) {
    call(e);
    return false;
  };
  listener->attach(*this);
  listeners->all.add(listener);
  return Task(listener);
}

void ScrollView::tell(Event event) {
  listeners->all.each([&](Listener<Event>& h) { app().internals().guard([&] { h.hear(event); }); });
}

// --- lists

ListView::ListView(Parent parent, Vec size, ScrollStyle style) : ScrollView(parent, size, style) {}

void ListView::rows(std::vector<float> sizes, std::function<void(Group&, int)> draw) {
  // Destroys the groups to which the entries in `all` point, so both are cleared together.
  content().clear();
  all.clear();
  length = 0;
  // Set before append(), which already builds the visible rows with it.
  fill = std::move(draw);
  append(std::move(sizes));
  // Keeps the old position as far as the new rows reach, so a refreshed list doesn't go back to
  // its start.
  jumpTo(position());
}

void ListView::append(std::vector<float> sizes) {
  for (float size : sizes) {
    all.push_back({size});
    *length += size;
  }
  scrolled();
}

Group* ListView::row(int index) const {
  // Null also for a valid index whose row is too far away to exist at the moment.
  return index >= 0 && index < count() ? all[std::size_t(index)].group : nullptr;
}

void ListView::scrolled() {
  const float view = manner.across ? size.x : size.y;
  float start = 0;
  for (int i = 0; i < count(); ++i) {
    Row& row = all[std::size_t(i)];
    const float place = padding - position() + start;
    // Rows exist up to a quarter of the view beyond each end: in a view of 400, those that touch
    // the range from -100 to 500. They are thus ready before they come into sight.
    const bool near = place + row.size > -view / 4 && place < view * 5 / 4;
    if (near && !row.group) build(i, start);
    if (!near && row.group) std::exchange(row.group, nullptr)->remove();
    start += row.size;
  }
}

void ListView::erase(int index) {
  const float gap = all[std::size_t(index)].size;
  if (Group* row = all[std::size_t(index)].group) row->remove();
  all.erase(all.begin() + index);
  *length -= gap;
  // The rows after the gap have a new index, but their groups were drawn and their taps bound with
  // the old one. So the rows are built anew.
  redraw();
  jumpTo(position());
  // The rows behind the gap start where they were and slide into place: with a gap of 80, a row
  // that now belongs at 500 starts at 580.
  for (int i = index; i < count(); ++i)
    if (Group* next = row(i))
      next->from(manner.across ? Pose{.x = next->x + gap} : Pose{.y = next->y + gap},
                 {.time = 400, .ease = ease::outQuad});
}

void ListView::redraw() {
  for (Row& row : all)
    if (row.group) std::exchange(row.group, nullptr)->remove();
  scrolled();
}

void ListView::build(int index, float start) {
  Row& entry = all[std::size_t(index)];
  Group& row = content().add<Group>();
  entry.group = &row;
  (manner.across ? row.x : row.y) = start;
  const Vec box = manner.across ? Vec{entry.size, size.y} : Vec{size.x, entry.size};
  Box& ground = row.add<Box>(box, rgb(0, 0));  // gets the taps that the row's content doesn't take
  ground.place(box * 0.5f);
  ground.onTap([this, index](const Tap&) {
    if (onRowTap) onRowTap(index);
    return !manner.letsTapsThrough;
  });
  // `fill` can already find its group with row(index). It must not add or erase rows, because
  // scrolled() still holds a reference into `all`.
  if (fill) fill(row, index);
}

// --- text fields

struct TextField::Editing {
  Task typing;
  Listeners<Listener<Event>> listeners;
  int caret = 0;  // number of letters before it
  Ms since = 0;   // start time of the caret's blinking
};

TextField::TextField(Parent parent, Vec size, TextStyle style, std::string text)
    : Text(parent, std::move(text), std::move(style)), editing(std::make_unique<Editing>()) {
  width = size.x, height = size.y;
  touchWhenHidden = true;
  // Leaves the touch to a surrounding ScrollView, so that a drag can also begin on a text field.
  onTouch([](const Touch&) { return false; });
  onTap([this](const Tap&) {
    // Without this, focus() would return at once for a field that has the focus already, and not
    // empty it.
    if (secret) leave();  // begins anew
    focus();
    return true;
  });
}
TextField::~TextField() = default;

bool TextField::focused() const { return editing->typing.active(); }

void TextField::focus() {
  if (focused() || removed()) return;
  // Nobody sees which letters a password field still holds, or that they aren't selected. The next letters would
  // join them to a password that nobody knows.
  if (secret) set("");
  editing->caret = engine::letters(words);
  editing->since = app().now();
  editing->typing =
      app().input.onText(*this, [this](std::string_view text, std::string_view key) { typed(text, key); });
  app().ports().system.keyboard(true);
  tell(began);
}

void TextField::leave() {
  if (!focused()) return;
  // Cancelled before `ended` is told, so listeners find focused() false.
  editing->typing.cancel();
  app().ports().system.keyboard(false);
  tell(ended);
}

void TextField::putBefore(std::string_view text) {
  // Counted before set() changes `words`. The caret stays between the same letters: in "abc" after
  // the "a", putting "xy" before the text moves it from 1 to 3.
  editing->caret = std::min(editing->caret, engine::letters(words)) + engine::letters(text);
  set(std::string(text) + words);
}

void TextField::typed(std::string_view text, std::string_view key) {
  if (staysOpen && !app().input.reaches(*this)) return leave();  // the player looks at something else
  int& caret = editing->caret;
  // The text may have become shorter since the last key, so the caret is brought back into it.
  caret = std::min(caret, engine::letters(words));
  // Copies, because part() returns views into `words`, which set() replaces.
  const std::string before(part(words, 0, caret)), after(part(words, caret));
  // Restarts the blinking, so that the caret is visible right after each key.
  editing->since = app().now();
  if (!text.empty()) {
    // With limit 10 and 8 letters present, only two of the new ones fit. max() matters if the text
    // is already longer: part() would take a negative count as "to the end".
    if (limit > 0) text = part(text, 0, std::max(0, limit - engine::letters(words)));
    if (text.empty()) return;
    set(before + std::string(text) + after);
    caret += engine::letters(text);
    tell(changed);
  } else if (key == "backspace" && caret > 0) {
    set(std::string(part(before, 0, caret - 1)) + after);
    --caret;
    tell(changed);
  } else if (key == "delete" && !after.empty()) {
    set(before + std::string(part(after, 1)));
    tell(changed);
  } else if (key == "select all" && secret) {
    set("");  // see focus()
    tell(changed);
  } else if (key == "left") {
    caret = std::max(0, caret - 1);
  } else if (key == "right") {
    caret = std::min(engine::letters(words), caret + 1);
  } else if (key == "home") {
    caret = 0;
  } else if (key == "end") {
    caret = engine::letters(words);
  } else if (next && (key == "tab" || (key == "return" && next->words.empty()))) {
    // Tab always goes on to the next field, return only if that one is still empty; otherwise
    // return submits. Listeners of `ended` may destroy the next field, hence the Ref.
    const Ref<TextField> other = next;
    leave();
    if (other) other->focus();
  } else if (key == "return") {
    const Ref<TextField> self(*this);
    tell(submitted);
    if (self && !staysOpen) leave();
  } else if (key == "back") {
    leave();
  }
}

void TextField::layOut() {
  // One asterisk per letter, not per byte, so that the caret's index also fits the hidden text.
  layout = app().internals().fonts->layOut(
      secret ? std::string(std::size_t(engine::letters(words)), '*') : words, form);
  // Qualified, because within this class `changed` alone is the event.
  Node::changed();
}

void TextField::tell(Event event) {
  editing->listeners.each([&](Listener<Event>& h) { app().internals().guard([&] { h.hear(event); }); });
}

Task TextField::onEdit(std::function<void(Event)> call) {
  auto listener = std::make_shared<Listener<Event>>();
  listener->hear = [call = std::move(call)](const Event& e) {
    call(e);
    return false;
  };
  listener->attach(*this);
  editing->listeners.add(listener);
  return Task(listener);
}

void TextField::draw(Painter& painter) {
  layOut();  // `layout` may still contain the hint, or the text from before `secret` changed
  const Rect box = bounds();
  const bool on = focused(), empty = words.empty() && !on && !hint.empty();
  if (empty) layout = app().internals().fonts->layOut(hint, form);
  const std::size_t caret = std::min(std::size_t(editing->caret), layout->carets.size() - 1);
  const float caretAt = layout->carets[caret], room = box.width - layout->size.x;
  float left = form.align == Align::left ? 0 : form.align == Align::right ? room : room / 2;
  // A text that is too wide follows the caret. With a box of 200 and a text of 300, `room` is
  // -100: a caret at 120 shifts the text by -20 and stands in the centre, one at 250 shifts it by
  // -100, which shows the end.
  if (room < 0) left = on ? std::clamp(box.width / 2 - caretAt, room, 0.f) : 0;
  const Vec corner{box.left + left, box.top + (box.height - layout->size.y) / 2};
  painter.clip(box, [&] {
    const float alpha = painter.alpha;
    if (empty) painter.alpha *= 0.5f;
    drawLetters(painter, corner, {1, 1});
    // Only the hint is pale; the painter gets its former alpha back for whatever it draws next.
    painter.alpha = alpha;
    if (on && std::fmod(app().now() - editing->since, 1000) < 500) {
      // The caret is 2 units wide. At the right edge it would otherwise fall outside the clipped
      // box and vanish.
      const float x = std::min(corner.x + caretAt, box.right() - 2);
      const Corner bar[4]{{{x, corner.y}, form.colour},
                          {{x + 2, corner.y}, form.colour},
                          {{x + 2, corner.y + layout->size.y}, form.colour},
                          {{x, corner.y + layout->size.y}, form.colour}};
      painter.polygon(*this, bar, false);
    }
  });
}

}
