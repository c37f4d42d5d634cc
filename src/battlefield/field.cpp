#include "battlefield/field.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>

#include "battle/air_support.h"
#include "battle/facing.h"
#include "battle/map.h"
#include "battle/numbers.h"
#include "battle/paths.h"
#include "battle/setup.h"
#include "battle/unit_type.h"
#include "battle/units.h"
#include "battlefield/actions.h"
#include "battlefield/controls.h"
#include "battlefield/map_pointer.h"
#include "battlefield/sketches.h"
#include "engine/diagnostics.h"
#include "kit/overlays.h"
#include "kit/tutor.h"
#include "player/player.h"

namespace battlefield {

using battle::Side, battle::Unit, battle::UnitId;
using Mark = TapAnswer::Mark;

namespace {
constexpr double FRAME = 1000.0 / 60;
constexpr double LONGEST = 100;  // ms of a frame; a picture that moved on by more would jump
constexpr double MOST_LOST = 60'000;
constexpr int MOST_STEPS = 30;    // of the battle in one frame
constexpr float DRAG_START = 10;  // a finger that moved so far drags the map
constexpr float BESIDE_TRENCH = 32;
constexpr double TAP_PAUSE = 500;  // between two orders by tapping the map
constexpr double MARK_MS = 1500;
constexpr double LOOK_PERIOD = 200;  // how often it is checked who hides behind a house
constexpr float TO_THE_ENDS = 34;    // from a vehicle's middle toward its ends
constexpr const char* WHOLE_FRAME = "full scene frame";

template <class Work>
void timed(engine::Stopwatch* watch, const char* name, Work work) {
  if (watch) watch->start(name);
  work();
  if (watch) watch->end(name);
}
}

Field::Field(engine::Parent parent, kit::Context& context, battle::Battle& battle, FieldOptions given)
    : Group(parent),
      battle(battle),
      context(context),
      options(std::move(given)),
      map(add<Group>()),
      ground(map.add<Group>()),
      floor(map.add<Group>()),
      shelf(map.add<Group>()),
      stamps(shelf),
      below(map.add<Canvas>()),
      fogLayer(map.add<Group>()),
      above(map.add<Canvas>()),
      signs(map.add<Group>()),
      pointers(map.add<Group>()),
      troops(battle, context.player.dict, stamps),
      landscape(battle, stamps, ground),
      effects(battle, troops, stamps, context.sounds),
      fog(fogLayer, battle.rules().fog ? &battle.vision() : nullptr, battle.map().width(),
          battle.map().height(), options.fog),
      sky(battle, troops, stamps),
      marks(battle, stamps),
      eye(map, battle.map().width(), battle.map().height()) {
  effects.shaken = [this](Vec at, float strength) {
    const engine::Rect view = eye.view();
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
    if (unit.side == Side::own && unit.obeysPlayer()) last = &unit;
  const auto& spawn = battle.map().level().spawn;
  if (last)
    eye.jumpTo(toVec(last->at));
  else if (!spawn.empty())  // an army of planes
    eye.jumpTo(toVec(core::centre(spawn[spawn.size() / 2])));
  if (!context.sketches.empty()) sketches = &map.add<Sketches>(*this, context.sketches);
  advance(FRAME);  // so that the first picture knows what the army sees
  troops.step(1000);
  onTouch([this](const engine::Touch& touch) { return touched(touch); });
  every(1000, [this](int) {
    if (!isPaused && isCommanded) explainDark();
  });
}

void Field::run(engine::Ms elapsed) {
  if (options.watch) {  // from frame to frame, with all that others do between them
    options.watch->end(WHOLE_FRAME);
    options.watch->start(WHOLE_FRAME);
  }
  const double lost = options.keepsPace ? std::clamp(elapsed - LONGEST, 0., MOST_LOST) : 0;
  elapsed = std::min(elapsed, LONGEST);
  eye.step(elapsed);
  time += elapsed;
  // Time may stand while orders are planned: then ways are found, and nobody moves.
  const bool isPlanned = isPaused && battle.rules().servePathsWhilePaused;
  if (isPlanned) advance(0);
  if (!isPaused) debt += elapsed + lost;
  if (isPaused) planes.cancel();  // heard again as soon as they move
  for (int steps = 0; debt >= FRAME && steps < MOST_STEPS; debt -= FRAME, ++steps) advance(FRAME);
  if (!isPaused || isPlanned) {
    troops.step(elapsed);
    landscape.step(elapsed);
    effects.step(elapsed);
    sky.step(elapsed);
  } else {
    troops.step(0);  // who is selected
  }
  if (const Unit* unit = battle.units().find(followed)) eye.jumpTo(troops.place(*unit));
  troops.setPart(float(std::min(debt / FRAME, 1.)));
  marks.step(elapsed);
  draw();
  timed(options.watch, "fog of war", [&] { fog.step(elapsed, eye.view()); });
  if (options.watch) options.watch->round();
}

void Field::advance(double ms) {
  troops.beforeStep();
  battle.step(ms);
  hear();
  if (ms > 0 && stepped) stepped();
}

// Of those who were sent together; some may still wait for their way.
bool Field::goesNobody(const battle::event::NoWay& none) const {
  const std::vector<UnitId> all = called();
  const auto goes = [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return id != none.unit && unit &&
           (unit->way || std::ranges::find(battle.paths().orders(), id, &battle::PathOrder::unit) !=
                             battle.paths().orders().end());
  };
  return std::ranges::find(all, none.unit) != all.end() && std::ranges::none_of(all, goes);
}

void Field::hear() {
  const engine::Rect view = eye.view();
  bool lost = false;
  for (const battle::Event& event : battle.events()) {
    troops.hear(event);
    landscape.hear(event);
    effects.hear(event, view);
    if (auto out = std::get_if<battle::event::SetOut>(&event)) {
      const Unit* unit = battle.units().alive(out->unit);
      const auto goal = unit && unit->way ? unit->way->goal() : std::nullopt;
      const std::vector<UnitId> all = called();
      if (goal && std::find(all.begin(), all.end(), unit->id) != all.end()) {
        auto at = core::centre(*goal);
        marks.putUnit(toVec({at.x + unit->way->lane.x, at.y + unit->way->lane.y}));
      }
    }
    if (auto none = std::get_if<battle::event::NoWay>(&event); none && goesNobody(*none))
      marks.put(toVec(core::centre(none->to)), Mark::deny, MARK_MS);
    if (auto refused = std::get_if<battle::event::OrderRefused>(&event);
        refused && (refused->side == Side::own || battle.rules().bothSidesObey))
      refuse();
    const auto* died = std::get_if<battle::event::UnitDied>(&event);
    if (const Unit* unit = died ? battle.units().find(died->unit) : nullptr; unit && unit->side != Side::own)
      fallen = {toVec(unit->at), time};
    if (std::holds_alternative<battle::event::UnitDied>(event) ||
        std::holds_alternative<battle::event::UnitLeft>(event))
      lost = true;
    if (auto gone = std::get_if<battle::event::PlaneGone>(&event);
        gone && gone->origin == battle::Origin::local)
      flown[gone->kind] |= !gone->shotDown;
    if (sketches) sketches->hear(event);
    if (heard) heard(event);
  }
  tellOfPlanes();
  const bool isLess =
      lost && std::erase_if(troops.selected, [&](UnitId id) { return !battle.units().alive(id); });
  const bool isOut = std::erase_if(leaving, [&](UnitId id) {  // and goes on hearing what its squad hears
    const Unit* unit = battle.units().alive(id);
    if (unit && unit->selectable()) troops.selected.push_back(id);
    return !unit || !unit->getsOut();
  });
  if ((isLess || isOut) && selectionChanged) selectionChanged();
  orderedAt.reset();
  const bool flying = !battle.air().planes().empty();
  if (flying && !planes.active()) planes = context.sounds.loop(*this, "plane-loop");
  if (!flying) planes.cancel();
}

// Of those that he has called: else he waits for them, or for their men.
void Field::tellOfPlanes() {
  std::erase_if(flown, [this](const auto& kind) {
    const auto isOne = [&](const battle::Plane& plane) {
      return plane.origin == battle::Origin::local && plane.type->id == kind.first;
    };
    if (std::ranges::any_of(battle.air().planes(), isOne)) return false;
    if (!kind.second) sayThen("planes_shot_down", 3500);
    return true;
  });
}

// What can't be done is said where the finger was, or by the officer when it was on a button.
void Field::refuse() {
  if (orderedAt)
    marks.put(*orderedAt, Mark::deny, MARK_MS);
  else
    app().stage().add<kit::Hint>(context, context.texts["no_enemy_in_sight"]);
}

void Field::say(const char* text, engine::Ms reading, std::optional<Vec> about) {
  if (hint) return;
  if (!about) about = orderedAt;
  const bool isAbove = about && onGround().toScreen(*about).y < app().stage().height / 2;
  hint = advise(*this, context, context.texts[text], reading, isAbove);
}

void Field::sayThen(const char* text, engine::Ms reading, std::optional<Vec> about) {
  constexpr engine::Ms SOON = 500;
  waiting.cancel();  // what has happened since is truer
  if (battle.over()) return;
  if (!about) about = orderedAt;
  if (!hint && !context.tutor.isBusy()) return say(text, reading, about);
  waiting = after(SOON, [this, text, reading, about] { sayThen(text, reading, about); });
}

// A button is what a player misses who sends guns and dug-in tanks again and again.
void Field::explainStay(bool isAttack) {
  constexpr double READING = 3500;
  std::vector<const Unit*> units;
  for (UnitId id : troops.selected)
    if (const Unit* unit = battle.units().alive(id)) units.push_back(unit);
  for (const ActionButton& button : chooseActions(units)) {
    const char* reason = button.action == Action::transport ? "guns_are_ready"
                         : button.action == Action::move    ? "tanks_are_dug_in"
                                                            : nullptr;
    if (reason) say(isAttack ? "target_out_of_reach" : reason, READING);
  }
}

// What he means may lie beside it, or behind a house.
void Field::explainPlace(const Touched& place, Vec at) {
  constexpr double READING = 3500;
  const bool isRuin = place.building && battle.map().building(place.building).isDestroyed;
  const Unit* first = battle.units().alive(called().front());
  if (!isRuin && first && first->type->infantry()) return;  // the house is full
  say(isRuin           ? "ruins_are_closed"
      : place.building ? "houses_for_infantry"
                       : "trenches_for_infantry",
      READING, at);
}

// Who finds no place in the trench goes on with what he did.
void Field::explainFull(battle::TrenchId trench, Vec at) {
  constexpr double READING = 3500;
  const auto isLeft = [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return unit && unit->type->infantry() && unit->trench != trench;
  };
  if (std::ranges::any_of(troops.selected, isLeft)) say("trench_is_full", READING, at);
}

// Who fires is seen for a moment even where nobody looks. Tanks that leave him alone seem to sleep.
void Field::explainDark() {
  constexpr double READING = 5000;
  const auto isDark = [this](const Unit* enemy) {
    return enemy->alive() && !enemy->hidden() && !enemy->building &&
           battle.vision().shows(Side::own, *enemy) && !battle.vision().sees(Side::own, enemy->cell);
  };
  for (const Unit* tank : battle.units().of(Side::own)) {
    if (!tank->alive() || !tank->obeysPlayer() || !tank->type->vehicle() || tank->way || tank->target)
      continue;
    for (const Unit* enemy : battle.units().of(Side::enemy)) {
      if (!isDark(enemy) || !tank->near(*enemy, tank->type->reach())) continue;
      if (hint || context.tutor.isBusy() || !context.vars.insert("dark_told").second) return;
      return say("enemy_in_dark", READING, toVec(enemy->at));
    }
  }
}

// --- what the player commands

void Field::select(std::vector<UnitId> units) {
  const auto isReady = [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return unit && (unit->selectable() || battle.rules().bothSidesObey);
  };
  leaving.clear();
  std::ranges::remove_copy_if(units, std::back_inserter(leaving), isReady);
  std::erase_if(units, std::not_fn(isReady));
  troops.selected = std::move(units);
  troops.areCalled = false;
  lastTap = -1e9;  // others wait for their first order
  for (UnitId id : troops.selected) troops.pulse(id);
  const auto sails = [&](UnitId id) { return battle.units().find(id)->type->transportShip; };
  marks.docksShown = marks.docksShown && std::ranges::any_of(troops.selected, sails);
  if (selectionChanged) selectionChanged();
}

// Men who jump over the sea come down where ships land theirs: that place has to be seen.
void Field::aimAt(Aim at) {
  const auto jumps = [&](const battle::Wing& wing) {
    return wing.group == at.group && !battle.setup().catalogue->unit(wing.kind)->carries.empty();
  };
  if (at.kind == Aim::airStrike && battle.setup().online.isOnWater)
    marks.docksShown = std::ranges::any_of(battle.air().wings(), jumps);
  else if (aim.kind == Aim::airStrike)
    marks.docksShown = false;
  aim = at;
  troops.areCalled = false;
}

void Field::selectGroup(int group, UnitId leader) {
  std::vector<UnitId> units;
  for (const Unit& unit : battle.units())
    if (unit.group == group && (unit.obeysPlayer() || battle.rules().bothSidesObey) && !unit.ship)
      units.push_back(unit.id);
  std::ranges::stable_partition(units, [&](UnitId id) { return id == leader; });
  select(std::move(units));
  troops.areCalled = true;
}

void Field::order(decltype(battle::Order::what) what) {
  const Unit* first = troops.selected.empty() ? nullptr : battle.units().alive(troops.selected.front());
  const Side side = first && battle.rules().bothSidesObey ? first->side : Side::own;
  const battle::Order order{side, battle::Origin::local, std::move(what)};
  options.give ? options.give(order) : battle.give(order);
}

void Field::point(Vec at) {
  ++arrows;
  auto& pointer = pointers.add<MapPointer>();
  pointer.place(at);
  pointer.eachFrame([this, &pointer](engine::Ms) {
    constexpr float ONE_COLUMN = 130;  // of squads: that much the pointer leaves free by itself
    engine::Rect view = eye.view();
    view.width -= std::max(0.f, coveredRight - ONE_COLUMN) / eye.zoom();
    view.height -= covered / eye.zoom();
    pointer.look(view);
  });
}

void Field::point(const std::vector<Vec>& places) {
  if (pointers.count() != int(places.size())) {
    hidePointers();
    for (const Vec place : places) point(place);
  }
  for (std::size_t i = 0; i < places.size(); ++i) pointers.child(int(i)).place(places[i]);
}

bool Field::touched(const engine::Touch& touch) {
  if (touch.phase == engine::Touch::began) {
    if (finger >= 0 && dragging) return true;  // a second finger changes nothing
    finger = touch.id;
    dragging = false;
    eye.stop();
    return true;
  }
  if (touch.id != finger) return true;
  if (touch.phase == engine::Touch::moved) {
    if (!dragging && std::abs(touch.travel.x) <= DRAG_START && std::abs(touch.travel.y) <= DRAG_START)
      return true;
    if (!dragging) {
      dragging = true;
      app().input.focus(touch.id, *this);  // the finger may now cross buttons
      const Touched from = under(map.toLocal(touch.start));
      if (drawn && drawn(from, map.toLocal(touch.at), false)) held = from;
    }
    if (held)
      drawn(*held, map.toLocal(touch.at), false);
    else
      eye.drag(touch.step, app().now());
    return true;
  }
  if (held) drawn(*std::exchange(held, {}), map.toLocal(touch.at), true);
  const bool tap = touch.phase == engine::Touch::ended && !dragging;
  if (dragging) eye.release(app().now());
  finger = -1;
  dragging = false;
  if (tap && isCommanded) tapped(map.toLocal(touch.at));
  return true;
}

Touched Field::under(Vec at) const {
  Touched touched;
  touched.cell = core::cellAt(toMapPoint(at));
  touched.dock = marks.dockUnder(at);
  if (touched.dock) return touched;
  if (const Unit* unit = troops.under(at)) {
    touched.unit = unit->id;
    return touched;
  }
  touched.building = landscape.under(at);
  if (touched.building) return touched;
  // It is narrower than a finger: men who are sent beside it mean it.
  const Unit* first = troops.selected.empty() ? nullptr : battle.units().alive(troops.selected.front());
  float best = first && first->type->infantry() ? BESIDE_TRENCH : 0;
  for (const battle::Trench& trench : battle.map().trenches())
    for (const battle::TrenchCell& place : trench.cells) {
      const Vec way = toVec(core::centre(place.cell)) - at;
      const float away = place.cell == touched.cell ? 0 : std::hypot(way.x, way.y);
      if (away <= best) best = away, touched.trench = trench.id;
    }
  return touched;
}

namespace {
// Nothing on that cell can be seen.
bool hides(const battle::Building& house, core::Cell cell) {
  const core::Cell corner = house.level->corner;
  const auto& base = house.level->base;
  if (house.isDestroyed || base.empty() || cell.x > corner.x || cell.y > corner.y) return false;
  const auto column = [](core::Cell one) { return one.x - one.y; };
  const auto [left, right] = std::ranges::minmax(base, {}, column);
  return column(cell) >= column(left) && column(cell) <= column(right);
}
}

std::vector<UnitId> Field::called() const {
  std::vector<UnitId> units = troops.selected;
  for (const UnitId id : leaving)
    if (const Unit* unit = battle.units().alive(id); unit && unit->getsOut()) units.push_back(id);
  return units;
}

TapAnswer Field::answer(const Touched& place) const {
  TapAnswer answer = answerTap(battle, troops.selected, aim, place);
  const std::vector<UnitId> units = called();
  if (answer.select || units.size() == troops.selected.size()) return answer;
  const bool isOnOne = !place.unit && std::ranges::any_of(leaving, [&](UnitId id) {
    const Unit* unit = battle.units().alive(id);
    return unit && std::abs(unit->cell.x - place.cell.x) <= 1 && std::abs(unit->cell.y - place.cell.y) <= 1;
  });
  return isOnOne ? answer : answerTap(battle, units, aim, place);  // he wants to select it, and can't
}

// Who isn't let in stays, but a finger at the edge means the ground there. Rubble covers less of it than the house
// has done.
std::optional<core::Cell> Field::beside(const Touched& place, Vec at) const {
  constexpr float EDGE = 12, RUBBLE = 26;
  const battle::BattleMap& map = battle.map();
  const battle::Building* house = place.building ? &map.building(place.building) : nullptr;
  const float edge = house && house->isDestroyed ? RUBBLE : EDGE;
  const core::MapPoint here = toMapPoint(at);
  for (const float x : {0.f, edge, -edge})
    for (const float y : {0.f, edge, -edge}) {
      const core::Cell cell = core::cellAt({here.x + x, here.y + y});
      if (map.passable(cell) && !map.is(cell, battle::TRENCH) && !(house && hides(*house, cell))) return cell;
    }
  return {};
}

// The tap was meant for him, and came too late: nobody drives his rockets to a burning tank.
bool Field::wasPrey(Vec at) const {
  constexpr float CLOSE = 60;
  constexpr double LATE = 3000;
  const Unit* first = troops.selected.empty() ? nullptr : battle.units().alive(troops.selected.front());
  return first && first->type->firesAtCells() && !battle.rules().bothSidesObey && time - fallen.time < LATE &&
         std::hypot(at.x - fallen.at.x, at.y - fallen.at.y) < CLOSE;
}

// Nobody drives his rockets among enemies: on the ground close to one a tap means him. From one who is too near to be
// fired at they may flee.
const Unit* Field::preyBeside(Vec at) const {
  constexpr float CLOSE = 110;  // he drives on while the finger comes
  const Unit* first = troops.selected.empty() ? nullptr : battle.units().alive(troops.selected.front());
  if (!first || !first->type->firesAtCells() || battle.rules().bothSidesObey) return nullptr;
  const Unit* enemy = troops.under(at, CLOSE);
  const float nearest = first->type->gun.range * battle::LONG_RANGE_ARTILLERY_BUFFER_ZONE;
  return enemy && battle::screenDistance(first->at, enemy->at) >= nearest ? enemy : nullptr;
}

void Field::showTap(core::MapPoint at) { marks.put(toVec(at), Mark::partner, MARK_MS); }

namespace {
bool isRefusal(const battle::Event& event) {
  return std::holds_alternative<battle::event::OrderRefused>(event);
}
}

void Field::tapped(Vec at) {
  Touched touched = under(at);
  if (picked && picked(touched)) return;
  TapAnswer answer = this->answer(touched);
  const bool isRefused = answer.mark == Mark::deny && !answer.order;
  if (const auto ground = isRefused ? beside(touched, at) : std::nullopt) {
    touched = {.cell = *ground};
    answer = this->answer(touched);
  }
  if (answer.order && std::holds_alternative<battle::order::Move>(*answer.order)) {
    if (const Unit* enemy = preyBeside(at)) {
      touched = {.unit = enemy->id, .cell = touched.cell};
      answer = this->answer(touched);
    } else if (wasPrey(at)) {
      return marks.put(at, Mark::deny, MARK_MS);
    }
  }
  if (answer.order || !answer.select) {  // a nervous double tap is one order
    if (time - lastTap < TAP_PAUSE) return;
    lastTap = time;
  }
  if (pointed) pointed(toMapPoint(at));
  const bool isInVain = !answer.order && !answer.select && aim.kind == Aim::none && troops.selected.empty();
  if (isInVain && tappedInVain) tappedInVain();
  context.sounds.play("button-1");
  if (answer.stopSelected) order(battle::order::Stop{troops.selected});
  if (touched.building) landscape.pulse(touched.building);
  if (answer.order) {
    if (auto attack = std::get_if<battle::order::AttackUnit>(&*answer.order)) troops.target(attack->target);
    // A dark house seems to be empty: words about an attack would betray who sits in it.
    const bool isAttack = answer.mark == Mark::attack,
               isForTrench = std::holds_alternative<battle::order::EnterTrench>(*answer.order);
    const std::size_t told = battle.events().size();
    order(std::move(*answer.order));
    orderedAt = at;
    troops.areCalled = false;
    const bool isObeyed = std::ranges::none_of(battle.events().subspan(told), isRefusal);
    if (!isObeyed) answer.mark = Mark::deny;
    if (aim.kind == Aim::airStrike)
      for (const battle::Wing& wing : battle.air().wings())
        if (wing.group == aim.group) {  // it could not start
          answer.keepAim = true;
          answer.mark = Mark::deny;
        }
    if (ordered) ordered(isObeyed);
    // Their button is gone, and nothing is seen of them for a while.
    if (aim.kind == Aim::airStrike && !answer.keepAim && context.vars.insert(PLANES_TOLD).second)
      sayThen(PLANES_TOLD, 4000);
    if (answer.mark == Mark::deny) explainStay(isAttack);
    if (isForTrench) explainFull(touched.trench, at);
  } else if (answer.mark == Mark::deny && !called().empty() && (touched.building || touched.trench)) {
    explainPlace(touched, at);
  }
  marks.put(at, answer.mark, MARK_MS);
  if (!answer.keepAim) aim = {};
  if (aim.kind != Aim::airStrike) marks.docksShown = answer.showDocks;  // planes still wait for a tap on one
  if (answer.select) {
    const Unit* unit = answer.select->empty() ? nullptr : battle.units().alive(answer.select->front());
    if (unit && groupTapped) groupTapped(unit->group);
    if (unit && answer.wholeGroup && unit->group)
      selectGroup(unit->group, unit->id);
    else
      select(std::move(*answer.select));
  } else if (answer.order && selectionChanged) {
    selectionChanged();
  }
}

// --- the picture

void Field::draw() {
  engine::Rect view = eye.view();
  if (shake > 0.2f) {
    const auto away = [&] { return std::sin(float(time) * 0.09f + shake) * shake; };
    below.x = above.x = fogLayer.x = ground.x = floor.x = away();
    below.y = above.y = fogLayer.y = ground.y = floor.y = away() * 0.6f;
    shake *= 0.9f;
  } else if (below.x != 0 || below.y != 0) {
    for (engine::Node* layer :
         std::initializer_list<engine::Node*>{&below, &above, &fogLayer, &ground, &floor})
      layer->place({});
  }

  if (time - lastLook > LOOK_PERIOD) {
    lastLook = time;
    inSight.clear();
    for (const Unit& unit : battle.units()) {
      if (unit.hidden() || (unit.side != Side::own && !troops.shows(unit))) continue;
      const Vec at = troops.place(unit);
      inSight.push_back(at);
      if (!unit.type->infantry())
        inSight.insert(inSight.end(), {at - Vec{TO_THE_ENDS, 0}, at + Vec{TO_THE_ENDS, 0}});
    }
    landscape.lookThrough(inSight, view);
  }

  below.clear();
  landscape.printLow(below, view);
  troops.printLow(below, view);
  troops.printWrecks(below, view);
  const std::size_t sorted = below.size();
  landscape.printSorted(below, view);
  troops.printSorted(below, view);
  effects.printSorted(below);
  if (standing) standing(below);
  timed(options.watch, "resort", [&] { below.sortFrom(sorted); });
  landscape.printUpper(below, view);

  above.clear();
  marks.print(above);
  if (showsBars) {
    troops.printBars(above, view);
    landscape.printBars(above, view);
  }
  effects.printUpper(above);
  sky.print(above);
  if (showsBars) effects.printNumbers(above);
}

}
