#include "online/search.h"

#include <algorithm>

#include "base/open_base.h"
#include "core/tuning.h"
#include "kit/message_box.h"
#include "net/protocol.h"
#include "net/reader.h"
#include "player/officers.h"
#include "player/player.h"

namespace online {

using nlohmann::json;

namespace {

constexpr int MOST_FAILURES = 3;  // without a line nobody waits three minutes for an opponent
constexpr engine::Ms AGAIN = 3000, SOONEST = 25'000, LATEST = 35'000;
constexpr int BRIEFING = 8;  // s; a commander of the server needs no more time than the player does

json writeGeneral(const player::Player& player) {
  json text{{"id", 1}, {"skills", player.officers.currentGeneralRates()}, {"gadgets", {0, 0, 0}}};
  const player::General* general = player.officers.currentGeneral();
  if (!general) return text;
  text["id"] = general->dict_general_id;
  text["level"] = general->level;
  for (std::size_t i = 0; i < general->gadget.size() && i < 3; ++i)
    if (const player::Gadget* gadget =
            general->gadget[i] > 0 ? player.officers.gadgets.find(general->gadget[i]) : nullptr)
      text["gadgets"][i] = gadget->dict_gadget_id;
  return text;
}

std::vector<battle::PlacedUnit> place(const net::ArmyList& army, battle::Side side, std::int64_t player) {
  std::vector<battle::PlacedUnit> units;
  for (const net::ArmyEntry& entry : army)
    units.push_back({.unitDictID = entry.unit,
                     .unitGroup = entry.group,
                     .cell = {entry.x, entry.y},
                     .side = side,
                     .isAuto = entry.isAuto,
                     .playerId = int(player)});
  return units;
}

std::optional<Combatant> readCombatant(const json& record, const std::string& side) {
  constexpr int HIGHEST = 1'000'000;
  const auto card = record.find("player_data" + side);
  if (card == record.end()) return {};
  Combatant who;
  net::Reader reader(*card);
  reader.text("name", who.name)
      .optional()
      .number("photo", who.avatar, 1, 100)
      .number("wins", who.wins, 0, 100)
      .number("clan_logo", who.clanLogo, 0, 100)
      .number("stars", who.stars, 0, HIGHEST)
      .text("player_flag", who.flag)
      .numbers("rewards", who.rewards);
  if (!reader) return {};
  if (!std::ranges::all_of(who.flag, [](char c) { return c >= 'a' && c <= 'z'; })) who.flag.clear();
  std::string text;
  net::Reader(record).optional().text("general" + side, text, 5000);
  if (const auto general = net::parseJson(text); general && general->is_object())
    net::Reader(*general)
        .optional()
        .number("id", who.general, 0, HIGHEST)
        .number("level", who.level, 0, 1000)
        .numbers("skills", who.skills)
        .numbers("gadgets", who.gadgets, 3);
  return who;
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
  request();
}

void Search::request() {
  const player::Player& player = context.player;
  constexpr int WARS[] = {0, 1, 2, 0};
  const int war = WARS[terms.war], ready = army.isReady;
  const std::string general = writeGeneral(player).dump(), list = net::armyJson(army.units).dump(),
                    attempt = std::to_string(player.getSetting("search_retry"));
  context.player.transaction([&] {
    context.player.setSetting("last_search_data",
                              "army=" + list + "&is_base_army=" + std::to_string(ready) +
                                  "&is_war=" + std::to_string(war) + "&general=" + general +
                                  "&price=" + std::to_string(army.price) + "&try=" + attempt);
    if (!army.isReady && army.price == 0) context.player.setSetting("last_net_army", list);
    return true;
  });
  context.server.ask(*this, "findOpponentSh",
                     net::Form()
                         .add("army", net::writeArmy(army.units))
                         .add("is_base_army", ready)
                         .add("is_war", war)
                         .add("general", general)
                         .add("price", army.price)
                         .add("try", attempt)
                         .add("target_id", terms.targetId),
                     [this](const json* answer) { answered(answer); });
}

void Search::answered(const json* answer) {
  if (isOver) return;
  int isHost = 0, isFake = 0;
  if (answer) {
    net::Reader reader(*answer);
    reader.number("request_id", battle, 1)
        .optional()
        .number("is_server", isHost)
        .number("fake_battle", isFake);
    if (reader) {
      if (isFake == 1 && isHost == 1) return fetch();
      return tryAgain(app().random.whole(int(SOONEST), int(LATEST)));
    }
  }
  if (++failures == MOST_FAILURES) return giveUp(true);
  tryAgain(AGAIN);
}

void Search::tryAgain(engine::Ms delay) {
  retry = after(delay, [this] {
    context.player.addSettingValue("search_retry", 1);
    request();
  });
}

void Search::fetch() {
  context.server.ask(*this, "getBattleData", net::Form().add("battle_id", battle),
                     [this](const json* record) { received(record); });
}

void Search::received(const json* record) {
  if (isOver) return;
  OpenDuel duel{.battleId = battle};
  TankHunt hunt;
  const std::int64_t player = context.player.getSetting("id");
  std::int64_t players[2] = {};
  std::string armies[2], general;
  int type = 1, status = 0, party = 1;
  bool isSound = false;
  std::optional<Combatant> sides[2];
  if (record) {
    net::Reader reader(*record);
    reader.number("player_id1", players[0])
        .number("player_id2", players[1])
        .text("army1", armies[0], 50'000)
        .text("army2", armies[1], 50'000)
        .text("map_file", duel.map)
        .optional()
        .number("map", duel.mapId, 0)
        .number("game_type", type, 1, 2)
        .number("zevo_hp", hunt.hp, 1)
        .number("zevo_time", hunt.seconds, 1)
        .number("zevo_delay", hunt.restSeconds, 0)
        .number("status", status);
    isSound = bool(reader) && status != 2 && std::ranges::count(players, player) == 1 &&
              std::ranges::all_of(duel.map, [](char c) { return std::isalnum(c) || c == '_' || c == '-'; });
  }
  const int own = players[0] == player ? 0 : 1, other = 1 - own;
  const auto mine = net::readArmy(armies[own]), enemy = net::readArmy(armies[other]);
  if (isSound) {
    sides[0] = readCombatant(*record, "1"), sides[1] = readCombatant(*record, "2");
    net::Reader((*record)[other == 0 ? "player_data1" : "player_data2"])
        .optional()
        .number("party", party, 1, 3);
  }
  if (!isSound || !mine || mine->empty() || !enemy || enemy->empty() || !sides[0] || !sides[1]) {
    app().log("The server has no sound record of this battle", engine::Level::warning);
    if (++failures == MOST_FAILURES) return giveUp(true);
    return tryAgain(AGAIN);
  }
  const std::string ownSide = own == 0 ? "general1" : "general2",
                    otherSide = own == 0 ? "general2" : "general1";
  context.player.transaction([&] {
    const auto text = [&](const std::string& name) {
      const auto found = record->find(name);
      return found != record->end() && found->is_string() ? found->get<std::string>() : "{}";
    };
    return context.player.setSetting(
               "last_enemy_army",
               json{{"general", text(otherSide)}, {"units", net::armyJson(*enemy).dump()}}.dump()) &&
           context.player.setSetting("last_used_gadgets", json{{"gadgets", text(ownSide)}}.dump());
  });
  duel.opponent = {players[other], sides[other]->name, party, sides[other]->wins, sides[other]->avatar};
  duel.army = place(*mine, battle::Side::own, players[own]);
  duel.opponentArmy = place(*enemy, battle::Side::enemy, players[other]);
  duel.opponentGeneral = readGeneral(*sides[other]);
  duel.price = army.price;
  if (type == 2) duel.hunt = hunt;
  duel.isCovered = true;
  overlay->introduce(*sides[0], *sides[1], type, BRIEFING, [this, duel] { enter(duel); });
}

// The versus screen stays until the battle runs, or couldn't begin.
void Search::enter(OpenDuel duel) {
  isOver = true;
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
  context.server.send("cancelSearch", {});
  if (overlay) overlay->hide();
  if (isLineCut)
    kit::showNotice(
        context, app(),
        {.title = context.texts["network_problems"], .text = context.texts["network_problems_desc"]});
  app().scenes.go(base::OpenBase{.showNetwork = !isLineCut});
}

}
