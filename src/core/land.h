// The size of the home base's land.
#pragma once

namespace core {

// How many screen units wider the land is than in the smallest base. `size`: the setting
// `base_location_size`; 1 is the smallest base.
constexpr float extraLandWidth(int size) {
  float x = 0;
  for (int i = 1; i < size; ++i) x += i < 4 ? 340 : 320;
  return x;
}

}
