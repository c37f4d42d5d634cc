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

Pane WarBoard::clear() {
  face->remove();
  face = &add<Group>();
  return {*face, size};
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
  addExplanation(clear().inside(0, 11), context.texts["not_belong"]);
}

void WarBoard::showWinner(const api::GetCurrentWarInfo::Answer& war) {
  using Prize = api::ServerPrize;
  Pane rest = clear();
  rest.top(52).inside(15).text(context.texts["clan_winer"] + '@' + war.winner + '@',
                               {.size = 27, .height = 34, .colour = CREAM});
  rest = rest.inside(16);
  rest.bottom(12);
  rest.left(180).write(context.texts["victory_award"], 23, SAND);
  rest.left(32, 8).add<Picture>("gui/kit/arrow-right", Vec{26, 26});
  addPrize(rest.left(88), Prize::medal);
  if (war.prize && war.prize->type != Prize::medal) addPrize(rest.left(88), war.prize->type, war.prize->id);
}

void WarBoard::addPrize(const Pane& where, api::ServerPrize::Type type, int id) {
  auto& light = where.add<Picture>("gui/kit/glow", Vec{104, 104});
  kit::pulse(light, {.time = 1200, .range = 0.06f, .rotation = 1});
  kit::shake(clans::addPrize(where.inside(6, 12), context, type, id), 1500, {0, 0.5f});
}

void WarBoard::showWins(const api::ClanPlace& clan) {
  Pane rest = clear();
  rest.top(52).inside(20).write(context.texts["wins_in_clans_wars"], 27, CREAM);
  rest.bottom(8);
  kit::pulse(rest.add<Picture>("gui/kit/glow", Vec{180, 180}), {.time = 2000, .range = 0.1f, .rotation = 5});
  kit::shake(rest.add<Picture>("gui/kit/laurels", Vec{128, 108}), 1500, {0, 1.5f});
  rest.write(std::to_string(clan.wins), 44, GOLD);
}

void WarBoard::showPlace(int position) {
  Pane rest = clear().inside(0, 8), head = rest.top(58).inside(22, 0);
  head.right(80).write(position > 0 ? std::to_string(position) : "–", 44, GOLD);
  head.write(context.texts["your_clan_position"], 25, CREAM);
  rest.bottom(4);
  kit::blink(rest.add<Picture>("gui/kit/glow", Vec{340, 130}), 1500);
  rest.add<kit::Button>(
      context,
      kit::plateButton(context.texts["fight_for_clan"], kit::ButtonColour::green, kit::ButtonSize::wide),
      [this] { fight(); });
}

}
