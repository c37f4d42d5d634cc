#include "campaign/results.h"

#include <cmath>

#include "api/reports.h"
#include "api/server.h"
#include "base/open_base.h"
#include "battlefield/end_box.h"
#include "battlefield/goal_places.h"
#include "battlefield/objectives.h"
#include "campaign/colours.h"
#include "campaign/open_campaign.h"
#include "campaign/progress.h"
#include "core/format.h"
#include "core/lessons.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/pane.h"
#include "kit/sounds.h"
#include "kit/tutor.h"
#include "kit/windows.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/records.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace campaign {

using core::Objective;
using engine::Align, engine::Picture, engine::rgb, engine::Vec;
using kit::Pane;

namespace {

constexpr float FRAME_TOP = -345;
const engine::Colour DIM = rgb(0xBDB69F), PAPER = rgb(0xE9E2CC);

void comeIn(engine::Node& row, int number) {
  row.from({.scale = 1.2f, .alpha = 0}, {.time = 300, .delay = 400 + 100.0 * number});
}

// The player's result for an objective that they missed: the time of the battle, or the units destroyed and
// lost.
std::string missedBy(const core::Texts& texts, Objective objective, const battle::Outcome& outcome) {
  const std::string lost = std::to_string(outcome.tally.armyLosses);
  switch (objective) {
    case Objective::fastVictory:
      return std::to_string(int(std::ceil(outcome.battleTime))) + ' ' + texts["sec"];
    case Objective::fewerLosses:
      return std::to_string(outcome.tally.killCount) + " : " + lost;
    case Objective::noLosses:
      return lost;
    default:
      return "";
  }
}

void addRows(engine::Group& body, kit::Context& context, const battlefield::OpenBattle& battle,
             const battle::Outcome& outcome) {
  const auto reached = context.player.records.reachedObjectives(battle.mission, battle.isPacked);
  Pane rows(body, {560, 375}, {-118, FRAME_TOP + 368});
  for (const Objective objective : core::OBJECTIVES) {
    const bool isReached = reached.contains(objective);
    const auto [title, text] =
        battlefield::objectiveText(context, battle.mission, battle.isPacked, objective);
    auto& row = rows.top(375.f / core::OBJECTIVES.size()).add<engine::Group>();
    Pane rest(row, {560, 74});
    rest.add<Picture>("gui/popup-win-new/row-bg", rest.size());
    rest = rest.inside(6, 14);
    const bool isNew = outcome.newlyReached.contains(objective);
    rest.left(64, 6).add<Picture>(isNew ? "gui/missions/medal-big" : "gui/missions/medal-bw-big",
                                  Vec{50, 51});
    Pane result = rest.right(70, 6);
    rest.top(23).write(title, 18, isReached ? AMBER : DIM, Align::left);
    rest.top(18).write(text, 21, isReached ? PAPER : DIM, Align::left);
    if (isReached && !outcome.reached.contains(objective)) {
      // reached in an earlier battle, but not in this one
      row.alpha = 0.6f;
      result.top(24).add<Picture>("gui/missions/check", Vec{32, 30});
      result.write(context.texts["objective_earlier"], 17, DIM);
    } else if (isReached) {
      result.add<Picture>("gui/missions/check", Vec{40, 38});
    } else {
      result.write(missedBy(context.texts, objective, outcome), 24, DIM);
    }
    comeIn(row, int(objective));
  }
}

void turn(engine::Node& rays) {
  rays.by({.rotation = 360}, {60'000}, [&rays] { turn(rays); });
}

void addRays(engine::Group& body, float top) {
  auto& field = body.add<engine::Clip>(Vec{798, 522});
  field.y = top + 394;
  auto& rays = field.add<Picture>("gui/kit/rays", Vec{1500, 1500});
  rays.y = -200;
  rays.alpha = 0.4f;
  turn(rays);
}

void drop(engine::Node& band) {
  const float rest = band.y;
  band.y = rest - 260;
  band.alpha = 0;
  band.to({.alpha = 1}, {.time = 80, .delay = 600});
  band.to({.y = rest}, {.time = 450, .delay = 600, .ease = engine::ease::outBounce});
}

// Large amounts are counted up from 0. Small amounts appear at once: while a small amount is counted up, the
// player could believe that the visible number is already the result.
void count(kit::Label& label, int amount, engine::Ms delay) {
  constexpr int GREAT = 20, steps = 12;
  if (amount < GREAT) return label.setText(amount);
  label.setText(0);
  label.after(delay, [&label, amount, steps] {
    label.every(700.0 / steps, [&label, amount, steps](int n) { label.setText(amount * n / steps); }, steps);
  });
}

void addReason(kit::Popup& popup, const std::string& reason, float y, bool isGoal = false) {
  Pane rest(popup.body(), {640, 90}, {0, y});
  rest.add<Picture>("gui/popup-win-new/row-bg", rest.size());
  if (isGoal) rest.left(100).add<Picture>("gui/missions/medal-bw-big", Vec{68, 70});
  rest.inside(28, 0).write(reason, 30, PALE);
}

std::string lostPlaceText(const core::Texts& texts, const battle::LostPlace& fallen) {
  return texts["place_fell" + std::string(battlefield::sideOf(fallen.at, fallen.middle))];
}

// Closes the result window. If units have survived, the player loses them, and must confirm this first: the
// tap may have been meant for the battlefield.
void confirmLosingArmy(kit::Context& context, engine::App& app, kit::Popup& result, int living) {
  if (result.closing()) return;
  if (living == 0) return void(result.hide());
  kit::showNotice(context, app,
                  {.title = context.texts["you_lose_army"],
                   .text = core::fill(context.texts["lose_survivors"], "##1", std::to_string(living)),
                   .button = context.texts["yes"],
                   .pressed =
                       [result = engine::Ref(result)] {
                         if (result) result->hide();
                       },
                   .other = context.texts["not_now"]});
}

// Tells how many free calls for reinforcements are left. The player can buy more while the window is open.
void addFreeCalls(kit::Popup& popup, kit::Context& context, float y) {
  auto& text = popup.body().add<kit::RichText>(
      "", kit::RichStyle{.size = 22, .width = 620, .height = 54, .lineHeight = 24, .colour = PALE});
  text.y = y;
  const auto refresh = [&text, &context] {
    const auto calls = context.player.getSetting("backups_left");
    text.setText(calls > 0 ? core::fill(context.texts["free_backups"], "##1", std::to_string(calls)) : "");
  };
  refresh();
  text.listen<battlefield::ReinforcementsBought>(
      [refresh](const battlefield::ReinforcementsBought&) { refresh(); });
}

// Adds "Continue" and "Retry" to the window of a defeat. Returns the second one.
kit::Button& addDefeatButtons(kit::Context& context, engine::App& app, kit::Popup& popup,
                              const battlefield::OpenBattle& battle, const battle::Outcome& outcome) {
  // Not the units in the saved game: after another try, those that fell in an earlier one are missing there.
  int living = 0;
  for (const auto& [kind, number] : outcome.survivors) living += number;
  Pane foot(popup.body(), {560, 104}, {0, popup.frame().y / 2 - 102});
  Pane left = foot.left(280), right = foot;
  left.top(32).inside(10, 0).write(context.texts["you_lose_army"], 22, PAPER);
  right.top(32).inside(10, 0).write(context.texts["same_army_free"], 22, PAPER);
  auto& leave = left.add<kit::Button>(
      context, kit::plateButton(context.texts["continue"], kit::ButtonColour::grey),
      [&context, &app, &popup, living] { confirmLosingArmy(context, app, popup, living); });
  context.tutor.addExit(leave);
  return right.add<kit::Button>(context, kit::plateButton(context.texts["retry"]),
                                [&context, &app, &popup, battle] {
                                  context.server.send(api::SendStats{battle.mission, "replays"});
                                  popup.closed = [&app, battle = battlefield::OpenBattle(battle)]() mutable {
                                    battle.isRestart = true;
                                    app.scenes.go(battle);
                                  };
                                  popup.hide();
                                });
}

// Shows the medals for objectives reached for the first time, and what is paid back for lost units.
void addPayout(engine::Group& body, kit::Context& context, const Payout& payout) {
  const bool hasLosses = payout.steel > 0 || payout.soldiers > 0;
  Pane rest(body, {200, 460}, {286, FRAME_TOP + 392});
  if (!hasLosses) rest.top(66);  // the medals stand alone, beside the middle of the objectives
  Pane prize = rest.top(220);
  if (payout.medals > 0) prize.top(36).write(context.texts["reward_header"], 26, AMBER);
  auto& medal = prize.add<engine::Group>();
  medal.add<Picture>("gui/kit/laurels", Vec{224, 190});
  if (payout.medals > 0) {
    medal.add<kit::Icon>(context, store::Currency::badges, 1.1f).y = -22;
    count(kit::write(medal, "", 46, {0, 50}), payout.medals, 900);
  } else {
    medal.add<Picture>("gui/missions/medal-big", Vec{102, 105});
  }
  comeIn(medal, 1);

  if (!hasLosses) return;
  rest.top(42).write(context.texts["reward_losses"], 26, AMBER);
  const std::pair<store::Currency, int> repaid[] = {{store::Currency::steel, payout.steel},
                                                    {store::Currency::soldiers, payout.soldiers}};
  for (const auto& [currency, amount] : repaid) {
    if (amount == 0) continue;
    auto& row = rest.top(76, 6).add<engine::Group>();
    Pane cells(row, {176, 76});
    cells.add<Picture>("gui/popup-win-new/reward-bg", cells.size());
    cells.left(88).add<kit::Icon>(context, currency, 0.62f);
    count(cells.left(72).write("", 34), amount, 1000);
    comeIn(row, 3);
  }
}

}

kit::Popup& resultFrame(kit::Context& context, engine::App& app, Result result, const std::string& headline,
                        const std::string& below, bool hasCross) {
  constexpr const char* PICTURES[] = {"popup-win", "popup-defeat", "popup-defeat2"};
  const bool isVictory = result == Result::victory;
  // Other windows have the same parent. So a window that opens later, such as the prize wheel, covers this one.
  auto& popup = context.windows.currentView().add<kit::Popup>(
      context, kit::PopupStyle{.frame = std::string("gui/popup-win-new/") + PICTURES[int(result)],
                               .hideCloseButton = !hasCross});
  popup.place(app.stage().centre());
  context.sounds.play(popup, isVictory ? "victory" : "lose");
  const float top = -popup.frame().y / 2;
  if (isVictory) addRays(popup.body(), top);
  auto& band = popup.body().add<engine::Group>();
  band.place({0, top + 79});
  if (isVictory) {
    band.add<Picture>("gui/popup-win-new/ribbon").y = 17;
    drop(band);
  }
  // Cream letters with a dark edge are legible on the ribbons of victory and defeat.
  engine::TextStyle style{.size = 46, .colour = rgb(0x4A2408)};
  constexpr Vec RIM[] = {{-2, 0}, {2, 0}, {0, -2}, {0, 2}, {2, 3}};
  for (const Vec way : RIM) {
    auto& rim = band.add<kit::Label>(headline, style);
    rim.place(way);
    rim.fit(540);
  }
  style.colour = rgb(0xFFF3D0);
  band.add<kit::Label>(headline, style).fit(540);
  auto& second = popup.body().add<kit::Label>(below, engine::TextStyle{.size = 26, .colour = PAPER});
  second.place({0, top + 156});  // below the ends of the ribbon
  second.fit(680);
  return popup;
}

void showVictory(kit::Context& context, engine::App& app, const battlefield::OpenBattle& battle,
                 const battle::Outcome& outcome, const Payout& payout) {
  const bool isGone = !battle.isPacked && !Progress(context.player).isListed(battle.mission);
  kit::Popup& popup = resultFrame(
      context, app, Result::victory, context.texts["congratulations"],
      context.texts["mission_completed"] + (isGone ? ". " + context.texts["leaves_list"] : ""), true);
  addRows(popup.body(), context, battle, outcome);

  auto& column = popup.body().add<engine::Group>();
  if (isGone) column.y = 16;  // the text above the rewards is longer
  addPayout(column, context, payout);

  auto& next = popup.body().add<kit::Button>(context, kit::plateButton(context.texts["continue"]),
                                             [&popup] { popup.hide(); });
  next.place({0, popup.frame().y / 2 - 76});
  const bool isFirst =
      battle.mission == 1 && !battle.isPacked && outcome.newlyReached.contains(Objective::victory);
  popup.closed = [&context, &app, missions = OpenMissions{battle.mission, battle.isPacked}, isFirst] {
    if (isFirst) {
      context.player.setSetting("last_tutorial_step2", core::FIRST_MISSION_WON);
      context.server.send(api::LastTutorialStep2{});
    }
    app.scenes.go(missions);
  };
}

void showDefeat(kit::Context& context, engine::App& app, const battlefield::OpenBattle& battle,
                const battle::Outcome& outcome) {
  const bool isFifth = context.player.getSetting("loses_show") % 5 == 0;
  const bool isGoalLost = outcome.reason == battle::EndReason::failPrimary;
  kit::Popup& popup =
      resultFrame(context, app, isFifth ? Result::offer : Result::defeat, context.texts["mission_failed"],
                  context.texts[isGoalLost ? "primary_fail" : "fail_reason"], false);
  const store::dict::Mission& mission = context.player.dict.missionsOf(battle.isPacked)[battle.mission];
  const std::string reason =
      isGoalLost ? std::string(mission.target1_name) : battlefield::reasonOf(context.texts, outcome.reason);
  const float middle = isFifth ? -90 : -20;
  addReason(popup, reason, middle, isGoalLost);
  if (outcome.lostPlace) {
    auto& place = popup.body().add<kit::Label>(
        lostPlaceText(context.texts, *outcome.lostPlace) + ". " +
            core::fill(context.texts["taken_by"], "##1",
                       context.player.dict.units[outcome.lostPlace->by].name.text),
        engine::TextStyle{.size = 24, .colour = PAPER});
    place.y = middle + 66;
    place.fit(640);
  }

  popup.closed = [&context, &app, missions = OpenMissions{battle.mission, battle.isPacked}] {
    // If this fails, the survivors return at the next start of the game.
    std::ignore = context.player.army.endBattle({});
    app.scenes.go(missions);
  };
  kit::Button& retry = addDefeatButtons(context, app, popup, battle, outcome);
  const player::General* general = context.player.generals.currentGeneral();
  if (general && general->gadget != decltype(general->gadget){})
    kit::write(popup.body(), context.texts["gadgets_wear_out"], 20, {0, popup.frame().y / 2 - 174}, PALE,
               640);

  // Advice for the next try. In the lower window, the text about a lost place takes its room.
  if (isFifth || !outcome.lostPlace) addFreeCalls(popup, context, isFifth ? 128 : 62);

  if (isFifth) {
    popup.body()
        .add<kit::Button>(
            context,
            kit::plateButton(context.texts["get_backups"], kit::ButtonColour::orange, kit::ButtonSize::wide),
            [&app] { app.bus.send(battlefield::ReinforcementsWanted{}); })
        .place({0, 60});
  } else if (context.player.getSetting("battles") <= 2) {
    context.tutor.say(popup, {.lesson = core::lesson::DEFEAT,
                              .target = retry,
                              .keptVisible = [&popup] { return std::vector{popup.body().boundsOnScreen()}; },
                              .size = 0.15f,
                              .delay = 1300});
  }
}

void showDisconnect(kit::Context& context, engine::App& app) {
  kit::Popup& popup = resultFrame(context, app, Result::defeat, context.texts["network_problems"],
                                  context.texts["mission_failed"], false);
  addReason(popup, context.texts["network_problems_desc"], -20);
  popup.closed = [&app] { app.scenes.go(base::OpenBase{.isFromBattle = true}); };
  popup.body()
      .add<kit::Button>(context, kit::plateButton(context.texts["continue"], kit::ButtonColour::grey),
                        [&popup] { popup.hide(); })
      .place({0, popup.frame().y / 2 - 86});
}

}
