// Widgets for scrolling and typing: scroll view, list, text field.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/drawable.h"

namespace engine {

struct ScrollStyle {
  bool across = false;           // sideways instead of up and down
  bool bounce = false;           // can be dragged beyond its ends, and springs back
  float friction = 0.972f;       // share of the speed that is left after 1/60 s
  float dragStart = 20;          // distance along the axis at which a touch becomes a drag
  bool letsTapsThrough = false;  // touches and taps also reach the objects beneath
};

// A view with kinetic scrolling along one axis. A drag that began on a child is taken over after dragStart
// units (the child gets "cancelled"), unless another object holds the focus.
class ScrollView : public Clip {
 public:
  enum Event { moved, rested };
  ScrollView(Parent, Vec size, ScrollStyle = {});
  ~ScrollView() override;
  // The group that scrolls. Its origin is the view's top left corner while position() and `padding` are 0.
  Group& content() { return *inside; }
  bool locked = false;          // the player can't scroll
  std::optional<float> length;  // length of the content; unset: that of its objects
  float padding = 0;            // free space before the start and after the end
  float position() const;       // 0 at the start, grows towards the end
  float range() const;          // greatest position
  bool isAcross() const { return manner.across; }
  Task scrollTo(float position, Timing = {}, std::function<void()> done = {});
  void jumpTo(float position);
  void returnToEnd();  // if the content has become shorter, and the view is beyond its end
  Task onScroll(std::function<void(Event)>);

 protected:
  virtual void scrolled() {}  // the position or the content has changed
  ScrollStyle manner;

 private:
  bool drags(const Touch&) const override;
  void held() override;
  bool rolls(float steps) override;
  void touched(const Touch&);
  void glide(Ms elapsed);
  void settle();  // stops; if the view is beyond an end, scrolls back to this end
  void put(float position);
  struct ListenerLists;
  void tell(Event);
  std::unique_ptr<ListenerLists> listeners;
  Group* inside;
  Task motion;
  float at = 0, speed = 0;  // the position in screen units, and its change per ms
  float measured = 0;       // position at the last measurement of the speed
  float grip = 0;           // `at` plus the finger's place in the view, when the drag began
  float goal = 0;           // position to which scrollTo() moves the view
  Ms touchStart = 0, lastMove = 0;
  int finger = -1;
  std::uint64_t caughtIn = 0;  // frame in which a touch stopped the view
};

// A virtualised list: only rows near the visible part exist, so thousands of rows cost little. With `across`,
// the rows stand side by side, each as high as the list.
class ListView : public ScrollView {
 public:
  ListView(Parent, Vec size, ScrollStyle = {});
  // `fill` adds a row's content when the row is built. The row's origin is its top left corner.
  void rows(std::vector<float> sizes, std::function<void(Group& row, int index)> fill);
  void append(std::vector<float> sizes);
  void erase(int index);  // the rows after it slide into the gap
  void redraw();          // builds the visible rows anew
  int count() const { return int(all.size()); }
  Group* row(int index) const;              // nullptr: far from the visible part, or no such row
  std::function<void(int index)> onRowTap;  // only for taps that the row's content doesn't take

 protected:
  void scrolled() override;

 private:
  struct Row {
    float size;
    Group* group = nullptr;  // nullptr while the row is far from the visible part
  };
  void build(int index, float start);
  std::vector<Row> all;
  std::function<void(Group&, int)> fill;
};

class TextField : public Text {  // one line
 public:
  enum Event { began, changed, ended, submitted };  // submitted: return key; `ended` follows if !staysOpen
  TextField(Parent, Vec size, TextStyle = {}, std::string text = {});
  ~TextField() override;
  bool secret = false;     // shows an asterisk for each letter
  int limit = 0;           // greatest number of letters; 0: no limit
  std::string hint;        // shown half transparent while the field is empty and has no focus
  Ref<TextField> next;     // the tab key leads to this field, and the return key if it is empty
  bool staysOpen = false;  // the player can go on typing after the return key
  void focus();            // the field gets typed text from now on; a phone shows its keyboard
  void leave();
  bool focused() const;
  void putBefore(std::string_view text);  // the player goes on typing where they were
  Task onEdit(std::function<void(Event)>);

  void draw(Painter&) override;

 private:
  void layOut() override;
  void typed(std::string_view text, std::string_view key);
  void tell(Event);
  struct Editing;
  std::unique_ptr<Editing> editing;
};

}
