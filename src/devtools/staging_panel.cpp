/*
 * Controls of the staging editor: they place, turn, aim and arm units on a paused field, and run
 * the battle. The panel hooks into the field's callbacks for drags, taps, steps and selection, and
 * passes the edits to `staging`. `setPaused` switches between editing, with controls and routes
 * shown, and running, with both hidden. Many actions apply to the field's current selection, while
 * the displayed number of rounds comes from its first unit.
 */
#include "devtools/staging_panel.h"

#include <algorithm>

#include "battle/units.h"
#include "battlefield/controls.h"
#include "devtools/editor_page.h"
#include "devtools/menu.h"
#include "devtools/palette.h"
#include "kit/overlays.h"
#include "player/player.h"

namespace devtools {

using battle::Side, battle::Unit, engine::Vec;

namespace {
constexpr float DIM = 0.5f;       // opacity of a control that waits for a tap on the map
constexpr engine::Ms TURN = 120;  // time for each facing while the player holds an arrow button
}

StagingPanel::StagingPanel(engine::Parent parent, kit::Context& context, battlefield::Field& field,
                           battle::Staging& staging, const LevelChoice& level,
                           std::function<void(const LevelChoice&)> levelChosen)
    : Group(parent),
      context(context),
      field(field),
      staging(staging),
      controls(add<Group>()),
      routes(field.aboveFog().add<battlefield::Routes>(field)),
      actions(controls.add<battlefield::ActionPanel>(context, field)) {
  controls.add<LevelFields>(context, level, std::move(levelChosen)).place({110, 42});
  addControls();
  field.coveredBottom = 130;  // height of the lower controls, which the officer's messages mustn't cover
  // The handlers from here on capture the panel, so it must exist for as long as the field may
  // call them.
  field.dragged = [this](const auto& from, Vec to, bool ended) { return dragUnits(from, to, ended); };
  field.input.intercept = [this](const auto& touched) { return handleTap(touched); };
  // `this->` is needed: a plain `staging` would mean the constructor's parameter, which the lambda
  // doesn't capture.
  field.stepped = [this] { this->staging.fireRounds(); };
  listen<battle::Event>(field.events, [this](const battle::Event& event) { hear(event); });
  field.input.selectionChanged = [this] {
    actions.refresh();
    // With no living unit at the head of the selection, the last number stays on display.
    if (const Unit* unit = firstSelected()) rounds->setText(std::int64_t(this->staging.rounds(unit->id)));
  };
  every(250, [this](int) {
    this->field.input.selectionChanged();
  });  // refreshes the buttons regularly, because no event tells when units dig in or lie down
  // `setPaused(false)` hides the menu button. It must come back even if the panel goes while the
  // battle is running.
  onRemove([this] { showMenuButton(app().stage(), true); });
  // This has to follow `addControls`, because it uses `pauseButton` and `targetButton`, which are
  // set there.
  setPaused(true);
}

// Returns the picture and not the button around it, so that callers can tint, fade or rotate it
// without changing the label. The button itself is the picture's parent. An empty label adds no
// text.
engine::Picture& StagingPanel::addControl(const char* picture, Vec size, Vec at, const char* label,
                                          std::function<void()> pressed) {
  auto& button = controls.add<Group>();
  button.place(at);
  auto& image = button.add<engine::Picture>(picture, size);
  if (*label) addLabel(button, {0, size.y / 2 + 12}, label, 16);
  battlefield::onQuickPress(context, button, std::move(pressed));
  return image;
}

void StagingPanel::addControls() {
  const engine::Stage& stage = app().stage();
  const float middle = stage.width / 2, right = stage.width, low = stage.height;
  addControl("icons/research/gun-t70", {100, 100}, {70, 200}, "СОЗДАТЬ ЮНИТ",
             [this] { app().stage().add<Palette>(context, field, staging); });
  targetButton = &addControl("gui/unit-info/icon-damage", {80, 80}, {70, 330}, "ПОМЕТИТЬ ЦЕЛЬ",
                             [this] { setTargeting(!isTargeting); });

  addControl("gui/force/excl-icon", {85, 86}, {middle - 270, 60}, "ВЗОРВАТЬ",
             [this] { staging.explode(field.input.selected()); });
  addControl("gui/basescene/close", {79, 80}, {middle - 70, 60}, "УДАЛИТЬ ВСЕ\nКОМАНДЫ", [this] {
    // The orders and the drawn routes are kept apart, so both have to be cleared.
    staging.clearOrders();
    routes.clear();
  });
  const auto tell = [this](const char* text) { this->field.officer.showWords(controls, text); };
  addControl("gui/popups/save-icon", {53, 50}, {middle + 60, 60}, "SAVE", [this, tell] {
    const std::string units = staging.save();
    if (units == "[]") return tell("No units stand here. What was saved before is kept");  // LOAD was meant
    const bool isKept = context.player.setSetting("saved_units_from_editor", units);
    tell(isKept ? "Saved" : "They couldn't be saved");
  });
  addControl("gui/popups/restore-icon", {50, 50}, {middle + 160, 60}, "LOAD", [this, tell] {
    // The selection is emptied first, so that units chosen earlier don't stay selected once others
    // are loaded.
    field.input.select({});
    if (!staging.load(context.player.getText("saved_units_from_editor"))) tell("Nothing was saved here yet");
    routes.showAll();
  });

  battlefield::addZoomButtons(context, controls, field.camera(), {0.5f, 0.75f, 2, 6});
  addLabel(controls, {right - 270, 455}, "ЗУМИНГ", 16);
  // The two arrows stand 58 to either side of `right - 132`: the one for -1 at `right - 190`, the
  // one for 1 at `right - 74`. Only the second has a label, which serves for both.
  for (const int facings : {-1, 1}) {
    auto& arrow =
        addControl("gui/basescene/upgrade-arrow", {100, 100}, {right - 132 + 58 * float(facings), low - 80},
                   facings > 0 ? "ВРАЩАТЬ ЮНИТ" : "", [] {});
    arrow.rotation = 90 * float(facings);
    // The press handler above is empty because turning is done here, one facing per 120 ms while
    // held. The handler sits on the button, the parent of the picture.
    whileHeld(*arrow.parent(), TURN, [this, facings] {
      for (const battle::UnitId id : field.input.selected()) staging.turn(id, facings);
    });
  }

  addLabel(controls, {middle - 190, low - 90}, "Выстрелы:", 22);
  rounds = &addLabel(controls, {middle - 115, low - 90}, "000", 22);  // room for three digits
  rounds->setText("0");
  const auto addRounds = [this](int more) {
    return [this, more] {
      // The first unit's number is the base for the whole selection: if it has 3 rounds and
      // another has 7, a tap on plus gives both 4. The number can't fall below 0.
      if (const Unit* unit = firstSelected())
        staging.setRounds(field.input.selected(), std::max(0, staging.rounds(unit->id) + more));
      // Shows the new number at once instead of at the next regular refresh.
      field.input.selectionChanged();
    };
  };
  addControl("zoom-in-btn", {56, 56}, {middle - 215, low - 45}, "", addRounds(1));
  addControl("zoom-out-btn", {56, 56}, {middle - 150, low - 45}, "", addRounds(-1));
  followButton = &addControl("gui/unit-info/icon-vision", {100, 100}, {middle, low - 75}, "ТРЕКИНГ",
                             [this] { toggleFollowing(); });

  // While the battle runs, this corner is invisible, so that films show no controls. But it still takes taps.
  auto& corner = add<Group>();
  // The corner belongs to the panel and not to `controls`, because `setPaused` hides `controls` as
  // a whole and the battle could then not be paused again from here.
  corner.place({right - 100, 100});
  auto& area = corner.add<engine::Box>(Vec{200, 200}, engine::rgb(0, 0));
  area.touchWhenHidden = true;
  pauseButton = &corner.add<engine::Picture>("gui/battle/pause-btn2", Vec{94, 96});
  pauseButton->place({40, -40});
  battlefield::onQuickPress(context, corner, [this] { setPaused(!field.isPaused); });
}

void StagingPanel::setPaused(bool isOn) {
  field.isPaused = isOn;
  field.showsSigns = isOn;
  controls.visible = pauseButton->visible = isOn;
  showMenuButton(app().stage(), isOn);
  // An unfinished choice of a target ends with each switch, in both directions.
  setTargeting(false);
  if (isOn) {
    context.gameClock.stop();
    routes.showAll();
    return;
  }
  // Editing aids are removed before the battle starts: routes, the officer's hint and the
  // selection. The clock starts last, after `startPlanes`.
  routes.clear();
  if (field.officer.hint) field.officer.hint->remove();
  field.input.select({});
  staging.startPlanes();
  context.gameClock.start();
}

void StagingPanel::toggleFollowing() {
  // A unit that is already followed makes this null, so the second press stops following. A press
  // with no living unit selected has the same result.
  const Unit* unit = field.followed ? nullptr : firstSelected();
  field.followed = unit ? unit->id : battle::UnitId{};
  followButton->look.tint = unit ? engine::rgb(0x969696) : engine::Colour{};
}

void StagingPanel::setTargeting(bool isOn) {
  isTargeting = isOn;
  targetButton->alpha = isOn ? DIM : 1;
}

// The selection may hold the id of a unit that has died, so the result can be null even if
// something is selected. Callers must test it.
const Unit* StagingPanel::firstSelected() const {
  return field.input.selected().empty() ? nullptr
                                        : field.battle.units().alive(field.input.selected().front());
}

// If the touched unit is selected, all selected units move with it.
bool StagingPanel::dragUnits(const battlefield::PickedTarget& target, Vec to, bool ended) {
  // False leaves the drag to the field. This happens while the battle runs, or when the drag began
  // on something other than a unit.
  if (!field.isPaused || !target.unit) return false;
  // `way` is the shift since the previous call. The first call has no `grip` yet, so the shift is
  // zero and the unit doesn't jump to the finger. Later, from (100, 50) to (110, 45), each moved
  // unit shifts by (10, -5).
  const Vec way = to - grip.value_or(to);
  grip = to;
  std::vector<battle::UnitId> moved = field.input.selected();
  // An unselected unit moves alone, and the selection stays as it is.
  if (std::ranges::find(moved, target.unit) == moved.end()) moved = {target.unit};
  for (const battle::UnitId id : moved)
    if (const Unit* unit = field.battle.units().alive(id))
      staging.put(id, battlefield::toMapPoint(battlefield::toVec(unit->at) + way));
  if (!ended) return true;
  // Without the reset, the next drag would start with the distance from the end of this one.
  grip.reset();
  routes.showAll();
  return true;
}

// A tap on a wreck removes the wreck. While the developer chooses a target, a tap on a unit makes this unit the
// target of all selected units.
bool StagingPanel::handleTap(const battlefield::PickedTarget& target) {
  // Wrecks are looked for only if no unit was touched, so a unit standing on a wreck can still be
  // tapped. This comes before the targeting test, so a wreck can be removed while a target is
  // being chosen, and the choice goes on.
  if (const Unit* wreck = target.unit ? nullptr : wreckAt(target.cell)) {
    staging.removeRemains(wreck->id);
    field.input.select({});
    return true;
  }
  if (!isTargeting || !target.unit) return false;
  staging.setTarget(field.input.selected(), target.unit);
  setTargeting(false);
  routes.showAll();
  const Unit* unit = field.battle.units().find(target.unit);
  // True: the tap ends here. Otherwise it could also order an attack on this unit.
  return unit->isLedByComputer() && !unit->group;
}

// A wreck answers to taps on its own cell and the eight around it: one at (10, 10) is found from 9
// to 11 in both directions. Infantry is passed over. If several are near, the first in the list of
// remains is taken.
const Unit* StagingPanel::wreckAt(core::Cell cell) const {
  for (const battle::UnitId id : field.battle.units().remains())
    if (const Unit* unit = field.battle.units().find(id); unit && !unit->type->infantry() &&
                                                          std::abs(unit->cell.x - cell.x) <= 1 &&
                                                          std::abs(unit->cell.y - cell.y) <= 1)
      return unit;
  return nullptr;
}

void StagingPanel::hear(const battle::Event& event) {
  // Events during the battle draw nothing. `setPaused(true)` calls `showAll`, which brings the
  // routes back.
  if (field.isPaused) routes.hear(event);
}

}
