// A sampling profiler. Every few milliseconds of the game thread's CPU time it notes the running function. So
// it needs no special build and hardly slows the game down.
#pragma once
#include <string>

#include "engine/owner.h"

namespace engine {

class Profiler : public Owner {  // only one can run at a time
 public:
  // Writes a report to the log at this interval. `filter`: "own" counts the game's own functions, "lib" those
  // of libraries, any other word the function of exactly that name; empty: all.
  Profiler(App&, double seconds, std::string filter = {});
  ~Profiler() override;
  std::string report();  // the busiest function comes last; starts a new count

 private:
  std::string filter;
  void* timer = nullptr;
};

}
