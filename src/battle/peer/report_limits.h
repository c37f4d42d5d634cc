// Limits what the other player's reports can do, so that a changed program can't win an online battle at once.
#pragma once
#include <cstdint>
#include <set>

#include "core/token_bucket.h"

namespace battle {

// Friends play on their own servers, and hardly anybody changes the program. So these limits don't look for
// cheats. They are so wide that honest reports pass. What is refused comes again, and passes some seconds later.
struct ReportLimits {
  core::TokenBucket deaths{60, 2, 0};  // of units that aren't the other player's
  core::TokenBucket arrivals{30, 2};   // of the other player's vehicles, planes and mines
  // The other device reports each flight several times, with the same seed. Only one of these reports counts.
  std::set<std::uint64_t> flights;

  void step(double ms) {
    deaths.step(ms);
    arrivals.step(ms);
  }
};

}
