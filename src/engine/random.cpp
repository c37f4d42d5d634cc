#include "engine/random.h"

#include <bit>

namespace engine {

Random::Random(std::uint64_t seed) {  // splitmix64 spreads the seed over the state of xoshiro256**
  for (auto& word : state) {
    std::uint64_t z = seed += 0x9e3779b97f4a7c15;
    z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9;
    z = (z ^ z >> 27) * 0x94d049bb133111eb;
    word = z ^ z >> 31;
  }
}

std::uint64_t Random::bits() {
  auto& s = state;
  const std::uint64_t result = std::rotl(s[1] * 5, 7) * 9, t = s[1] << 17;
  s[2] ^= s[0];
  s[3] ^= s[1];
  s[1] ^= s[2];
  s[0] ^= s[3];
  s[2] ^= t;
  s[3] = std::rotl(s[3], 45);
  return result;
}

std::int64_t Random::whole(std::int64_t low, std::int64_t high) {
  if (low >= high) return low;
  const std::uint64_t span = std::uint64_t(high) - std::uint64_t(low) + 1;
  if (!span) return std::int64_t(bits());
  const std::uint64_t uneven = -span % span;  // so many of the 2^64 values would make low results more likely
  std::uint64_t value;
  do value = bits();
  while (value < uneven);
  return std::int64_t(std::uint64_t(low) + value % span);
}

double Random::part() { return double(bits() >> 11) * 0x1p-53; }

}
