// Shows the lessons of the tutorial: the officer with his text, and spotlights on controls.
//
// A lesson stands in its host, the scene or window that it is about, and ends with it. There is one lesson at
// a time, and a new one replaces it. It appears when its host is in front and doesn't move, and its target is
// visible, can be pressed and can be paid; it ends when this is no longer so. Players who close a lesson never
// see it again. The back key and the host's own close button keep working, and close the lesson, too.
#pragma once
#include <optional>
#include <vector>

#include "kit/context.h"

namespace kit {

class Lesson;

enum class LessonEnd {
  read,      // the player has read all pages
  pressed,   // the player pressed what the lesson was about
  sentAway,  // the player closed it: its remaining steps are skipped, and it doesn't return
  lost,      // its host was covered, or its target became useless
};

// The control or place in the host that a lesson points at.
struct Target {
  Target() = default;
  Target(const Node& control, std::function<bool()> isUseful = {})
      : control(control), isUseful(std::move(isUseful)) {}
  // A place inside something larger, such as the land, a page or a bar.
  Target(const Node& ground, Vec onScreen, std::function<bool()> isUseful = {})
      : control(ground), place(ground.toLocal(onScreen)), isUseful(std::move(isUseful)) {}

  Ref<const Node> control;
  std::optional<Vec> place;                    // in the node's own coordinates; empty: the whole control
  std::function<bool()> isUseful;              // the player can pay for it, and it isn't busy
  std::function<bool(Vec onScreen)> isAsGood;  // whether the player may press this place instead
};

struct Talk {
  int lesson = 0;      // id of its row in the dictionary
  Target target = {};  // a visible control that the words name: it can be pressed while the officer speaks
  // Areas of the screen that the officer mustn't cover.
  std::function<std::vector<engine::Rect>()> named = {};
  float size = 0;          // size of the spotlight on the target that follows the words; 0: none
  std::string words = {};  // words of that spotlight
  Ms delay = 300;
  bool isMission = false;  // a two-page text about a campaign mission, from a table of its own
  std::function<void()> began = {};
  std::function<void(LessonEnd)> ended = {};
};

struct Light {
  int lesson = 0;  // the lesson that it belongs to
  Target target;
  float size = 0.1f;  // radius of the hole, as a share of the screen's height
  std::string words = {};
  Ms delay = 0;
  std::function<void(LessonEnd)> ended = {};
};

class Tutor {
 public:
  explicit Tutor(Context& context) : context(context) {}
  // Returns false if the player has closed this lesson before or has skipped all lessons, or if it has no text.
  // Otherwise `ended` is called, unless the host is removed first.
  bool say(Group& host, Talk);
  bool light(Group& host, Light);
  void stop();
  void addExit(const Node& control);          // registers a control that leads out of its window or scene
  std::vector<engine::Rect> waysOut() const;  // areas on the screen of the exits that can be pressed now

  bool isOn() const;  // the player hasn't skipped the lessons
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
