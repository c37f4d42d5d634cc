#include "online/opponent_search.h"

#include "api/server.h"
#include "base/open_base.h"
#include "core/tuning.h"
#include "kit/message_box.h"
#include "kit/sounds.h"
#include "online/battle_record.h"
#include "player/generals.h"
#include "player/player.h"

namespace online {

namespace {

constexpr int MOST_FAILURES = 3;          // failed requests after which the connection counts as lost
constexpr engine::Ms RETRY_AFTER = 3000;  // after a failed request
constexpr int BRIEFING = 8;               // s; countdown to the battle after an opponent was found

api::BattleGeneral ownGeneral(const player::Player& player) {
  const auto points = player.generals.currentSkillPoints();
  api::BattleGeneral own{.skills = {points.begin(), points.end()}};
  const player::General* general = player.generals.currentGeneral();
  if (!general) return own;
  own.id = general->dict_general_id;
  own.level = std::min(general->level, own.HIGHEST_LEVEL);
  for (std::size_t i = 0; i < general->gadget.size() && i < own.gadgets.size(); ++i)
    if (const player::Gadget* gadget =
            general->gadget[i] > 0 ? player.generals.gadgets.find(general->gadget[i]) : nullptr)
      own.gadgets[i] = gadget->dict_gadget_id;
  return own;
}

}

OpponentSearch::OpponentSearch(engine::App& app, kit::Context& context, const OpenArmy& terms)
    : Owner(app), context(context), terms(terms) {}

void OpponentSearch::start(Army given) {
  if (running() || isOver) return;
  // The stage of the cup may have ended while the player chose the army.
  if (terms.kind == api::BattleKind::cup &&
      context.player.now() >= context.player.getSetting("tournament_start")) {
    isOver = true;
    kit::showNotice(context, app(),
                    {.title = context.texts["cup_tournament"], .text = context.texts["counting_results"]});
    return app().scenes.go(base::OpenBase{.showNetwork = true});
  }
  army = std::move(given);
  context.inbox.tookReadyArmy = army.hire.isReady;
  context.player.setSetting("search_retry", 1);
  overlay = app().stage().add<Versus>(context);
  overlay->wait(context.player.tuning.mp_opponent_timeout, [this] { giveUp(false); });
  eachFrame([this](engine::Ms elapsed) { continueHandshake(elapsed); });
  request();
}

void OpponentSearch::request() {
  player::Player& player = context.player;
  const bool inCoins = army.hire.price.currency == store::Currency::balance;
  const api::FindOpponent search{.army = army.units,
                                 .isBaseArmy = army.hire.isReady,
                                 .kind = isForClan(terms.kind) ? terms.kind : api::BattleKind::ordinary,
                                 .general = ownGeneral(player),
                                 .price = inCoins ? army.hire.price.amount : 0,
                                 .attempt = int(player.getSetting("search_retry")),
                                 .target = terms.targetId,
                                 .meetsFriend = terms.kind == api::BattleKind::ordinary};
  std::ignore = player.transaction([&] {
    player.setSetting("last_search_data", api::formOf(search));
    if (!army.hire.isReady) player.setSetting("last_net_army", api::textOf(army.units));
    return true;
  });
  context.server.ask(*this, search, [this](const api::Result<api::FindOpponent>& found) { answered(found); });
}

void OpponentSearch::answered(const api::Result<api::FindOpponent>& found) {
  if (isOver) return;
  if (!found) return retryAfterFailure();
  duel = {.battleId = found->battle, .key = found->key, .isHost = found->isHost, .isFake = found->isFake};
  if (duel.isFake) return fetch();
  handshake = std::make_unique<Handshake>(
      context.server.join(channelName("lobbyChannel", duel.battleId, duel.key)), duel.isHost);
  waitForOpponent();
}

void OpponentSearch::continueHandshake(engine::Ms elapsed) {
  if (!handshake) return;
  const Handshake::Next next = handshake->step(elapsed);
  if (next == Handshake::Next::fetch) fetch();
  if (next != Handshake::Next::enter) return;
  handshake.reset();
  introduce();
}

// If the opponent's device doesn't answer in time, the next attempt starts.
void OpponentSearch::waitForOpponent() {
  retry.cancel();
  retry = after(app().random.whole(1000 * api::SHORTEST_WAIT, 1000 * api::LONGEST_WAIT), [this] {
    failures = 0;
    handshake->note("timeout");
    handshake.reset();
    searchAgain();
  });
}

void OpponentSearch::retryAfterFailure() {
  if (++failures == MOST_FAILURES) return giveUp(true);
  retry.cancel();
  retry = after(RETRY_AFTER, [this] { searchAgain(); });
}

void OpponentSearch::searchAgain() {
  // Counts the attempts that the server has answered. When the number is high enough, the server sends a bot.
  if (duel.battleId) context.player.addSettingValue("search_retry", 1);
  duel = {};
  request();
}

void OpponentSearch::fetch() {
  const std::int64_t battle = duel.battleId;
  context.server.ask(*this, api::GetBattleData{battle},
                     [this, battle](const api::Result<api::GetBattleData>& record) {
                       if (battle == duel.battleId) received(record);
                     });
}

void OpponentSearch::received(const api::Result<api::GetBattleData>& record) {
  if (isOver) return;
  player::Player& player = context.player;
  const bool isRefused = record && record->status == api::GetBattleData::Answer::over;
  const auto sides = record && !isRefused ? readRecord(*record, player, duel) : std::nullopt;
  if (!sides) {
    app().log("The server has no sound record of this battle", engine::Level::warning);
    handshake.reset();
    return isRefused ? giveUp(false) : retryAfterFailure();
  }
  const auto& [own, opponent] = *sides;
  std::ignore = player.transaction([&] {
    return player.setSetting("last_enemy_army",
                             api::textOf(api::LastEnemy{opponent.general, opponent.army})) &&
           player.setSetting("last_used_gadgets", api::textOf(api::LastGeneral{own.general}));
  });
  duel.hire = army.hire;
  duel.isChosenOpponent |= terms.targetId > 0;  // older servers leave the target out of the record
  duel.isLedByBot = terms.isLedByBot;
  if (isForClan(terms.kind) || terms.kind == api::BattleKind::best)
    duel.warEnd = player.getSetting("clan_war_end");
  duel.isCovered = true;
  players = {combatant(record->sides[0], player), combatant(record->sides[1], player)};
  if (duel.isFake) return introduce();
  // The opponent may still be waiting for the record, so the time starts again.
  handshake->hasRecord();
  handshake->note("data collected");
  handshake->note("timer extend");
  waitForOpponent();
}

void OpponentSearch::introduce() {
  isOver = true;
  retry.cancel();
  overlay->introduce(players[0], players[1], duel.hunt.has_value(), BRIEFING, [this] { enter(); });
}

// The versus screen stays until the battle has begun or, if that fails, until the player is back at the base.
void OpponentSearch::enter() {
  isMet = true;
  const auto screen = std::exchange(overlay, {});
  screen->listen<DuelStarted>([screen](const DuelStarted&) { screen->hide(); });
  screen->listen<OpponentIsLate>(
      [screen](const OpponentIsLate& late) { screen->waitForOpponent(late.seconds); });
  screen->eachFrame([screen](engine::Ms) {
    const engine::Scenes& scenes = screen->app().scenes;
    if (!scenes.changing() && !scenes.at<OpenDuel>() && !scenes.at<OpenArmy>()) screen->hide();
  });
  app().scenes.go(std::move(duel));
}

void OpponentSearch::callOff() {
  isOver = true;
  retry.cancel();
  if (handshake) handshake->note("menu");
  handshake.reset();
  context.server.send(api::CancelSearch{});
}

void OpponentSearch::leave() {
  if (!overlay) return;
  if (!isOver) callOff();
  overlay->remove();  // also ends its countdown, which would call enter()
  context.sounds.playMusic();
}

void OpponentSearch::giveUp(bool isLineCut) {
  if (isOver) return;
  callOff();
  if (const auto screen = std::exchange(overlay, {})) screen->hide();
  kit::showMessageWindow(context, app(), isLineCut ? kit::Message::disconnect : kit::Message::no_answer);
  app().scenes.go(base::OpenBase{.showNetwork = !isLineCut});
}

}
