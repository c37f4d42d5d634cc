#include "shop/shop.h"

#include "base/open_base.h"
#include "kit/card.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "kit/tutor.h"
#include "player/offers.h"
#include "player/player.h"
#include "shop/boost.h"
#include "shop/enemy_army.h"
#include "shop/main_shop.h"
#include "shop/no_money.h"
#include "shop/offer_windows.h"
#include "shop/open_shop.h"
#include "shop/premium.h"
#include "shop/promo_windows.h"
#include "shop/special_offer.h"
#include "shop/units_shop_window.h"
#include "shop/win_bonus.h"
#include "store/dictionary.h"

namespace shop {

namespace open = kit::open;

Shop::Shop(engine::App& app, kit::Context& context, kit::Payments& payments, engine::Phone& phone)
    : Owner(app),
      checkout(app, context, payments),
      bonuses(app, context),
      promoter(app, context, checkout),
      adverts(app, phone),
      banners(app, context),
      context(context) {
  addWindows();
  addCodes();
  addEnemyArmyWindow(context, payments);
  constexpr engine::Ms BANNERS_DELAY = 8000;  // the game's own requests come first
  after(BANNERS_DELAY, [this] { banners.start(); });
}

// Registers the window that opens for a request. Passes the request to constructors that accept it.
template <class Request, class Window>
void Shop::add() {
  context.windows.add<Request>([this](Group& view, const Request& request) -> Node* {
    Window* window;
    if constexpr (std::is_constructible_v<Window, Parent, kit::Context&, Checkout&, const Request&>)
      window = &view.add<Window>(context, checkout, request);
    else
      window = &view.add<Window>(context, checkout);
    window->show();
    return window;
  });
}

void Shop::addWindows() {
  add<open::NoMoney, NoMoneyWindow>();
  add<open::Premium, PremiumWindow>();
  add<open::PremiumBonuses, PremiumBonusesWindow>();
  add<OpenFreePremium, FreePremiumWindow>();
  add<open::MorePrizes, MorePrizesWindow>();
  add<open::TanksOffer, TanksOfferWindow>();
  add<open::RailwayOffer, RailwayOfferWindow>();
  add<open::SecondHQ, SecondHQWindow>();
  add<open::HQPack, HQPackWindow>();
  add<OpenMedalsShop, MedalsWindow>();
  add<OpenPacksShop, PacksWindow>();
  add<open::OnlineWinBonus, WinBonusWindow>();

  kit::Windows& windows = context.windows;
  windows.add<open::Shop>([this](Group& view, const open::Shop& request) -> Node* {
    auto& window = view.add<MainShop>(context, checkout, bonuses);
    window.open(request.section);
    return &window;
  });
  windows.add<base::LevelsOffer>([this](Group& view, const base::LevelsOffer& offer) -> Node* {
    auto& button = view.add<kit::Button>(context, priceButton(checkout.priceText("usafactory")));
    button.listener = [this, offer] {
      checkout.buyLevels(offer.building, [bought = offer.bought](Checkout::Outcome outcome) {
        if (outcome == Checkout::sold) bought();
      });
    };
    return &button;
  });
  windows.add<base::ResourcesOffer>([this](Group& view, const base::ResourcesOffer& offer) -> Node* {
    const Product* pack = context.player.offers.getProduct("pack_ultra");
    if (!pack) return nullptr;
    const store::GoodsList goods = context.player.offers.goodsOf(*pack);
    kit::Pane rest(view, {390, 230});
    kit::Pane cards = rest.top(130, 10);
    for (const store::Goods& one : goods)
      cards.left(390 / float(goods.size())).inside(6).fit<kit::Card>(context, one);
    auto& button = rest.add<kit::Button>(context, priceButton(checkout.priceText(*pack)));
    button.listener = [this, pack, bought = offer.bought] {
      checkout.buy(*pack, "need_upgrade", [bought](Checkout::Outcome outcome) {
        if (outcome == Checkout::sold) bought();
      });
    };
    return &button;
  });
  windows.add<open::Boost>([this](Group& view, const open::Boost& request) -> Node* {
    auto& window = view.add<BoostWindow>(context, checkout, request.confirmed);
    window.show();
    return &window;
  });
  windows.add<open::UnitsShop>([this](Group& view, const open::UnitsShop& request) -> Node* {
    return &view.add<UnitsShopWindow>(context, checkout,
                                      request.offer ? request.offer : context.player.offers.chooseOffer());
  });
  windows.add<open::SpecialOffer>([this](Group& view, const open::SpecialOffer& request) -> Node* {
    if (request.offer.time_end <= context.player.now() || !context.player.offers.isForSale(request.offer))
      return nullptr;
    auto& window = view.add<SpecialOfferWindow>(context, checkout, request.offer, request.isEmbedded);
    if (!request.isEmbedded) window.show();
    return &window;
  });
  windows.add<WatchAdvert>([this](Group&, const WatchAdvert& request) -> Node* {
    adverts.show(request.isRewarded ? Adverts::rewarded : Adverts::interstitial, request.ended);
    return nullptr;
  });
  windows.add<RestorePurchases>([this](Group&, const RestorePurchases&) -> Node* {
    checkout.restore();
    after(700, [this] {  // doesn't wait for the store, which may never answer
      kit::showNotice(context, this->app(),
                      {.title = context.texts["shop"], .text = context.texts["purchases_restored"]});
    });
    return nullptr;
  });
}

void Shop::addCodes() {
  context.windows.add<OpenPromoCodes>([this](Group& view, const OpenPromoCodes&) -> Node* {
    return &view.add<PromoCodesView>(context, promoter);
  });
  context.windows.add<open::PromoTicket>([this](Group& view, const open::PromoTicket& request) -> Node* {
    promoter.requestCode([this, place = engine::Ref<Group>(view), isQuiet = request.isQuiet](int code) {
      if (place && !isQuiet)
        context.windows.whenFree(*place, [this, place, code] {
          if (const player::Promo* promo = context.player.offers.promo.find(code)) showTicket(*place, *promo);
        });
    });
    return nullptr;
  });
}

// Opens a window for a new promo code. Two kinds of codes only appear in the settings window: welcome codes
// and, as long as the player is a beginner, codes that need a purchase.
void Shop::showTicket(Group& view, const player::Promo& code) {
  constexpr int BEGINNER_MISSIONS = 3;  // missions to win; until then the player is a beginner
  const int target = context.player.dict.promo_targets[code.target_dict_id].type;
  using store::dict::PromoTarget;
  if (target == PromoTarget::oncePerPlayer ||
      (target == PromoTarget::purchase && context.player.getSetting("current_mission") <= BEGINNER_MISSIONS))
    return;
  auto& window = view.add<PromoTicketWindow>(context, code);
  window.show();
  window.onRemove([this, place = engine::Ref<Group>(view)] {
    if (context.player.offers.promo.size() != 1) return;
    after(100, [this, place] {
      if (place) context.windows.whenFree(*place, [this, place] { pointAtSettings(*place); });
    });
  });
}

// Points at the button that opens the settings, where promo codes are typed in.
void Shop::pointAtSettings(Group& view) {
  const engine::Stage& stage = app().stage();
  context.tutor.light(view, {.target = {view, {stage.width - stage.safe.right - 40, stage.safe.top + 40}}});
}

}
