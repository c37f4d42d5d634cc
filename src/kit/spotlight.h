// A lesson that darkens the screen except for a hole around a control, with an arrow and a few words. A tap on
// the control presses the control and ends the lesson.
#pragma once
#include "kit/lesson.h"

namespace kit {

class Spotlight : public Lesson {
 public:
  Spotlight(Parent, Context&, Tutor::Key, Group& host, Light);
  Vec tapPoint() const override { return at; }

 private:
  void appear() override;
  bool letsThrough(Vec onScreen) const override;
  void tapped() override;
  void drawHole();
  void pointAtHole();  // places the words, and the arrow that points to the hole
  engine::Mesh* dark;
  engine::Picture* arrow;
  Group* comment;
  Vec hole, at;  // where the hole's middle is on the screen, and where it moves to
  // The control's area on the screen. Empty if the lesson points at a place instead of a control.
  engine::Rect lit;
  float holeRadius = 0.5f;
  int strays = 0;  // taps that missed the control
  const float finalRadius;
};

}
