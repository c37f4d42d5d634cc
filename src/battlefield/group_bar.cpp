#include "battlefield/group_bar.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "battle/units.h"
#include "battlefield/controls.h"
#include "battlefield/open_battle.h"
#include "core/lessons.h"
#include "kit/icon.h"
#include "kit/overlays.h"
#include "kit/press.h"
#include "kit/tutor.h"
#include "player/lessons.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace battlefield {

using battle::Side, battle::Unit;
using engine::rgb;

namespace {
constexpr float PORTRAIT = 85, NARROW = 1100;
// When a squad is lost, the buttons below its button could move up. But players remember where each button
// is. So the buttons move only if the call button needs room and nobody has touched the screen for CALM ms. For
// HASTE ms after that, a tap means the button that was there before, because the player aimed at it.
constexpr engine::Ms CALM = 2000, HASTE = 500;
constexpr engine::Ms NEXT_TAP = 400;  // two taps at different places can be this far apart
}

GroupButton::GroupButton(engine::Parent parent, kit::Context& context, int group,
                         std::function<void(GroupButton&)> pressed)
    : Group(parent), group(group), context(context) {
  // A press stops the animations of `control`, but not those of the button, which may be moving.
  auto& control = add<Group>();
  auto& body = control.add<Group>();
  if (app().stage().width <= NARROW) body.scale(0.82f);  // narrow screens have two columns of squads
  bright = &body.add<engine::Picture>("gui/distribution/btn-selected", Vec{117, 119});
  plain = &body.add<engine::Picture>("gui/distribution/btn-def", Vec{117, 119});
  portrait = &body.add<Group>();
  badge = &body.add<engine::Picture>("gui/basescene/count", Vec{35, 37});
  badge->place({36, 34});
  label = &body.add<kit::Label>("", engine::TextStyle{.size = 21, .colour = rgb(0xF8E7AD)});
  label->place({36, 33});
  label->fit(22);
  bright->visible = false;
  onQuickPress(context, control, [this, pressed = std::move(pressed)] { pressed(*this); });
}

void GroupButton::show(int unitKind, int number) {
  badge->visible = label->visible = number > 0;
  if (!number) unitKind = 0;
  if (unitKind != kind) {
    kind = unitKind;
    portrait->clear();
    const auto& row = context.player.dict.units[kind];
    const auto mode = row.family() == core::Family::infantry ? kit::IconMode::pin : kit::IconMode::plain;
    if (kind) portrait->add<engine::Picture>(kit::unitPicture(row, mode), Vec{PORTRAIT, 0});
  }
  if (number != count) {
    label->setText(std::int64_t(count = number));
    unselected = 0;
  }
}

void GroupButton::setUnselected(int number) {
  if (std::exchange(unselected, number) == number) return;
  label->setText((unselected ? std::to_string(count - unselected) + '/' : "") + std::to_string(count));
}

void GroupButton::setChosen(bool is) {
  chosen = is;
  bright->visible = is;
  plain->visible = !is;
  badge->look.hue = is ? -30.f : 0.f;
  label->setColor(is ? rgb(0xFFD801) : rgb(0xF8E7AD));
}

void GroupButton::flash() {
  for (engine::Picture* frame : {plain, bright}) frame->look.tint = {1, 0.25f, 0.2f};
  after(100, [this] {
    for (engine::Picture* frame : {plain, bright}) frame->look.tint = {};
  });
}

Vec GroupBar::place(int index) const {
  const engine::Stage& stage = app().stage();
  const float right = stage.width - controlInsets(stage).right, k = float(index - 1);
  if (stage.width > NARROW) return {right - 67, 70 + 105 * k};  // one column; narrow screens have two
  return {right - 65 - (index % 2 ? 0.f : 89.f), 75 + 68.5f * k};
}

Vec GroupBar::slot(int index) const { return {app().stage().width / 2 - 118 + 118 * float(index), 712}; }

Vec GroupBar::placeOf(int group) const {
  return place(
      1 + int(std::count(shown.begin(), shown.begin() + std::clamp(group - 1, 0, int(shown.size())), true)));
}

GroupBar::GroupBar(engine::Parent parent, kit::Context& context, Field& field, int slots)
    : Group(parent),
      call(add<CallButton>(context, field)),
      context(context),
      field(field),
      strip(add<engine::Box>(Vec{app().stage().width > NARROW ? 130.f : 215.f, app().stage().height},
                             rgb(0, 0))),
      slots(slots) {
  strip.place({app().stage().width - strip.bounds().width / 2, app().stage().height / 2});
  strip.visible = false;
  field.coveredRight = strip.bounds().width + controlInsets(app().stage()).right;
  strip.onTouch([this](const engine::Touch& touch) {
    if (touch.phase == engine::Touch::ended) pressFormer(touch.start);
    return true;
  });
  const auto pressed = [this](GroupButton& button) { press(button); };
  for (int i = 0; i < int(army.size()); ++i) {
    army[std::size_t(i)] = &add<GroupButton>(context, i + 1, pressed);
    army[std::size_t(i)]->place(place(i + 1));
    army[std::size_t(i)]->visible = false;
  }
  const engine::Stage& stage = app().stage();
  for (int i = 0; i < int(reinforcements.size()); ++i) {
    auto& button = *(reinforcements[std::size_t(i)] =
                         &add<GroupButton>(context, core::FIRST_REINFORCEMENT + i, pressed));
    button.place(slot(i));
    button.visible = false;
  }
  if (slots && slots < int(reinforcements.size())) {
    premium = &add<Group>();
    premium->place({reinforcements.back()->x, reinforcements.back()->y});
    if (stage.width <= NARROW) premium->scale(0.82f);
    premium->add<engine::Picture>("gui/distribution/btn-def", Vec{117, 119}).look.saturation = 0;
    premium->add<engine::Picture>("gui/battle/prem-slot", Vec{99, 73}).y = -8;
    auto& word = premium->add<kit::Label>(context.texts["premium"], engine::TextStyle{.size = 20});
    word.y = 35;
    word.fit(96);
    premium->onTouch([](const engine::Touch&) { return true; });
  }
  listen<ReinforcementsBought>([this](const ReinforcementsBought&) {
    call.show(false);
    refresh();
  });
  call.called = [this] { refresh(); };
  refresh();
}

void GroupBar::refresh() {
  isStale = false;
  const auto groups = tally();
  const int shownSquads = showArmy(groups);
  for (std::size_t i = 0; i < reinforcements.size(); ++i) {
    const Tally& tally = groups[core::FIRST_REINFORCEMENT + i];
    const bool isOpen = int(i) < slots;
    reinforcements[i]->visible = tally.count > 0 || isOpen;
    if (tally.count || isOpen) reinforcements[i]->show(tally.kind, tally.count);
  }
  showSelected();
  field.coveredBottom = hasReinforcementButtons() ? REINFORCEMENTS_HEIGHT : 0;
  field.officer.moveAboveControls();
  offerCall(shownSquads > core::MOST_GROUPS_FOR_CALL);
}

GroupBar::Tallies GroupBar::tally() const {
  Tallies groups{};
  std::array<float, std::tuple_size_v<Tallies>> strongest;
  strongest.fill(-1);
  for (const Unit* unit : field.battle.units().of(Side::own)) {
    if (!unit->alive() || !unit->obeysPlayer() || unit->group < 1 || unit->group >= int(groups.size()))
      continue;
    const auto group = std::size_t(unit->group);
    ++groups[group].count;
    if (unit->type->gun.damage > strongest[group]) {
      strongest[group] = unit->type->gun.damage;
      groups[group].kind = unit->type->id;
    }
  }
  for (const battle::Wing& wing : field.battle.air().wings())
    if (wing.group > 0 && wing.group < int(groups.size()))
      groups[std::size_t(wing.group)] = {wing.count, wing.kind};
  // Transport planes on their way keep their place, because their paratroopers will need it.
  for (const battle::Plane& plane : field.battle.air().planes()) {
    if (plane.controller != battle::Controller::local || plane.gone || plane.landingCells.empty() ||
        !core::isReinforcement(plane.group))
      continue;
    Tally& tally = groups[std::size_t(plane.group)];
    if (!tally.count || tally.kind == plane.type->id) tally = {tally.count + 1, plane.type->id};
  }
  return groups;
}

// Shows the buttons of the squads, and returns how many places they take.
int GroupBar::showArmy(const Tallies& groups) {
  int taken = 0;
  for (std::size_t i = 0; i < army.size(); ++i) {
    const Tally& tally = groups[i + 1];
    GroupButton& button = *army[i];
    const bool lived = std::exchange(living[i], tally.count > 0);
    if (living[i]) shown[i] = true;
    if (shown[i]) ++taken;
    if (living[i]) {
      button.show(tally.kind, tally.count);
      const Vec goal = place(taken);
      if (!lived) {
        button.stop();
        button.place(goal);
        button.visible = true;
        button.alpha = 1;
        button.scale(1);
      } else if (button.x != goal.x || button.y != goal.y) {
        button.to({.x = goal.x, .y = goal.y, .scale = 1}, {300});
      }
    } else if (lived) {
      button.setChosen(false);
      button.show(0, 0);
      // The lost squad's button keeps its place, so that the other buttons don't move. In an online battle, the
      // button becomes almost invisible. For another CALM ms, it keeps taps away from the map.
      button.to({.alpha = isOnline ? 0.01f : 0.5f}, {300});
      if (isOnline) button.after(CALM, [this, &button, i] { button.visible = living[i]; });
    }
  }
  return taken;
}

void GroupBar::offerCall(bool isInTheWay) {
  if (isOnline) return;
  const bool isPossible = field.battle.mayReinforce() && !field.battle.over();
  if (isPossible && isInTheWay && !calm.active()) waitForCalm(CALM);
  if (groups() > core::MOST_GROUPS_FOR_CALL) call.explainAbsence();
  if (!isPossible || !isInTheWay) call.show(isPossible);
}

void GroupBar::waitForCalm(engine::Ms time, engine::Ms waited) {
  constexpr engine::Ms PATIENCE = 15'000;  // a player who never pauses needs the call button, too
  calm = after(time, [this, waited = waited + time] {
    const engine::Ms untouched = app().now() - app().input.lastTouch();
    if (untouched < CALM && waited < PATIENCE) return waitForCalm(CALM - untouched, waited);
    closeUp();
  });
}

void GroupBar::closeUp() {
  for (std::size_t i = 0; i < army.size(); ++i)
    if (shown[i] && !living[i])
      army[i]->to({.scale = 0.1f, .alpha = 0}, {300}, [button = army[i]] { button->visible = false; });
  for (std::size_t i = 0; i < army.size(); ++i) placesBefore[i] = placeOf(int(i) + 1);
  shown = living;
  strip.touchWhenHidden = true;
  moving.cancel();
  moving = after(HASTE, [this] { strip.touchWhenHidden = false; });
  refresh();
  strip.toFront();  // also before the call button, which has just taken a squad's place
}

bool GroupBar::hasReinforcementButtons() const {
  return std::any_of(reinforcements.begin(), reinforcements.end(), [](auto* slot) { return slot->visible; });
}

int GroupBar::groups() const { return int(std::ranges::count(living, true)); }

std::optional<int> GroupBar::freeSlot() const {
  for (int i = 0; i < slots; ++i)
    if (reinforcements[std::size_t(i)]->isEmpty()) return core::FIRST_REINFORCEMENT + i;
  return {};
}

bool GroupBar::callUnits(int zone) {
  const auto place = freeSlot();
  const bool areComing = place && field.battle.give({.what = battle::order::CallUnits{zone, *place}});
  if (areComing)
    refresh();
  else
    shakeReinforcements();
  return areComing;
}

void GroupBar::shakeReinforcements() {
  std::vector<Group*> all(reinforcements.begin(), reinforcements.begin() + slots);
  if (premium) all.push_back(premium);
  for (std::size_t i = 0; i < all.size(); ++i) {
    constexpr int JOLTS = 7;
    Group* one = all[i];
    const Vec rest = slot(int(i));  // not the current position: the button may still be shaking
    for (int jolt = 1; jolt <= JOLTS; ++jolt) {
      const float x = float(app().random.whole(1, 10 - jolt)), y = float(app().random.whole(1, 10 - jolt));
      one->to({.x = rest.x + x, .y = rest.y + y}, {.time = 39, .delay = 80.0 * jolt},
              [one, rest] { one->to({.x = rest.x, .y = rest.y}, {39}); });
    }
  }
}

void GroupBar::highlight(int group) {
  for (GroupButton* button : army) button->setChosen(button->group == group);
  for (GroupButton* button : reinforcements) button->setChosen(button->group == group);
}

void GroupBar::showSelected() {
  const std::vector<battle::UnitId> called = field.input.unitsToOrder();
  const auto count = [&](GroupButton* button) {
    int unselected = 0, obeying = 0;
    for (const Unit* unit : field.battle.units().of(Side::own))
      if (unit->group == button->group && unit->alive() && unit->obeysPlayer())
        ++(std::ranges::find(called, unit->id) == called.end() ? unselected : obeying);
    button->setUnselected(obeying ? unselected : 0);
  };
  std::ranges::for_each(army, count);
  std::ranges::for_each(reinforcements, count);
}

void GroupBar::pressFormer(Vec at) {
  constexpr float HALF_BUTTON = 52;
  const auto wasThere = [&](GroupButton* button) {
    const Vec away = at - placesBefore[std::size_t(button->group - 1)];
    return !button->isEmpty() && std::max(std::abs(away.x), std::abs(away.y)) < HALF_BUTTON;
  };
  if (const auto button = std::ranges::find_if(army, wasThere); button != army.end()) press(**button);
}

void GroupBar::press(GroupButton& button) {
  const bool again = button.isChosen() && !field.input.selected().empty();
  field.input.setMode({});
  // The squad may have fallen just now. Then the next tap on the map isn't meant for the squad selected before.
  if (button.isEmpty() && button.group < core::FIRST_REINFORCEMENT) return field.input.select({});
  if (tapped) tapped(button.group);
  highlight(button.group);
  for (const battle::Wing& wing : field.battle.air().wings())
    if (wing.group == button.group) {
      field.input.select({});
      highlight(button.group);
      if (wingChosen) wingChosen(wing);
      return;
    }
  field.input.selectGroup(button.group);
  const auto isBusy = [&](const Unit* unit) { return unit->group == button.group && unit->busy(); };
  if (field.input.unitsToOrder().empty() && std::ranges::any_of(field.battle.units().of(Side::own), isBusy))
    field.officer.answer({"please_wait"}, field.camera().centre());
  if (again) offerView();
}

// Moves the camera to the selected squad if most of its units are out of sight. But players often tap the button
// only to be sure, and then tap the squad's goal at once. So the camera waits for that tap, which would otherwise
// hit another place.
void GroupBar::offerView() {
  constexpr float EDGE = 50;  // who stands closer to the edge of the screen is hardly visible
  engine::Rect view = field.camera().view();
  view.width -= field.coveredRight / field.camera().zoom();  // the squads' buttons cover the right edge
  view = {view.left + EDGE, view.top + EDGE, view.width - 2 * EDGE, view.height - 2 * EDGE};
  const auto isInSight = [&](battle::UnitId id) {
    const Unit* unit = field.battle.units().alive(id);
    return unit && view.contains(toVec(unit->at));
  };
  const auto& units = field.input.selected();
  std::vector<battle::UnitId> hidden;
  std::ranges::remove_copy_if(units, std::back_inserter(hidden), isInSight);
  if (hidden.size() * 2 <= units.size()) return;
  const auto id = hidden[std::size_t(app().random.whole(0, std::int64_t(hidden.size()) - 1))];
  after(NEXT_TAP, [this, id, pressed = app().now()] {
    const Unit* unit = field.battle.units().alive(id);
    if (unit && app().input.lastTouch() <= pressed) field.camera().offer(toVec(unit->at));
  });
}

void GroupBar::hear(const battle::Event& event) {
  namespace is = battle::event;
  call.hear(event);
  if (std::holds_alternative<is::UnitJoined>(event) || std::holds_alternative<is::UnitDied>(event) ||
      std::holds_alternative<is::UnitLeft>(event) || std::holds_alternative<is::PlaneComing>(event) ||
      std::holds_alternative<is::PlaneGone>(event))
    if (!std::exchange(isStale, true)) after(0, [this] { refresh(); });
  if (auto hit = std::get_if<is::UnitHit>(&event))
    if (const Unit* unit = field.battle.units().find(hit->unit);
        unit && unit->side == Side::own && unit->group && unit->obeysPlayer()) {
      for (GroupButton* button : army)
        if (button->group == unit->group && button->visible) button->flash();
      for (GroupButton* button : reinforcements)
        if (button->group == unit->group && button->visible) button->flash();
    }
}

}
