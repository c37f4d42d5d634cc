#include "battlefield/objective_alerts.h"

#include <algorithm>

#include "battlefield/controls.h"
#include "battlefield/goal_places.h"
#include "battlefield/objectives.h"
#include "core/format.h"
#include "kit/sounds.h"
#include "kit/tutor.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace battlefield {

ObjectiveAlerts::ObjectiveAlerts(engine::Parent parent, kit::Context& context, Field& field)
    : Group(parent), context(context), field(field) {
  place({app().stage().width / 2, 100});
  every(1000, [this](int) { checkPlaces(); });
}

void ObjectiveAlerts::checkPlaces() {
  constexpr int SURE = 3;         // seconds until a change is announced: a unit might just be passing through
  constexpr std::size_t FEW = 5;  // if more defenders are left, the player finds them without help
  if (field.isPaused || field.battle.over()) return;
  warn();
  if (!isTimeTold) tellTimeLimit();
  const auto now = placesToTake(field.battle);
  places.resize(now.size());
  const int left = int(std::ranges::count_if(now, [](const GoalPlace& one) { return !one.enemies.empty(); }));
  std::vector<battle::UnitId> found;
  for (std::size_t at = 0; at < now.size(); ++at) {
    const auto& [middle, enemies, isReached, isNear] = now[at];
    if (isReached && enemies.size() <= FEW)
      for (const battle::Unit* unit : enemies) found.push_back(unit->id);
    Place& place = places[at];
    // A place stays ours while the player's units fight there: "retaken" would be wrong.
    const bool isOurs = place.isOurs ? enemies.empty() || isReached : enemies.empty() && isReached;
    place.seconds = isOurs == place.isOurs ? 0 : place.seconds + 1;
    if (place.seconds < SURE) continue;
    place = {isOurs, 0};
    if (!left) continue;
    tell(isOurs ? "zone-won" : "zone-lost",
         core::fill(context.texts[isOurs ? "place_taken" : "place_lost"], "##1", std::to_string(left)));
    if (!isOurs) {
      pointAt([lost = PointedPlace{core::centre(middle)}] { return std::vector{lost}; });
      continue;
    }
    lastReminder = NEVER;  // the reminder follows this message
    if (placeTaken) placeTaken();
  }
  field.reveal(std::move(found));
  if (isStarAtRisk(field.battle)) remindOfSecondary();
  if (isStarSought && !line && secondaryPlaces(field.battle).empty()) tellOfStar();
}

// Says at the start of the battle how fast the player has to win for Objective::fastVictory.
void ObjectiveAlerts::tellTimeLimit() {
  constexpr double SOON = 2000;
  if (field.battle.time() < SOON || line || field.officer.hint || context.tutor.isBusy()) return;
  isTimeTold = true;
  const battle::Mission& mission = field.battle.setup().mission;
  // No message if the player already has this medal, or has to hold out for the whole time.
  constexpr auto FAST = core::Objective::fastVictory;
  if (mission.reachedBefore.contains(FAST) || mission.clock == core::MissionClock::holdOut) return;
  const auto [title, text] = objectiveText(context, mission.id, mission.isPacked, FAST);
  tell("button-1", title + ". " + text);
}

void ObjectiveAlerts::remindOfSecondary() {
  constexpr engine::Ms AGAIN = 60'000;
  const battle::Mission& mission = field.battle.setup().mission;
  if (app().now() - lastReminder < AGAIN || line) return;
  const auto targets = [this] { return secondaryPlaces(field.battle); };
  if (targets().empty()) return;
  lastReminder = app().now();
  isStarSought = true;
  const auto& row = context.player.dict.missionsOf(mission.isPacked)[mission.id];
  tell("button-1", core::fill(context.texts["star_before_victory"], "##1", std::string(row.target2_name)));
  line->every(1000, [targets, &said = *line](int) {
    if (targets().empty()) said.remove();
  });
  pointAt(targets);
}

void ObjectiveAlerts::tellOfStar() {
  isStarSought = false;
  lastReminder = NEVER;  // if more such enemies come, the player has to know at once
  const battle::Mission& mission = field.battle.setup().mission;
  const auto [title, text] = objectiveText(context, mission.id, mission.isPacked, core::Objective::secondary);
  tell("zone-won", title + ". " + text);
  line->add<engine::Picture>("gui/missions/check", engine::Vec{48, 46}).x = line->bounds().width / 2;
}

// Warns of one place at a time. A warning of an attack replaces the message on the screen. The next warning
// waits until the player has had time to read this one.
void ObjectiveAlerts::warn() {
  constexpr engine::Ms APART = 30'000, ATTACK = 20'000, READING = 4000;
  const auto places = placesInDanger(field.battle);
  const Danger* worst = nullptr;
  for (const Danger& danger : places) {
    const auto call = warned.find({danger.place, danger.isAttacked});
    const bool isKnown =
        call != warned.end() && app().now() - call->second < (danger.isAttacked ? ATTACK : APART);
    if (!isKnown && (!worst || danger.isAttacked > worst->isAttacked)) worst = &danger;
  }
  const auto isUnread = [this](const auto& call) {
    return call.first.second && app().now() - call.second < READING;
  };
  if (!worst || (line && (!worst->isAttacked || std::ranges::any_of(warned, isUnread)))) return;
  warned[{worst->place, worst->isAttacked}] = app().now();
  tell("zone-lost", core::fill(context.texts[worst->isAttacked ? "place_attacked" : "place_threatened"],
                               "##1", context.texts["place" + std::string(worst->side)]));
  pointAt([at = PointedPlace{core::centre(worst->place)}] { return std::vector{at}; });
}

void ObjectiveAlerts::pointAt(std::function<std::vector<PointedPlace>()> places) {
  constexpr int LONG_ENOUGH = 15;  // seconds
  const auto show = [this](const std::vector<PointedPlace>& at) {
    field.hidePointers();
    field.pointAt(at);
    return field.arrowChanges();
  };
  const auto first = places();
  pointing.cancel();
  pointing = every(1000, [this, places = std::move(places), show, count = first.size(),
                          shown = show(first)](int second) mutable {
    const bool isOurs = field.arrowChanges() == shown;  // otherwise another message has replaced the arrows
    if (!isOurs || second >= LONG_ENOUGH) {
      if (isOurs) field.hidePointers();
      return pointing.cancel();
    }
    const auto now = places();
    if (now.size() != std::exchange(count, now.size())) shown = show(now);
  });
}

void ObjectiveAlerts::tell(const char* sound, std::string text) {
  context.sounds.play(sound);
  if (line) line->remove();
  line = add<Group>();
  field.officer.news = *line;
  addLine(*line, std::move(text));
  line->to({.alpha = 0}, {.time = 500, .delay = 7000}, [this] { line->remove(); });
}

}
