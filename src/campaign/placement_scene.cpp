#include "campaign/placement_scene.h"

#include "battle/missions.h"
#include "battlefield/open_battle.h"
#include "battlefield/player_setup.h"
#include "core/tuning.h"
#include "kit/icon.h"
#include "kit/lessons.h"
#include "kit/message_box.h"
#include "kit/press.h"
#include "kit/sounds.h"
#include "kit/text.h"
#include "kit/windows.h"

namespace campaign {

using engine::Align, engine::Picture, engine::rgb, engine::Vec;

namespace {

constexpr float INSET = 0.6f, CARD = 118;
constexpr int EXTRA_AIRCRAFT = 16;  // the general's skill
constexpr int LENT_PLANE = 57;      // the Soviet campaign lends a squadron for its third mission
constexpr int RECRUITS = 15;        // of a new player

ArmyDraft::Budgets budgets(const data::dict::Mission& mission) {
  return {0, mission.tank_weight, mission.soldier_weight, mission.artillery_weight, mission.aircraft_weight};
}
void addCount(engine::Group& to, int count, Vec place) {
  to.add<Picture>("gui/basescene/count", Vec{36, 38}).place(place);
  to.add<kit::TextShadow>(std::to_string(count), engine::TextStyle{.size = 21, .colour = rgb(0xF8E7AD)})
      .place(place - Vec{0, 1});
}
const data::dict::Mission& rowOf(const data::Data& data, const OpenPlacement& parameters) {
  return (parameters.isPacked ? data.dict.pack_missions : data.dict.missions)[parameters.missionId];
}

}

PlacementScene::PlacementScene(engine::Parent parent, kit::Context& context, const OpenPlacement& parameters)
    : Scene(parent),
      context(context),
      parameters(parameters),
      draft(context.data, budgets(rowOf(context.data, parameters)),
            context.data.currentGeneralRates()[EXTRA_AIRCRAFT - 1]),
      teacher(*this, context) {
  add<engine::Box>(Vec{app().stage().width, app().stage().height}, rgb(0x1B2016))
      .place(app().stage().centre());
}

const data::dict::Mission& PlacementScene::mission() const { return rowOf(context.data, parameters); }

void PlacementScene::didShow() {
  const auto catalogue = battle::catalogueOf(context.data.dict);
  battlefield::findLevel(*this, context, mission().map_id, catalogue, {}, [this](auto found) {
    if (found) return show(found.value);
    app().log("Failed to load level: " + found.problem, engine::Level::error);
    if (parameters.startBaseArmy)  // nobody pays for a battle that can't be fought
      context.data.addSettingValue("steel",
                                   core::missionArmy(context.data.edition.party, parameters.missionId).price);
    app().scenes.go(OpenMissions{parameters.isPacked ? 0 : parameters.missionId});
  });
}

void PlacementScene::show(std::shared_ptr<const battle::LevelMap> level) {
  battle::BattleSetup setup;
  setup.catalogue = level->catalogue;
  setup.level = std::move(level);
  parade = &add<Parade>(context, std::make_unique<battle::Battle>(std::move(setup)));
  parade->show(army);
  parade->tapped = [this](core::Cell cell) { tapped(cell); };
  parade->from({.alpha = 0}, {.time = 300});
  eachFrame([this](engine::Ms elapsed) { parade->run(elapsed); });

  const engine::Stage& stage = app().stage();
  status = &add<engine::Group>();
  stock = &add<engine::Group>();
  groups = &add<engine::Group>();
  start = &add<engine::Group>();
  kit::onPress(
      context, *start, [this] { begin(); }, kit::Press::push);
  auto& back = add<Picture>("gui/missions/back-btn", Vec{112, 114});
  back.place({61 + stage.safe.left * INSET, 68});
  kit::onPress(
      context, back, [this] { app().scenes.go(OpenMissions{parameters.isPacked ? 0 : parameters.missionId}); }, kit::Press::push);
  eraser = &add<Picture>("gui/distribution/eraser-def", Vec{108, 110});
  eraser->place({62 + stage.safe.left * INSET, stage.height - 250});
  kit::onPress(context, *eraser, [this] {
    isErasing = !isErasing;
    refresh();
  });
  borrowPlanes();
  refresh();

  if (parameters.startBaseArmy) after(500, [this] { fight(true); });
  if (parameters.missionId == 1 && !parameters.isPacked && teacher.isOn() &&
      !kit::isLessonPassed(context.data, 36)) {
    kit::passLesson(context.data, 36);
    teacher.show(36, 300, [this] {
      if (firstCard) teacher.point(firstCard->toScreen());
    });
  }
}

// --- the army on the map ---

void PlacementScene::borrowPlanes() {
  const auto& spawn = parade->spawn();
  if (context.data.edition.party != 1 || parameters.missionId != 3 || parameters.isPacked || spawn.empty())
    return;
  draft.lend(LENT_PLANE, ArmyDraft::GROUP_SIZE);
  for (int i = 0; i < ArmyDraft::GROUP_SIZE; ++i)
    army.push_back({.unitDictID = LENT_PLANE, .unitGroup = 1, .cell = spawn.front(), .isAuto = true});
  group = draft.addGroup();
}

void PlacementScene::tapped(core::Cell cell) {
  if (isErasing) return erase(cell);
  if (unit == 0) return;
  const int before = group;
  switch (draft.place(unit, group)) {
    case ArmyDraft::placed:
      army.push_back({.unitDictID = unit, .unitGroup = group, .cell = cell});
      context.sounds.play("button-1");
      break;
    case ArmyDraft::tooHeavy:
      kit::showMessageWindow(context, app(), kit::Message::weight);
      return;
    case ArmyDraft::noRoom:
      group = before;
      return;
  }
  refresh();
}

void PlacementScene::erase(core::Cell cell) {
  context.sounds.play("button-1");
  for (std::size_t i = army.size(); i-- > 0;) {
    const battle::PlacedUnit& placed = army[i];
    if (placed.cell != cell || armyClass(context.data.dict.units[placed.unitDictID]) == 4) continue;
    draft.takeBack(placed.unitDictID, placed.unitGroup);
    army.erase(army.begin() + std::ptrdiff_t(i));
  }
  refresh();
}

// --- controls ---

void PlacementScene::refresh() {
  if (draft.left(unit) < 1) unit = 0;
  eraser->set(isErasing ? "gui/distribution/eraser-sel" : "gui/distribution/eraser-def", Vec{108, 110});
  drawStatus();
  drawStock();
  drawGroups();
  drawStart();
}

void PlacementScene::drawStatus() {
  status->clear();
  const std::pair<int, const char*> plates[] = {
      {2, "infantry"}, {3, "artillery"}, {1, "vehicles"}, {4, "aircraft"}};
  float x = 224 + app().stage().safe.left * INSET;
  for (const auto& [unitClass, name] : plates) {
    const int left = draft.remaining(unitClass);
    auto& plate = status->add<engine::Group>();
    plate.place({x, 44});
    plate.add<Picture>(left < 0 ? "gui/distribution/status-bg-red" : "gui/distribution/status-bg",
                       Vec{178, 66});
    plate.add<Picture>(std::string("gui/distribution/icon-") + name, Vec{58, 52}).x = -48;
    plate.add<kit::TextShadow>(std::to_string(left), engine::TextStyle{.size = 34}).x = 30;
    x += 188;
  }
}

void PlacementScene::drawGroups() {
  groups->clear();
  const engine::Stage& stage = app().stage();
  const bool isNarrow = stage.width <= 1100;
  const int count = int(draft.groups().size());
  for (int i = 1; i <= std::min(count + 1, ArmyDraft::GROUPS); ++i) {
    auto& button = groups->add<engine::Group>();
    const float pitch = isNarrow ? 68.5f : 89;
    button.place({stage.width - 64 - stage.safe.right * INSET - (isNarrow && i % 2 == 0 ? 89 : 0),
                  56 + pitch * float(i - 1)});
    button.scale(isNarrow ? 1 : 0.74f);
    if (i > count) {
      button.add<Picture>("gui/distribution/btn-new", Vec{117, 119});
      kit::onPress(context, button, [this] {
        if (const int fresh = draft.addGroup()) group = fresh;
        refresh();
      });
      continue;
    }
    button.add<Picture>(i == group ? "gui/distribution/btn-selected" : "gui/distribution/btn-def",
                        Vec{117, 119});
    const ArmyDraft::Group& held = draft.groups()[std::size_t(i - 1)];
    for (const auto& [kind, number] : held.units)
      if (number > 0) {
        button.add<kit::Icon>(context, kit::Icon::unit, kind,
                              kit::IconStyle{.mode = kit::IconMode::pin, .scale = 0.8f});
        break;
      }
    if (held.total() == 0)
      button.add<kit::TextShadow>(std::to_string(i), engine::TextStyle{.size = 46}).alpha = 0.5f;
    else
      addCount(button, held.total(), {38, 38});
    kit::onPress(context, button, [this, i] {
      group = i;
      refresh();
    });
  }
}

void PlacementScene::drawStock() {
  const engine::Stage& stage = app().stage();
  if (strip) stockPosition = strip->position();
  stock->clear();  // firstCard is empty now
  const float left = 268 + stage.safe.left * INSET, right = stage.width - 12 - stage.safe.right * INSET,
              width = right - left;
  const float y = stage.height - 84;
  stock->add<Picture>("gui/distribution/army-bg", Vec{width, 168}).place({left + width / 2, y});
  stock
      ->add<kit::TextShadow>(context.texts["your_army"],
                             engine::TextStyle{.size = 22, .colour = rgb(0xFFD27A), .align = Align::left})
      .place({left + 40, y - 62});
  strip = &stock->add<engine::ScrollView>(Vec{width - 36, 124}, engine::ScrollStyle{.across = true});
  strip->place({left + width / 2, y + 15});

  float x = 0;
  const core::ReadyArmy ready = parameters.isPacked
                                    ? core::packMissionArmy(parameters.missionId)
                                    : core::missionArmy(context.data.edition.party, parameters.missionId);
  if (!ready.units.empty()) {
    auto& card = strip->content().add<engine::Group>();
    card.place({x + 96, 62});
    card.add<Picture>("gui/distribution/card-base-army", Vec{190, 118});
    auto& name = card.add<kit::TextShadow>(context.texts["base_army"], engine::TextStyle{.size = 24});
    name.y = -34;
    name.fit(170);
    card.add<kit::Icon>(context, data::Currency::steel, 0.5f).place({-34, 20});
    card.add<kit::TextShadow>(std::to_string(ready.price), engine::TextStyle{.size = 32}).place({22, 20});
    kit::onPress(context, card, [this] { buyReadyArmy(); });
    x += 200;
  }
  for (int id = context.data.dict.units.size(); id > 0; --id) {
    const int left = draft.left(id);
    if (left < 1) continue;
    if (unit == 0) unit = id;
    auto& card = strip->content().add<engine::Group>();
    if (!firstCard) firstCard = card;
    card.place({x + CARD / 2, 62});
    card.add<Picture>(id == unit ? "gui/distribution/card-sel" : "gui/distribution/card-def", Vec{112, 118});
    auto& icon = card.add<kit::Icon>(context, kit::Icon::unit, id,
                                     kit::IconStyle{.mode = kit::IconMode::pin, .scale = 0.8f});
    icon.y = -10;
    auto& name = card.add<kit::TextShadow>(context.data.dict.units[id].name, engine::TextStyle{.size = 18});
    name.y = 36;
    name.fit(90);
    if (left > 1) addCount(card, left, {36, -40});
    kit::onPress(context, card, [this, id] {
      unit = id;
      isErasing = false;
      refresh();
      if (teacher.isOn() && !kit::isLessonPassed(context.data, 8)) {
        kit::passLesson(context.data, 8);
        teacher.show(8, 300);
      }
    });
    x += CARD;
  }
  if (!draft.canFight() && !firstCard) {
    const float room = width - 36 - x - 30;
    strip->content()
        .add<kit::RichText>(context.texts["no_units_left"],
                            kit::RichStyle{.size = 26, .width = room, .height = 110, .align = Align::left})
        .place({x + 15 + room / 2, 62});
  }
  strip->length = x;
  strip->jumpTo(stockPosition);
}

void PlacementScene::drawStart() {
  start->clear();
  const engine::Stage& stage = app().stage();
  start->place({138 + stage.safe.left * INSET, stage.height - 70});
  const int total = draft.canFight() ? draft.total() : 0;
  auto& plate =
      start->add<Picture>(total > 0 ? "gui/kit/btn-battle" : "gui/kit/btn-battle-bw", Vec{250, 104});
  auto& label = start->add<kit::TextShadow>(context.texts["to_battle"], engine::TextStyle{.size = 34});
  label.fit(132);  // between its arrows
  if (total > 0 && shownTotal == 0)
    plate.from({.scale = 1.75f, .alpha = 0}, {.time = 500, .delay = 100, .ease = engine::ease::inOutElastic});
  shownTotal = total;

  // His whole first army stands: show how to begin.
  if (parameters.missionId == 1 && !parameters.isPacked && teacher.isOn() && total >= RECRUITS &&
      !firstCard && context.data.getSetting("tut_showed_place") == 0) {
    context.data.setSetting("tut_showed_place", 1);
    teacher.point(start->toScreen(), 0.15f, context.texts["press_to_fight"]);
  }
}

// --- to battle ---

void PlacementScene::begin() {
  if (!draft.canFight()) {
    kit::showMessageWindow(context, app(), kit::Message::empty);
    return;
  }
  const data::dict::MissionLimit* limit = context.data.getMissionLimit(parameters.missionId);
  if (limit && !draft.fits(*limit)) {
    kit::showMessageWindow(context, app(), kit::Message::more_units, {.limit = limit});
    return;
  }
  fight(false);
}

void PlacementScene::buyReadyArmy() {
  if (isLeaving) return;
  const int price = core::missionArmy(context.data.edition.party, parameters.missionId).price;
  const data::Price cost{price, data::Currency::steel};
  if (!context.data.pay(cost)) return complain(context.data.missing(cost));
  fight(true);
}

void PlacementScene::complain(std::int64_t missingSteel) {
  engine::Node* window = context.windows.open(
      kit::open::NoMoney{data::Currency::steel, missingSteel, kit::open::NoMoney::resources});
  const auto back = [this] {
    if (context.data.getSetting("base_no_enough") != 0) return;
    context.data.setSetting("base_no_enough", 1);
    app().scenes.go(OpenMissions{parameters.isPacked ? 0 : parameters.missionId}, {engine::Change::fade});
  };
  if (window)
    own(window->onRemove(back));
  else
    kit::showNotice(context, app(),
                    {.title = context.texts["base_army"], .text = context.texts["not_enough_resources"]});
}

void PlacementScene::fight(bool isAuto) {
  if (isLeaving) return;
  isLeaving = true;
  battlefield::OpenBattle battle{
      .mission = parameters.missionId, .isPacked = parameters.isPacked, .isAuto = isAuto};
  if (!isAuto) battle.army = army;  // else the battle places the ready army
  app().scenes.go(battle, {engine::Change::fade});
}

}
