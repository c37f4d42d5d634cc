// A token bucket: limits how often something may happen, but allows short bursts.
#pragma once
#include <algorithm>

namespace core {

class TokenBucket {
 public:
  TokenBucket(double capacity, double perSecond) : TokenBucket(capacity, perSecond, capacity) {}
  TokenBucket(double capacity, double perSecond, double tokens)
      : capacity(capacity), perSecond(perSecond), tokens(tokens) {}
  void step(double ms) { tokens = std::min(capacity, tokens + perSecond * ms / 1000); }
  bool take(int count = 1) {  // false: too much; nothing was taken
    if (tokens < count) return false;
    tokens -= count;
    return true;
  }

 private:
  double capacity, perSecond, tokens;
};

}
