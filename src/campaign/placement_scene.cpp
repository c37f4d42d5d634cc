#include "campaign/placement_scene.h"

#include <algorithm>

#include "battle/missions.h"
#include "battlefield/find_level.h"
#include "battlefield/open_battle.h"
#include "campaign/colours.h"
#include "campaign/progress.h"
#include "core/edition.h"
#include "core/lessons.h"
#include "core/skills.h"
#include "core/units.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/text.h"
#include "kit/tutor.h"
#include "player/generals.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/records.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace campaign {

using engine::Picture, engine::rgb, engine::Vec;

namespace {

constexpr int LENT_PLANE = core::unit::IL_2;  // the Soviet campaign lends planes for its third mission
constexpr MissionChoice FIRST_MISSION{1}, THIRD_MISSION{3};

const store::dict::Mission& rowOf(const player::Player& player, MissionChoice choice) {
  return player.dict.missionsOf(choice.isPacked)[choice.mission];
}

ArmyDraft::WeightLimits weightLimits(const player::Player& player, const store::dict::Mission& mission) {
  // Most missions have only room for five planes. So the planes that the general adds to a group bring their own.
  const int more = player.generals.currentSkillPoints()[core::planeSkill(core::Skill::number)];
  const int aircraft = mission.aircraft_weight + std::max(more, 0) * player.dict.units[LENT_PLANE].weight;
  return {0, mission.tank_weight, mission.soldier_weight, mission.artillery_weight,
          mission.aircraft_weight > 0 ? aircraft : 0};
}

}

PlacementScene::PlacementScene(engine::Parent parent, kit::Context& context, const OpenPlacement& parameters)
    : DraftScene(parent, context, weightLimits(context.player, rowOf(context.player, parameters.choice))),
      choice(parameters.choice),
      startsBaseArmy(parameters.startBaseArmy) {}

const store::dict::Mission& PlacementScene::mission() const { return rowOf(context.player, choice); }

void PlacementScene::didShow() {
  const auto catalogue = battle::catalogueOf(context.player.dict);
  battlefield::findLevel(*this, context, mission().map_id, catalogue, {}, [this](auto found) {
    if (found) return show(found.value);
    app().log("Failed to load level: " + found.problem, engine::Level::error);
    app().scenes.go(OpenMissions{choice});
  });
}

void PlacementScene::show(std::shared_ptr<const battle::LevelMap> level) {
  build(std::move(level));
  borrowPlanes();
  if (startsBaseArmy) return void(after(500, [this] { fight(true); }));
  restoreArmy();
  if (const auto* limit = context.player.records.getMissionLimit(choice.mission))
    showHint(core::fill(context.texts["unit_limit_needed"], "##1", kit::limitText(context, *limit)));
  if (!firstCard || choice != FIRST_MISSION) return;
  hasReturned = context.player.lessons.isPassed(core::lesson::PLACEMENT);
  teachNextStep();
  teach(core::lesson::PLACEMENT, [this](kit::LessonEnd how) {
    if (!firstCard || how != kit::LessonEnd::read) return;
    kit::Target card(*firstCard);
    card.isAlternative = [this](engine::Vec at) { return stock->boundsOnScreen().contains(at); };
    context.tutor.light(*this,
                        {.target = std::move(card), .size = 0.15f, .words = context.texts["choose_unit"]});
  });
}

// Teaches a lesson once. A newcomer who has already started a battle gets the lesson again, once in each run of
// the game.
void PlacementScene::teach(int lesson, std::function<void(kit::LessonEnd)> ended) {
  player::Player& player = context.player;
  const bool isAgain =
      isNewcomer(player) && player.getSetting("battles") > 0 && context.tutor.markShown(lesson);
  if (!context.tutor.isOn() || (player.lessons.isPassed(lesson) && !isAgain)) return;
  if (isAgain) player.setSetting("tut_showed_place", 0);
  kit::Target target(*stock);
  target.isAlternative = [this](engine::Vec at) { return placementMap->spawnOnScreen().contains(at); };
  context.tutor.say(
      *this,
      {.lesson = lesson,
       .target = std::move(target),
       .keptVisible =
           [this] { return std::vector{placementMap->spawnOnScreen(), startButton->boundsOnScreen()}; },
       .began = [this, lesson] { context.player.lessons.pass(lesson); },
       .ended =
           [this, ended = std::move(ended)](kit::LessonEnd how) {
             if (!context.tutor.isOn()) placementMap->hidePointer();  // the player has skipped all lessons
             ended(how);
           }});
}

void PlacementScene::borrowPlanes() {
  if (context.player.edition.party != core::SOVIETS || choice != THIRD_MISSION) return;
  selectedGroup = draft.lend(LENT_PLANE);
  refresh();
}

// --- controls

void PlacementScene::leave() {
  if (app().scenes.changing()) return;
  app().scenes.go(OpenMissions{choice});
}

float PlacementScene::addFirstCards(float x) {
  const core::ReadyArmy ready = readyArmy();
  if (ready.units.empty()) return x;
  addArmyCard(x, context.texts["base_army"], std::to_string(ready.price), store::Currency::steel,
              [this] { buyReadyArmy(); });
  return x + ARMY_CARD;
}

// In the first mission, the cards begin with tanks, so that a new player's first group consists of tanks.
// Soldiers would need much longer to reach the enemy.
bool PlacementScene::tanksFirst() const { return choice == FIRST_MISSION && context.tutor.isOn(); }

void PlacementScene::unitChosen() {
  teach(core::lesson::PLACE_UNITS, [this](kit::LessonEnd how) {
    if (how != kit::LessonEnd::dismissed) teachNextStep();
  });
}

// Shows a warning as long as the army has too many groups to call reinforcements in the battle.
void PlacementScene::updateWarning() {
  const auto squads = std::ranges::count_if(draft.groups(), &ArmyDraft::Group::total);
  const std::string words = kit::warnAboutReinforcements(context, std::size_t(squads));
  if (words.empty() && warning) warning->remove();
  if (words.empty() || warning) return;
  // The warning is as wide as the row of unit counts above it. On narrow screens, it ends before the groups'
  // buttons.
  const float width = std::min(738.f, app().stage().width - 340);
  warning = add<engine::Group>();
  warning->place({137 + insets().left, 104});
  auto& plate = warning->add<engine::Box>(Vec{width, 48}, rgb(0x1B2016));
  plate.x = width / 2;
  plate.alpha = 0.75f;
  auto& helmet = warning->add<Picture>("gui/battle/help-btn", Vec{50, 50});
  helmet.x = 32;
  helmet.look.saturation = 0;
  auto& text = warning->add<kit::Label>(
      words, engine::TextStyle{.size = 26, .colour = rgb(0xFFD27A), .align = engine::Align::left});
  text.x = 68;
  text.fit(width - 80);
  warning->from({.alpha = 0}, {.time = 300});
}

void PlacementScene::drawStartButton(engine::Group& face, bool isFresh) {
  const bool hasArmy = draft.canFight() && draft.total() > 0;
  auto& plate = face.add<Picture>(hasArmy ? "gui/kit/btn-battle" : "gui/kit/btn-battle-bw", Vec{250, 104});
  auto& label = face.add<kit::Label>(context.texts["to_battle"], engine::TextStyle{.size = 34});
  label.fit(132);  // fits between the button's arrows
  if (isFresh)
    plate.from({.scale = 1.75f, .alpha = 0}, {.time = 500, .delay = 100, .ease = engine::ease::inOutElastic});
}

void PlacementScene::armyChanged() {
  updateWarning();
  teachNextStep();
}

// In the first mission, shows where the next unit can stand. When all are placed, points to the start button.
void PlacementScene::teachNextStep() {
  if (choice != FIRST_MISSION || !context.tutor.isOn() || context.player.getSetting("tut_showed_place") != 0)
    return;
  if (draft.canFight() && draft.total() >= FIRST_SOLDIERS && !firstCard) {
    context.player.setSetting("tut_showed_place", 1);
    placementMap->hidePointer();
    context.tutor.light(*this,
                        {.target = *startButton, .size = 0.15f, .words = context.texts["press_to_fight"]});
  } else if (!canPlaceSelected()) {
    placementMap->hidePointer();  // heavy tanks, for example, soon reach the weight limit
  } else if (firstCard && (hasReturned || draft.total() > 0 ||
                           context.player.lessons.isPassed(core::lesson::PLACE_UNITS))) {
    placementMap->pointAtFreeCell();
  }
}

// --- start of the battle

void PlacementScene::begin() {
  if (!draft.canFight()) {
    if (firstCard)
      kit::showMessageWindow(context, app(), kit::Message::no_units);
    else  // there is none that could be placed
      kit::showNotice(context, app(),
                      {.title = context.texts["warning"], .text = context.texts["no_units_left"]});
    return;
  }
  // Limits also hold for a pack's mission with this number.
  const store::dict::MissionLimit* limit = context.player.records.getMissionLimit(choice.mission);
  if (limit && !draft.satisfies(*limit)) {
    kit::showMessageWindow(context, app(), kit::Message::units_missing, {.limit = limit});
    return;
  }
  fight(false);
}

core::ReadyArmy PlacementScene::readyArmy() const { return {mission().army_price, mission().army}; }

void PlacementScene::buyReadyArmy() {
  if (isLeaving) return;
  const store::Price cost{readyArmy().price, store::Currency::steel};
  if (const std::int64_t missing = context.player.wallet.missing(cost)) return tellMissingSteel(missing);
  confirmReadyArmy(context.texts["base_army"], cost, kit::missionArmyText(context, readyArmy().units),
                   [this] { fight(true); });
}

void PlacementScene::tellMissingSteel(std::int64_t missingSteel) {
  engine::Node* window = context.windows.open(kit::open::NoMoney{store::Currency::steel, missingSteel});
  const auto back = [this] {
    // The player may have bought the steel.
    const bool canPay = context.player.wallet.canPay({readyArmy().price, store::Currency::steel});
    if (canPay || context.player.getSetting("base_no_enough") != 0) return;
    context.player.setSetting("base_no_enough", 1);
    app().scenes.go(OpenMissions{choice}, engine::Change::fade);
  };
  if (window)
    own(window->onRemove(back));
  else
    kit::showNotice(context, app(),
                    {.title = context.texts["base_army"], .text = context.texts["not_enough_resources"]});
}

void PlacementScene::fight(bool isArmyLent) {
  if (isLeaving) return;
  isLeaving = true;
  battlefield::OpenBattle battle{
      .mission = choice.mission, .isPacked = choice.isPacked, .isArmyLent = isArmyLent};
  if (isArmyLent)  // the battle itself places the ready-made army
    battle.price = readyArmy().price;
  else
    battle.army = draft.units;
  app().scenes.go(battle, engine::Change::fade);
}

}
