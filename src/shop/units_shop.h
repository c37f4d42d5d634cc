// The panel of the units shop: a special offer, packs of units in two rows, and a gift for a friend.
#pragma once
#include "kit/button.h"
#include "kit/icon.h"
#include "player/offers.h"
#include "store/dictionary.h"

namespace shop {

// The functions that UnitsShop sells with. `done` gets true if the player has received the goods.
struct Seller {
  std::function<std::string(const store::dict::Product&)> priceText;
  std::function<void(const store::dict::Product&, std::string_view placement, std::function<void(bool)> done)>
      buy;
};

// Its width depends on the offers, so put it into a scroll view. Its origin is its upper left corner.
class UnitsShop : public engine::Group {
 public:
  UnitsShop(engine::Parent, kit::Context&, Seller, std::optional<player::Offer> specialOffer,
            std::function<void(const store::dict::Product&)> purchased);
  float visibleWidth = 0;  // its width without the transparent edges of its pictures

 private:
  engine::Group& addPack(const store::dict::Product&);
  void addItem(engine::Group&, int number, const store::dict::Product&);
  float embed(engine::Node* window, float left);
  kit::Context& context;
  const Seller seller;
  const std::function<void(const store::dict::Product&)> purchased;
};

}
