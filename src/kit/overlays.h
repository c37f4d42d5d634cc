// Small animated widgets: hints, horns, a clock that turns while the player waits, trophies.
#pragma once
#include "kit/text.h"

namespace kit {

// A message from the officer who advises the player. It disappears after `time`. A tap on the message closes it
// earlier, but not in the first 0.8 s.
class Hint : public Group {
 public:
  enum Plate { whole, slim };  // slim: for battlefields, where it should cover little
  // Words between @ are highlighted.
  Hint(Parent, Context&, const std::string& text, Ms time = 1000, Plate = whole);
  // While this is on, a tap that closes a `slim` hint is also for the battlefield behind it. Has no effect on a hint
  // that isn't visible yet: the player hasn't read it.
  void letTapsThrough(bool is) { isOpen = is && alpha > 0; }

 private:
  bool isOpen = false;
  Node& addWhole(const std::string& text, const std::string& face);
  Node& addSlim(const std::string& text, const std::string& face);
};

// A rising horn with "-1". Horns are a currency: the player pays them to end a wait at once.
class Horn : public Group {
 public:
  Horn(Parent, Context&, int value = 1);
  void rise(Ms time = 1300);  // then fades and is removed
};

std::string hornsText(const Context&);  // the number of horns, or "unlimited" in the player's language

struct NoServerAnswer {};  // sent on the app's event bus by Spinner::giveUp()

// A clock whose hand turns while the player waits.
class Spinner : public Group {
 public:
  enum Kind { standard, yellow };
  explicit Spinner(Parent, Context&, Kind = standard, Ms time = 1500);  // time for one turn of the hand
  void giveUp(float width);  // replaces the clock by a message about network problems

 private:
  Context& context;
};

struct TrophyStyle {
  std::string kind = "def";  // "gold", "silver", "bronze" or "def"
  std::string picture = {};  // replaces the picture of `kind`
  float width = 31, height = 30;
};
// A trophy. After shine() it glints from time to time.
class Trophy : public Group {
 public:
  Trophy(Parent, Context&, TrophyStyle = {});
  void shine();
  void setGrey(bool);

 private:
  void glint(Ms delay);
  // They cover a brighter copy of the picture, except for a strip while the cup glints
  engine::Picture *before, *behind;
};

}
