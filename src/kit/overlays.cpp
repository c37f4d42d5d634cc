#include "kit/overlays.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "kit/animations.h"
#include "kit/windows.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/goods.h"

namespace kit {

using namespace engine;

Hint::Hint(Parent parent, Context& context, const std::string& text, Ms time, Plate kind) : Group(parent) {
  const auto& stage = app().stage();
  place(this->parent()->toLocal({stage.width / 2, stage.height - 78}));
  const std::string face = "gui/help/dunvelor-hint-" + std::to_string(context.player.edition.party);
  Node& plate = kind == slim ? addSlim(text, face) : addWhole(text, face);
  alpha = 0;
  to({.alpha = 1}, {150});
  after(time + 150, [this] { fadeOut(*this, 150, true); });
  constexpr Ms IGNORED_TIME = 800;  // ms after the hint appears; an earlier tap was meant for something else
  plate.onTouch([this, kind, &plate, begun = app().now()](const Touch& touch) {
    const bool isSeen = app().now() - begun > IGNORED_TIME;
    // A `slim` hint is shown over maps: a tap closes the hint and gives no order, but a drag moves the map.
    if (isSeen && (kind == whole || touch.phase == Touch::ended)) fadeOut(*this, 150, true);
    // The map got the beginning of the touch. This tells it that the finger is gone.
    if (isSeen && kind == slim && touch.phase == Touch::ended && !isOpen) app().input.focus(touch.id, plate);
    return false;  // nodes behind get the touch, too
  });
}

Node& Hint::addWhole(const std::string& text, const std::string& picture) {
  auto& plate = add<Picture>("gui/help/hint");
  constexpr float CORNER = 236;  // room for the base's buttons on each side of the hint
  scale(std::min(1.f, (app().stage().width - 2 * CORNER) / plate.width));
  auto& face = add<Picture>(picture);
  face.place({-plate.width / 2 + 70, plate.height / 2 - face.height / 2 - 4});
  const RichStyle style{.size = 28, .width = 440, .height = 84, .align = Align::left};
  add<RichText>(text, style).place({-plate.width / 2 + 166 + style.width / 2, -6});
  return plate;
}

Node& Hint::addSlim(const std::string& text, const std::string& picture) {
  // `CORNER`: width that the buttons of a battle take in each corner.
  constexpr float FACE = 72, HEIGHT = 76, EDGE = 14, CORNER = 210;
  const float room = std::min(700.f, app().stage().width - 2 * CORNER) - FACE - 2 * EDGE;
  auto& words = add<RichText>(text, RichStyle{.size = 25, .width = room, .height = 60, .align = Align::left});
  const float width = FACE + words.widest() + 2 * EDGE;
  words.place({-width / 2 + FACE + EDGE + room / 2, 0});
  add<Picture>(picture, Vec{FACE, FACE}).place({-width / 2 + FACE / 2 + 4, HEIGHT / 2 - FACE / 2});
  auto& plate = add<Box>(Vec{width, HEIGHT}, rgb(0x10170B, 0.75f), 10.f);
  plate.toBack();
  return plate;
}

Horn::Horn(Parent parent, Context&, int value) : Group(parent) {
  add<Label>(std::to_string(-value), TextStyle{.size = 43, .align = Align::right}).x = -26;
  add<Picture>("gui/hq/icon-boost", Vec{75, 79}).x = 14;
  scale(0.01f);
}
void Horn::rise(Ms time) {
  to({.scale = 1}, {time * 0.2, 0, ease::inQuart});
  by({.y = -60}, {time});
  to({.alpha = 0}, {time * 0.4, time * 0.6}, [this] { remove(); });
}

std::string hornsText(const Context& context) {
  const player::Wallet& wallet = context.player.wallet;
  return wallet.hasEndlessHorns() ? context.texts["unlim"]
                                  : std::to_string(wallet.amount(store::Currency::horns));
}

static void turn(Node& hand, Ms time) {
  hand.by({.rotation = 360}, {time}, [&hand, time] { turn(hand, time); });
}
Spinner::Spinner(Parent parent, Context& context, Kind kind, Ms time) : Group(parent), context(context) {
  const bool isYellow = kind == yellow;
  if (isYellow)
    add<Picture>("gui/store/spec-timer-icon-circle", Vec{64, 64});
  else
    add<Picture>("gui/battle/timer-icon", Vec{33, 33});
  auto& hand = isYellow ? add<Picture>("gui/store/spec-timer-icon-arrow", Vec{18, 41})
                        : add<Picture>("gui/battle/timer-arrow", Vec{14, 14});
  if (isYellow) hand.anchor = {0.5f, 0.78f};
  turn(hand, time);
}

void Spinner::giveUp(float width) {
  app().bus.send(NoServerAnswer{});
  clear();
  add<Label>(context.texts["network_problems"], TextStyle{.size = 26, .colour = rgb(0xFEF4DE)}).fit(width);
}

Trophy::Trophy(Parent parent, Context&, TrophyStyle style) : Group(parent) {
  const std::string name = style.picture.empty() ? "gui/netplay/cup-" + style.kind : style.picture;
  const Vec size{style.width, style.height};
  add<Picture>(name, size).look.exposure = 1;
  behind = &add<Picture>(name, size);
  before = &add<Picture>(name, size);
  behind->wipe = {Wipe::linear, 1, 25, 0.1f};
  before->wipe = {Wipe::linear, 1, 205, 0.1f};
}

void Trophy::shine() { glint(0); }

// Two plain copies cover the bright picture. `before` disappears from left to right. A little later, `behind`
// appears from left to right. Between them, a strip of the bright picture is visible.
void Trophy::glint(Ms delay) {
  behind->wipe.shown = 0;
  before->wipe.shown = 1;
  before->to({.shown = 0}, {1200, delay, ease::outInQuad});
  behind->to({.shown = 1}, {1600, delay + 100, ease::outInQuad}, [this] { glint(1000); });
}

void Trophy::setGrey(bool set) {
  behind->stop();
  before->stop();
  before->look.saturation = set ? 0 : 1;
  before->wipe.shown = 1;
  if (!set) glint(0);
}

}
