#include "shop/win_bonus.h"

#include "kit/icon.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "shop/premium.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;

namespace {
// The longest premium time that this window offers, in days. Players who already have premium get only this
// offer.
constexpr int LONGEST_OFFER = 60;
}

WinBonusWindow::WinBonusWindow(Parent parent, kit::Context& context, Checkout& checkout,
                               const kit::open::OnlineWinBonus& bonus)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::small_empty,
                     .title = context.texts["netwin_reward"],
                     .disableAutoClose = true}),
      steel(bonus.steel) {
  rebuild();
}

void WinBonusWindow::rebuild() {
  if (view) view->remove();
  view = &body().add<Group>();
  const bool isPremium = player.isPremium();
  Pane blocks(*view, {492, 176}, {0, -72});
  addBlock(blocks.left(200), false);
  addBlock(blocks.right(200), true);
  auto& plus = blocks.add<Picture>("gui/kit/plus", Vec{46, 46});
  if (!isPremium) plus.look.saturation = 0;
  auto& button =
      view->add<kit::Button>(context, kit::plateButton(context.texts["pick_up_prize"]), [this] { hide(); });
  button.y = 72;
  addOffer();
}

void WinBonusWindow::addBlock(Pane block, bool isPremium) {
  const bool isGiven = !isPremium || player.isPremium();
  block.add<Picture>(isGiven ? "gui/kit/card-bg-small" : "gui/kit/card-bg-small-bw", block.size());
  const Pane ribbon = block.top(17);  // lies over the card's upper edge
  const Colour grey = rgb(0xA8A8A0);
  block = block.inside(15, 3);
  block.bottom(50).write(context.texts["ore"], 24, isGiven ? CREAM : grey);
  block.bottom(20).write('+' + std::to_string(steel), 40, isGiven ? GOLD : grey);
  block.inside(30).fit<kit::Icon>(context, store::Currency::steel);
  if (!isPremium) return;
  ribbon.add<Picture>("gui/kit/ribbon-gold", Vec{170, 38});
  ribbon.inside(40).write(context.texts["premium"], 21, kit::INK).y -= 3;
}

void WinBonusWindow::addOffer() {
  std::vector<const Product*> offers = cheaperPremiumOffers(app(), player);
  const bool isPremium = player.isPremium();
  std::erase_if(offers, [&](const Product* product) {
    return isPremium ? product->subscr_days != LONGEST_OFFER : product->subscr_days > LONGEST_OFFER;
  });
  if (offers.empty()) return;
  const Product& product = *player.random.pick(offers);
  addDoublingBand(*view, product, "online-win-bonus", {{store::Goods::steel, steel}}, [this] {
    rebuild();
  }).y = 178;
}

}
