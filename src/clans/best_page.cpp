#include "clans/best_page.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {
constexpr float NARROW = 270, WIDE = 2 * SIDE + COLUMN - NARROW - 12;  // widths of the two columns
constexpr float NARROW_X = -SIDE - COLUMN / 2 + NARROW / 2, WIDE_X = SIDE + COLUMN / 2 - WIDE / 2;
constexpr std::size_t SHOWN = 3;
}

BestPage::BestPage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent), context(context), window(window) {
  addTitle(*this, context.texts["battle_of_best"], "gui/netplay/cup-gold");
  words = &add<Group>();
  greet(false);
  constexpr Vec SIZE{WIDE, BOTTOM - TOP - 106};
  add<Box>(SIZE, FIELD, 12).place({WIDE_X, TOP + SIZE.y / 2});
  list = &add<ListView>(SIZE - Vec{12, 12});
  list->place({WIDE_X, TOP + SIZE.y / 2});
  spinner = add<kit::Spinner>(context);
  spinner->x = WIDE_X;
}

void BestPage::greet(bool isListed) {
  words->clear();
  addWords(*words, context.texts[isListed ? "you_in_top_10" : "top_10_wanted"], {NARROW_X, TOP + 92},
           {NARROW, 184});
}

void BestPage::addFight() {
  if (!std::exchange(hasFight, true))
    addFightButton(*this, context, context.texts["fight_best_title"], {0, BOTTOM - 44},
                   [this] { window.fight({.war = online::OpenArmy::best}); });
}

void BestPage::chosen() {
  context.server.ask(*this, api::GetTopTenInfo{context.player.getSetting("clan_id")},
                     [this](const api::Result<api::GetTopTenInfo>& best) {
                       if (best && !best->participants.empty()) return show(best->participants);
                       if (!spinner) return;
                       if (!best) return spinner->giveUp(WIDE - 40);
                       sayInstead(*spinner, context.texts["top_10_empty"], WIDE - 120);
                       addFight();
                     });
}

void BestPage::show(const std::vector<api::GetTopTenInfo::Fighter>& fighters) {
  constexpr float ROW = 70;
  if (spinner) spinner->remove();
  greet(std::ranges::count(fighters, context.player.getSetting("id"), &api::GetTopTenInfo::Fighter::id) > 0);
  addFight();
  list->rows(std::vector<float>(fighters.size(), ROW),
             [this, fighters](Group& row, int i) { draw(row, i, fighters[std::size_t(i)]); });
  kit::arrange(*list);
  if (panel) return;
  panel = &add<Group>();
  panel->x = NARROW_X;
  constexpr float TITLE_Y = TOP + 216;
  write(*panel, context.texts["top_best_clans"], 25, {0, TITLE_Y}, GOLD, NARROW - 10);
  float y = TITLE_Y + 60;
  for (const api::GetTopTenInfo::Clan& clan : bestClans(fighters)) {
    panel->add<Picture>("gui/kit/plate-small", Vec{NARROW, 76}).y = y;
    panel->add<kit::ClanLogo>(context, clan.flag, 62, true).place({40 - NARROW / 2, y});
    write(*panel, clan.name, 23, {78 - NARROW / 2, y}, CREAM, NARROW - 92, Align::left);
    y += 82;
  }
}

std::vector<api::GetTopTenInfo::Clan> BestPage::bestClans(
    const std::vector<api::GetTopTenInfo::Fighter>& fighters) {
  std::vector<api::GetTopTenInfo::Clan> clans;
  std::map<std::int64_t, int> counts;
  for (const auto& fighter : fighters)
    if (fighter.clan && fighter.clan->id && counts[fighter.clan->id]++ == 0) clans.push_back(*fighter.clan);
  std::ranges::stable_sort(clans, std::greater{}, [&](const auto& clan) { return counts[clan.id]; });
  if (clans.size() > SHOWN) clans.resize(SHOWN);
  return clans;
}

int BestPage::medalsOf(int place) const {
  const auto& prizes = context.player.tuning.clan_prizes.best;
  return std::size_t(place) < prizes.size() && !prizes[std::size_t(place)].empty()
             ? prizes[std::size_t(place)].front().num
             : 0;
}

void BestPage::draw(Group& row, int place, const api::GetTopTenInfo::Fighter& who) {
  const bool isOwn = who.id == context.player.getSetting("id");
  const float width = list->size.x, middle = 35;
  row.add<Picture>(isOwn ? "gui/kit/row-bg-small-sel" : "gui/kit/row-bg-small", Vec{width - 4, 66})
      .place({width / 2, middle});
  write(row, std::to_string(place + 1), 27, {28, middle}, isOwn ? CREAM : rgb(0xE9D895), 40);
  row.add<kit::Avatar>(std::to_string(who.avatar), 50).place({76, middle});
  float x = 112;
  if (who.clan && who.clan->id) {
    row.add<kit::ClanLogo>(context, who.clan->flag, 46).place({134, middle});
    x = 166;
  }
  write(row, who.name, 25, {x, middle - 13}, CREAM, width - x - 190, Align::left);
  write(row, who.clan ? who.clan->name : "–", 19, {x, middle + 16}, SAND, width - x - 190, Align::left);
  row.add<kit::Cup>(context, kit::CupStyle{.kind = "gold"}).place({width - 172, middle});
  write(row, std::to_string(who.wins), 25, {width - 130, middle - 1}, GOLD, 50);
  const int medals = medalsOf(place);
  if (!medals) return;
  auto& prize = row.add<Group>();
  prize.place({width - 60, middle});
  kit::fitInto(prize.add<kit::Icon>(context, store::Currency::badges), {44, 44}, {-18, 0});
  write(prize, std::to_string(medals), 24, {24, -1}, CREAM, 40);
  kit::pulse(prize, {.time = 1000, .range = 0.04f});
}

}
