// A peak limiter. It keeps the sum of all sounds below full scale. A louder sum would be clipped and crackle.
#pragma once
#include <span>
#include <vector>

namespace engine {

class PeakLimiter {
 public:
  static constexpr float CEILING = 0.95f;

  void apply(std::span<float> stereo);  // call it for each block of the output

 private:
  float gain = 1;
  std::vector<float> room;  // greatest allowed gain at each sample; falls before a peak
};

}
