#include "shop/shop.h"

#include "kit/message_box.h"
#include "shop/boost.h"
#include "shop/main_shop.h"
#include "shop/no_money.h"
#include "shop/offers.h"
#include "shop/premium.h"
#include "shop/special_offer.h"
#include "shop/tech_shop.h"

namespace shop {

namespace open = kit::open;

Shop::Shop(engine::App& app, kit::Context& context, kit::Payments& payments)
    : Owner(app), provider(app, context, payments), bonuses(app, context), context(context) {
  addWindows();
  // DEBUG
  if (const char* name = std::getenv("SHOP_OPEN"))
    after(9000, [this, n = std::string(name)] {
      auto& w = this->context.windows;
      auto& d = this->context.data;
      if (n == "top") { d.setSetting("top_1_wins", 1250); d.setSetting("top_50_wins", 400); d.setSetting("top_100_wins", 210); d.setSetting("top_200_wins", 95); d.setSetting("top_wins", 300); w.open(open::Shop{open::Shop::medals}); }
    if (n == "two") d.setSetting("horns", 2);
    if (n == "shop") w.open(open::Shop{open::Shop::medals});
      if (n == "res") w.open(open::Shop{open::Shop::resources});
      if (n == "tech") w.open(open::TechShop{});
      if (n == "steel") w.open(open::NoMoney{data::Currency::steel, 1250});
      if (n == "medals") w.open(open::NoMoney{data::Currency::badges, 12});
      if (n == "packs") w.open(open::NoMoney{data::Currency::badges, 12, open::NoMoney::medals});
      if (n == "gold") w.open(open::NoMoney{data::Currency::gold, 120});
      if (n == "horns") w.open(open::NoMoney{data::Currency::horns, 1});
      if (n == "boost") w.open(open::Boost{[] {}});
      if (n == "boost0") {
        d.setSetting("horns", 0);
        w.open(open::Boost{[] {}});
      }
      if (n == "bonuses") w.open(open::PremiumBonuses{});
      if (n == "premium") {
        d.setSetting("pches", 1);
        w.open(open::Premium{});
      }
      if (n == "free") w.open(open::FreePremium{});
      if (n == "more") w.open(open::MorePrizes{{data::Goods::unit, 5, 94}, {}});
      if (n == "tanks") w.open(open::TanksOffer{});
      if (n == "railway") w.open(open::RailwayOffer{});
      if (n == "medalsshop") w.open(open::MedalsShop{});
      if (n == "packsshop") w.open(open::PacksShop{});
      if (n == "second") w.open(open::SecondHQ{});
      if (n == "additional") w.open(open::AdditionalHQ{});
      if (n.starts_with("offer")) {
        const int row = std::atoi(n.c_str() + 5);
        if (row > 100) {
          data::Data::Offer o{.type = row, .time_end = d.now() + 9000};
          o.product = *d.getProduct(row == 101   ? "subscription30d_real"
                                    : row == 102 ? "prem_general"
                                                 : "ready_army");
          if (row == 102) o.general_1 = d.dict.generals.find(5), o.general_2 = d.dict.generals.find(29);
          if (row == 103) o.product.units_id = {94, 96, 5, 31, 20}, o.product.units_num = {3, 3, 10, 2, 4};
          w.open(open::SpecialOffer{o});
          return;
        }
        d.special_offers.add({.offer_id = row, .time_start = d.now() - 10, .time_end = d.now() + 9000});
        w.open(open::SpecialOffer{*d.getCurrentSpecialOffer()});
      }
    });
  // END
}

// Windows that need nothing but the request itself, or not even that.
template <class Request, class Window>
void Shop::add() {
  context.windows.add<Request>([this](Group& view, const Request& wish) -> Node* {
    Window* window;
    if constexpr (std::is_constructible_v<Window, Parent, kit::Context&, Provider&, const Request&>)
      window = &view.add<Window>(context, provider, wish);
    else
      window = &view.add<Window>(context, provider);
    window->show();
    return window;
  });
}

void Shop::addWindows() {
  add<open::NoMoney, NoMoneyWindow>();
  add<open::Premium, PremiumWindow>();
  add<open::FreePremium, FreePremiumWindow>();
  add<open::MorePrizes, MorePrizesWindow>();
  add<open::TanksOffer, TanksOfferWindow>();
  add<open::RailwayOffer, RailwayOfferWindow>();
  add<open::SecondHQ, SecondHQWindow>();
  add<open::AdditionalHQ, AdditionalHQWindow>();
  add<open::MedalsShop, MedalsWindow>();
  add<open::PacksShop, PacksWindow>();

  kit::Windows& windows = context.windows;
  windows.add<open::Shop>([this](Group& view, const open::Shop& wish) -> Node* {
    auto& window = view.add<MainShop>(context, provider, bonuses);
    window.open(wish.section);
    return &window;
  });
  windows.add<open::PremiumBonuses>([this](Group& view, const open::PremiumBonuses& wish) -> Node* {
    auto& window = view.add<PremiumBonusesWindow>(context, provider, wish.bought);
    window.show();
    return &window;
  });
  windows.add<open::Boost>([this](Group& view, const open::Boost& wish) -> Node* {
    auto& window = view.add<BoostWindow>(context, provider, wish.confirmed);
    window.show();
    return &window;
  });
  windows.add<open::TechShop>([this](Group& view, const open::TechShop& wish) -> Node* {
    return &view.add<TechShopWindow>(context, provider,
                                     wish.offer ? wish.offer : context.data.defineSpecialOffer(false));
  });
  windows.add<open::SpecialOffer>([this](Group& view, const open::SpecialOffer& wish) -> Node* {
    constexpr int MISSION_PACK = 7;  // not before the campaign lists the missions that it brings
    if (wish.offer.time_end <= context.data.now() || wish.offer.type == MISSION_PACK) return nullptr;
    auto& window = view.add<SpecialOfferWindow>(context, provider, wish.offer, wish.isEmbedded);
    if (!wish.isEmbedded) window.show();
    return &window;
  });
  windows.add<open::RestorePurchases>([this](Group&, const open::RestorePurchases&) -> Node* {
    provider.restore();
    after(700, [this] {  // the store answers at once, or not at all
      kit::showNotice(context, this->app(),
                      {.title = context.texts["shop"], .text = context.texts["purchases_restored"]});
    });
    return nullptr;
  });
}

}
