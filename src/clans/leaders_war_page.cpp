#include "clans/leaders_war_page.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "online/leaderboard.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {
constexpr std::array RESERVED_GENERALS = {29, 28, 26};  // their portraits mark the first three players
constexpr int PODIUM = RESERVED_GENERALS.size();
constexpr float TEXT_HEIGHT = 148;
}

LeadersWarPage::LeadersWarPage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent), context(context), window(window) {
  addTitle(*this, context.texts["royal_battle"], "gui/netplay/cup-gold");
  Pane rest = columns(*this);
  addExplanationPlate(rest.left(COLUMN, COLUMN_GAP).top(TEXT_HEIGHT), context.texts["royal_battle_info"]);
  addDarkBox(rest);
  rest = rest.inside(6, 5);
  rest.top(47).write(context.texts["tournament_members"], 27, GOLD);
  list = &rest.add<ListView>(rest.size());
  spinner = rest.add<kit::Spinner>(context);
}

void LeadersWarPage::load() {
  context.server.ask(*this, api::GetClansListRoyal{context.player.getSetting("clan_id")},
                     [this](const api::Result<api::GetClansListRoyal>& battles) {
                       if (battles && !battles->empty()) return show(battles->front());
                       if (!spinner) return;
                       if (!battles) return spinner->giveUp(COLUMN - 40);
                       const bool hasClan = context.player.getSetting("clan_id") > 0;
                       replaceByText(*spinner, context.texts[hasClan ? "counting_results" : "not_belong"],
                                     COLUMN - 90);
                     });
}

void LeadersWarPage::show(const api::GetClansListRoyal::Battle& battle) {
  if (spinner) spinner->remove();
  std::vector<float> heights(battle.members.size(), 60);
  std::fill_n(heights.begin(), std::min<std::size_t>(heights.size(), PODIUM), 80);
  online::fillRows(*list, std::move(heights), PODIUM, [this, members = battle.members](Group& row, int i) {
    fillRow(row, i, members[std::size_t(i)]);
  });
  kit::flyIn(*list);
  if (!std::exchange(isClanShown, true)) showClan(battle);
}

void LeadersWarPage::showClan(const api::GetClansListRoyal::Battle& battle) {
  Pane column = columns(*this).left(COLUMN);
  column.top(TEXT_HEIGHT, 40);
  column.top(44).write(context.texts["clan"], 26, CREAM);
  const Pane logo = column.top(154), name = column.top(58);
  for (const float side : {-1.f, 1.f}) {
    auto& light = logo.add<Picture>("gui/kit/glow", Vec{170, 170});
    light.x += side * 80;
    kit::pulse(light, {.time = 1500, .range = 0.06f});
  }
  logo.add<kit::ClanLogo>(context, battle.flag, 158, true);
  name.inside(20).write(battle.name, 32, GOLD);
  addFightButton(column.bottom(120), context, context.texts["fight_leader_title"],
                 [this] { window.chooseArmy({.kind = api::BattleKind::leadersWar}); });
}

void LeadersWarPage::fillRow(Group& row, int place, const api::GetClansListRoyal::Fighter& fighter) {
  constexpr const char* METALS[] = {"gold", "silver", "bronze", "def"};
  const char* metal = METALS[std::min(place, PODIUM)];
  const bool isHigh = place < PODIUM;
  const Vec size{list->size.x, isHigh ? 80.f : 60.f};
  Pane rest(row, size, size * 0.5f);
  rest.add<Picture>("gui/netplay/item-" + std::string(metal), size - Vec{4, 4});
  rest = rest.inside(8, isHigh ? 10 : 0);
  rest.left(40).write(std::to_string(fighter.place > 0 ? fighter.place : place + 1), isHigh ? 30 : 26, GOLD);
  rest.left(60).add<kit::Avatar>(std::to_string(fighter.avatar), isHigh ? 58.f : 44.f);
  kit::addCountryFlag(rest.left(44, 4).add<Group>(), fighter.flag, {36, 24});
  if (isHigh) addBadge(rest.right(72, 4), place);
  Pane wins = isHigh ? rest.bottom(30) : rest.right(86, 14);
  wins.left(32, 6).add<kit::Trophy>(context, kit::TrophyStyle{.kind = metal});
  wins.write(std::to_string(fighter.wins), 23, GOLD, Align::left);
  rest.write(fighter.name, isHigh ? 27 : 23, CREAM, Align::left);
}

void LeadersWarPage::addBadge(const Pane& where, int place) {
  auto& badge = where.add<Group>();
  badge.add<Picture>("gui/hq/avatar", Vec{66, 66});
  if (const auto* general = context.player.dict.generals.find(RESERVED_GENERALS[std::size_t(place)]))
    badge.add<kit::Avatar>(general->pic, 54);
  kit::shake(badge, 1000, {0, 1});
}

}
