#pragma once
#include "kit/lesson.h"

namespace kit {

// Darkens the screen but for a round hole over one control, with an arrow and a word. Only what lies in the hole
// can be tapped, or the whole control that it lights, and the end of that touch turns the light off.
class Spotlight : public Lesson {
 public:
  Spotlight(Parent, Context&, Tutor::Key, Group& host, Light);
  Vec way() const override { return at; }

 private:
  void appear() override;
  bool isLit(Vec onScreen) const override;
  void tapped() override;
  void dig();
  void beckon();  // an arrow that nods at the hole
  engine::Mesh* dark;
  engine::Picture* arrow;
  Group* comment;
  Vec hole, at;      // on the screen
  engine::Rect lit;  // may be wider than the hole; empty: a place, no control
  float aperture = 0.5f;
  int strays = 0;  // taps in the dark
  const float size;
};

}
