#include "shop/boost.h"

#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/overlays.h"
#include "kit/price_button.h"
#include "player/offers.h"
#include "store/goods.h"

namespace shop {

using namespace engine;

BoostWindow::BoostWindow(Parent parent, kit::Context& context, Checkout& checkout,
                         std::function<void()> confirmed)
    : SellingWindow(parent, context, checkout, {.kind = kit::WindowKind::small_empty, .removeOnClose = true}),
      confirmed(std::move(confirmed)),
      content(&body().add<Group>()) {
  kit::ignoreRepeatedTaps(app(), kit::SEEN);  // who taps a clock twice hasn't read that it costs a horn
  fill();
}

void BoostWindow::fill() {
  content->clear();
  const bool isReady = player.getSetting("horns") > 0;
  setTitle(context.texts[isReady ? "congratulations" : "boost_ended"], isReady ? 1 : 0.9f);
  addKinds(isReady);
  isReady ? addConfirmation() : addHorns();
}

void BoostWindow::addKinds(bool isReady) {
  Group& upper = content->add<Group>();
  upper.y = isReady ? -50.f : -74.f;
  upper.add<Box>(Vec{600, 210}, isReady ? rgb(0x6B4A12, 0.45f) : Colour{0, 0, 0, 0.3f}, 12).stroke = {
      rgb(0x8E8A55, 0.5f), 1.5f};
  const core::Placeholder count[] = {{"#", kit::hornsLeft(context)}};
  upper
      .add<kit::RichText>(context.texts[isReady ? "you_have_boost" : "boost_spend"],
                          kit::RichStyle{.size = 28, .width = 560, .height = 36, .colour = CREAM}, count)
      .y = -80;
  const struct {
    const char *picture, *label;
  } kinds[] = {{"gui/award-popup/station", "boost_train"},
               {"gui/award-popup/hq", "boost_building"},
               {"gui/award-popup/lab", "boost_research"}};
  float x = -194;
  for (const auto& [name, label] : kinds) {
    if (isReady) {
      auto& light = upper.add<Picture>("gui/kit/glow", Vec{190, 150});
      light.place({x, 4});
      light.alpha = 0.7f;
      kit::pulse(light, {.time = 1100, .range = 0.08f});
    }
    auto& picture = upper.add<Picture>(name, Vec{140, 123});
    picture.place({x, 2});
    picture.look.saturation = isReady ? 1.f : 0.f;
    if (isReady) kit::shake(picture, 900, {0, 2}, 0, x + 194);
    write(upper, context.texts[label], 24, {x, 84}, isReady ? GOLD : CREAM, 180);
    x += 194;
  }
}

void BoostWindow::addConfirmation() {
  const kit::PriceStyle style{.size = {320, 79}, .words = context.texts["speed_up"], .takes = false};
  content
      ->add<kit::PriceButton>(context, style, store::Price{1, store::Currency::horns},
                              [this] {
                                if (confirmed) confirmed();
                                hide();
                              })
      .y = 152;
}

void BoostWindow::addHorns() {
  const std::vector<const Product*> rows = player.offers.getProducts("horns");
  float x = -202;
  for (std::size_t i = 0; i < std::min<std::size_t>(rows.size(), 3); ++i, x += 202) {
    Group& place = content->add<Group>();
    place.place({x, 132});
    place.scale(0.7f);
    place.add<OfferCard>(context, checkout, *rows[i], int(i) + 1, [this, row = rows[i]] {
      sell(*row, "popap_nohorns", [this](Checkout::Outcome outcome) {
        if (outcome == Checkout::sold) fill();  // the wait that was asked about can now be cut short
      });
    });
  }
}

}
