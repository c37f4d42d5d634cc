#include "battlefield/hud.h"

#include <algorithm>
#include <cmath>

#include "battle/map.h"
#include "battle/referee.h"
#include "battle/units.h"
#include "battlefield/open_battle.h"
#include "core/format.h"
#include "kit/icon.h"
#include "kit/motion.h"
#include "kit/sounds.h"

namespace battlefield {

using battle::Side, battle::Unit;
using engine::rgb;
namespace order = battle::order;

namespace {
constexpr int FIRST_REINFORCEMENT = 10;  // groups 10 to 12
constexpr int FEW_GROUPS = 5;            // with so many or fewer, help may be called
constexpr float PORTRAIT = 85, NARROW = 1100;
}

void onQuickPress(kit::Context& context, engine::Group& control, std::function<void()> action) {
  control.onTap([](const engine::Tap&) { return true; });
  control.onTouch([&context, &control, action = std::move(action)](const engine::Touch& touch) {
    if (touch.phase != engine::Touch::ended || !control.hit(control.toLocal(touch.start))) return true;
    context.sounds.click();
    control.stop();
    control.scale(0.9f);
    control.to({.scale = 1}, {.time = 180, .ease = engine::ease::outBack});
    action();
    return true;
  });
}

// --- groups

GroupButton::GroupButton(engine::Parent parent, kit::Context& context, int group,
                         std::function<void(GroupButton&)> pressed)
    : Group(parent), group(group), context(context) {
  auto& body = add<Group>();
  if (app().stage().width <= NARROW) body.scale(0.82f);  // two staggered columns
  bright = &body.add<engine::Picture>("gui/distribution/btn-selected", Vec{117, 119});
  plain = &body.add<engine::Picture>("gui/distribution/btn-def", Vec{117, 119});
  portrait = &body.add<Group>();
  badge = &body.add<engine::Picture>("gui/basescene/count", Vec{35, 37});
  badge->place({36, 34});
  label = &body.add<kit::TextShadow>("", engine::TextStyle{.size = 21, .colour = rgb(0xF8E7AD)});
  label->place({36, 33});
  bright->visible = false;
  onQuickPress(context, *this, [this, pressed = std::move(pressed)] { pressed(*this); });
}

void GroupButton::show(int unitKind, int number) {
  if (unitKind != kind) {
    kind = unitKind;
    portrait->clear();
    const auto& row = context.data.dict.units[kind];
    const auto mode = row.unitClass() == 2 ? kit::IconMode::pin : kit::IconMode::plain;
    portrait->add<engine::Picture>(kit::unitPicture(row, mode), Vec{PORTRAIT, 0});
  }
  if (number != count) label->setText(std::int64_t(count = number));
}

void GroupButton::setChosen(bool is) {
  chosen = is;
  bright->visible = is;
  plain->visible = !is;
  badge->look.hue = is ? -30.f : 0.f;
  label->setColor(is ? rgb(0xFFD801) : rgb(0xF8E7AD));
}

void GroupButton::flash() {
  for (engine::Picture* frame : {plain, bright}) frame->look.tint = {1, 0.25f, 0.2f};
  after(100, [this] {
    for (engine::Picture* frame : {plain, bright}) frame->look.tint = {};
  });
}

Vec GroupBar::place(int index) const {
  const engine::Stage& stage = app().stage();
  const float right = stage.width - stage.safe.right * 0.75f, k = float(index - 1);
  if (stage.width > NARROW) return {right - 67, 70 + 105 * k};  // all seven fit
  return {right - 65 - (index % 2 ? 0.f : 89.f), 75 + 68.5f * k};
}

GroupBar::GroupBar(engine::Parent parent, kit::Context& context, Field& field, bool hasReinforcements)
    : Group(parent), context(context), field(field), mayCall(hasReinforcements) {
  const auto pressed = [this](GroupButton& button) { press(button); };
  for (int i = 0; i < int(army.size()); ++i) {
    army[std::size_t(i)] = &add<GroupButton>(context, i + 1, pressed);
    army[std::size_t(i)]->place(place(i + 1));
    army[std::size_t(i)]->visible = false;
  }
  const engine::Stage& stage = app().stage();
  for (int i = 0; i < int(reinforcements.size()); ++i) {
    auto& slot =
        *(reinforcements[std::size_t(i)] = &add<GroupButton>(context, FIRST_REINFORCEMENT + i, pressed));
    slot.place({stage.width / 2 - 118 + 118 * float(i), 712});
    slot.visible = false;
  }
  listen<ReinforcementsBought>([this](const ReinforcementsBought&) {
    if (call) call->remove(), call = nullptr;
    isStale = true;
  });
  refresh();
}

void GroupBar::refresh() {
  isStale = false;
  struct Tally {
    int count = 0, kind = 0;
    float strongest = -1;
  };
  std::array<Tally, FIRST_REINFORCEMENT + 3> groups{};
  for (const Unit* unit : field.battle.units().of(Side::own)) {
    if (!unit->alive() || unit->computer || unit->group < 1 || unit->group >= int(groups.size())) continue;
    Tally& tally = groups[std::size_t(unit->group)];
    ++tally.count;
    if (unit->type->gun.damage > tally.strongest)
      tally.strongest = unit->type->gun.damage, tally.kind = unit->type->id;
  }
  for (const battle::Wing& wing : field.battle.air().wings())
    if (wing.group > 0 && wing.group < int(groups.size()))
      groups[std::size_t(wing.group)] = {wing.count, wing.kind};

  int place = 0;
  for (std::size_t i = 0; i < army.size(); ++i) {
    const Tally& tally = groups[i + 1];
    GroupButton& button = *army[i];
    const bool was = shown[i];
    shown[i] = tally.count > 0;
    if (shown[i]) {
      button.show(tally.kind, tally.count);
      const Vec goal = this->place(++place);
      if (!was) {
        button.stop();
        button.place(goal);
        button.visible = true;
        button.alpha = 1;
        button.scale(1);
      } else if (button.x != goal.x || button.y != goal.y) {
        button.to({.x = goal.x, .y = goal.y, .scale = 1}, {300});
      }
    } else if (was) {
      button.setChosen(false);
      button.to({.scale = 0.1f, .alpha = 0}, {300}, [&button] { button.visible = false; });
    }
  }
  bool anyHelp = false;
  for (std::size_t i = 0; i < reinforcements.size(); ++i) {
    const Tally& tally = groups[FIRST_REINFORCEMENT + i];
    reinforcements[i]->visible = tally.count > 0;
    if (tally.count) reinforcements[i]->show(tally.kind, tally.count);
    anyHelp |= tally.count > 0;
  }
  const bool callable = mayCall && !anyHelp && place <= FEW_GROUPS && !field.battle.over();
  if (callable && !call) showCall();
  if (!callable && call) call->remove(), call = nullptr;
}

void GroupBar::showCall() {
  const engine::Stage& stage = app().stage();
  call = &add<Group>();
  call->place({stage.width - 90 - stage.safe.right * 0.75f, stage.height - 95});
  call->add<engine::Picture>("gui/battle/help-btn", Vec{160, 160});
  const std::int64_t left = context.data.getSetting("backups_left");
  if (left > 0) {
    call->add<engine::Picture>("gui/basescene/count", Vec{45, 48}).place({52, -48});
    call->add<kit::TextShadow>(std::to_string(left), engine::TextStyle{.size = 26, .colour = rgb(0xF8E7AD)})
        .place({52, -49});
  } else {
    call->add<engine::Picture>("gui/force/excl-icon", Vec{60, 60}).place({52, -48});
  }
  onQuickPress(context, *call, [this] {
    if (context.data.getSetting("backups_left") <= 0) return app().bus.send(ReinforcementsWanted{});
    context.data.addSettingValue("backups_left", -1);
    field.order(order::Reinforce{});
    refresh();
  });
}

void GroupBar::choose(int group) {
  for (GroupButton* button : army) button->setChosen(button->group == group);
  for (GroupButton* button : reinforcements) button->setChosen(button->group == group);
}

void GroupBar::press(GroupButton& button) {
  const bool again = button.isChosen() && !field.selected().empty();
  field.aimAt({});
  if (tapped) tapped(button.group);
  choose(button.group);
  for (const battle::Wing& wing : field.battle.air().wings())
    if (wing.group == button.group) {
      field.select({});
      choose(button.group);
      if (wingChosen) wingChosen(wing);
      return;
    }
  field.selectGroup(button.group);
  const auto& units = field.selected();
  if (!again || units.empty()) return;
  const auto id = units[std::size_t(app().random.whole(0, std::int64_t(units.size()) - 1))];
  if (const Unit* unit = field.battle.units().alive(id)) field.camera.glideTo(toVec(unit->at));
}

void GroupBar::hear(const battle::Event& event) {
  namespace is = battle::event;
  if (std::holds_alternative<is::UnitJoined>(event) || std::holds_alternative<is::UnitDied>(event) ||
      std::holds_alternative<is::UnitLeft>(event) || std::holds_alternative<is::PlaneComing>(event))
    if (!std::exchange(isStale, true)) after(0, [this] { refresh(); });
  if (auto hit = std::get_if<is::UnitHit>(&event))
    if (const Unit* unit = field.battle.units().find(hit->unit);
        unit && unit->side == Side::own && unit->group) {
      for (GroupButton* button : army)
        if (button->group == unit->group && button->visible) button->flash();
      for (GroupButton* button : reinforcements)
        if (button->group == unit->group && button->visible) button->flash();
    }
}

// --- actions

ActionPanel::ActionPanel(engine::Parent parent, kit::Context& context, Field& field)
    : Group(parent), context(context), field(field) {}

engine::Group& ActionPanel::button(std::string_view picture, Vec size, int tier) {
  const engine::Stage& stage = app().stage();
  auto& group = add<Group>();
  group.place({115 + stage.safe.left * 0.75f, stage.height - 115 - 135 * float(tier - 1)});
  group.add<engine::Picture>("gui/battle/" + std::string(picture), size);
  return group;
}

void ActionPanel::offer(const battle::Wing& chosen) {
  wing = chosen;
  shown.reset();
  clear();
  const int kind = chosen.kind;
  const bool isScout = kind == 60 || kind == 65 || context.data.dict.units[kind].type == 41;
  const bool men = kind == 66 || kind == 67 || kind == 160 || kind == 161;
  auto& group = men           ? button("action-paratrooper", {170, 214}, 1)
                : kind == 163 ? button("action-tank-desant", {170, 214}, 1)
                              : button("action-airattack", {243, 158}, 1);
  onQuickPress(context, group, [this, isScout] { press(isScout ? Action::scout_plane : Action::airstrike); });
}

void ActionPanel::refresh() {
  std::vector<const Unit*> units;
  for (battle::UnitId id : field.selected())
    if (const Unit* unit = field.battle.units().alive(id)) units.push_back(unit);
  if (wing && units.empty()) {  // its button stays while others die
    const auto& wings = field.battle.air().wings();
    if (std::any_of(wings.begin(), wings.end(), [&](const auto& one) { return one.group == wing->group; }))
      return;
  }
  if (field.aiming().kind == Aim::tow && !units.empty()) return;  // waits for a gun to fetch
  wing.reset();
  auto buttons = chooseActions(units);
  // While guns fire at a cell, every tap on the map moves their fire.
  const auto cancels = [](const ActionButton& one) { return one.action == Action::cancel; };
  if (std::any_of(buttons.begin(), buttons.end(), cancels)) field.aimAt({Aim::barrage});
  if (buttons == shown) return;
  if (field.aiming().kind == Aim::barrage && std::none_of(buttons.begin(), buttons.end(), cancels))
    field.aimAt({});
  build(buttons);
}

void ActionPanel::build(const std::vector<ActionButton>& buttons) {
  shown = buttons;
  clear();
  for (const ActionButton& one : buttons) {
    if (!one.action) {
      addFormation(one.tier);
      continue;
    }
    static constexpr std::string_view PICTURES[] = {"mine",  "desant", "hook", "unhook", "transport",
                                                    "shot",  "shot",   "shot", "leave",  "lie",
                                                    "stand", "bury",   "move"};
    const Action action = *one.action;
    const auto size = action == Action::mine ? Vec{195, 165} : Vec{170, 202};
    auto& group = button("action-" + std::string(PICTURES[std::size_t(action)]), size, one.tier);
    if (action == Action::shot || action == Action::longshot || action == Action::cancel)
      group.add<engine::Picture>("gui/battle/fire", Vec{131, 88}).place({92, 22});
    if (action == Action::cancel) group.add<engine::Picture>("gui/battle/action-cancel", Vec{99, 102}).y = 20;
    onQuickPress(context, group, [this, action] { press(action); });
  }
}

void ActionPanel::addFormation(int tier) {
  const engine::Stage& stage = app().stage();
  auto& group = add<Group>();
  group.place({120 + stage.safe.left * 0.75f, stage.height - 65 - 152 * float(tier - 1)});
  auto& picture = group.add<engine::Picture>("gui/battle/pos" + std::to_string(formation), Vec{172, 102});
  onQuickPress(context, group, [this, &picture] {
    field.order(order::SpreadOut{field.selected(), formation});
    formation = formation % 3 + 1;
    picture.set("gui/battle/pos" + std::to_string(formation), Vec{172, 102});
  });
}

void ActionPanel::press(Action action) {
  if (pressed) pressed();
  const auto units = field.selected();
  bool isDone = false;  // those units are busy now or gone: nobody stays selected
  switch (action) {
    case Action::mine:
      field.order(order::LayMine{units});
      isDone = true;
      break;
    case Action::desant:
      field.order(order::Disembark{units});
      isDone = true;
      break;
    case Action::hook:
      field.aimAt({Aim::tow});
      build({{Action::unhook}});
      return shown.reset();
    case Action::unhook:
      field.aimAt({});
      field.order(order::Unhook{units});
      break;
    case Action::transport:
    case Action::cancel:
      field.aimAt({});
      field.order(order::Deploy{units, false});
      break;
    case Action::shot:
      field.order(order::Deploy{units, true});
      break;
    case Action::longshot:
      return field.aimAt({Aim::barrage});
    case Action::leave:
      field.order(order::LeaveBuilding{units});
      break;
    case Action::lie:
    case Action::stand:
      field.order(order::Crouch{units, action == Action::lie});
      break;
    case Action::bury:
    case Action::move:
      field.order(order::DigIn{units, action == Action::bury});
      isDone = true;
      break;
    case Action::airstrike:
    case Action::scout_plane:
      if (!wing) return;
      if (wing->needsTarget()) return field.aimAt({Aim::airStrike, wing->group});
      field.order(order::AirSupport{wing->group, {}});
      break;
  }
  if (isDone)
    field.select({});
  else
    refresh();
}

// --- time and pause

MissionTimer::MissionTimer(engine::Parent parent, kit::Context& context, const battle::Battle& battle)
    : Group(parent), battle(battle) {
  place({app().stage().width / 2, 0});
  auto& plate = add<engine::Picture>("gui/battle/top-text-bg", Vec{479, 122});
  plate.anchor = {0.5f, 0};
  plate.y = -44;  // only its lower half hangs into the picture
  const bool hold = battle.setup().mission.winTimeType == 1;
  auto& title = add<kit::TextShadow>(context.texts[hold ? "time_to_hold_out" : "time_to_win"] + ":",
                                     engine::TextStyle{.size = 18, .align = engine::Align::right});
  title.place({-26, 30});
  title.fit(150);
  for (const float shadow : {2.f, 0.f}) {
    for (const char* name : {"gui/battle/timer-icon", "gui/battle/timer-arrow"}) {
      auto& picture = add<engine::Picture>(name);
      picture.place({0, 30 + shadow});
      if (shadow > 0) picture.look.tint = {0, 0, 0, 0.7f};
      if (std::string_view(name).ends_with("arrow"))
        picture.eachFrame([&picture](engine::Ms ms) {
          picture.rotation = std::fmod(picture.rotation + float(ms) * 0.072f, 360.f);
        });
    }
  }
  label = &add<kit::TextShadow>(
      "", engine::TextStyle{.size = 39, .colour = rgb(0xFFC322), .align = engine::Align::left});
  label->place({28, 30});
  refresh();
}

void MissionTimer::refresh() {
  const int left = int(std::max(0.0, battle.referee().timeLeft().value_or(battle.setup().mission.winTime)));
  if (left == shownTime) return;
  shownTime = left;
  char text[16];
  std::snprintf(text, sizeof text, "%d:%02d", left / 60, left % 60);
  label->setText(text);
}

PauseButton::PauseButton(engine::Parent parent, kit::Context& context, std::function<void(bool)> changed)
    : Group(parent) {
  pause = &add<engine::Picture>("gui/battle/pause-btn1", Vec{94, 96});
  go = &add<engine::Picture>("gui/battle/pause-btn2", Vec{94, 96});
  go->visible = false;
  onQuickPress(context, *this, [this, changed = std::move(changed)] {
    set(!isPaused);
    changed(isPaused);
  });
}

void PauseButton::set(bool is) {
  isPaused = is;
  pause->visible = !is;
  go->visible = is;
}

}
