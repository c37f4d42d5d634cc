#include "progress/gadget_stock.h"

#include <algorithm>

#include "kit/message_box.h"
#include "player/generals.h"
#include "player/player.h"
#include "progress/general_screens.h"

namespace progress {

using namespace engine;

namespace {

constexpr float SCALE = 0.88f, PITCH = 224, TOP = -16;

}

GadgetStock::GadgetStock(Parent parent, kit::Context& context, int general, int slot)
    : Popup(parent, context, {.frame = "gui/building/building-popup", .title = context.texts["gadget_wh"]}) {
  list = &body().add<ScrollView>(Vec{PITCH * 3.6f, PITCH * 2}, ScrollStyle{.across = true});
  list->y = TOP;
  const float side = PITCH * 1.8f + 24;
  leftArrow = &body().add<Picture>("gui/kit/arrow-left", Vec{32, 0});
  leftArrow->place({-side, TOP});
  rightArrow = &body().add<Picture>("gui/kit/arrow-right", Vec{32, 0});
  rightArrow->place({side, TOP});
  list->onScroll([this](ScrollView::Event) { updateArrows(); });
  addCards(general, slot);
  updateArrows();
  write(body(), context.texts["gadgets_wear_out"], 21, {0, frame().y / 2 - 60}, CREAM, 560);

  const auto addButton = [&](const char* plate, const char* sign, Vec at, std::function<void()> action) {
    auto& button = body().add<kit::Button>(
        context, kit::ButtonStyle{.image = {plate, 72, 74}, .tapPause = 600}, std::move(action));
    button.place(at);
    button.add<Picture>(sign, Vec{42, 0}).y = -2;
  };
  addButton("gui/kit/btn-round-blue", "gui/commanders/take-off", {42 - frame().x / 2, 42 - frame().y / 2},
            [this] { askToTakeAll(); });
  addButton("gui/kit/btn-round-green", "gui/kit/plus", {frame().x / 2 - 66, frame().y / 2 - 60},
            [this, &context] { leaveFor([&context] { context.windows.open(OpenGadgetShop{}); }); });
}

void GadgetStock::addCards(int general, int slot) {
  player::Player& player = context.player;
  int count = 0;
  for (const player::Gadget& row : player.generals.gadgets) {
    if (row.general_id != 0) continue;
    auto& card = list->content().add<GadgetCard>(context, row.dict_gadget_id, row.count, GadgetCard::square);
    card.scale(SCALE);
    card.place({PITCH * (float(count / 2) + 0.5f), PITCH * (float(count % 2) + 0.5f)});
    ++count;
    if (!general) continue;
    card.front().onTap([this, &player, general, slot, gadget = row.id](const Tap&) {
      context.sounds.click();
      leaveFor([&player, general, slot, gadget] { giveGadget(player, general, slot, gadget); });
      return true;
    });
  }
  list->length = PITCH * float((count + 1) / 2);
  if (!count) write(body(), context.texts["empty"], 30, {0, TOP}, CREAM);
}

void GadgetStock::updateArrows() {
  leftArrow->visible = list->position() >= 1;
  rightArrow->visible = list->range() - list->position() > 10;
}

// Asks first, because the button shows an arrow, and the player may think that the button means "back".
void GadgetStock::askToTakeAll() {
  player::Player& player = context.player;
  const auto take = [this, &player] { leaveFor([&player] { takeAllGadgets(player); }); };
  const auto isWorn = [](const player::Gadget& gadget) { return gadget.general_id != 0; };
  if (std::ranges::none_of(player.generals.gadgets, isWorn)) return take();
  kit::showNotice(context, app(),
                  {.title = context.texts["gadgets"],
                   .text = context.texts["take_all_gadgets"],
                   .button = context.texts["yes"],
                   .pressed =
                       [stock = Ref(*this), take] {
                         if (stock) take();
                       },
                   .other = context.texts["not_now"]});
}

// Closes this window, then calls `next`. So the player can see what `next` changes.
void GadgetStock::leaveFor(std::function<void()> next) {
  if (closing()) return;
  closed = std::move(next);
  hide();
}

}
