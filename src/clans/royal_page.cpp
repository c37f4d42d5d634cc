#include "clans/royal_page.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {
constexpr std::array RESERVED_GENERALS = {29, 28, 26};  // whose portraits the first three of a clan get
constexpr int PODIUM = RESERVED_GENERALS.size();
}

RoyalPage::RoyalPage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent), context(context), window(window) {
  addTitle(*this, context.texts["royal_battle"], "gui/netplay/cup-gold");
  addWords(*this, context.texts["royal_battle_info"], {-SIDE, TOP + 74}, {COLUMN, 148});
  constexpr Vec SIZE{COLUMN, BOTTOM - TOP};
  add<Box>(SIZE, FIELD, 12).place({SIDE, (TOP + BOTTOM) / 2});
  write(*this, context.texts["tournament_members"], 27, {SIDE, TOP + 28}, GOLD, COLUMN - 40);
  list = &add<ListView>(Vec{COLUMN - 12, SIZE.y - 62});
  list->place({SIDE, TOP + 52 + list->size.y / 2});
  spinner = add<kit::Spinner>(context);
  spinner->x = SIDE;
}

void RoyalPage::chosen() {
  context.server.ask(*this, api::GetClansListRoyal{context.player.getSetting("clan_id")},
                     [this](const api::Result<api::GetClansListRoyal>& battles) {
                       if (battles && !battles->empty()) return show(battles->front());
                       if (!spinner) return;
                       if (!battles) return spinner->giveUp(COLUMN - 40);
                       const bool hasClan = context.player.getSetting("clan_id") > 0;
                       sayInstead(*spinner, context.texts[hasClan ? "counting_results" : "not_belong"],
                                  COLUMN - 90);
                     });
}

void RoyalPage::show(const api::GetClansListRoyal::Battle& battle) {
  if (spinner) spinner->remove();
  std::vector<float> heights;
  for (std::size_t i = 0; i < battle.members.size(); ++i) heights.push_back(i == 0 ? 85 : i < 4 ? 80 : 60);
  list->rows(std::move(heights),
             [this, members = battle.members](Group& row, int i) { draw(row, i, members[std::size_t(i)]); });
  kit::arrange(*list);
  if (clan) return;
  clan = &add<Group>();
  clan->x = -SIDE;
  write(*clan, context.texts["clan"], 26, {0, -56}, CREAM, 300);
  for (const float side : {-1.f, 1.f}) {
    auto& light = clan->add<Picture>("gui/kit/glow", Vec{170, 170});
    light.place({side * 80, 42});
    kit::pulse(light, {.time = 1500, .range = 0.06f});
  }
  clan->add<kit::ClanLogo>(context, battle.flag, 158, true).y = 42;
  write(*clan, battle.name, 32, {0, 148}, GOLD, COLUMN - 40);
  addFightButton(*clan, context, context.texts["fight_leader_title"], {0, BOTTOM - 60},
                 [this] { window.fight({.war = online::OpenArmy::leaders}); });
}

void RoyalPage::draw(Group& row, int place, const api::GetClansListRoyal::Fighter& who) {
  constexpr const char* METALS[] = {"gold", "silver", "bronze", "def"};
  const bool isHigh = place < PODIUM;
  const float width = list->size.x, height = place == 0 ? 85.f : place < 4 ? 80.f : 60.f, middle = height / 2;
  if (place == PODIUM) row.add<Picture>("gui/kit/divider-h", Vec{width - 30, 4}).place({width / 2, 6});
  row.add<Picture>("gui/netplay/item-" + std::string(METALS[std::min(place, PODIUM)]),
                   Vec{width - 4, std::min(height, 62.f + 18 * isHigh) - 4})
      .place({width / 2, place == PODIUM ? middle + 8 : middle});
  const float y = place == PODIUM ? middle + 8 : middle, size = isHigh ? 27.f : 23.f;
  write(row, std::to_string(who.place > 0 ? who.place : place + 1), size + 3, {28, y}, GOLD, 40);
  row.add<kit::Avatar>(std::to_string(who.avatar), isHigh ? 58.f : 44.f).place({78, y});
  kit::addCountryFlag(row, who.flag, {36, 24}).place({130, y});
  // The first three are written in two lines, since a badge stands at the end.
  const float right = isHigh ? width - 84 : width - 120;
  const Vec wins = isHigh ? Vec{172, y + 16} : Vec{width - 90, y};
  write(row, who.name, size, {156, isHigh ? y - 14 : y - 1}, CREAM, right - 156, Align::left);
  row.add<kit::Cup>(context, kit::CupStyle{.kind = METALS[std::min(place, PODIUM)]}).place(wins);
  write(row, std::to_string(who.wins), 23, wins + Vec{22, -1}, GOLD, 46, Align::left);
  if (!isHigh) return;
  auto& badge = row.add<Group>();
  badge.place({width - 44, y});
  badge.add<Picture>("gui/hq/avatar", Vec{66, 66});
  if (const auto* general = context.player.dict.generals.find(RESERVED_GENERALS[std::size_t(place)]))
    badge.add<kit::Avatar>(general->pic, 54);
  kit::shake(badge, 1000, {0, 1});
}

}
