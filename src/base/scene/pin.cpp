/*
 * Draws a marker that pops in above a building, hops, and shrinks away once it is collected or
 * hidden. A tap and collect() take the same path, which hands the current amount to the listener,
 * while hide() leaves the listener out. Both go through disappear(), which sets isGone, so later
 * taps and hops are ignored while the pin is still shrinking.
 */
#include "base/scene/pin.h"

#include "kit/press.h"
#include "kit/sounds.h"
#include "player/army.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using namespace kit;

Pin::Pin(Parent parent, Context& context, Style given, std::function<void(int)> listener)
    : Group(parent),
      id(given.id),
      context(context),
      style(std::move(given)),
      listener(std::move(listener)),
      amount(style.value) {
  // One entry for each Kind, in the order of the enum. The kinds research and gadget share the
  // bodies of money and metal, so a new kind needs an entry here, too.
  constexpr std::string_view BODIES[] = {"money", "metal", "sol", "tech", "money", "metal"};
  // A child of the pin and not of the body, so it can shrink by itself while the body hops.
  shadow = &add<Picture>("basescene/pin-shadow", Vec{80, 29});
  shadow->y = -12;
  body = &add<Group>();
  auto& head = body->add<Picture>("basescene/res-" + std::string(BODIES[style.kind]), Vec{97, 108});
  head.anchor = {0.5f, 1};
  label = &body->add<Label>("", TextStyle{.size = 34, .shadow = Colour{0, 0, 0, 0.8f}});
  label->y = -26;
  label->fit(92);
  show();

  onTouch([](const Touch&) { return true; });
  onTap([this](const Tap&) {
    if (isGone) return false;
    kit::ignoreRepeatedTaps(app(),
                            kit::TIME_TO_NOTICE);  // a button that costs something may lie beneath the pin
    collect();
    return true;
  });
  if (style.setPin) {
    style.setPin(this);
    // Runs when the pin is really removed, not when it starts to shrink. Until then the holder of
    // the pointer can ask isLeaving().
    onRemove([this] { style.setPin(nullptr); });
  }

  scale(0.1f);
  alpha = 0;
  const Ms wait = Ms(app().random.whole(0, 150));
  to({.alpha = 1}, {150, wait});
  to({.scale = 1}, {150, wait, ease::outBack}, [this] { jump(); });
}

void Pin::jump() {
  const auto hop = [this] {
    body->to({.y = -20}, {400, 0, ease::outExpo}, [this] { body->to({.y = 0}, {500, 0, ease::inExpo}); });
    shadow->to({.y = -16, .scale = 0.6f}, {400, 0, ease::outExpo},
               [this] { shadow->to({.y = -12, .scale = 1}, {500, 0, ease::inExpo}); });
  };
  after(100, [this, hop] {
    hop();
    // A hop takes 400 ms up and 500 ms down, so the next one starts as the body is back at 0.
    every(900, [this, hop](int) {
      if (!isGone) hop();
    });
  });
}

void Pin::show() {
  drawIcon();
  label->setText(amount);
  // drawIcon() has just added a new group to the body, which would otherwise cover the number.
  label->toFront();
}

void Pin::drawIcon() {
  if (icon) icon->remove();
  icon = &body->add<Group>();
  icon->y = -62;
  const auto resource = [this](store::Currency currency) { icon->add<Icon>(context, currency, 0.76f); };
  switch (style.kind) {
    case money:
      resource(store::Currency::balance);
      break;
    case metal:
      resource(store::Currency::steel);
      break;
    case sol:
    case tech: {
      if (style.kind == sol && id == 0) return resource(store::Currency::soldiers);
      const auto* unit = strongestUnit(context.player.dict,
                                       context.player.army.getBuildingUnits(id, player::Unit::produced));
      // Without a produced unit, the pin keeps its body and number but has no icon.
      if (!unit) return;
      icon->add<Picture>(unitPicture(*unit, IconMode::pin),
                         unit->family() == core::Family::infantry ? Vec{73.25f, 68.75f} : Vec{94, 80.75f});
      break;
    }
    case research:
      icon->add<Icon>(context, Icon::research, style.info, IconStyle{.mode = IconMode::pin});
      break;
    case gadget: {
      const auto* row = context.player.dict.gadgets.find(style.info);
      icon->add<Icon>(context, Icon::gadget, style.info,
                      IconStyle{.scale = row && row->unit_influence ? 0.45f : 0.35f});
      break;
    }
  }
}

void Pin::setValue(int value) {
  amount = value;
  show();
  label->animate(TextAnimation::expand);
}

void Pin::collect() {
  if (isCollected || isGone) return;
  isCollected = true;
  context.sounds.play("pin");
  // Comes before the listener, so a listener that calls collect() or hide() again changes nothing.
  disappear();
  if (listener) listener(amount);
}
void Pin::hide() {
  if (!isGone) disappear();
}
void Pin::disappear() {
  isGone = true;
  stop();
  to({.alpha = 0}, {130});
  // The fade ends after 130 ms, so the pin is transparent before it is removed at 200 ms.
  to({.scale = 0.1f}, {200, 0, ease::outBack}, [this] { remove(); });
}

}
