#include "clans/clan_war_page.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "kit/message_box.h"
#include "kit/shade.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {
constexpr float LANE = 150, BAR = 500, BAR_LEFT = 226;
}

ClanWarPage::ClanWarPage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent), context(context), window(window) {
  const bool isSuper = context.player.getSetting("battle_type") == api::SUPER_CLAN_WAR;
  addTitle(*this, context.texts[isSuper ? "super_clan_war" : "clan_war"], "gui/netplay/cup-gold");
  Pane rest = columns(*this);
  rest.bottom(100);  // for the button
  rest.bottom(32).write(context.texts["clan_war_points"], 22, CREAM);
  list = &rest.add<ListView>(rest.size());
  kit::shadeEnds(*list);
  spinner = add<kit::Spinner>(context);
}

void ClanWarPage::load() {
  const std::int64_t clan = context.player.getSetting("clan_id");
  context.server.ask(*this, api::GetClanPrizes{clan > 0 ? std::optional(clan) : std::nullopt},
                     [this](const api::Result<api::GetClanPrizes>& answer) {
                       if (answer && !answer->prizes.empty() && !answer->clans.empty())
                         show(*answer);
                       else if (spinner)
                         spinner->giveUp(500);
                     });
}

void ClanWarPage::show(const api::GetClanPrizes::Answer& answer) {
  race = answer;
  if (spinner) spinner->remove();
  list->rows(std::vector<float>(race.clans.size(), LANE), [this](Group& row, int i) { fillRow(row, i); });
  if (!button)
    button = &addFightButton(columns(*this).bottom(88), context, context.texts["fight_for_clan"],
                             [this] { chooseArmy(); });
}

void ClanWarPage::chooseArmy() {
  if (context.player.getSetting("clan_id") > 0) return window.chooseArmy({.kind = api::BattleKind::clanWar});
  kit::showNotice(context, app(),
                  {.title = context.texts["information"], .text = context.texts["not_belong"]});
}

void ClanWarPage::fillRow(Group& row, int place) {
  const api::GetClanPrizes::Racer& racer = race.clans[std::size_t(place)];
  const bool isFirst = place == 0;
  const Vec size{list->size.x, LANE};
  Pane rest(row, size, size * 0.5f);
  rest.add<Picture>(isFirst ? "gui/kit/row-bg-sel" : "gui/kit/row-bg", size - Vec{4, 8});
  rest = rest.inside(8, 14);
  Pane wins = rest.left(64).inside(0, 22), clan = rest.left(128);
  wins.top(48).write(std::to_string(racer.wins), 36, isFirst ? rgb(0xF1BE0B) : rgb(0xBCBCBC));
  wins.write(context.texts["wins_count"], 17, SAND);
  clan.bottom(36).write(racer.clan.name, 19, isFirst ? CREAM : SAND);
  clan.add<kit::ClanLogo>(context, racer.clan.flag, 84, isFirst);
  rest.right(96).inside(18, 33).fit<kit::Icon>(context, store::Currency::badges);
  drawTrack(row, place);
  if (!isFirst) row.alpha = 0.82f;
}

// Draws the clan's points as a bar, and each prize at the number of points that it needs. The clan's place in
// the race is written at the end of the filled part.
void ClanWarPage::drawTrack(Group& row, int place) {
  static const api::GetClanPrizes::Place NO_PRIZES;
  const auto& prizes = std::size_t(place) < race.prizes.size() ? race.prizes[std::size_t(place)] : NO_PRIZES;
  const int points = race.clans[std::size_t(place)].points;
  const float barPoints = 1.25f * float(highestPrizePoints(prizes)),
              part = std::min(1.f, float(points) / barPoints);
  const float middle = LANE / 2 + 16;
  Pane(row, {BAR + 8, 26}, {BAR_LEFT + BAR / 2, middle}).bar(part, place == 0 ? "orange" : "green");
  bool isNext = true;  // the next prize to win stands out
  for (const auto& step : prizes.steps) {
    if (!step.type) break;
    const int wanted = step.points.value_or(0);
    const bool isOpen = points < wanted;
    addStep(row, step, {BAR_LEFT + BAR * float(wanted) / barPoints, middle}, isOpen && isNext);
    if (isOpen) isNext = false;
  }
  const Vec at{BAR_LEFT + BAR * part, middle};
  row.add<Picture>("gui/basescene/count", Vec{34, 36}).place(at);
  write(row, std::to_string(place + 1), 20, at - Vec{0, 1}, CREAM, 26);
}

// How many points win the highest prize of this place. If the place has no prizes, the highest prize of all
// places counts.
int ClanWarPage::highestPrizePoints(const api::GetClanPrizes::Place& prizes) const {
  const auto highest = [](const api::GetClanPrizes::Place& place) {
    int points = 0;
    for (const auto& step : place.steps) {
      if (!step.type) break;
      points = std::max(points, step.points.value_or(0));
    }
    return points;
  };
  int scale = highest(prizes);
  if (!scale)
    for (const auto& other : race.prizes) scale = std::max(scale, highest(other));
  return std::max(scale, 1);
}

void ClanWarPage::addStep(Group& row, const api::GetClanPrizes::Step& step, Vec at, bool isNext) {
  row.add<Box>(Vec{3, 26}, GOLD).place(at);
  write(row, std::to_string(step.points.value_or(0)), 17, at + Vec{0, 24}, SAND, 60);
  auto& picture = addPrize(Pane(row, {90, 60}, at - Vec{0, 52}), context, api::ServerPrize::Type(*step.type),
                           step.id.value_or(0));
  if (isNext)
    kit::shake(picture, 1500, {0, 0.6f});
  else
    picture.alpha = 0.5f;
}

}
