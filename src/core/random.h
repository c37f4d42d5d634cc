#pragma once
#include <cstdint>
#include <vector>

namespace core {

// The rules' only source of chance.
// Whoever owns one is given its seed, so the same steps give the same outcome.
class Random {
 public:
  explicit Random(std::uint64_t seed) : state(seed) {}

  std::uint64_t next() {  // splitmix64: one multiplication chain, no table, good enough for dice
    std::uint64_t z = (state += 0x9e3779b97f4a7c15u);
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9u;
    z = (z ^ (z >> 27)) * 0x94d049bb133111ebu;
    return z ^ (z >> 31);
  }
  // Both ends included.
  int whole(int from, int to) { return from + int(next() % std::uint64_t(to - from + 1)); }
  double share() { return double(next() >> 11) * 0x1.0p-53; }  // 0 up to, not including, 1
  bool percent(int chance) { return whole(1, 100) <= chance; }
  template <class T>
  const T& pick(const std::vector<T>& from) {
    return from[std::size_t(whole(0, int(from.size()) - 1))];
  }
  std::uint64_t seed() const { return state; }

 private:
  std::uint64_t state;
};

}
