// Shows the lessons of the tutorial: the officer with his text, and spotlights on controls.
//
// Each lesson has a host: the scene or window that it explains. A new lesson ends the lesson before it.
// A lesson is only shown while its host is in front and the player can press the control at which the lesson
// points.
//
// If the player closes a lesson with its cross, they never see it again, except for texts about missions. The
// host's close button works during a lesson, and ends it. The back key presses that button. If the host has
// none, the back key closes only the lesson.
#pragma once
#include <optional>
#include <vector>

#include "kit/context.h"

namespace kit {

class Lesson;

enum class LessonEnd {
  read,       // the player has read all pages
  pressed,    // the player pressed what the lesson was about
  dismissed,  // the player closed the lesson but not its host, or skipped all lessons
  lost,       // any other end, for example because a window covers the host
};

// The control or place in the host that a lesson points at.
struct Target {
  Target() = default;
  Target(const Node& control, std::function<bool()> isUseful = {})
      : control(control), isUseful(std::move(isUseful)) {}
  // Points at a place inside a larger node, such as the land, a page or a bar.
  Target(const Node& ground, Vec onScreen, std::function<bool()> isUseful = {})
      : control(ground), place(ground.toLocal(onScreen)), isUseful(std::move(isUseful)) {}

  Ref<const Node> control;
  std::optional<Vec> place;        // in the control's own coordinates; empty: the whole control
  std::function<bool()> isUseful;  // the lesson is only shown while this is true
  std::function<bool(Vec onScreen)> isAlternative;  // whether the player may press this place instead
};

struct Talk {
  int lesson = 0;      // id of the lesson in the dictionary
  Target target = {};  // a control that the text mentions; it can be pressed while the officer speaks
  // Areas of the screen that the officer doesn't cover.
  std::function<std::vector<engine::Rect>()> keptVisible = {};
  float size = 0;          // radius of the spotlight shown after the text, in screen heights; 0: none
  std::string words = {};  // text shown with that spotlight; empty: the usual text
  Ms delay = 300;
  bool isMission = false;  // `lesson` is a two-page text about a mission, in the table `help_missons`
  std::function<void()> began = {};
  std::function<void(LessonEnd)> ended = {};
};

struct Light {
  int lesson = 0;  // id of the lesson that the spotlight belongs to
  Target target;
  float size = 0.1f;  // radius of the spotlight, as a share of the screen's height
  std::string words = {};
  Ms delay = 0;
  std::function<void(LessonEnd)> ended = {};
};

class Tutor {
 public:
  explicit Tutor(Context& context) : context(context) {}
  // Both return false if the player has closed this lesson before or has skipped all lessons; say() also if
  // the lesson has no text. Otherwise `ended` is called later, unless the host is removed first.
  bool say(Group& host, Talk);
  bool light(Group& host, Light);
  void stop();
  void addExit(const Node& control);            // registers a control that leads out of its window or scene
  std::vector<engine::Rect> exitAreas() const;  // screen areas of the exits that can be pressed now

  bool isOn() const;  // the player hasn't skipped the lessons
  bool shows(const Lesson& lesson) const { return present.get() == &lesson; }
  bool isBusy() const;  // a lesson is shown, or waits until it can be shown
  bool wasDismissed(int lesson) const;

  // For lessons and hints that come at most once in each run of the game. True: it wasn't marked before.
  bool markShown(int lesson) { return shown.insert(lesson).second; }
  bool wasShown(int lesson) const { return shown.contains(lesson); }

  class Key {  // lets only the tutor create lessons
    friend Tutor;
    Key() = default;
  };

 private:
  void remember(int lesson, LessonEnd);
  Context& context;
  Ref<Lesson> present;
  std::vector<Ref<const Node>> exits;
  std::set<int> shown;
};

}
