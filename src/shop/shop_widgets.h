// What several windows of the shop are made of.
#pragma once
#include "kit/colours.h"
#include "kit/text.h"
#include "kit/window.h"
#include "player/player.h"
#include "shop/checkout.h"
#include "store/goods.h"

namespace shop {

using engine::Colour, engine::Group, engine::Node, engine::Parent, engine::rgb, engine::Vec;

using kit::CREAM, kit::GOLD, kit::MINT, kit::write;

// A window that sells. It stays open after a purchase, unless the player couldn't pay.
class SellingWindow : public kit::Window {
 public:
  SellingWindow(Parent, kit::Context&, Checkout&, kit::WindowStyle);

 protected:
  using Done = std::function<void(Checkout::Outcome)>;
  // `done` is called only while the window exists. Without it the player sees what he got.
  void sell(const Product&, std::string placement = {}, Done done = {});
  // A band with words about premium time ("#" becomes `days`, "##3" those on sale) and its price. `extra` comes
  // with it; as soon as the time is his, `shown` runs, if the window is still there.
  Group& addPremiumBand(Group& where, const Product&, std::string_view text, std::int64_t days,
                        std::string placement, store::GoodsList extra, std::function<void()> shown);
  // The same beside prizes that premium doubles, here `extra`. Who has it already is offered more days of it.
  Group& addDoublingBand(Group& where, const Product&, std::string placement, store::GoodsList extra,
                         std::function<void()> shown);
  player::Player& player;
  Checkout& checkout;
};

// Medals, gold, horns or resources on a card with its price (276 × 262). `place` in its row, from 1.
class OfferCard : public Group {
 public:
  OfferCard(Parent, kit::Context&, const Checkout&, const Product&, int place, std::function<void()> buy);
  static constexpr Vec SIZE{276, 262};

 private:
  void addFigures(const Product&);
};

// Two kinds of units of one country, or of units with premium time (300 × 290).
class UnitsCard : public Group {
 public:
  UnitsCard(Parent, kit::Context&, const Checkout&, const Product&, bool isSubscription,
            std::function<void()> buy);
  static constexpr Vec SIZE{300, 290};
};

// The green plate with basket and price. A picture only: what it lies on is tapped.
Group& addPlate(Group&, const std::string& price, Vec at, float scale = 1);
void addTape(Group&, kit::Context&, int percent, Vec at);      // the red ribbon of a discount
void addOldPrice(Group&, double dollars, float size, Vec at);  // struck through
void addOldPrice(Group&, const std::string& price, float size, Vec at);
kit::ButtonStyle priceButton(const std::string& price, kit::ButtonSize = kit::ButtonSize::normal);
kit::ButtonStyle prizeButton(std::string label);  // leaves room for an icon at its right end, at {92, -4}
Group& addCount(Group&, int number, Vec at);      // a round badge that pulses

// A new building as it will stand there, over its name.
void addBuilding(Group&, kit::Context&, int kind, Vec at, float width);
// A building that comes with land, 800 × 250 around its origin.
Group& addBuildingOffer(Group&, kit::Context&, const Checkout&, const Product&, std::function<void()> buy);
// Headquarters; for whoever has bought one, maybe the allied factory.
const Product* chooseBuildingOffer(engine::App&, player::Player&);

// Three packs of gold; who has bought more is offered more, and who needs so much, enough.
std::vector<const Product*> goldOffers(const player::Player&, std::int64_t needed = 0);

// Goods as cards tell them: whole buildings instead of pieces, days instead of hours.
store::GoodsList listed(store::GoodsList);

// Cards of what was bought rise over the screen and go by themselves.
void showGoods(kit::Context&, engine::App&, const store::GoodsList&);
// All that a product brings: its building and its premium time, too.
void showBought(kit::Context&, engine::App&, const Product&);
void showPremium(kit::Context&, engine::App&, int days);

}
