#include "battlefield/command_panel.h"

namespace battlefield {

CommandPanel::CommandPanel(engine::Parent parent, kit::Context& context, Field& field, int slots)
    : Group(parent),
      groups(add<GroupBar>(context, field, slots)),
      actions(add<ActionPanel>(context, field)),
      field(field) {
  actions.showMessage = [line = &add<AimLine>(context, field)](const char* text) { line->showMessage(text); };
  groups.wingChosen = [this](const battle::Wing& wing) { actions.showPlanesButton(wing); };
  field.input.arePlanesChosen = [this] { return actions.hasWing(); };
  field.input.isMissedPress = [this](Vec at) { return actions.isMissedPress(at); };
  field.input.groupTapped = [this](int group) { groups.highlight(group); };
  field.input.selectionChanged = [this] {
    actions.refresh();
    groups.showSelected();
    // highlight(0) removes the highlight from all group buttons.
    if (this->field.input.unitsToOrder().empty() && !actions.hasWing()) groups.highlight(0);
  };
  listen<battle::Event>(field.events, [this](const battle::Event& event) { groups.hear(event); });
  // The buttons also depend on changes that have no event, for example when a unit lies down.
  every(250, [this](int) {
    actions.refresh();
    groups.showSelected();
    // Events wait until the battle goes on. So none has told that planes were sent or soldiers got out.
    if (this->field.isPaused) groups.refresh();
  });
}

void CommandPanel::close() {
  field.input.select({});
  field.isCommanded = false;
  to({.alpha = 0}, {300}, [this] { visible = false; });
}

}
