/*
 * Shows the daily task in one of two states. While the task runs, a round button unfolds a strip
 * that slides within a clip, and a countdown drives its clock. Once progress is 100 or more,
 * buildReward() replaces all of it with an open strip and two reward buttons; update(), the end of
 * the countdown or a change of premium time can lead there. The panel reports the outcome to the
 * server and calls ended() when the prize is taken or the time is up.
 */
#include "base/scene/task_panel.h"

#include <algorithm>

#include "api/reports.h"
#include "api/server.h"
#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "kit/press.h"
#include "kit/reward_button.h"
#include "player/player.h"
#include "player/quests.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using namespace kit;

constexpr Vec PANEL_STRIP{440, 134};
constexpr float ROUND = 64;  // from the panel's left edge to the middle of the round button
constexpr Vec TUBE{184, 18};

TaskPanel::TaskPanel(Parent parent, Context& context, std::function<void()> ended)
    : Group(parent), context(context), ended(std::move(ended)), countdown(*this) {
  const auto quest = context.player.quests.dailyTask();
  if (quest.progress >= 100)
    buildReward();
  else
    buildTask(quest);
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    // Shows the reward anew, because premium time doubles it.
    if (changed.is("premium_end") && this->context.player.quests.dailyTask().progress >= 100) buildReward();
  });
}

// buildStrip() calls this twice, for the strip and for the round button, so both show the same
// prize. Reward types other than units and gadgets are shown as badges.
void TaskPanel::drawReward(Group& group, float side) {
  const auto& task = *context.player.quests.dailyTask().dictRow;
  Icon* icon;
  switch (task.reward_type) {
    case store::dict::LocalQuest::units:
      icon = &group.add<Icon>(context, Icon::unit, task.reward_id, IconStyle{.mode = IconMode::big});
      break;
    case store::dict::LocalQuest::gadgets:
      icon = &group.add<Icon>(context, Icon::gadget, task.reward_id);
      break;
    default:
      icon = &group.add<Icon>(context, store::Currency::badges);
  }
  fitInto(*icon, {side, side}, {0, -4});
  auto& badge = group.add<Group>();
  badge.place({36, -30});
  badge.add<Picture>("gui/basescene/count", Vec{42, 45});
  auto& number = badge.add<Label>(std::to_string(task.reward_count), TextStyle{.size = 24});
  number.y = -2;
  number.fit(32);
  auto& ribbon = group.add<Group>();
  ribbon.y = 40;
  ribbon.add<Picture>("gui/kit/ribbon", Vec{126, 30});
  auto& word = ribbon.add<Label>(context.texts["reward"], TextStyle{.size = 18});
  word.y = -2;
  word.fit(92);
}

void TaskPanel::buildStrip(const char* picture) {
  auto& clip = add<Clip>(Vec{PANEL_STRIP.x, PANEL_STRIP.y + 20});
  // The clip covers x from 0 to 440 of the panel, so a strip at x = -440 lies wholly outside it
  // and is not seen.
  clip.x = PANEL_STRIP.x / 2;
  strip = &clip.add<Group>();
  blockTouches(strip->add<Picture>(picture, PANEL_STRIP));
  auto& prize = strip->add<Group>();
  // The strip's origin is its middle: 64 - 220 = -156 there is 64 in the panel, the same x as the
  // round button's.
  prize.place({ROUND - PANEL_STRIP.x / 2, -4});
  prize.scale(0.84f);
  drawReward(prize, 84);

  roundButton = &add<Button>(context, ButtonStyle{.image = {"gui/kit/round-bg", 124, 126}, .tapPause = 300},
                             [this] { unfold(); });
  roundButton->x = ROUND;
  drawReward(*roundButton, 84);
}

// --- a task that runs

void TaskPanel::buildTask(const player::Quests::DailyTask& quest) {
  buildStrip("gui/netplay/task-item1");
  strip->x = -PANEL_STRIP.x;
  strip->alpha = 0;

  const auto& task = *quest.dictRow;
  const std::string target = '@' + std::to_string(task.mission_count) + '@';
  std::string goal = task.text;
  // A count of 5 turns each # into @5@. The inserted text has no #, so the loop ends.
  for (std::size_t at; (at = goal.find('#')) != std::string::npos;) goal.replace(at, 1, target);
  if (task.mission_type == store::dict::LocalQuest::produceUnit)
    if (const auto* unit = context.player.dict.units.find(task.unit_type)) goal += ' ' + unit->name.text;
  // A victory in a mission counts only if it reaches a new objective.
  if (task.mission_type == store::dict::LocalQuest::winBattles)
    goal += '\n' + context.texts["task_new_stars"];
  const RichStyle style{.size = 22, .width = 190, .height = 40, .lineHeight = 21, .colour = rgb(0xE8E2C4)};
  constexpr float MIDDLE = 11;  // x of the middle of the text and the bar
  strip->add<RichText>(goal, style).place({MIDDLE, -28});

  strip->add<Picture>("gui/kit/bar-bg", Vec{TUBE.x + 12, TUBE.y + 10}).place({MIDDLE, 6});
  fill = &strip->add<Picture>("gui/kit/bar-green", TUBE);
  fill->place({MIDDLE, 6});
  fill->wipe.kind = Wipe::linear;
  count = &strip->add<Label>("", TextStyle{.size = 20});
  count->place({MIDDLE, 5});
  strip->add<Picture>("gui/basescene/clock-icon-blue").place({MIDDLE - 54, 30});
  clock = &strip->add<Label>("00:00", TextStyle{.size = 22, .align = Align::left});
  clock->place({MIDDLE - 36, 29});

  auto& close = strip->add<Button>(
      context, ButtonStyle{.image = {"basescene/battle-panel-close"}, .tapPause = 300}, [this] {
        fold();
        ignoreRepeatedTaps(app());
      });
  close.place({PANEL_STRIP.x / 2 - 46, -4});

  showState(quest);
}

void TaskPanel::showState(const player::Quests::DailyTask& quest) {
  // A count of 0 must not become a divisor. With 3 of 12 the bar is filled to 0.25; with 15 of 12
  // it stops at 1, while the label says 15/12.
  const int target = std::max(quest.dictRow->mission_count, 1);
  fill->to({.shown = std::clamp(float(quest.result) / float(target), 0.f, 1.f)}, {300, 0, ease::outCubic});
  count->setText(std::to_string(quest.result) + "/" + std::to_string(quest.dictRow->mission_count));
  // The last callback copies the task's id, because `quest` belongs to the caller and is gone when
  // the time runs out.
  countdown.start(
      quest.row->time_end - context.player.now(),
      [this](std::int64_t left) { clock->setText(exactTimeText(this->context.texts, left)); },
      [this, id = quest.dictRow->id] {
        // Asks for the task anew, since the goal may have been reached after the countdown began.
        if (context.player.quests.dailyTask().progress >= 100) return buildReward();
        context.server.send(api::SendQuestStats{id, "failed"});
        this->ended();
      });
}

void TaskPanel::unfold() {
  // A call during a movement is dropped, not queued. The strip slides for 200 ms and then the
  // button fades for 200 ms, so fold() does nothing for about 400 ms.
  if (!isFolded || isMoving) return;
  isFolded = false;
  isMoving = true;
  roundButton->setLocked(true);  // a second press would stop the button's fading
  strip->to({.alpha = 1}, {100});
  strip->to({.x = 0}, {200, 0, ease::outCubic}, [this] {
    fadeOut(*roundButton, 200, false, [this] {
      roundButton->visible = false;
      isMoving = false;
    });
  });
}
void TaskPanel::fold() {
  if (isFolded || isMoving) return;
  isFolded = true;
  isMoving = true;
  // Undoes what unfold() did to the button, which was locked, faded and hidden.
  roundButton->visible = true;
  roundButton->alpha = 1;
  roundButton->setLocked(false);
  strip->to({.alpha = 0}, {100, 100});
  strip->to({.x = -PANEL_STRIP.x}, {200, 0, ease::outCubic}, [this] { isMoving = false; });
}

// --- a reward that waits

void TaskPanel::buildReward() {
  // From here on update() returns early. It has to, because clear() takes away the bar, the count
  // and the clock, and the reward strip has none of them.
  isCompleted = true;
  // Stopped before clear(), because each tick writes to the clock's label.
  countdown.stop();
  clear();
  buildStrip("gui/netplay/task-item2");
  roundButton->visible = false;
  isFolded = isMoving = false;
  // Exactly one of the two buttons gets true: the double one with premium time, the plain one
  // without. That is why a change of premium time builds the strip again.
  const bool isPremium = context.player.isPremium();
  for (const bool isDouble : {false, true})
    strip->add<RewardButton>(context, isDouble, isDouble == isPremium, [this] { take(); })
        .place({isDouble ? 124.f : -24.f, 29});
}

void TaskPanel::take() {
  auto& quests = context.player.quests;
  // Read before the prize is taken, because the report below needs the id of this task, not of one
  // that may follow it.
  const auto* task = quests.dailyTask().dictRow;
  const auto prizes = quests.takeDailyTaskPrize();
  // Without a prize the panel stays as it is, and neither a report nor ended() follows.
  if (!prizes) return;
  context.windows.open(open::Award{.occasion = open::Award::task, .prizes = *prizes});
  context.server.send(api::SendQuestStats{task->id, "completed"});
  ended();
}

// Refreshes the bar, the count and the clock. The goal's text and the prize stay as they were
// built, so a different task needs a new panel.
void TaskPanel::update() {
  const auto quest = context.player.quests.dailyTask();
  if (!quest.row || isCompleted) return;
  if (quest.progress >= 100) return buildReward();
  showState(quest);
}

}
