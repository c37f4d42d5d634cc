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
    : SellingWindow(parent, context, checkout, {.kind = kit::WindowKind::small_empty}),
      confirmed(std::move(confirmed)),
      content(&body().add<Group>()) {
  kit::ignoreRepeatedTaps(app(), kit::TIME_TO_NOTICE);  // the second tap of a double tap mustn't spend a horn
  fill();
}

void BoostWindow::fill() {
  content->clear();
  const bool isReady = player.getSetting("horns") > 0;
  setTitle(context.texts[isReady ? "congratulations" : "boost_ended"], isReady ? 1 : 0.9f);
  addUses(isReady);
  if (isReady)
    addConfirmation();
  else
    addHorns();
}

void BoostWindow::addUses(bool isReady) {
  Pane rest(*content, {600, 210}, {0, isReady ? -50.f : -74.f});
  Box& ground = rest.frame();
  if (isReady) ground.look.tint = rgb(0x6B4A12, 0.45f);
  rest = rest.inside(9);
  const core::Placeholder count[] = {{"#", kit::hornsText(context)}};
  rest.top(50).text(context.texts[isReady ? "you_have_boost" : "boost_spend"],
                    {.size = 28, .height = 36, .colour = CREAM}, count);
  Pane labels = rest.bottom(42);
  const struct {
    std::string picture;
    const char* label;
  } kinds[] = {{"gui/award-popup/station", "boost_train"},
               {"gui/award-popup/" + player.dict.buildings[player.edition.hqId].pic, "boost_building"},
               {"gui/award-popup/lab", "boost_research"}};
  for (const auto& [name, label] : kinds) {
    const Pane place = rest.left(194);
    if (isReady) {
      auto& light = place.add<Picture>("gui/kit/glow", Vec{190, 150});
      light.alpha = 0.7f;
      kit::pulse(light, {.time = 1100, .range = 0.08f});
    }
    auto& picture = place.add<Picture>(name, Vec{140, 123});
    picture.look.saturation = isReady ? 1.f : 0.f;
    if (isReady) kit::shake(picture, 900, {0, 2}, 0, picture.x + 194);
    labels.left(194).write(context.texts[label], 24, isReady ? GOLD : CREAM);
  }
}

void BoostWindow::addConfirmation() {
  const kit::PriceStyle style{.size = {320, 79}, .words = context.texts["speed_up"], .checksMoney = false};
  content
      ->add<kit::PriceButton>(context, style, store::Price{1, store::Currency::horns},
                              [this] {
                                if (confirmed) confirmed();
                                hide();
                              })
      .y = 152;
}

void BoostWindow::addHorns() {
  addCards(Pane(*content, {600, 190}, {0, 132}), player.offers.getProducts("horns"),
           [this](const Product& product) {
             sell(product, "popap_nohorns", [this](Checkout::Outcome outcome) {
               if (outcome == Checkout::sold) fill();  // the window now offers to spend a horn
             });
           });
}

}
