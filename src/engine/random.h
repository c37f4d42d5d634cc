// Random numbers that come out the same on every machine and compiler, so that a seed can stand for a whole
// battle. A value: copy it, keep one per salvo or strike.
#pragma once
#include <array>
#include <cstdint>

namespace engine {

class Random {
 public:
  explicit Random(std::uint64_t seed);
  std::int64_t whole(std::int64_t low, std::int64_t high);  // both ends included
  double part();                                            // 0 to below 1
  std::uint64_t bits();                                     // all 64, evenly spread

 private:
  std::array<std::uint64_t, 4> state;
};

}
