#include "shop/premium.h"

#include <algorithm>

#include "api/goods.h"
#include "api/server.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/card.h"
#include "kit/open_windows.h"
#include "player/offers.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;

namespace {

constexpr std::string_view WEEK = "subscription7d_single";

// Writes a text such as "Premium for 30 days", with the number in the colour `highlight`.
void addDays(const Pane& where, kit::Context& context, const char* text, int days, float size,
             Align align = Align::centre, Colour highlight = GOLD) {
  const core::Placeholder number[] = {{"#", std::to_string(days)}};
  where.text(context.texts[text],
             {.size = size, .height = size * 2.3f, .align = align, .colour = CREAM, .highlight = highlight},
             number);
}

}

std::vector<const Product*> premiumOffers(App& app, const player::Player& player) {
  const int type = app.ports().device.platform == Platform::ios ? Product::forGold : Product::forMoney;
  std::vector<const Product*> offers;
  for (const Product& product : player.dict.products)
    if (product.extra == "premium_shop" && product.tag == "subscription" && product.type == type)
      offers.push_back(&product);
  std::ranges::stable_sort(offers, std::ranges::greater(), &Product::subscr_days);
  return offers;
}

const Product* choosePremiumOffer(App& app, player::Player& player) {
  constexpr int TRIAL_DAYS = 7;  // days
  std::vector<const Product*> offers = premiumOffers(app, player);
  if (player.getSetting("pches") > 0)
    std::erase_if(offers, [](const Product* product) { return product->subscr_days <= TRIAL_DAYS; });
  return offers.empty() ? nullptr : player.random.pick(offers);
}

std::vector<const Product*> cheaperPremiumOffers(App& app, const player::Player& player) {
  std::vector<const Product*> offers = premiumOffers(app, player);
  if (const Product* week = player.offers.getProduct(WEEK))
    for (const Product*& offer : offers)
      if (offer->subscr_days == week->subscr_days && offer->type == week->type) offer = week;
  return offers;
}

const Product* usualPremiumOffer(App& app, const player::Player& player, const Product& product) {
  if (product.name != WEEK) return nullptr;
  for (const Product* usual : premiumOffers(app, player))
    if (usual->subscr_days == product.subscr_days) return usual;
  return nullptr;
}

std::vector<Group*> addAdvantages(Group& where, kit::Context& context) {
  const core::Texts& texts = context.texts;
  const auto times = [&](int number) { return core::fill(texts["times_more"], "#", std::to_string(number)); };
  const struct {
    int times;
    std::string headline;
    const char* caption;
  } advantages[] = {{2, times(2), "more_prizes_for_network_game"},
                    {0, texts["discount"] + ' ' + texts.percent(50), "for_buying_technics"},
                    {0, texts["guaranteed"], "gadget_at_improvement_general"},
                    {3, times(3), "general_experience"}};
  std::vector<Group*> items;
  Pane row(where, {848, 260});
  for (const auto& [factor, headline, caption] : advantages) {
    Group& item = row.left(212).add<Group>();
    Pane rest(item, {204, 260});
    rest.frame();
    auto& light = item.add<Picture>("gui/kit/glow", Vec{200, 170});
    light.y = -48;
    kit::pulse(light, {.time = 1300, .range = 0.07f});
    auto& picture = item.add<Picture>("gui/premium/prem" + std::to_string(items.size() + 1), Vec{150, 140});
    picture.y = -50;
    kit::shake(picture, 1100, {0, 3}, 0, float(items.size()) * 200);
    if (factor) item.add<Picture>("gui/premium/x" + std::to_string(factor), Vec{64, 60}).place({62, -98});
    rest = rest.inside(8);
    rest.bottom(80).text(texts[caption], {.size = 21, .height = 66, .colour = CREAM});
    rest.bottom(24).write(headline, 27, GOLD);
    items.push_back(&item);
  }
  return items;
}

PremiumBonusesWindow::PremiumBonusesWindow(Parent parent, kit::Context& context, Checkout& checkout,
                                           const kit::open::PremiumBonuses& bonuses)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::premium, .title = context.texts["bonuse_premium_users"]}),
      request(bonuses) {
  Group& row = body().add<Group>();
  row.y = -28;
  addAdvantages(row, context);

  // Only players who haven't bought anything yet can buy a week here.
  const bool isFirst = player.getSetting("pches") == 0;
  const auto offer = [&](const Pane& place, int days) {
    for (const Product* product : premiumOffers(app(), player))
      if (product->subscr_days == days) return addOffer(place, *product);
  };
  Pane offers(body(), {900, 80}, {0, 176});
  if (app().ports().device.platform == Platform::ios) {
    offer(offers.left(450), isFirst ? 7 : 30);
    offer(offers, isFirst ? 30 : 60);
  } else {
    offer(offers, isFirst ? 7 : player.random.pick(std::vector<int>{30, 60, 150, 360}));
  }
}

void PremiumBonusesWindow::addOffer(const Pane& where, const Product& product) {
  Pane place(where.add<Group>(), {471, 80});
  addDays(place.left(220, 11), context, "premium_for_days", product.subscr_days, 26, Align::right);
  addPriceButton(place, context, checkout, product, [this, &product] {
    const auto done = [this, &product](Checkout::Outcome outcome) {
      if (outcome != Checkout::sold) return;
      showBought(this->context, app(), product);
      if (request.bought) this->checkout.whenPremium(request.bought);
      hide();
    };
    sell(product, {}, done, request.extra);
  });
}

PremiumWindow::PremiumWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::special, .title = context.texts["buy_premium"]}) {
  std::vector<const Product*> offers = premiumOffers(app(), player);
  // Leaves out the longest period for players who haven't bought anything yet.
  if (player.getSetting("pches") == 0 && offers.size() > 1) offers.erase(offers.begin());
  Pane rest(body(), {600, 564}, {0, 41}), row = rest;
  for (std::size_t i = 0; i < std::min<std::size_t>(offers.size(), 4); ++i) {
    const Product& product = *offers[i];
    if (i % 2 == 0) row = rest.top(282);
    Pane card(row.left(300).add<Group>(), {280, 270});
    card.add<Picture>("gui/premium/prem-blk" + std::to_string(i + 1), card.size());
    card = card.inside(20, 5);
    card.top(52).write(context.texts["premium"], 32);
    kit::pulse(card.top(76).add<Picture>("gui/premium/badge", Vec{92, 92}), {.time = 1200, .range = 0.04f});
    const Pane days = card.top(66);
    days.inside(12, 11).darken(0.4f, 12);
    addDays(days, context, "for_days", product.subscr_days, 31, Align::centre, {});
    addPriceButton(
        card.top(50), context, checkout, product, [this, &product] { sellAndHide(product); },
        kit::ButtonSize::small);
  }
}

FreePremiumWindow::FreePremiumWindow(Parent parent, kit::Context& context, Checkout& checkout)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::notice, .title = context.texts["congratulations"]}) {
  const int days = player.tuning.free_premium_days;
  Pane rest(body(), {460, 340}, {0, 38});
  rest.top(112).add<Picture>("gui/premium/badge", Vec{110, 110});
  addDays(rest.top(112), context, "free_premium", days, 29);
  auto& button = rest.bottom(88).add<kit::Button>(context, kit::plateButton(context.texts["get"]));
  button.listener = [this, &button, days] {
    button.setLocked(true);
    this->context.server.ask(*this, api::GetPremium{days},
                             [this, &button](const api::Result<api::GetPremium>& answer) {
                               button.setLocked(false);
                               if (answer) hide();
                             });
  };
}

// --- a prize that premium doubles

MorePrizesWindow::MorePrizesWindow(Parent parent, kit::Context& context, Checkout& checkout,
                                   const kit::open::MorePrizes& request)
    : SellingWindow(parent, context, checkout, {.kind = kit::WindowKind::small_empty}) {
  body().add<kit::RichText>(context.texts["twice_prizes"], kit::RichStyle{.size = 38, .width = 440}).y = -208;
  Pane cards(body(), {580, 244}, {0, -54});
  addCard(cards.left(280), request.prize, false);
  addCard(cards.right(280), request.prize, true);
  body().add<Picture>("gui/kit/plus", Vec{46, 46}).y = -44;
  if (request.refused) {
    Group& place = body().add<Group>();
    place.place({-150, 101});
    place.scale(0.85f);
    place.add<kit::Button>(
        context, kit::plateButton(context.texts["get"], kit::ButtonColour::green, kit::ButtonSize::small),
        [this] { hide(); });
    onWindow([this, refused = request.refused](kit::WindowEvent event) {
      if (event == kit::WindowEvent::hidingBegan && !isBuying) refused();
    });
  }

  const Product* offered = choosePremiumOffer(app(), player);
  if (!offered) return;
  const Product& product = *offered;
  Group& offer = body().add<Group>();
  offer.y = 186;
  Pane band(offer, {600, 80});
  band.left(96).add<Picture>("gui/premium/badge", Vec{70, 70});
  addDays(band.left(220, 16), context, "premium_for_days", product.subscr_days, 26, Align::left);
  auto& button = addPriceButton(band, context, checkout, product);
  button.listener = [this, &button, &product, bought = request.bought] {
    button.setActive(false);
    isBuying = true;
    sell(product, {}, [this, &button, &product, bought](Checkout::Outcome outcome) {
      button.setActive(true);
      isBuying = outcome != Checkout::cancelled;
      if (outcome != Checkout::sold) return;
      showBought(this->context, app(), product);
      if (bought) this->checkout.whenPremium(bought);
      hide();
    });
  };
}

void MorePrizesWindow::addCard(Pane place, const store::Goods& prize, bool isDoubled) {
  place.top(36).write(context.texts[isDoubled ? "wanna_get" : "your_prize"], 25, isDoubled ? GOLD : CREAM);
  Group& moving = place.add<Group>();
  auto& card = moving.add<kit::Card>(context, prize);
  moving.scale(kit::Card::evenScale(card.props.kind));
  if (!isDoubled) return;
  kit::shake(moving, 900, {0, 4});
  const Pane ribbon(body(), {130, 38}, {moving.x, moving.y + 120});
  ribbon.add<Picture>("gui/kit/ribbon-gold", Vec{190, 0});
  ribbon.write(context.texts["premium"], 22, kit::INK).y -= 3;
}

}
