#include "shop/units_shop.h"

#include <algorithm>

#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "kit/window.h"
#include "player/offers.h"
#include "player/player.h"
#include "shop/shop_widgets.h"
#include "store/dictionary.h"

namespace shop {

using namespace engine;
using namespace kit;

constexpr Vec PACK = UnitsCard::SIZE;
constexpr float PACK_SCALE = 0.9f, WINDOW_SCALE = 0.73f, HEIGHT = 550;

UnitsShop::UnitsShop(Parent parent, Context& context, Checkout& checkout,
                     std::optional<player::Offer> specialOffer)
    : Group(parent), context(context), checkout(checkout) {
  auto& extent = add<Box>(Vec{1030, HEIGHT}, Colour{0, 0, 0, 0});
  extent.anchor = {0, 0};

  float left = 135, end = 0;
  if (specialOffer) left += embed(context.windows.open(open::SpecialOffer{*specialOffer, true}, this), 0);
  const auto products = context.player.offers.getProducts("units_shop");
  for (std::size_t i = 0; i < products.size(); ++i) {
    Group& made = addPack(*products[i]);
    made.scale(PACK_SCALE);
    const bool isUpper = i % 2 == 0, isAlone = isUpper && i + 1 == products.size();
    made.place({left, isAlone ? HEIGHT / 2 : isUpper ? HEIGHT / 4 : HEIGHT * 3 / 4});
    end = std::max(end, left + PACK.x * PACK_SCALE / 2);
    if (!isUpper) left += PACK.x - 20;
  }
  constexpr float APART = 20;
  const float gift = embed(context.windows.open(open::SendGift{true}, this), end + APART);
  visibleWidth = end + (gift > 0 ? APART + gift : 0);
}

// Shows the body of a window inside this panel, to the right of `left`. Returns the width of the body.
float UnitsShop::embed(Node* window, float left) {
  auto* modal = dynamic_cast<Window*>(window);
  if (!modal) return 0;
  modal->place({});
  modal->embed();
  Group& body = modal->body();
  body.scale(WINDOW_SCALE);
  const Vec size = modal->frame() * WINDOW_SCALE;
  body.place({left + size.x / 2, HEIGHT / 2});
  return size.x;
}

Group& UnitsShop::addPack(const store::dict::Product& product) {
  auto& group = add<Group>();
  addCountryPictures(group, context, product);
  addItem(group, 1, product);
  addItem(group, 2, product);

  const auto buy = [this, &product] {
    const bool isNamed = isReportedWithPlace(context.player.offers.purchaseKey(product));
    checkout.buy(product, isNamed ? "buy_technics_window" : "",
                 [&context = this->context, &app = app(), &product](Checkout::Outcome outcome) {
                   if (outcome == Checkout::sold) showBought(context, app, product);
                 });
  };
  auto& button = addPriceButton(Pane(group, PACK, {0, PACK.y / 2 - 42}), context, checkout, product, buy,
                                ButtonSize::small);
  button.every(1000, [this, &button, &product](int) {  // premium time changes the price
    button.label->setText(this->checkout.priceText(product));
  });
  onPress(context, group, buy, Press::press);
  return group;
}

void UnitsShop::addItem(Group& group, int number, const store::dict::Product& product) {
  const auto at = [](const std::vector<int>& list, std::size_t i) { return i < list.size() ? list[i] : 0; };
  const bool isGeneral = number == 1 && !product.generals_id.empty();
  // Beside a general, the pack shows its first kind of units.
  const std::size_t place = product.generals_id.empty() ? std::size_t(number - 1) : 0;
  const int id = isGeneral ? product.generals_id[0] : at(product.units_id, place);
  const int count = isGeneral ? at(product.generals_num, 0) : at(product.units_num, place);
  auto& spot = group.add<Group>();
  spot.place({number == 1 ? -70.f : 70.f, -6});
  if (isGeneral) {
    if (const auto* general = context.player.dict.generals.find(id)) spot.add<Avatar>(general->pic, 120);
  } else if (const auto* unit = context.player.dict.units.find(id)) {
    const float scale = unit->family() == core::Family::infantry ? 0.8f : 1;
    spot.add<Icon>(context, Icon::unit, id, IconStyle{.mode = IconMode::big, .scale = 0.4f * scale});
    // The name stands below the country's ribbon. Without a ribbon, it stands higher, above the sign
    // "exclusive".
    const float nameY = context.player.offers.isOfOneCountry(product) ? -74 : -104;
    write(spot, unit->name.text, 20, {0, nameY}, {}, 132);
  }
  addCountBadge(spot, count, {42, 44});
  if (product.extra == "exclusive_" + std::to_string(number))
    spot.add<Picture>("gui/store/exc-" + context.texts.pictureLanguage, Vec{110, 38}).place({-6, -58});
}

}
