/*
 * Builds the game's message windows and the texts that go into them. showNotice() is the common
 * base: it lays out picture, text and buttons in a Popup and arranges which callbacks run when it
 * closes. askToPay() and showMessageWindow() only fill in a Notice and pass it on. The text
 * functions describe armies, unit limits and bans; missionArmyText() may also record a lesson as
 * passed. The callbacks run after these functions have returned, so whatever they refer to must
 * live until the window has closed.
 */
#include "kit/message_box.h"
#include "kit/colours.h"

#include <algorithm>

#include "core/constants.h"
#include "core/lessons.h"
#include "kit/countdown.h"
#include "kit/currency.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "kit/press.h"
#include "player/lessons.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace kit {

using namespace engine;

constexpr Colour SAND = rgb(0xFFF1BB);

// `notice` is a copy that this function changes and finally empties by moving its callbacks out. A
// long notice makes the frame 700 × 454 instead of 570 × 374, and `more` passes that growth on to
// the parts inside.
Popup& showNotice(Context& context, App& app, Notice notice) {
  const Vec more = notice.isLong ? Vec{130, 80} : Vec{};
  auto& box = app.stage().add<Popup>(context, PopupStyle{.frame = "gui/popups/popups-info",
                                                         .frameSize = Vec{570, 374} + more,
                                                         .title = notice.title,
                                                         .mayCover = true,
                                                         .isSurprise = notice.isSurprise});
  Group& body = box.body();
  body.add<Picture>("gui/popups/popups-info-bottom-bg", Vec{522, 156} + more).place({0, -20});

  notice.textWidth += more.x;
  float left = -notice.textWidth / 2;
  if (!notice.picture.empty()) {
    // The layout needs the picture's width, so the picture is added before the text is measured.
    // In a short notice, a picture 150 wide spans -250 to -100. The text then starts at -90 and is
    // at most 330 wide, so it ends at 240 or earlier.
    auto& picture = body.add<Picture>(notice.picture, Vec{0, 150});
    picture.place({-250 - more.x / 2 + picture.width / 2, -24});
    notice.textWidth = std::min(notice.textWidth, 480 + more.x - picture.width);
    left = -240 - more.x / 2 + picture.width;
  }
  if (!notice.avatar.empty()) {
    constexpr float WIDTH = 120;
    // The avatar spans -240 to -120. The text starts at -110 and is at most 340 wide.
    body.add<Avatar>(notice.avatar, WIDTH).place({-180, -20});
    notice.textWidth = std::min(notice.textWidth, 480 - WIDTH - 20);
    left = -230 + WIDTH;
  }
  const RichStyle style{
      .size = 34, .width = notice.textWidth, .height = 146 + more.y, .colour = SAND, .highlight = GOLD};
  body.add<RichText>(notice.text, style, notice.values).place({left + notice.textWidth / 2, -20});

  enum class By { cross, button, other };
  // The buttons and box.closed share this answer, which must outlive this function, hence the
  // shared pointer. It starts as `cross`, so closing the window without a button counts as neither
  // agreeing nor refusing.
  auto by = std::make_shared<By>(By::cross);
  const auto add = [&](const std::string& label, ButtonColour colour, By which, float x) {
    ButtonStyle button = plateButton(label, colour);
    button.labelSize = 32;
    auto& made = body.add<Button>(context, button, [&box, by, which] {
      // The first button decides. Another tap while the window is closing must not change the
      // answer.
      if (!box.closing()) *by = which;
      box.hide();
    });
    made.place({x, 116 + more.y / 2});
    // A button without a callback does nothing but close the window. This test reads the callbacks
    // in `notice`, so the buttons must be added before the callbacks are moved into box.closed.
    if (!(which == By::button ? notice.pressed : notice.refused)) box.markHarmless(made);
  };
  constexpr float BUTTON_X = 130;
  const bool hasOther = !notice.other.empty();
  add(notice.button.empty() ? context.texts["ok"] : notice.button, ButtonColour::green, By::button,
      hasOther ? BUTTON_X : 0);
  if (hasOther) add(notice.other, ButtonColour::grey, By::other, -BUTTON_X);
  // The second tap of a double tap mustn't press the button, as the player hasn't read the text yet.
  if (notice.pressed) ignoreRepeatedTaps(app, TIME_TO_NOTICE);
  // `closed` runs however the window was closed, and before the callback of the chosen button.
  // showMessageWindow() relies on this order when it returns to the base and then opens the store
  // page.
  box.closed = [by, closed = std::move(notice.closed), pressed = std::move(notice.pressed),
                refused = std::move(notice.refused)] {
    if (closed) closed();
    if (*by == By::button && pressed) pressed();
    if (*by == By::other && refused) refused();
  };
  return box;
}

std::string armyText(const Context& context, std::span<const int> kinds) {
  std::string text;
  for (auto kind = kinds.begin(); kind != kinds.end(); ++kind) {
    // A kind is handled at its first occurrence and skipped later, so the list keeps the order of
    // first appearance. For {7, 3, 7}, kind 7 is counted as two squads, followed by one squad of
    // kind 3.
    if (std::find(kinds.begin(), kind, *kind) != kind) continue;
    const auto squads = std::count(kind, kinds.end(), *kind);
    std::string squad =
        std::to_string(core::GROUP_SIZE * squads) + " × " + context.player.dict.units[*kind].name.text;
    // No-break spaces keep a number and its unit's name on one line. The separator is added
    // afterwards and keeps its ordinary space, so lines can break between squads.
    for (std::size_t at; (at = squad.find(' ')) != std::string::npos;) squad.replace(at, 1, "\u00a0");
    text += (text.empty() ? "" : ", ") + squad;
  }
  return context.texts["only_this_battle"] + ' ' + text;
}

// Call this only if the returned text will really be shown, as it marks the lesson as passed. The
// result is empty if the squads don't exceed the limit or no calls are left.
std::string warnAboutReinforcements(Context& context, std::size_t squads) {
  if (squads <= core::MOST_GROUPS_FOR_CALL || context.player.getSetting("backups_left") <= 0) return {};
  // The player reads this warning now, so the battle needn't show the lesson about it.
  if (!context.player.lessons.isPassed(core::lesson::CALLS_NEED_ROOM))
    context.player.lessons.pass(core::lesson::CALLS_NEED_ROOM);
  return context.texts["backups_need_room"];
}

std::string missionArmyText(Context& context, std::span<const int> kinds) {
  const std::string warning = warnAboutReinforcements(context, kinds.size());
  return armyText(context, kinds) + (warning.empty() ? "" : '\n' + warning);
}

Popup& askToPay(Context& context, App& app, PaymentQuestion question) {
  // The wallet should cover the price, since the rest isn't cut off at 0. With 500 in the wallet
  // and a price of 120, the question names 120 and 380.
  const std::int64_t rest = context.player.wallet.amount(question.price.currency) - question.price.amount;
  if (!question.goods.empty()) question.goods += '\n';
  // Only "yes" has a callback. "Not now" and the cross both just close the window.
  return showNotice(
      context, app,
      {.title = std::move(question.title),
       .text = question.goods + context.texts["pay_for_it"],
       .button = context.texts["yes"],
       .values = {{"##1", core::formatNumber(question.price.amount)}, {"##2", core::formatNumber(rest)}},
       .picture = std::string(lookOf(question.price.currency).icon),
       .pressed = std::move(question.agreed),
       .isLong = question.isLong,
       .other = context.texts["not_now"]});
}

// The length of a ban as text. `t` is in seconds.
static std::string banText(const core::Texts& texts, std::int64_t t) {
  using core::twoDigits;
  // The comparisons are strict, so exactly 3600 seconds still appear as 60 minutes and 0 seconds.
  // 7500 seconds give 2 hours and 5 minutes.
  if (t > core::DAY) return daysText(texts, t / core::DAY);
  if (t > 3600)
    return twoDigits(t / 3600) + ' ' + texts["hours_short"] + ' ' + twoDigits(t % 3600 / 60) + ' ' +
           texts["min"];
  return twoDigits(t / 60) + ' ' + texts["min"] + ' ' + twoDigits(t % 60) + ' ' + texts["sec"];
}

std::string limitText(Context& context, const store::dict::MissionLimit& limit) {
  const std::string count = context.texts.colon() + ' ' + std::to_string(limit.count);
  // A limit on one particular unit takes precedence over `type`, which is read only if the
  // dictionary has no such unit.
  if (const auto* unit = context.player.dict.units.find(limit.unit_id)) return unit->name.text + count;
  constexpr std::string_view KINDS[] = {"limit_tanks", "limit_soldiers", "limit_tech"};
  // The types count from 1: type 2 takes KINDS[1], the soldiers. An unknown type gives an empty
  // text.
  if (limit.type < 1 || limit.type > int(std::size(KINDS))) return {};
  return context.texts[KINDS[limit.type - 1]] + count;
}

Popup& showMessageWindow(Context& context, App& app, Message message, MessageParams params) {
  const core::Texts& t = context.texts;
  const auto& dict = context.player.dict;
  const auto toBase = [&app] { app.bus.send(ReturnToBase{}); };
  // These are the defaults: the title "warning" and the caller's listener on the main button. Each
  // case overrides only what differs, and a message without a case would show an empty text.
  Notice notice{.title = t["warning"], .pressed = params.listener};
  switch (message) {
    case Message::no_space:
      notice.text = t["message_header_no_space"];
      break;
    case Message::no_units:
      notice.text = t["message_header_no_units"];
      break;
    case Message::saved:
      notice.text = t["save_info"];
      notice.values = {{"##1", dict.buildings[core::SOVIET_HEADQUARTERS].name.text},
                       {"##2", dict.buildings[core::RAILWAY_STATION].name.text}};
      break;
    case Message::wrong_login:
      notice.text = t["wrong_auth"];
      break;
    case Message::no_such_player:
      notice.text = t["user_not_found"];
      break;
    case Message::banned:
      notice.text = t["you_banned"];
      // Set as `closed`, the return to the base happens with the cross as well as with the button.
      notice.closed = toBase;
      break;
    case Message::banned_for_a_time:
      notice.text = t["strike_cheater"];
      notice.values = {{"##1", banText(t, context.player.getSetting("strike_until"))}};
      notice.closed = toBase;
      break;
    case Message::update_required:
      notice.text = t["update_required"];
      notice.button = t["update"];
      notice.closed = toBase;
      // This replaces the caller's listener, which therefore isn't called for this message.
      notice.pressed = [&context] { context.windows.open(open::StorePage{}); };
      break;
    case Message::confirm_quest:
      notice.text = t["lost_progress_quest"];
      notice.button = t["start_quest"];
      notice.values = {{"##1", params.current_quest_name}};
      break;
    case Message::more_soldiers:
      notice.text = t["need_more_soldiers_for_battle"];
      break;
    case Message::units_missing:
      notice.text = t["unit_limit_needed"];
      if (params.limit) notice.values = {{"##1", limitText(context, *params.limit)}};
      break;
    case Message::disconnect:
      notice.title = t["network_problems"];
      notice.text = t["network_problems_desc"];
      notice.picture = "gui/popups/sad-soldier";
      break;
    case Message::no_answer:
      notice.text = t["no_answer"];
      break;
  }
  return showNotice(context, app, std::move(notice));
}

}
