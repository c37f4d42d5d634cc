// The bar at the upper edge of an online battle. It counts down to the victory of a side that holds four
// zones, or to a draw. Below it, short messages tell what happens to the zones.
#pragma once
#include "battle/zones.h"
#include "engine/widgets.h"
#include "kit/text.h"

namespace online {

// The group's origin is the middle of the bar.
class VersusBar : public engine::Group {
 public:
  VersusBar(engine::Parent, kit::Context&, const battle::Zones&);
  void tell(battle::Side taken);
  void tell(const char* sound, const std::string& words);  // replaces the last message

 private:
  struct Half {
    engine::Picture *fill, *draw;
    engine::Sprite* glint;
    Group* box;
    kit::Label* time;
  };
  Half half(const char* colour, float direction);
  static void show(Half&, float direction, engine::Picture* fill, float part, float hue);
  void refresh();
  void setTime(kit::Label&, int seconds);
  kit::Context& context;
  const battle::Zones& zones;
  Half enemy, own;
  Group* drawBox;
  kit::Label* drawTime;
  Group* news = nullptr;
  int shown = -1;  // seconds in the countdown's text; -1: the text is outdated
};

}
