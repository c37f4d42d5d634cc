// A lesson that darkens the screen except for a round hole around a control, with an arrow and a few words. A
// tap on the control ends the lesson.
#pragma once
#include "kit/lesson.h"

namespace kit {

class Spotlight : public Lesson {
 public:
  Spotlight(Parent, Context&, Tutor::Key, Group& host, Light);
  Vec way() const override { return at; }

 private:
  void appear() override;
  bool isLit(Vec onScreen) const override;
  void tapped() override;
  void dig();
  void beckon();  // places the words and the arrow, which nods towards the hole
  engine::Mesh* dark;
  engine::Picture* arrow;
  Group* comment;
  Vec hole, at;      // screen positions of the hole's middle: now, and at the end
  engine::Rect lit;  // area of the control, which can be wider than the hole
  float aperture = 0.5f;
  int strays = 0;  // taps on the dark part
  const float size;
};

}
