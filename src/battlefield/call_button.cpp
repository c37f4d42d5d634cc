#include "battlefield/call_button.h"

#include "battle/referee.h"
#include "battle/units.h"
#include "battlefield/controls.h"
#include "battlefield/open_battle.h"
#include "core/constants.h"
#include "core/lessons.h"
#include "kit/overlays.h"
#include "kit/press.h"
#include "kit/text.h"
#include "kit/tutor.h"
#include "player/lessons.h"
#include "player/player.h"

namespace battlefield {

using battle::Side, battle::Unit;

CallButton::CallButton(engine::Parent parent, kit::Context& context, Field& field)
    : Group(parent), context(context), field(field) {}

void CallButton::show(bool isShown) {
  constexpr int FIRST_CALLS = 5;  // how often a new player can call reinforcements
  if (isShown == bool(button)) return;
  if (!isShown) return std::exchange(button, nullptr)->remove();
  const engine::Stage& stage = app().stage();
  button = &add<Group>();
  button->place({stage.width - 90 - controlInsets(stage).right, stage.height - 95});
  button->add<engine::Picture>("gui/battle/help-btn", Vec{160, 160});
  const std::int64_t left = context.player.getSetting("backups_left");
  if (left > 0) {
    constexpr engine::Colour NUMBER = engine::rgb(0xF8E7AD);
    button->add<engine::Picture>("gui/basescene/count", Vec{45, 48}).place({52, -48});
    button->add<kit::Label>(std::to_string(left), engine::TextStyle{.size = 26, .colour = NUMBER})
        .place({52, -49});
    if (left == FIRST_CALLS) explain("free_backups", core::lesson::FREE_CALLS);
  } else {
    button->add<engine::Picture>("gui/force/excl-icon", Vec{60, 60}).place({52, -48});
  }
  onQuickPress(context, *button, [this] { press(); });
  toFront();
}

void CallButton::explainAbsence() {
  if (field.battle.rules().hasReinforcements && !explaining.active() &&
      context.player.getSetting("backups_left") > 0)
    explain("backups_need_room", core::lesson::CALLS_NEED_ROOM);
}

bool CallButton::hasFreeCall() const {
  return context.player.getSetting("backups_left") > 0 && field.battle.mayReinforce();
}

// The player can call reinforcements only a few times. So the first tap only shows a message, and the second
// one calls them. If no calls are left, the first tap offers to buy some.
void CallButton::press() {
  // A tap less than NERVOUS ms after the last one does nothing. If the message has been gone for LATE ms, a tap
  // shows the message again.
  constexpr engine::Ms NERVOUS = 450, LATE = 1000;
  const std::int64_t left = context.player.getSetting("backups_left");
  const engine::Ms last = std::exchange(tappedAt, app().now());
  const std::string words = core::fill(context.texts["call_is_next"], "##1", std::to_string(left));
  if (left > 0 && app().now() - askedAt > kit::readingTime(words) + LATE) {
    askedAt = app().now();
    explaining.cancel();
    tell(words);
  } else if (app().now() - last >= NERVOUS) {
    askedAt = -1e9;
    call();
  }
}

void CallButton::call() {
  if (field.battle.over()) return;
  if (context.player.getSetting("backups_left") <= 0) return app().bus.send(ReinforcementsWanted{});
  if (!field.battle.mayReinforce()) return;
  context.player.addSettingValue("backups_left", -1);
  calledAt = field.battle.time();
  field.input.order(battle::order::Reinforce{});
  explaining.cancel();
  if (hint) hint->remove();  // the reinforcements' buttons take its place
  // The call button disappears, so the second tap of a double tap would send the selected units there.
  kit::ignoreRepeatedTaps(app(), 700);
  if (called) called();
  arriving = after(300, [this] { showReinforcements(); });
}

// Shows this text about calling reinforcements when no other message is open. Each player sees the text at
// most once.
void CallButton::explain(const std::string& text, int lesson) {
  // In the first 10 s, the player reads the objectives.
  static constexpr engine::Ms LOOK = 500, SOON = 10'000;
  explaining.cancel();
  if (context.player.lessons.isPassed(lesson)) return;
  explaining = every(LOOK, [this, text, lesson](int) {
    if (field.battle.time() < SOON || field.battle.over() || context.tutor.isBusy() || field.officer.hint ||
        field.officer.news)
      return;
    explaining.cancel();
    field.officer.rememberLesson(lesson);
    const std::int64_t left = context.player.getSetting("backups_left");
    tell(core::fill(context.texts[text], "##1", std::to_string(left)));
  });
}

// Removes the officer's current message, because the new one appears at the same place.
void CallButton::tell(const std::string& words) {
  if (field.officer.hint) field.officer.hint->remove();
  field.officer.hint = hint = field.officer.showWords(*this, words);
}

// Reinforcements arrive where the army started. The camera may be far from there, so an arrow points at them.
void CallButton::showReinforcements() {
  const std::string& words = context.texts["backups_are_here"];
  for (const Unit* unit : field.battle.units().of(Side::own)) {
    if (!unit->alive() || unit->group < core::FIRST_REINFORCEMENT) continue;
    field.hidePointers();
    field.pointAt(toVec(unit->at));
    if (context.tutor.markShown(core::lesson::REINFORCEMENTS)) tell(words);
    arriving = after(kit::readingTime(words), [this, shown = field.arrowChanges()] {
      if (field.arrowChanges() == shown) field.hidePointers();
    });
    return;
  }
}

void CallButton::hear(const battle::Event& event) {
  // A call for reinforcements costs nothing if the player loses the battle less than WAY ms later: the
  // reinforcements had no time to help.
  constexpr double WAY = 20'000;
  if (std::holds_alternative<battle::event::Ended>(event) && !field.battle.referee().outcome().won &&
      field.battle.time() - std::exchange(calledAt, -1e9) < WAY)
    context.player.addSettingValue("backups_left", 1);
}

}
