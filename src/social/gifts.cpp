#include "social/gifts.h"

#include <nlohmann/json.hpp>

#include "api/goods.h"
#include "api/server.h"
#include "base/news.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/card_box.h"
#include "kit/colours.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/overlays.h"
#include "kit/pane.h"
#include "net/protocol.h"
#include "player/device_data.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace social {

using namespace engine;
using kit::Label, nlohmann::json;
using Props = kit::Card::Props;

namespace {

using kit::CREAM, kit::GOLD, kit::Pane;

constexpr Vec CARD{132, 150};
constexpr float APART = 156;  // from the middle of a card to the middle of the next card

Group& addCard(Group& place, kit::Context& context, const Props& props, Vec size = CARD) {
  kit::fitInto(place.add<kit::Card>(context, props), size);
  return place;
}

// One card for each part of the gift. The general's card doesn't show how long he serves.
std::vector<Props> cardsOf(const player::Player& player, const Gift& gift) {
  std::vector<Props> cards;
  for (const store::Goods& part : goodsOf(player, gift)) {
    cards.push_back(kit::Card::propsOf(part));
    if (part.kind == store::Goods::general) cards.back().num = {};
  }
  return cards;
}

}

// --- giving

SendGiftWindow::SendGiftWindow(Parent parent, kit::Context& context, Gifts& gifts, bool isEmbedded)
    : Window(parent, context,
             {.kind = kit::WindowKind::special,
              .title = context.texts["gifts_set"],
              .hideCloseButton = isEmbedded}),
      gifts(gifts),
      view(&body().add<Group>()) {
  rebuild();
}

void SendGiftWindow::rebuild() {
  view->clear();
  name = nullptr;
  const auto bought = unsentGift(context.player);
  if (!bought) return addChoice();
  gift = *bought;
  addSending();
}

void SendGiftWindow::addChoice() {
  const auto& texts = context.texts;
  Pane rest(*view, {4 * APART, 536}, {0, 18});
  rest.top(48).write(texts["gifts_buy_subtitle"], 30, CREAM);
  Pane parts = rest.top(264, 10);
  for (std::size_t part = 0; part < cards.size(); ++part) addSelector(part, parts.left(APART));
  addCard(parts.add<Group>(), context, cardsOf(context.player, gift).back());
  view->add<Picture>("gui/kit/plus", Vec{36, 36}).place({APART, -70});

  const Pane info = rest.top(96);
  info.add<Picture>("gui/kit/row-bg", Vec{600, 96});
  info.inside(32, 0).text(texts["gift_buy_info"], {.size = 25, .colour = CREAM});
  Pane foot = rest.bottom(80);
  foot.left(2 * APART).inside(20, 0).write(texts["buy_set"], 30, GOLD);
  foot.add<kit::Button>(context, kit::plateButton(gifts.payments.priceText("present")), [this] { buy(); });
}

void SendGiftWindow::addSelector(std::size_t part, Pane column) {
  const auto& choice = context.player.tuning.gifts[part];
  gift.*CHOICES[part] = choice.ids.front();
  const auto addArrow = [this, part](const Pane& place, const char* picture, int step) {
    place.add<kit::Button>(context, kit::ButtonStyle{.image = {picture, 56, 52}, .tapPause = 350},
                           [this, part, step] { chooseNext(part, step); });
  };
  addArrow(column.top(40), "gui/kit/arrow-up", 1);
  addArrow(column.bottom(40), "gui/kit/arrow-down", -1);
  cards[part] = &addCard(column.add<Group>(), context, cardsOf(context.player, gift)[part]);
  if (CHOICES[part] != &Gift::general) return;
  const Pane plate = column.bottom(72).inside(30, 0);
  plate.add<Picture>("gui/kit/plate-small", Vec{110, 34});
  plate.write(std::to_string(choice.num) + ' ' + context.texts["days_2"], 22, GOLD);
}

void SendGiftWindow::chooseNext(std::size_t part, int step) {
  const auto& ids = context.player.tuning.gifts[part].ids;
  int& chosen = gift.*CHOICES[part];
  const int count = int(ids.size());
  const int current = int(std::ranges::find(ids, chosen) - ids.begin());
  chosen = ids[std::size_t((current + step + count) % count)];

  Group& old = *cards[part];
  old.to({.alpha = 0}, {200});
  old.to({.yScale = 0.01f}, {150}, [&old] { old.remove(); });
  Group& next = addCard(view->add<Group>(), context, cardsOf(context.player, gift)[part]);
  next.place({old.x, old.y});
  next.moveTo(*view, 0);  // behind the plate with the days
  next.alpha = 0;
  next.yScale = 0.01f;
  next.to({.alpha = 1}, {200, 150});
  next.to({.yScale = 1}, {150, 150});
  cards[part] = &next;
}

void SendGiftWindow::setWaiting(bool isWaiting) {
  if (cover) kit::fadeOut(*cover, 150, true);
  cover = nullptr;
  if (!isWaiting) return;
  cover = &body().add<Group>();
  kit::blockTouches(cover->add<Box>(Vec{frame().x - 60, frame().y - 110}, rgb(0, 0.7f), 10));
  cover->y = 26;
  cover->add<kit::Spinner>(context).scale(1.1f);
  cover->alpha = 0;
  kit::fadeIn(*cover, 150);
}

void SendGiftWindow::buy() {
  setWaiting(true);
  gifts.payments.buy(
      "present", "common",
      [this, self = Ref<SendGiftWindow>(*this)](bool isBought) {
        if (!self) return;
        if (isBought) rebuild();
        setWaiting(false);
      },
      writeGift(context.player, gift).dump());
}

void SendGiftWindow::addSending() {
  Pane row(*view, {4 * APART, 170}, {0, -90});
  for (const Props& props : cardsOf(context.player, gift)) {
    Group& card = addCard(row.left(APART).add<Group>(), context, props, {150, 170});
    kit::pulse(card, {.time = 1500, .range = props.kind == Props::reward ? 0.007f : 0.01f});
  }
  name = &view->add<kit::InputBox>(
      context, kit::InputStyle{.placeholder = context.texts["enter_player_name"], .limit = 40, .width = 520});
  name->y = 90;
  view->add<kit::Button>(context, kit::plateButton(context.texts["send"]), [this] { send(); }).y = 200;
  name->submitted = [this] { name->leave(); };
}

void SendGiftWindow::send() {
  if (cover || !name->finish()) return;
  setWaiting(true);
  context.server.ask(
      gifts, api::SendPresent{gift, name->value()},
      [&context = context, self = Ref<SendGiftWindow>(*this)](const api::Result<api::SendPresent>& answer) {
        if (self) self->setWaiting(false);
        if (answer && answer->isYes()) {
          if (!forgetSentGift(context.player)) return;
          context.player.whenSaved([self, target = answer->target] {
            if (self) self->showSent(target);
          });
        } else if (self) {
          kit::showMessageWindow(context, self->app(),
                                 answer ? kit::Message::no_such_player : kit::Message::disconnect);
        }
      });
}

void SendGiftWindow::showSent(const std::string& receiver) {
  kit::showNotice(context, app(),
                  {.title = receiver.empty() ? context.texts["gifts_set"] : receiver,
                   .text = context.texts["gift_sent"]});
  rebuild();
}

// --- receiving

ReceivedGiftWindow::ReceivedGiftWindow(Parent parent, kit::Context& context,
                                       const api::CheckPresents::Present& present)
    : Window(parent, context, {.kind = kit::WindowKind::clanaward, .title = context.texts["you_got_gift"]}) {
  title->fit(380);
  const std::string rank(context.player.generals.getMilitaryRank(present.sender.stars).row->name);
  kit::write(body(), rank + ' ' + present.sender.name, 34, {0, -236}, GOLD, 560);
  kit::write(body(), context.texts["gave_you_gift"], 28, {0, -196}, CREAM, 560);

  const auto cards = cardsOf(context.player, present.goods);
  std::array<Group*, 4> backs{}, faces{};
  Pane row(body(), {584, 150}, {0, -98});
  for (std::size_t part = 0; part < cards.size(); ++part) {
    const Pane place = row.left(146);
    backs[part] = &addBack(place.add<Group>(), cards[part].kind);
    faces[part] = &addCard(place.add<Group>(), context, cards[part], {134, 150});
    faces[part]->visible = false;
  }

  auto& rays = body().add<Picture>("gui/kit/rays", Vec{330, 330});
  rays.y = 110;
  rays.to({.rotation = 3600}, {400'000, 0, ease::linear});
  auto& laurels = body().add<Picture>("gui/kit/laurels", Vec{330, 279});
  laurels.y = 110;
  kit::shake(laurels, 1400, {0, 1});
  auto& button = body().add<kit::Button>(context, kit::plateButton(context.texts["pick_up_gift"]));
  button.y = 276;
  auto& box = body().add<kit::CardBox>(context, cards, [backs, faces](const kit::CardBox::Event& event) {
    if (event.phase != kit::CardBox::Event::ended) return;
    const auto index = std::size_t(event.number - 1);
    kit::flip(*backs[index], *faces[index]);
    event.box.showNextCard();
  });
  box.y = 110;
  button.listener = [&button, &box] {
    button.setActive(false);
    box.showNextCard();
  };
}

Group& ReceivedGiftWindow::addBack(Group& back, Props::Kind kind) {
  Group& card = back.add<Group>();
  switch (kind) {
    case Props::gadget:
      card.add<Picture>("gui/commanders/gad-silver", Vec{251, 253});
      kit::write(card, context.texts["gadget"], 32, {0, 84}, rgb(0x9AF3D2), 206);
      break;
    case Props::unit:
      card.add<Picture>("gui/award/unit-sov-tech-def", Vec{173, 216});
      break;
    case Props::general:
      card.add<kit::Card>(context, Props{.kind = Props::general});
      break;
    default:
      card.add<Picture>("gui/popups/gift-blk-full", Vec{148, 182});
  }
  if (kind == Props::gadget || kind == Props::unit) kit::write(card, "?", 110, {0, -20}, CREAM, 120);
  kit::fitInto(card, {134, 150});
  return back;
}

// --- both

Gifts::Gifts(engine::App& app, kit::Context& context, kit::Payments& payments)
    : Owner(app), payments(payments), context(context) {
  payments.addProduct({"present", "0.99 USD"}, [&player = context.player](const core::Purchase& purchase) {
    return keepBoughtGift(player, purchase);
  });
  context.windows.add<kit::open::SendGift>([&](Group& view, const kit::open::SendGift& request) -> Node* {
    // The server inside the game has no other players, so the shop doesn't sell gifts there. A gift that is
    // already bought stays in the shop until the player can send it on another server.
    if (request.isEmbedded && context.player.deviceData.server == net::EMBEDDED_SERVER &&
        !unsentGift(context.player))
      return nullptr;
    auto& window = view.add<SendGiftWindow>(context, *this, request.isEmbedded);
    if (!request.isEmbedded) window.show();
    return &window;
  });
  context.windows.add<kit::open::ReceiveGift>([this](Group& view, const kit::open::ReceiveGift&) -> Node* {
    fetch(view);
    return nullptr;
  });
}

void Gifts::fetch(Group& view) {
  context.server.ask(view, api::CheckPresents{}, [this, &view](const api::Result<api::CheckPresents>& list) {
    if (list && !list->empty())
      context.windows.whenFree(view, [this, present = list->front()] { take(present); });
  });
}

void Gifts::take(const api::CheckPresents::Present& present) {
  const auto show = [this, present] { app().stage().add<ReceivedGiftWindow>(context, present).show(); };
  context.server.ask(*this, api::GetPresent{present.id},
                     [this, present, show](const api::Result<api::GetPresent>& answer) {
                       if (answer && answer->isYes() && creditGift(context.player, present.goods))
                         context.player.whenSaved([this, show] { base::whenHome(*this, context, show); });
                     });
}

}
