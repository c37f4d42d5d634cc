#include "engine/sound_mixer.h"

#include <algorithm>
#include <cmath>

namespace engine {

constexpr float FULL = 32767;

Recording::Recording(std::span<const float> stereo) {
  for (std::size_t i = 0; i + 1 < stereo.size() && !isStereo; i += 2) isStereo = stereo[i] != stereo[i + 1];
  const std::size_t step = isStereo ? 1 : 2;
  points.resize(stereo.size() / step);
  for (std::size_t i = 0; i < points.size(); ++i)
    points[i] = std::int16_t(std::lround(std::clamp(stereo[i * step], -1.f, 1.f) * FULL));
}

static float fade(float way, Ms time) {
  return way / std::max(1.f, float(time) / 1000 * SoundMixer::MOMENTS);
}

void SoundMixer::start(std::size_t voice, std::shared_ptr<const Recording> sound, float volume, bool loop,
                       Ms fadeIn) {
  std::lock_guard lock(mutex);
  if (sound && sound->points.empty()) sound.reset();
  voices[voice] = {std::move(sound), 0, volume, 0, fade(volume, fadeIn), loop};
}

void SoundMixer::stop(std::size_t voice, Ms fadeOut) {
  std::lock_guard lock(mutex);
  Voice& v = voices[voice];
  v.step = -fade(v.volume, fadeOut);
}

void SoundMixer::mix(std::span<float> stereo) {
  std::lock_guard lock(mutex);
  for (Voice& v : voices) {
    if (!v.sound) continue;
    const auto& points = v.sound->points;
    const std::size_t right = v.sound->isStereo ? 1 : 0;
    bool isOver = false;
    for (std::size_t i = 0; i + 1 < stereo.size() && !isOver; i += 2) {
      v.gain = std::clamp(v.gain + v.step, 0.f, v.volume);
      stereo[i] += float(points[v.at]) / FULL * v.gain;
      stereo[i + 1] += float(points[v.at + right]) / FULL * v.gain;
      v.at += right + 1;
      if (v.at >= points.size()) {
        v.at = 0;
        isOver = !v.loops;
      }
      isOver = isOver || (v.gain <= 0 && v.step < 0);
    }
    if (isOver) v.sound.reset();
  }
}

}
