// The random number generator of the game: SplitMix64. The same seed gives the same numbers on
// every machine and compiler.
#pragma once
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <vector>

namespace engine {

class Random {
 public:
  explicit Random(std::uint64_t seed) : state(seed) {}

  std::uint64_t next() {
    std::uint64_t z = (state += 0x9e3779b97f4a7c15u);
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9u;
    z = (z ^ (z >> 27)) * 0x94d049bb133111ebu;
    return z ^ (z >> 31);
  }
  // Both ends included.
  template <class From, class To>
  std::common_type_t<From, To> whole(From from, To to) {
    using Whole = std::common_type_t<From, To>;
    const std::uint64_t value = next();
    return Whole(from) >= Whole(to)
               ? Whole(from)
               : Whole(from) + Whole(value % (std::uint64_t(to) - std::uint64_t(from) + 1));
  }
  double share() { return double(next() >> 11) * 0x1.0p-53; }  // from 0 up to, but not including, 1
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
