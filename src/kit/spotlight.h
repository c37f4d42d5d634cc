// A lesson that darkens the screen except for a round hole around a control, with an arrow and a few words.
// Only the lit control can be tapped, and this closes the spotlight.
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
  void beckon();  // places the words, and the arrow that nods towards the hole
  engine::Mesh* dark;
  engine::Picture* arrow;
  Group* comment;
  Vec hole, at;      // on the screen: the middle of the hole now, and where it moves to
  engine::Rect lit;  // the control's area, which can be wider than the hole; empty: a place without a control
  float aperture = 0.5f;
  int strays = 0;  // taps on the dark part
  const float size;
};

}
