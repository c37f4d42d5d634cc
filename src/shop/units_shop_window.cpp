#include "shop/units_shop_window.h"

#include "engine/widgets.h"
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

  const auto addArrow = [&](const char* picture, float x) {
    auto& arrow = body().add<Picture>(picture, Vec{44, 46});
    arrow.place({x, 32});
    return &arrow;
  };
  Picture* left = addArrow("gui/kit/pointer-left", -ROOM.x / 2 + 20);
  Picture* right = addArrow("gui/kit/pointer-right", ROOM.x / 2 - 20);
  const auto mark = [&scroll, left, right] {
    left->visible = scroll.position() > 1;
    right->visible = scroll.position() < scroll.range() - 10;
  };
  mark();
  own(scroll.onScroll([mark](ScrollView::Event) { mark(); }));
}

}
