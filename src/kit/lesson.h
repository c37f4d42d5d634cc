#pragma once
#include "kit/tutor.h"

namespace kit {

class Modal;

// What the player sees of a lesson, and the rules by which it comes and goes: kit/tutor.h tells them.
// Its coordinates are those of the screen.
class Lesson : public Group {
 public:
  void end(LessonEnd);
  bool isOver() const { return over; }
  bool isSeen() const { return seen && !over; }
  virtual Vec way() const = 0;  // onwards: on the screen, what a reader presses next

 protected:
  Lesson(Parent, Context&, Group& host, Target, Ms delay, std::function<void(LessonEnd)> ended);
  virtual void appear() = 0;
  virtual bool isLit(Vec onScreen) const;          // taps there reach the control
  virtual void tapped() {}                         // anywhere else
  virtual bool hides(Vec) const { return false; }  // of the screen: nobody can mean what lies there
  void guard(Node& part);               // of the picture: lets through what is meant for the control
  std::optional<Vec> aim() const;       // on the screen; none: nothing is there to press
  std::vector<engine::Rect> waysOut();  // of the host, beneath this
  std::vector<engine::Rect> buttons();  // there too, on the screen
  Context& context;
  const Target target;
  Ref<Node> asking;  // a question of its own lies over it

 private:
  void look(engine::Ms elapsed);  // is it still welcome?
  void check() const;
  bool isInFront();
  bool isUsable();
  bool take(const engine::Touch&);
  Group& host;
  const bool isLeading;  // to a control
  const Ms due;
  const std::function<void(LessonEnd)> ended;
  engine::Box* veil;  // keeps every touch from the host
  engine::Task watch;
  std::optional<Vec> lastAim;
  Ms missed = 0;  // since it was last of use
  Ms calm = 0;    // since its control last moved
  bool seen = false, over = false;
};

}
