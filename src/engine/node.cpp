/*
 * Keeps the display tree in order: how objects join, move and leave, where they are on the screen,
 * and how their tweens and listeners start. An object enters its parent's list in its constructor.
 * remove() first runs the onRemove listeners of the whole branch, then refreshes the cached groups
 * above, unlinks the object, ends the tasks and hands the object to the app's `removed` list.
 * `gone` is set at the start of this, and from then on the object refuses moves, tweens and new
 * listeners. Edits of the tree call changed(), because a cached group would otherwise keep its old
 * vertices.
 */
#include "engine/node.h"

#include <algorithm>
#include <array>
#include <limits>

#include "engine/app_internals.h"
#include "engine/listeners.h"
#include "engine/painter.h"

namespace engine {

Node::Node(Parent parent) : Owner(parent.group.app()), above(&parent.group) {
  above->children.push_back(this);
  changed();
}
Node::Node(App& app, Root) : Owner(app) {}

Node::~Node() {
  // `above` is still set only if the constructor of a derived class has thrown.
  if (above) std::erase(above->children, this);
}

// --- removal and order

void Node::tellRemoval() {
  // Set before a listener runs: a second remove() from inside a listener then returns at once, and
  // onRemove() can't add to the list that is being walked.
  gone = true;
  if (listeners)
    for (std::size_t i = 0; i < listeners->removal.size(); ++i)
      if (auto call = listeners->removal[i]; call->active()) {
        TaskState::Running running(*call);
        call->end();
        app().internals().guard([&] { call->call(); });
      }
  if (auto* group = dynamic_cast<Group*>(this))
    for (std::size_t i = 0; i < group->children.size();) {
      // With children A, B and C, let B's listener remove A. B moves to index 0 and index 1 now
      // holds C, so the walk starts again at 0. It passes over B, which is already gone, and goes
      // on to C.
      Node* child = group->children[i];
      if (!child->gone) child->tellRemoval();
      // A listener may have removed other children, which moves the rest.
      i = i < group->children.size() && group->children[i] == child ? i + 1 : 0;
    }
}

void Node::dieAll() {
  gone = true;
  die();
  if (auto* group = dynamic_cast<Group*>(this))
    for (Node* child : group->children) child->dieAll();
}

void Node::remove() {
  if (gone || !above) return;
  // The listeners run while the object is still linked, so parent() and toScreen() work in them.
  // changed() also has to come before `above` is cleared, because it climbs through it.
  tellRemoval();
  changed();
  std::erase(above->children, this);
  above = nullptr;
  dieAll();
  // Only the top of the branch goes into the list. Its descendants stay in their groups'
  // `children` and are deleted by ~Group.
  app().internals().removed.push_back(this);
}

void Node::toFront() {
  if (above) moveTo(*above);
}
void Node::toBack() {
  if (above) moveTo(*above, 0);
}

void Node::moveTo(Group& to, int index, bool keepPlace) {
  if (gone || !above) return;
  for (const Node* n = &to; n; n = n->above)  // a group can't be moved into itself
    if (n == this) return;
  // Measured before the object leaves its old parent. Only the anchor's place is kept later; the
  // new parents' scale and rotation still change how the object looks.
  const Vec place = above->toScreen({x, y});
  // Called twice: here for the cached groups that lose the object, and at the end for those that
  // gain it.
  changed();
  std::erase(above->children, this);
  above = &to;
  // Counted after the erase, so an index refers to the list without this object. In a group of
  // three, index 5 becomes min(5, 2) = 2, the top.
  const int top = to.count();
  to.children.insert(to.children.begin() + (index < 0 ? top : std::min(index, top)), this);
  if (keepPlace) this->place(to.toLocal(place));
  changed();
}

void Group::clear() {
  // Goes from the top down and checks the index each time, because a removal listener may remove
  // further children and shorten the list.
  for (std::size_t i = children.size(); i-- > 0;)
    if (i < children.size()) children[i]->remove();
}

Group::~Group() {
  // `above` is cleared first; otherwise ~Node would erase the child from the list that this loop
  // is walking.
  for (Node* child : children) {
    child->above = nullptr;
    delete child;
  }
}

// --- place and size

static Matrix toTop(const Node* node) {
  // Each parent's matrix is multiplied from the left, so a point passes through the object's own
  // matrix first and the root's last.
  Matrix m = Matrix::of(*node);
  for (const Node* n = node->parent(); n; n = n->parent()) m = Matrix::of(*n) * m;
  return m;
}

Vec Node::toScreen(Vec local) const { return toTop(this) * local; }
Vec Node::toLocal(Vec screen) const { return toTop(this).applyInverse(screen); }

// The upright box around a transformed one. All four corners are needed, because rotation can make
// any of them the outermost: a 10 x 10 box turned by 45 degrees needs about 14.1 x 14.1.
static Rect around(const Matrix& m, Rect r) {
  float left = std::numeric_limits<float>::max(), top = left, right = -left, bottom = -left;
  for (Vec corner : {Vec{r.left, r.top}, {r.right(), r.top}, {r.left, r.bottom()}, {r.right(), r.bottom()}}) {
    const Vec p = m * corner;
    left = std::min(left, p.x), right = std::max(right, p.x);
    top = std::min(top, p.y), bottom = std::max(bottom, p.y);
  }
  return {left, top, right - left, bottom - top};
}

Rect Node::bounds() const { return {}; }
Rect Node::boundsInParent() const { return around(Matrix::of(*this), bounds()); }
Rect Node::boundsOnScreen() const { return around(toTop(this), bounds()); }

Rect Group::bounds() const {
  if (children.empty()) return {};
  // Starts from a real child, not from an empty box, which would pull the origin into the result.
  Rect all = children[0]->boundsInParent();
  for (const Node* child : children) {
    const Rect r = child->boundsInParent();
    const float left = std::min(all.left, r.left), top = std::min(all.top, r.top);
    all = {left, top, std::max(all.right(), r.right()) - left, std::max(all.bottom(), r.bottom()) - top};
  }
  return all;
}

bool Node::shown() const {
  if (gone) return false;
  for (const Node* n = this; n; n = n->above)
    if (!n->visible || n->alpha <= 0) return false;
  return true;
}

bool Node::hit(Vec local) const { return bounds().contains(local); }

bool Group::hit(Vec local) const {
  for (const Node* child : children)
    if (child->visible && child->alpha > 0 && child->hit(Matrix::of(*child).applyInverse(local))) return true;
  return false;
}

// --- cached groups

void Node::changed() {
  // The parent's flags count too: a new child has never been recorded itself, but its parent may
  // have been. Otherwise the climb is skipped, which keeps changes outside cached groups cheap.
  if (!wasCached && !(above && (above->wasCached || above->cached))) return;
  for (Node* n = this; n; n = n->above)
    if (auto* group = dynamic_cast<Group*>(n); group && group->cached) group->refresh();
}

void Group::refresh() { cache.reset(); }

// --- tweens

namespace {
using Field = Pose::Value Pose::*;
// `scale` is missing because tween() turns it into xScale and yScale first.
constexpr std::array<Field, 13> FIELDS{&Pose::x,         &Pose::y,        &Pose::xScale, &Pose::yScale,
                                       &Pose::rotation,  &Pose::alpha,    &Pose::width,  &Pose::height,
                                       &Pose::hue,       &Pose::exposure, &Pose::shown,  &Pose::saturation,
                                       &Pose::brightness};
enum { TO, BY, FROM };
}

float* Node::field(Field which) {
  if (which == &Pose::x) return &x;
  if (which == &Pose::y) return &y;
  if (which == &Pose::xScale) return &xScale;
  if (which == &Pose::yScale) return &yScale;
  if (which == &Pose::rotation) return &rotation;
  if (which == &Pose::alpha) return &alpha;
  return nullptr;
}

Task Node::tween(int kind, Pose pose, Timing timing, std::function<void()> done) {
  if (gone) return {};
  // A single axis wins over `scale`: {.scale = 2, .xScale = 1} gives xScale 1 and yScale 2.
  if (pose.scale) {
    if (!pose.xScale) pose.xScale = pose.scale;
    if (!pose.yScale) pose.yScale = pose.scale;
  }
  std::vector<Tween::Change> changes;
  changes.reserve(4);
  for (Field f : FIELDS)
    if (const auto& target = pose.*f)
      if (float* value = field(f)) {
        // from() swaps the roles: with x at 10, from({.x = 0}) notes 10 as the target and puts x
        // at 0 immediately, even if the timing has a delay.
        if (kind == FROM) {
          changes.push_back({value, 0, 0, *value});
          *value = *target;
        } else {
          changes.push_back({value, 0, 0, *target});
        }
      }
  if (kind == FROM) changed();
  Task task = animate(timing, {}, std::move(done));
  // Relies on animate() having just put its tween at the end of the list, so nothing that starts
  // another tween may come between these two lines.
  Tween& tween = *app().internals().tweens.back();
  tween.changes = std::move(changes);
  tween.relative = kind == BY;
  return task;
}

Task Node::to(Pose pose, Timing timing, std::function<void()> done) {
  return tween(TO, pose, timing, std::move(done));
}
Task Node::by(Pose pose, Timing timing, std::function<void()> done) {
  return tween(BY, pose, timing, std::move(done));
}
Task Node::from(Pose pose, Timing timing, std::function<void()> done) {
  return tween(FROM, pose, timing, std::move(done));
}

void Node::stop() {
  for (TaskState* work = works; work;) {
    // Read before end(), which may unlink the task.
    TaskState* next = work->after;
    if (work->kind == TaskState::tween) work->end();
    work = next;
  }
}

// --- listeners

Task Node::onTouch(std::function<bool(const Touch&)> hear) {
  if (gone) return {};
  if (!listeners) listeners = std::make_unique<ListenerLists>();
  auto listener = std::make_shared<Listener<Touch>>();
  listener->hear = std::move(hear);
  listener->attach(*this);
  listeners->touch.add(listener);
  return Task(listener);
}

Task Node::onTap(std::function<bool(const Tap&)> hear) {
  if (gone) return {};
  if (!listeners) listeners = std::make_unique<ListenerLists>();
  auto listener = std::make_shared<Listener<Tap>>();
  listener->hear = std::move(hear);
  listener->attach(*this);
  listeners->tap.add(listener);
  return Task(listener);
}

Task Node::onRemove(std::function<void()> call) {
  if (gone) return {};
  if (!listeners) listeners = std::make_unique<ListenerLists>();
  auto listener = std::make_shared<Call>(std::move(call));
  listener->attach(*this);
  listeners->removal.push_back(listener);
  return Task(listener);
}

// --- drawing

void Group::draw(Painter& painter) {
  if (cached) return painter.cachedGroup(*this);
  for (Node* child : children) painter.child(*child);
}

Clip::Clip(Parent parent, Vec size) : Group(parent), size(size) {}
Rect Clip::bounds() const { return {-size.x / 2, -size.y / 2, size.x, size.y}; }
bool Clip::hit(Vec local) const { return bounds().contains(local); }
void Clip::draw(Painter& painter) {
  painter.clip(bounds(), [&] { Group::draw(painter); });
}
// Adds the box to the fields that a tween can reach, so to({.width = 200}) widens the visible part
// without scaling the children.
float* Clip::field(Pose::Value Pose::* which) {
  if (which == &Pose::width) return &size.x;
  if (which == &Pose::height) return &size.y;
  return Node::field(which);
}

}
