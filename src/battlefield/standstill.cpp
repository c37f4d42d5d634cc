#include "battlefield/standstill.h"

#include "kit/events.h"

namespace battlefield {

Standstill::Standstill(engine::Parent parent, kit::Context& context, Field& field, const GroupBar& groups,
                       int mission, bool isPacked, bool hasButton)
    : Group(parent), context(context), field(field), groups(groups), mission(mission), isPacked(isPacked) {
  if (hasButton) {
    button = &add<PauseButton>(context, [this](bool isOn) { pause(isOn); });
    button->place({55 + app().stage().safe.left * 0.75f, 180});
  }
  listen<kit::WindowAction>([this](const kit::WindowAction& window) {
    isCovered = window.action == kit::WindowAction::open;
    setTime();
  });
}

void Standstill::pause(bool isOn) {
  isPaused = isOn;
  setTime();
  if (objectives) objectives->remove();
  if (!isOn) return;
  const engine::Stage& stage = app().stage();
  const float above = groups.anyHelp() ? 118 : 0;  // of the reinforcements' buttons
  objectives = add<Objectives>(context, mission, isPacked);
  objectives->place({218 + stage.safe.left * 0.75f, stage.height - 65 - above});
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
