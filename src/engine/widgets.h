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
  float dragStart = 20;          // units after which a touch on a child becomes a drag
  bool letsTapsThrough = false;  // taps also reach the objects beneath
};

// A view with kinetic scrolling along one axis. A drag that began on a child is taken over after dragStart
// units (the child gets "cancelled"), unless another object holds the focus.
class ScrollView : public Clip {
 public:
  enum Event {
    moved,
    released,
    rested,
    pastStart,  // beyond its start; springs back from now on
    pastEnd,
  };
  ScrollView(Parent, Vec size, ScrollStyle = {});
  ~ScrollView() override;
  // At position 0, the content's origin is the view's top left corner, moved by `padding`.
  Group& content() { return *inside; }
  bool locked = false;          // the player can't scroll
  std::optional<float> length;  // length of the content; unset: that of its objects
  float padding = 0;            // free space before the start and after the end
  float position() const;       // 0 at the start, grows towards the end
  float range() const;          // greatest position
  Task scrollTo(float position, Timing = {}, std::function<void()> done = {});
  void jumpTo(float position);
  Task onScroll(std::function<void(Event)>);

 protected:
  virtual void scrolled() {}  // the position or the content has changed
  bool moving() const { return speed != 0; }
  bool caught() const;  // a touch has stopped the moving view in this frame, so it isn't a tap
  ScrollStyle manner;

 private:
  bool drags(const Touch&) const override;
  void held() override;
  bool rolls(float steps) override;
  void touched(const Touch&);
  void glide(Ms elapsed);
  void settle();  // goes back into the range, or comes to rest
  void put(float position);
  struct ListenerLists;
  void tell(Event);
  std::unique_ptr<ListenerLists> listeners;
  Group* inside;
  Task motion;
  float at = 0, speed = 0;  // units; units per ms
  float measured = 0;       // position at the last measurement of the speed
  float grip = 0;           // point of the content under the finger
  float rollsTo = 0;        // position to which the mouse wheel scrolls
  Ms touchStart = 0, lastMove = 0;
  int finger = -1;
  std::uint64_t caughtIn = 0;  // frame in which a touch stopped the view
};

struct RowStyle {  // background of each row; a colour with alpha 0 isn't drawn
  Colour ground = rgb(0, 0), pressed = rgb(0, 0);
  Colour line = rgb(0, 0);  // between rows, but not beside a pressed one
};

// A virtualised list: only rows near the visible part exist, so thousands of rows cost little. `across` makes
// columns, each as high as the list.
class ListView : public ScrollView {
 public:
  enum Event {
    pressed,  // after 110 ms without movement; "released" follows, or "cancelled" when the finger moves away
    released,
    cancelled,
    tapped,    // a short touch
    swipedUp,  // only in lists that lie across
    swipedDown,
  };
  ListView(Parent, Vec size, ScrollStyle = {}, RowStyle = {});
  ~ListView() override;
  // `draw` fills a row; the row's origin is its top left corner.
  void rows(std::vector<float> sizes, std::function<void(Group& row, int index)> draw);
  void append(std::vector<float> sizes);
  void redraw();  // builds the visible rows anew
  Task scrollToRow(int index, Timing timing = {.time = 400}, std::function<void()> done = {});
  // Removes rows. They rise and fade for `rise`, then the rows after them close the gap within `slide`.
  // False: there is no such row, the list is moving, or other rows are still leaving.
  bool erase(std::vector<int> indexes, Ms rise = 0, Ms slide = 0);
  int count() const { return int(all.size()); }
  Group* row(int index) const;  // nullptr: it isn't drawn now
  Task onRow(std::function<void(int index, Event)>);

 protected:
  void scrolled() override;

 private:
  struct Row {
    float size;
    Group* group = nullptr;  // nullptr: it isn't drawn now
    Box *ground = nullptr, *line = nullptr;
  };
  struct RowListenerLists;
  float startOf(int index) const;
  void build(int index);
  void show(const Group& row, bool isPressed);
  void close(const std::vector<int>& indexes, Ms slide);
  void tellRow(const Group& row, Event);
  std::vector<Row> all;
  std::function<void(Group&, int)> fill;
  std::unique_ptr<RowListenerLists> rowListeners;
  const RowStyle look;
  Task leaving;
};

class TextField : public Text {  // one line
 public:
  enum Event { began, changed, ended, submitted };  // submitted: return key; `ended` follows
  TextField(Parent, Vec size, TextStyle = {}, std::string text = {});
  ~TextField() override;
  bool secret = false;  // shows an asterisk for each letter
  int limit = 0;        // greatest number of letters; 0: no limit
  std::string hint;     // shown half transparent while the field is empty and has no focus
  void focus();         // raises the keyboard of a phone
  void leave();
  bool focused() const;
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
