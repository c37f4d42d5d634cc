#include <array>
#include <cstdint>
#include <cstring>

#include "engine/devices.h"
#include "engine/files.h"

namespace engine {

static std::uint32_t little(const std::string& s, std::size_t at, int bytes) {
  std::uint32_t n = 0;
  for (int i = bytes; i-- > 0;) n = n << 8 | static_cast<unsigned char>(s[at + std::size_t(i)]);
  return n;
}

static Ms wavLength(const std::string& s) {
  std::uint32_t perSecond = 0;
  for (std::size_t at = 12; at + 8 <= s.size();) {
    const std::uint32_t size = little(s, at + 4, 4);
    if (s.compare(at, 4, "fmt ") == 0 && at + 20 <= s.size()) perSecond = little(s, at + 16, 4);
    if (s.compare(at, 4, "data") == 0) return perSecond ? 1000.0 * size / perSecond : 0;
    at += 8 + std::size_t(size) + (size & 1);
  }
  return 0;
}

// Adds up the lengths of all frames, which is right for constant and variable bit rates.
static Ms mp3Length(const std::string& s) {
  constexpr std::array<int, 15> RATE1{0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320};
  constexpr std::array<int, 15> RATE2{0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160};
  constexpr std::array<int, 3> HERTZ{44100, 48000, 32000};
  std::size_t at = 0;
  const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(s[i]); };
  if (s.compare(0, 3, "ID3") == 0 && s.size() > 10)
    at = 10 + (std::size_t(byte(6)) << 21 | byte(7) << 14 | byte(8) << 7 | byte(9));
  Ms length = 0;
  while (at + 4 <= s.size()) {
    // `version` 3 is MPEG 1, `layer` 1 is layer III
    const int version = byte(at + 1) >> 3 & 3, layer = byte(at + 1) >> 1 & 3;
    const std::size_t rate = byte(at + 2) >> 4, hertz = byte(at + 2) >> 2 & 3;
    if (byte(at) != 0xff || byte(at + 1) < 0xe0 || version == 1 || layer != 1 || rate == 0 || rate == 15 ||
        hertz == 3) {
      ++at;
      continue;
    }
    const bool first = version == 3;
    const int samples = first ? 1152 : 576, speed = HERTZ[hertz] / (first ? 1 : version == 2 ? 2 : 4);
    const int bits = (first ? RATE1 : RATE2)[rate] * 1000;
    length += 1000.0 * samples / speed;
    at += std::size_t(samples / 8 * bits / speed + (byte(at + 2) >> 1 & 1));
  }
  return length;
}

// SDL_mixer measures only while a sound device is open, and leaves out the silence at both ends of an MP3 file.
Ms soundLength(const std::filesystem::path& file) {
  const auto bytes = readFile(file);
  if (!bytes || bytes->size() < 12) return 0;
  return bytes->compare(0, 4, "RIFF") == 0 ? wavLength(*bytes) : mp3Length(*bytes);
}

}
