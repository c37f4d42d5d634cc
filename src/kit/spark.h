// A spark that runs along a path again and again, and flashes at its end.
#pragma once
#include <vector>

#include "engine/app.h"

namespace kit {

struct SparkRun {
  std::vector<engine::Vec> path;
  engine::Ms leg;    // from point to point
  engine::Ms pause;  // before each run
  float size;        // scale of the picture, which is 430 units wide
};

class Spark : public engine::Sprite {
 public:
  Spark(engine::Parent, SparkRun);

 private:
  void start();
  void goOn(std::size_t point);
  const SparkRun run;
};

}
