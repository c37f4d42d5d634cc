#include "battlefield/battle_scene.h"

#include <algorithm>
#include <cstdlib>
#include <nlohmann/json.hpp>

#include "battle/map.h"
#include "battle/missions.h"
#include "battle/path_cache.h"
#include "battle/referee.h"
#include "battle/rules.h"
#include "battle/units.h"
#include "battlefield/player_setup.h"
#include "core/tuning.h"
#include "engine/files.h"
#include "kit/events.h"
#include "player/officers.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace battlefield {

using battle::Side;

BattleScene::BattleScene(engine::Parent parent, kit::Context& context, const OpenBattle& given)
    : Scene(parent), context(context), parameters(given) {
  if (context.isDeveloper && parameters.kinds.empty()) {
    parameters.army.clear();
    parameters.kinds = Workbench::army();
    parameters.isAuto = true;  // the stock keeps what was placed
  }
  const player::Player& player = context.player;
  setup.edition = player.edition.party;
  setup.catalogue = battle::catalogueOf(player.dict);
  setup.rules = battle::campaignRules();
  setup.generals[int(Side::own)] = currentGeneral(player);
  if (setup.generals[int(Side::own)].carries(battle::GADGET_NO_FOG)) setup.rules.fog = false;
  if (battle::takeMission(setup, player.dict, parameters.mission, parameters.isPacked))
    setup.mission.goalsHeld = player.records.getMissionGoals(parameters.mission, parameters.isPacked);
  setup.isAutoArmy = parameters.isAuto;
  setup.seed = parameters.seed ? parameters.seed : std::uint64_t(app().random.whole(1, 1'000'000'000));

  setup.army = parameters.army;
  if (!parameters.isAuto && !parameters.isRestart && !setup.army.empty()) {
    std::vector<int> kinds;
    for (const battle::PlacedUnit& unit : setup.army)
      if (!unit.isAuto) kinds.push_back(unit.unitDictID);
    takeFromStock(context.player, kinds);
  }
}

BattleScene::~BattleScene() {
  if (loader) loader->hide(true);
}

void BattleScene::didShow() {
  loader = app().stage().add<kit::LoadingScreen>(context);
  loader->show();
  const auto& missions = context.player.dict.missionsOf(parameters.isPacked);
  const std::string name = parameters.level.empty() ? missions[parameters.mission].map_id : parameters.level;
  findLevel(*this, context, name, setup.catalogue, setup.rules, [this](auto found) {
    if (found) {
      for (const std::string& warning : found.value->warnings) app().log(warning, engine::Level::warning);
      return load(found.value);
    }
    app().log("Failed to load level: " + found.problem, engine::Level::error);
    loader->hide(true);
    app().bus.send(BattleFailed{parameters, found.problem});
  });
}

void BattleScene::load(std::shared_ptr<const battle::LevelMap> level) {
  setup.level = std::move(level);
  const auto prepared = app().ports().folders.caches / ("cache" + setup.level->file->name + ".txt");
  if (const auto text = engine::readFile(prepared)) {
    auto paths = battle::readPathCache(*text, prepared.filename(), setup.level->width, setup.level->height);
    if (paths)
      setup.paths = std::make_shared<battle::PathCacheFile>(std::move(paths.value));
    else
      app().log(paths.problem, engine::Level::warning);
  }
  if (setup.army.empty()) {
    const auto ready = [&] {
      return (parameters.isPacked ? core::packMissionArmy(parameters.mission)
                                  : core::missionArmy(setup.edition, parameters.mission))
          .units;
    };
    battle::placeArmy(setup, parameters.kinds.empty() ? ready() : parameters.kinds);
  }
  const auto nothing = [] {};  // pictures are still being unpacked behind the last plates
  loader->run({[this] { battle = std::make_unique<battle::Battle>(std::move(setup)); },
               [this] { field = &add<Field>(context, *battle); }, [this] { addControls(); },
               [this] { field->run(0); }, nothing, nothing},
              [this] {
                loader->hide(true);
                eachFrame([this](engine::Ms elapsed) {
                  field->run(elapsed);
                  if (timer) timer->refresh();
                });
                begin();
              });
}

void BattleScene::addControls() {
  controls = &add<Group>();
  groups = &controls->add<GroupBar>(context, *field);
  if (MissionTimer::isNeeded(battle->setup().mission)) timer = &controls->add<MissionTimer>(context, *battle);

  // The very first battle can neither be left nor paused.
  const bool isFirst = parameters.mission == 1 && context.player.getSetting("first_mission_first_time") != 1;
  if (isFirst) context.player.setSetting("first_mission_first_time", 1);
  const float left = app().stage().safe.left * 0.75f;
  if (!isFirst) {
    auto& back = *(backButton = &controls->add<Group>());
    back.place({61 + left, 73});
    back.add<engine::Picture>("gui/missions/back-btn", Vec{112, 114});
    onQuickPress(context, back, [this] {
      if (isFinished) return;
      battle->referee().retreat();
      context.server.send("sendStats",
                          "mission_id=" + std::to_string(parameters.mission) + "&field_name=leave");
      finish();
    });
    pauseButton = &controls->add<PauseButton>(context, [this](bool isOn) { pause(isOn); });
    pauseButton->place({55 + left, 180});
  }
  actions = &controls->add<ActionPanel>(context, *field);

  lessons = std::make_unique<BattleLessons>(*this, context, *field, *groups, parameters, isFirst,
                                            [this](bool isOn) { hold(isOn); });

  if (context.isDeveloper) workbench = std::make_unique<Workbench>(*this, *field, parameters);

  groups->tapped = [this](int) { lessons->groupTapped(); };
  actions->pressed = [this] { lessons->actionPressed(); };
  field->ordered = [this] { lessons->mapTapped(); };
  field->stepped = [this] { lessons->stepped(); };
  groups->wingChosen = [this](const battle::Wing& wing) { actions->offer(wing); };
  field->selectionChanged = [this] {
    actions->refresh();
    if (field->selected().empty() && !actions->hasWing()) groups->choose(0);
  };
  listen<kit::WindowAction>([this](const kit::WindowAction& window) {  // nobody fights behind a window
    if (isFinished) return;
    isCovered = window.action == kit::WindowAction::open;
    setTime();
  });
  every(250, [this](int) { actions->refresh(); });  // units lie down, enter houses, run out of orders
  field->groupTapped = [this](int group) { groups->choose(group); };
  field->heard = [this](const battle::Event& event) {
    groups->hear(event);
    if (std::holds_alternative<battle::event::Ended>(event)) finish();
  };
}

void BattleScene::begin() {
  const std::string mission = "mission_id=" + std::to_string(parameters.mission);
  context.server.send("sendStats", mission + "&field_name=started");
  context.player.addSettingValue("battles", 1);
  context.player.setSetting("last_search_data", "");
  context.player.officers.consumeGeneral();
  nlohmann::json army = nlohmann::json::array();
  for (const auto& [kind, count] : battle->referee().tally().start) army.push_back({kind, count});
  context.server.send("unitStats", mission + "&units=" + army.dump());
  lessons->start();
}

void BattleScene::setTime() {
  field->isPaused = isPaused || isHeld || isCovered;
  field->isPaused ? context.kronos.timeStop() : context.kronos.timeStart();
}

void BattleScene::hold(bool isOn) {
  isHeld = isOn;
  setTime();
  // The lesson has a button of its own in their corner.
  for (Group* button : {backButton, static_cast<Group*>(pauseButton)})
    if (button) button->visible = !isOn;
}

void BattleScene::pause(bool isOn) {
  if (isOn == isPaused || isFinished) return;
  isPaused = isOn;
  setTime();
  if (pauseButton) pauseButton->set(isOn);
  if (objectives) objectives->remove();
  if (!isOn) return;
  auto& strip = controls->add<Objectives>(context, parameters.mission, parameters.isPacked);
  const engine::Stage& stage = app().stage();
  const float above = groups->anyHelp() ? 118 : 0;  // of the reinforcements' buttons
  strip.place({218 + stage.safe.left * 0.75f, stage.height - 65 - above});
  objectives = strip;
}

void BattleScene::finish() {
  if (isFinished) return;
  isCovered = false;
  pause(false);
  hold(false);
  isFinished = true;
  lessons->ended();
  countLosses(context.player, battle->referee().outcome().tally);
  field->select({});
  field->isCommanded = false;
  controls->to({.alpha = 0}, {300}, [this] { controls->visible = false; });
  app().bus.send(BattleEnded{parameters, battle->referee().outcome()});
}

void BattleScene::willHide() {
  endAll();
  if (field && field->isPaused) context.kronos.timeStart();  // the base goes on
}

OpenBattle battleFrom(const std::map<std::string, std::string>& given) {
  const auto text = [&](const char* key) {
    const auto found = given.find(key);
    return found == given.end() ? std::string() : found->second;
  };
  const auto number = [&](const char* key, int other) {
    return text(key).empty() ? other : std::atoi(text(key).c_str());
  };
  OpenBattle battle;
  battle.mission = number("mission", 1);
  battle.isPacked = number("pack", 0) != 0;
  battle.isAuto = true;
  const std::string army = text("army");
  for (const char* at = army.c_str(); *at; at += *at == ',') {
    char* end = nullptr;
    const long kind = std::strtol(at, &end, 10);
    if (end == at) break;
    battle.kinds.push_back(int(kind));
    at = end;
  }
  battle.level = text("level");
  battle.seed = std::uint64_t(number("seed", 0));
  return battle;
}

}
