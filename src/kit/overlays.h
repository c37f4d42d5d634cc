// Short-lived things that point, tell or celebrate.
#pragma once
#include "kit/text.h"

namespace kit {

// A line from the officer at the lower edge of the screen; comes and goes by itself, sooner when it is touched.
class Hint : public Group {
 public:
  enum Plate { whole, slim };  // slim: for a battle, where it hides as little as it can
  Hint(Parent, Context&, const std::string& text, Ms time = 1000, Plate = whole);  // knows "@words@"

 private:
  Node& addWhole(const std::string& text, const std::string& face);
  Node& addSlim(const std::string& text, const std::string& face);
};

// "-1" with a horn, rising where time was bought.
class Horn : public Group {
 public:
  Horn(Parent, Context&, int value = 1);
  void use(Ms time = 1300);  // rises, fades and is gone
};

std::string hornsLeft(const Context&);  // how many the player has, in words where there is no end of them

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
