#include "campaign/briefing.h"

namespace campaign {

Briefing::Briefing(engine::Parent parent, const store::dict::Mission& mission)
    : Group(parent), mission(mission) {
  add<engine::Picture>("gui/missions/map-bg", engine::Vec{991, 552});
  auto& map = add<engine::Picture>("maps/" + mission.pic, engine::Vec{926, 507});
  map.from({.y = -100, .alpha = 0}, {.time = 300, .delay = 300});
  if (mission.animation.empty()) return;
  front = &add<FrontLine>();
  front->create(mission.animation.front());
  play();
}

void Briefing::play() {
  const int frames = int(mission.animation.size());
  every(
      2000,
      [this, frames](int n) {
        if (n >= 2) front->glideTo(mission.animation[std::size_t(n - 1)]);
        if (n == frames)
          after(3000, [this] {
            front->show(mission.animation.front());
            play();
          });
      },
      frames);
}

}
