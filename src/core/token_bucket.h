// A token bucket: limits how often something may happen, but allows short bursts.
#pragma once
#include <algorithm>

namespace core {

class TokenBucket {
 public:
  TokenBucket(double most, double aSecond) : TokenBucket(most, aSecond, most) {}
  TokenBucket(double most, double aSecond, double left) : most(most), aSecond(aSecond), left(left) {}
  void step(double ms) { left = std::min(most, left + aSecond * ms / 1000); }
  bool take(int count = 1) {  // false: too much; nothing was taken
    if (left < count) return false;
    left -= count;
    return true;
  }

 private:
  double most, aSecond, left;
};

}
