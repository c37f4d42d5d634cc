// Short-lived things that point, tell or celebrate.
#pragma once
#include "kit/text.h"

namespace kit {

// Darkens the screen but for a round hole over one control.
// Only what lies in the hole can be tapped, or the whole control that it lights, and the end of that touch turns the spotlight off.
// Make it on the stage: app.stage().add<Spotlight>(context, texts["tap_here"]).
class Spotlight : public Group {
 public:
  // recycling: stays after turnOff.
  Spotlight(Parent, Context&, std::string comment = {}, bool isRecycling = false);
  // size: radius of the hole as a part of the screen's height.
  // lit: the control there, which takes taps as a whole.
  void direct(Vec screenPoint, float size = 0.1f, engine::Rect lit = {});
  void direct(const Node& control, float size = 0.1f);
  void endWith(const Node& place);  // turns off when this is gone; a control that it is directed at counts
  void turnOff();
  Vec at() const { return target; }
  std::function<void()> done;  // the player has tapped in the hole

 private:
  void dig();
  void beckon();  // an arrow that nods at the hole
  bool isInHole(Vec screenPoint) const;
  Context& context;
  const bool isRecycling;
  engine::Mesh* dark;
  engine::Picture* arrow;
  Group* comment;
  Vec hole, target;  // on the screen
  engine::Rect lit;  // may be wider than the hole; empty: a place, no control
  float aperture = 0.5f, size = 0.1f;
  engine::Task movement, watch;
};

// A line from the officer at the lower edge of the screen; comes and goes by itself.
class Hint : public Group {
 public:
  Hint(Parent, Context&, const std::string& text, Ms time = 1000);  // knows "@words@"
};

// "-1" with a horn, rising where time was bought.
class Horn : public Group {
 public:
  Horn(Parent, Context&, int value = 1);
  void use(Ms time = 1300);  // rises, fades and is gone
};

// A clock whose hand turns while something is awaited.
class Spinner : public Group {
 public:
  enum Kind { standard, yellow };
  explicit Spinner(Parent, Context&, Kind = standard, Ms time = 1500);  // time: of one turn
  void giveUp(float width);                                             // nothing came: it says so instead

 private:
  Context& context;
};

// A trophy, at times with a glint.
struct CupStyle {
  std::string kind = "def";  // gold, silver, bronze
  std::string img = {};      // another picture than that of the kind
  float width = 31, height = 30;
};
class Cup : public Group {
 public:
  Cup(Parent, Context&, CupStyle = {});
  void shine();
  void grayscale(bool);

 private:
  void glint(Ms delay);
  engine::Picture *before, *behind;  // of the glint: plain copies over a bright one
};

}
