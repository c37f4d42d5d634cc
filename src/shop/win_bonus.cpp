#include "shop/win_bonus.h"

#include "core/constants.h"
#include "home/economy.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/premium.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;

namespace {
constexpr int LONGEST = 60;  // days of premium that are offered here; a renewal is always for so many
}

int WinBonusWindow::amount(const player::Player& player) {
  const int level = player.homeBase.highestLevel(core::RAILWAY_STATION);
  if (level == 0) return 0;
  return home::Economy::split(player.dict.railway.level(level).resource_total_count,
                              int(player.getSetting("track1_percent")))
      .steel;
}

// The steel is his before he sees it: nothing is lost if the game ends now.
WinBonusWindow::WinBonusWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::small_empty,
                     .title = context.texts["netwin_reward"],
                     .disableAutoClose = true,
                     .removeOnClose = true}),
      steel(amount(player)) {
  const bool isPaid = player.transaction([&] {
    return player.wallet.settle({{}, {{store::Goods::steel, steel * (player.isPremium() ? 2 : 1)}}}) &&
           player.setSetting("net_reward", 0);
  });
  draw();
  if (!isPaid) after(0, [this] { hide(); });  // it comes again
}

void WinBonusWindow::draw() {
  if (view) view->remove();
  view = &body().add<Group>();
  const bool isPremium = player.isPremium();
  addBlock({-146, -72}, false);
  addBlock({146, -72}, true);
  auto& plus = view->add<Picture>("gui/kit/plus", Vec{46, 46});
  plus.y = -72;
  if (!isPremium) plus.look.saturation = 0;
  auto& button =
      view->add<kit::Button>(context, kit::plateButton(context.texts["pick_up_prize"]), [this] { hide(); });
  button.y = 72;
  addOffer();
}

void WinBonusWindow::addBlock(Vec at, bool isPremium) {
  Group& block = view->add<Group>();
  block.place(at);
  const bool isGiven = !isPremium || player.isPremium();
  block.add<Picture>(isGiven ? "gui/kit/card-bg-small" : "gui/kit/card-bg-small-bw", Vec{200, 176});
  auto& icon = block.add<kit::Icon>(context, store::Currency::steel);
  kit::fitInto(icon, {110, 84}, {0, -26});
  const Colour grey = rgb(0xA8A8A0);
  write(block, '+' + std::to_string(steel), 40, {0, 32}, isGiven ? GOLD : grey, 170);
  write(block, context.texts["ore"], 24, {0, 62}, isGiven ? CREAM : grey, 170);
  if (!isPremium) return;
  Group& ribbon = block.add<Group>();
  ribbon.y = -80;
  ribbon.add<Picture>("gui/kit/ribbon-gold", Vec{170, 38});
  write(ribbon, context.texts["premium"], 21, {0, -2}, kit::INK, 120);
}

void WinBonusWindow::addOffer() {
  std::vector<const Product*> offers = singlePremiumOffers(app(), player);
  const bool isPremium = player.isPremium();
  std::erase_if(offers, [&](const Product* product) {
    return isPremium ? product->subscr_days != LONGEST : product->subscr_days > LONGEST;
  });
  if (offers.empty()) return;
  const Product& product = *player.random.pick(offers);
  addDoublingBand(*view, product, "online-win-bonus", {{store::Goods::steel, steel}}, [this] { draw(); }).y =
      178;
}

}
