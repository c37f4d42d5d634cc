/*
 * Slides a drop zone in from above the screen and asks the player to confirm what was dropped on
 * it. While a building is dragged, detect() tells whether it is over the zone; after the drop,
 * activate() darkens the screen and shows the two buttons. answer() then clears the question and
 * passes the choice to the listener, which does the real work. `blackout` doubles as the state: it
 * is set exactly while a question is open.
 */
#include "base/scene/destroy_area.h"

#include <cmath>

#include "kit/animations.h"
#include "kit/windows.h"

namespace base {

using namespace engine;
using namespace kit;

BuildingDestroyArea::BuildingDestroyArea(Parent parent, Context& context,
                                         std::function<void(Answer, Node&)> listener)
    : Group(parent), context(context), listener(std::move(listener)) {
  zone = &add<Picture>("basescene/destroy-zone", Vec{340, 117});
  zone->anchor = {0.5f, 0};
  // Hidden means just above the upper edge. isShown() needs y to reach 0, so the zone accepts
  // nothing while it is still sliding in.
  zone->y = -zone->height;
  buttons = &add<Group>();
  buttons->y = 500;
  buttons->alpha = 0;
  const auto keep = [this] { answer(cancel); };
  auto& no = buttons->add<Button>(context, ButtonStyle{.image = {"basescene/destroy-cancel"}}, keep);
  no.x = -100;
  // The back key gives the same answer as the cancel button. Before a question is open, answer()
  // ignores both.
  backKeyPresses(context, no, keep);
  buttons
      ->add<Button>(context, ButtonStyle{.image = {"basescene/destroy-confirm"}}, [this] { answer(confirm); })
      .x = 100;
}

bool BuildingDestroyArea::isShown() const { return zone->y >= 0; }

void BuildingDestroyArea::show(std::function<void()> done) {
  // Ends the pulse or an unfinished move and restores the size, which may have been caught
  // halfway.
  zone->stop();
  zone->scale(1);
  zone->to({.y = 0}, {100}, [this, done = std::move(done)] {
    pulse(*zone, {.time = 1000, .range = 0.03f});
    if (done) done();
  });
}
void BuildingDestroyArea::hide(std::function<void()> done) {
  isExcited = false;
  zone->stop();
  zone->scale(1);
  zone->to({.y = -zone->height}, {150}, std::move(done));
}

bool BuildingDestroyArea::detect(Vec at) {
  if (!isShown() || blackout) return false;  // blackout: the player is being asked about a building
  // The area is 100 units to each side of the middle and down to y = 100, whatever the picture's
  // current size. A point above the screen's edge counts too.
  const bool isOver = std::abs(at.x - x) <= 100 && at.y <= 100;
  // Starts the animation only when the point enters or leaves. Otherwise each call during a drag
  // would start it again.
  if (isOver != isExcited) {
    isExcited = isOver;
    zone->stop();
    zone->to({.scale = isOver ? 1.2f : 1.f}, {150}, [this, isOver] {
      if (!isOver) pulse(*zone, {.time = 1000, .range = 0.03f});
    });
  }
  return isOver;
}

void BuildingDestroyArea::activate(Node& building) {
  if (!isShown() || blackout) return;
  const Vec centre = parent()->toLocal(app().stage().centre());
  blackout = &parent()->add<BlackoutScreen>(
      context, BlackoutStyle{.comment = context.texts["destroy_building"], .blocksTouches = true});
  blackout->place(centre);
  blackout->show();
  context.windows.holdSurprises(*blackout);  // until the player answers, whenFree() opens no window
  victim = building;
  // The order sets the layers: the blackout is added first, the building moves into the same
  // parent after it, and toFront() lifts the zone with its buttons above both.
  building.moveTo(*parent());
  building.place({x, centre.y - 100});
  fadeIn(*buttons, 150);
  toFront();
}

void BuildingDestroyArea::answer(Answer answer) {
  if (!blackout) return;
  blackout->hide();
  blackout = nullptr;
  fadeOut(*buttons, 150);
  // Empties `victim` before the listener runs, so the listener finds no question open. If the
  // building has disappeared meanwhile, the Ref is null and the listener isn't called.
  const Ref<Node> building = std::exchange(victim, {});
  if (building && listener) listener(answer, *building);
}

}
