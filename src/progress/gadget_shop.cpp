#include "progress/gadget_shop.h"

#include <charconv>

#include "engine/widgets.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/shop_widgets.h"
#include "store/dictionary.h"

namespace progress {

using namespace engine;

namespace {

constexpr const char *KEY = "gadget", *PRICE = "1.99 USD";
constexpr const char* GROUPS[] = {"gadget_group_tank", "gadget_group_soldiers", "gadget_group_art",
                                  "gadget_group_uni"};
constexpr int COLUMNS_IN_ROW = 3;

// Returns the offer that the player has ordered. If the game no longer knows the order, returns the first
// offer, because the player has paid.
const store::dict::GadgetOffer* ordered(const player::Player& player, const std::string& goods) {
  int id = 0;
  std::from_chars(goods.data(), goods.data() + goods.size(), id);
  if (const auto* offer = player.dict.gadget_shop.find(id)) return offer;
  return player.dict.gadget_shop.size() ? &*player.dict.gadget_shop.begin() : nullptr;
}

}

void sellGadgets(kit::Payments& payments, player::Player& player) {
  payments.addProduct({KEY, PRICE}, [&player](const core::Purchase& purchase) {
    const auto* offer = ordered(player, purchase.goods);
    return offer && player.wallet.credit({{store::Goods::gadget, offer->count, offer->gadget_id}});
  });
}

GadgetShop::GadgetShop(Parent parent, kit::Context& context, kit::Payments& payments)
    : Popup(parent, context,
            {.frame = "gui/basescene/popup-914x711", .title = context.texts["gadgets_shop"]}),
      payments(payments) {
  constexpr Vec CARD{276, 336}, ROOM{860, 604};
  constexpr float HEADER = 58;
  auto& list = body().add<ScrollView>(ROOM);
  list.y = 34;
  const std::string price = payments.priceText(KEY);
  float y = 0;
  for (int group = 0; group < 4; ++group) {
    list.content().add<Picture>("gui/kit/row-bg-small-blue", Vec{828, 50}).place({ROOM.x / 2, y + 27});
    write(list.content(), context.texts[GROUPS[group]], 27, {ROOM.x / 2, y + 25}, {}, 700);
    y += HEADER;
    int count = 0;
    for (const store::dict::GadgetOffer& offer : context.player.dict.gadget_shop) {
      if (offer.group != group + 1) continue;
      auto& card = list.content().add<GadgetCard>(context, offer.gadget_id, offer.count, GadgetCard::tall);
      card.place({ROOM.x / 2 + CARD.x * float(count % COLUMNS_IN_ROW - 1),
                  y + CARD.y * (float(count / COLUMNS_IN_ROW) + 0.5f)});
      card.addButton([this, &context, &offer, price](Group& place) {
        shop::addPricePlate(place, price, {});
        kit::onPress(context, place, [this, &offer] { buy(offer); });
      });
      ++count;
    }
    y += CARD.y * float((count + COLUMNS_IN_ROW - 1) / COLUMNS_IN_ROW);
  }
  list.length = y;
}

void GadgetShop::buy(const store::dict::GadgetOffer& offer) {
  if (closing()) return;
  payments.buy(
      KEY, "gadget_shop",
      [self = Ref<GadgetShop>(*this), &context = context, &app = app(),
       goods = store::GoodsList{{store::Goods::gadget, offer.count, offer.gadget_id}}](bool isBought) {
        if (isBought) shop::showGoods(context, app, goods);
        if (isBought && self) self->hide();
      },
      std::to_string(offer.id));
}

}
