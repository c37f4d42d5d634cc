#include "battlefield/standstill.h"

#include <algorithm>
#include <cmath>

#include "kit/events.h"

namespace battlefield {

Standstill::Standstill(engine::Parent parent, kit::Context& context, Field& field, const GroupBar& groups,
                       int mission, bool isPacked, bool hasButton)
    : Group(parent), context(context), field(field), groups(groups), mission(mission), isPacked(isPacked) {
  if (hasButton) {
    button = &add<PauseButton>(context, [this](bool isOn) { pause(isOn); });
    button->place({55 + app().stage().safe.left * 0.75f, 180});
    // He comes back when he has hung up, and goes on when his finger is ready.
    listen<engine::Suspended>([this](const engine::Suspended&) {
      if (isOver || isPaused || isHeld || isCovered) return;
      button->set(true);
      pause(true);
    });
  }
  listen<kit::WindowAction>([this](const kit::WindowAction& window) {
    isCovered = window.action == kit::WindowAction::open;
    setTime();
  });
}

std::vector<Vec> Standstill::goals() const {
  const battle::Goal& goal = field.battle.setup().mission.primary;
  if (!goal.zone) return {};
  const auto middles = field.battle.map().level().middlesOf(goal.zone);
  const auto away = [](core::Cell a, core::Cell b) { return std::hypot(a.x - b.x, a.y - b.y); };
  std::vector<Vec> places;
  for (const core::Cell middle : middles) {
    // Of those that have to be taken, the ones where somebody still resists.
    const auto resists = [&](const battle::Unit* unit) {
      return unit->alive() && field.battle.map().zoneOf(unit->cell) == goal.zone &&
             std::ranges::all_of(middles, [&](core::Cell other) {
               return away(unit->cell, middle) <= away(unit->cell, other);
             });
    };
    if (goal.kind == core::GoalKind::holdZone ||
        std::ranges::any_of(field.battle.units().of(battle::Side::enemy), resists))
      places.push_back(toVec(core::centre(middle)));
  }
  return places;
}

void Standstill::remind() {
  constexpr engine::Ms LONG_ENOUGH = 15'000;
  for (const Vec place : goals()) field.point(place);
  after(LONG_ENOUGH, [this] { field.hidePointers(); });
}

void Standstill::pause(bool isOn) {
  isPaused = isOn;
  setTime();
  if (objectives) objectives->remove();
  const auto places = goals();
  if (!places.empty()) field.hidePointers();
  if (!isOn) return;
  for (const Vec place : places) field.point(place);
  const engine::Stage& stage = app().stage();
  const float above = groups.anyHelp() ? 118 : 0;  // of the reinforcements' buttons
  objectives = add<Objectives>(context, mission, isPacked, 800.f, true);
  objectives->place({218 + stage.safe.left * 0.75f, stage.height - 65 - above});
  if (places.empty()) return;
  objectives->pressed = [this, places] { field.camera().glideTo(places[looked++ % places.size()]); };
}

void Standstill::hold(bool isOn) {
  isHeld = isOn;
  if (button) button->visible = !isOn;
  setTime();
}

void Standstill::setTime() {
  if (isOver) return;
  field.isPaused = isPaused || isHeld || isCovered;
  field.isPaused ? context.kronos.timeStop() : context.kronos.timeStart();
}

void Standstill::end() {
  isPaused = isHeld = isCovered = false;
  setTime();
  isOver = true;
  if (objectives) objectives->remove();
}

}
