/*
 * Builds the controls around the land and keeps them in step with the player's data. Taps leave as
 * messages on the bus, so the HUD opens no windows itself. Some parts follow changes in the store
 * through listeners, while others wait for a call to update(), showAmounts(), showLimits() or
 * markBonuses(). Buttons for big quests, clans and the daily task exist only when there is a use
 * for them, so their pointers may be null. The build button's height is the base for the task
 * panel and, on a long screen, the shop button.
 */
#include "base/scene/hud.h"

#include <algorithm>

#include "api/reports.h"
#include "api/server.h"
#include "base/news.h"
#include "kit/open_windows.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/player.h"
#include "player/quests.h"
#include "player/wallet.h"
#include "store/goods.h"

namespace base {

using namespace engine;
using kit::ButtonStyle;
using store::Currency;

namespace {
// BARS, ADD and `bars` share one order: the bar at index i shows BARS[i] and sends ADD[i]. Change
// them together, or a bar will open the wrong page of the shop.
constexpr Currency BARS[] = {Currency::balance, Currency::steel, Currency::soldiers, Currency::badges};
constexpr ButtonPressed::Button ADD[] = {ButtonPressed::addMoney, ButtonPressed::addIron,
                                         ButtonPressed::addSoldiers, ButtonPressed::addMedals};
constexpr int FIRST_TASK = 4;  // daily tasks begin when the player has reached this mission
constexpr float LONG = 1400;   // smallest width of a long screen, in screen units

Picture& addMark(kit::Button& button, Vec at) {
  auto& sign = button.add<Picture>("gui/force/excl-icon", Vec{38, 38});
  sign.place(at);
  return sign;
}

// False if the window of the big quests would be empty. There may be quests again when the next event begins.
bool hasBigQuests(const player::Player& player) {
  return player.getSetting("current_global_mission") > 0 || !player.quests.offeredBigQuests(false).empty() ||
         !player.quests.offeredBigQuests(true).empty();
}
}

Hud::Hud(Parent parent, Site& site)
    : Group(parent),
      site(site),
      context(site.context),
      isLong(app().stage().safe.left > 0 && app().stage().width >= LONG) {
  // The order matters: the right side is placed by `buildButton`, markGoods() needs the marks of
  // both the build and the generals' button, and startTask() moves buttons that must already
  // exist.
  addBars();
  addLeftButtons();
  addRightButtons();
  showClans();
  addGeneralsButton();
  // showQuests() adds a button without looking for an old one, so `megaButton` is tested here.
  // showClans() makes that test itself.
  listen<store::SettingChanged>([this](const store::SettingChanged& changed) {
    if (changed.is("current_global_mission") && !megaButton) showQuests();
    if (changed.is("online_battles")) showClans();
    // The player has bought premium time, which may have been what the shop's button offered.
    if (changed.is("premium_end") && changed.value - this->context.player.now() > core::DAY) showOffer();
  });
  // markGoods() reads the buildings in stock, the gadgets and the current general, so a change in
  // any of the three tables runs it again.
  listen<store::Changed<player::BuildingStock>>([this](const auto&) { markGoods(); });
  listen<store::Changed<player::Gadget>>([this](const auto&) { markGoods(); });
  listen<store::Changed<player::General>>([this](const auto&) { markGoods(); });
  markGoods();
  startTask();
  own(site.land->onScroll([this](ScrollView::Event) { scrolled(); }));
}

void Hud::addBars() {
  const float left = app().stage().safe.left;
  const player::Player& player = context.player;
  for (std::size_t i = 0; i < bars.size(); ++i) {
    const Currency kind = BARS[i];
    // Only money and steel are limited by the treasury. The other two bars get 0 as their limit.
    const bool hasLimit = kind == Currency::balance || kind == Currency::steel;
    bars[i] = &add<kit::CurrencyBar>(
        context,
        kit::CurrencyBar::Style{.currency = kind,
                                .value = player.wallet.amount(kind),
                                .limit = hasLimit ? player.homeBase.treasuryLimit() : 0},
        sender(ADD[i]));
    // On a long screen the bars stand at x = 127, 367, 607 and 847 from the safe edge. Otherwise
    // they form a column at y = 50, 124, 198 and 272.
    bars[i]->place(isLong ? Vec{left + 127 + 240 * float(i), 50} : Vec{left + 127, 50 + 74 * float(i)});
  }
}

void Hud::addLeftButtons() {
  const float left = app().stage().safe.left, bottom = app().stage().height;
  awardButton = &add<DailyAwardBtn>(context);
  // Right of the build button.
  awardButton->place({left + 218, bottom - 262});
  battleButton = &add<BattleButton>(context);
  battleButton->place({left + 126, bottom - 104});
  // Tells the battle button whether its strip would hide a pin on the land. Other signs are
  // skipped, and a pin counts only if its centre is inside the strip, so covering just its edge is
  // allowed.
  battleButton->covers = [this](const Rect& strip) {
    Group& signs = site.land->above();
    for (int i = 0; i < signs.count(); ++i)
      if (const auto* pin = dynamic_cast<const Pin*>(&signs.child(i));
          pin && strip.contains(pin->boundsOnScreen().centre()))
        return true;
    return false;
  };
  buildButton = &add<kit::Button>(context, ButtonStyle{.image = {"basescene/build-btn"}},
                                  sender(ButtonPressed::addBuilding));
  buildButton->place({left + 80, bottom - 262});
  buildMark = &addMark(*buildButton, {42, -40});
}

void Hud::addRightButtons() {
  const Stage& stage = app().stage();
  const float right = stage.width - stage.safe.right, bottom = stage.height;
  add<kit::Button>(context, ButtonStyle{.image = {"basescene/settings-btn"}}, sender(ButtonPressed::settings))
      .place({right - 56, 56});
  // The button is left out where there is no Community window to open. The language chooses the
  // picture and the message, but Controls opens the same window for both.
  if (context.windows.has<kit::open::Community>()) {
    const bool isRussian = context.texts.language == "ru";
    add<kit::Button>(context, ButtonStyle{.image = {isRussian ? "basescene/vk-btn" : "basescene/fb-btn"}},
                     sender(isRussian ? ButtonPressed::vk : ButtonPressed::fb))
        .place({right - 150, 56});
  }

  // This sign belongs to the land and scrolls with it, unlike the other buttons, which belong to
  // the HUD. That is why scrolled() has to compare their places.
  extendButton =
      &site.land->above().add<ExtendButton>(context, Vec{isLong ? 1442.f : 1492.f, stage.height / 2 - 120});
  armyButton = &add<ArmyButton>(context);
  armyButton->place({right - 100, bottom - 226});
  showQuests();
  netplayButton = &add<kit::Button>(context,
                                    ButtonStyle{.image = {"basescene/netplay-btn"},
                                                .label = context.texts["online_game"],
                                                .labelSize = 24,
                                                .yShift = 37},
                                    sender(ButtonPressed::onlineGame));
  netplayButton->place({right - 100, bottom - 82});
  markChallenges(context, *netplayButton, {66, -56});
  // The mode isn't sent along, because Controls chooses the offer again when the message arrives.
  shopButton = &add<UnitsShopBtn>(context, [this](UnitsShopBtn::Mode) { app().bus.send(OpenUnitsShop{}); });
  // On a long screen this is the place without a task panel. rebuildTask() moves the button higher
  // when a panel appears.
  shopButton->place(isLong ? Vec{stage.safe.left + 86, buildButton->y - 136} : Vec{right - 90, bottom - 370});
}

void Hud::addGeneralsButton() {
  const Stage& stage = app().stage();
  const float left = stage.safe.left, right = stage.width - stage.safe.right, bottom = stage.height;
  auto& generals = add<kit::Button>(context,
                                    ButtonStyle{.image = {"basescene/commanders-btn"},
                                                .label = context.texts["generals"],
                                                .labelSize = 24,
                                                .yShift = 25},
                                    sender(ButtonPressed::generals));
  // The generals button stands in the middle of the screen, or farther right if it would cover the battle
  // button's strip. On a narrow screen there is no room for this, so the button stands higher.
  const float middle = std::max(stage.width / 2, left + 756);
  // With no insets, a screen 1600 wide gives a middle of 800, which is less than 1310, so the
  // button stands low at 800. At 1024 the middle is 756, not less than 734, so it stands at 738
  // and higher up.
  generals.place(middle < right - 290 ? Vec{middle, bottom - 66} : Vec{right - 286, bottom - 212});
  generalsMark = &addMark(generals, {64, -34});
}

// The message carries just the button and leaves its other fields at their defaults. A button that
// needs a mission or a price can't use this.
std::function<void()> Hud::sender(ButtonPressed::Button button) {
  return [this, button] { app().bus.send(ButtonPressed{button}); };
}

kit::CurrencyBar& Hud::bar(Currency currency) const {
  // The currency must be one of BARS. For another one, such as horns, find() returns the end and
  // the index 4 lies outside the array.
  return *bars[std::size_t(std::ranges::find(BARS, currency) - std::begin(BARS))];
}

void Hud::showAmounts() {
  // Sets only the bars whose amount differs, so calling this without a change touches none of
  // them.
  for (std::size_t i = 0; i < bars.size(); ++i)
    if (const auto amount = context.player.wallet.amount(BARS[i]); amount != bars[i]->value())
      bars[i]->setValue(amount);
}

void Hud::showLimits() {
  bar(Currency::balance).setLimit(context.player.homeBase.treasuryLimit());
  bar(Currency::steel).setLimit(context.player.homeBase.treasuryLimit());
}

void Hud::update() {
  player::Player& player = context.player;
  armyButton->update();
  // The button goes when there is nothing left to show. The call to showQuests() below then makes
  // the same test and doesn't bring it back.
  if (megaButton && !hasBigQuests(player)) {
    megaButton->remove();
    megaButton = nullptr;
  }
  if (megaButton)
    megaButton->update();
  else
    showQuests();
  showOffer();
  // Without a panel nothing happens, so update() doesn't start daily tasks for a player who is
  // below FIRST_TASK. If the shown task is no longer open, showTask() looks for the next one.
  if (taskPanel) {
    if (player.quests.isDailyTaskOpen())
      taskPanel->update();
    else
      showTask();
  }
  if (clansButton) clansButton->update();
}

void Hud::showOffer() {
  player::Player& player = context.player;
  // An offer turns the button red and gives it the time left. Without one it goes back to green,
  // which also clears an offer that has ended.
  if (const auto offer = player.offers.chooseOffer())
    shopButton->setMode(UnitsShopBtn::red, offer->time_end - player.now());
  else
    shopButton->setMode(UnitsShopBtn::green);
}

// Shows the button of the big quests when the player has got new land, or earlier if a big quest runs.
void Hud::showQuests() {
  const player::Player& player = context.player;
  // The caller must make sure that `megaButton` is null, or a second button would be added over
  // the first.
  if (!hasBigQuests(player) ||
      (player.getSetting("base_location_size") == 1 && player.getSetting("current_global_mission") == 0))
    return;
  const Stage& stage = app().stage();
  megaButton = &add<MegaTaskButton>(context);
  // On a screen that isn't long, the shop button already stands at 370 from the bottom on this
  // side, so this one goes to 510.
  megaButton->place({stage.width - stage.safe.right - 82, stage.height - (isLong ? 370.f : 510.f)});
}

void Hud::showClans() {
  // May be called again and again: it does nothing once the button exists, or while online battles
  // are off.
  if (clansButton || context.player.getSetting("online_battles") == 0) return;
  const Stage& stage = app().stage();
  clansButton = &add<ClansButton>(context, [this] { app().bus.send(OpenClans{}); });
  // On a long screen, the resource bars reach the middle, so the button hangs further right.
  clansButton->place({isLong ? stage.width - stage.safe.right - 270 : stage.width / 2, 0});
}

void Hud::askServer() { awardButton->update(); }

// Marks the build button if a building waits to be placed. Marks the button of the generals if the current
// general has room for a gadget in stock.
void Hud::markGoods() {
  const player::Player& player = context.player;
  buildMark->visible = std::ranges::any_of(
      player.homeBase.prebuilded, [](const player::BuildingStock& stock) { return stock.count > 0; });
  const player::General* general = player.generals.currentGeneral();
  // A 0 among the general's gadgets is an empty place, and a gadget whose `general_id` is 0
  // belongs to no general. The mark needs both, and without a current general it is hidden.
  generalsMark->visible = general && std::ranges::count(general->gadget, 0) > 0 &&
                          std::ranges::any_of(player.generals.gadgets, [](const player::Gadget& gadget) {
                            return gadget.general_id == 0;
                          });
}

void Hud::markBonuses() {
  // Only the shop gives the bonuses. Some tests have no shop.
  if (!context.windows.has<kit::open::Shop>()) return;
  const player::Player& player = context.player;
  const auto bonus = player.offers.getDailyBonusStatus();
  // insert() succeeds only if the reminder isn't in the set yet. This method runs after windows
  // close, so without the test the server would be asked for the same reminder many times.
  if (bonus.timeLeft > 0 && context.inbox.reminders.insert(kit::Reminder::dailyBonus).second)
    context.server.remind(bonus.timeLeft, context.texts["daily_bonus_take_off"]);
  // The top bonus is due a day after the last one if the player's wins reach the threshold. With
  // `top_200_wins` at 40, 40 wins are enough and 39 are not. The test for more than 0 matters when
  // the threshold itself is 0.
  const bool isTopDue = player.now() - player.getSetting("top_bonus_last") >= core::DAY &&
                        player.getSetting("top_wins") > 0 &&
                        player.getSetting("top_wins") >= player.getSetting("top_200_wins");
  for (kit::CurrencyBar* bar : bars) bar->showMark(bonus.isActive || isTopDue);
}

// --- the daily task

void Hud::startTask() {
  player::Player& player = context.player;
  if (player.getSetting("current_mission") < FIRST_TASK) return;
  // The shift must come before showTask(), which places the panel and the shop button by the build
  // button's height. The build button moves from 262 to 250 above the bottom, and the panel then
  // stands at 378.
  buildButton->y += 12;
  awardButton->y += 12;
  showTask();
}

void Hud::showTask() {
  if (context.player.quests.isDailyTaskOpen()) return rebuildTask();
  // Tries to start the next task when none is open. The row just added is the newest one, so its
  // id is what the server is told.
  if (context.player.quests.startNextDailyTask()) {
    const int quest = context.player.quests.quests_local.newest().quest_id;
    context.server.send(api::SendQuestStats{quest, "started"});
    return rebuildTask();
  }
  // No task is open and none can start, so the panel goes and the shop button on a long screen
  // drops back into its place.
  if (taskPanel) taskPanel->remove();
  taskPanel = nullptr;
  if (isLong) shopButton->y = buildButton->y - 136;
}

void Hud::rebuildTask() {
  // A panel is replaced rather than changed, so at most one exists. Pointers got earlier from
  // task() are no longer valid after this.
  if (taskPanel) taskPanel->remove();
  taskPanel = &add<TaskPanel>(context, [this] {
    after(0, [this] {  // the panel can't be removed by its own callback
      showTask();
      armyButton->update();
    });
  });
  taskPanel->place({app().stage().safe.left + 14, buildButton->y - 128});
  // The shop button moves up by the panel's 128 units: 136 + 128 = 264 above the build button.
  if (isLong) shopButton->y = buildButton->y - 264;
}

// Hides the shop button and the big quests' button while they cover the sign for more land. They may cover the
// sign's post.
void Hud::scrolled() {
  constexpr float POST = 60;
  const Rect sign = extendButton->boundsOnScreen();
  // Works for a button that may be null, and starts a fade only when the state changes, because
  // scrolling calls this very often.
  const auto makeRoom = [&](Node* button, bool& isHidden) {
    if (!button) return;
    const Rect own = button->boundsOnScreen();
    // Two rectangles overlap if each begins before the other ends, both across and down. The
    // lowest 60 units of the sign don't count: if it ends at y = 500, a button whose top is at 440
    // stays visible and one at 439 is hidden.
    const bool hide = sign.left < own.right() && own.left < sign.right() && sign.top < own.bottom() &&
                      own.top < sign.bottom() - POST;
    if (hide == isHidden) return;
    isHidden = hide;
    button->to({.alpha = hide ? 0.f : 1.f}, {50});
  };
  makeRoom(shopButton, isShopHidden);
  makeRoom(megaButton, isMegaHidden);
}

}
