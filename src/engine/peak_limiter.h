// Keeps the sum of all sounds below full scale, where it would be cut off and crackle.
#pragma once
#include <span>
#include <vector>

namespace engine {

class PeakLimiter {
 public:
  static constexpr float CEILING = 0.95f;

  void apply(std::span<float> stereo);  // a piece of the output, where the last one ended

 private:
  float gain = 1;
  std::vector<float> room;  // gain that each moment allows
};

}
