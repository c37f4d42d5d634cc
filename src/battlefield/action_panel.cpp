#include "battlefield/action_panel.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/units.h"
#include "battlefield/controls.h"
#include "kit/animations.h"
#include "kit/press.h"
#include "kit/text.h"

namespace battlefield {

using battle::Unit;
namespace order = battle::order;

namespace {
// The pulse of a button while the game waits for the player.
constexpr kit::Swing WAITING{.time = 350, .range = 0.08f};

constexpr float RADIUS = 70;  // of the area that takes taps; that of the ring in the picture is 66

// If the button covers a part of an enemy, a tap on its rim is for this enemy. But the player doesn't see an enemy who
// is wholly behind the button.
struct ActionRing : RoundButton {
  ActionRing(engine::Parent parent, Field& field) : RoundButton(parent, RADIUS), field(field) {}
  bool hit(Vec at) const override {
    constexpr float FINGERTIP = 45, BESIDE = 85;
    const float away = std::hypot(at.x, at.y);
    return RoundButton::hit(at) && (away < FINGERTIP || !(isTarget(at) && isTarget(at * (BESIDE / away))));
  }
  bool isTarget(Vec at) const { return field.input.isTarget(field.onGround().toLocal(toScreen(at))); }
  Field& field;
};
}

AimLine::AimLine(engine::Parent parent, kit::Context& context, const Field& field)
    : Group(parent), context(context), field(field) {
  place({app().stage().width / 2, 150});
  eachFrame([this](engine::Ms) { refresh(); });
}

void AimLine::refresh() {
  const auto fires = [this](battle::UnitId id) {
    const Unit* unit = field.battle.units().alive(id);
    return unit && unit->barrage.on;
  };
  const TapMode::Kind kind = field.input.mode().kind;
  const bool isFiring = kind == TapMode::barrage && std::ranges::any_of(field.input.selected(), fires);
  const std::string_view text = kind == TapMode::none        ? ""
                                : kind == TapMode::hook      ? "aim_at_gun"
                                : isFiring                   ? "fire_elsewhere"
                                : field.input.needsAnchor()  ? "aim_at_anchor"
                                : kind == TapMode::airStrike ? "aim_planes"
                                                             : "aim_at_target";
  const battle::UnitId first =
      field.input.selected().empty() ? battle::UnitId() : field.input.selected().front();
  if (text == shown && first == firstSelected) return;
  shown = text;
  firstSelected = first;
  clear();
  if (isFiring)
    tell(text);
  else if (!text.empty())
    addLine(*this, context.texts[text]);
}

void AimLine::showMessage(const char* text) {
  refresh();
  clear();
  tell(text);
}

void AimLine::tell(std::string_view text) {
  const std::string& words = context.texts[text];
  auto& line = add<Group>();
  addLine(line, words);
  line.to({.alpha = 0}, {.time = 300, .delay = kit::readingTime(words)}, [&line] { line.remove(); });
}

ActionPanel::ActionPanel(engine::Parent parent, kit::Context& context, Field& field)
    : Group(parent), context(context), field(field) {}

bool ActionPanel::isMissedPress(Vec onGround) const {
  constexpr engine::Ms UNSEEN = 1000;
  const Vec at = toLocal(field.onGround().toScreen(onGround));
  const auto isAt = [&](Vec place) { return std::hypot(at.x - place.x, at.y - place.y) < RADIUS; };
  const auto lacksButtons = [this](battle::UnitId id) {
    const Unit* unit = field.battle.units().alive(id);
    return unit && (unit->type->firesAtCells() || unit->type->hasHeavyWeapon || unit->isDiggingIn());
  };
  return app().now() - changedAt < UNSEEN && (isAt(placeOf(1)) || isAt(placeOf(2))) &&
         std::ranges::any_of(field.input.unitsToOrder(), lacksButtons);
}

Vec ActionPanel::placeOf(int tier) const {
  const engine::Stage& stage = app().stage();
  return {115 + controlInsets(stage).left, stage.height - 115 - 135 * float(tier - 1)};
}

engine::Group& ActionPanel::button(std::string_view picture, Vec size, int tier) {
  engine::Group& group = add<ActionRing>(field);
  group.place(placeOf(tier));
  group.add<engine::Picture>("gui/battle/" + std::string(picture), size);
  return group;
}

void ActionPanel::showPlanesButton(const battle::Wing& chosen) {
  wing = chosen;
  isPulsing = false;
  shown.reset();
  clear();
  const battle::Catalogue& catalogue = *field.battle.setup().catalogue;
  const battle::UnitType& plane = *catalogue.unit(chosen.kind);
  const battle::UnitType* passenger = plane.carries.empty() ? nullptr : catalogue.unit(plane.carries.front());
  auto& group = !passenger              ? button("action-airattack", {243, 158}, 1)
                : passenger->infantry() ? button("action-paratrooper", {170, 214}, 1)
                                        : button("action-tank-desant", {170, 214}, 1);
  onQuickPress(context, group, [this, &group] { press(Action::callPlanes, group); });
}

void ActionPanel::refresh() {
  std::vector<const Unit*> units;
  for (battle::UnitId id : field.input.selected())
    if (const Unit* unit = field.battle.units().alive(id)) units.push_back(unit);
  // The planes' button stays until the player sends the planes or selects units.
  if (wing && field.input.unitsToOrder().empty()) {
    const auto& wings = field.battle.air().wings();
    if (std::any_of(wings.begin(), wings.end(), [&](const auto& one) { return one.group == wing->group; })) {
      if (field.officer.suggestsButton() && !std::exchange(isPulsing, true))
        kit::pulse(child(count() - 1), WAITING);
      return;
    }
  }
  if (field.input.mode().kind == TapMode::hook) {
    if (!units.empty()) return;  // a tractor waits for a tap on a gun
    field.input.setMode({});     // it has fallen
  }
  wing.reset();
  // Each squad begins with the first formation, whatever another one was told before.
  const auto called = field.input.unitsToOrder();
  const Unit* leader = called.empty() ? nullptr : field.battle.units().alive(called.front());
  const int now = leader ? leader->group : 0;
  if (std::exchange(squad, now) != now) {
    changedAt = app().now();
    if (std::exchange(formation, 1) != 1) shown.reset();
  }
  auto buttons = chooseActions(units);
  const auto has = [&buttons](Action action) {
    return std::ranges::any_of(buttons, [&](const ActionButton& one) { return one.action == action; });
  };
  // While guns fire at a cell, a tap on the map gives them a new target.
  if (has(Action::stopBarrage)) field.input.setMode({TapMode::barrage});
  if (isAiming && field.input.mode().kind == TapMode::none) shown.reset();
  if (buttons == shown) return showAdvised();
  // The barrage has just ended, but the player may already be tapping a new target. That tap must start a new
  // barrage, not move the guns.
  const bool stayAimed = field.input.mode().kind == TapMode::barrage && has(Action::barrage);
  if (field.input.mode().kind == TapMode::barrage && !has(Action::stopBarrage) && !stayAimed)
    field.input.setMode({});
  build(buttons);
  if (stayAimed) {
    isAiming = true;
    kit::pulse(child(count() - 1), WAITING);
  }
}

// The officer may ask the player to press "the round button". If there are two, he means the first one.
void ActionPanel::showAdvised() {
  const bool isAdvised = field.officer.suggestsButton();
  if (std::exchange(isPulsing, isAdvised) || !isAdvised) return;
  if (shown->size() == 2 && (*shown)[0].action && (*shown)[1].action)
    kit::bounce(child(0), {.time = 350, .range = 0.2f});
}

void ActionPanel::build(const std::vector<ActionButton>& buttons) {
  if (!shown || buttons.size() < shown->size()) changedAt = app().now();
  shown = buttons;
  isAiming = false;
  clear();
  for (const ActionButton& one : buttons) {
    if (!one.action) {
      addFormation(one.tier);
      continue;
    }
    static constexpr std::string_view PICTURES[] = {"mine",  "desant", "hook", "unhook", "transport",
                                                    "shot",  "shot",   "shot", "leave",  "lie",
                                                    "stand", "bury",   "move"};
    static_assert(std::size(PICTURES) == std::size_t(Action::callPlanes), "in the order of the actions");
    const Action action = *one.action;
    const auto size = action == Action::layMine ? Vec{195, 165} : Vec{170, 202};
    auto& group = button("action-" + std::string(PICTURES[std::size_t(action)]), size, one.tier);
    if (one.isIdle) {
      static_cast<engine::Picture&>(group.child(0)).look.saturation = 0;
      onQuickPress(context, group, [this] { field.officer.answer({"trench_protects"}); });
      continue;
    }
    if (action == Action::deploy || action == Action::barrage || action == Action::stopBarrage)
      group.add<engine::Picture>("gui/battle/fire", Vec{131, 88}).place({92, -9});
    if (action == Action::barrage) group.add<engine::Picture>("gui/battle/aim", Vec{50, 50}).place({26, 36});
    if (action == Action::stopBarrage) group.add<engine::Picture>("gui/battle/action-cancel", Vec{99, 102});
    onQuickPress(context, group, [this, action, &group] { press(action, group); });
  }
}

void ActionPanel::addFormation(int tier) {
  const engine::Stage& stage = app().stage();
  auto& group = add<Group>();
  group.place({120 + controlInsets(stage).left, stage.height - 65 - 152 * float(tier - 1)});
  auto& picture = group.add<engine::Picture>("gui/battle/pos" + std::to_string(formation), Vec{172, 102});
  // Some players tap several times to get to another formation, so kit::ignoreRepeatedTaps() would ignore too much.
  constexpr engine::Ms DOUBLE_TAP = 300;
  onQuickPress(context, group, [this, &picture, last = -DOUBLE_TAP]() mutable {
    if (app().now() - last < DOUBLE_TAP) return;
    last = app().now();
    field.input.order(order::SpreadOut{field.input.selected(), formation});
    formation = formation % 3 + 1;
    picture.set("gui/battle/pos" + std::to_string(formation), Vec{172, 102});
  });
}

void ActionPanel::aim(TapMode mode, Group& button) {
  constexpr engine::Ms NERVOUS = 700;  // ignores a second press within this time
  if (field.input.mode().kind == mode.kind) {
    if (app().now() - aimedSince < NERVOUS) return;
    field.input.setMode({});
    kit::ignoreRepeatedTaps(app());  // a second tap would aim again
    if (showMessage) showMessage("aim_called_off");
    return mode.kind == TapMode::airStrike ? showPlanesButton(battle::Wing(*wing)) : refresh();
  }
  field.input.setMode(mode);
  field.officer.expectOrder();
  aimedSince = app().now();
  isAiming = true;
  button.after(200, [&button] { kit::pulse(button, WAITING); });  // after the button's press animation
}

// Howitzers also get ready to be moved, and their squad with them. Rocket launchers only stop: the field guns beside
// them have to go on defending the squad.
void ActionPanel::stopBarrage(const std::vector<battle::UnitId>& units) {
  const auto isHowitzer = [this](battle::UnitId id) {
    const Unit* unit = field.battle.units().alive(id);
    return unit && unit->type->longRange && unit->type->deployable();
  };
  field.input.setMode({});
  if (std::ranges::any_of(units, isHowitzer))
    field.input.order(order::SetDeployed{units, false});
  else
    field.input.order(order::CeaseFire{units});
}

const battle::RaidPlan& ActionPanel::raidOf(const battle::Wing& planes) const {
  return field.battle.setup().catalogue->unit(planes.kind)->raid;
}

// Sends planes that choose their target. Many players now tap a target, as for bombers. "Choose a unit" would sound as
// if the planes hadn't left.
void ActionPanel::sendPlanes(battle::Wing planes) {
  if (!field.input.order(order::AirSupport{planes.group, {}}))
    field.officer.tellOfNoTarget();
  else if (raidOf(planes).task == battle::PlaneTask::hunt)
    field.officer.say("planes_on_their_way");
}

void ActionPanel::press(Action action, Group& button) {
  if (pressed) pressed();
  const bool wasAdvised = field.officer.removeButtonHint();
  const auto units = field.input.selected();
  bool isDone = false;  // true: clears the selection
  switch (action) {
    case Action::layMine:
      field.input.order(order::LayMine{units});
      isDone = true;
      break;
    case Action::disembark:
      field.input.order(order::Disembark{units});
      isDone = true;
      break;
    case Action::hook:
      field.input.setMode({TapMode::hook});
      build({{Action::unhook}});
      kit::pulse(child(count() - 1), WAITING);
      kit::ignoreRepeatedTaps(app());  // a second tap would call off the towing
      return shown.reset();
    case Action::unhook:
      field.input.setMode({});
      field.input.order(order::Unhook{units});
      break;
    case Action::packUp:
      field.input.setMode({});
      field.input.order(order::SetDeployed{units, false});
      break;
    case Action::stopBarrage:
      stopBarrage(units);
      if (!wasAdvised) field.input.rememberStoppedFire();  // else the player wants to move the launchers
      if (showMessage) showMessage("fire_stopped");
      break;
    case Action::deploy:
      field.input.order(order::SetDeployed{units, true});
      break;
    case Action::barrage:
      return aim({TapMode::barrage}, button);
    case Action::leaveBuilding:
      field.input.order(order::LeaveBuilding{units});
      break;
    case Action::lieDown:
    case Action::standUp:
      field.input.order(order::SetLying{units, action == Action::lieDown});
      break;
    case Action::digIn:
      field.input.order(order::Dig{units, true});
      isDone = true;
      break;
    case Action::digOut:
      field.input.order(order::Dig{units, false});
      // The button now disappears, or becomes the button to dig in. The second tap of a double tap would send
      // these tanks to the map cell under the button, or dig in the tanks that are still selected.
      kit::ignoreRepeatedTaps(app(), 700);
      return field.input.select(field.input.unitsToOrder());
    case Action::callPlanes:
      if (!wing) return;
      if (raidOf(*wing).needsTarget()) return aim({TapMode::airStrike, wing->group}, button);
      sendPlanes(*wing);
      break;
  }
  // The button now disappears or does the opposite. The second tap of a double tap would hit the map, or take the
  // order back.
  kit::ignoreRepeatedTaps(app());
  if (!isDone) return refresh();
  field.input.select({});
}

}
