#include "clans/award_window.h"

#include "kit/animations.h"
#include "kit/open_windows.h"
#include "online/open_army.h"
#include "player/offers.h"
#include "player/player.h"
#include "shop/premium.h"
#include "store/goods.h"

namespace clans {

using namespace engine;

AwardWindow::AwardWindow(Parent parent, kit::Context& context, shop::Checkout& checkout, Award shown)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::clanaward,
                     .title = context.texts[shown.isDemo ? "daily_reward" : "congratulations"],
                     .isSurprise = !shown.place.empty()}),
      award(std::move(shown)) {
  const bool isPremium = player.isPremium();
  title->fit(380);
  const core::Placeholder place{"#", award.place};
  std::string words = context.texts[award.banner];
  // Players who look for a gift open the demonstration. So it tells them where today's gift is.
  const bool isGiftDue = award.isDemo && player.offers.getDailyBonusStatus().isActive;
  if (isGiftDue) words = "@@" + context.texts["gift_at_coins"] + "@@ ##N " + words;
  auto& banner = body().add<kit::RichText>(
      words, kit::RichStyle{.size = 34, .width = 460, .height = isGiftDue ? 64.f : 44.f, .colour = kit::GOLD},
      std::span(&place, 1));
  banner.y = -226;
  if (!award.isDemo)
    for (const float side : {-1.f, 1.f}) {  // one branch of the laurels on each side
      auto& branch = body().add<Picture>("gui/kit/laurels", Vec{66, 56});
      branch.wipe = {.kind = Wipe::linear, .shown = 0.5f, .angle = side < 0 ? 0.f : 180.f};
      branch.place({side * (banner.widest() / 2 + 14), banner.y});
      kit::shake(branch, 1500, {0, 1});
    }
  free = addBox(-152, award.prizes.own, false);
  premium = addBox(152, award.prizes.premium, !isPremium);
  plus = &body().add<Picture>("gui/kit/plus", Vec{44, 44});
  plus->y = -10;
  if (!isPremium) addOffer();
  onWindow([this](kit::WindowEvent event) {
    if (event == kit::WindowEvent::hidingBegan) showRest();
  });
}

AwardWindow::Box AwardWindow::addBox(float x, const store::GoodsList& goods, bool isLocked) {
  Box box;
  box.left = goods;
  box.isLocked = isLocked;
  box.place = &body().add<Group>();
  box.place->x = x;
  box.title = &kit::write(*box.place, context.texts[isLocked ? "wanna_get" : "your_award"], 24, {0, -170},
                          isLocked ? kit::MINT : kit::CREAM, 270);
  kit::shake(*box.title, 1200, {0, 1});
  box.button = &box.place->add<kit::Button>(
      context, kit::plateButton(context.texts[award.isDemo ? "win_victory" : "get"]));
  box.button->y = 136;
  tellLeft(box);
  box.button->listener = [this, isFree = x < 0] { openNext(isFree ? free : premium); };
  std::vector<kit::Card::Props> cards;
  for (const store::Goods& item : shop::goodsForCards(goods)) cards.push_back(kit::Card::propsOf(item));
  Group& scale = box.place->add<Group>();
  scale.y = -30;
  scale.scale(1.05f);  // at this scale, an open card just fits into its half of the window
  // An empty box fades out. Its lid is closed, so the box would look full.
  box.cards = &scale.add<kit::CardBox>(
      context, std::move(cards), [this, isFree = x < 0](const kit::CardBox::Event& card) {
        const Box& emptied = isFree ? free : premium;
        const bool isOut = card.phase == kit::CardBox::Event::began;
        if (emptied.ribbon) emptied.ribbon->to({.alpha = isOut ? 0.f : 1.f}, {300});
        if (isOut || !emptied.left.empty()) {  // the card covers the title and half of the button
          emptied.title->to({.alpha = isOut ? 0.f : 1.f}, {300});
          emptied.button->to({.alpha = isOut ? 0.f : 1.f}, {300});
          return;
        }
        emptied.place->to({.alpha = 0}, {300});
        plus->to({.alpha = 0}, {300});
        if (!isFree) return;
        // Without this button, players without premium time could think that only a purchase closes the
        // window.
        body()
            .add<kit::Button>(this->context, kit::plateButton(this->context.texts["ok"]), [this] { hide(); })
            .place({-152, 136});
      });
  if (x > 0) {
    box.ribbon = &box.place->add<Group>();
    box.ribbon->y = 74;
    box.ribbon->add<Picture>("gui/kit/ribbon-gold", Vec{190, 44});
    kit::write(*box.ribbon, context.texts["premium"], 23, {0, -3}, kit::INK, 130);
  }
  if (isLocked) {
    box.cards->alpha = 0.55f;
    box.button->setActive(false);
  }
  return box;
}

void AwardWindow::tellLeft(Box& box) {
  if (award.isDemo || !box.button->label) return;
  const std::string count = box.left.size() > 1 ? " (" + std::to_string(box.left.size()) + ')' : "";
  box.button->label->setText(context.texts["get"] + count);
}

void AwardWindow::unlock(Box& box) {
  box.isLocked = false;
  box.cards->alpha = 1;
  box.title->setText(context.texts["your_award"]);
  box.button->setActive(true);
}

void AwardWindow::openNext(Box& box) {
  if (award.isDemo) {
    hide();
    return app().scenes.go(online::OpenArmy{});
  }
  box.place->moveTo(body(), -1);  // in front, so that nothing covers the card that flies up
  if (!box.cards->showNextCard()) return;
  box.left.erase(box.left.begin());
  if (!box.left.empty()) return tellLeft(box);
  box.button->setActive(false);
}

// Called when the window closes. Shows the prizes that are still in the boxes, without those of a locked box.
void AwardWindow::showRest() {
  if (award.isDemo) return;
  store::GoodsList rest = free.left;
  if (!premium.isLocked) rest.insert(rest.end(), premium.left.begin(), premium.left.end());
  shop::showGoods(context, app(), rest);
}

void AwardWindow::addOffer() {
  const shop::Product* product = shop::choosePremiumOffer(app(), player);
  if (!product) return;
  Group& band = addPremiumBand(body(), *product, "premium_for_days", product->subscr_days, {},
                               award.isDemo ? store::GoodsList{} : award.prizes.premium, [this] {
                                 offer->remove();
                                 unlock(premium);
                               });
  band.y = 252;
  offer = &band;
}

void addAwards(kit::Context& context, shop::Checkout& checkout) {
  using Request = kit::open::Award;
  context.windows.add<Request>([&](Group& view, const Request& request) -> Node* {
    const auto prizes = request.isDemo ? player::drawDailyPrizes(context.player) : request.prizes;
    const char* banner = request.isDemo                         ? "you_can_get"
                         : request.occasion == Request::top     ? "your_award"
                         : request.occasion == Request::netplay ? "daily_reward"
                                                                : "award_for_task";
    auto& window = view.add<AwardWindow>(context, checkout, Award{prizes, banner, {}, request.isDemo});
    window.show();
    return &window;
  });
}

}
