// Products that are sold in the app store.
#pragma once
#include <span>
#include <string>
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

// A product that the player has paid.
struct Purchase {
  std::string receipt, key;
  std::string goods;                             // what the player has chosen; only the seller can read it
  bool isWhole() const { return !key.empty(); }  // earlier versions of the game saved only the receipt
};

}
