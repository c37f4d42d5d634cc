// Products that are sold in the app store.
#pragma once
#include <span>
#include <string_view>

namespace core {

struct AppStoreProduct {
  std::string_view key;
  std::string_view price;  // shown until the store has told its own price
  int premiumDays = 0;     // premium time that comes with the product
  bool isLasting =
      false;  // the player buys it once and keeps it; the store reports it at each start of the game
};
std::span<const AppStoreProduct> appStoreProducts();

}
