// A software mixer for decoded sounds. Many sounds stay in memory, so a Recording is compact: samples have 16
// bits, and if left and right are the same, only one of them is stored.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "engine/types.h"

namespace engine {

struct Recording {
  explicit Recording(std::span<const float> stereo);
  std::vector<std::int16_t> points;  // stereo: left and right alternate
  bool isStereo = false;
};

class SoundMixer {  // mixes on the thread of the sound device; other threads start and stop sounds
 public:
  static constexpr float MOMENTS = 44100;  // samples a second, for left and right each
  static constexpr std::size_t COUNT = 64;

  void start(std::size_t voice, std::shared_ptr<const Recording>, float volume, bool loop, Ms fadeIn);
  void stop(std::size_t voice, Ms fadeOut);
  void mix(std::span<float> stereo);  // adds the next block to the output

 private:
  struct Voice {
    std::shared_ptr<const Recording> sound;  // none: silent
    std::size_t at = 0;
    // `gain` changes by `step` with each sample until it is 0 or `volume`.
    float volume = 0, gain = 0, step = 0;
    bool loops = false;
  };
  std::mutex mutex;
  std::array<Voice, COUNT> voices;
};

}
