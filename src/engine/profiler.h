// A sampling profiler. Every few milliseconds of the game thread's CPU time it notes the running function. So
// it needs no special build and hardly slows the game down.
#pragma once
#include <string>

#include "engine/owner.h"

namespace engine {

class Profiler : public Owner {  // only one can run at a time
 public:
  // Writes a report to the log at this interval. `filter`: "own" counts only the functions of the game, "lib"
  // only those of libraries, and the name of a function only that function. Empty: counts all.
  Profiler(App&, double seconds, std::string filter = {});
  ~Profiler() override;
  std::string report();  // lists the busiest function last, then sets all counts to 0

 private:
  std::string filter;
  void* timer = nullptr;
};

}
