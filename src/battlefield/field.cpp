#include "battlefield/field.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/units.h"
#include "battlefield/map_pointer.h"

namespace battlefield {

using battle::Side, battle::Unit, battle::UnitId;
using Mark = TapAnswer::Mark;

namespace {
constexpr double FRAME = 1000.0 / 60;
constexpr double LONGEST = 100;    // ms that the battle catches up in one frame
constexpr float DRAG_START = 10;   // a finger that moved so far drags the map
constexpr double TAP_PAUSE = 500;  // between two taps that order something to the same place
constexpr float SAME_PLACE = 30;
constexpr double LOOK_PERIOD = 200;  // how often it is checked who hides behind a house
}

Field::Field(engine::Parent parent, kit::Context& context, battle::Battle& battle, FieldOptions given)
    : Group(parent),
      battle(battle),
      context(context),
      options(std::move(given)),
      map(add<Group>()),
      ground(map.add<Group>()),
      shelf(map.add<Group>()),
      stamps(shelf),
      below(map.add<Canvas>()),
      fogLayer(map.add<Group>()),
      above(map.add<Canvas>()),
      pointers(map.add<Group>()),
      troops(battle, context.data.dict, stamps),
      landscape(battle, stamps, ground),
      effects(battle, troops, stamps, context.sounds),
      fog(fogLayer, battle.rules().fog ? &battle.vision() : nullptr, battle.map().width(),
          battle.map().height(), options.fog),
      mapMarks(stamps.sheet("gui/battle/map-marks")),
      unitMark(stamps.picture("gui/battle/unit-mark")),
      pin(stamps.picture("basescene/res-metal")),
      pinShadow(stamps.picture("basescene/pin-shadow")),
      anchorIcon(stamps.picture("icons/anchor")),
      camera(map, battle.map().width(), battle.map().height()) {
  for (char digit = '0'; digit <= '9'; ++digit) digits.push_back(&stamps.text(std::string(1, digit)));
  digits.push_back(&stamps.text("."));
  effects.shaken = [this](Vec at, float strength) {
    const engine::Rect view = camera.view();
    if (view.contains(at)) shake = std::max(shake, strength);
  };

  troops.showsPins = options.sidePins;
  std::vector<int> kinds;
  for (const Unit& unit : battle.units()) kinds.push_back(unit.type->id);
  for (const auto& event : battle.setup().script)
    for (const auto& entry : event.units) kinds.push_back(entry.unitId);
  troops.prepare(kinds);

  const Unit* last = nullptr;  // the view opens on the player's army
  for (const Unit& unit : battle.units())
    if (unit.side == Side::own && !unit.computer) last = &unit;
  if (last) camera.jumpTo(toVec(last->at));
  advance();  // so that the first picture knows what the army sees
  troops.step(1000);
  onTouch([this](const engine::Touch& touch) { return touched(touch); });
}

void Field::run(engine::Ms elapsed) {
  elapsed = std::min(elapsed, LONGEST);
  camera.step(elapsed);
  time += elapsed;
  if (!isPaused) {
    for (debt += elapsed; debt >= FRAME; debt -= FRAME) advance();
    troops.step(elapsed);
    landscape.step(elapsed);
    effects.step(elapsed);
  }
  troops.setPart(float(debt / FRAME));
  for (MapMark& mark : marks) mark.age += float(elapsed), mark.left -= float(elapsed);
  std::erase_if(marks, [](const MapMark& mark) { return mark.left <= 0; });
  draw();
  fog.step(elapsed, camera.view());
}

void Field::advance() {
  troops.beforeStep();
  battle.step(FRAME);
  hear();
  if (stepped) stepped();
}

void Field::hear() {
  const engine::Rect view = camera.view();
  bool lost = false;
  for (const battle::Event& event : battle.events()) {
    troops.hear(event);
    landscape.hear(event);
    effects.hear(event, view);
    if (auto out = std::get_if<battle::event::SetOut>(&event)) {
      const Unit* unit = battle.units().alive(out->unit);
      const auto goal = unit && unit->way ? unit->way->goal() : std::nullopt;
      const auto& all = troops.selected;
      if (goal && std::find(all.begin(), all.end(), unit->id) != all.end()) {
        auto at = core::centre(*goal);
        marks.push_back(
            {Mark::move, toVec({at.x + unit->way->lane.x, at.y + unit->way->lane.y}), 1400, 0, true});
      }
    }
    if (std::holds_alternative<battle::event::UnitDied>(event) ||
        std::holds_alternative<battle::event::UnitLeft>(event))
      lost = true;
    if (heard) heard(event);
  }
  if (lost && std::erase_if(troops.selected, [&](UnitId id) { return !battle.units().alive(id); }) &&
      selectionChanged)
    selectionChanged();
  const bool flying = !battle.air().planes().empty();
  if (flying && !planes.active()) planes = context.sounds.loop(*this, "plane-loop");
  if (!flying) planes.cancel();
}

// --- what the player commands

void Field::select(std::vector<UnitId> units) {
  std::erase_if(units, [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return !unit || (!unit->selectable() && !battle.rules().bothSidesObey);
  });
  troops.selected = std::move(units);
  for (UnitId id : troops.selected) troops.pulse(id);
  if (selectionChanged) selectionChanged();
}

void Field::selectGroup(int group) {
  std::vector<UnitId> units;
  for (const Unit& unit : battle.units())
    if (unit.group == group && unit.selectable() && !unit.ship) units.push_back(unit.id);
  select(std::move(units));
}

void Field::order(decltype(battle::Order::what) what) {
  const battle::Order order{Side::own, battle::Origin::local, std::move(what)};
  options.give ? options.give(order) : battle.give(order);
}

void Field::mark(Vec at, Mark kind, double ms) {
  if (kind != Mark::none) marks.push_back({kind, at, float(ms)});
}

void Field::point(Vec at) { pointers.add<MapPointer>().place(at); }

bool Field::touched(const engine::Touch& touch) {
  if (touch.phase == engine::Touch::began) {
    if (finger >= 0 && dragging) return true;  // a second finger changes nothing
    finger = touch.id;
    dragging = false;
    camera.stop();
    return true;
  }
  if (touch.id != finger) return true;
  if (touch.phase == engine::Touch::moved) {
    if (!dragging && std::abs(touch.travel.x) <= DRAG_START && std::abs(touch.travel.y) <= DRAG_START)
      return true;
    if (!dragging) {
      dragging = true;
      app().input.focus(touch.id, *this);  // the finger may now cross buttons
    }
    camera.drag(touch.step, app().now());
    return true;
  }
  const bool tap = touch.phase == engine::Touch::ended && !dragging;
  if (dragging) camera.release(app().now());
  finger = -1;
  dragging = false;
  if (tap && isCommanded) tapped(map.toLocal(touch.at));
  return true;
}

Touched Field::under(Vec at) const {
  Touched touched;
  touched.cell = core::cellAt(toMapPoint(at));
  if (docksShown)
    for (const core::Cell dock : battle.map().level().docks) {
      const Vec foot = toVec(core::centre(dock));
      if (std::abs(at.x - foot.x) < 56 && at.y < foot.y + 30 && at.y > foot.y - 130) {
        touched.dock = dock;
        return touched;
      }
    }
  if (const Unit* unit = troops.under(at)) {
    touched.unit = unit->id;
    return touched;
  }
  touched.building = landscape.under(at);
  if (!touched.building && battle.map().is(touched.cell, battle::TRENCH))
    for (const battle::Trench& trench : battle.map().trenches())
      for (const battle::TrenchCell& place : trench.cells)
        if (place.cell == touched.cell) touched.trench = trench.id;
  return touched;
}

void Field::tapped(Vec at) {
  if (ordered) ordered();
  const Touched touched = under(at);
  TapAnswer answer = answerTap(battle, troops.selected, aim, touched);
  if (answer.order) {
    // A nervous double tap is one order; two places in a row are two.
    const bool same =
        !marks.empty() && std::hypot(marks.back().at.x - at.x, marks.back().at.y - at.y) < SAME_PLACE;
    if (same && time - lastTap < TAP_PAUSE) return;
    lastTap = time;
  }
  context.sounds.play("button-1");
  if (answer.stopSelected) order(battle::order::Stop{troops.selected});
  if (touched.building) landscape.pulse(touched.building);
  if (answer.order) {
    const bool isBarrage = std::holds_alternative<battle::order::AttackCell>(*answer.order);
    if (auto attack = std::get_if<battle::order::AttackUnit>(&*answer.order)) troops.target(attack->target);
    order(std::move(*answer.order));
    if (isBarrage) {  // "attack" only where somebody reaches it
      const auto fires = [&](UnitId id) {
        const Unit* unit = battle.units().alive(id);
        return unit && unit->barrage.on && unit->barrage.cell == touched.cell;
      };
      if (std::none_of(troops.selected.begin(), troops.selected.end(), fires)) answer.mark = Mark::deny;
    }
    if (aim.kind == Aim::airStrike)
      for (const battle::Wing& wing : battle.air().wings())
        if (wing.group == aim.group) answer.mark = Mark::deny, answer.keepAim = true;  // it could not start
  }
  mark(at, answer.mark);
  if (!answer.keepAim) aim = {};
  docksShown = answer.showDocks;
  if (answer.select) {
    const Unit* unit = answer.select->empty() ? nullptr : battle.units().alive(answer.select->front());
    if (unit && groupTapped) groupTapped(unit->group);
    if (unit && answer.wholeGroup && unit->group)
      selectGroup(unit->group);
    else
      select(std::move(*answer.select));
  } else if (answer.order && selectionChanged) {
    selectionChanged();
  }
}

// --- the picture

void Field::draw() {
  engine::Rect view = camera.view();
  if (shake > 0.2f) {
    const auto away = [&] { return std::sin(float(time) * 0.09f + shake) * shake; };
    below.x = above.x = fogLayer.x = ground.x = away();
    below.y = above.y = fogLayer.y = ground.y = away() * 0.6f;
    shake *= 0.9f;
  } else if (below.x != 0 || below.y != 0) {
    for (engine::Node* layer : std::initializer_list<engine::Node*>{&below, &above, &fogLayer, &ground})
      layer->place({});
  }

  if (time - lastLook > LOOK_PERIOD) {
    lastLook = time;
    hidden.clear();
    for (const Unit& unit : battle.units())
      if (!unit.hidden() && (unit.side == Side::own || troops.shows(unit)))
        hidden.push_back(troops.place(unit));
    landscape.lookThrough(hidden, view);
  }

  below.clear();
  landscape.printLow(below, view);
  troops.printLow(below, view);
  troops.printWrecks(below, view);
  const std::size_t sorted = below.size();
  landscape.printSorted(below, view);
  troops.printSorted(below, view);
  effects.printSorted(below);
  below.sortFrom(sorted);
  troops.printUpper(below, view);
  landscape.printUpper(below, view);

  above.clear();
  printMarks(above, view);
  troops.printBars(above, view);
  landscape.printBars(above, view);
  effects.printUpper(above);
  printAir(above, view);
  printNumbers(above);
}

void Field::printMarks(Canvas& canvas, const engine::Rect&) {
  for (const MapMark& mark : marks) {
    const float alpha = std::min({1.f, mark.left / 300, mark.age / 60 + 0.3f});
    if (mark.ofUnit) {
      canvas.print({.stamp = &unitMark, .at = mark.at, .scale = {1.3f, 1.3f}, .alpha = alpha});
      continue;
    }
    const int first = mark.kind == Mark::attack ? 1 : mark.kind == Mark::deny ? 8 : 15;
    const int count = mark.kind == Mark::deny ? 6 : 7;
    canvas.print({.stamp = &mapMarks,
                  .frame = first + int(mark.age / 600 * float(count)) % count,
                  .at = mark.at,
                  .alpha = alpha});
  }
  if (!docksShown) return;
  const float bounce = float(std::abs(std::sin(time / 1600 * 3.14159)));
  for (const core::Cell dock : battle.map().level().docks) {
    const Vec at = toVec(core::centre(dock)) + Vec{0, 30};
    const float shadow = 1 - bounce / 2;
    canvas.print({.stamp = &pinShadow, .at = at - Vec{0, 12}, .scale = {shadow, shadow}});
    canvas.print({.stamp = &pin, .at = at - Vec{0, 30 * bounce}, .anchor = {0.5f, 1}});
    canvas.print({.stamp = &anchorIcon, .at = at - Vec{0, 30 * bounce + 86}});
  }
}

void Field::printAir(Canvas& canvas, const engine::Rect&) {
  const auto shadows = battle.air().planes();
  for (const battle::Plane& plane : shadows) {
    if (plane.waitMs > 0) continue;
    const Dress& dress = troops.dress(*plane.type);
    const float size = plane.scout || plane.fighter ? 0.75f : plane.attacking() ? 0.75f : 1.1f;
    canvas.print({.stamp = dress.sheet,
                  .frame = 72 + plane.heading,
                  .at = toVec(plane.at),
                  .scale = {size, size},
                  .alpha = plane.attacking() ? 0.6f : 0.3f});
  }
  for (const battle::Parachute& man : battle.air().parachutes()) {
    const float part = std::clamp(man.fallenMs / battle::Parachute::FALL_MS, 0.f, 1.f);
    const Vec from = toVec(man.from) - Vec{0, 250}, to = toVec(man.to);
    const battle::UnitType* type = battle.setup().catalogue->unit(man.kind);
    const bool tank = type && !type->infantry();
    const float size = std::min(1.f, 0.1f + man.fallenMs / 700) * (tank ? 1 : 0.8f);
    const char* sheet = !type || type->country == 1 ? "vehicles/paratrooper-r"
                        : type->country == 2        ? "vehicles/paratrooper-n"
                                                    : "vehicles/paratrooper-u";
    const Stamp& stamp = tank ? stamps.picture("vehicles/tank-des") : stamps.sheet(sheet);
    canvas.print({.stamp = &stamp,
                  .frame = 1 + int(man.fallenMs / 2000 * 26) % 26,
                  .at = from + (to - from) * part,
                  .scale = {size, size},
                  .rotation = tank ? 2 * float(std::sin(man.fallenMs / 540)) : 0,
                  .anchor = {0.5f, 1}});
  }
  for (const battle::Plane& plane : battle.air().planes()) {
    if (plane.waitMs > 0) continue;
    const Dress& dress = troops.dress(*plane.type);
    // Sways a little, most of the time level.
    const double sway = std::sin(time / 1700 + plane.id.index * 2.1);
    const int bank = std::clamp(3 + int(std::lround(sway * sway * sway * 2.6)), 1, 6);
    const float size = plane.scout || plane.fighter ? 0.75f : plane.attacking() ? 0.75f : 1.1f;
    canvas.print({.stamp = dress.sheet,
                  .frame = 18 * (plane.heading - 1) + 3 * (bank - 1) + 1 + int(time / 50) % 3,
                  .at = troops.place(plane),
                  .scale = {size, size}});
  }
}

// Whole figures first: their hundredths are small, and so are scratches.
void Field::printNumbers(Canvas& canvas) {
  for (const Effects::Number& number : effects.numbers()) {
    char text[24];
    std::snprintf(text, sizeof text, "%.2f", std::floor(number.damage * 100) / 100);
    int length = int(std::strlen(text));
    while (text[length - 1] == '0') --length;  // idle zeros
    if (text[length - 1] == '.') --length;
    const float part = number.age / 1000, size = number.damage >= 100 ? 0.85f
                                                 : number.damage > 0  ? 0.62f
                                                                      : 0.5f;
    struct Glyph {
      const Stamp* stamp;
      float size;
    };
    std::array<Glyph, 24> glyphs;
    float width = 0;
    bool isFraction = false;
    for (int i = 0; i < length; ++i) {
      isFraction |= text[i] == '.';
      glyphs[std::size_t(i)] = {digits[std::size_t(text[i] == '.' ? 10 : text[i] - '0')],
                                isFraction ? size * 0.6f : size};
      width += glyphs[std::size_t(i)].stamp->size.x * glyphs[std::size_t(i)].size;
    }
    Vec at = number.at - Vec{width / 2, 50 * part};
    for (int i = 0; i < length; ++i) {
      const auto [stamp, scale] = glyphs[std::size_t(i)];
      canvas.print(
          {.stamp = stamp, .at = at, .scale = {scale, scale}, .alpha = 1 - part * part, .anchor = {0, 0.8f}});
      at.x += stamp->size.x * scale;
    }
  }
}

}
