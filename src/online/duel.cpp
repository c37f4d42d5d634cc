#include "online/duel.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "api/battles.h"
#include "api/server.h"
#include "battlefield/save_losses.h"
#include "core/constants.h"
#include "core/format.h"
#include "engine/random.h"
#include "player/army.h"
#include "player/device_data.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/player.h"
#include "player/prizes.h"
#include "player/quests.h"
#include "player/wallet.h"
#include "store/dictionary.h"

namespace online {

using nlohmann::json;

namespace {
std::array<int, 3> byFamily(const store::Dictionary& dict, const battle::UnitCounts& counts) {
  std::array<int, 3> sums{};
  for (const auto& [kind, count] : counts) {
    const store::dict::Unit* unit = dict.units.find(kind);
    const int family = unit ? int(unit->armyFamily()) : 0;
    if (family >= 1 && family <= 3) sums[std::size_t(family - 1)] += count;
  }
  return sums;
}

// The stars that a result gives or takes. `rank`: the player's military rank, from 1 (the lowest).
int starsFor(DuelResult::Kind kind, int rank) {
  if (kind == DuelResult::drawn || kind == DuelResult::open || rank > 20) return 0;
  if (kind == DuelResult::won) return rank <= 3 ? 3 : rank <= 6 ? 2 : 1;
  return rank <= 10 ? -1 : rank <= 13 ? -2 : -3;
}
}

std::vector<battle::PlacedUnit> placeInRows(const std::vector<int>& kinds) {
  std::vector<battle::PlacedUnit> army;
  for (std::size_t group = 0; group < std::min<std::size_t>(kinds.size(), core::ARMY_GROUPS); ++group)
    for (int place = 0; place < core::GROUP_SIZE; ++place)
      army.push_back({.kind = kinds[group],
                      .group = int(group) + 1,
                      .cell = {1 + 2 * place, 2 + int(group)},
                      .isLent = true});
  return army;
}

void placeArmies(battle::BattleSetup& setup, const OpenDuel& duel, const core::Tuning& tuning, bool hasPeer) {
  setup.online.isOnWater = duel.map.starts_with("multiplayer_7_");
  setup.online.endsInDraw = !duel.isChosenOpponent;
  battle::placeArmies(
      setup, {duel.army, duel.opponentArmy, duel.opponentGeneral, duel.hunt, duel.isHost, hasPeer}, tuning);
}

std::unique_ptr<battle::DuelBot> botAgainst(const player::Player& player, std::uint64_t seed) {
  using battle::DuelBot;
  engine::Random dice(seed);
  const auto strategy = DuelBot::Strategy(dice.whole(0, DuelBot::STRATEGIES - 1));
  const bool isExperienced = player.homeBase.hqLevel() >= core::EXPERIENCED_LEVEL;
  // The server counts them: the setting `battles` also contains missions.
  const bool isNew = player.getSetting("online_battles") < core::BEGINNER_BATTLES;
  // Without this, slow players who win half of their first battles would hardly win any later. This holds at each
  // level of the headquarters, because missions raise it, too.
  const bool isLosing = player.getSetting("online_loses_in_row") >= 2;
  return std::make_unique<DuelBot>(battle::Side::enemy, strategy, dice.next(),
                                   isNew || isLosing ? DuelBot::SLOW : DuelBot::QUICK, isExperienced);
}

int starsAtStake(const player::Player& player) {
  const int stars = int(player.getSetting("stars"));
  return std::min(stars, -starsFor(DuelResult::lost, player.generals.getMilitaryRank(stars).row->sort));
}

bool payForDuel(player::Player& player, const OpenDuel& duel) {
  player::Army::Counts own;
  for (const battle::PlacedUnit& unit : duel.army)
    if (!unit.isLent) ++own[unit.kind];
  return player.transaction([&] {
    // Everything is paid now, so that players can't avoid the price by closing the game during the battle.
    if (!player.army.sendToBattle(own) || !player.wallet.charge(duel.hire.price)) return false;
    if (duel.hire.isBeginners) player.addSettingValue("noob_armies", 1);
    player.addSettingValue("battles", 1);
    player.setSetting("last_search_data", "");
    player.settings.setJson("running_duel", {{"battle", duel.battleId}, {"is_hunt", duel.hunt.has_value()}});
    return player.generals.useGadgets();
  });
}

namespace {
DuelResult resultOf(const player::Player& player, const battle::Outcome& outcome, bool isHunt) {
  using battle::EndReason;
  DuelResult result;
  result.kind = outcome.won                                   ? DuelResult::won
                : outcome.reason == EndReason::draw           ? DuelResult::drawn
                : outcome.reason == EndReason::failDisconnect ? DuelResult::open
                                                              : DuelResult::lost;
  result.hasSurrendered =
      outcome.reason == EndReason::surrendered || outcome.reason == EndReason::winSurrender;
  result.reason = outcome.reason;
  const battle::Tally& tally = outcome.tally;
  // In a hunt, without the partner's losses.
  result.losses = byFamily(player.dict, isHunt ? tally.ownLosses : tally.losses);
  result.kills = byFamily(player.dict, tally.kills);
  result.starsBefore = int(player.getSetting("stars"));
  const int rank = player.generals.getMilitaryRank(result.starsBefore).row->sort;
  result.stars = std::max(0, result.starsBefore + starsFor(result.kind, rank));
  return result;
}

void countDefeat(player::Player& player) {
  player.setSetting("loses", player.getSetting("battles") - player.getSetting("wins"));
}

// The value of the setting "running_duel" after a battle with an open result, until the next battle. `defeats`: the
// number that the server has counted for this player if the battle is lost.
json openResult(const player::Player& player, std::int64_t defeats) {
  return json::array({player.getSetting("id"), defeats});
}

int loseStars(player::Player& player) {
  const int stars = starsAtStake(player);
  player.addSettingValue("stars", -stars);
  player.setSetting("running_duel", "");
  countDefeat(player);
  return stars;
}

bool countVictory(player::Player& player) {
  player.addSettingValue("recent_netplay_win", 1);
  player.addSettingValue("wins", 1);
  // If a day has begun since the last visit to the base, the number is still that of the day before.
  if (player.settings.modifiedAt("today_wins") / core::DAY != player.now() / core::DAY)
    player.setSetting("today_wins", 0);
  player.addSettingValue("today_wins", 1);
  player.quests.countVictory();
  return player.generals.countVictory();
}
}

std::optional<DuelResult> recordDuel(player::Player& player, const battle::Outcome& outcome,
                                     const OpenDuel& duel) {
  const bool isHunt = duel.hunt.has_value();
  const DuelResult result = resultOf(player, outcome, isHunt);
  const bool isStored = player.transaction([&] {
    battlefield::countLosses(player, outcome.tally);
    battlefield::countDuel(player, outcome, {.isHunt = isHunt, .isBaseArmy = duel.hire.isReady});
    if (!player.army.endBattle(outcome.survivors)) return false;
    if (result.kind == DuelResult::open)
      player.settings.setJson("running_duel", openResult(player, player.getSetting("online_loses") + 1));
    else
      player.setSetting("running_duel", "");
    if (player.getSetting("wins") % 15 == 0) player.setSetting("rated", 3);
    player.setSetting("stars", result.stars);
    if (result.kind == DuelResult::lost) countDefeat(player);
    const bool isWon = result.kind == DuelResult::won;
    if (isWon && !countVictory(player)) return false;
    return !result.hasPrize() || player::giveBattlePrizes(player, {isWon, isHunt, duel.isChosenOpponent});
  });
  return isStored ? std::optional(result) : std::nullopt;
}

std::optional<int> loseBrokenDuel(player::Player& player, api::Server& server) {
  const json duel = player.settings.getJson("running_duel");
  if (!duel.is_object()) return {};  // there was no battle, or its result is open (see openResult())
  int stars = 0;
  const bool isStored = player.transaction([&] {
    stars = loseStars(player);
    const auto battle = duel.value("battle", std::int64_t(0));
    if (duel.value("is_hunt", false))
      server.send(api::ZevoFail{battle});
    else if (battle)
      server.send(api::BotFail{battle});
    return true;
  });
  return isStored ? std::optional(stars) : std::nullopt;
}

std::optional<int> loseOpenDuel(player::Player& player) {
  int stars = 0;
  const bool isLost =
      player.settings.getJson("running_duel") == openResult(player, player.getSetting("online_loses")) &&
      player.transaction([&] {
        stars = loseStars(player);
        return true;
      });
  return isLost ? std::optional(stars) : std::nullopt;
}

void tellServer(api::Server& server, const OpenDuel& duel, const battle::Outcome& outcome,
                const DuelResult& result, OpponentState other) {
  if (result.kind == DuelResult::won) {
    const auto& units = outcome.tally.start;
    const api::IWin victory{.enemy = duel.hunt ? 0 : duel.opponent.id,
                            .kills = result.kills,
                            .units = {units.begin(), units.end()},
                            .map = duel.mapId,
                            .battle = duel.battleId};
    if (other == OpponentState::cut)
      server.send(api::ICheated{victory});
    else
      server.send(victory);
  } else if (duel.hunt) {
    server.send(api::ZevoFail{duel.battleId});
  } else if (duel.isFake || (other != OpponentState::there && result.kind == DuelResult::lost)) {
    server.send(api::BotFail{duel.battleId});
  }
}

}
