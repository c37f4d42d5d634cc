// How often something may be tried: passwords, registrations, messages. Forgotten when the server ends.
#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <string>

namespace server {

class RateLimiter {
 public:
  // Counts a try of `who`. False: there were `most` of them within the last `seconds`, and this one must not
  // be.
  bool allows(const std::string& who, int most, std::int64_t seconds, std::int64_t now) {
    if (tries.size() >= many) {
      std::erase_if(tries, [&](const auto& entry) { return entry.second.end <= now; });
      many = std::max(MANY, 2 * tries.size());  // or each call would look through all of them
    }
    Tries& his = tries[who];
    if (his.end <= now || his.end > now + seconds) his = {0, now + seconds};
    return ++his.count <= most;
  }

 private:
  static constexpr std::size_t MANY = 10'000;
  struct Tries {
    int count = 0;
    std::int64_t end = 0;  // when they are forgotten
  };
  std::map<std::string, Tries> tries;
  std::size_t many = MANY;
};

}
