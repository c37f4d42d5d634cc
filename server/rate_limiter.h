// Rate limiting of passwords, registrations, messages and the like, with fixed windows of time.
// The counters live in memory only: a restart of the server resets them.
#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <string>

namespace server {

class RateLimiter {
 public:
  // Counts an attempt. `key`: the action and its sender, such as "gifts of 7124151". Returns false if there
  // were already `most` attempts in the current window of `seconds`.
  bool allows(const std::string& key, int most, std::int64_t seconds, std::int64_t now) {
    if (tries.size() >= nextCleanup) {
      std::erase_if(tries, [&](const auto& entry) { return entry.second.end <= now; });
      // Doubled, because otherwise each further call could search the whole map.
      nextCleanup = std::max(FIRST_CLEANUP, 2 * tries.size());
    }
    Tries& entry = tries[key];
    if (entry.end <= now || entry.end > now + seconds) entry = {0, now + seconds};
    return ++entry.count <= most;
  }

 private:
  static constexpr std::size_t FIRST_CLEANUP = 10'000;  // entries
  struct Tries {
    int count = 0;
    std::int64_t end = 0;  // when `count` starts again from 0
  };
  std::map<std::string, Tries> tries;
  std::size_t nextCleanup = FIRST_CLEANUP;
};

}
