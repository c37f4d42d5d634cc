// The base class of the tutorial's lessons, see kit/tutor.h. It decides when a lesson appears and disappears.
// The lesson's coordinates are those of the screen.
#pragma once
#include "kit/tutor.h"

namespace kit {

class Modal;

class Lesson : public Group {
 public:
  void end(LessonEnd);
  bool isOver() const { return over; }
  bool isSeen() const { return seen && !over; }
  virtual Vec tapPoint() const = 0;  // on the screen; the player taps there to continue

 protected:
  Lesson(Parent, Context&, Group& host, Target, Ms delay, std::function<void(LessonEnd)> ended);
  virtual void appear() = 0;
  virtual bool isLit(Vec onScreen) const;  // whether the lesson lets a tap at this point through
  virtual void tapped() {}                 // called for a tap that the lesson doesn't let through
  virtual bool isUnderBubble(Vec) const { return false; }
  void guard(Node& part);          // stops the touches on this part of the lesson, except permitted ones
  std::optional<Vec> aim() const;  // the point on the screen that the lesson points at; empty: there is none
  std::vector<engine::Rect> waysOut();  // areas of the buttons that close the window or leave the scene
  std::vector<engine::Rect> buttons();  // areas of all buttons that could be tapped without the lesson
  Context& context;
  const Target target;
  Ref<Node> asking;  // the question whether to skip all lessons

 private:
  void look(engine::Ms elapsed);  // shows or ends the lesson; runs in each frame
  void check() const;
  bool isInFront();
  bool isUsable();
  bool take(const engine::Touch&);
  Group& host;
  const bool isLeading;  // whether the lesson points at a control
  const Ms due;
  const std::function<void(LessonEnd)> ended;
  engine::Box* veil;  // catches the touches that the lesson doesn't let through
  engine::Task watch;
  std::optional<Vec> lastAim;
  Ms missed = 0;  // ms for which the control couldn't be pressed; 0: it can be pressed now
  Ms calm = 0;    // ms for which the control has stood still and could be pressed
  bool seen = false, over = false;
};

}
