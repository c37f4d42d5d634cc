#include "clans/battle_prize.h"

#include "kit/animations.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "shop/premium.h"
#include "store/goods.h"

namespace clans {

using namespace engine;

constexpr float ASIDE = 132;  // from the middle of the window to the middle of each of two buttons

BattlePrizeWindow::BattlePrizeWindow(Parent parent, kit::Context& context, shop::Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::small_empty,
                     .title = context.texts["get_prize"],
                     .disableAutoClose = true}),
      wheel(&body().add<kit::PrizeWheel>(context, 1.35f, true)),
      controls(&body().add<Group>()) {
  wheel->scale(0.72f);
  wheel->y = -46;
  fill();
  addButton("rotate", {0, 140});
  kit::write(*controls, context.texts["prize_waits"], 22, {0, 206}, kit::CREAM, 620);
}

void BattlePrizeWindow::fill() {
  prizes = player::drawBattleWheel(player);
  wheel->fill(prizes);
  wheel->alpha = 1;
}

// The player gets the prize before the wheel turns, and keeps it if the window is closed meanwhile.
void BattlePrizeWindow::turn() {
  if (wheel->isTurning() || !player::turnBattleWheel(player, prizes)) return;
  wheel->turn([this] {
    wheel->to({.alpha = 0}, {200});
    showPrize();
  });
  controls->clear();
}

void BattlePrizeWindow::showPrize() {
  controls->clear();
  addCard(-130, false);
  addCard(130, true);
  auto& plus = controls->add<Picture>("gui/kit/plus", Vec{44, 44});
  plus.y = -80;
  if (!player.isPremium()) plus.look.saturation = 0;
  const bool explainsPremium = !hasTurns() && !player.isPremium();
  addButton(hasTurns() ? "rotate_again" : "pick_up_prize", {explainsPremium ? -ASIDE : 0, 70});
  if (explainsPremium) addAdvantages({ASIDE, 70});
  if (hasTurns() && player::turnsForBattle(player) == 2)
    kit::write(*controls, context.texts["for_first_win_today"], 22, {0, 120}, kit::GOLD, 480);
  addOffer();
}

void BattlePrizeWindow::addCard(float x, bool isPremium) {
  Group& place = controls->add<Group>();
  place.place({x, -86});
  auto& card = place.add<kit::Card>(context, prizes.won());
  card.scale(kit::Card::evenScale(card.props.kind));
  if (isPremium) {
    Group& ribbon = place.add<Group>();
    ribbon.y = 102;  // below the card's name or amount
    ribbon.add<Picture>("gui/kit/ribbon-gold", Vec{140, 32});
    kit::write(ribbon, context.texts["premium"], 18, {0, -2}, kit::INK, 98);
  }
  if (isPremium && !player.isPremium())
    place.alpha = 0.5f;
  else
    kit::shake(place, 1200, {0, 1});
  place.from({.x = 0, .alpha = 0}, {200});
}

void BattlePrizeWindow::addButton(std::string_view text, Vec at) {
  controls
      ->add<kit::Button>(context, kit::plateButton(context.texts[text]),
                         [this, isLast = !hasTurns()] {
                           if (isLast) return hide();
                           if (wheel->alpha < 1) fill();
                           turn();
                         })
      .place(at);
}

void BattlePrizeWindow::addAdvantages(Vec at) {
  const auto open = [this] {
    kit::open::PremiumBonuses request{.extra = goodsWithPremium()};
    request.bought = [self = Ref(*this)] {
      if (self) self->premiumBought();
    };
    context.windows.open(request);
  };
  controls
      ->add<kit::Button>(
          context, kit::plateButton(context.texts["bonuse_premium_users"], kit::ButtonColour::orange), open)
      .place(at);
}

// A purchase of premium time brings the shown prize once more, and new turns of the wheel. If the player has closed
// this window by then, the base opens it again.
store::GoodsList BattlePrizeWindow::goodsWithPremium() const {
  return {prizes.won(), {store::Goods::wheelTurns, player::turnsForBattle(player)}};
}

void BattlePrizeWindow::premiumBought() {
  if (!wheel->isTurning()) showPrize();
}

void BattlePrizeWindow::addOffer() {
  const shop::Product* product = shop::choosePremiumOffer(app(), player);
  if (!product) return;
  const auto bought = [this] { premiumBought(); };
  addDoublingBand(*controls, *product, "online-prize", goodsWithPremium(), bought).y = 176;
}

void addBattlePrize(kit::Context& context, shop::Checkout& checkout) {
  context.windows.add<kit::open::BattlePrize>([&](Group& view, const kit::open::BattlePrize&) -> Node* {
    auto& window = view.add<BattlePrizeWindow>(context, checkout);
    window.show();
    return &window;
  });
}

}
