// The size of the home base's land.
#pragma once

namespace core {

// How far the right edge lies from that of the smallest base, in screen units. `size`: the setting
// `base_location_size`, from 1.
constexpr float grownLand(int size) {
  float x = 0;
  for (int i = 1; i < size; ++i) x += i < 4 ? 340 : 320;
  return x;
}

}
