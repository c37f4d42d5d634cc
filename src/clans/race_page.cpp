#include "clans/race_page.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {
constexpr float LANE = 150, BAR = 500, BAR_LEFT = 226;
constexpr int SUPER = 2;  // battle_type: a war for greater prizes
}

RacePage::RacePage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent), context(context), window(window) {
  const bool isSuper = context.player.getSetting("battle_type") == SUPER;
  addTitle(*this, context.texts[isSuper ? "super_clan_war" : "clan_war"], "gui/netplay/cup-gold");
  constexpr Vec SIZE{2 * SIDE + COLUMN, BOTTOM - TOP - 106};
  list = &add<ListView>(SIZE);
  list->y = TOP + SIZE.y / 2;
  spinner = add<kit::Spinner>(context);
}

void RacePage::chosen() {
  const std::int64_t clan = context.player.getSetting("clan_id");
  context.server.ask(*this, api::GetClanPrizes{clan > 0 ? std::optional(clan) : std::nullopt},
                     [this](const api::Result<api::GetClanPrizes>& answer) {
                       if (answer)
                         show(*answer);
                       else if (spinner)
                         spinner->giveUp(500);
                     });
}

void RacePage::show(const api::GetClanPrizes::Answer& answer) {
  if (answer.prizes.empty() || answer.clans.empty()) return;
  race = answer;
  if (spinner) spinner->remove();
  list->rows(std::vector<float>(race.clans.size(), LANE), [this](Group& row, int i) { draw(row, i); });
  if (!button)
    button = &addFightButton(*this, context, context.texts["fight_for_clan"], {0, BOTTOM - 44},
                             [this] { fight(); });
}

void RacePage::fight() {
  if (context.player.getSetting("clan_id") > 0) return window.fight({.war = online::OpenArmy::clans});
  kit::showNotice(context, app(),
                  {.title = context.texts["information"], .text = context.texts["not_belong"]});
}

// The leader stands out; all others are drawn fainter.
void RacePage::draw(Group& row, int place) {
  const api::GetClanPrizes::Racer& racer = race.clans[std::size_t(place)];
  const bool isFirst = place == 0;
  const float width = list->size.x, middle = LANE / 2;
  auto& ground =
      row.add<Picture>(isFirst ? "gui/kit/row-bg-sel" : "gui/kit/row-bg", Vec{width - 4, LANE - 8});
  ground.place({width / 2, middle});
  write(row, std::to_string(racer.wins), 36, {42, middle - 12}, isFirst ? rgb(0xF1BE0B) : rgb(0xBCBCBC), 66);
  write(row, context.texts["wins_count"], 17, {42, middle + 24}, SAND, 70);
  row.add<kit::ClanLogo>(context, racer.clan.flag, 84, isFirst).place({126, middle - 14});
  write(row, racer.clan.name, 19, {126, middle + 40}, isFirst ? CREAM : SAND, 150);

  static const api::GetClanPrizes::Place NO_PRIZES;
  const auto& steps =
      std::size_t(place) < race.prizes.size() ? race.prizes[std::size_t(place)].steps : NO_PRIZES.steps;
  const auto highest = [](const auto& prizes) {
    int points = 0;
    for (const auto& step : prizes) {
      if (!step.type) break;
      points = std::max(points, step.points.value_or(0));
    }
    return points;
  };
  int scale = highest(steps);
  if (!scale)  // there is nothing to win at this place: it is measured like the others
    for (const auto& other : race.prizes) scale = std::max(scale, highest(other.steps));
  const float most = 1.25f * float(std::max(scale, 1)), bar = middle + 16;
  row.add<Picture>("gui/kit/bar-bg", Vec{BAR + 8, 26}).place({BAR_LEFT + BAR / 2, bar});
  const float part = std::min(1.f, float(racer.points) / most);
  auto& fill = row.add<Picture>(isFirst ? "gui/kit/bar-orange" : "gui/kit/bar-green", Vec{BAR, 18});
  fill.place({BAR_LEFT + BAR / 2, bar});
  fill.wipe = {Wipe::linear, part};
  bool isNext = true;  // the first that is still to be won stands out
  for (const auto& step : steps) {
    if (!step.type) break;
    const bool isOpen = racer.points < step.points.value_or(0);
    addPrize(row, step, {BAR_LEFT + BAR * float(step.points.value_or(0)) / most, bar}, isOpen && isNext);
    if (isOpen) isNext = false;
  }
  row.add<Picture>("gui/basescene/count", Vec{34, 36}).place({BAR_LEFT + BAR * part, bar});
  write(row, std::to_string(place + 1), 20, {BAR_LEFT + BAR * part, bar - 1}, CREAM, 26);
  auto& medals = row.add<kit::Icon>(context, store::Currency::badges);
  kit::fitInto(medals, {60, 56}, {width - 56, middle});
  if (!isFirst) row.alpha = 0.82f;
}

void RacePage::addPrize(Group& row, const api::GetClanPrizes::Step& step, Vec at, bool isNext) {
  using Prize = api::ServerPrize;
  row.add<Box>(Vec{3, 26}, GOLD).place(at);
  write(row, std::to_string(step.points.value_or(0)), 17, at + Vec{0, 24}, SAND, 60);
  const int id = step.id.value_or(0);
  Node& picture = *step.type == Prize::medal
                      ? row.add<kit::Icon>(context, store::Currency::badges)
                      : row.add<kit::Icon>(context,
                                           *step.type == Prize::unit       ? kit::Icon::unit
                                           : *step.type == Prize::building ? kit::Icon::building
                                                                           : kit::Icon::gadget,
                                           id);
  kit::fitInto(picture, {90, 60}, at + Vec{0, -52});
  if (isNext)
    kit::shake(picture, 1500, {0, 0.6f});
  else
    picture.alpha = 0.5f;
}

}
