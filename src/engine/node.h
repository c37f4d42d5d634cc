#pragma once
// node.h: the display tree
struct Touch {
  enum Phase { began, moved, ended, cancelled };
  int id;  Phase phase;  Vec at, start, step, travel;    // step: since this object's last event; travel: since the start
};
struct Tap { Vec at; };
struct Pose {                                            // what a tween may change
  std::optional<float> x, y, scale, xScale, yScale, rotation, alpha, width, height, hue, exposure, shown, maskX;
};
class Group;
struct Parent { Group& group; };                         // where a new object goes; made by Group::add

class Node : public Owner {
 public:
  explicit Node(Parent);
  float x = 0, y = 0, xScale = 1, yScale = 1, rotation = 0, alpha = 1;
  bool visible = true, touchWhenHidden = false;

  Group* parent() const;
  void remove();                                         // tasks end and refs empty at once, memory goes after the frame
  void toFront();
  void toBack();
  void moveTo(Group&, int index = -1, bool keepPlace = false);           // -1: on top
  Vec toScreen(Vec local = {}) const;
  Vec toLocal(Vec screen) const;
  virtual Rect bounds() const;                           // in its own coordinates

  Task to(Pose, Timing = {}, std::function<void()> done = {});
  Task by(Pose, Timing = {}, std::function<void()> done = {});           // relative
  Task from(Pose, Timing = {}, std::function<void()> done = {});         // back to the present values
  void stop();                                           // its own tweens
  void freeze();                                         // tweens now running in this subtree
  void thaw();

  Task onTouch(std::function<bool(const Touch&)>);       // true: goes no further
  Task onTap(std::function<bool(const Tap&)>);
  Task onRemove(std::function<void()>);
};

class Group : public Node {                              // components of the game derive from it
 public:
  using Node::Node;
  bool still = false;                                    // vertices stay on the GPU until a child changes
  template<class T, class... A> T& add(A&&... args);     // T(Parent{*this}, args...), on top
  int count() const;
  Node& child(int index) const;                          // 0 is the lowest
  void clear();
  void sort(const std::function<bool(const Node&, const Node&)>& behind);
};
class Clip : public Group {                              // cuts its children; origin at the centre
 public:
  Clip(Parent, Vec size);
  Vec size;
};
