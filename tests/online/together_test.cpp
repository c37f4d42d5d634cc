/*
 * Checks that duels and tank hunts end properly on both devices, whatever happens to the
 * connection. `Device` is a complete test game that enters the duel in its constructor and
 * collects the results, and the fixture owns up to two of them and advances them together with the
 * network. Between such runs, the tests cut lines, or pause or destroy a device. Then they compare
 * results, units, zones and the reports that reached each game's server. In a duel, what is own on
 * one device is enemy on the other.
 */
#include <gtest/gtest.h>

#include "base/open_base.h"
#include "battle/units.h"
#include "battle/zones.h"
#include "online/duel.h"
#include "online/duel_scene.h"
#include "online/lobby.h"
#include "player/device_data.h"
#include "tests/kit/game.h"
#include "tests/online/simulated_network.h"

// Two whole games in one process fight each other over a simulated network, each with a bot as its player.

namespace {

using battle::Side;

struct Device : kit::Game {
  online::OpenDuel duel;
  std::vector<online::DuelEnded> ended;
  engine::Owner ear{app};

  Device(SimulatedNetwork& air, bool isHost, const std::string& map, const std::vector<int>& kinds,
         std::optional<online::TankHunt> hunt)
      : kit::Game(isHost ? 1 : 2) {
    // The lambda keeps a reference to the network, so the network must outlive the device.
    server.lines = [&air](std::string channel) { return air.join(std::move(channel)); };
    // The source path is relative, so the tests must run in the directory that contains `server`.
    // copy_file fails if the target exists, so each device needs a caches folder without this map.
    std::filesystem::copy_file("server/static/orbek/maps/" + map + ".level",
                               app.ports().folders.caches / (map + ".level"));
    app.scenes.add<online::OpenDuel, online::DuelScene>("duel", context);
    ear.eachFrame([this](engine::Ms) { gameClock.step(); });
    ear.listen<online::DuelEnded>([this](const online::DuelEnded& end) { ended.push_back(end); });
    // The battle ID leads to the channel "game5", which the hostile device in a later test joins
    // by that name.
    duel = {.battleId = 5, .map = map, .army = online::placeInRows(kinds)};
    // Both devices use the same army for both sides and the same seed, so they start from matching
    // battles.
    duel.opponentArmy = duel.army;
    duel.isHost = isHost, duel.isFake = false, duel.isLedByBot = true, duel.isCovered = true;
    duel.hunt = hunt;
    duel.seed = 99;
    // Comes last, because the duel needs the map, the scene and the listeners registered above.
    app.scenes.go(duel);
  }
  // Gives null while another scene is shown or the duel is still waiting for its battle, so tests
  // may only dereference it once the battle has begun.
  const battle::Battle* battle() const {
    const auto* scene = dynamic_cast<const online::DuelScene*>(app.scenes.current());
    return scene ? scene->running() : nullptr;
  }
};

// Members are destroyed in reverse order: the devices go first and can still remove their ends
// from `air`.
struct OnlineBattles : testing::Test {
  std::vector<int> kinds{25, 5, 31};
  std::string map = "multiplayer_2_1";
  SimulatedNetwork air;
  std::unique_ptr<Device> host, guest;

  // The devices copy the map and the kinds, so a test must change these before this call.
  void begin(std::optional<online::TankHunt> hunt = {}) {
    host = std::make_unique<Device>(air, true, map, kinds, hunt);
    guest = std::make_unique<Device>(air, false, map, kinds, hunt);
  }
  // Advances the clock of the network before the games, so that messages due in this frame can be
  // taken in it. A missing device is skipped, which lets a test go on after one was destroyed.
  void run(int seconds) {
    for (int frame = 0; frame < seconds * 60; ++frame) {
      air.time += 1000.0 / 60;
      if (host) host->run(1);
      if (guest) guest->run(1);
    }
  }
  // A missing device counts as finished, so after a crash only the remaining one decides.
  bool isOver() const { return (!host || !host->ended.empty()) && (!guest || !guest->ended.empty()); }
  void runToTheEnd(int minutes) {
    // Looks for the end every 10 s, so six rounds make a minute.
    for (int i = 0; i < minutes * 6 && !isOver(); ++i) run(10);
    ASSERT_TRUE(isOver());
  }
};

TEST_F(OnlineBattles, EndTheSameOverAnyConnection) {
  struct {
    double delay;
    int lost;
    const char* map;
  } const lines[] = {{50, 0, "multiplayer_2_1"}, {300, 10, "multiplayer_2_3"}, {100, 5, "multiplayer_7_1"}};
  // The cases share one fixture, so each sets its own network and map, and destroys both devices
  // at the end. The references to the battles are valid only until then.
  for (const auto& line : lines) {
    SCOPED_TRACE(line.delay);
    air.delay = line.delay, air.lost = line.lost, map = line.map;
    begin();
    runToTheEnd(30);
    const battle::Battle &here = *host->battle(), &there = *guest->battle();
    EXPECT_EQ(host->ended[0].isDraw, guest->ended[0].isDraw);
    // Adds the two flags as numbers: a duel has exactly one winner, a draw none.
    EXPECT_EQ(host->ended[0].isWon + guest->ended[0].isWon, host->ended[0].isDraw ? 0 : 1);
    for (int zone = 1; zone <= 5; ++zone)
      EXPECT_EQ(here.zones().zone(zone).owner, battle::other(there.zones().zone(zone).owner));
    // If messages get lost, some of the last deaths aren't reported before the end.
    const int late = line.lost ? 3 : 0;
    // The own units here are the enemy's units there. Without losses, the tolerance is 0 and the
    // counts must agree exactly.
    EXPECT_NEAR(here.units().count(Side::own), there.units().count(Side::enemy), late);
    EXPECT_NEAR(here.units().count(Side::enemy), there.units().count(Side::own), late);
    host.reset(), guest.reset();
  }
}

// Measures a battle between two armies of 35 units, for up to five minutes.
TEST_F(OnlineBattles, SendLittleEnoughForMobileNetworks) {
  kinds = {25, 5, 31, 3, 15, 24, 9};
  begin();
  // Leaves out the first 10 s, in which the devices meet and the battle starts.
  run(10);
  constexpr int SECONDS = 10;
  std::size_t most = 0;
  for (int i = 0; i < 30 && !isOver(); ++i) {
    // Starts a new measurement every 10 s. The result is the highest average of such an interval,
    // so a peak isn't hidden by quiet minutes.
    air.bytes.clear();
    run(SECONDS);
    std::size_t both = 0;
    for (const auto& [device, bytes] : air.bytes) both += bytes;
    most = std::max(most, both / SECONDS);
  }
  RecordProperty("bytes_a_second", int(most));
  EXPECT_LT(most, 20u << 10)
      << "each device receives the messages of both, and they must stay below 20 KiB a second";
}

// A phone call pauses one game. After a pause of 20 s, the battle goes on. After a pause of 60 s, the opponent
// has already won, and the paused game must not report another victory.
TEST_F(OnlineBattles, ContinueAfterOneDeviceWasPaused) {
  for (const int seconds : {20, 60})
    for (const bool isHost : {true, false}) {
      SCOPED_TRACE(seconds);
      SCOPED_TRACE(isHost);
      begin();
      run(40);
      Device &away = isHost ? *host : *guest, &other = isHost ? *guest : *host;
      // Only the network and the other game go on, which is how the pause looks to the opponent.
      for (int frame = 0; frame < seconds * 60; ++frame) air.time += 1000.0 / 60, other.run(1);
      // The clock of the paused device jumps ahead afterwards, 20 s as 20,000 ms, so that the game
      // can notice how long it was away.
      away.clock.time += seconds * 1000;
      runToTheEnd(30);
      // After 20 s, exactly one device must have won. After 60 s, the results aren't compared, but
      // the next line still allows at most one reported victory.
      EXPECT_TRUE(seconds > 25 || host->ended[0].isWon != guest->ended[0].isWon);
      EXPECT_LE(host->server.count("iWin") + guest->server.count("iWin"), 1);
      host.reset(), guest.reset();
    }
}

TEST_F(OnlineBattles, GiveTheVictoryToThePlayerWhoStays) {
  begin();
  run(20);
  host.reset();  // the host's game has crashed
  run(30);       // the guest waits for the host's return
  ASSERT_TRUE(isOver());
  EXPECT_TRUE(guest->ended[0].isWon);
  EXPECT_EQ(guest->server.count("iWin"), 1);
}

// Such a player has lost only if the server counts a defeat, because the opponent has stayed and won.
TEST_F(OnlineBattles, StayOpenForPlayersWhoWereOffline) {
  // In the first case only the guest is offline. In the second the host also disappears before the
  // guest returns, and in the third neither has a connection.
  enum { guestIsCut, hostLeaves, bothAreCut };
  for (const int what : {guestIsCut, hostLeaves, bothAreCut}) {
    SCOPED_TRACE(what);
    begin();
    run(20);
    // The ends are in the order of joining: ends[0] is the host's and ends[1] the guest's.
    air.cut = {air.ends[1]->owner};
    if (what == bothAreCut) air.cut.insert(air.ends[0]->owner);
    // After 20 s, both must still wait. The next 10 s complete the half minute after which the
    // battle is given up.
    run(20);
    EXPECT_TRUE(guest->ended.empty() && host->ended.empty());
    // When the guest comes back, nobody answers.
    if (what == hostLeaves) host.reset(), air.cut.clear(), air.ends[0]->coming.clear();
    run(10);
    ASSERT_TRUE(isOver());
    // If the host has left, its pointer is null, and the first condition keeps it from being used.
    // Otherwise the host wins only if the guest alone was offline.
    EXPECT_TRUE(what == hostLeaves || host->ended[0].isWon == (what == guestIsCut));
    EXPECT_FALSE(guest->ended[0].isWon);
    for (const char* report : {"iWin", "iCheated", "botFail"}) EXPECT_EQ(guest->server.count(report), 0);

    guest->player.setSetting("stars", 20);
    // The lobby has to exist while the settings change below. Opening it must not cost a star yet,
    // because the server hasn't counted a defeat.
    const online::Lobby lobby(guest->app, guest->context);
    EXPECT_EQ(guest->player.getSetting("stars"), 20);
    const std::int64_t id = guest->player.getSetting("id");
    const struct {
      std::int64_t player;
      int defeats, stars;
    } visits[] = {{id + 1, 1, 20}, {id, 0, 20}, {id, 1, 19}, {id, 2, 19}};  // the first one to another server
    // Traces one unsettled battle: a defeat of another player leaves 20 stars, and so does the own
    // player without a defeat. The first own defeat makes it 19, and the second must not take
    // another star for the same battle. The ID is stored first, so a number of defeats never
    // appears with the previous player's ID.
    for (const auto& visit : visits) {
      guest->player.setSetting("id", visit.player);
      guest->player.setSetting("online_loses", visit.defeats);
      EXPECT_EQ(guest->player.getSetting("stars"), visit.stars) << "the battle must cost stars once";
    }
    air.cut.clear(), host.reset(), guest.reset();
  }
}

// The host wins while the connection is down. The guest learns it afterwards.
TEST_F(OnlineBattles, EndTheSameAfterAShortOutage) {
  begin();
  run(20);
  air.cut = {air.ends[0]->owner};
  run(1);
  // On the host, the enemy surrenders, so the host has won while the guest can't know it. The cast
  // is needed because battle() only gives read access.
  const_cast<battle::Battle*>(host->battle())
      ->give({.side = Side::enemy, .what = battle::order::Surrender{}});
  // With the second before, the outage lasts 20 s, less than the time after which the connection
  // is given up.
  run(19);
  // The battle is over, but the duel isn't: the host holds its result back until the guest can
  // learn it.
  EXPECT_TRUE(host->battle()->over());
  EXPECT_TRUE(host->ended.empty());
  air.cut.clear();
  run(5);
  ASSERT_TRUE(isOver());
  EXPECT_TRUE(host->ended[0].isWon);
  EXPECT_FALSE(guest->ended[0].isWon);
}

TEST_F(OnlineBattles, LetPartnersHuntTheTank) {
  begin(online::TankHunt{.hp = 3000});
  // Partners share the result, so unlike in a duel, both must win.
  runToTheEnd(15);
  EXPECT_TRUE(host->ended[0].isWon);
  EXPECT_TRUE(guest->ended[0].isWon);
}

// When the devices have lost each other, each of them drives the tank, and a bot leads the partner's army. The bot
// only fights while the player does.
TEST_F(OnlineBattles, ContinueAHuntWithoutThePartner) {
  begin(online::TankHunt{.hp = 1'000'000});
  // The constructor has already started the hunt with a bot as the player. Entering the scene
  // again with the changed setting leaves the player's army without orders until the test gives
  // one.
  for (const auto* device : {&host, &guest}) {
    (*device)->duel.isLedByBot = false;
    (*device)->app.scenes.go((*device)->duel);
  }
  run(20);
  air.cut = {air.ends[0]->owner};
  // After 30 s without a connection, no unit may be waiting for the partner's messages any more.
  run(30);
  for (const auto* device : {&host, &guest}) {
    const battle::Units& units = (*device)->battle()->units();
    for (const battle::Unit& unit : units) EXPECT_NE(unit.controller, battle::Controller::peer);
    const battle::Unit& tank = *units.of(Side::enemy).front();
    const core::Cell before = tank.cell;
    // Gives the tank up to 20 s to leave its cell, and stops as soon as it does.
    for (int i = 0; i < 10 && tank.cell == before; ++i) run(2);
    EXPECT_NE(tank.cell, before);
    // The bot leads the partner's units, so the remaining own units are the player's. Only these
    // may get the order, or the test would start the bot's attack itself.
    std::vector<battle::UnitId> squad;
    for (const battle::Unit* unit : units.of(Side::own))
      if (unit->controller != battle::Controller::bot) squad.push_back(unit->id);
    const_cast<battle::Battle*>((*device)->battle())
        ->give({.what = battle::order::AttackUnit{squad, tank.id}});
    // Five seconds after the player's attack, at least one unit of the bot must attack as well.
    run(5);
    EXPECT_TRUE(std::ranges::any_of(units.of(Side::own), [](const battle::Unit* unit) {
      return unit->controller == battle::Controller::bot && unit->attack;
    }));
    (*device)->key("back");
    run(1);
    EXPECT_TRUE((*device)->shows((*device)->texts["surrender"])) << "the player may leave now";
  }
}

// A hostile device sends false messages in the correct form. As the guest in a duel, it can't destroy the other
// army within seconds, nor declare itself the winner. As the host of a hunt, it can end the hunt.
TEST_F(OnlineBattles, LastInSpiteOfAHostileDevice) {
  // The first round tests the host of a duel, the second the guest in a hunt. The hostile line
  // plays the opposite role in each.
  for (const bool isHost : {true, false}) {
    SCOPED_TRACE(isHost);
    std::optional<online::TankHunt> hunt;
    if (!isHost) hunt = online::TankHunt{.hp = 100'000};
    // Refers to the member of the fixture, so that run() and isOver() deal with the victim while
    // the other device stays null.
    auto& victim = isHost ? host : guest;
    victim = std::make_unique<Device>(air, isHost, map, kinds, hunt);
    const auto line = air.join("game5");
    // Repeats the greeting of the missing role each second, for up to a minute, until the victim
    // believes that its opponent is there and starts the battle.
    for (int i = 0; i < 60 && !victim->battle(); ++i) {
      line->send(isHost ? "who_is_here" : "you_are_second_player");
      run(1);
    }
    ASSERT_TRUE(victim->battle());
    engine::Random dice(isHost ? 1 : 2);
    const auto cell = [&] { return nlohmann::json{{"x", dice.whole(1, 70)}, {"y", dice.whole(1, 70)}}; };
    constexpr const char* ACTIONS[] = {"sync_unit",     "move",
                                       "move_to_b",     "change_hp",
                                       "explode_unit",  "create_unit",
                                       "enter_b",       "leave_b",
                                       "destroy_b",     "enter_ship",
                                       "leave_ship",    "hook",
                                       "unhook",        "bury_unit",
                                       "unset_k",       "unbury_unit",
                                       "set_k",         "fire_a",
                                       "set_fire_mode", "move_to_trench",
                                       "deploy_m",      "airstrike",
                                       "scout_plane",   "score",
                                       "ally_tap",      "move_out_from_trench",
                                       "lie",           "stand"};
    constexpr int KINDS[] = {1, 5, 9, 25, 31, 45, 57, 60, 66, 68, 73, 84, 111, 117};
    // The duel has to withstand 5 s of this. The hunt gets up to 120 s and may end earlier, since
    // its host has the right to end it.
    for (int second = 0; second < (isHost ? 5 : 120) && !isOver(); ++second) {
      for (int i = 0; i < 300; ++i) {
        // One object gets the fields of all simple actions at once, so that any action drawn finds
        // what it needs. Actions whose value has another form replace the object below.
        nlohmann::json value = cell();
        const std::string action = ACTIONS[dice.whole(0, int(std::size(ACTIONS)) - 1)];
        // Nine of ten numbers are between 1 and 40, to hit units that exist often. The tenth comes
        // from a range up to 3,000,000 and mostly names unknown ones.
        for (const char* unit : {"uID", "sID", "cUID"})
          value[unit] = dice.whole(0, 9) ? dice.whole(1, 40) : dice.whole(1, 3'000'000);
        for (const char* place : {"bID", "tID", "tsID"}) value[place] = dice.whole(1, 20);
        value["hp"] = dice.whole(-5, 3000), value["s"] = dice.whole(0, 50), value["d"] = dice.whole(0, 900);
        value["f"] = value["cf"] = dice.whole(0, 16), value["p"] = dice.whole(1, 2);
        value["id"] = KINDS[dice.whole(0, int(std::size(KINDS)) - 1)], value["nNPC"] = true;
        value["path"] = {cell(), cell(), cell()};
        value["c"] = {{"x", dice.whole(32, 2000)}, {"y", dice.whole(32, 2000)}};
        if (action == "set_fire_mode") value["m"] = dice.whole(0, 1) ? "t" : "f";
        // This action has a plain number as its value, not an object.
        if (action == "destroy_b") value = dice.whole(1, 60);
        // The count stays within 1 to 50, because the decoder refuses 51 planes and the message
        // would have no effect.
        if (action == "airstrike")
          value = {{"to", {cell()}},
                   {"units",
                    {{{"count", dice.whole(1, 50)},
                      {"dictUnitID", KINDS[dice.whole(0, int(std::size(KINDS)) - 1)]},
                      {"playerSide", dice.whole(1, 2)},
                      {"randomSeed", dice.whole(0, 1000)},
                      {"formation", {cell(), cell()}},
                      {"group", dice.whole(0, 99)},
                      {"planeuID", dice.whole(1, 3'000'000)}}}}};
        // One score in five claims an end. With 28 actions and 300 messages, that makes about two
        // false claims a second. Against the duel's host the reason is always loseArmy, while in
        // the hunt it can be any number up to 15.
        if (action == "score")
          value = {
              {"z",
               {dice.whole(0, 2), dice.whole(0, 2), dice.whole(0, 2), dice.whole(0, 2), dice.whole(0, 2)}},
              {"t", dice.whole(0, 60)},
              {"e", dice.whole(0, 4) ? 0
                    : isHost         ? int(battle::EndReason::loseArmy)
                                     : dice.whole(0, 15)},
              {"d", {dice.whole(1, 40)}}};
        line->send(action, value);
      }
      run(1);
    }
    // Only the duel has a result to check: it must still be running, with at least four units of
    // the victim alive. For the hunt, it is enough that the game gets through the messages.
    if (isHost) {
      EXPECT_FALSE(isOver());
      EXPECT_GT(victim->battle()->units().count(Side::own), 3);
    }
    victim.reset();
  }
}

TEST_F(OnlineBattles, ReplaceMissingOpponentsByBotsExceptFriends) {
  // An empty scene in place of the base, so that the duel has somewhere to return to.
  struct Home : engine::Scene {
    Home(engine::Parent parent, const base::OpenBase&) : Scene(parent) {}
  };
  host = std::make_unique<Device>(air, true, map, kinds, std::nullopt);
  // After 20 s the host still waits for an opponent; after 40 s it must fight a bot.
  run(20);
  EXPECT_FALSE(host->battle());
  run(20);
  ASSERT_TRUE(host->battle());
  EXPECT_EQ(host->server.count("sendAItype"), 1);
  // The host has left the channel, so nobody can join a battle that a bot has taken over.
  EXPECT_TRUE(air.ends.empty());
  host->app.scenes.add<base::OpenBase, Home>("base");
  host->duel.isChosenOpponent = true;
  host->app.scenes.go(host->duel);
  // The same 40 s, but a chosen opponent isn't replaced: the game goes back to the base.
  run(40);
  EXPECT_TRUE(host->app.scenes.at<base::OpenBase>());
  EXPECT_EQ(host->player.getSetting("battles"), 1)
      << "a challenge without an opponent must not count as a battle";
}

}
