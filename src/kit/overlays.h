// Things that appear for a moment: hints, the horn, the spinner, the trophy.
#pragma once
#include "kit/text.h"

namespace kit {

// A message from the officer at the lower edge of the screen. It disappears after a while, or when it is
// touched.
class Hint : public Group {
 public:
  enum Plate { whole, slim };  // slim: for battles, where it should cover as little as possible
  // Words between @ are highlighted.
  Hint(Parent, Context&, const std::string& text, Ms time = 1000, Plate = whole);

 private:
  Node& addWhole(const std::string& text, const std::string& face);
  Node& addSlim(const std::string& text, const std::string& face);
};

// A horn with "-1" that rises where the player has paid to save time.
class Horn : public Group {
 public:
  Horn(Parent, Context&, int value = 1);
  void use(Ms time = 1300);  // rises, fades and is removed
};

std::string hornsLeft(const Context&);  // the number of horns, or a word if they are unlimited

// A clock whose hand turns while the player waits.
class Spinner : public Group {
 public:
  enum Kind { standard, yellow };
  explicit Spinner(Parent, Context&, Kind = standard, Ms time = 1500);  // `time`: of one turn
  void giveUp(float width);  // replaces the clock by a message that no answer came

 private:
  Context& context;
};

// A trophy that glints from time to time.
struct CupStyle {
  std::string kind = "def";  // gold, silver, bronze
  std::string img = {};      // a picture other than that of its kind
  float width = 31, height = 30;
};
class Cup : public Group {
 public:
  Cup(Parent, Context&, CupStyle = {});
  void shine();
  void grayscale(bool);

 private:
  void glint(Ms delay);
  engine::Picture *before, *behind;  // copies of the picture that hide the bright one until it glints
};

}
