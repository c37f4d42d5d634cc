#include "shop/units_shop_window.h"

#include "kit/shade.h"
#include "player/player.h"
#include "player/wallet.h"

namespace shop {

using namespace engine;

UnitsShopWindow::UnitsShopWindow(Parent parent, kit::Context& context, Checkout& checkout,
                                 std::optional<player::Offer> offer)
    : Popup(parent, context, {.frame = "gui/basescene/popup-914x711", .title = context.texts["tech_shop"]}) {
  constexpr Vec ROOM{851, 570};
  body().add<Picture>("gui/building/popup-bg", Vec{856, 599}).y = 32;
  auto& scroll = body().add<ScrollView>(ROOM, ScrollStyle{.across = true});
  scroll.y = 32;
  auto& panel = scroll.content().add<UnitsShop>(context, checkout, std::move(offer));
  panel.y = 10;
  scroll.length = panel.visibleWidth + 12;
  kit::shadeEnds(scroll);
}

}
