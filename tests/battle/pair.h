// Online battles for tests: the setup that one device gets, and two devices that fight over a simulated
// connection.
#pragma once
#include <array>
#include <deque>
#include <functional>

#include "battle/bots/duel_bot.h"
#include "battle/peer/reporter.h"
#include "battle/random.h"
#include "battle/world.h"
#include "battle/zones.h"
#include "tests/battle/field.h"

namespace field {

using Setup = std::function<battle::BattleSetup(bool isHost)>;  // the battle as each device sees it
using Player = std::function<void(battle::Battle&)>;            // gives orders in each frame

struct Line {
  double delayMs = 0;
  int lost = 0;        // per cent of the messages
  bool isCut = false;  // is interrupted now and then, for up to 12 seconds
};

// An online battle against an opponent whose device is always connected.
inline battle::BattleSetup onlineSetup(std::shared_ptr<const battle::LevelMap> map) {
  using namespace battle;
  BattleSetup setup;
  setup.catalogue = map->catalogue;
  setup.level = std::move(map);
  setup.rules = onlineRules();
  setup.online.hasPeer = true;
  setup.controllers[std::size_t(Side::enemy)] = Controller::peer;
  return setup;
}

// Zone 1 lies in the middle, the others in the corners. The armies start in 2 and 3.
inline battle::BattleSetup zonesSetup(bool isHost, const std::vector<int>& kinds, std::uint64_t seed = 1) {
  static const auto map = [] {
    auto rows = openField(44, 44);
    const core::Cell corners[] = {{20, 20}, {5, 5}, {35, 35}, {35, 5}, {5, 35}};
    for (int zone = 1; zone <= 5; ++zone)
      for (int y = 0; y < 5; ++y)
        for (int x = 0; x < 5; ++x)
          rows[std::size_t(corners[zone - 1].y + y)][std::size_t(corners[zone - 1].x + x)] = char('0' + zone);
    for (int i = 12; i < 18; ++i)
      rows[std::size_t(i)][std::size_t(43 - i)] = rows[std::size_t(43 - i)][std::size_t(i)] = '#';
    rows[24][14] = rows[18][30] = 'H';
    rows[28][28] = rows[28][29] = rows[14][14] = rows[14][15] = '=';
    return level(rows);
  }();
  using namespace battle;
  BattleSetup setup = onlineSetup(map);
  setup.seed = seed + !isHost;  // each device has its own random numbers
  setup.online.isHost = isHost;
  setup.online.zoneUnits.fill({TANK, SLOW_TANK, BOMBER, TRANSPORT, RECRUIT});
  setup.controllers[std::size_t(Side::own)] = Controller::bot;
  for (const Side player : {Side::own, Side::enemy})  // as seen by the host
    for (std::size_t i = 0; i < kinds.size(); ++i) {
      const int x = int(i) % 6, y = int(i) / 6;
      const core::Cell cell =
          player == Side::own ? core::Cell{5 + 2 * x, 5 + 2 * y} : core::Cell{39 - 2 * x, 39 - 2 * y};
      setup.army.push_back({.kind = kinds[i],
                            .group = 1 + int(i) % 7,
                            .cell = cell,
                            .side = isHost ? player : other(player),
                            .number = int(setup.army.size()) + 1});
    }
  return setup;
}

// A tank hunt: the two armies of zonesSetup() are partners.
inline battle::BattleSetup huntSetup(bool isHost, const std::vector<int>& kinds) {
  using namespace battle;
  BattleSetup setup = zonesSetup(isHost, kinds);
  setup.rules.winCondition = BattleRules::WinCondition::hunt;
  setup.online.hunt.emplace();
  for (PlacedUnit& unit : setup.army) {
    if (unit.side == Side::enemy) unit.controller = Controller::peer;
    unit.side = Side::own;
  }
  return setup;
}

inline Player bot(int style, std::uint64_t seed) {
  return [bot = battle::DuelBot(battle::Side::own,
                                battle::DuelBot::Strategy(style % battle::DuelBot::STRATEGIES),
                                seed)](battle::Battle& battle) mutable { bot.step(battle); };
}

class Pair {
 public:
  Pair(std::uint64_t seed, Line line, const Setup& setup, std::array<Player, 2> players)
      : line(line),
        dice(seed),
        ends{{setup(true), std::move(players[0])}, {setup(false), std::move(players[1])}} {}
  // Two bots fight on the map of zonesSetup().
  Pair(std::uint64_t seed, Line line, const std::vector<int>& kinds)
      : Pair(seed, line, [&](bool isHost) { return zonesSetup(isHost, kinds, seed); },
             {bot(int(seed % 4), seed), bot(int((seed + seed / 4) % 4), seed + 1)}) {}

  bool over() const { return ends[0].battle.over() && ends[1].battle.over(); }
  double time() const { return now; }
  const battle::Battle& host() const { return ends[0].battle; }
  const battle::Battle& guest() const { return ends[1].battle; }
  std::size_t sent() const { return messages; }

  void step() {
    now += battle::STEP_MS;
    if (line.isCut && now >= nextCut) {
      cutUntil = now + dice.whole(1000, 12000);
      nextCut = cutUntil + dice.whole(5000, 60000);
    }
    for (End& end : ends) {
      const auto hasMail = [&] { return !end.coming.empty() && end.coming.front().at <= now; };
      if (hasMail()) end.heard = now;
      end.battle.setConnection(now - end.heard < 5000 ? battle::Connection::connected
                                                      : battle::Connection::silent);
      for (; hasMail(); end.coming.pop_front()) end.battle.applyReport(end.coming.front().report);
      end.battle.step();
      for (battle::Report& report : end.reporter.step()) send(end, std::move(report));
      end.player(end.battle);
    }
  }

  // The differences between the two battles; empty: none.
  std::string difference() {
    using namespace battle;
    const Referee &a = host().referee(), &b = guest().referee();
    const bool arePartners = host().setup().online.arePartners();
    const EndReason reason = a.outcome().reason;
    std::string text;
    if ((arePartners ? reason : asOpponentSees(reason)) != b.outcome().reason)
      text += std::string("winner: ") + nameOf(reason) + " and " + nameOf(b.outcome().reason) + "; ";
    for (int zone = 1; zone <= 5 && !arePartners; ++zone)
      if (other(host().zones().zone(zone).owner) != guest().zones().zone(zone).owner)
        text += "zone " + std::to_string(zone) + "; ";
    if (a.dead() != b.dead())
      text += std::to_string(a.dead().size()) + " and " + std::to_string(b.dead().size()) + " dead; ";
    for (const Unit& unit : host().units()) {
      const Unit* there = guest().units().byNumber(unit.number);
      if (unit.isStarter && (!there || !there->alive())) text += "unit " + std::to_string(unit.number) + "; ";
    }
    return text;
  }

 private:
  struct Message {
    double at;
    battle::Report report;
  };
  struct End {
    End(battle::BattleSetup setup, Player player)
        : battle(std::move(setup)), reporter(battle), player(std::move(player)) {}
    double heard = 0;
    std::deque<Message> coming;
    battle::Battle battle;
    battle::Reporter reporter;
    Player player;
  };

  void send(End& from, battle::Report report) {
    ++messages;
    if (now < cutUntil || dice.percent(line.lost)) return;
    ends[&from == &ends[0] ? 1 : 0].coming.push_back({now + line.delayMs, std::move(report)});
  }

  const Line line;
  battle::Random dice;
  double now = 0, nextCut = 10000, cutUntil = 0;
  std::size_t messages = 0;
  End ends[2];
};

}
