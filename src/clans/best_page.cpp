#include "clans/best_page.h"

#include "api/server.h"
#include "clans/page_widgets.h"
#include "core/format.h"
#include "core/tuning.h"
#include "kit/animations.h"
#include "kit/emblems.h"
#include "kit/icon.h"
#include "player/player.h"

namespace clans {

using namespace engine;

namespace {
constexpr float NARROW = 270, EXPLANATION = 184;  // width of the left column; height of the text at its top
constexpr float ROW = 70;
constexpr std::size_t BEST_CLANS = 3;
}

BestPage::BestPage(Parent parent, kit::Context& context, online::OnlineWindow& window)
    : Page(parent), context(context), window(window) {
  addTitle(*this, context.texts["battle_of_best"], "gui/netplay/cup-gold");
  explanation = &add<Group>();
  showExplanation(context.texts["top_10_wanted"]);
  Pane rest = columns(*this);
  rest.left(NARROW, COLUMN_GAP);
  rest.bottom(106);  // for the button
  addDarkBox(rest);
  list = &rest.add<ListView>(rest.size() - Vec{12, 12});
  spinner = rest.add<kit::Spinner>(context);
}

void BestPage::showExplanation(const std::string& words) {
  explanation->clear();
  addExplanationPlate(columns(*explanation).left(NARROW).top(EXPLANATION), words);
}

void BestPage::addFight() {
  if (!std::exchange(hasFight, true))
    addFightButton(columns(*this).bottom(88), context, context.texts["fight_best_title"],
                   [this] { window.chooseArmy({.kind = api::BattleKind::best}); });
}

void BestPage::load() {
  context.server.ask(*this, api::GetTopTenInfo{context.player.getSetting("clan_id")},
                     [this](const api::Result<api::GetTopTenInfo>& best) {
                       if (best && !best->participants.empty()) return show(best->participants);
                       if (!spinner) return;
                       if (!best) return spinner->giveUp(list->size.x - 28);
                       replaceByText(*spinner, context.texts["top_10_empty"], list->size.x - 108);
                       addFight();
                     });
}

void BestPage::show(const std::vector<api::GetTopTenInfo::Fighter>& fighters) {
  if (spinner) spinner->remove();
  const auto own =
      std::ranges::find(fighters, context.player.getSetting("id"), &api::GetTopTenInfo::Fighter::id);
  showExplanation(own == fighters.begin()
                      ? core::fill(context.texts["you_ranked_best"], "#", "1")
                      : context.texts[own == fighters.end() ? "top_10_wanted" : "you_in_top_10"]);
  addFight();
  list->rows(std::vector<float>(fighters.size(), ROW),
             [this, fighters](Group& row, int i) { fillRow(row, i, fighters[std::size_t(i)]); });
  kit::flyIn(*list);
  if (std::exchange(hasClans, true)) return;
  Pane column = columns(*this).left(NARROW);
  column.top(EXPLANATION, 14);
  column.top(36, 4).write(context.texts["top_best_clans"], 25, GOLD);
  for (const api::GetTopTenInfo::Clan& clan : bestClans(fighters)) {
    Pane plate = column.top(76, 6);
    plate.add<Picture>("gui/kit/plate-small", plate.size());
    plate.left(78).add<kit::ClanLogo>(context, clan.flag, 62, true);
    plate.right(14);
    plate.write(clan.name, 23, CREAM, Align::left);
  }
}

std::vector<api::GetTopTenInfo::Clan> BestPage::bestClans(
    const std::vector<api::GetTopTenInfo::Fighter>& fighters) {
  std::vector<api::GetTopTenInfo::Clan> clans;
  std::map<std::int64_t, int> counts;
  for (const auto& fighter : fighters)
    if (fighter.clan && fighter.clan->id && counts[fighter.clan->id]++ == 0) clans.push_back(*fighter.clan);
  std::ranges::stable_sort(clans, std::greater{}, [&](const auto& clan) { return counts[clan.id]; });
  if (clans.size() > BEST_CLANS) clans.resize(BEST_CLANS);
  return clans;
}

int BestPage::medalsOf(int place) const {
  const auto& prizes = context.player.tuning.contest_prizes[std::size_t(core::Contest::best)];
  return std::size_t(place) < prizes.size() && !prizes[std::size_t(place)].empty()
             ? prizes[std::size_t(place)].front().num
             : 0;
}

void BestPage::fillRow(Group& row, int place, const api::GetTopTenInfo::Fighter& fighter) {
  const bool isOwn = fighter.id == context.player.getSetting("id");
  const Vec size{list->size.x, ROW};
  Pane rest(row, size, size * 0.5f);
  rest.add<Picture>(isOwn ? "gui/kit/row-bg-small-sel" : "gui/kit/row-bg-small", size - Vec{4, 4});
  rest = rest.inside(8, 7);
  rest.left(40).write(std::to_string(place + 1), 27, isOwn ? CREAM : rgb(0xE9D895));
  rest.left(56, 8).add<kit::Avatar>(std::to_string(fighter.avatar), 50);
  if (fighter.clan && fighter.clan->id) rest.left(46, 8).add<kit::ClanLogo>(context, fighter.clan->flag, 46);
  addMedals(rest.right(96), medalsOf(place));
  rest.right(50).write(std::to_string(fighter.wins), 25, GOLD);
  rest.right(36).add<kit::Trophy>(context, kit::TrophyStyle{.kind = "gold"});
  rest.top(28).write(fighter.name, 25, CREAM, Align::left);
  rest.write(fighter.clan ? fighter.clan->name : "–", 19, SAND, Align::left);
}

void BestPage::addMedals(const Pane& where, int medals) {
  if (!medals) return;
  auto& prize = where.add<Group>();
  Pane rest(prize, {88, 44});
  rest.left(44, 6).fit<kit::Icon>(context, store::Currency::badges);
  rest.write(std::to_string(medals), 24, CREAM);
  kit::pulse(prize, {.time = 1000, .range = 0.04f});
}

}
