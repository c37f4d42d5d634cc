/*
 * Shows one building of the base and turns touches on it into taps and drags. The pad takes the
 * first touch: a tap collects the pin or sends TapBuilding, while a long press or a vertical pull
 * leads to lift(), which enters the moving mode and claims the finger. From then on touched()
 * shifts the view and sends BuildingMoving events until the finger leaves. setMode() switches
 * between the normal, dragged and construction looks, and calls rebuild() when the level has
 * changed.
 */
#include "base/scene/building_view.h"

#include <algorithm>
#include <cmath>

#include "base/open_base.h"
#include "core/constants.h"
#include "kit/sounds.h"
#include "player/building_kind.h"
#include "player/home_base.h"
#include "player/player.h"

namespace base {

using namespace engine;

namespace {

constexpr Ms LONG_PRESS = 150;
// Screen units. A long press is a drag once the finger is farther than this from where it began. No finger keeps quite
// still.
constexpr float STILL = 20;
// Screen units. A finger that moves farther than this up or down lifts the building without a long press.
constexpr float PULL = 20;

// How far a point lies above the line through a and b on the screen; below 0: it lies beneath the line.
float above(Vec a, Vec b, Vec point) { return a.y + (b.y - a.y) / (b.x - a.x) * (point.x - a.x) - point.y; }

std::string folderOf(const store::dict::Building& kind) {
  if (kind.type != store::dict::Building::fixed) return "buildings-upg-screen/";
  // These two come with the first piece of land that the player buys. Their pictures lie beside those of that land.
  const bool isOnNewLand = kind.id == core::TRAINING_GROUND || kind.id == core::DRILL_SQUARE;
  return isOnNewLand ? "buildings/oilderrick/" : "basescene/basescene-map/";
}

}

// Compares b with the edges of a, one after the other; y grows downwards. Take two footprints of 2
// by 2 cells, a around (0, 0) and b around (64, -32): b.left is (0, -32), which lies on the edge
// from a.top (0, -32) to a.right (64, 0), so b lies behind.
bool liesBehind(const Corners& b, const Corners& a) {
  const auto& [top, right, bottom, left] = a;
  if (b.right.x <= left.x || b.left.x >= right.x) return false;  // side by side
  if (above(top, right, b.left) >= 0) return true;
  if (above(bottom, left, b.top) <= 0) return false;
  return above(left, top, b.right) >= 0;
}

// The building must still be in the table, because the row found is dereferenced at once.
const player::Building& BuildingView::row() const { return *context.player.homeBase.buildings.find(id); }

BuildingView::BuildingView(Parent parent, kit::Context& context, const BaseArt& art,
                           const player::Building& building)
    : Group(parent),
      id(building.id),
      kind(building.dict_building_id),
      context(context),
      shape(art.kind(kind)) {
  // Children are added in drawing order, which puts the yard above the body. rebuild() comes last,
  // because it fills the body and the gear.
  const Corners ground = footprint();
  outline = &add<Polygon>(std::vector{ground.top, ground.right, ground.bottom, ground.left},
                          Colour{1, 1, 1, 0.06f});
  outline->stroke = {rgb(0x00FF00), 3, true};
  outline->visible = false;
  body = &add<Group>();
  yardLayer = &add<Group>();
  gear = &add<BuildingGear>(context, kind);
  noRoom = &add<Picture>("gui/kit/cross");
  noRoom->place(ground.bottom - Vec{0, 10});
  noRoom->alpha = 0;
  rebuild();
}

void BuildingView::rebuild() {
  const player::Building& building = row();
  shownLevel = building.level;
  const std::string pic = dictRow().type == store::dict::Building::upgradable
                              ? context.player.homeBase.pictureOf(id)
                              : dictRow().pic;
  body->clear();
  body->add<Picture>(folderOf(dictRow()) + pic, shape.size).place(shape.shift);
  if (kind == core::TRAINING_GROUND)
    body->add<Picture>("buildings/trainingcamp/half-size/campfence1-1").place({-8, 14});
  if (kind == core::DRILL_SQUARE) {
    auto& fence = body->add<Picture>("buildings/trainingcamp/half-size/campfence1-2");
    fence.place({-12, -22});
    fence.toBack();
  }

  const auto found = shape.pictures.find(pic);
  const bool hasLook = found != shape.pictures.end();
  // A picture without a look still passes an empty one, so that the gear of the level before
  // disappears.
  gear->show(hasLook ? found->second : Look{});
  // Fixed buildings can't be tapped.
  if (hasLook && dictRow().type != store::dict::Building::fixed) updatePad(found->second);
}

void BuildingView::updatePad(const Look& look) {
  std::vector<Vec> points = look.outline;
  for (Vec& point : points) {
    point = point + shape.shift;
    // Starts at 0 and keeps the smallest y so far, so a lower outline at a later level doesn't
    // bring the roof down.
    roof = std::min(roof, point.y);
  }
  // Later levels just change the shape. Going on to listen() again would add the touch handlers
  // twice.
  if (pad) return pad->set(points);
  pad = &add<Polygon>(points, Colour{0, 0, 0, 0});
  pad->touchWhenHidden = true;
  listen();
}

// --- touches

void BuildingView::listen() {
  constexpr Ms HASTE = 900;  // the second tap of a double tap on a pin must not open the window
  pad->onTap([this](const Tap&) {
    if (isLocked) return false;
    if (pin) {
      pin->collect();
    } else if (state == normal && !ignoresTap && app().now() - emptied > HASTE) {
      context.sounds.click();
      app().bus.send(TapBuilding{id});
    }
    return true;
  });
  const auto takeHovering = [this](const Touch& touch) {  // a new building can be dragged at once
    if (isLocked || state != moving || touch.phase != Touch::began) return false;
    app().input.focus(touch.id, *this);
    return true;
  };
  // While the building hovers, its outline can be grabbed as well as the pad.
  outline->onTouch(takeHovering);
  pad->onTouch([this, takeHovering](const Touch& touch) {
    if (isLocked || pin) return false;
    if (takeHovering(touch)) return true;
    if (!canMove()) return true;
    if (touch.phase == Touch::began) {
      finger = touch.id;
      press.cancel();
      press = after(LONG_PRESS, [this, id = touch.id] { lift(id); });
    } else if (finger != touch.id) {
      // The finger that came down last is the one that counts; moves and releases of an earlier
      // one change nothing.
      return true;
    } else if (touch.phase == Touch::moved) {
      // A finger that moves up or down lifts the building. A finger that moves sideways scrolls the land. Two
      // fingers want to zoom, which must not move buildings.
      if (std::max(std::abs(touch.travel.x), std::abs(touch.travel.y)) > PULL && app().input.fingers() > 1) {
        finger = NOBODY;
        press.cancel();
      } else if (std::abs(touch.travel.x) > PULL) {
        // The sideways test comes first: one finger with a travel of (25, 30) cancels the long
        // press, while (5, 25) lifts the building at once.
        press.cancel();
      } else if (std::abs(touch.travel.y) > PULL) {
        lift(touch.id);
      }
    } else {
      finger = NOBODY;
      // A release before LONG_PRESS has passed must not lift the building afterwards.
      press.cancel();
    }
    return true;
  });
  // Follows just the finger that lift() or takeHovering gave to this view.
  onTouch([this](const Touch& touch) {
    if (isLocked || state != moving || app().input.holder(touch.id) != this) return false;
    touched(touch);
    return true;
  });
}

// Without a pad there is nothing to drag; fixed buildings don't get one.
bool BuildingView::canMove() const {
  return pad && !pin && state == normal && player::roleOf(kind) != player::BuildingRole::station;
}

// Called by the long press or by a vertical pull. The conditions are checked again because time
// has passed since the touch began: the finger may be up, a pin may have appeared, or another node
// may hold the finger.
void BuildingView::lift(int touch) {
  press.cancel();
  if (state != normal || isLocked || pin || !app().input.isDown(touch)) return;
  if (const Node* holder = app().input.holder(touch); holder && holder != this) return;
  context.sounds.click();
  finger = NOBODY;
  carried = 0;
  held = {};
  hover();
  app().bus.send(BuildingMoving{this, BuildingMoving::began});
  app().input.focus(touch, *this);
}

void BuildingView::touched(const Touch& touch) {
  if (touch.phase == Touch::began) return;
  // An empty saved cell means that the building has no place yet.
  const bool isNew = row().position.cell.empty();
  if (touch.phase == Touch::moved) {
    x += touch.step.x, y += touch.step.y;
    held = toLocal(touch.at);
    // Keeps the maximum, so a drag that ends where it began is still a drag: 30 units out and back
    // leaves 30, which is more than STILL.
    carried = std::max(carried, std::hypot(touch.travel.x, touch.travel.y));
    if (isNew || carried > STILL) app().bus.send(BuildingMoving{this, BuildingMoving::moved});
    return;
  }
  app().input.release(touch.id);
  // Returns before update(), so the new building stays in the moving mode.
  if (isNew && touch.phase == Touch::cancelled)
    return app().bus.send(BuildingMoving{this, BuildingMoving::broken});
  ignoresTap = true;  // this release may also count as a tap
  after(20, [this] { ignoresTap = false; });
  update();
  // A long press without a drag opens the building's window, unless the building is new.
  const bool isCarried = carried > STILL || isNew;
  app().bus.send(BuildingMoving{this, isCarried ? BuildingMoving::ended : BuildingMoving::stayed});
}

// A pin that is already leaving makes room for the new one. Otherwise the first pin stays and the
// second is ignored, as can happen at the station, which may have one for steel and one for
// soldiers.
void BuildingView::setPin(Pin* collects) {
  if (collects && pin && pin->isLeaving()) pin->remove();  // this calls setPin(nullptr)
  if (collects && pin) return;
  // Begins the time in which listen() ignores taps on the building: with a pin gone at 10000 ms, a
  // tap at 10900 does nothing and one at 10901 opens the window.
  if (!collects) emptied = app().now();
  pin = collects;
}

// --- modes

void BuildingView::hover() { setMode(moving); }
void BuildingView::update() { setMode(row().isUpgrading() ? construction : normal); }

void BuildingView::setMode(Mode mode) {
  const Mode before = std::exchange(state, mode);
  outline->visible = noRoom->visible = mode == moving;
  body->alpha = mode == moving ? 0.85f : 1;
  if (mode == moving) return;
  if (mode == construction) return drawBox();
  // After an ordinary drag nothing needs redrawing. After construction the code goes on even at
  // the same level, because the box must go and the gear must return.
  if (before != construction && shownLevel == row().level) return;

  if (shownLevel != row().level) rebuild();
  gear->visible = true;
  if (!box) return;
  // box is cleared first, so canSpeedUp() is false from here on.
  std::exchange(box, nullptr)->vanish();
  body->alpha = 0;
  body->to({.alpha = 1}, {400});
}

// setMode() makes the cross visible for the whole drag; its alpha alone tells whether the place is
// free.
void BuildingView::setPlaceColour(bool isFree) {
  outline->stroke.colour = isFree ? rgb(0x00FF00) : rgb(0xFF3300);
  noRoom->alpha = isFree ? 0 : 1;
}

// Also replaces a box that is already there, so that the new one starts from the current row.
// Kinds without a box keep their picture.
void BuildingView::drawBox() {
  work(false);
  if (!shape.box) return;
  if (box) box->remove();
  body->alpha = 0;
  gear->visible = false;
  box = &add<UpgradeBox>(context, *shape.box, row());
}

// Call this only while canSpeedUp() is true; without an upgrade there is no box.
void BuildingView::speedUp() { box->speedUp(); }
// During construction a request to work is dropped, not remembered, so the caller must repeat it
// afterwards.
void BuildingView::work(bool works) { gear->work(works && state != construction); }

void BuildingView::land() {
  context.sounds.play("button-1");
  const auto puff = [this](Vec at, int from, int to) {
    Circle& dust = add<Circle>(float(app().random.whole(2, 4)), rgb(0xE9DDC0, 0.28f));
    dust.place(at);
    dust.alpha = float(app().random.whole(4, 9)) / 10;
    const Timing time{Ms(app().random.whole(1500, 3500)), 0, ease::outExpo};
    dust.by({.x = float(app().random.whole(from, to)), .y = float(app().random.whole(-24, 10))}, time);
    dust.to({.scale = float(app().random.whole(2, 5))}, time);
    dust.to({.alpha = 0}, time, [&dust] { dust.remove(); });
  };
  const Corners ground = footprint();
  // Adds 48 circles, 24 at each side corner. Those on the left drift mostly left and those on the
  // right mostly right, and each removes itself once it has faded.
  for (int i = 0; i < 24; ++i) {
    puff(ground.left, -70, 20);
    puff(ground.right, -20, 70);
  }
}

// Can be called repeatedly: the old clock goes first, and a time of 0 or less leaves none.
void BuildingView::showClock(std::int64_t seconds) {
  if (clock) clock->remove();
  clock = nullptr;
  if (seconds <= 0) return;
  clock = &add<kit::CountdownPlate>(context);
  clock->scale(0.65f);
  clock->y = roof - 12;
  clock->start(seconds);
}

// One cell is a diamond 64 units wide and 32 high. For 3 by 2 cells the corners are top (16, -40),
// right (80, -8), bottom (-16, 40) and left (-80, 8).
Corners BuildingView::footprint() const {
  const auto [w, h] = cells();
  return {.top = {16.f * (w - h), -8.f * (w + h)},
          .right = {16.f * (w + h), 8.f * (h - w)},
          .bottom = {16.f * (h - w), 8.f * (w + h)},
          .left = {-16.f * (w + h), 8.f * (w - h)}};
}

Corners BuildingView::corners() const {
  const Vec at{x, y};
  const Corners ground = footprint();
  return {at + ground.top, at + ground.right, at + ground.bottom, at + ground.left};
}

Vec BuildingView::marker() const { return toScreen(footprint().top + Vec{0, RAISED}); }

}
