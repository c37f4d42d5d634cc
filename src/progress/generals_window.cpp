/*
 * Shows the generals as cards in a scrolling list and, beside it, the details of the selected one.
 * A tap, a hire or a gadget change writes to the player's data, and rebuild() then draws both
 * halves again from it. Changed rows reach rebuild() through a delayed task, and a service that
 * runs out reaches it through the second ticker and dismiss(). The selection is kept as a
 * dictionary id, which a general has even before he is hired.
 */
#include "progress/generals_window.h"

#include <algorithm>

#include "core/constants.h"
#include "kit/countdown.h"
#include "kit/message_box.h"
#include "kit/pane.h"
#include "kit/press.h"
#include "kit/price_button.h"
#include "player/generals.h"
#include "player/player.h"
#include "player/wallet.h"
#include "progress/general_screens.h"
#include "progress/skill_bar.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace progress {

using namespace engine;
using kit::Pane;

namespace {

constexpr Vec CARD{296, 109};
constexpr float LIST_HEIGHT = 604;
constexpr Vec PANEL{550, 604};

}

GeneralsWindow::GeneralsWindow(Parent parent, kit::Context& context)
    : Popup(parent, context, {.frame = "gui/basescene/popup-914x711", .title = context.texts["generals"]}),
      player(context.player),
      lastCheck(player.now()) {
  list = &body().add<ScrollView>(Vec{CARD.x, LIST_HEIGHT});
  list->place({CARD.x / 2 - 434, 34});
  details = &body().add<Group>();
  details->place({434 - PANEL.x / 2, 34});
  // Comes before the commander is read and the list is drawn, because both use the rows that it
  // updates.
  updateRoster(player);
  if (const player::General* current = player.generals.currentGeneral()) chosen = current->dict_general_id;
  wanted = chosen;
  rebuild();
  const auto redrawLater = [this] {  // redraws once, however many rows have changed
    if (redraw.active()) return;
    // The delay lets the code that changed the rows finish first: hireGeneral() sets wanted after
    // hire() has already added the new row.
    redraw = after(0, [this] {
      // If a general's service has ended while the player chose a gadget for this general, updateRoster()
      // returns the gadget to the stock.
      updateRoster(player);
      rebuild();
    });
  };
  listen<store::Changed<player::General>>([redrawLater](const auto&) { redrawLater(); });
  listen<store::Changed<player::Gadget>>([redrawLater](const auto&) { redrawLater(); });
  listen<core::SecondTicker>([this](const core::SecondTicker&) {
    // Each tick covers the time from the last check up to, but not including, now, so no end is
    // missed or handled twice when ticks come late. With checks at 100 and 103, ends of 100 to 102
    // count now, and 103 counts at the next tick.
    const player::Time before = std::exchange(lastCheck, player.now());
    for (const player::GeneralRental& service : player.generals.generals_enabled)
      if (service.time_end >= before && service.time_end < lastCheck) return dismiss();
  });
}

// The scroll position is read before the list is cleared and set again afterwards, so a redraw
// leaves the list where it was unless wanted names a general.
void GeneralsWindow::rebuild() {
  player.generals.isCommanderNew = false;  // the list shows who commands
  constexpr float GAP = 4;
  float position = list->position(), top = 0;
  list->content().clear();
  Pane rows(*list);
  for (const GeneralEntry& officer : listGenerals(player)) {
    addEntry(officer, rows.top(CARD.y, GAP).add<Group>());
    // Cards are 113 apart, so the eighth starts at 791 and allows positions from 350.5 to 736.5: a
    // list at 0 moves to 350.5, and one at 400 stays.
    if (officer.dictRow->id == wanted)  // half of the next card shows that the list goes on
      position = std::clamp(position, top + CARD.y * 1.5f - LIST_HEIGHT, top - CARD.y / 2);
    top += CARD.y + GAP;
  }
  wanted = 0;
  list->jumpTo(position);
  showChosen();
}

// The player's row decides what the card offers. A general in service gets his points and the line
// about command, a locked one the headquarters level he needs, and any other a button with the
// price.
void GeneralsWindow::addEntry(const GeneralEntry& officer, Group& card) {
  const store::dict::General& dictGeneral = *officer.dictRow;
  const player::General* row = player.generals.generals.find(officer.general);
  card.add<Picture>(dictGeneral.id == chosen ? "gui/kit/plate-sel"
                    : row                    ? "gui/kit/plate"
                    : officer.isLocked       ? "gui/kit/plate-bw"
                                             : "gui/kit/plate-blue",
                    CARD);
  Pane rest(card, {282, 92}, {1, 2});
  addPortrait(rest.left(94, 4), context, dictGeneral, row ? row->level : 0, 0.48f);
  rest.right(8);
  rest.top(20).write(player.dict.generals_military_rank[dictGeneral.military_rank].name.text, 17, CREAM,
                     Align::left);
  rest.top(24).write(dictGeneral.name.text, 23, {}, Align::left);
  if (row) {
    int own = 0, learned = 0;
    for (const Skill& skill : skillsOf(player, dictGeneral, row)) {
      own += skill.own;
      learned += skill.learned;
    }
    // The setting holds the id of the player's row, not the dictionary id that chosen holds.
    const bool commands = row->id == player.getSetting("current_general");
    Pane bar = rest.top(22);
    bar.add<SkillBar>(context, SkillBar::narrow, own, learned, 0, 1, Vec{bar.width(), 20});
    rest.top(22).write(context.texts[commands ? "in_command" : "tap_to_command"], 18,
                       commands ? Colour{} : CREAM, Align::left);
    if (officer.serviceEnd) card.add<Picture>("gui/basescene/clock-icon-blue", Vec{30, 0}).place({-124, -32});
  } else if (officer.isLocked) {
    rest.left(30).add<Picture>("gui/kit/lock", Vec{24, 0});
    rest.text(context.texts.withColon("hq_level") + ' ' + std::to_string(dictGeneral.hq_level),
              {.size = 19, .lineHeight = 18, .align = Align::left, .colour = CREAM});
  } else {
    const store::Price price = priceOf(dictGeneral);
    rest.add<kit::PriceButton>(
        context, kit::PriceStyle{.size = {138, 45}}, price, [this, &dictGeneral, price] {
          // The answer can come after the window has closed, so the callback keeps a Ref and tests
          // it before use.
          kit::askToPay(context, app(),
                        {.title = dictGeneral.name.text,
                         .goods = player.dict.generals_specialization[dictGeneral.specialization].name.text,
                         .price = price,
                         .agreed = [window = Ref(*this), id = dictGeneral.id] {
                           if (window) window->hireGeneral(id);
                         }});
        });
  }
  card.onTap([this, id = dictGeneral.id](const Tap&) {
    context.sounds.click();
    choose(id);
    return true;
  });
}

// Runs once the player has agreed to the price. If hire() fails, nothing here changes. There is no
// call of rebuild(), because the new row triggers the delayed redraw, which then scrolls to
// wanted.
void GeneralsWindow::hireGeneral(int dictGeneralId) {
  if (!hire(player, dictGeneralId)) return;
  wanted = dictGeneralId;
  // The selected general may be the hired one, who takes command only at the next tap.
  if (const player::General* current = player.generals.currentGeneral()) chosen = current->dict_general_id;
  // Blocks the list for a second, because the other generals have moved and a quick tap would hit one of them.
  auto& shield = body().add<Box>(list->size, Colour{0, 0, 0, 0});
  shield.place({list->x, list->y});
  shield.touchWhenHidden = true;
  kit::blockTouches(shield);
  shield.after(1000, [&shield] { shield.remove(); });
}

// Takes generals off the list when their service has ended. Ignores a promotion that updateCurrentGeneral()
// reports, because the promotion's window would catch taps that were meant for this one.
void GeneralsWindow::dismiss() {
  player.generals.updateCurrentGeneral();
  updateRoster(player);
  // If the selected general is in service, the selection moves to the current commander, who may
  // have changed just now. One who isn't in service stays selected, so the player can go on
  // looking at him.
  const player::General* current = player.generals.currentGeneral();
  if (current && player.generals.generals.find(&player::General::dict_general_id, chosen))
    chosen = current->dict_general_id;
  rebuild();
}

// Selecting a general in service also puts him in command. For any other, the setting stays as it
// is and just his details are shown.
void GeneralsWindow::choose(int dictGeneralId) {
  chosen = dictGeneralId;
  if (const auto* own = player.generals.generals.find(&player::General::dict_general_id, chosen))
    player.setSetting("current_general", own->id);
  rebuild();
}

// Each call cuts its strip off what is left of the pane, so the order of the calls is the layout.
// A general without a row is shown at level 0 with the skills he starts with.
void GeneralsWindow::showChosen() {
  details->clear();
  Pane rest(*details, PANEL);
  rest.frame();
  const store::dict::General* dictGeneral = player.dict.generals.find(chosen);
  if (!dictGeneral) return;
  const player::General* row = player.generals.generals.find(&player::General::dict_general_id, chosen);

  rest = rest.inside(15, 12);
  rest.top(30).write(
      player.dict.generals_military_rank[dictGeneral->military_rank].name.text + ' ' + dictGeneral->name.text,
      29);
  rest.top(30).write(context.texts.withColon("specialiation") + " " +
                         player.dict.generals_specialization[dictGeneral->specialization].name.text,
                     20, CREAM);
  Pane skills = rest.top(208, 6), portrait = skills.left(150, 20);
  showService(portrait.bottom(38));
  addPortrait(portrait, context, *dictGeneral, row ? row->level : 0, 0.8f);
  skills.top(32).write(context.texts["features"], 21, GOLD);
  for (const Skill& skill : skillsOf(player, *dictGeneral, row)) addSkill(skills.top(50, 7), context, skill);

  // Stops at 0 for a general with more wins than he needs.
  const int wins = std::max(core::WINS_PER_GENERAL_UPGRADE - (row ? row->wins : 0), 0);
  const Pane progress = rest.top(40);
  progress.darken(0.35f);
  progress.write(context.texts.withColon("wins_to_next_level") + ' ' + std::to_string(wins) + " (" +
                     context.texts["task_new_stars"] + ')',
                 22, CREAM);

  rest.top(44).write(context.texts["gadgets"], 23, GOLD);
  Pane slots = rest.top(200);
  for (int slot = 0; slot < 3; ++slot) addSlot(row, slot, slots.left(rest.width() / 3).add<Group>());
}

// Shows how long the selected general still serves, if the time is limited.
void GeneralsWindow::showService(Pane line) {
  // Stays 0 for a general without a rental, which counts as past, so no clock is drawn.
  player::Time end = 0;
  for (const player::GeneralRental& rental : player.generals.generals_enabled)
    if (rental.general_id == chosen) end = rental.time_end;
  if (end <= player.now()) return;
  line.left(54).add<Picture>("gui/basescene/clock-icon-blue", Vec{28, 0});
  auto& clock = line.write("", 22, rgb(0xFFF0A8), Align::left);
  // Holds a reference to the clock's text, so the listener is registered on the clock itself and
  // not on the window, which stays when a redraw clears the details.
  const auto tick = [this, &clock, end] { clock.setText(kit::timeText(context.texts, end - player.now())); };
  tick();
  clock.listen<core::SecondTicker>([tick](const core::SecondTicker&) { tick(); });
}

void GeneralsWindow::addSlot(const player::General* row, int slot, Group& place) {
  // Null if the slot's id belongs to no gadget of the player, which counts as empty, or if the
  // general has no row.
  const auto gadgetIn = [&](int number) {
    return row ? player.generals.gadgets.find(row->gadget[std::size_t(number)]) : nullptr;
  };
  if (const player::Gadget* gadget = gadgetIn(slot)) {
    place.add<GadgetCard>(context, gadget->dict_gadget_id, gadget->count, GadgetCard::square).scale(0.68f);
    place
        .add<kit::Button>(context,
                          kit::ButtonStyle{.image = {"gui/basescene/close", 50, 51}, .tapPause = 600},
                          [this, general = row->id, slot] { takeGadget(player, general, slot); })
        .place({68, 88});
    return;
  }

  place.add<Picture>("gui/kit/card-bg-small", Vec{164, 172}).alpha = row ? 1 : 0.6f;
  if (!row) {
    write(place, context.texts["empty"], 23, {}, rgb(0xA7A48C), 130);
    return;
  }
  // With two or more empty slots, the last one leads to the shop instead of the stock. If only
  // slot 0 is filled, slot 1 gets the plus and slot 2 the basket; once slot 1 is filled too, slot
  // 2 gets the plus.
  int free = 0, last = 0;
  for (int i = 0; i < 3; ++i)
    if (!gadgetIn(i)) {
      ++free;
      last = i;
    }
  const bool isShop = free > 1 && slot == last;
  place.add<Picture>(isShop ? "gui/store/basket-icon" : "gui/kit/plus", Vec{isShop ? 78.f : 60.f, 0}).y = -18;
  write(place, context.texts[isShop ? "all_gadgets" : "add"], 22, {0, 52}, CREAM, 140);
  kit::onPress(context, place, [this, isShop, general = row->id, slot] {
    if (isShop)
      context.windows.open(OpenGadgetShop{});
    else
      context.windows.open(OpenGadgets{general, slot});
  });
}

}
