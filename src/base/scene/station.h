// The railway station's rails and trains.
#pragma once
#include "base/scene/building_art.h"
#include "kit/context.h"

namespace base {

// A steam engine with five wagons. It rolls in, waits until its cargo is taken, and disappears.
class Train : public engine::Group {
 public:
  Train(engine::Parent, kit::Context&, Vec start, Vec finish);
  void arrive(bool immediately);  // does nothing while the train is on its way or at the platform
  void leave();

 private:
  kit::Context& context;
  const Vec start, finish;
  engine::Sprite *chimney, *left, *right;
  engine::Task rolling, noise;
  bool isSeen = true;  // false: the game's window is hidden, so the train makes no noise
};

// Tracks places its pictures relative to the middle of the station's footprint.
class Tracks : public engine::Group {
 public:
  Tracks(engine::Parent, kit::Context&, const BaseArt&, int trackCount);
  void arrive(int track, bool immediately = false);
  void leave();
  void unlock();  // shows the second track after its purchase

 private:
  std::array<Train*, 2> trains;
  engine::Picture* cover = nullptr;  // hides the second track until the player buys that track
};

}
