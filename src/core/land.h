// The size of the home base's land.
#pragma once

namespace core {

// How much farther to the right the land ends than in the smallest base, in screen units. `size`: the setting
// `base_location_size`, from 1.
constexpr float grownLand(int size) {
  float x = 0;
  for (int i = 1; i < size; ++i) x += i < 4 ? 340 : 320;
  return x;
}

}
