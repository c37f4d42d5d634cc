// The one place that shows lessons: the officer with his words, and lights on controls.
//
// A lesson is a guest. It stands in its host, the scene or window that it speaks of, and goes with it. There is
// one at a time: a new one takes the place of the last. It comes when its host lies in front, stands still, and
// what it leads to can be seen, pressed and paid; when one of these ends, so does the lesson. Whoever sends it
// away by its cross never sees it again. The way back stays open: the back key, and the cross or arrow that leads
// out of its host, do what they always do and take the lesson with them.
#pragma once
#include <optional>
#include <vector>

#include "kit/context.h"

namespace kit {

class Lesson;

enum class LessonEnd {
  read,      // to its last word
  pressed,   // he has pressed what it speaks of
  sentAway,  // nothing more follows, and it doesn't come back
  lost,      // its host is covered, or what it leads to is of no use any more
};

// What a lesson leads to, somewhere in its host.
struct Target {
  Target() = default;
  Target(const Node& control, std::function<bool()> isUseful = {})
      : control(control), isUseful(std::move(isUseful)) {}
  // One place of something larger: of the land, a page, a bar.
  Target(const Node& ground, Vec onScreen, std::function<bool()> isUseful = {})
      : control(ground), place(ground.toLocal(onScreen)), isUseful(std::move(isUseful)) {}

  Ref<const Node> control;
  std::optional<Vec> place;                    // in its own coordinates; none: all of the control
  std::function<bool()> isUseful;              // he can pay for it, and it isn't busy
  std::function<bool(Vec onScreen)> isAsGood;  // elsewhere lies something that he may press instead
};

struct Talk {
  int lesson = 0;      // row of the dictionary
  Target target = {};  // in sight, and named by the words: it can be pressed while the officer speaks
  std::function<std::vector<engine::Rect>()> named =
      {};                  // what else he speaks of, on the screen: he covers none
  float size = 0;          // of the light that shows it to who has read them; 0: none
  std::string words = {};  // of that light
  Ms delay = 300;
  bool isMission = false;  // two pages about a campaign mission, from a table of their own
  std::function<void()> began = {};
  std::function<void(LessonEnd)> ended = {};
};

struct Light {
  int lesson = 0;  // to which it belongs
  Target target;
  float size = 0.1f;  // radius of the hole, as a part of the screen's height
  std::string words = {};
  Ms delay = 0;
  std::function<void(LessonEnd)> ended = {};
};

class Tutor {
 public:
  explicit Tutor(Context& context) : context(context) {}
  // False: he doesn't want it, or any. Else `ended` is called unless the host goes first.
  bool say(Group& host, Talk);
  bool light(Group& host, Light);
  void stop();
  void addExit(const Node& control);          // it leads out of where it stands
  std::vector<engine::Rect> waysOut() const;  // those that can be pressed, on the screen

  bool isOn() const;  // he hasn't skipped the lessons
  bool shows(const Lesson& lesson) const { return present.get() == &lesson; }
  bool isBusy() const;  // a lesson is shown, or about to be
  bool wasSentAway(int lesson) const;

  class Key {  // only the tutor makes lessons
    friend Tutor;
    Key() = default;
  };

 private:
  void remember(int lesson, LessonEnd);
  Context& context;
  Ref<Lesson> present;
  std::vector<Ref<const Node>> exits;
};

}
