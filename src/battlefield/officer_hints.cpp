#include "battlefield/officer_hints.h"

#include <algorithm>
#include <cmath>

#include "battle/air_support.h"
#include "battle/map.h"
#include "battle/unit_type.h"
#include "battle/units.h"
#include "battle/vision.h"
#include "battlefield/actions.h"
#include "battlefield/controls.h"
#include "battlefield/field.h"
#include "core/lessons.h"
#include "kit/tutor.h"
#include "player/lessons.h"
#include "player/player.h"

namespace battlefield {

using battle::Side, battle::Unit, battle::UnitId;

OfficerHints::OfficerHints(Field& field, kit::Context& context) : field(field), context(context) {}

void OfficerHints::say(const char* text, std::optional<Vec> about, engine::Ms least) {
  sayWords(context.texts[text], about, least);
}

void OfficerHints::sayWords(const std::string& words, std::optional<Vec> about, engine::Ms least) {
  if (hint || !field.showsSigns) return;
  constexpr float BESIDE = 100;
  if (!about) about = orderPlace;
  const bool isLow = !about || std::abs(field.onGround().toScreen(*about).y - lowest()) > BESIDE;
  hint = showWords(field, words, isLow, least);
}

float OfficerHints::lowest() const {
  // `HALF`: half the height of a message, and a gap. `OBJECTIVES`: about half the height of the objectives.
  constexpr float HALF = 46, OBJECTIVES = 48;
  return (objectives ? objectives->y - OBJECTIVES : field.app().stage().height - field.coveredBottom) - HALF;
}

kit::Hint& OfficerHints::showWords(engine::Group& parent, const std::string& words, bool isLow,
                                   engine::Ms least) {
  constexpr float HIGH = 215;  // below the text of AimLine
  auto& said =
      parent.add<kit::Hint>(context, words, std::max(least, kit::readingTime(words)), kit::Hint::slim);
  said.place(parent.toLocal({parent.app().stage().width / 2, isLow ? lowest() : HIGH}));
  return said;
}

bool OfficerHints::isSilent() const { return !hint && !context.tutor.isBusy(); }

void OfficerHints::moveAboveControls() {
  if (hint && hint->y > lowest()) hint->to({.y = lowest()}, {150});
}

void OfficerHints::sayThen(const char* text, std::optional<Vec> about, engine::Ms least, engine::Ms waited) {
  constexpr engine::Ms SOON = 500, OUTDATED = 15'000;  // enemy planes come 19 s after their alarm
  waiting.cancel();
  if (field.battle.over() || waited > OUTDATED) return;
  if (!about) about = orderPlace;
  if (!isSilent()) {
    waiting = field.after(SOON, [=, this] { sayThen(text, about, least, waited + SOON); });
    return;
  }
  say(text, about, least);
  passing = hint;
}

void OfficerHints::answer(const Refusal& refusal, std::optional<Vec> at) {
  if (passing) passing->remove();
  if (hint) return;
  sayWords(refusal.number ? context.texts.withColon(refusal.text) + ' ' + std::to_string(refusal.number)
                          : context.texts[refusal.text],
           at);
  passing = hint;
  if (refusal.isAboutButton) aboutButton = hint;
}

bool OfficerHints::removeButtonHint() {
  if (!aboutButton) return false;
  aboutButton->remove();
  return true;
}

void OfficerHints::rememberOrder(Vec at) {
  orderPlace = at;
  expectOrder(false);
}

void OfficerHints::expectOrder(bool isDue) {
  if (auto* said = dynamic_cast<kit::Hint*>(hint.get())) said->letTapsThrough(isDue);
}

void OfficerHints::tellOfNoTarget() {
  if (!field.showsSigns) return;
  const bool isFree = !hint || hint->y < field.app().stage().height / 2;
  kit::Hint& said = showWords(field, context.texts["no_enemy_in_sight"], isFree);
  if (!hint) hint = said;
}

void OfficerHints::rememberLesson(int lesson) {
  if (!context.player.lessons.isPassed(lesson)) context.player.lessons.pass(lesson);
}

static bool isShownInFog(const battle::Battle& battle, const Unit* enemy) {
  return enemy->alive() && !enemy->isInside() && battle.vision().shows(Side::own, *enemy) &&
         !battle.vision().sees(Side::own, enemy->cell);
}

void OfficerHints::rememberAttack(UnitId enemy) {
  const Unit* unit = field.battle.units().alive(enemy);
  if (!unit || field.battle.vision().sees(Side::own, unit->cell)) return;
  rememberLesson(core::lesson::ATTACK_IN_DARK);
  if (aboutDark) aboutDark->remove();  // it would keep back the answer if the tap is refused
}

// Tells the player to tap an enemy that fires from the fog. Without an order, a tank fires back only if this
// enemy has hit it.
void OfficerHints::explainDark() {
  const battle::Battle& battle = field.battle;
  if (!isSilent() || context.tutor.wasShown(core::lesson::ATTACK_IN_DARK) ||
      context.player.lessons.isPassed(core::lesson::ATTACK_IN_DARK))
    return;
  // Says nothing while a unit has a target: the player could think that the message is about that target.
  if (std::ranges::any_of(battle.units().of(Side::own),
                          [](const Unit* unit) { return unit->alive() && unit->target; }))
    return;
  for (const Unit* tank : battle.units().of(Side::own)) {
    if (!tank->alive() || !tank->obeysPlayer() || !tank->type->vehicle() || tank->path || tank->turnTo ||
        tank->dug ||        // it can't drive to him
        tank->viewChanged)  // it isn't computed yet what the tank sees now
      continue;
    for (const Unit* enemy : battle.units().of(Side::enemy)) {
      if (!isShownInFog(battle, enemy) || !tank->near(*enemy, tank->type->reach()) ||
          !field.camera().view().contains(toVec(enemy->at)))
        continue;
      context.tutor.markShown(core::lesson::ATTACK_IN_DARK);
      say("enemy_in_dark", toVec(enemy->at));
      aboutDark = hint;
      return;
    }
  }
}

// Guns that aren't set up look for no targets. Many players forget to press the button again when their guns have
// arrived, or took it for a button to fire.
void OfficerHints::explainIdleGuns() {
  const battle::Battle& battle = field.battle;
  // Long-range guns never look for targets, and are set up by an order to fire.
  for (const Unit* gun : battle.units().of(Side::own))
    if (gun->alive() && gun->obeysPlayer() && gun->type->deployable() && !gun->type->firesAtCells())
      packedGuns.try_emplace(gun->id);
  std::erase_if(packedGuns, [&](const auto& entry) {
    const Unit* gun = battle.units().alive(entry.first);
    return !gun || gun->deployed;
  });
  // A squad arrives one gun after another, and then the player needs a moment to press the button.
  constexpr int PATIENCE = 5;
  for (auto& [id, idleSeconds] : packedGuns)
    idleSeconds = battle.units().alive(id)->path ? 0 : idleSeconds + 1;
  if (areIdleGunsExplained || !isSilent()) return;
  for (const auto& [id, idleSeconds] : packedGuns) {
    const Unit& gun = *battle.units().alive(id);
    const Vec at = toVec(gun.at);
    if (idleSeconds < PATIENCE || gun.target || gun.pulledBy || gun.carriedBy ||
        !field.camera().view().contains(at))
      continue;
    const auto isInRange = [&](const Unit* enemy) {
      return enemy->alive() && gun.near(*enemy, gun.type->reach()) &&
             battle.vision().shows(Side::own, *enemy);
    };
    if (std::ranges::none_of(battle.units().of(Side::enemy), isInRange)) continue;
    areIdleGunsExplained = true;
    return say("guns_not_ready", at);
  }
}

void OfficerHints::hear(const battle::Event& event) {
  if (auto gone = std::get_if<battle::event::PlaneGone>(&event);
      gone && gone->controller == battle::Controller::local)
    flown[gone->kind] |= !gone->shotDown;
}

void OfficerHints::endStep() {
  std::erase_if(flown, [this](const auto& kind) {
    const auto isOne = [&](const battle::Plane& plane) {
      return plane.controller == battle::Controller::local && plane.type->id == kind.first;
    };
    if (std::ranges::any_of(field.battle.air().planes(), isOne)) return false;
    if (!kind.second) sayThen("planes_shot_down");
    return true;
  });
  orderPlace.reset();
}

}
