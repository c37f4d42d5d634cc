/*
 * Opens windows on invented data instead of real answers. The race, royal battle and best players
 * each build an answer, hand it to the server object through `pretend` together with the request
 * it belongs to, and then open the page. The cup page is driven by player settings instead, and
 * the award gets its prizes directly. In each case the data is in place before the window opens.
 */
#include "devtools/sample_wars.h"

#include <algorithm>

#include "api/clans.h"
#include "api/server.h"
#include "api/tournaments.h"
#include "kit/open_windows.h"
#include "player/player.h"
#include "player/prizes.h"

namespace devtools {

using api::CupState, api::GetClanPrizes, api::GetClansListRoyal, api::GetTopTenInfo, kit::Context, kit::Group,
    kit::open::OnlineWindow;

namespace {

constexpr char CLAN[] = "CLAN", PLAYER[] = "PLAYER";

// Adds one clan and its prizes at the same index of two parallel lists, so both must grow
// together. The copy doesn't enlarge `steps`: the new element must already have room for the whole
// list.
void addRacer(GetClanPrizes::Answer& race, int points, int wins,
              std::initializer_list<GetClanPrizes::Step> steps) {
  race.clans.push_back({wins, points, {1, CLAN}});
  std::ranges::copy(steps, race.prizes.emplace_back().steps.begin());
}

}

void openAward(Context& context, Group& view, kit::open::Award::Occasion occasion) {
  context.windows.open(
      kit::open::Award{.occasion = occasion, .prizes = player::drawDailyPrizes(context.player)}, &view);
}

void openRace(Context& context, Group& view) {
  // Three clans are written out below, and the loop adds four equal ones to reach seven.
  constexpr int LAST = 7;
  GetClanPrizes::Answer race;
  addRacer(race, 600, 100, {{1, 56, 500}, {1, 30, 100}, {2, 23, 800}, {4, {}, 1000}});
  addRacer(race, 370, 80, {{1, 33, 500}, {3, 1, 100}, {2, 23, 1000}});
  addRacer(race, 100, 50, {{1, 56, 500}, {1, 53, 100}, {2, 23, 1000}});
  while (race.clans.size() < LAST) addRacer(race, 40, 20, {{1, 56, 500}, {1, 53, 100}, {2, 23, 1000}});
  const std::int64_t clan = context.player.getSetting("clan_id");
  // A clan setting of zero or less becomes a request without a clan.
  context.server.pretend(view, GetClanPrizes{clan > 0 ? std::optional(clan) : std::nullopt}, race);
  context.windows.open(OnlineWindow{OnlineWindow::clanWar}, &view);
}

void openRoyalBattle(Context& context, Group& view) {
  GetClansListRoyal::Battle battle{.name = CLAN};
  // The last three members have 560 wins each, so the list also contains a tie.
  for (const auto& [avatar, wins] : {std::pair{1, 5750}, {2, 2550}, {3, 850}, {2, 560}, {2, 560}, {2, 560}})
    battle.members.push_back({.avatar = avatar, .wins = wins, .flag = "by", .name = PLAYER});
  context.server.pretend(view, GetClansListRoyal{context.player.getSetting("clan_id")}, {battle});
  context.windows.open(OnlineWindow{OnlineWindow::leadersWar}, &view);
}

void openBattleOfTheBest(Context& context, Group& view) {
  GetTopTenInfo::Answer best;
  // Each pair is a player id and a clan id. Id 3 occurs four times, in clans 1, 2, 1 and 3, so ids
  // aren't unique here. The pair {19, 2} gives player 19 in the clan "CLAN2".
  for (const auto& [player, clan] : {std::pair{1, 1}, {19, 2}, {3, 1}, {3, 2}, {3, 1}, {3, 3}})
    best.participants.push_back({.id = player,
                                 .wins = 999,
                                 .name = PLAYER,
                                 .clan = GetTopTenInfo::Clan{clan, CLAN + std::to_string(clan), clan}});
  context.server.pretend(view, GetTopTenInfo{context.player.getSetting("clan_id")}, best);
  context.windows.open(OnlineWindow{OnlineWindow::best}, &view);
}

void openRecruitment(Context& context, Group& view) {
  player::Player& player = context.player;  // the next getMyData overwrites the settings below
  player.setSetting("tournament_active", CupState::open);
  player.setSetting("tournament_participation", CupState::invited);
  // The start is the present moment, so the cup begins as the window opens.
  player.setSetting("tournament_start", player.now());
  context.windows.open(OnlineWindow{OnlineWindow::cup}, &view);
}

}
