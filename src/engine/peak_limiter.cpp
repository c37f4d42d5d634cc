#include "engine/peak_limiter.h"

#include <algorithm>
#include <cmath>

namespace engine {

constexpr float MOMENTS = 44100;  // samples a second
// The gain falls by at most this per sample (1 to 0 in 3 ms). At the start of a block it can fall at once.
constexpr float FALL = 1 / (0.003f * MOMENTS);
// Slow, so that the volume doesn't go up and down with each peak.
constexpr float RISE = 1 / (0.4f * MOMENTS);

void PeakLimiter::apply(std::span<float> stereo) {
  room.resize(stereo.size() / 2);
  float ahead = 1;
  for (std::size_t i = room.size(); i-- > 0;) {
    const float peak = std::max(std::abs(stereo[2 * i]), std::abs(stereo[2 * i + 1]));
    ahead = std::min(ahead + FALL, peak > CEILING ? CEILING / peak : 1);
    room[i] = ahead;
  }
  for (std::size_t i = 0; i < room.size(); ++i) {
    gain = std::min(gain + RISE, room[i]);
    stereo[2 * i] *= gain, stereo[2 * i + 1] *= gain;
  }
}

}
