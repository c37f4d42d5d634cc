#include "clans/war_board.h"

#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/button.h"
#include "kit/icon.h"
#include "player/player.h"

namespace clans {

using namespace engine;

WarBoard::WarBoard(Parent parent, kit::Context& context, Vec size, std::function<void()> fight)
    : Group(parent), context(context), size(size), fight(std::move(fight)) {
  add<Picture>("gui/kit/plate", size);
  face = &add<Group>();
  wait();
}

Group& WarBoard::clear() {
  face->remove();
  return *(face = &add<Group>());
}

void WarBoard::wait() { spinner = clear().add<kit::Spinner>(context); }

void WarBoard::fail() {
  wait();
  spinner->giveUp(size.x - 40);
}

void WarBoard::show(const api::GetCurrentWarInfo::Answer& war) {
  const bool hasClan = context.player.getSetting("clan_id") > 0;
  if (!war.isRunning) return showWinner(war);
  if (hasClan) return showPlace(war.own ? war.own->position : 0);
  Group& to = clear();
  to.add<Picture>("gui/basescene/info-icon", Vec{48, 50}).x = 44 - size.x / 2;
  to.add<kit::RichText>(
        context.texts["not_belong"],
        kit::RichStyle{.size = 26, .width = size.x - 120, .height = size.y - 40, .colour = CREAM})
      .x = 30;
}

void WarBoard::showWinner(const api::GetCurrentWarInfo::Answer& war) {
  Group& to = clear();
  to.add<kit::RichText>(context.texts["clan_winer"] + '@' + war.winner + '@',
                        kit::RichStyle{.size = 27, .width = size.x - 30, .height = 34, .colour = CREAM})
      .y = 26 - size.y / 2;
  write(to, context.texts["victory_award"], 23, {-size.x / 4 + 6, 20}, SAND, size.x / 2 - 40);
  to.add<Picture>("gui/kit/arrow-right", Vec{26, 26}).place({10, 20});
  addPrize(to, to.add<kit::Icon>(context, store::Currency::badges), {70, 20});
  if (!war.prize) return;
  using Prize = api::ServerPrize;
  if (war.prize->type == Prize::medal) return;
  const kit::Icon::Kind kind = war.prize->type == Prize::unit       ? kit::Icon::unit
                               : war.prize->type == Prize::building ? kit::Icon::building
                                                                    : kit::Icon::gadget;
  addPrize(to, to.add<kit::Icon>(context, kind, war.prize->id), {158, 20});
}

void WarBoard::addPrize(Group& to, Node& picture, Vec at) {
  auto& light = to.add<Picture>("gui/kit/glow", Vec{104, 104});
  light.place(at);
  kit::pulse(light, {.time = 1200, .range = 0.06f, .rotation = 1});
  kit::fitInto(picture, {76, 70}, at);
  picture.toFront();
  kit::shake(picture, 1500, {0, 0.5f});
}

void WarBoard::showWins(const api::ClanPlace& clan) {
  Group& to = clear();
  write(to, context.texts["wins_in_clans_wars"], 27, {0, 26 - size.y / 2}, CREAM, size.x - 40);
  auto& rays = to.add<Picture>("gui/kit/glow", Vec{180, 180});
  rays.y = 22;
  kit::pulse(rays, {.time = 2000, .range = 0.1f, .rotation = 5});
  auto& laurels = to.add<Picture>("gui/kit/laurels", Vec{128, 108});
  laurels.y = 22;
  kit::shake(laurels, 1500, {0, 1.5f});
  write(to, std::to_string(clan.wins), 44, {0, 20}, GOLD, 80);
}

void WarBoard::showPlace(int position) {
  Group& to = clear();
  write(to, context.texts["your_clan_position"], 25, {-34, 28 - size.y / 2}, CREAM, size.x - 110);
  write(to, position > 0 ? std::to_string(position) : "–", 44, {size.x / 2 - 50, 30 - size.y / 2}, GOLD, 80);
  auto& light = to.add<Picture>("gui/kit/glow", Vec{340, 130});
  light.y = 24;
  kit::blink(light, 1500);
  to.add<kit::Button>(
        context,
        kit::plateButton(context.texts["fight_for_clan"], kit::ButtonColour::green, kit::ButtonSize::wide),
        [this] { fight(); })
      .y = 28;
}

}
