// The size of the home base's land.
#pragma once

namespace core {

// The distance, in screen units, from the right edge of the smallest base to that of a base of this size
// (setting `base_location_size`).
constexpr float grownLand(int size) {
  float x = 0;
  for (int i = 1; i < size; ++i) x += i < 4 ? 340 : 320;
  return x;
}

}
