#pragma once

namespace core {

// How far the right end of a base of this size (setting `base_location_size`) lies from that of the first,
// in units.
constexpr float grownLand(int size) {
  float x = 0;
  for (int i = 1; i < size; ++i) x += i < 4 ? 340 : 320;
  return x;
}

}
