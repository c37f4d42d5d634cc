#include "clans/award_window.h"

#include "core/tuning.h"
#include "kit/motion.h"
#include "online/open_lobby.h"
#include "player/player.h"
#include "player/wallet.h"
#include "shop/premium.h"
#include "store/goods.h"

namespace clans {

using namespace engine;

Award drawAward(player::Player& player, const kit::open::Award& wish) {
  const core::Prizes& table = player.tuning.clan_prizes.netplay.front();
  Award award{player.wallet.draw(table), player.wallet.draw(table)};
  award.premium.insert(award.premium.begin(), wish.given.begin(), wish.given.end());
  return award;
}

AwardWindow::AwardWindow(Parent parent, kit::Context& context, shop::Provider& provider,
                         const kit::open::Award& wish)
    : SellingWindow(parent, context, provider,
                    {.kind = kit::WindowKind::clanaward,
                     .title = context.texts[wish.isDemo ? "daily_reward" : "congratulations"],
                     .removeOnClose = true}),
      isDemo(wish.isDemo),
      award(drawAward(player, wish)) {
  const bool isPremium = player.isPremium();
  if (!isDemo) {
    store::GoodsList all = award.own;
    if (isPremium) all.insert(all.end(), award.premium.begin(), award.premium.end());
    player.wallet.settle({{}, all});
  }

  title->fit(380);
  const char* banner = isDemo                                     ? "you_can_get"
                       : wish.battle == kit::open::Award::netplay ? "daily_reward"
                                                                  : "award_for_task";
  shop::write(body(), context.texts[banner], 34, {0, -226}, shop::GOLD, 520);
  store::GoodsList seen = wish.given;  // the quest's own reward comes out first
  seen.insert(seen.end(), award.own.begin(), award.own.end());
  free = addBox(-152, seen, false);
  premium = addBox(152, award.premium, !isPremium);
  body().add<Picture>("gui/kit/plus", Vec{44, 44}).y = -10;
  if (!isPremium) addOffer();
}

AwardWindow::Box AwardWindow::addBox(float x, const store::GoodsList& goods, bool isLocked) {
  Box box;
  box.left = goods.size();
  box.place = &body().add<Group>();
  box.place->x = x;
  box.title = &shop::write(*box.place, context.texts[isLocked ? "wanna_get" : "your_award"], 24, {0, -170},
                           isLocked ? shop::MINT : shop::CREAM, 270);
  kit::shake(*box.title, 1200, {0, 1});
  box.button =
      &box.place->add<kit::Button>(context, kit::plateButton(context.texts[isDemo ? "win_victory" : "get"]));
  box.button->y = 136;
  box.button->listener = [this, isFree = x < 0] { openNext(isFree ? free : premium); };
  std::vector<kit::Card::Props> cards;
  for (const store::Goods& item : shop::listed(goods)) cards.push_back(kit::Card::propsOf(item));
  Group& scale = box.place->add<Group>();
  scale.y = -30;
  scale.scale(1.2f);
  box.cards = &scale.add<kit::BoxCards>(context, std::move(cards));
  if (x > 0) {
    Group& ribbon = box.place->add<Group>();
    ribbon.y = 74;
    ribbon.add<Picture>("gui/kit/ribbon-gold", Vec{190, 44});
    shop::write(ribbon, context.texts["premium"], 23, {0, -3}, {}, 130);
  }
  if (isLocked) {
    box.cards->alpha = 0.55f;
    box.button->setActive(false);
  }
  return box;
}

void AwardWindow::unlock(Box& box) {
  box.cards->alpha = 1;
  box.title->setText(context.texts["your_award"]);
  box.button->setActive(true);
}

void AwardWindow::openNext(Box& box) {
  if (isDemo) {
    hide();
    return app().scenes.go(online::OpenArmy{});
  }
  box.place->moveTo(body(), -1);  // its cards rise above all else
  if (!box.cards->open() || --box.left > 0) return;
  box.title->to({.alpha = 0}, {300});
  box.button->setActive(false);
}

void AwardWindow::addOffer() {
  std::vector<const shop::Product*> offers = shop::premiumOffers(app(), player);
  if (player.getSetting("pches") > 0)  // who has bought before isn't offered a trial
    std::erase_if(offers, [](const shop::Product* product) { return product->subscr_days <= 7; });
  if (offers.empty()) return;
  const shop::Product& product = *player.random.pick(offers);
  Group& band = addPremiumBand(
      body(), product, "premium_for_days", product.subscr_days, {},
      [&player = player, prize = isDemo ? store::GoodsList{} : award.premium] {
        player.wallet.settle({{}, prize});  // nothing was won in a demonstration
      },
      [this] {
        offer->remove();
        if (!isDemo) unlock(premium);
      });
  band.y = 252;
  offer = &band;
}

void addAwards(kit::Context& context, shop::Provider& provider) {
  context.windows.add<kit::open::Award>([&](Group& view, const kit::open::Award& wish) -> Node* {
    auto& window = view.add<AwardWindow>(context, provider, wish);
    window.show();
    return &window;
  });
}

}
