#pragma once
#include <span>
#include <string_view>

namespace core {

// What the stores of all devices sell as rows of the dictionary's `products`. Reinforcements, gift sets and the
// like are named by the rooms that credit them.
struct StoreKey {
  std::string_view key;
  std::string_view price;  // until the store has named its own
  int premiumDays = 0;     // come with the key, whatever else it stands for
};
std::span<const StoreKey> storeKeys();

}
