#include "shop/special_offer.h"

#include <algorithm>

#include "core/skills.h"
#include "kit/animations.h"
#include "kit/card.h"
#include "player/offers.h"
#include "player/player.h"
#include "shop/premium.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;

namespace {

kit::WindowStyle styleOf(kit::Context& context, const player::Offer& offer, bool isEmbedded) {
  using kit::WindowKind;
  const core::Texts& texts = context.texts;
  kit::WindowStyle style{
      .kind = WindowKind::special, .title = texts["unique_offer"], .hideCloseButton = isEmbedded};
  switch (offer.type) {
    case player::Offer::onlyForYou:
      style.kind = WindowKind::small_empty;
      style.title = texts["special_offer_only_for_you"];
      break;
    case player::Offer::newYear:
      style.kind = WindowKind::christmas;
      style.title = texts["ny_special_offer"];
      break;
    case player::Offer::factory:
      style.kind = WindowKind::small_empty;
      style.title = texts["allied_tank_factory"];
      break;
    case player::Offer::missions:
      style.kind = WindowKind::premium;
      style.title = texts.withColon("missions_kit") + ' ' + texts["battle_for_moscow"];
      break;
    case player::Offer::event:
      style.kind = WindowKind::event;
      break;
    case player::Offer::premiumEnds:
      style.title = texts["bonuse_premium_users"];
      break;
    case player::Offer::generalLeaves:
      style.kind = WindowKind::event;
      style.title = texts["premium_general"];
      break;
    case player::Offer::battlesLost:
      style.kind = WindowKind::event;
      style.title = texts["ready_army"];
      break;
    default:
      break;
  }
  return style;
}

}

SpecialOfferWindow::SpecialOfferWindow(Parent parent, kit::Context& context, Checkout& checkout,
                                       player::Offer specialOffer, bool isEmbedded)
    : SellingWindow(parent, context, checkout, styleOf(context, specialOffer, isEmbedded)),
      offer(std::move(specialOffer)) {
  switch (offer.type) {
    case player::Offer::factory:
      fillFactory();
      return;
    case player::Offer::missions:
      fillMissions();
      return;
    case player::Offer::event:
      fillEvent();
      return;
    case player::Offer::premiumEnds:
      fillPremiumEnds();
      return;
    case player::Offer::generalLeaves:
      fillGeneral();
      return;
    case player::Offer::battlesLost:
      write(body(), context.texts["best_ready_army"], 27, {0, -244}, CREAM, 560);
      addGoods(-220, 400, 3);
      break;
    default: {
      const float half = frame().y / 2;
      addGoods(104 - half, frame().y - 220, frame().y > 600 ? 2 : 3);
    }
  }
  addTimeAndPrice();
}

// --- what is in the bundle

void SpecialOfferWindow::addGoods(float top, float height, int columns) {
  struct Item {
    std::optional<store::Goods> goods;
    int days = 0;  // of premium
  };
  std::vector<Item> items;
  if (offer.product.subscr_days > 0) items.push_back({{}, offer.product.subscr_days});
  for (const store::Goods& goods : goodsForCards(player.offers.goodsOf(offer.product)))
    if (goods.kind != store::Goods::missionPack) items.push_back({goods});  // fillMissions() shows those
  if (items.empty()) return;

  columns = std::min(columns, int(items.size()));
  const int rows = (int(items.size()) + columns - 1) / columns;
  const float wide = (frame().x - 70) / float(columns), high = height / float(rows);
  const float size = std::min({wide - 34, high - 12, 250.f});
  for (std::size_t i = 0; i < items.size(); ++i) {
    const int row = int(i) / columns, column = int(i) % columns;
    const int inRow = std::min(columns, int(items.size()) - row * columns);
    Group& place = body().add<Group>();
    place.place({wide * (float(column) - float(inRow - 1) / 2), top + high * (float(row) + 0.5f)});
    if (column > 0) body().add<Picture>("gui/kit/plus", Vec{34, 34}).place({place.x - wide / 2, place.y});
    if (items[i].goods) {
      kit::Card::Props props = kit::Card::propsOf(*items[i].goods);
      props.isSpecial = offer.type == player::Offer::event;
      auto& card = place.add<kit::Card>(context, props);
      kit::fitInto(card, {size, size});
      card.pulseAmount();
      continue;
    }
    auto& badge = place.add<Picture>("gui/premium/badge", Vec{size * 0.5f, size * 0.5f});
    badge.y = -size * 0.16f;
    kit::pulse(badge, {.time = 1200, .range = 0.04f});
    write(place, context.texts["subscription"], size * 0.13f, {0, size * 0.2f}, GOLD, size);
    const core::Placeholder days[] = {{"#", std::to_string(items[i].days)}};
    place
        .add<kit::RichText>(context.texts["for_days"], kit::RichStyle{.size = size * 0.12f, .width = size},
                            days)
        .y = size * 0.36f;
  }
}

// --- time and price

void SpecialOfferWindow::addBuyButton(const Pane& where) {
  buyButton = &addPriceButton(where, context, checkout, offer.product, [this] { buy(); });
}

void SpecialOfferWindow::addTimeAndPrice(const char* text, int days) {
  Pane right(body(), {560, 108}, {0, frame().y / 2 - 84}), left = right.left(260, 20);
  auto& clock = left.bottom(54).add<kit::CountdownPlate>(context, [this] { buyButton->setActive(false); });
  clock.start(offer.time_end - player.now());
  left.bottom(24).write(context.texts["time_left"], 21, CREAM);
  const core::Placeholder number[] = {{"#", std::to_string(days)}};
  const Pane note = right.top(30);
  if (text) note.text(context.texts[text], {.size = 22, .height = 28, .colour = CREAM}, number);
  addBuyButton(right);
}

void SpecialOfferWindow::buy() {
  checkout.buy(offer.product, offer.product.purchase_id == "usafactory" ? "popap_big_special" : "",
               [self = Ref<SpecialOfferWindow>(*this), &context = context, &app = app(),
                offer = offer](Checkout::Outcome outcome) {
                 player::Player& player = context.player;
                 if (outcome == Checkout::sold) {
                   if (offer.dictRow && !player.offers.special_offers.empty())
                     std::ignore = player.offers.special_offers.update(
                         player.offers.special_offers.newest().id,
                         [&](player::SpecialOffer& row) { row.used = offer.used + 1; });
                   showBought(context, app, offer.product);
                   // In the units shop, hide() doesn't close this window, so disable its button.
                   if (self && !player.offers.isForSale(offer)) self->buyButton->setActive(false);
                 }
                 if (self && outcome != Checkout::cancelled) self->hide();
               });
}

// --- the other looks

void SpecialOfferWindow::fillFactory() {
  for (const store::Goods& goods : player.offers.goodsOf(offer.product))
    if (goods.kind == store::Goods::building) addBuilding(body(), context, goods.id, {0, -60}, 330);
  auto& unique = write(body(), context.texts["unique_offer"], 31, {0, 122}, GOLD, 560);
  kit::pulse(unique, {.time = 900, .range = 0.03f});
  Pane foot(body(), {570, 80}, {0, 190});
  foot.left(270, 30).write(context.texts["extending_base"], 24, CREAM);
  addBuyButton(foot);
}

void SpecialOfferWindow::fillMissions() {
  constexpr int IN_ROW = 5, MOST_MISSIONS = 2 * IN_ROW;
  constexpr Vec MAP{158, 86.5f}, PITCH{167, 128};
  Pane rest(body(), {PITCH.x * IN_ROW, 2 * PITCH.y}, {0, -22}), row = rest;
  int number = 0;
  for (const store::dict::Mission& mission : player.dict.pack_missions) {
    if (number == std::min(offer.missionCount, MOST_MISSIONS)) break;
    if (number % IN_ROW == 0) row = rest.top(PITCH.y);
    Pane place = row.left(PITCH.x).inside(4);
    const Pane map = place.top(92);
    map.add<Box>(MAP + Vec{6, 6}, rgb(0xDCC381), 4);
    map.add<Picture>("maps/" + mission.pic, MAP);
    place.top(24).write(std::to_string(++number) + ". " + std::string(mission.name), 21, CREAM);
  }
  body().add<Picture>("gui/kit/ribbon-gold", Vec{250, 0}).place({-290, 176});
  write(body(), std::to_string(offer.missionCount) + ' ' + context.texts["missions_mnozh"], 25, {-290, 173},
        kit::INK, 170);
  if (player.offers.goodsOf(offer.product).size() > 1)
    addGoods(130, 92, 2);
  else
    body()
        .add<kit::RichText>(context.texts["buy_kit"], kit::RichStyle{.size = 29, .width = 250, .height = 66})
        .y = 176;
  addBuyButton(Pane(body(), {240, 80}, {280, 176}));
}

void SpecialOfferWindow::fillEvent() {
  const store::dict::SpecialEventText* words = nullptr;
  for (const auto& row : player.dict.special_events_translation)
    if (offer.dictRow && row.special_offer_id == offer.dictRow->id) words = &row;
  if (words) {
    write(body(), words->name, 36, {0, -246}, GOLD, 600);
    write(body(), words->date, 26, {0, -208}, CREAM, 600);
  }
  addGoods(-180, 380, 2);
  addTimeAndPrice();
}

void SpecialOfferWindow::fillPremiumEnds() {
  body()
      .add<kit::RichText>(context.texts["subscription_ending"],
                          kit::RichStyle{.size = 29, .width = 600, .height = 40, .colour = CREAM})
      .y = -246;
  Group& row = body().add<Group>();
  const auto items = addAdvantages(row, context);
  for (std::size_t i = 0; i < items.size(); ++i) {
    items[i]->place({i % 2 ? 110.f : -110.f, i < 2 ? -108.f : 102.f});
    items[i]->scale(0.78f);
  }
  addTimeAndPrice("premium_for_days", offer.product.subscr_days);
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.is("premium_end") && !player.offers.isForSale(offer)) buyButton->setActive(false);
  });
}

void SpecialOfferWindow::fillGeneral() {
  write(body(), context.texts["best_general_variant"], 26, {0, -244}, CREAM, 600);
  if (!offer.leavingGeneral || !offer.successor) return;
  const kit::IconStyle framed{.hasBackground = true};
  Pane generals(body(), {516, 196}, {0, -130}), skills(body(), {550, 216}, {0, 100});
  const bool isSame = offer.leavingGeneral == offer.successor;  // the offer then extends his service
  if (!isSame)
    generals.left(176).inside(13, 13).fit<kit::Icon>(context, kit::Icon::general, offer.leavingGeneral->id,
                                                     framed);
  Group& best = (isSame ? generals : generals.right(176)).add<Group>();
  Pane(best, {176, 196}).fit<kit::Icon>(context, kit::Icon::general, offer.successor->id, framed);
  kit::pulse(best, {.time = 1000, .range = 0.03f});
  if (!isSame) generals.add<Picture>("gui/kit/arrow-right", Vec{64, 66});
  for (std::size_t skill = 0; skill < offer.successor->skill.size() && skills.height() > 0; ++skill)
    if (offer.successor->skill[skill])
      addSkill(skills.top(72), *offer.leavingGeneral, *offer.successor, skill);
  addTimeAndPrice("general_for_days", offer.product.generals_num.empty() ? 0 : offer.product.generals_num[0]);
}

// Two bars side by side: the skill of the general who leaves, and that of the new one. If the same general is
// offered again, one bar.
void SpecialOfferWindow::addSkill(Pane place, const store::dict::General& leaving,
                                  const store::dict::General& next, std::size_t skill) {
  place.top(36, 1).write(context.texts["skill_name_" + std::to_string(skill + 1)], 22, CREAM);
  place = place.top(26);
  const double rate = core::SKILLS[skill].rate;
  const double values[] = {leaving.skill[skill] * rate, next.skill[skill] * rate};
  const double full = std::max(values[1], 120.0);
  const bool isSame = &leaving == &next;
  if (isSame) place.left(150);
  for (int side = isSame ? 1 : 0; side < 2; ++side) {
    const Pane bar = place.left(250, 50);
    bar.bar(values[side] / full, side ? "green" : "orange");
    bar.write(context.texts.skillBonus(int(skill) + 1, values[side]), 20);
  }
}

}
