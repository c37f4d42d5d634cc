#include "kit/card_box.h"

#include "kit/animations.h"

namespace kit {

using namespace engine;

CardBox::CardBox(Parent parent, Context& context, std::vector<Card::Props> prizes,
                 std::function<void(const Event&)> listener, std::string kind)
    : Group(parent), listener(std::move(listener)) {
  const auto lid = app().pictures.sheet("gui/gadgets/gadgetbox-" + kind);
  auto moves = std::make_shared<std::vector<Sequence>>();
  auto frames = frameRange(1, 25);
  moves->push_back({"forward", frames, 800, 1, false, lid});
  moves->push_back({"backward", {frames.rbegin(), frames.rend()}, 800, 1, false, lid});
  box = &add<Sprite>(moves);

  glow = &add<Sprite>(Sequence{.name = "shine",
                               .frames = frameRange(1, 32),
                               .time = 1500,
                               .sheet = app().pictures.sheet("particles/box-light2-add")});
  glow->look.hue = kind == "standart" ? -180.f : kind == "silver" ? 20.f : 122.f;
  glow->anchor = {0.5f, 1};
  glow->alpha = 0;
  glow->scale(0.01f);

  mouth = &add<Clip>(Vec{box->width * 0.9f, 250});
  mouth->y = -125;
  for (const Card::Props& props : prizes) {
    cards.push_back(&mouth->add<Card>(context, props));
    cards.back()->visible = false;
  }
}

void CardBox::openLid() {
  box->show("forward");
  box->play();
  glow->stop();
  glow->play();
  glow->to({.scale = 1.2f, .alpha = 1}, {2000, 200, ease::outElastic});
}
void CardBox::closeLid() {
  box->show("backward");
  box->play();
  glow->stop();
  glow->to({.scale = 0.01f, .alpha = 0.5f}, {400, 100, ease::inCubic}, [this] {
    glow->alpha = 0;
    glow->pause();
  });
}

bool CardBox::showNextCard() {
  if (dealt >= cards.size()) return false;
  Card& card = *cards[dealt++];
  after(100, [this, &card, number = int(dealt)] { rise(card, number); });
  return true;
}

void CardBox::rise(Card& card, int number) {
  const auto tell = [this, &card, number](Event::Phase phase) {
    if (listener) listener({phase, number, card.props, *this});
  };
  const float small = Card::evenScale(card.props.kind);
  tell(Event::began);
  card.place({0, 230});
  card.scale(small);
  card.visible = true;
  openLid();

  // Keeps all touches from the rest of the screen until the player sends the card away.
  auto& pad = app().stage().add<Box>(Vec{app().stage().width, app().stage().height}, Colour{0, 0, 0, 0});
  pad.place(app().stage().centre());
  pad.touchWhenHidden = true;
  pad.onTouch([](const Touch&) { return true; });
  const Ref<Node> shield = pad;
  auto isReady = std::make_shared<bool>(false);
  const auto sendAway = [shield, isReady, tell, &card] {
    if (!*isReady || !shield) return;
    shield->remove();
    card.stop();
    card.to({.scale = 3, .alpha = 0}, {500, 0, ease::inQuart}, [tell, &card] {
      tell(Event::ended);
      card.remove();
    });
  };
  pad.onTap([sendAway](const Tap&) {
    sendAway();
    return true;
  });
  app().input.onKey(pad, [sendAway](std::string_view key, bool isDown) {
    if (key == "back" && isDown) sendAway();
    return key == "back";
  });
  own(onRemove([shield] {
    if (shield) shield->remove();
  }));

  card.to({.y = -30}, {300, 500, ease::outCubic}, [this, &card, small, isReady] {
    card.moveTo(*this, -1, true);
    card.to({.x = 0, .y = 50, .scale = small * 1.07f}, {300, 0, ease::inCubic},
            [this, &card, small, isReady] {
              closeLid();
              card.to({.scale = small * 1.71f}, {200}, [&card, isReady] {
                pulse(card, {.time = 1000, .range = 0.03f});
                *isReady = true;
              });
            });
  });
}

}
