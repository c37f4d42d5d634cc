// The display tree (scene graph): every object that can be seen or touched is a Node in it.
//
// The tree owns its objects. They are made by Group::add, live until remove() (or until their group
// is removed) and are reached from elsewhere by Ref. A Node is an Owner: its timers, tweens and
// listeners end when it is removed.
#pragma once
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "engine/owner.h"

namespace engine {

class Group;
class Painter;

struct Touch {
  enum Phase { began, moved, ended, cancelled };
  int id = 0;
  Phase phase = began;
  Vec at, start;  // on the screen; toLocal() turns them into an object's own coordinates
  Vec step;    // how far the finger has moved since this object's previous touch event; 0 at its first event
  Vec travel;  // at - start
};
struct Tap {  // sent after a release near the place where the touch began
  Vec at;
};

// Fields that a tween can change: to({.x = 5, .alpha = 0}). An object ignores the
// fields that it doesn't have.
struct Pose {
  using Value = std::optional<float>;
  Value x, y, scale, xScale, yScale, rotation, alpha;  // scale sets xScale and yScale
  Value width, height;                                 // of a Drawable or a Clip
  Value hue, exposure, saturation, brightness;         // look of a Drawable
  Value shown;                                         // wipe.shown of a Drawable
};

// Tells a new object which group it joins. Only Group::add makes a Parent; constructors pass it on.
class Parent {
 public:
  Group& group;

 private:
  friend class Group;
  explicit Parent(Group& group) : group(group) {}
};

class Node : public Owner {
 public:
  explicit Node(Parent);
  ~Node() override;

  // Place of the anchor (for groups: of their origin) in the parent.
  // y points down, rotation is in degrees, clockwise.
  float x = 0, y = 0, xScale = 1, yScale = 1, rotation = 0;
  float alpha = 1;  // multiplied with the alpha of all parents
  bool visible = true;
  // Takes touches even if its `visible` is false or its `alpha` is 0, but not if a parent is hidden.
  bool touchWhenHidden = false;

  void place(Vec at) { x = at.x, y = at.y; }
  void scale(float both) { xScale = yScale = both; }

  Group* parent() const { return above; }  // nullptr after remove(), and for the root
  // Ends all tasks of this object and its children at once, and empties each Ref to these objects. The memory
  // is freed after all callbacks of the frame, so an object may remove itself in its own callback.
  void remove();
  bool removed() const { return gone; }
  void toFront();
  void toBack();
  // Moves the object to another group, or to another index in its group. Index -1 is the top.
  // keepPlace: changes x and y so that the object stays at its place on the screen.
  void moveTo(Group&, int index = -1, bool keepPlace = false);

  Vec toScreen(Vec local = {}) const;
  Vec toLocal(Vec screen) const;
  virtual Rect bounds() const;  // in its own coordinates
  Rect boundsInParent() const;
  Rect boundsOnScreen() const;
  bool shown() const;  // visible and not fully transparent, and so are all its parents

  // Tweens. Start values are read when the delay is over. If two tweens change the same field at the
  // same time, the tween of the earlier call stops changing it.
  Task to(Pose, Timing = {}, std::function<void()> done = {});
  Task by(Pose, Timing = {}, std::function<void()> done = {});  // changes the values by these amounts
  // Sets the pose now, and moves from there back to the values before the call.
  Task from(Pose, Timing = {}, std::function<void()> done = {});
  void stop();  // ends its own tweens, not those of its children

  // If a listener returns true, the parents and the objects beneath don't get the event.
  Task onTouch(std::function<bool(const Touch&)>);
  Task onTap(std::function<bool(const Tap&)>);
  Task onRemove(std::function<void()>);  // called once, before the tasks of the object end

  virtual void draw(Painter&) {}
  virtual bool hit(Vec local) const;  // whether the object reacts to touches at this point
  // Called when a touch moves. True: from now on, only this object gets the touch.
  virtual bool drags(const Touch&) const { return false; }
  virtual void held() {}  // a touch has begun on it or on something inside
  // Scrolls by this many notches of a mouse wheel. False: it can't scroll, so its parent is asked next.
  virtual bool rolls(float steps) { return (void)steps, false; }
  virtual float* field(Pose::Value Pose::* which);  // the field for a tween; nullptr: the object lacks it

 protected:
  struct Root {};
  Node(App&, Root);
  void changed();  // call it after a visible change; otherwise a cached group shows the old state

 private:
  friend class Group;
  friend class Input;
  friend class App;
  friend class Painter;
  struct ListenerLists;
  Task tween(int kind, Pose, Timing, std::function<void()> done);
  void tellRemoval();
  void dieAll();

  Group* above = nullptr;
  bool gone = false, wasCached = false;  // wasCached: has ever been recorded in a cached group
  std::unique_ptr<ListenerLists> listeners;
};

class Group : public Node {  // a Node with children; components of the game derive from it
 public:
  using Node::Node;
  ~Group() override;

  // For thousands of pictures that rarely change, like the ground of a map: the vertices stay on the
  // graphics card. Adding, removing, re-ordering and tweens update them. After assigning a field of a
  // descendant, call refresh().
  bool cached = false;
  void refresh();

  template <class T, class... A>
  T& add(A&&... args) {  // makes T(Parent, args...) on top of the other children
    return *new T(Parent(*this), std::forward<A>(args)...);
  }
  int count() const { return int(children.size()); }
  Node& child(int index) const { return *children[index]; }  // 0 is the lowest
  void clear();

  Rect bounds() const override;  // of all children, hidden ones included
  void draw(Painter&) override;
  bool hit(Vec local) const override;                // whether a visible child is hit
  virtual bool isOpenAt(Vec) const { return true; }  // whether a touch there can reach the children

 private:
  friend class Node;
  friend class Input;
  friend class App;
  friend class Painter;
  std::vector<Node*> children;
  std::shared_ptr<struct GroupCache> cache;  // the recorded vertices, if `cached` is set
};

class Clip
    : public Group {  // its children are seen and touched only within a box, whose centre is the origin
 public:
  Clip(Parent, Vec size);
  Vec size;
  Rect bounds() const override;
  void draw(Painter&) override;
  bool hit(Vec local) const override;
  bool isOpenAt(Vec local) const override { return hit(local); }
  float* field(Pose::Value Pose::* which) override;
};

}
