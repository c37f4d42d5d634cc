#include "online/search.h"

#include <algorithm>

#include "api/line.h"
#include "api/server.h"
#include "base/open_base.h"
#include "core/tuning.h"
#include "kit/message_box.h"
#include "player/officers.h"
#include "player/player.h"

namespace online {

namespace {

constexpr int MOST_FAILURES = 3;  // without a line nobody waits three minutes for an opponent
constexpr engine::Ms AGAIN = 3000, SOONEST = 25'000, LATEST = 35'000;
constexpr int BRIEFING = 8;  // s; a commander of the server needs no more time than the player does

api::BattleGeneral ownGeneral(const player::Player& player) {
  const auto rates = player.officers.currentGeneralRates();
  api::BattleGeneral own{.skills = {rates.begin(), rates.end()}};
  const player::General* general = player.officers.currentGeneral();
  if (!general) return own;
  own.id = general->dict_general_id;
  own.level = general->level;
  for (std::size_t i = 0; i < general->gadget.size() && i < own.gadgets.size(); ++i)
    if (const player::Gadget* gadget =
            general->gadget[i] > 0 ? player.officers.gadgets.find(general->gadget[i]) : nullptr)
      own.gadgets[i] = gadget->dict_gadget_id;
  return own;
}

std::vector<battle::PlacedUnit> place(const api::Army& army, battle::Side side) {
  std::vector<battle::PlacedUnit> units;
  for (const api::ArmyEntry& entry : army)
    units.push_back({.unitDictID = entry.unit,
                     .unitGroup = entry.group,
                     .cell = {entry.x, entry.y},
                     .side = side,
                     .isAuto = entry.isAuto});
  return units;
}

Combatant combatant(const api::GetBattleData::Side& side) {
  const api::PlayerCard& card = side.card;
  const bool hasFlag = std::ranges::all_of(card.flag, [](char c) { return c >= 'a' && c <= 'z'; });
  return {.name = card.name,
          .flag = hasFlag ? card.flag : "",
          .avatar = card.photo,
          .wins = card.wins,
          .stars = card.stars.value_or(-1),
          .clanLogo = card.clanLogo,
          .rewards = card.rewards,
          .general = side.general.id,
          .level = side.general.level,
          .skills = side.general.skills,
          .gadgets = {side.general.gadgets.begin(), side.general.gadgets.end()}};
}

battle::General readGeneral(const Combatant& who) {
  battle::General general;
  for (std::size_t i = 0; i < general.rates.size() && i < who.skills.size(); ++i)
    general.rates[i] = float(std::clamp(who.skills[i], 0, 1000));
  for (const int gadget : who.gadgets)
    if (gadget > 0) general.gadgets.push_back(gadget);
  return general;
}

}

Search::Search(engine::App& app, kit::Context& context, const OpenArmy& terms)
    : Owner(app), context(context), terms(terms) {}

void Search::start(Army given) {
  if (running() || isOver) return;
  army = std::move(given);
  context.player.setSetting("search_retry", 1);
  overlay = app().stage().add<Versus>(context);
  overlay->wait(context.player.tuning.mp_opponent_timeout, [this] { giveUp(false); });
  eachFrame([this](engine::Ms elapsed) { look(elapsed); });
  request();
}

void Search::request() {
  constexpr api::FindOpponent::War WARS[] = {api::FindOpponent::none, api::FindOpponent::clans,
                                             api::FindOpponent::leaders, api::FindOpponent::none};
  player::Player& player = context.player;
  const bool inCoins = army.hire.price.currency == store::Currency::balance;
  const api::FindOpponent wish{.army = army.units,
                               .isBaseArmy = army.hire.isReady,
                               .war = WARS[terms.war],
                               .general = ownGeneral(player),
                               .price = inCoins ? army.hire.price.amount : 0,
                               .attempt = int(player.getSetting("search_retry")),
                               .target = terms.targetId};
  player.transaction([&] {
    player.setSetting("last_search_data", api::formOf(wish));
    if (!army.hire.isReady) player.setSetting("last_net_army", api::textOf(army.units));
    return true;
  });
  context.server.ask(*this, wish, [this](const api::Result<api::FindOpponent>& found) { answered(found); });
}

void Search::answered(const api::Result<api::FindOpponent>& found) {
  if (isOver) return;
  if (!found) {
    if (++failures == MOST_FAILURES) return giveUp(true);
    return tryAgain(AGAIN);
  }
  duel = {.battleId = found->battle, .isHost = found->isHost, .isFake = found->isFake};
  if (duel.isFake) return fetch();
  meeting = std::make_unique<Meeting>(context.server.join("lobbyChannel" + std::to_string(duel.battleId)),
                                      duel.isHost);
  tryAgain(app().random.whole(int(SOONEST), int(LATEST)));
}

void Search::look(engine::Ms elapsed) {
  if (!meeting) return;
  const Meeting::Next next = meeting->step(elapsed);
  if (next == Meeting::Next::fetch) fetch();
  if (next != Meeting::Next::enter) return;
  meeting.reset();
  introduce();
}

// In place of the last attempt, whatever has become of it.
void Search::tryAgain(engine::Ms delay) {
  retry.cancel();
  retry = after(delay, [this] {
    meeting.reset();
    // Only who has looked for somebody has tried: the server knows by it when to send a commander.
    if (std::exchange(duel, {}).battleId) context.player.addSettingValue("search_retry", 1);
    request();
  });
}

void Search::fetch() {
  const std::int64_t battle = duel.battleId;
  context.server.ask(*this, api::GetBattleData{battle},
                     [this, battle](const api::Result<api::GetBattleData>& record) {
                       if (battle == duel.battleId) received(record);
                     });
}

void Search::received(const api::Result<api::GetBattleData>& record) {
  if (isOver) return;
  player::Player& player = context.player;
  const std::int64_t id = player.getSetting("id");
  const auto isPlain = [](char c) { return std::isalnum(c) || c == '_' || c == '-'; };
  if (!record || record->status == api::GetBattleData::Answer::over ||
      std::ranges::count(record->sides, id, &api::GetBattleData::Side::player) != 1 ||
      record->sides[0].army.empty() || record->sides[1].army.empty() ||
      !std::ranges::all_of(record->mapFile, isPlain)) {
    app().log("The server has no sound record of this battle", engine::Level::warning);
    meeting.reset();
    if (++failures == MOST_FAILURES) return giveUp(true);
    return tryAgain(AGAIN);
  }
  const bool isFirst = record->sides[0].player == id;
  const auto &own = record->sides[isFirst ? 0 : 1], &other = record->sides[isFirst ? 1 : 0];
  player.transaction([&] {
    return player.setSetting("last_enemy_army", api::textOf(api::LastEnemy{other.general, other.army})) &&
           player.setSetting("last_used_gadgets", api::textOf(api::LastGeneral{own.general}));
  });
  duel.map = record->mapFile;
  duel.mapId = record->map;
  duel.seed = std::uint64_t(record->seed);
  duel.opponent = {other.player, other.card.name, other.card.party, other.card.wins, other.card.photo};
  duel.army = place(own.army, battle::Side::own);
  duel.opponentArmy = place(other.army, battle::Side::enemy);
  duel.opponentGeneral = readGeneral(combatant(other));
  duel.hire = army.hire;
  duel.isChallenge = terms.targetId > 0;
  duel.isLedByBot = terms.isLedByBot;
  if (record->type == api::GetBattleData::Answer::hunt) {
    TankHunt& hunt = duel.hunt.emplace();
    if (record->tankHp) hunt.hp = record->tankHp;
    if (record->tankTime) hunt.seconds = record->tankTime;
    if (record->tankDelay) hunt.restSeconds = *record->tankDelay;
  }
  duel.isCovered = true;
  players = {combatant(record->sides[0]), combatant(record->sides[1])};
  if (duel.isFake) return introduce();
  // The other one may still wait for the record: both get some more time.
  meeting->hasRecord();
  tryAgain(app().random.whole(int(SOONEST), int(LATEST)));
}

void Search::introduce() {
  isOver = true;
  retry.cancel();
  overlay->introduce(players[0], players[1], duel.hunt ? 2 : 1, BRIEFING, [this] { enter(); });
}

// The versus screen stays until the battle runs, or couldn't begin.
void Search::enter() {
  overlay->listen<DuelStarted>([screen = overlay](const DuelStarted&) { screen->hide(); });
  overlay->eachFrame([screen = overlay](engine::Ms) {
    const engine::Scenes& scenes = screen->app().scenes;
    if (!scenes.changing() && !scenes.at<OpenDuel>() && !scenes.at<OpenArmy>()) screen->hide();
  });
  app().scenes.go(std::move(duel));
}

void Search::giveUp(bool isLineCut) {
  if (std::exchange(isOver, true)) return;
  retry.cancel();
  meeting.reset();
  context.server.send(api::CancelSearch{});
  if (overlay) overlay->hide();
  if (isLineCut)
    kit::showNotice(
        context, app(),
        {.title = context.texts["network_problems"], .text = context.texts["network_problems_desc"]});
  app().scenes.go(base::OpenBase{.showNetwork = !isLineCut});
}

}
