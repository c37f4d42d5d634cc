#pragma once
#include "base/scene/building_art.h"
#include "kit/context.h"

namespace base {

// A steam engine with five wagons that rolls in, waits for its cargo to be taken and is gone.
class Train : public engine::Group {
 public:
  Train(engine::Parent, kit::Context&, Vec start, Vec finish);
  void arrive(bool immediately);  // nothing while it is on its way or stands at the platform
  void leave();

 private:
  kit::Context& context;
  const Vec start, finish;
  engine::Sprite *chimney, *left, *right;
  engine::Task rolling, noise;
  bool isSeen = true;  // it whistles from no window that was put away
};

// Rails and trains of the railway station. Its origin is that of the station.
class Tracks : public engine::Group {
 public:
  Tracks(engine::Parent, kit::Context&, const BaseArt&, int trackCount);
  void arrive(int track, bool immediately = false);
  void leave();
  void unlock();  // the second track has been bought

 private:
  std::array<Train*, 2> trains;
  engine::Picture* cover = nullptr;  // of the second track until it is bought
};

}
