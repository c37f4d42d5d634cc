#include "battlefield/battle_pause.h"

#include <utility>

#include "battlefield/goal_places.h"
#include "kit/sounds.h"
#include "kit/window.h"
#include "kit/windows.h"

namespace battlefield {

BattlePause::BattlePause(engine::Parent parent, kit::Context& context, Field& field, const GroupBar& groups,
                         bool hasButton)
    : Group(parent),
      context(context),
      field(field),
      groups(groups),
      hasButton(hasButton),
      button(add<PauseButton>(context, [this](bool isOn) { setPaused(isOn); })) {
  button.place({55 + controlInsets(app().stage()).left, 180});
  showButton();
  // The battle doesn't continue by itself when the player comes back.
  listen<engine::Suspended>([this](const engine::Suspended&) { waitForPlayer(); });
  listen<engine::WindowLeft>([this](const engine::WindowLeft&) { waitForPlayer(); });
  every(1000, [this](int) { helpIfLost(); });
  listen<kit::WindowAction>([this](const kit::WindowAction& window) {
    isCovered = window.action == kit::WindowAction::open || this->context.windows.isAnyOpen();
    updateClock();
  });
}

void BattlePause::waitForPlayer() {
  if (isOver || isPaused || isHeld || isCovered) return;
  button.set(true);
  setPaused(true);
  isAway = true;
}

void BattlePause::goOn() {
  if (!isAway) return;
  button.set(false);
  setPaused(false);
}

// Shows arrows to the main objective if isSearching() or isQuiet() has been true for a while. If isQuiet() is
// true, the texts of the objectives appear, too.
void BattlePause::helpIfLost() {
  // The arrows appear after `PATIENCE` ms. While isSearching is true, they are renewed every `STAYS` ms, just
  // before showArrows() would hide them.
  constexpr double PATIENCE = 20'000, STAYS = 14'000;
  const double now = field.battle.time();
  const bool isQuiet = battlefield::isQuiet(field.battle),
             isSearching = battlefield::isSearching(field.battle);
  // The objectives stand above the reinforcements' buttons, which may have appeared or disappeared.
  if (objectives && isRaised != groups.hasReinforcementButtons()) {
    if (isPaused)
      showObjectives();
    else
      objectives->remove();
  }
  // Shows the arrows to the main objective again if a lesson or a message has removed them.
  if (isPaused && !field.isPointing() && !groups.call.isShowingReinforcements()) field.pointAt(goals());
  if (isOver || isPaused || (!isQuiet && !isSearching)) waitsSince = now;
  if (now - waitsSince < PATIENCE || groups.call.isShowingReinforcements()) return;
  waitsSince = isSearching ? now - PATIENCE + STAYS : now;
  const bool isTold = reminding.active();
  showArrows();
  if (isQuiet && !isTold) showObjectivesBriefly();
}

void BattlePause::showObjectivesBriefly() {
  constexpr engine::Ms READING = 8000;
  showObjectives();
  objectives->after(READING, [strip = objectives] { strip->remove(); });
}

void BattlePause::showArrows() {
  constexpr int LONG_ENOUGH = 15;  // seconds
  field.pointAt(goals());
  reminding.cancel();
  reminding = every(1000, [this, shown = field.arrowChanges()](int second) mutable {
    const bool isOurs = field.arrowChanges() == shown;  // otherwise the arrows belong to another message
    if (isOurs && second < LONG_ENOUGH) {
      field.pointAt(goals());  // the arrows follow enemies that move
      shown = field.arrowChanges();
      return;
    }
    if (isOurs) field.hidePointers();
    reminding.cancel();
  });
}

void BattlePause::setPaused(bool isOn) {
  isPaused = isOn;
  isAway = false;
  showButton();
  updateClock();
  if (objectives) objectives->remove();
  // If an arrow points at new reinforcements, that arrow stays, and the goals get no arrows.
  const auto places = groups.call.isShowingReinforcements() ? std::vector<PointedPlace>{} : goals();
  if (!places.empty()) {
    reminding.cancel();
    field.hidePointers();
  }
  if (!isOn) return;
  if (!places.empty()) field.pointAt(places);
  showObjectives();
}

void BattlePause::showObjectives() {
  if (objectives) objectives->remove();
  const auto places = goals();
  const engine::Stage& stage = app().stage();
  isRaised = groups.hasReinforcementButtons();
  const float above = isRaised ? 118 : 0;  // height of the reinforcements' buttons
  const battle::Mission& mission = field.battle.setup().mission;
  objectives = add<Objectives>(context, mission.id, mission.isPacked, 800.f, true);
  objectives->place({218 + controlInsets(stage).left, stage.height - 65 - above});
  field.officer.objectives = *objectives;
  field.officer.moveAboveControls();
  if (places.empty()) return;
  objectives->pressed = [this, places] {
    context.sounds.click();
    field.camera().glideTo(toVec(places[nextGoal++ % places.size()].at));
  };
}

void BattlePause::setHeld(bool isOn) {
  isHeld = isOn;
  showButton();
  updateClock();
}

// If `hasButton` is false, the button only appears when waitForPlayer() pauses the battle. The player needs
// the button to continue.
void BattlePause::showButton() { button.visible = !isHeld && (hasButton || isPaused); }

void BattlePause::updateClock() {
  if (isOver) return;
  field.isPaused = isPaused || isHeld || isCovered;
  if (field.isPaused)
    context.gameClock.stop();
  else
    context.gameClock.start();
}

void BattlePause::end() {
  isPaused = isHeld = isCovered = false;
  updateClock();
  if (!std::exchange(isOver, true)) field.hidePointers();
  if (objectives) objectives->remove();
}

}
