#include "campaign/mission_scene.h"

#include "api/server.h"
#include "base/open_base.h"
#include "battlefield/controls.h"
#include "battlefield/objectives.h"
#include "campaign/army_draft.h"
#include "campaign/briefing.h"
#include "campaign/colours.h"
#include "core/constants.h"
#include "core/edition.h"
#include "core/lessons.h"
#include "kit/open_windows.h"
#include "kit/press.h"
#include "kit/sounds.h"
#include "kit/speech.h"
#include "kit/text.h"
#include "kit/tutor.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"

namespace campaign {

namespace lesson = core::lesson;

using engine::Align, engine::Picture, engine::rgb, engine::Vec;

MissionScene::MissionScene(engine::Parent parent, kit::Context& context, const OpenMissions& parameters)
    : Scene(parent), context(context), from(parameters.from), progress(context.player) {
  const engine::Stage& stage = app().stage();
  const Vec natural{1663, 768};
  auto& ground = add<Picture>("gui/missions/bg.jpg", natural * std::max(1.f, stage.width / natural.x));
  ground.place(stage.centre());
  kit::blockTouches(ground);

  panel = &add<engine::Group>();
  back = &add<Picture>("gui/missions/back-btn", Vec{112, 114});
  back->place({61 + battlefield::controlInsets(stage).left, 73});
  const auto goBack = [this] { app().scenes.go(base::OpenBase{}); };
  kit::onPress(context, *back, goBack, kit::Press::push);
  kit::backKeyPresses(context, *back, goBack);
  buildList();
}

void MissionScene::didShow() {
  const auto play = [this] { music = context.sounds.loopMusic(*this, "mission-selection-loop-1", 0); };
  play();
  // The music ends when the game's window is hidden, so it has to be started again.
  listen<engine::WindowShown>([this, play](const engine::WindowShown&) {
    if (!music.active()) play();
  });
  context.server.updateMyData();
  teachInfo();
  // The player may already be about to tap a mission.
  if (!teachOnEntry()) context.windows.whenFree(*this, [this] { openNews(); });
}

// Asks for a rating of the game, or tells the player that a general has been promoted.
void MissionScene::openNews() {
  if (context.player.getSetting("rated") == 3 && context.windows.open<kit::open::Rate>()) return;
  if (const int promoted = context.player.generals.updateCurrentGeneral())
    context.windows.open(kit::open::Promotion{promoted});
}

void MissionScene::willHide() {
  context.sounds.playMusic();
  // openNews() also does this, but a player who hurries into battle leaves before.
  context.player.generals.updateCurrentGeneral();
}

void MissionScene::buildList() {
  const engine::Stage& stage = app().stage();
  list = &add<MissionList>(context, progress, [this](MissionChoice choice) {
    hasTappedMission = true;
    if (shown != choice || choice.mission == 1) choose(choice);
  });
  list->place(
      {stage.width - MissionList::WIDTH / 2 - battlefield::controlInsets(stage).right, stage.height / 2});
  chooseFirst();
}

// Selects a mission when the scene opens: usually Progress::suggested(). Players who come from a mission of a
// pack find that mission selected.
void MissionScene::chooseFirst() {
  const int next = progress.suggested();
  if (from.isPacked && list->show(from)) return choose(from);
  if (from.isPacked || !progress.isWon(next)) return choose({next});
  // The player has already won the suggested mission, so select the mission that they played last. If all its
  // objectives are reached, the list doesn't contain it any more. Then select the next one in the list.
  const int last = from.mission ? from.mission : int(context.player.getSetting("last_mission"));
  for (int mission = last; mission && mission <= context.player.dict.missions.size(); ++mission)
    if (list->show({mission})) return choose({mission});
  list->show({next});
  choose({next});
}

void MissionScene::choose(MissionChoice choice) {
  shown = choice;
  list->select(choice);
  context.server.getMissionPathCache(choice.mission, choice.isPacked);
  if (progress.highestWon() > context.player.getSetting("max_mission"))
    context.player.setSetting("max_mission", progress.highestWon());
  showInfo(choice);
  if (hasTappedMission) teachInfo();
}

void MissionScene::showInfo(MissionChoice choice) {
  const store::dict::Mission& mission = context.player.dict.missionsOf(choice.isPacked)[choice.mission];
  const engine::Stage& stage = app().stage();
  panel->clear();
  panel->stop();
  panel->alpha = 0;
  panel->to({.alpha = 1}, {.time = 500, .delay = 100});

  const engine::Insets insets = battlefield::controlInsets(stage);
  const float left = 128 + insets.left, right = stage.width - MissionList::WIDTH - 14 - insets.right;
  const float middle = (left + right) / 2, width = right - left;

  addTitle(mission, middle, width);

  constexpr float MAP_WIDTH = 991, MAP_HEIGHT = 552;
  const float scale = std::min(0.74f, width / MAP_WIDTH);
  auto& briefing = panel->add<Briefing>(mission);
  briefing.place({middle, 82 + MAP_HEIGHT * scale / 2});
  briefing.scale(scale);

  // Plates with the units that the mission asks for are beside the text, or below it on narrow screens.
  const float below = 82 + MAP_HEIGHT * scale + 8;
  const bool isNarrow = width < 620;
  const float plates = 300, column = isNarrow ? width : width - plates - 20;
  auto& text = panel->add<kit::RichText>(
      mission.text.text, kit::RichStyle{.size = 26,
                                        .width = column,
                                        .height = stage.height - (isNarrow ? 235 : 130) - below,
                                        .align = Align::left,
                                        .colour = rgb(0xF4EEDC)});
  text.place({left + column / 2, below + text.height() / 2});
  // A dark box behind the text, because the scene's background makes words hard to read.
  const float rows = isNarrow ? text.height() + 90 : std::max(text.height(), 74.f);
  auto& ground = panel->add<engine::Box>(Vec{width + 28, rows + 22}, engine::Colour{0, 0, 0, 0.45f}, 10);
  ground.place({middle, below + rows / 2});
  text.toFront();
  if (isNarrow)
    addRequirements(mission, middle, below + text.height() + 30, plates);
  else
    addRequirements(mission, right - plates / 2, below + 14, plates);

  const float edge = 18 + insets.left;
  panel->add<battlefield::Objectives>(context, choice.mission, choice.isPacked, right - 256 - edge)
      .place({edge, stage.height - 65});
  addStartButton(choice, {right - 128, stage.height - 62});
}

void MissionScene::addTitle(const store::dict::Mission& mission, float x, float width) {
  auto& title = panel->add<engine::Group>();
  title.place({x, 40});
  title.add<Picture>("gui/missions/title-bg", Vec{std::min(640.f, width), 70});
  auto& name = title.add<kit::Label>(mission.name, engine::TextStyle{.size = 34, .colour = AMBER});
  name.y = -14;
  name.fit(std::min(500.f, width - 100));
  title.add<kit::Label>(mission.dates, engine::TextStyle{.size = 18, .colour = PALE}).y = 13;
}

void MissionScene::addStartButton(MissionChoice choice, Vec at) {
  auto& button = panel->add<engine::Group>();
  startButton = &button;
  button.place(at);
  // In a pack, only open missions can be selected.
  const bool isOpen = choice.isPacked || progress.isOpen(choice.mission);
  button.add<Picture>(isOpen ? "gui/kit/btn-battle" : "gui/kit/btn-battle-bw", Vec{256, 106});
  auto& label = button.add<kit::Label>(context.texts["to_battle"], engine::TextStyle{.size = 34});
  label.fit(136);  // fits between the button's arrows
  if (isOpen) {
    // The animation is short, because the player may want to press the button at once.
    button.from({.scale = 1.3f}, {.time = 300, .ease = engine::ease::outBack});
  }
  const store::dict::Mission& mission = context.player.dict.missionsOf(choice.isPacked)[choice.mission];
  // A mission with the map "level101" is only announced.
  if (mission.map_id != "level101" && isOpen)
    kit::onPress(context, button, [this, choice] { start(choice); }, kit::Press::push);
}

void MissionScene::addRequirements(const store::dict::Mission& mission, float x, float y, float width) {
  using enum core::Family;
  const std::pair<core::Family, const char*> families[] = {
      {infantry, "infantry"}, {artillery, "artillery"}, {vehicle, "vehicles"}};
  const int recommended[] = {mission.min_sold, mission.min_arta, mission.min_tanks};
  std::vector<int> shownClasses;
  for (int i = 0; i < 3; ++i)
    if (recommended[i] > 0) shownClasses.push_back(i);
  if (shownClasses.empty()) return;
  auto& header =
      panel->add<kit::Label>(context.texts["min_units_count"], engine::TextStyle{.size = 20, .colour = PALE});
  header.place({x, y});
  header.fit(width - 10);
  const float size = width / 300;
  float at = x - 49 * size * float(shownClasses.size() - 1);
  for (int i : shownClasses) {
    int owned = 0;
    for (const player::Unit& unit : context.player.army.units)
      owned += unit.status == player::Unit::ready &&
               context.player.dict.units[unit.dict_unit_id].family() == families[i].first;
    const bool isShort = owned < recommended[i];
    auto& plate = panel->add<engine::Group>();
    plate.place({at, y + 42});
    plate.scale(0.74f * size);
    plate.add<Picture>(isShort ? "gui/missions/army-plate-red" : "gui/missions/army-plate", Vec{132, 56});
    plate.add<Picture>(std::string("gui/distribution/icon-") + families[i].second, Vec{46, 41}).x = -30;
    plate.add<kit::Label>(std::to_string(recommended[i]), engine::TextStyle{.size = 32}).x = 28;
    at += 98 * size;
  }
}

void MissionScene::start(MissionChoice choice) {
  if (isStarting) return;
  isStarting = true;
  if (!choice.isPacked) context.player.setSetting("last_mission", choice.mission);
  app().scenes.go(OpenPlacement{choice});
}

// --- lessons

// Points at the start button. Missions of packs have no lessons.
void MissionScene::teachInfo() {
  if (shown.isPacked) return;
  const player::Player& player = context.player;
  const kit::Light light{.lesson = lesson::START_BUTTON.in(player.edition),
                         .target = *startButton,
                         .size = 0.15f,
                         .delay = 1500};
  if (isNewcomer(player)) {
    if (hasTappedMission && isBrief())
      context.tutor.light(*this, light);
    else if (hasTappedMission)
      context.tutor.say(
          *this,
          {.lesson = light.lesson, .target = light.target, .keptVisible = keptVisible(), .size = light.size});
    return;
  }
  const auto highlight = [&](int target, int lesson, store::NumberKey key) {
    if (shown.mission != target || !player.lessons.isPassed(lesson) || player.getSetting(key) != 0) return;
    if (!player.records.reachedObjectives(target).empty() || !context.tutor.isOn()) return;
    context.player.setSetting(key, 1);
    context.tutor.light(*this, light);
  };
  highlight(2, lesson::GOOD_BUILDINGS, "mission_highlighted2");
  highlight(3, lesson::NEXT_BATTLE.in(player.edition), "mission_highlighted3");
}

std::function<std::vector<engine::Rect>()> MissionScene::keptVisible() const {
  return [this] { return std::vector{panel->boundsOnScreen()}; };
}

bool MissionScene::isBrief() const { return context.player.getSetting("tutorial_variant") == 1; }

bool MissionScene::teachOnce(int lesson, const engine::Node& control, engine::Ms delay) {
  if (context.player.lessons.isPassed(lesson)) return false;
  return context.tutor.say(*this, {.lesson = lesson,
                                   .target = control,
                                   .keptVisible = keptVisible(),
                                   .size = 0.1f,
                                   .delay = delay,
                                   .began = [this, lesson] { context.player.lessons.pass(lesson); }});
}

// Returns false if no lesson is due.
bool MissionScene::teachOnEntry() {
  const player::Player& player = context.player;
  if (context.tutor.isOn() && isNewcomer(player) && list->firstRow()) {
    kit::Target first(*list->firstRow());
    // The first mission is already selected, so the player may also tap the start button.
    first.isAlternative = [this](Vec at) {
      return startButton && startButton->boundsOnScreen().contains(at);
    };
    const kit::Light light{.lesson = lesson::FIRST_MISSION.in(player.edition),
                           .target = std::move(first),
                           .size = 0.09f,
                           .words = context.texts["tutorial_first_mission"]};
    if (isBrief())
      context.tutor.light(*this, light);
    else
      context.tutor.say(*this, {.lesson = light.lesson,
                                .target = light.target,
                                .keptVisible = keptVisible(),
                                .size = light.size,
                                .words = light.words});
    return true;
  }
  if (const int lesson = kit::missionLesson(player.dict, from.isPacked ? 0 : from.mission);
      lesson && isBrief() && context.tutor.isOn()) {
    context.tutor.say(*this, {.lesson = lesson, .isMission = true});
    return true;
  }
  if (progress.wonCount() == 1 && teachOnce(lesson::NEXT_MISSION, *startButton, 1000)) return true;
  if (progress.wonCount() == 2 && teachOnce(lesson::NEXT_BATTLE.in(player.edition), *startButton, 1000))
    return true;
  return player.edition.party == core::AMERICANS && player.getSetting("base_no_enough") == 1 &&
         teachOnce(lesson::BACK_TO_BASE, *back, 300);
}

}
