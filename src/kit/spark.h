// A spark that runs along a path again and again, and flashes at the end of the path.
#pragma once
#include <vector>

#include "engine/app.h"

namespace kit {

struct SparkRun {
  std::vector<engine::Vec> path;
  engine::Ms leg;    // time from one point to the next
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
