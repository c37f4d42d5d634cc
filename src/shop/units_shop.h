#pragma once
#include "kit/button.h"
#include "kit/icon.h"
#include "player/offers.h"
#include "store/dictionary.h"

namespace shop {

// Who sells for real money: prices as the store writes them, and the purchase itself. `done` hears whether it
// succeeded, after the goods were credited.
struct Seller {
  std::function<std::string(const store::dict::Product&)> price;
  std::function<void(const store::dict::Product&, std::string_view placement, std::function<void(bool)> done)>
      buy;
};

// Content of the units shop: the offer of the day, packs in two rows, the gift sets. Wider than the screen:
// lies in a scroll view. Its origin is its upper left corner.
class UnitsShop : public engine::Group {
 public:
  UnitsShop(engine::Parent, kit::Context&, Seller, std::optional<player::Offer> specialOffer,
            std::function<void(const store::dict::Product&)> purchased);

 private:
  engine::Group& pack(const store::dict::Product&);
  void item(engine::Group&, int number, const store::dict::Product&);
  float embed(engine::Node* window, float left);
  kit::Context& context;
  const Seller seller;
  const std::function<void(const store::dict::Product&)> purchased;
};

}
