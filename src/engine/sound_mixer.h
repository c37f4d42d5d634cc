// Plays short sounds from memory. They stay unpacked all the time, so they are kept small: whole numbers, and
// one channel where both are the same.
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
  std::vector<std::int16_t> points;  // left and right in turns if it is stereo
  bool isStereo = false;
};

class SoundMixer {  // the sound device's thread mixes, others start and stop
 public:
  static constexpr float MOMENTS = 44100;  // a second
  static constexpr std::size_t COUNT = 64;

  void start(std::size_t voice, std::shared_ptr<const Recording>, float volume, bool loop, Ms fadeIn);
  void stop(std::size_t voice, Ms fadeOut);
  void mix(std::span<float> stereo);  // adds the next piece to what is there

 private:
  struct Voice {
    std::shared_ptr<const Recording> sound;  // none: silent
    std::size_t at = 0;
    float volume = 0, gain = 0, step = 0;  // gain moves by a step each moment until it is 0 or the volume
    bool loops = false;
  };
  std::mutex mutex;
  std::array<Voice, COUNT> voices;
};

}
