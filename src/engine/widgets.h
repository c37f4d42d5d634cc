#pragma once
// widgets.h
struct ScrollStyle { bool across = false, bounce = false; float friction = 0.972f, dragStart = 20; };
class ScrollView : public Clip {
 public:
  enum Event { moved, released, rested };
  ScrollView(Parent, Vec size, ScrollStyle = {});
  Group& content();
  bool locked = false;
  std::optional<float> length;                           // of the content; unset: its bounds
  float position() const;                                // 0 at the start
  Task scrollTo(float position, Timing = {}, std::function<void()> done = {});
  void take(const Touch&);                               // go on with a touch that began elsewhere
  Task onScroll(std::function<void(Event)>);
};
class ListView : public ScrollView {
 public:
  enum Event { pressed, released, cancelled, tapped };
  using ScrollView::ScrollView;
  void rows(std::vector<float> sizes, std::function<void(Group& row, int index)> draw);
  void erase(int index, Ms slide = 0);
  Group* row(int index) const;                           // only while drawn
  Task onRow(std::function<void(int index, Event)>);
};
class TextField : public Text {
 public:
  enum Event { began, changed, ended, submitted };
  using Text::Text;
  bool secret = false;
  void focus();
  void leave();
  Task onEdit(std::function<void(Event)>);
};
