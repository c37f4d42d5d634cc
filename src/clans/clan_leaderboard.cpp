#include "clans/clan_leaderboard.h"

#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/press.h"
#include "kit/shade.h"
#include "online/leaderboard.h"

namespace clans {

using namespace engine;

namespace {
constexpr float CLAN_ROW = 82, TAB = 56;
constexpr std::size_t MOST_CLANS = 50;
}

ClanLeaderboard::ClanLeaderboard(Parent parent, kit::Context& context, Vec size,
                                 std::function<void(const api::ClanPlace&)> chosen)
    : Group(parent), context(context), list(add<ListView>(Vec{size.x - 12, size.y - TAB - 12})) {
  auto& ground = add<Box>(Vec{size.x, size.y - TAB}, DARK, 12);
  ground.y = TAB / 2;
  ground.toBack();
  list.y = TAB / 2;
  kit::shadeEnds(list);
  tabs = &add<kit::Tabs>(
      context, std::vector<std::string>{context.texts["day"], context.texts["week"], context.texts["total"]},
      [this](int) { refresh(true); }, (size.x - 24) / 3);
  tabs->y = TAB - size.y / 2 + 4;
  constexpr Ms PLAYS = 300;  // how long the animation Press::slide takes
  list.onRowTap = [this, chosen = std::move(chosen), last = -PLAYS](int row) mutable {
    const Period& period = periods[std::size_t(tabs->tab())];
    if (period.hasOwn && row == 1) return;
    const api::ClanPlace clan = period.clans[std::size_t(row - (period.hasOwn && row > 1))];
    if (app().now() - last < PLAYS) return;
    last = app().now();
    if (Group* shown = list.row(row))
      kit::playPress(this->context, *shown, kit::Press::slide, [chosen, clan] { chosen(clan); });
  };
  wait();
}

void ClanLeaderboard::wait() {
  periods = {};
  list.rows({}, [](Group&, int) {});
  if (spinner) spinner->remove();
  spinner = add<kit::Spinner>(context);
  spinner->y = TAB / 2;
}

void ClanLeaderboard::fail() {
  if (!spinner) return;  // keeps the list that is shown
  wait();
  spinner->giveUp(list.size.x - 40);
}

void ClanLeaderboard::show(const api::GetClanRatings::Answer& ratings,
                           const std::optional<api::ClanPlace>& own) {
  const std::vector<api::ClanPlace>* const lists[] = {&ratings.daily, &ratings.weekly, &ratings.total};
  for (std::size_t i = 0; i < periods.size(); ++i) {
    std::vector<api::ClanPlace> clans = *lists[i];
    if (own) {
      const auto place = std::ranges::find(clans, own->clan, &api::ClanPlace::clan);
      const api::ClanPlace first = place == clans.end() ? *own : *place;
      if (place != clans.end()) clans.erase(place);
      clans.insert(clans.begin(), first);
    }
    if (clans.size() > MOST_CLANS) clans.resize(MOST_CLANS);
    periods[i] = {std::move(clans), own.has_value()};
  }
  const bool isNew = bool(spinner);
  if (spinner) spinner->remove();
  refresh(isNew);
}

void ClanLeaderboard::refresh(bool isNew) {
  if (spinner) return;
  const Period& period = periods[std::size_t(tabs->tab())];
  online::fillRows(list, std::vector<float>(period.clans.size(), CLAN_ROW), period.hasOwn,
                   [this, &period](Group& row, int i) {
                     fillRow(row, period.clans[std::size_t(i)], period.hasOwn && i == 0);
                   });
  if (!isNew) return;  // the player may be reading the list
  list.jumpTo(0);
  kit::flyIn(list);
}

void ClanLeaderboard::fillRow(Group& row, const api::ClanPlace& clan, bool isOwn) {
  const Vec size{list.size.x, CLAN_ROW};
  Pane rest(row, size, size * 0.5f);
  rest.add<Picture>(isOwn ? "gui/kit/row-bg-small-sel" : "gui/kit/row-bg-small", size - Vec{4, 4});
  rest = rest.inside(10, 10);
  const Pane place = rest.left(40);
  if (clan.place > 0) place.write(std::to_string(clan.place), 26, GOLD);
  rest.left(72, 4).add<kit::ClanLogo>(context, clan.flag, 62);
  drawFigures(rest.right(114), clan);
  rest.top(31).write(clan.name, 26, CREAM, Align::left);
  if (clan.leader.name.empty()) return;
  rest.left(18, 3).add<Picture>("gui/netplay/flag-star", Vec{20, 20});
  kit::addCountryFlag(rest.left(27, 6).add<Group>(), clan.leader.flag, {27, 18});
  rest.write(shortened(app(), clan.leader.name, 21, rest.width()), 21, SAND, Align::left);
}

// The list of the day shows points. The other lists show the number of members and the clan's cups, or its
// victories if it has no cup.
void ClanLeaderboard::drawFigures(Pane rest, const api::ClanPlace& clan) {
  if (tabs->tab() == 0) return void(rest.inside(7).write(std::to_string(clan.points), 30, GOLD));
  Pane members = rest.top(31).inside(14);
  members.left(32).add<Picture>("gui/popups/vk-group", Vec{30, 28});
  members.write(std::to_string(clan.members), 22, SAND);
  if (clan.cups.empty()) {
    rest = rest.inside(14);
    rest.left(32).add<kit::Trophy>(context, kit::TrophyStyle{.kind = "gold"});
    return void(rest.write(std::to_string(clan.wins), 24, GOLD));
  }
  constexpr const char* METALS[] = {"gold", "silver", "bronze"};
  for (std::size_t i = 0; i < clan.cups.size(); ++i) {
    Pane cup = rest.left(38);
    cup.left(20).add<kit::Trophy>(context, kit::TrophyStyle{.kind = METALS[i], .width = 20, .height = 19});
    cup.write(std::to_string(clan.cups[i]), 18, CREAM);
  }
}

}
