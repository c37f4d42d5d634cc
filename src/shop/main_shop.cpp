#include "shop/main_shop.h"

#include <algorithm>

#include "core/lessons.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/card_box.h"
#include "kit/countdown.h"
#include "kit/currency.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/price_button.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace shop {

using namespace engine;
using kit::Label;

namespace {

constexpr Vec ROOM{840, 586};
constexpr float GAP = 10;

std::vector<const Product*> productsNamed(const player::Player& player,
                                          std::initializer_list<const char*> names) {
  std::vector<const Product*> found;
  for (const char* name : names)
    if (const Product* product = player.offers.getProduct(name)) found.push_back(product);
  return found;
}

// Tanks share one icon here, because their kind is chosen at random when the player gets them.
std::string pictureOf(const core::PrizeItem& prize) {
  const bool isMedal = prize.kind == core::PrizeItem::badge;
  return std::string(isMedal ? kit::lookOf(store::Currency::badges).icon : "gui/store/tank-icon");
}

}

MainShop::MainShop(Parent parent, kit::Context& context, Checkout& checkout, Bonuses& bonuses)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::big, .title = context.texts["shop"]}),
      bonuses(bonuses) {
  list = &body().add<ScrollView>(ROOM);
  list->y = 32;
  addPurse();
  addBox();
  addTop();
  addDaily();
  addMedals();
  explain(player.dict.help[core::lesson::RESOURCES].text.text);
  addRows(productsNamed(player, {"pack_ultra", "pack_bronze", "pack_starter"}));
  resourcesAt = bottom - OfferCard::SIZE.y / 2 - GAP - 200;
  addBuilding();
  list->length = bottom + GAP;
  if (!player.wallet.hasEndlessHorns()) {
    addRows(player.offers.getProducts("horns"));
    horns = list->content().child(list->content().count() - 1);
  }
  const float lengthWithoutHorns = std::exchange(*list->length, bottom + GAP);
  listen<store::SettingChanged>([this, lengthWithoutHorns](const store::SettingChanged& changed) {
    if (changed.is("horns") || changed.is("gold")) addPurse();
    if (!horns || !player.wallet.hasEndlessHorns()) return;
    horns->remove();
    list->length = lengthWithoutHorns;
  });
}

void MainShop::open(kit::open::Shop::Section section) {
  show();
  const bool isTopDue = bonuses.top().mayTake();
  const bool isDailyDue = bonuses.daily().isActive;
  if (isTopDue) return;  // the top bonus is visible without scrolling
  const float to = isDailyDue ? dailyAt : section == kit::open::Shop::medals ? medalsAt : resourcesAt;
  const Ms time = isDailyDue ? 300 : section == kit::open::Shop::medals ? 400 : 800;
  constexpr Ms SCROLL_DELAY = 300, NOTICE_TIME = 300;
  after(SCROLL_DELAY, [this, to, time] {
    list->scrollTo(std::clamp(to, 0.f, list->range()), {time, 0, ease::inOutCubic});
  });
  // Blocks taps while the list moves. Otherwise the player could buy what has just moved under their finger.
  auto& shield = body().add<Box>(ROOM, Colour{0, 0, 0, 0});
  shield.y = list->y;
  shield.touchWhenHidden = true;
  kit::blockTouches(shield);
  shield.after(SCROLL_DELAY + time + NOTICE_TIME, [&shield] { shield.remove(); });
}

Group& MainShop::addSection(float height, bool hasGround) {
  bottom += GAP;
  Group& made = list->content().add<Group>();
  made.place({ROOM.x / 2, bottom + height / 2});
  if (hasGround)
    made.add<Box>(Vec{ROOM.x - 8, height}, Colour{0, 0, 0, 0.3f}, 12).stroke = {rgb(0x8E8A55, 0.5f), 1.5f};
  bottom += height;
  return made;
}

void MainShop::addPurse() {
  if (purse) purse->remove();
  Group& shown = *(purse = &body().add<Group>());
  shown.place({-frame().x / 2 + 44, 50 - frame().y / 2});
  const bool hasGold = app().ports().device.platform == Platform::ios;
  shown.add<Box>(Vec{hasGold ? 252.f : 116.f, 44}, rgb(0x1B1D12), 10).x = hasGold ? 104.f : 36.f;
  const auto add = [&](store::Currency currency, float x) {
    shown.add<kit::Icon>(context, currency, 0.62f).x = x;
    const std::int64_t amount = player.wallet.amount(currency);
    if (amount >= 10'000)
      shown.add<Picture>("gui/popups/unlim-" + context.texts.pictureLanguage, Vec{64, 17}).x = x + 54;
    else
      write(shown, core::formatNumber(amount), 27, {x + 32, 0}, CREAM, 80, Align::left);
  };
  add(store::Currency::horns, 8);
  if (hasGold) add(store::Currency::gold, 140);
}

// --- the box

void MainShop::addBox() {
  const Product* box = player.offers.getProduct("box_pack");
  if (!box) return;
  Group& place = addSection(262);
  auto& picture = place.add<Picture>(app().pictures.sheet("gui/gadgets/gadgetbox-golden"), 1);
  kit::fitInto(picture, {300, 236}, {-246, 0});
  kit::pulse(picture, {.time = 1400, .range = 0.015f});
  const struct {
    const char* icon;
    std::string text;
  } lines[] = {{"tank-icon", "5 " + context.texts["heavy_tank"]},
               {"general-icon", "1 " + context.texts["generalis"]},
               {"gadget-icon", "10 " + context.texts["of_gadgets"]},
               {"box-icon", context.texts["medals_steel_coins"]}};
  Pane list(place, {454, 172}, {164, -35});
  for (const auto& [icon, text] : lines) {
    Pane line = list.top(43);
    kit::pulse(line.left(46, 17).add<Picture>(std::string("gui/store/") + icon, Vec{46, 46}),
               {.time = 900, .range = 0.05f});
    line.write(text, 27, CREAM, Align::left);
  }
  place
      .add<kit::PriceButton>(context, kit::PriceStyle{.words = context.texts["buy"], .checksMoney = false},
                             player::priceOf(*box), [this, price = player::priceOf(*box)] { buyBox(price); })
      .place({196, 84});
}

void MainShop::buyBox(const store::Price& price) {
  if (kit::offerMissingMoney(context, price)) return hide();
  kit::askToPay(context, app(),
                {.title = context.texts["shop"], .price = price, .agreed = [self = Ref<MainShop>(*this)] {
                   if (self) self->showPrizes(player::buyPrizeBox(self->player));
                 }});
}

// Shows the goods as cards, one at a time, over the whole screen. A tap removes the card and brings the next.
void MainShop::showPrizes(const store::GoodsList& prizes) {
  if (prizes.empty()) return;
  std::vector<kit::Card::Props> cards;
  for (const store::Goods& prize : goodsForCards(prizes)) cards.push_back(kit::Card::propsOf(prize));

  Group& stage = app().stage().add<Group>();
  stage.place(app().stage().centre());
  auto& dark = stage.add<Box>(Vec{app().stage().width, app().stage().height}, Colour{0, 0, 0, 0.8f});
  kit::blockTouches(dark);
  auto& box = stage.add<kit::CardBox>(context, std::move(cards), [&stage](const kit::CardBox::Event& event) {
    if (event.phase != kit::CardBox::Event::ended || event.box.showNextCard()) return;
    kit::fadeOut(stage, 300, true);
    kit::ignoreRepeatedTaps(stage.app(), kit::TIME_TO_NOTICE);  // the shop's prices appear again
  });
  box.y = 50;
  box.showNextCard();
}

// --- free of charge

void MainShop::addTop() {
  if (!bonuses.top().isKnown) return;
  topSection = &addSection(220);
  drawTop();
  // While the shop is open, an answer of the server can bring new numbers of victories.
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.is("top_wins") || changed.is("top_1_wins")) drawTop();
  });
}

void MainShop::drawTop() {
  const Bonuses::Top top = bonuses.top();
  constexpr float BAR = 503, LEFT = -388;
  if (topView) topView->remove();
  topView = &topSection->add<Group>();
  Group& place = *topView;
  const std::string& top50 = context.texts["top_50"];
  const std::string word = top50.substr(0, top50.find("50"));
  Pane(place, {BAR + 9, 30}, {LEFT + BAR / 2, 20}).bar(0, "orange").to({.shown = top.progress}, {200, 1500});
  for (std::size_t i = 0; i < 4; ++i) {
    Group& mark = place.add<Group>();
    mark.place({LEFT + BAR * Bonuses::TIER_PROGRESS[i], 20});
    mark.add<Box>(Vec{4, 34}, GOLD);
    write(mark, word + std::to_string(Bonuses::TIER_PLACES[i]), 22, {0, -36}, CREAM, 120);
    write(mark, core::formatNumber(top.thresholds[i]), 22, {0, 34}, MINT, 120);
    if (const core::Prizes& prizes = player.tuning.top_prizes[i]; !prizes.empty()) {
      mark.add<Picture>(pictureOf(prizes.front()), Vec{36, 36}).place({-14, 69});
      write(mark, std::to_string(prizes.front().num), 22, {18, 68}, GOLD, 40);
    }
  }
  auto& pointer = place.add<Group>();
  pointer.place({LEFT, -60});
  pointer.add<Picture>("gui/award/pointer", Vec{30, 38});
  write(pointer, core::formatNumber(top.wins), 26, {0, -32}, GOLD, 120);
  pointer.to({.x = LEFT + BAR * top.progress}, {200, 1500});

  Group& action = place.add<Group>();
  action.place({286, 56});
  const core::Prizes& prizes = player.tuning.top_prizes[std::size_t(std::min(top.tier, 4) - 1)];
  if (!prizes.empty()) {
    place.add<Picture>(pictureOf(prizes.front()), Vec{110, 110}).place({286, -42});
    addCountBadge(place, prizes.front().num, {336, -12});
  }
  auto& button = action.add<kit::Button>(context, kit::plateButton(context.texts["get"]));
  button.setActive(top.mayTake());
  button.visible = top.wait <= 0;
  auto& clock = action.add<kit::CountdownPlate>(context, [&button, this] {
    button.visible = true;
    button.setActive(this->bonuses.top().mayTake());
  });
  clock.visible = top.wait > 0;
  clock.start(top.wait);
  button.listener = [this, &button] { askToTakeTop(button); };
}

// Asks before the player takes a prize that isn't the largest: there is only one prize a day, and more
// victories may earn a larger one.
void MainShop::askToTakeTop(kit::Button& button) {
  const auto take = [self = Ref<MainShop>(*this), pressed = Ref<kit::Button>(button)] {
    if (!self) return;
    if (pressed) pressed->setActive(false);
    self->bonuses.takeTop([self] {
      if (self) self->drawTop();
    });
  };
  if (bonuses.top().tier == 1) return take();
  kit::showNotice(context, app(),
                  {.title = context.texts["reward"],
                   .text = context.texts["one_prize_a_day"],
                   .button = context.texts["get"],
                   .pressed = take,
                   .isLong = true,
                   .other = context.texts["not_now"]});
}

void MainShop::addDaily() {
  if (bonuses.daily().day < 1 || player.tuning.daily_bonus.empty()) return;
  dailyAt = bottom - 100;
  dailySection = &addSection(330);
  drawDaily();
}

void MainShop::drawDaily() {
  const Bonuses::Daily today = bonuses.daily();
  const auto& units = player.tuning.daily_bonus;
  if (today.day < 1 || today.day > int(units.size())) return;
  if (dailyView) dailyView->remove();
  Group& place = *(dailyView = &dailySection->add<Group>());
  write(place, context.texts["daily_bonus"], 32, {0, -138}, GOLD, 700);
  const int first = std::clamp(today.day, 1, std::max(int(units.size()) - 4, 1));
  Pane days(place, {810, 187}, {0, -22});
  Group* current = nullptr;
  for (int day = first; day < first + 5 && day <= int(units.size()); ++day) {
    Group& card = days.left(162).add<Group>();
    const bool isToday = day == today.day;
    card.add<Picture>(isToday ? "gui/award/res-sel" : "gui/award/res-def", Vec{150, 187});
    write(card, context.texts.numbered("day", day), 22, {0, 66}, isToday ? GOLD : CREAM, 130);
    const int unit = units[std::size_t(day - 1)];
    auto& icon =
        card.add<kit::Icon>(context, kit::Icon::unit, unit, kit::IconStyle{.mode = kit::IconMode::big});
    kit::fitInto(icon, {134, 110}, {0, -18});
    addCountBadge(card, Bonuses::UNITS, {54, -72}).scale(0.8f);
    if (isToday) {
      current = &card;
    } else {
      for (int i = 0; i < card.count(); ++i)
        if (auto* picture = dynamic_cast<Drawable*>(&card.child(i))) picture->look.saturation = 0;
      card.alpha = 0.75f;
    }
  }
  auto& button = place.add<kit::Button>(context, kit::plateButton(context.texts["get"]));
  button.y = 118;
  button.setActive(today.isActive);
  // The time until the next bonus: the longer of what the server and the device say.
  const auto addCountdown = [this, &place] {
    const std::int64_t left = std::max(player.offers.getDailyBonusStatus().timeLeft,
                                       player.getSetting("last_daily_reward") + core::DAY - player.now());
    if (left < 0) return;
    auto& clock = place.add<kit::CountdownPlate>(context, [this] { after(0, [this] { drawDaily(); }); }, 0);
    clock.place({236, 114});
    clock.start(left + 1);
  };
  if (!today.isActive) addCountdown();
  if (!current) return;
  if (today.isActive) kit::pulse(*current, {.time = 800, .range = 0.03f});
  button.listener = [this, current, &button, addCountdown, unit = units[std::size_t(today.day - 1)]] {
    button.setActive(false);  // prevents a second request
    bonuses.takeDaily([self = Ref<MainShop>(*this), current, &button, addCountdown, unit](bool isGiven) {
      if (!self) return;
      if (!isGiven && self->bonuses.daily().isActive) return button.setActive(true);
      current->stop();
      addCountdown();
      if (isGiven) showGoods(self->context, self->app(), {{store::Goods::unit, Bonuses::UNITS, unit}});
    });
  };
}

// --- for money

void MainShop::addRows(const std::vector<const Product*>& products, int firstNumber) {
  for (std::size_t i = 0; i < products.size(); i += 3) {
    const Pane row(addSection(OfferCard::SIZE.y, false), {837, OfferCard::SIZE.y});
    addCards(
        row, std::span(products).subspan(i), [this](const Product& product) { sell(product, "main_shop"); },
        firstNumber + int(i));
  }
}

// Adds a line that says what a currency is for. It takes little height: the next line must be visible below two rows
// of cards, because nothing else shows there that the list goes on.
void MainShop::explain(std::string_view words) {
  constexpr Vec LINE{ROOM.x - 40, 22};
  Pane(addSection(LINE.y, false), LINE).write(std::string(words), 22, CREAM);
  bottom -= GAP;  // the cards' pictures have a margin of their own
}

void MainShop::addMedals() {
  medalsAt = bottom + GAP;
  explain(context.texts["medals_pay_for"]);
  if (app().ports().device.platform != Platform::ios) return addRows(player.offers.getProducts("medals4"));
  const std::size_t tier = player.offers.purchaseTier();
  addRows(tier == 0   ? productsNamed(player, {"medals_4_4", "medals_4_5", "medals_4_6"})
          : tier == 1 ? productsNamed(player, {"medals_4_3", "medals_4_5", "medals_4_6"})
                      : productsNamed(player, {"medals_4_1", "medals_4_2", "medals_4_5"}));
  addRows(goldOffers(player), 4);
}

void MainShop::addBuilding() {
  const Product* product = chooseBuildingOffer(app(), player);
  if (!product) return;
  // The window closes after the purchase, so that a player in the base sees the new building.
  addBuildingOffer(addSection(262), context, checkout, *product,
                   [this, product] { sellAndHide(*product, "main_shop"); });
}

}
