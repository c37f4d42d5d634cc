// The size of the home base's land.
#pragma once

namespace core {

// How far the right edge of a base of this size (setting `base_location_size`) is from that of the smallest
// one, in units.
constexpr float grownLand(int size) {
  float x = 0;
  for (int i = 1; i < size; ++i) x += i < 4 ? 340 : 320;
  return x;
}

}
