// Darkens the screen, for example behind a lesson, and can show a text.
#pragma once
#include "kit/context.h"

namespace kit {

struct BlackoutStyle {
  std::string comment = {};
  bool isTransparent = false;  // doesn't darken the screen
  bool blocksTouches = false;  // nodes behind the BlackoutScreen get no touches
};
// Darkens the screen and shows a text near the lower edge. Place the BlackoutScreen at the centre of the
// screen and call show().
class BlackoutScreen : public Group {
 public:
  BlackoutScreen(Parent, Context&, BlackoutStyle = {});
  void show();
  void hide();  // fades out, then removes this node
  // `y` is a distance from the upper edge of the screen. If `y` is in the lower half, puts the text near the
  // upper edge, else near the lower edge.
  void keepClearOf(float y);

 private:
  Group* comment;
};

}
