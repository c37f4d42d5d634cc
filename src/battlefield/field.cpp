#include "battlefield/field.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/referee.h"
#include "battle/setup.h"
#include "battle/unit_type.h"
#include "battle/units.h"
#include "battlefield/debug_overlay.h"
#include "battlefield/map_pointer.h"
#include "engine/diagnostics.h"
#include "kit/press.h"
#include "player/player.h"

namespace battlefield {

using battle::Side, battle::STEP_MS, battle::Unit;

namespace {
constexpr double LONGEST = 100;  // ms; a longer frame counts as 100 ms (exception: FieldOptions::keepsPace)
constexpr double MOST_LOST = 60'000;
constexpr int MOST_STEPS = 30;       // at most this number of steps of the battle in one frame
constexpr float DRAG_START = 10;     // a finger that moved this far drags the map
constexpr double LOOK_PERIOD = 200;  // ms between two checks whether a house, tree or arrow hides a unit
constexpr float TO_THE_ENDS = 34;    // about half the width of a vehicle on the screen
constexpr const char* WHOLE_FRAME = "full scene frame";

template <class Work>
void timed(engine::Stopwatch* watch, const char* name, Work work) {
  if (watch) watch->start(name);
  work();
  if (watch) watch->end(name);
}
}

Field::Field(engine::Parent parent, kit::Context& context, battle::Battle& battle, FieldOptions fieldOptions)
    : Group(parent),
      battle(battle),
      context(context),
      options(std::move(fieldOptions)),
      map(add<Group>()),
      ground(map.add<Group>()),
      floor(map.add<Group>()),
      hiddenPictures(map.add<Group>()),
      images(hiddenPictures),
      below(map.add<SpriteLayer>()),
      fogLayer(map.add<Group>()),
      above(map.add<SpriteLayer>()),
      signs(map.add<Group>()),
      pointers(map.add<Group>()),
      unitSprites(context.player.dict, images),
      unitPlaces(battle, unitSprites),
      unitRenderer(battle, selection, unitPlaces, unitSprites, images),
      landscape(battle, images, ground),
      effects(battle, unitPlaces, unitSprites, images, context.sounds),
      fog(fogLayer, battle.rules().fog ? &battle.vision() : nullptr, battle.map().width(),
          battle.map().height(), options.fog),
      planeRenderer(battle, unitPlaces, unitSprites, images),
      marks(battle, images),
      picker(battle, selection, unitPlaces, unitSprites, landscape, marks),
      eye(map, battle.map().width(), battle.map().height()),
      officer(*this, context),
      input(context, battle, selection, picker, unitRenderer, landscape, marks, officer) {
  effects.shaken = [this](Vec at, float strength) {
    const engine::Rect view = eye.view();
    if (view.contains(at)) shake = std::max(shake, strength);
  };
  effects.alarmed = [this] { officer.sayThen("enemy_planes"); };

  unitRenderer.showsPins = planeRenderer.showsPins = options.sidePins;
  unitPlaces.isDark = [this](core::Cell cell) { return fog.isDark(cell); };
  // Loads the pictures of all units that take part, so that the battle doesn't wait for them.
  const auto load = [&](int kind) {
    if (const auto* type = battle.setup().catalogue->unit(kind); type && !type->pic.empty())
      unitSprites.of(*type);
  };
  for (const Unit& unit : battle.units()) load(unit.type->id);
  for (const auto& event : battle.setup().script)
    for (const auto& entry : event.units) load(entry.kind);

  const Unit* last = nullptr;  // the camera starts at the player's army
  for (const Unit& unit : battle.units())
    if (unit.side == Side::own && unit.obeysPlayer()) last = &unit;
  const auto& spawn = battle.map().level().spawn;
  if (last)
    eye.jumpTo(startView(*last));
  else if (!spawn.empty())  // no army on the map, as in some developers' tools
    eye.jumpTo(toVec(core::centre(spawn[spawn.size() / 2])));
  if (!context.debugOverlays.empty()) debugOverlay = &map.add<DebugOverlay>(*this, context.debugOverlays);
  advance();  // so that the first frame already shows what the army sees
  unitPlaces.step(1000);
  unitRenderer.step(1000);
  onTouch([this](const engine::Touch& touch) { return touched(touch); });
  every(1000, [this](int) {
    if (isPaused || !isCommanded) return;
    officer.explainDark();
    officer.explainIdleGuns();
  });
}

// The last unit often stands at the army's edge. Moves the view from it just so far that the others are in the
// picture, too, and not under the controls at the edges. An army that is too large is shown in part.
Vec Field::startView(const Unit& last) const {
  constexpr float ROOM = 0.55f;  // share of the screen
  const Vec room = Vec{app().stage().width, app().stage().height} * ROOM, at = toVec(last.at);
  Vec low = at, high = at;
  for (const Unit& unit : battle.units()) {
    if (unit.side != Side::own || !unit.obeysPlayer()) continue;
    const Vec one = toVec(unit.at);
    const Vec newLow{std::min(low.x, one.x), std::min(low.y, one.y)},
        newHigh{std::max(high.x, one.x), std::max(high.y, one.y)};
    if (newHigh.x - newLow.x > room.x || newHigh.y - newLow.y > room.y) continue;
    low = newLow;
    high = newHigh;
  }
  return {std::clamp(at.x, high.x - room.x / 2, low.x + room.x / 2),
          std::clamp(at.y, high.y - room.y / 2, low.y + room.y / 2)};
}

void Field::run(engine::Ms elapsed) {
  if (options.stopwatch) {  // measures the time from one run() to the next, not only run() itself
    options.stopwatch->end(WHOLE_FRAME);
    options.stopwatch->start(WHOLE_FRAME);
  }
  const double lost = options.keepsPace ? std::clamp(elapsed - LONGEST, 0., MOST_LOST) : 0;
  input.step(elapsed);  // before `elapsed` is limited: double taps are recognised by the real time
  elapsed = std::min(elapsed, LONGEST);
  eye.step(elapsed);
  time += elapsed;
  shake *= std::pow(0.9f, float(elapsed) * 0.06f);  // by a tenth in 1/60 s
  unitPlaces.applyPeerReports();
  // The staging editor draws the routes of orders given during a pause, so path searches continue then.
  const bool isPlanned = isPaused && battle.rules().searchesPathsWhilePaused;
  if (isPlanned) {
    unitPlaces.savePositions();
    battle.searchPath();
    hear();
  }
  if (!isPaused) behindMs += elapsed + lost;
  if (isPaused) planes.cancel();  // stops the sound of the planes until the battle continues
  for (int steps = 0; behindMs >= STEP_MS && steps < MOST_STEPS; behindMs -= STEP_MS, ++steps) advance();
  if (!isPaused || isPlanned) {
    unitPlaces.step(elapsed);
    unitRenderer.step(elapsed);
    landscape.step(elapsed);
    effects.step(elapsed);
    planeRenderer.step(elapsed);
  } else {
    // Orders that were given during the pause may have brought units onto the map or set up guns.
    unitPlaces.step(0);
    unitRenderer.turnGunsAtOnce();
  }
  if (const Unit* unit = battle.units().find(followed)) eye.jumpTo(unitPlaces.of(*unit));
  unitPlaces.setInterpolation(float(std::min(behindMs / STEP_MS, 1.)));
  marks.step(elapsed);
  drawFrame();
  timed(options.stopwatch, "fog of war", [&] { fog.step(elapsed, eye.view()); });
  if (options.stopwatch) options.stopwatch->round();
}

void Field::advance() {
  unitPlaces.savePositions();
  battle.step();
  hear();
  if (stepped) stepped();
}

void Field::hear() {
  const engine::Rect view = eye.view();
  for (const battle::Event& event : battle.events()) {
    unitRenderer.hear(event);
    landscape.hear(event);
    effects.hear(event, view);
    input.hear(event);
    officer.hear(event);
    if (debugOverlay) debugOverlay->hear(event);
    events.send(event);
  }
  officer.endStep();
  input.updateSelection();
  const bool flying = !battle.air().planes().empty() && !battle.referee().isStopped();
  if (flying && !planes.active()) planes = context.sounds.loop(*this, "plane-loop");
  if (!flying) planes.cancel();
}

void Field::pointAt(Vec at) {
  ++arrowChangeCount;
  auto& pointer = pointers.add<MapPointer>();
  pointer.place(at);
  pointer.eachFrame([this, &pointer](engine::Ms) {
    constexpr float ONE_COLUMN = 130;  // MapPointer itself leaves room for one column of squads' buttons
    engine::Rect view = eye.view();
    view.width -= std::max(0.f, coveredRight - ONE_COLUMN) / eye.zoom();
    view.height -= coveredBottom / eye.zoom();
    pointer.update(view);
  });
  pointer.every(LOOK_PERIOD, [this, &pointer](int) {
    bool isFight = false;
    for (const Unit& unit : battle.units())
      if ((unit.target || unit.seenMs > 0) && !unit.isInside() && unitPlaces.shows(unit))
        isFight = isFight || pointer.covers(unitPlaces.of(unit));
    pointer.setFaint(isFight && !isPaused);  // in a pause or lesson, the arrows matter more than the fight
  });
}

void Field::pointAt(const std::vector<PointedPlace>& places) {
  if (pointers.count() != int(places.size())) {
    hidePointers();
    for (const PointedPlace& place : places) pointAt(toVec(place.at));
  }
  for (std::size_t i = 0; i < places.size(); ++i) {
    auto& pointer = static_cast<MapPointer&>(pointers.child(int(i)));
    pointer.place(toVec(places[i].at));
    pointer.showMedal(places[i].isForStar);
  }
}

bool Field::touched(const engine::Touch& touch) {
  if (touch.phase == engine::Touch::began) {
    // Ignores other fingers while one drags. A thumb that only rests on the screen drags the map a little, too.
    constexpr engine::Ms RESTS = 300;
    if (finger >= 0 && dragging && (held || app().now() - lastDrag < RESTS)) return true;
    finger = touch.id;
    dragging = false;
    wayOfOther = {};
    eye.touched();
    return true;
  }
  if (touch.id != finger) {
    wayOfOther = wayOfOther + touch.step;
    return true;
  }
  if (touch.phase == engine::Touch::moved) {
    if (!dragging && std::abs(touch.travel.x) <= DRAG_START && std::abs(touch.travel.y) <= DRAG_START)
      return true;
    if (!dragging) {
      dragging = true;
      app().input.focus(touch.id, *this);  // the drag continues when the finger moves over buttons
      const PickedTarget target = picker.under(map.toLocal(touch.start));
      if (dragged && dragged(target, map.toLocal(touch.at), false)) held = target;
    }
    constexpr float TREMOR = 2;  // units of the screen between two events
    if (std::hypot(touch.step.x, touch.step.y) > TREMOR) lastDrag = app().now();
    if (held)
      dragged(*held, map.toLocal(touch.at), false);
    else
      eye.drag(touch.step, app().now());
    return true;
  }
  if (held) dragged(*std::exchange(held, {}), map.toLocal(touch.at), true);
  // In a pinch, one finger may stay in place. It gives no order. A thumb that rests on the screen moves less.
  constexpr float PINCH = 30;
  const bool tap =
      touch.phase == engine::Touch::ended && !dragging && std::hypot(wayOfOther.x, wayOfOther.y) <= PINCH;
  if (dragging) eye.release(app().now());
  finger = -1;
  dragging = false;
  if (!tap || !isCommanded || followArrow(map.toLocal(touch.at))) return true;
  input.tap(map.toLocal(touch.at));
  // A second tap on a unit selects its squad. It mustn't press a button that now covers the unit.
  if (!app().input.reaches(*this, touch.at)) kit::ignoreRepeatedTaps(app(), 700);
  return true;
}

// Newcomers tap the arrow itself, also if it points beyond the screen. Then the camera shows them the place. But if
// the player has selected units, the tap may be an order.
bool Field::followArrow(Vec tap) {
  const PickedTarget under = picker.under(tap);
  const bool isOrder = !input.unitsToOrder().empty() || input.mode().kind != TapMode::none;
  if ((isOrder && !areArrowsTaught) || under.unit || answerTap(battle, {}, {}, under).select) return false;
  // A tap this near to a place that is visible is for this place, not for an arrow beside it.
  constexpr float SHOWN = 150;
  const MapPointer* tapped = nullptr;
  for (int i = 0; i < pointers.count(); ++i) {
    const auto& pointer = static_cast<const MapPointer&>(pointers.child(i));
    if (!pointer.isAtEdge() && std::hypot(tap.x - pointer.x, tap.y - pointer.y) < SHOWN) return false;
    if (pointer.isAtEdge() && pointer.covers(tap) && !tapped) tapped = &pointer;
  }
  if (!tapped) return false;
  eye.glideTo({tapped->x, tapped->y});
  kit::ignoreRepeatedTaps(app());  // the second tap of a double tap would stop the camera and give an order
  return true;
}

void Field::showTap(core::MapPoint at) { marks.put(toVec(at), TapAnswer::Mark::partner); }

// --- drawing

void Field::drawFrame() {
  engine::Rect view = eye.view();
  if (shake > 0.2f) {
    const auto away = [&] { return std::sin(float(time) * 0.09f + shake) * shake; };
    below.x = above.x = fogLayer.x = ground.x = floor.x = away();
    below.y = above.y = fogLayer.y = ground.y = floor.y = away() * 0.6f;
  } else if (below.x != 0 || below.y != 0) {
    for (engine::Node* layer :
         std::initializer_list<engine::Node*>{&below, &above, &fogLayer, &ground, &floor})
      layer->place({});
  }

  if (time - lastLook > LOOK_PERIOD) {
    lastLook = time;
    inSight.clear();
    for (const Unit& unit : battle.units()) {
      if (unit.isInside() || (unit.side != Side::own && !unitPlaces.shows(unit))) continue;
      inSight.push_back({unitPlaces.of(unit), unit.type->infantry() ? 0 : TO_THE_ENDS});
    }
    landscape.lookThrough(inSight, view);
  }

  fogLayer.visible = showsSigns;
  below.clear();
  landscape.drawLow(below, view);
  unitRenderer.drawLow(below, view);
  if (showsSigns) unitRenderer.drawRings(below, view);
  unitRenderer.drawWrecks(below, view);
  const std::size_t sorted = below.size();
  landscape.drawSorted(below, view);
  unitRenderer.drawSorted(below, view);
  effects.drawSorted(below);
  if (drawStanding) drawStanding(below);
  timed(options.stopwatch, "resort", [&] { below.sortFrom(sorted); });
  landscape.drawUpper(below, view);

  above.clear();
  marks.draw(above);
  if (showsSigns) {
    unitRenderer.drawBars(above, view);
    landscape.drawBars(above, view);
  }
  effects.drawUpper(above);
  planeRenderer.draw(above);
  if (showsSigns) effects.drawNumbers(above);
}

}
