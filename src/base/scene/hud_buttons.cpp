/*
 * Draws the buttons of the base's scene and fills their numbers, marks and timers from the
 * player's settings, the dictionary and the server. A press sends a message on the bus, calls a
 * listener or, for the daily prize, goes through the server. MegaTaskButton and ClansButton listen
 * for changes and refresh themselves, while the others rely on their owner to report changes from
 * outside. DailyAwardBtn stays empty until its owner calls update() and the server has answered.
 * Timers run in a Countdown member, which has to be stopped or restarted when the state it shows
 * is replaced.
 */
#include "base/scene/hud_buttons.h"

#include <algorithm>

#include "api/goods.h"
#include "api/server.h"
#include "api/tournaments.h"
#include "core/land.h"
#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/open_windows.h"
#include "kit/quest_icon.h"
#include "player/army.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/quests.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using namespace kit;

// An empty text means that the caller keeps the label and fills it later, from its update() or
// from a countdown.
static Label& write(Group& group, std::string text, float size, Vec at, float room) {
  auto& label = group.add<Label>(std::move(text), TextStyle{.size = size, .shadowShift = {0, 2}});
  label.place(at);
  label.fit(room);
  return label;
}

// --- more land

ExtendButton::ExtendButton(Parent parent, Context& context, Vec place)
    : Group(parent), context(context), start(place) {
  button = &add<Button>(context, ButtonStyle{.image = {"basescene/extend-btn"}}, [this] {
    // The message goes out before update(), so a base size that a handler has raised by then shows
    // at once in the button's place and price.
    app().bus.send(LocationExtending{});
    update();
  });
  auto& words = button->add<Label>(context.texts["extend_base"], TextStyle{.size = 19, .lineHeight = 0.9f});
  words.fit({88, 34}, 10);
  words.place({-17, -53});
  button->add<Icon>(context, store::Currency::badges, 0.42f).place({-26, -10});
  label = &write(*button, "", 30, {16, -11}, 50);
  update();
}

void ExtendButton::update() {
  // Counts from `start`, not from the current place. Otherwise repeated calls would add the extra
  // width again and again.
  place({start.x + core::extraLandWidth(int(context.player.getSetting("base_location_size"))), start.y});
  label->setText(context.player.homeBase.landPrice().amount);
}

// --- army

ArmyButton::ArmyButton(Parent parent, Context& context) : Group(parent), context(context) {
  button = &add<Button>(context, ButtonStyle{.image = {"basescene/army-btn"}},
                        [this] { app().bus.send(ButtonPressed{ButtonPressed::yourArmy}); });
  picture = &button->add<Group>();
  label = &write(*button, "", 28, {0, 37}, 130);
  update();
}

void ArmyButton::update() {
  const std::vector<const player::Unit*> army = context.player.army.getAllUnits(player::Unit::ready);
  label->setText(std::int64_t(army.size()), TextAnimation::bounce);
  picture->clear();
  // The old icon is already cleared here, so without a strongest unit the picture stays empty
  // beside the count.
  if (const auto* best = strongestUnit(context.player.dict, army)) {
    auto& icon = picture->add<Icon>(context, Icon::unit, best->id, IconStyle{.mode = IconMode::big});
    fitInto(icon, best->family() == core::Family::infantry ? Vec{118, 92} : Vec{146, 112}, {0, -20});
  }
}

// --- big quest

MegaTaskButton::MegaTaskButton(Parent parent, Context& context) : Group(parent), context(context) {
  button = &add<Button>(context, ButtonStyle{.image = {"basescene/mega-task-btn"}},
                        [this] { app().bus.send(ButtonPressed{ButtonPressed::megaTask}); });
  picture = &button->add<Group>();
  button->add<Picture>("basescene/mega-task-corner").place({30, 42});
  label = &write(*button, "", 22, {30, 40}, 50);
  mark = &button->add<Picture>("gui/force/excl-icon");
  mark->place({46, -44});
  update();
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    // The prefix also matches longer names that begin with it, so a change of such a setting
    // refreshes the button too.
    if (changed.name.starts_with("current_global_mission") || changed.is("premium_end")) update();
  });
  listen<store::Changed<player::PremiumQuest>>(
      [this](const store::Changed<player::PremiumQuest>&) { update(); });
}

void MegaTaskButton::update() {
  const player::Player& player = context.player;
  const store::dict::BigQuest* running =
      player.dict.big_quests.find(int(player.getSetting("current_global_mission")));
  const auto offered = player.quests.offeredBigQuests(false);
  // The order of choice is the running quest, then an offered one at 100 percent, then quest 1.
  // For example, with none running and two offered quests at 40 and 100 percent, the second is
  // shown with 100 percent and the mark.
  const store::dict::BigQuest* shown = running ? running : player.dict.big_quests.find(1);
  // Without a running quest, shows one whose objectives are all reached.
  const auto reached = std::ranges::find_if(offered, [&player](const store::dict::BigQuest* quest) {
    return player.quests.progressOf(*quest) == 100;
  });
  if (!running && reached != offered.end()) shown = *reached;
  // `shown` is null if nothing runs, nothing is reached and the dictionary has no quest 1. isOpen
  // is then false, which keeps progressOf() from being called on null.
  const bool isOpen = running || std::ranges::count(offered, shown) > 0;  // quest 1 may be finished
  const int progress = isOpen ? player.quests.progressOf(*shown) : 0;
  const bool hasPrize = player.quests.hasBigQuestPrize();
  // An earlier update() may have started the pulse. Stopping it can leave the button at a size in
  // mid-pulse, so the scale is set back before a new pulse may start.
  stop();
  scale(1);
  label->setText(context.texts.percent(progress), TextAnimation::bounce);
  // Most objectives count only during a quest. So the mark also reminds the player to start a quest.
  mark->visible = hasPrize || (!running && !offered.empty());
  if (hasPrize) pulse(*this, {.time = 500, .range = 0.02f});

  picture->clear();
  if (shown) picture->add<QuestIcon>(context, *shown, 96).y = -6;
}

// --- clans

ClansButton::ClansButton(Parent parent, Context& context, std::function<void()> listener)
    : Group(parent), context(context), countdown(*this) {
  button = &add<Button>(context, ButtonStyle{.image = {"basescene/clans-btn"}}, std::move(listener));
  // Moves the button down by half its height, so that its upper edge, not its middle, lies at the
  // group's y of 0.
  button->y = button->size().y / 2;
  update();
  // Updates only once when the server's answer changes several settings.
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if ((changed.name.starts_with("clan_war_") || changed.name.starts_with("tournament_")) && !news.active())
      news = after(0, [this] { update(); });
  });
}

void ClansButton::update() {
  using api::CupState;
  // Has to come before the mark is removed, because the countdown's callback keeps references to
  // the label and pictures inside the mark.
  countdown.stop();
  if (mark) mark->remove();
  mark = &add<Group>();
  // The mark's origin is the button's lower edge. That is why the signs below have negative y
  // values.
  mark->y = button->size().y;
  const auto& player = context.player;
  const std::int64_t now = player.now(), state = player.getSetting("tournament_active"),
                     start = player.getSetting("tournament_start");
  const bool takesPart = player.getSetting("tournament_participation") == CupState::takesPart;
  // Once the start has passed, countDown() draws nothing, and the return also skips the clan war
  // sign below. With a start of 0, the sign gets its turn.
  if ((state == CupState::open || state == CupState::closed) && takesPart && start > 0)
    return countDown(start - now);
  if ((state == CupState::running || state == CupState::lastStage) && takesPart) {
    mark->add<Picture>("basescene/champion-icon").place({50, -91});
    const auto sheet = app().pictures.sheet("gui/battle/clock");
    auto& clock =
        mark->add<Sprite>(Sequence{.name = "run", .frames = frameRange(1, 39), .time = 1200, .sheet = sheet});
    clock.scale(0.5f);
    clock.place({68, -71});
    clock.play();
    return;
  }
  const std::int64_t begin = player.getSetting("clan_war_start"), end = player.getSetting("clan_war_end");
  auto& sign = mark->add<Picture>("gui/force/excl-icon");
  sign.place({48, -104});
  pulse(sign, {.time = 500, .range = 0.04f});
  if (begin <= now) {
    sign.visible = end > now;
    // The settings are in seconds and after() takes milliseconds. With an end at 200 and now at
    // 150, the sign disappears after 50,000 ms. If the war is already over, it is hidden from the
    // beginning.
    if (end > now) sign.after(double(end - now) * 1000, [&sign] { sign.visible = false; });
  } else {
    sign.visible = false;
    sign.after(double(begin - now) * 1000, [&sign] { sign.visible = true; });
  }
}

// Fills the fresh mark that update() has just made, so it must only be called from there, after
// the old countdown was stopped.
void ClansButton::countDown(std::int64_t seconds) {
  if (seconds <= 0) return;
  auto& green = mark->add<Picture>("basescene/clans-timer-green");
  auto& red = mark->add<Picture>("basescene/clans-timer-red");
  auto& label = write(*mark, "", 26, {0, -3}, 124);
  mark->scale(0.84f);
  mark->y += 12;
  countdown.start(
      seconds,
      [&](std::int64_t left) {
        // The last hour is red: 3601 seconds are still green, 3600 are red. Exactly one of the two
        // pictures is visible at a time.
        red.visible = left <= 3600;
        green.visible = !red.visible;
        label.setText(core::formatTime(left, ":", true).text);
      },
      [this] { fadeOut(*mark, 150); });
}

// --- units shop

UnitsShopBtn::UnitsShopBtn(Parent parent, Context& context, std::function<void(Mode)> listener)
    : Group(parent), context(context), countdown(*this) {
  // Calling an empty std::function throws, so a missing listener is replaced by one that does
  // nothing.
  if (!listener) listener = [](Mode) {};
  greenButton = &add<Button>(context,
                             ButtonStyle{.image = {"basescene/units-shop-btn"},
                                         .label = context.texts["shop"],
                                         .labelSize = 25,
                                         .yShift = 35,
                                         .labelWidth = 116},
                             [listener] { listener(green); });
  // Both buttons exist from the start and setMode() only switches their visibility. Each passes
  // its own fixed mode to the listener, so the listener needn't ask for mode().
  redButton = &add<Button>(context, ButtonStyle{.image = {"basescene/units-shop-btn-red"}},
                           [listener] { listener(red); });
  auto& sign = redButton->add<Picture>("gui/force/excl-icon");
  sign.place({56, -48});
  pulse(sign, {.time = 500, .range = 0.04f});
  hours = &redButton->add<Label>("", TextStyle{.size = 26, .align = Align::right});
  minutes = &redButton->add<Label>("", TextStyle{.size = 26, .align = Align::left});
  hours->place({-6, 36});
  minutes->place({6, 36});
  colon = &redButton->add<Label>(":", TextStyle{.size = 26});
  colon->place({0, 34});
  blink(*colon, 700);
  days = &write(*redButton, "", 24, {0, 36}, 110);
  redButton->visible = false;
}

// Switches the face and, if `seconds` is given, starts a countdown that ends with the green face.
// Red without `seconds` leaves a running countdown alone, so the face can be set again without
// losing the time left.
void UnitsShopBtn::setMode(Mode mode, std::optional<std::int64_t> seconds) {
  face = mode;
  greenButton->visible = mode == green;
  redButton->visible = mode == red;
  if (seconds || mode == green) countdown.stop();
  if (!seconds) return;
  countdown.start(
      *seconds,
      [this](std::int64_t left) {
        const auto time = core::formatTime(left, " ", true);
        // The days label shares its place with hours and minutes, so only one kind is visible.
        // From two days on, whole days are shown: 180,000 seconds give 2 days, while 170,000
        // switch to hours and minutes.
        const bool isLong = left >= 2 * core::DAY;
        days->visible = isLong;
        hours->visible = minutes->visible = colon->visible = !isLong;
        days->setText(isLong ? daysText(this->context.texts, left / core::DAY) : "");
        hours->setText(time.hours);
        minutes->setText(time.minutes);
      },
      [this] { setMode(green); });
}

// --- daily award

using core::DAY;

DailyAwardBtn::DailyAwardBtn(Parent parent, Context& context)
    : Group(parent), context(context), countdown(*this) {
  onTap([this](const Tap&) {
    pressed();
    return true;
  });
}

void DailyAwardBtn::update() { ask(true); }

// The round trip behind the button: the server's answer goes to decide(), which sets the state,
// and then to show(), which draws it. The end of the countdown in disable() starts the next round.
void DailyAwardBtn::ask(bool refresh) {
  context.server.ask(*this, api::CheckDailyReward{},
                     [this, refresh](const api::Result<api::CheckDailyReward>& reward) {
                       constexpr Ms ASK_AGAIN = 60'000;
                       // A failed request changes neither the state nor the picture, and is
                       // repeated after a minute. Before the first success, nothing is drawn.
                       if (!reward) return void(after(ASK_AGAIN, [this] { ask(true); }));
                       // A longer wait is cut to 30 days. When that time has run out, the
                       // countdown asks the server again and gets the rest.
                       decide(std::min(reward->timeLeft, 30 * DAY));
                       if (refresh) show();
                     });
}

// Also notes the reminder in the inbox. decide() looks there, so that repeated answers during one
// wait don't order the reminder again.
void DailyAwardBtn::remind(std::int64_t seconds) {
  context.server.remind(seconds, context.texts["daily_bonus_take_off"]);
  context.inbox.reminders.insert(Reminder::dailyPrize);
}

// The setting `daily_award_timer` remembers between calls that a wait was seen. For example, 3600
// seconds left store 3600 and give `wait`. The next answer of 0 finds 3600, clears it together
// with the victory, and gives `battle`. After a new victory, another 0 gives `award`.
void DailyAwardBtn::decide(std::int64_t left) {
  auto& player = context.player;
  timeLeft = left;
  if (left > 0) {
    player.setSetting("daily_award_timer", left);
    now = wait;
    if (!context.inbox.reminders.contains(Reminder::dailyPrize)) remind(left);
    return;
  }
  context.inbox.reminders.erase(Reminder::dailyPrize);
  if (player.getSetting("daily_award_timer") > 0) {  // the wait has just ended; earlier victories don't count
    player.setSetting("daily_award_timer", 0);
    player.setSetting("recent_netplay_win", 0);
    now = battle;
  } else {
    now = player.getSetting("recent_netplay_win") > 0 ? award : battle;
  }
}

// Builds the pictures on the first call and reuses them later. The pointers into `box` are null
// until then, so disable(), which uses them, is called only from here.
void DailyAwardBtn::show() {
  if (!box) {
    box = &add<Group>();
    picture = &box->add<Picture>("basescene/daily-award-btn");
    excl = &box->add<Picture>("gui/force/excl-icon");
    excl->place({48, -46});
    clock = &box->add<Group>();
    clock->y = 46;
    clock->add<Picture>("basescene/timer-green").scale(0.84f);
    big = &clock->add<Label>("", TextStyle{.size = 23, .align = Align::right});
    small = &clock->add<Label>("", TextStyle{.size = 23, .align = Align::left});
    big->place({-5, -2});
    small->place({5, -2});
    auto& colon = clock->add<Label>(":", TextStyle{.size = 23});
    colon.y = -3;
    blink(colon, 700);
  }
  if (now == wait) return disable(timeLeft);
  // A countdown left over from a wait would ask the server again at its end.
  countdown.stop();
  clock->visible = false;
  picture->look.saturation = 1;
  // Clears the pulse of an earlier call, so that two pulses never run on the sign together.
  excl->stop();
  excl->scale(1);
  excl->visible = now == award;
  if (now == award) pulse(*excl, {.time = 600, .range = 0.05f});
}

// Greys the picture out and starts the clock. A press during this time still plays its animation,
// but pressed() then stops at the state `wait`.
void DailyAwardBtn::disable(std::int64_t seconds) {
  clock->visible = true;
  picture->look.saturation = 0;
  excl->visible = false;
  excl->stop();
  countdown.start(
      seconds,
      [this](std::int64_t left) {
        const auto time = core::formatTime(left, " ", true);
        // Two labels serve for three values. They show hours and minutes first, and minutes and
        // seconds once the hours are "00".
        const bool isLong = time.hours != "00";
        big->setText(isLong ? time.hours : time.minutes);
        small->setText(isLong ? time.minutes : time.seconds);
      },
      [this] { ask(true); });
}

// `isActive` blocks further presses while one is being handled. Each way out of the callback has
// to set it to true again, or the button would stay dead.
void DailyAwardBtn::pressed() {
  if (!isActive) return;
  isActive = false;
  playPress(context, *this, Press::press, [this] {
    isActive = true;
    // The state is read after the animation, not at the press, because an answer from the server
    // may have changed it meanwhile.
    if (now == wait) return;
    isActive = false;
    if (now == battle) {
      // The lock lasts another second, so that quick taps don't open the demo window twice.
      after(1000, [this] { isActive = true; });
      context.windows.open(open::Award{.occasion = open::Award::netplay, .isDemo = true});
      return;
    }
    context.server.ask(*this, api::GetDailyReward{}, [this](const api::Result<api::GetDailyReward>& reward) {
      isActive = true;
      if (!reward) return void(showMessageWindow(context, app(), Message::disconnect));
      // A refusal leaves the state as it is, so the player can press again.
      if (!reward->isYes()) return;
      context.player.setSetting("recent_netplay_win", 0);  // the next reward needs another victory
      if (const auto prizes = player::giveDailyPrizes(context.player))
        context.windows.open(open::Award{.occasion = open::Award::netplay, .prizes = *prizes});
      // Set at once, without waiting for the server's answer, so that a press in between can't ask
      // for the prize a second time.
      now = wait;
      after(0, [this] { ask(true); });  // asks for the time until the next award
    });
  });
}

}
