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
  virtual bool letsThrough(Vec onScreen) const;  // whether the lesson lets a tap at this point through
  virtual void tapped() {}                       // called for a tap that the lesson doesn't let through
  virtual bool isUnderBubble(Vec) const { return false; }
  void guard(Node& part);  // stops the touches on this part of the lesson, except permitted ones
  std::optional<Vec> targetPoint() const;   // on the screen; empty: the lesson points at nothing there
  std::vector<engine::Rect> exitAreas();    // areas of the buttons that close the window or leave the scene
  std::vector<engine::Rect> buttonAreas();  // areas of all buttons that could be tapped without the lesson
  Context& context;
  const Target target;
  Ref<Node> skipQuestion;  // the question whether to skip all lessons

 private:
  void update(engine::Ms elapsed);  // shows or ends the lesson; runs in each frame
  void checkPlace() const;
  bool isInFront();
  bool isUsable();
  bool handle(const engine::Touch&);
  Group& host;
  const bool hasTarget;
  Ms dueAt;  // until then, the lesson neither appears nor ends by itself
  const std::function<void(LessonEnd)> ended;
  engine::Box* veil;  // catches the touches that the lesson doesn't let through
  engine::Task watch;
  std::optional<Vec> lastTargetPoint;
  Ms unusableFor = 0;  // ms for which the control couldn't be pressed; 0: it can be pressed now
  Ms stillFor = 0;     // ms for which the control has stood still and could be pressed
  bool seen = false, over = false;
};

}
