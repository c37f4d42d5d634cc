// Parts of windows that sell something: their base class, cards, plates and buttons with prices.
#pragma once
#include <span>

#include "kit/colours.h"
#include "kit/pane.h"
#include "kit/text.h"
#include "kit/window.h"
#include "player/player.h"
#include "shop/checkout.h"
#include "store/goods.h"

namespace shop {

using engine::Colour, engine::Group, engine::Node, engine::Parent, engine::rgb, engine::Vec;

using kit::CREAM, kit::GOLD, kit::MINT, kit::Pane, kit::write;

class SellingWindow : public kit::Window {
 public:
  SellingWindow(Parent, kit::Context&, Checkout&, kit::WindowStyle);

 protected:
  using Done = std::function<void(Checkout::Outcome)>;
  // Buys the product, then calls `done`. Without `done`, or if the window no longer exists, shows the goods. If
  // the player has too few medals or too little gold, Checkout opens a window that sells them, and this window
  // closes. `extra`: additional goods.
  void sell(const Product&, std::string placement = {}, Done done = {}, const store::GoodsList& extra = {});
  // Like sell() without `done`, but the window closes after the purchase.
  void sellAndHide(const Product&, std::string placement = {});
  // Adds a band that sells premium time. In `text`, "#" stands for `days`, and "##3" for the days that the
  // player buys. `extra`: additional goods. `bought` runs after the purchase, as soon as the player has
  // premium time, if the window still exists.
  Group& addPremiumBand(Group& where, const Product&, std::string_view text, std::int64_t days,
                        std::string placement, store::GoodsList extra, std::function<void()> bought);
  // Adds a band that sells premium time, which doubles the window's prizes. `extra`: the second half of the
  // prizes, which comes with the purchase. Players with premium time got this half before, and only buy more
  // days.
  Group& addDoublingBand(Group& where, const Product&, std::string placement, store::GoodsList extra,
                         std::function<void()> bought);
  // Adds up to three cards side by side. `number`: of the first card, see OfferCard.
  void addCards(const Pane& row, std::span<const Product* const>, std::function<void(const Product&)> buy,
                int number = 1);
  player::Player& player;
  Checkout& checkout;
};

// A card that sells medals, gold, horns or resources. `number`: of the card in its list, from 1. The number
// decides when a light first crosses the card. It also decides the background of a card with horns.
class OfferCard : public Group {
 public:
  OfferCard(Parent, kit::Context&, const Checkout&, const Product&, int number, std::function<void()> buy);
  static constexpr Vec SIZE{276, 262};

 private:
  void addAmounts(const Product&);
};

// A card that sells two kinds of units, perhaps with premium time.
class UnitsCard : public Group {
 public:
  UnitsCard(Parent, kit::Context&, const Checkout&, const Product&, bool isSubscription,
            std::function<void()> buy);
  static constexpr Vec SIZE{300, 290};
};

// Whether the reports tell where this pack of units was bought. `key`: of the product in the app store.
bool isReportedWithPlace(std::string_view key);

// Adds the background of a card of UnitsCard::SIZE that sells units. If all units belong to one country, also
// adds the country's name.
void addCountryPictures(Group& card, kit::Context&, const Product&);

// The green plate with basket and price. Only a picture: the card beneath it takes the tap.
Group& addPricePlate(Group&, const std::string& price, Vec at, float scale = 1);
void addDiscountRibbon(Group&, kit::Context&, int percent, Vec at);  // the red ribbon of a discount
void addOldPrice(Group&, const kit::Context&, double dollars, float size, Vec at);  // struck through
void addOldPrice(Group&, const std::string& price, float size, Vec at);
kit::ButtonStyle priceButton(const std::string& price, kit::ButtonSize = kit::ButtonSize::normal);
// A button with the price of a product, in real money, medals or gold.
kit::Button& addPriceButton(const Pane&, kit::Context&, const Checkout&, const Product&,
                            std::function<void()> pressed = {}, kit::ButtonSize = kit::ButtonSize::normal);
kit::ButtonStyle iconButton(std::string label);  // has room for an icon at {92, -4}
// A button that promises medals: the label, then a medal.
kit::Button& addMedalsButton(Group&, kit::Context&, std::string label, std::function<void()> pressed);
Group& addCountBadge(Group&, int number, Vec at);  // a round badge that pulses

// The picture of a building at level 1, with its name beneath.
void addBuilding(Group&, kit::Context&, int kind, Vec at, float width);
// An offer that sells a building with land. It fits into 800 × 250 around its origin.
Group& addBuildingOffer(Group&, kit::Context&, const Checkout&, const Product&, std::function<void()> buy);
// Chooses a headquarters with land. In half of the cases, players who have bought one before are offered an
// allied factory with land instead.
const Product* chooseBuildingOffer(engine::App&, player::Player&);

// Three packs of gold. Players who have bought something before get larger packs. The first pack covers
// `needed`, if any pack does.
std::vector<const Product*> goldOffers(const player::Player&, std::int64_t needed = 0);

// Prepares goods for their cards: complete sets of building parts become buildings, and a general's hours of
// service become days.
store::GoodsList goodsForCards(store::GoodsList);

// Shows cards of the goods over the screen for two seconds.
void showGoods(kit::Context&, engine::App&, const store::GoodsList&);
// Calls showGoods() for the goods of the product, and showPremium() for its premium time.
void showBought(kit::Context&, engine::App&, const Product&);
void showPremium(kit::Context&, engine::App&, int days);

}
