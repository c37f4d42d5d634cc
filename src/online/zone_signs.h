// Draws the capture zones of an online battle: their ground, their flags, and the pins that the player taps to
// call new units.
#pragma once
#include <array>

#include "battle/zones.h"
#include "battlefield/field.h"
#include "kit/text.h"

namespace online {

class ZoneSigns : public engine::Group {
 public:
  ZoneSigns(engine::Parent, kit::Context&, battlefield::Field&, const battle::Zones&,
            std::function<void(int zone)> called);

 private:
  struct Sign {
    engine::Picture *grey = nullptr, *green = nullptr, *red = nullptr;
    Group *next = nullptr, *portrait = nullptr, *clock = nullptr, *pin = nullptr;
    kit::Label* time = nullptr;
    int unit = 0, seconds = -1;
  };
  void refresh(engine::Ms elapsed);
  void drawFlags(battlefield::SpriteLayer&) const;
  void showPin(Sign&, const battle::Zone&);
  engine::Vec pinPlace(const battle::Zone&) const;
  void addPortrait(Group&, int unit, float width);
  kit::Context& context;
  battlefield::Field& field;
  const battle::Zones& zones;
  const std::function<void(int)> called;
  std::array<Sign, 5> signs;
  const battlefield::SpriteImage &pole, &buoy, &white, &flag, &star;
  double time = 0;
};

}
