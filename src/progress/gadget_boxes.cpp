/*
 * Sells one of three gadget boxes and then plays its turns on a prize wheel in the same window.
 * open() fetches all turns at once, and from then on `turns` drives the window: its front is what
 * the wheel shows, showPrize() removes it, nextTurn() loads the following one or adds the premium
 * turn, and showControls() draws the button that fits. The steps are chained through the callbacks
 * of animations, so each starts when the one before it has ended. `isBought` limits a window to
 * one box.
 */
#include "progress/gadget_boxes.h"

#include "api/server.h"
#include "kit/message_box.h"
#include "kit/press.h"
#include "kit/price_button.h"
#include "kit/windows.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/wallet.h"
#include "progress/gadget_card.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace progress {

using namespace engine;
using kit::Pane;

namespace {

// Indexed by GadgetBox, so the order must follow it. The words are parts of picture names, so
// their spelling has to match the image files.
constexpr const char* NAMES[] = {"standart", "silver", "golden"};

// The cast needs both enumerations to list their values in the same order.
kit::Metal metalOf(GadgetBox box) { return kit::Metal(box); }

}

// --- the boxes

GadgetBoxes::GadgetBoxes(Parent parent, kit::Context& context, shop::Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::gadgets,
                     .title = context.texts["gadgets_shop"],
                     .disableAutoClose = true}),
      boxes(&body().add<Group>()),
      isPremium(player.isPremium()) {
  context.server.updateMyData();
  Pane shelf(*boxes, {826, 330}, {0, 32});
  for (const GadgetBox box : {GadgetBox::standard, GadgetBox::silver, GadgetBox::golden})
    addBox(box, shelf.left(262, 20));
}

void GadgetBoxes::addBox(GadgetBox kind, Pane box) {
  const std::size_t i = std::size_t(kind);
  const std::string block = "gui/gadgets/block-" + std::string(NAMES[i]);
  box.add<Picture>(block + '2', box.size());
  box.top(76).add<Picture>(block + '-' + context.texts.pictureLanguage, Vec{200, 40});
  const Pane foot = box.bottom(118);
  // Shown without cards and with a handler that does nothing; it is kept so that open() can lift
  // the lid of the box that was bought.
  cardBoxes[i] = &box.add<kit::CardBox>(
      context, std::vector<kit::Card::Props>{}, [](const kit::CardBox::Event&) {}, NAMES[i]);
  cardBoxes[i]->scale(0.8f);

  foot.add<kit::PriceButton>(context, kit::PriceStyle{.size = {204, 62}, .words = context.texts["buy"]},
                             player::priceOf(player, kind), [this, kind] { buy(kind); });
}

void GadgetBoxes::buy(GadgetBox box) {
  if (isBought) return;
  kit::askToPay(context, app(),
                {.title = context.texts["gadgets_shop"],
                 .price = player::priceOf(player, box),
                 .agreed = [self = Ref<GadgetBoxes>(*this), box] {
                   // The player may answer after this window has closed, so the reference is
                   // tested first.
                   if (self) self->open(box);
                 }});
}

void GadgetBoxes::open(GadgetBox box) {
  // Tested again, because a box may have been bought between the tap and the player's consent.
  if (isBought) return;
  turns = player::buyGadgetBox(player, box);
  // No turns means that the purchase failed; the window then stays as it was, and the player can
  // try again.
  isBought = !turns.empty();
  if (!isBought) return;
  auto& shield = boxes->add<Box>(frame(), Colour{0, 0, 0, 0});  // catches touches on the gadget boxes
  // The shield is fully transparent, and must still catch touches.
  shield.touchWhenHidden = true;
  kit::blockTouches(shield);

  cardBoxes[std::size_t(box)]->openLid();
  Group& card = body().add<Group>();  // a card that shows its back
  card.add<Picture>("gui/commanders/gad-" + std::string(kit::metalName(metalOf(box))), Vec{251, 253});
  write(card, "?", 120, {0, -12}, colourOf(metalOf(box)));
  // Places the card over the bought box: the boxes are 262 wide with gaps of 20, so their centres
  // lie at -282, 0 and 282.
  card.place({282 * float(int(box) - 1), 20});
  card.scale(0.2f);
  card.alpha = 0;
  card.to({.y = -60, .scale = 0.8f, .alpha = 1}, {350, 400}, [this, &card] {
    card.to({.x = 0, .y = -10, .scale = 0.75f}, {600});
    card.to({.alpha = 0}, {400, 400}, [this, &card] {
      card.remove();
      openWheel();
    });
    // This also removes the shield, which is a child of `boxes`, so the wheel's controls can be
    // touched.
    boxes->to({.alpha = 0}, {400, 200}, [this] { boxes->remove(); });
  });
}

// --- the wheel

void GadgetBoxes::openWheel() {
  setTitle(context.texts["get_gadget"]);
  wheel = &body().add<kit::PrizeWheel>(context);
  wheel->y = -14;
  controls = &body().add<Group>();
  controls->y = 186;
  // There is a turn to show, because open() returns early if it got none.
  wheel->fill(turns.front());
  wheel->from({.alpha = 0}, {400});
  showControls();
}

void GadgetBoxes::turn() {
  // The controls are cleared only if the wheel accepts the turn; otherwise the button stays.
  // showPrize() runs when the wheel is done.
  if (!turns.empty() && wheel->turn([this] { showPrize(); })) controls->clear();
}

void GadgetBoxes::showPrize() {
  // The card is made before the turn is erased, since afterwards front() would be the next turn,
  // or nothing at all. The prize comes from the turn, not from the wheel.
  auto& card = wheel->add<kit::Card>(context, turns.front().won());
  turns.erase(turns.begin());
  card.scale(0.75f);
  card.to({.scale = 2.25f, .alpha = 0}, {400, 700}, [this, &card] {
    card.remove();
    nextTurn();
  });
}

// After the last turn, gives players with premium time another one.
void GadgetBoxes::nextTurn() {
  // At most one extra turn per window. If none is granted, `hadPremiumTurn` stays false, and
  // showControls() leaves the space empty for a premium player.
  if (turns.empty() && isPremium && !hadPremiumTurn)
    if (const auto extra = player::giveGoldenGadget(player)) {
      hadPremiumTurn = true;
      turns.push_back(*extra);
    }
  if (!turns.empty()) wheel->fill(turns.front());
  showControls();
}

// Asks the player before a purchase with medals or gold. For real money, the app store asks.
void GadgetBoxes::buyPremium(const shop::Product& product) {
  // `product` is captured by reference and used after the sale, so it must outlive the whole
  // purchase.
  const auto buy = [self = Ref<GadgetBoxes>(*this), &product] {
    if (self)
      self->sell(product, {}, [self, &product](shop::Checkout::Outcome outcome) {
        // Any other outcome leaves the window unchanged, with the offer still there.
        if (outcome != shop::Checkout::sold) return;
        shop::showBought(self->context, self->app(), product);
        // The flag was read when the window was built, so it has to be updated by hand; nextTurn()
        // then grants the extra turn at once.
        self->isPremium = true;
        self->nextTurn();
      });
  };
  const store::Price price = player::priceOf(product);
  // If the player can't afford the price, the question is skipped as well and the sale is
  // attempted directly.
  if (product.type == shop::Product::forMoney || !player.wallet.canPay(price)) return buy();
  kit::askToPay(
      context, app(),
      {.title = context.texts["premium"],
       .goods = core::fill(context.texts["premium_for_days"], "#", std::to_string(product.subscr_days)),
       .price = price,
       .agreed = buy});
}

void GadgetBoxes::showControls() {
  controls->clear();
  // With turns left, the button turns the wheel and says how many remain, such as 3 before the
  // first of three. Without any, players lacking premium see the offer, and others see no button.
  if (!turns.empty()) {
    const std::string words = core::fill(context.texts[hadPremiumTurn ? "premium_gadget" : "gadgets_left"],
                                         "#", std::to_string(turns.size()));
    auto& button = controls->add<kit::Button>(
        context, kit::ButtonStyle{.image = {"gui/kit/btn-wide-green", 380, 74}, .tapPause = 600},
        [this] { turn(); });
    button.add<kit::RichText>(words, kit::RichStyle{.size = 28, .width = 350, .height = 60}).y = -4;
    return;
  }
  if (isPremium) return;
  kit::ignoreRepeatedTaps(app(), kit::TIME_TO_NOTICE);  // the button that turns the wheel was here
  auto& button = controls->add<kit::Button>(
      context, kit::ButtonStyle{.image = {"gui/kit/btn-wide-orange", 460, 74}, .tapPause = 600}, [this] {
        const bool isApple = app().ports().device.platform == Platform::ios;
        // The product has a different id on iOS. If the offers don't contain it, the tap does
        // nothing.
        const auto* product = player.offers.getProduct(isApple ? "subscription30d" : "subscription30d_real");
        if (product) buyPremium(*product);
      });
  write(button, context.texts["premium_gadget"], 27, {-70, -4}, {}, 280);
  button.add<Picture>("gui/gadgets/subscr-golden-" + context.texts.pictureLanguage, Vec{190, 0})
      .place({152, -4});
}

}
