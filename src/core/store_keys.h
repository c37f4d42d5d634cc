// The products of the device's store that are rows of the dictionary's `products`. Other products are defined
// in the source folders that credit them.
#pragma once
#include <span>
#include <string_view>

namespace core {

struct StoreKey {
  std::string_view key;
  std::string_view price;  // shown until the store has told its own price
  int premiumDays = 0;     // included in addition to the goods
};
std::span<const StoreKey> storeKeys();

}
