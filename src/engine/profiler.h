// Which functions keep the game busy. Every few milliseconds of the game thread's work it notes what runs, so
// it needs no build of its own and hardly slows the game down.
#pragma once
#include <string>

#include "engine/owner.h"

namespace engine {

class Profiler : public Owner {  // one at a time
 public:
  // Reports to the log every so many seconds. `filter`: "own" counts the game's own functions, "lib" those of
  // libraries, any other word the function of exactly that name; empty: all.
  Profiler(App&, double seconds, std::string filter = {});
  ~Profiler() override;
  std::string report();  // the busiest function comes last; then counting begins afresh

 private:
  std::string filter;
  void* timer = nullptr;
};

}
