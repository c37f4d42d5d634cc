#include "clans/clan_leaderboard.h"

#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/press.h"

namespace clans {

using namespace engine;

namespace {
constexpr float PLACE = 82, TAB = 56;
constexpr std::size_t MOST = 50;
}

ClanLeaderboard::ClanLeaderboard(Parent parent, kit::Context& context, Vec size,
                                 std::function<void(const api::ClanPlace&)> chosen)
    : Group(parent), context(context), list(add<ListView>(Vec{size.x - 12, size.y - TAB - 12})) {
  auto& ground = add<Box>(Vec{size.x, size.y - TAB}, FIELD, 12);
  ground.y = TAB / 2;
  ground.toBack();
  list.y = TAB / 2;
  tabs = &add<kit::Tabs>(
      context, std::vector<std::string>{context.texts["day"], context.texts["week"], context.texts["total"]},
      [this](int) { refresh(); }, (size.x - 24) / 3);
  tabs->y = TAB - size.y / 2 + 4;
  list.onRow([this, chosen = std::move(chosen)](int row, ListView::Event event) {
    const Period& period = periods[std::size_t(tabs->tab())];
    if ((event != ListView::tapped && event != ListView::released) || (period.hasOwn && row == 1)) return;
    const api::ClanPlace clan = period.clans[std::size_t(row - (period.hasOwn && row > 1))];
    if (Group* shown = list.row(row))
      kit::playPress(this->context, *shown, kit::Press::slide, [chosen, clan] { chosen(clan); });
  });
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
  wait();
  spinner->giveUp(list.size.x - 40);
}

void ClanLeaderboard::show(const api::GetClanRatings::Answer& ratings,
                           const std::optional<api::ClanPlace>& own) {
  const std::vector<api::ClanPlace>* const given[] = {&ratings.daily, &ratings.weekly, &ratings.total};
  for (std::size_t i = 0; i < periods.size(); ++i) {
    std::vector<api::ClanPlace> clans = *given[i];
    if (own) {
      const auto place = std::ranges::find(clans, own->clan, &api::ClanPlace::clan);
      const api::ClanPlace first = place == clans.end() ? *own : *place;
      if (place != clans.end()) clans.erase(place);
      clans.insert(clans.begin(), first);
    }
    if (clans.size() > MOST) clans.resize(MOST);
    periods[i] = {std::move(clans), own.has_value()};
  }
  if (spinner) spinner->remove();
  refresh();
}

void ClanLeaderboard::refresh() {
  if (spinner) return;
  const Period& period = periods[std::size_t(tabs->tab())];
  std::vector<float> heights(period.clans.size(), PLACE);
  const bool hasLine = period.hasOwn && heights.size() > 1;
  if (hasLine) heights.insert(heights.begin() + 1, DIVIDER);
  list.rows(std::move(heights), [this, &period, hasLine](Group& row, int i) {
    if (hasLine && i == 1)
      row.add<Picture>("gui/kit/divider-h", Vec{list.size.x - 30, 4}).place({list.size.x / 2, DIVIDER / 2});
    else
      draw(row, period.clans[std::size_t(i - (hasLine && i > 1))], period.hasOwn && i == 0);
  });
  list.jumpTo(0);
  kit::arrange(list);
}

void ClanLeaderboard::draw(Group& row, const api::ClanPlace& clan, bool isOwn) {
  const float width = list.size.x, middle = PLACE / 2;
  row.add<Picture>(isOwn ? "gui/kit/row-bg-small-sel" : "gui/kit/row-bg-small", Vec{width - 4, PLACE - 4})
      .place({width / 2, middle});
  if (clan.place > 0) write(row, std::to_string(clan.place), 26, {30, middle - 1}, GOLD, 40);
  row.add<kit::ClanLogo>(context, clan.flag, 62).place({86, middle});
  constexpr float NAME = 126;
  const float room = width - NAME - 124;
  write(row, clan.name, 26, {NAME, middle - 15}, CREAM, room, Align::left);
  if (!clan.leader.name.empty()) {
    kit::addCountryFlag(row, clan.leader.flag, {30, 20}).place({NAME + 15, middle + 17});
    write(row, clan.leader.name, 21, {NAME + 38, middle + 16}, SAND, room - 38, Align::left);
  }
  drawFigures(row, clan, {width - 66, middle});
}

// What counts differs: points today, victories and members in the long run.
void ClanLeaderboard::drawFigures(Group& row, const api::ClanPlace& clan, Vec at) {
  if (tabs->tab() == 0) {
    write(row, std::to_string(clan.points), 30, at, GOLD, 100);
    return;
  }
  row.add<Picture>("gui/popups/vk-group", Vec{30, 28}).place(at + Vec{-28, -17});
  write(row, std::to_string(clan.members), 22, at + Vec{16, -18}, SAND, 50);
  if (clan.cups.empty()) {
    row.add<kit::Cup>(context, kit::CupStyle{.kind = "gold"}).place(at + Vec{-28, 16});
    write(row, std::to_string(clan.wins), 24, at + Vec{16, 15}, GOLD, 56);
    return;
  }
  constexpr const char* METALS[] = {"gold", "silver", "bronze"};
  for (std::size_t i = 0; i < clan.cups.size(); ++i) {
    const Vec place = at + Vec{(float(i) - 1) * 36, 14};
    row.add<kit::Cup>(context, kit::CupStyle{.kind = METALS[i], .width = 20, .height = 19}).place(place);
    write(row, std::to_string(clan.cups[i]), 18, place + Vec{16, 4}, CREAM, 22);
  }
}

}
