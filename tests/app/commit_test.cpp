/*
 * Runs an action of the game in a child process that ends itself at the start or end of one SQLite
 * commit. The parent then opens the same saved files and checks that money, units and goods still
 * agree. `dieAtEach` moves that end one step later each round until the action gets through uncut.
 * The child prepares its state, calls `armed` to start the counting, and acts; the parent learns
 * of it only through the exit code and the files in `folder`. The structs after `Commits` start
 * the game with the parts that a test needs, up to a client with real server rules.
 */
#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <nlohmann/json.hpp>
#include <string_view>

#include "base/open_base.h"
#include "base/scene/base_scene.h"
#include "base/scene/task_panel.h"
#include "battlefield/open_battle.h"
#include "campaign/campaign.h"
#include "clans/award_window.h"
#include "clans/battle_prize.h"
#include "clans/founding.h"
#include "clans/membership_notices.h"
#include "core/constants.h"
#include "core/units.h"
#include "engine/devices.h"
#include "home/deals.h"
#include "home/economy.h"
#include "home/first_buildings.h"
#include "kit/open_windows.h"
#include "kit/payments.h"
#include "net/client.h"
#include "online/duel.h"
#include "online/lobby.h"
#include "player/army.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/orders.h"
#include "player/player.h"
#include "player/records.h"
#include "player/wallet.h"
#include "server/actions.h"
#include "shop/bonuses.h"
#include "shop/shop.h"
#include "social/translation.h"
#include "tests/kit/game.h"

namespace {

// Counts the beginnings and ends of commits, from 0. The process ends at number `lastMoment`; -1: never.
int moment = 0, lastMoment = -1;

// SQLite calls this when a statement starts (STMT) and again when it finishes (PROFILE), so each
// commit takes two numbers. With `lastMoment` 0 the process ends before the first commit has run,
// with 1 just after it, with 2 before the second one.
int watch(unsigned, void*, void* statement, void*) {
  const char* sql = sqlite3_sql(static_cast<sqlite3_stmt*>(statement));
  // The order of the conditions matters: `moment++` is reached only for a commit after arming, so
  // the commits of the preparation aren't counted. `_exit` runs no destructors, so no object gets
  // a chance to save something on the way out.
  if (lastMoment >= 0 && sql && std::string_view(sql).starts_with("COMMIT") && moment++ == lastMoment)
    _exit(3);
  return 0;
}
// The entry point for `sqlite3_auto_extension`, which SQLite runs for each connection as it opens.
// A result other than SQLITE_OK would make the opening fail, so the result of the trace call is
// passed on.
int watchAll(sqlite3* connection, const char**, const void*) {
  return sqlite3_trace_v2(connection, SQLITE_TRACE_STMT | SQLITE_TRACE_PROFILE, watch, nullptr);
}

struct Commits : testing::Test {
  // The process id keeps test processes that run at the same time apart. The path is computed once
  // in the parent, and the forked child inherits it, so both use the same files although their ids
  // differ.
  std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("commits_" + std::to_string(getpid()));
  std::filesystem::path file = folder / "general.db";
  ~Commits() override { std::filesystem::remove_all(folder); }

  // `deed` calls `armed` when everything is prepared. `check` examines what the next start finds.
  void dieAtEach(const std::function<void(const std::function<void()>& armed)>& deed,
                 const std::function<void(bool isWhole)>& check) {
    // An action with three commits needs seven rounds: `end` 0 to 5 cut it at each start and
    // finish, and with 6 no commit is left to stop at, so the child exits with 0 and the loop
    // returns.
    for (int end = 0;; ++end) {
      // Stops an action that never gets through, for example because its child keeps exiting with
      // another code than 0.
      ASSERT_LT(end, 100);
      SCOPED_TRACE(end);
      // Each round begins with an empty folder, so what a test saved there before calling
      // `dieAtEach` is gone. Such earlier starts serve only to read the values of a fresh game.
      std::filesystem::remove_all(folder);
      std::filesystem::create_directories(folder);
      // SQLite connections must not be carried across a fork. Tests therefore close their games in
      // the parent before this point, by using temporaries or inner blocks.
      const pid_t game = fork();
      if (game == 0) {
        // Registered in the child only, so the parent's own connections in `check` are never
        // traced or cut.
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(watchAll));
        // Until `deed` calls this, `lastMoment` is -1 and commits pass uncounted. `end` is copied
        // into the child by the fork, as are all other variables; changes the child makes to them
        // don't reach the parent.
        deed([&] { lastMoment = end; });
        // Leaves without returning into the test runner. Otherwise the child would go on with this
        // loop and its fixture would delete the folder before the parent has looked at it.
        _exit(0);
      }
      int status = 0;
      waitpid(game, &status, 0);
      // A child killed by a signal, such as a crash, is a failure of its own and not one of the
      // planned ends.
      ASSERT_TRUE(WIFEXITED(status));
      const bool isWhole = WEXITSTATUS(status) == 0;
      check(isWhole);
      // A failed ASSERT inside `check` returns only from `check`, so the loop has to ask for it
      // here.
      if (HasFatalFailure()) return;
      if (!isWhole) continue;
      // One commit already gives two ends, so a whole run at `end` 0 or 1 means that nothing was
      // committed after `armed`, and the test would have proved nothing.
      EXPECT_GE(end, 2) << "the tested action has committed nothing";
      return;
    }
  }
};

// The player's money, units and gadgets as text, to compare them.
std::string booksOf(const player::Player& player) {
  // First the amount of each currency in the order of the enum, then entries such as "1:94x2 " for
  // two units of status 1 and id 94. The map sorts and adds up the entries, so the order of the
  // rows in the database doesn't matter.
  std::string text;
  for (int purse = 0; purse <= int(store::Currency::gold); ++purse)
    text += std::to_string(player.wallet.amount(store::Currency(purse))) + ' ';
  std::map<std::pair<int, int>, int> owned;
  for (const player::Unit& unit : player.army.units) ++owned[{unit.status, unit.dict_unit_id}];
  // Gadgets get 9 where units have their status, which keeps a gadget apart from a unit with the
  // same id. A gadget row holds a count, so it is added and not just counted as one.
  for (const player::Gadget& gadget : player.generals.gadgets)
    owned[{9, gadget.dict_gadget_id}] += gadget.count;
  for (const auto& [what, number] : owned)
    text +=
        std::to_string(what.first) + ':' + std::to_string(what.second) + 'x' + std::to_string(number) + ' ';
  return text;
}

// A game with the windows that pick random prizes. The prizes are the same at each start.
struct Prizes : kit::Game {
  explicit Prizes(const std::filesystem::path& file) : Game(1, file) {
    clans::addAwards(context, checkout);
    clans::addBattlePrize(context, checkout);
    payments.start();
  }
  kit::Payments payments{app, context};
  shop::Checkout checkout{app, context, payments};
};

// Starts with the base on the screen. The setting has to come before the scene is entered, and the
// 8 s let the scene settle, so that a later tap at fixed coordinates meets what the test expects.
struct Home : kit::Game {
  explicit Home(const std::filesystem::path& file) : Game(3, file) {
    player.setSetting("no_tutorial", 1);
    app.scenes.add<base::OpenBase, base::BaseScene>("base", context);
    app.scenes.go(base::OpenBase{});
    run(8000);
  }
};

constexpr int TANK = core::unit::STUART, OWNED = 19;  // `OWNED`: units in a new player's first army

// The members are constructed before the body runs, so the campaign already exists during the
// first 100 ms. A plain `kit::Game` has no units in the daily bonus test, whereas the tests with
// this struct count from `OWNED`.
struct CampaignGame : kit::Game {
  explicit CampaignGame(const std::filesystem::path& file) : Game(3, file) { run(100); }
  kit::Payments payments{app, context};
  campaign::Campaign campaign{app, context, payments};
};

// A game with an app store. The store reports unfinished purchases again at the next start.
struct Till {
  // Supplies the clock and the other ports; its own app isn't advanced here. It has to stay above
  // `app`, which is built from its ports, and above `player`, which reads its clock.
  engine::TestGame outside;
  engine::SimulatedAppStore appStore;
  engine::App app;
  player::Player player;
  core::Texts texts{"assets/texts", "en", "US"};
  core::GameClock gameClock{app.bus, outside.clock};
  kit::Sounds sounds{app, player.settings};
  kit::Windows windows{app};
  kit::FakeServer server;
  // The context names `tutor` before that member is constructed, because the tutor in turn needs
  // the context. The two lines can't simply be swapped.
  kit::Context context{player, texts, gameClock, sounds, windows, server, tutor};
  kit::Tutor tutor{context};
  kit::Payments payments{app, context};
  shop::Shop shop{app, context, payments, app.ports().phone};

  // Takes over the ports of the test game and replaces only the app store. The list is filled by
  // position, so its order must match the fields of `engine::Ports`.
  static engine::Ports ports(engine::TestGame& outside, engine::AppStore& appStore) {
    const engine::Ports& p = outside.app.ports();
    return {p.clock,   p.log,    p.http,  p.sockets, p.system, p.screen,
            p.speaker, appStore, p.phone, p.folders, p.device};
  }
  // The store and the database both lie in `folder`, so a second `Till` on the same folder
  // continues with the purchases and the player that the first one left.
  explicit Till(const std::filesystem::path& folder)
      : appStore(folder / "store"),
        app(ports(outside, appStore)),
        player({.file = folder / "general.db",
                .edition = core::edition(3),
                .now = [this] { return outside.clock.epoch(); },
                .bus = &app.bus},
               store::Dictionary("data/main.db", core::edition(3), "en")) {
    server.usual = {{"result", 1}};
    payments.start();
    run();
  }
  void run() {
    // 100 frames of 17 ms, 1.7 s in all. The clock moves only here, so nothing in the game waits
    // for real time.
    for (int i = 0; i < 100; ++i) outside.clock.time += 17, app.frame();
  }
};

// Passes requests straight to the game server's rules. The first `lost` answers about premium time get lost.
struct DirectLine : engine::HttpTransport {
  explicit DirectLine(const std::filesystem::path& folder) : db(folder / "server.db", [] { return NOW; }) {}
  // The server's rules run at once, inside this call, and only the answer waits for `next`. A
  // missing field becomes an empty text, and a missing id becomes 0.
  int start(const engine::HttpRequest& request) override {
    const auto fields = net::parseForm(request.body).value_or(net::FormFields());
    const auto field = [&](const char* name) {
      return fields.contains(name) ? fields.at(name) : std::string();
    };
    const std::string action = field("action");
    const nlohmann::json answer = server::dispatch(db, {action, std::atoll(field("id").c_str()), fields});
    // The server has already carried out the request when its answer is dropped, so the client
    // can't tell whether it was heard and asks again. With `lost` 1 the first answer is dropped;
    // the next one finds 0 and passes.
    const bool isLost = action == "getPremium" && lost-- > 0;
    answers[++last] = isLost ? engine::HttpAnswer{0, "", "lost"} : engine::HttpAnswer{200, answer.dump(), ""};
    return last;
  }
  void cancel(int id) override { answers.erase(id); }
  // Hands out one answer per call, the one with the lowest id first, which is the order of the
  // requests because `last` only grows.
  bool next(int& id, double& part, engine::HttpAnswer& answer) override {
    if (answers.empty()) return false;
    id = answers.begin()->first, part = 1, answer = answers.begin()->second;
    answers.erase(answers.begin());
    return true;
  }
  // The server's time stands still, so the end of premium time can be compared exactly, however
  // long the client runs.
  static constexpr std::int64_t NOW = 1'700'000'000;
  server::ServerDatabase db;
  std::map<int, engine::HttpAnswer> answers;
  int last = 0, lost = 0;
};

// A player who buys premium time on a device, from a real app store and a real server.
struct Customer {
  engine::TestGame outside;
  engine::SimulatedAppStore appStore;
  engine::App app;
  player::Player player;
  core::Texts texts{"assets/texts", "en", "US"};
  core::GameClock gameClock{app.bus, outside.clock};
  kit::Sounds sounds{app, player.settings};
  kit::Windows windows{app};
  net::Client client;
  kit::Context context{player, texts, gameClock, sounds, windows, client, tutor};
  kit::Tutor tutor{context};
  kit::Payments payments{app, context};
  shop::Shop shop{app, context, payments, app.ports().phone};

  // Uses only `outside` and `appStore` of `self`, which are constructed before `app`. The other
  // members don't exist yet when this is called.
  static engine::Ports ports(Customer& self, const std::filesystem::path& device, DirectLine& line) {
    const engine::Ports& p = self.outside.app.ports();
    engine::Folders folders = p.folders;
    folders.documents = device;
    return {p.clock,   p.log,         line,    p.sockets, p.system, p.screen,
            p.speaker, self.appStore, p.phone, folders,   p.device};
  }
  Customer(const std::filesystem::path& device, DirectLine& line)
      : appStore(device / "store"),
        app(ports(*this, device, line)),
        player({.file = device / "general.db",
                .edition = core::edition(3),
                .now = [this] { return outside.clock.epoch(); },
                .bus = &app.bus},
               store::Dictionary("data/main.db", core::edition(3), "en")),
        client(app, player, texts, {.address = "http://server", .server = "S"}) {
    payments.start();
    // Only the first start on a device registers. A later start finds the id in its database and
    // stays the same customer, which the test needs to find the bought time again.
    if (!player.getSetting("id")) client.account.registerUser();
    run(500);
    // Asked only after the 500 ms, in which the registration can be answered. The following second
    // leaves time for this answer, so a new `Customer` already shows what the server knows about
    // it.
    client.updateMyData();
    run(1000);
  }
  void run(engine::Ms time) {
    // Steps of 50 ms, so `run(500)` makes ten frames.
    for (engine::Ms passed = 0; passed < time; passed += 50) outside.clock.time += 50, app.frame();
  }
  void buy(const char* product) {
    shop.checkout.buy(*player.offers.getProduct(product), {}, [](auto) {});
  }
};

// A game whose server answers each request for deliveries with the same seven medals and two units.
struct Post {
  engine::TestGame game;
  player::Player player;
  core::Texts texts{"assets/texts", "en", "US"};
  net::Client client;

  explicit Post(const std::filesystem::path& file)
      : player({.file = file,
                .edition = core::edition(3),
                .now = [this] { return game.clock.epoch(); },
                .bus = &game.app.bus},
               store::Dictionary("data/main.db", core::edition(3), "en")),
        client(game.app, player, texts, {"http://server", "key", "parcels"}) {
    // Written at each start, so opening a file with `Post` replaces the saved id. Whoever wants to
    // see the saved id must open the file in another way.
    player.setSetting("id", 7'124'200);
    // One id in `units` times `units_multiplier` 2 makes the two units. The hash is built from
    // "parcels", which the client was also given, and from the player's id, so a change to one of
    // these here needs the same change in the other place.
    game.answers["http://server" + std::string(net::DELIVERY)] = {
        200,
        R"({"badges":7,"balance":0,"steel":0,"soldiers":0,"horns":0,"units":[94],"units_multiplier":2,)"
        R"("general_id":0,"general_hours":0,"parcel":5,"hash":")" +
            net::deliveryHash("parcels", "70000 5", {7'124'200, 0, 0}) + "\"}",
        ""};
  }
  void fetch() {
    client.deliveries.checkDelivery();
    game.run(1000);
  }
};

}

TEST_F(Commits, CreditADeliveryOnce) {
  std::filesystem::create_directories(folder);
  const std::int64_t medals = Post(file).player.getSetting("badges");
  dieAtEach(
      [&](const auto& armed) {
        Post post(file);
        armed();
        post.fetch();
      },
      [&](bool isWhole) {
        Post post(file);
        // The medals are the sign that the delivery was saved, and the units must tell the same: 7
        // medals with 2 units, or none of both. A cut run may show either, depending on whether
        // the commit was finished.
        const bool hasArrived = post.player.getSetting("badges") == medals + 7;
        EXPECT_TRUE(hasArrived || !isWhole);
        EXPECT_EQ(post.player.army.units.size(), hasArrived ? 2 : 0);
        // The server still offers the same parcel 5. A delivery cut off before is credited now,
        // and one already credited must not come again, so both ways end with 7 more medals and
        // not 14.
        post.fetch();
        EXPECT_EQ(post.player.getSetting("badges"), medals + 7);
        EXPECT_EQ(post.player.army.units.size(), 2);
      });
}

TEST_F(Commits, CreditAPurchaseOnce) {
  std::filesystem::create_directories(folder);
  const std::int64_t horns = Till(folder).player.getSetting("horns");
  dieAtEach(
      [&](const auto& armed) {
        Till till(folder);
        till.player.setSetting("last_save_date", 20231114);
        armed();
        till.shop.checkout.buy(*till.player.offers.getProduct("horns_and_medals_1"), {}, [](auto) {});
        till.run();
      },
      [&](bool isWhole) {
        // The store's file is taken as the sign that the store has accepted the purchase. It is
        // looked at before a new `Till` opens the store.
        const bool isPaid = std::filesystem::exists(folder / "store");
        EXPECT_TRUE(isPaid || !isWhole);
        // The first start has to credit a purchase that was paid but cut off before the goods were
        // saved. The second shows that it isn't credited again: 30 horns more, not 60.
        for (int start = 0; start < 2; ++start) {
          const Till till(folder);
          EXPECT_EQ(till.player.getSetting("horns"), horns + (isPaid ? 30 : 0));
          EXPECT_EQ(till.player.getSetting("last_save_date"), isPaid ? 0 : 20231114)
              << "after a purchase, today's backup must be made again";
        }
      });
}

TEST_F(Commits, GivePaidPremiumTimeOnce) {
  constexpr std::int64_t MONTH = 30 * 86'400;
  dieAtEach(
      [&](const auto& armed) {
        DirectLine line(folder);
        Customer customer(folder, line);
        // Set after the customer's start, so that a request made during the start can't use up the
        // one lost answer.
        line.lost = 1;
        armed();
        customer.buy("subscription30d_real");
        customer.run(8'000);  // the request is repeated after 6 s
      },
      [&](bool isWhole) {
        const bool isPaid = std::filesystem::exists(folder / "store");
        EXPECT_TRUE(isPaid || !isWhole);
        DirectLine line(folder);
        const Customer customer(folder, line);
        // Exactly one month counts from the server's fixed time. Time given for both the lost and
        // the repeated request would end at `NOW` plus 60 days.
        EXPECT_EQ(customer.player.getSetting("premium_end"), isPaid ? DirectLine::NOW + MONTH : 0);
      });
}

TEST_F(Commits, OpenAFactorysLevelsTogetherWithThePayment) {
  dieAtEach(
      [&](const auto& armed) {
        Till till(folder);
        // This row is saved before arming, so it exists after each cut. Its levels must count as
        // closed at first, since the check expects just that while nothing is paid.
        const int factory = till.player.homeBase.buildings.add(
            {.dict_building_id = core::ALLIED_FACTORY, .level = 5, .resource_count = 1});
        armed();
        till.shop.checkout.buyLevels(factory, [](auto) {});
        till.run();
      },
      [&](bool isWhole) {
        const bool isPaid = std::filesystem::exists(folder / "store");
        EXPECT_TRUE(isPaid || !isWhole);
        Till till(folder);
        EXPECT_EQ(till.player.homeBase.buildings.size(), 1);
        EXPECT_EQ(home::areLevelsClosed(till.player.homeBase.buildings.newest()), !isPaid);
      });
}

TEST_F(Commits, ChargeForPremiumTimeWhenItWasGiven) {
  constexpr int GOLD = 100;
  const auto price = [](Till& till) { return int(till.player.offers.getProduct("subscription7d")->price_1); };
  dieAtEach(
      [&](const auto& armed) {
        Till till(folder);
        till.player.setSetting("gold", GOLD);
        armed();
        till.shop.checkout.buy(*till.player.offers.getProduct("subscription7d"), {}, [](auto) {},
                               {{store::Goods::wheelTurns, 2}});
        till.run();
      },
      [&](bool isWhole) {
        Till till(folder);
        const bool isGiven =
            till.player.getSetting("gold") < GOLD || !player::findOrder(till.player, "premium time").empty();
        EXPECT_TRUE(isGiven || !isWhole);
        // Stands in for the answer of a server that has given the seven days, so that an open
        // order can be settled. Without a purchase nothing may be charged or added.
        if (isGiven) till.player.setSetting("premium_end", till.player.now() + 7 * 86'400);
        // The first arrival settles what is still open, the second would show a second charge. The
        // two turns of the wheel must come together with the charge, also when it is made this
        // late.
        for (int visit = 0; visit < 2; ++visit) till.app.bus.send(base::ArrivedHome{}), till.run();
        EXPECT_EQ(till.player.getSetting("gold"), GOLD - (isGiven ? price(till) : 0));
        EXPECT_EQ(till.player.getSetting("prize_turns"), isGiven ? 2 : 0);
      });
}

TEST_F(Commits, RecordADailyBonusTogetherWithItsUnits) {
  dieAtEach(
      [&](const auto& armed) {
        kit::Game game(3, file);
        game.server.usual = {{"result", 1}, {"count", 1}, {"last", game.clock.epoch()}};
        shop::Bonuses bonuses(game.app, game.context);
        armed();
        bonuses.takeDaily([](bool) {});
        game.run(100);
      },
      [&](bool isWhole) {
        kit::Game game(3, file);
        const bool isTaken = game.player.getSetting("last_daily_reward") > 0;
        EXPECT_TRUE(isTaken || !isWhole);
        EXPECT_EQ(game.player.army.units.size(), isTaken ? shop::Bonuses::UNITS : 0);
      });
}

TEST_F(Commits, SpendAHornTogetherWithTheFinishedWork) {
  dieAtEach(
      [&](const auto& armed) {
        kit::Game game(3, file);
        home::Economy economy(game.player, game.app.bus);
        game.player.setSetting("horns", 5);
        const int id = game.player.homeBase.buildings.add({.dict_building_id = 5, .level = 1});
        game.player.homeBase.buildings.update(id, [&](player::Building& row) {
          row.status = player::Building::upgrading;
          // Far more than the 60 s that the check allows, so an untouched upgrade can't be
          // mistaken for a finished one.
          row.time_end = game.player.now() + 5000;
        });
        armed();
        std::ignore = economy.speedUpBuilding(id);
      },
      [&](bool isWhole) {
        kit::Game game(3, file);
        const player::Building& row = game.player.homeBase.buildings.newest();
        // A speed-up counts as done if the building is no longer upgrading or if at most 60 s are
        // left. The horn must be gone in exactly these cases: 4 of 5 remain.
        const bool isDone = !row.isUpgrading() || row.time_end <= game.player.now() + 60;
        EXPECT_TRUE(isDone || !isWhole);
        EXPECT_EQ(game.player.getSetting("horns"), isDone ? 4 : 5);
      });
}

TEST_F(Commits, AddANewBuildingTogetherWithItsPayment) {
  std::int64_t steel = 0;
  int buildings = 0, price = 0;
  {
    // The block closes this game before the first fork. Its values come from a fresh player, whose
    // steel and number of buildings are the base for the comparison.
    std::filesystem::create_directories(folder);
    Home home(file);
    steel = home.player.getSetting("steel"), buildings = home.player.homeBase.buildings.size();
    price = int(home.player.homeBase.priceOf(home.player.edition.tankFactoryId).amount);
  }
  dieAtEach(
      [&](const auto& armed) {
        Home home(file);
        armed();
        home.app.bus.send(base::NewBuilding{home.player.edition.tankFactoryId});
        home.run(500);
        home.tap({497, 461});  // puts the hovering building on the ground
        home.run(500);
      },
      [&](bool isWhole) {
        Home home(file);
        const int built = home.player.homeBase.buildings.size() - buildings;
        EXPECT_TRUE(built == 1 || (built == 0 && !isWhole)) << built;
        // `built` is 0 or 1 here, so the steel falls by one price if the building was saved and by
        // nothing if it wasn't.
        EXPECT_EQ(home.player.getSetting("steel"), steel - built * price);
      });
}

// If the game ends during the battle, the living units return at the next start. A victory saves objectives,
// medals and survivors in one transaction.
TEST_F(Commits, RemoveOnlyTheFallenUnitsOfABattle) {
  std::filesystem::create_directories(folder);
  const std::int64_t medals = kit::Game(3, file).player.getSetting("badges");
  dieAtEach(
      [&](const auto& armed) {
        CampaignGame game(file);
        const battlefield::OpenBattle battle{.mission = 2,
                                             .army = {{TANK, 1, {10, 10}}, {TANK, 1, {11, 10}}}};
        // Armed before the battle starts, so the commits that send the units into battle are cut
        // as well as those of the victory.
        armed();
        game.app.scenes.go(battle);
        while (game.player.getSetting("battles") == 0) game.run(50);
        game.run(1500);
        // Two tanks went in and one survives, so exactly one unit has to disappear.
        battle::Outcome outcome{.won = true, .survivors = {{TANK, 1}}};
        outcome.newlyReached = {core::Objective::victory};
        game.app.bus.send(battlefield::BattleEnded{battle, outcome});
      },
      [&](bool isWhole) {
        for (int start = 0; start < 2; ++start) {
          CampaignGame game(file);
          const bool isWon = !game.player.records.goals.empty();
          EXPECT_TRUE(isWon || !isWhole);
          EXPECT_EQ(game.player.getSetting("badges"), medals + isWon);
          // After a victory 19 - 1 = 18 units are ready; after a cut without one, all 19. The next
          // line counts the units of every status and expects the same number, so none may stay
          // behind as still fighting.
          EXPECT_EQ(game.player.army.getAllUnits(player::Unit::ready).size(), OWNED - isWon);
          EXPECT_EQ(game.player.army.units.size(), OWNED - isWon);
        }
      });
}

// The price of a ready army is paid when the battle begins. If the game ends during the battle, the next start
// refunds the price of the living units.
TEST_F(Commits, RefundAReadyArmyIfTheGameEndsDuringTheBattle) {
  constexpr int PRICE = 50;
  std::filesystem::create_directories(folder);
  const std::int64_t steel = kit::Game(3, file).player.getSetting("steel");
  dieAtEach(
      [&](const auto& armed) {
        CampaignGame game(file);
        const battlefield::OpenBattle battle{.mission = 2, .isArmyLent = true, .price = PRICE};
        armed();
        game.app.scenes.go(battle);
        while (game.player.getSetting("battles") == 0) game.run(50);
        game.app.bus.send(battlefield::BattleEnded{battle, {.reason = battle::EndReason::failPrimary}});
      },
      [&](bool isWhole) {
        // The second start must not refund again. Steel is lower by 50 only if the defeat was
        // saved, and the player's own 19 units are never touched by a lent army.
        for (int start = 0; start < 2; ++start) {
          CampaignGame game(file);
          const bool isLost = game.player.getSetting("loses") == 1;
          EXPECT_TRUE(isLost || !isWhole);
          EXPECT_EQ(game.player.getSetting("steel"), steel - isLost * PRICE);
          EXPECT_EQ(game.player.army.units.size(), OWNED);
        }
      });
}

// Two tanks fall in the first try, and both fight again in the second try. One tank survives the second try
// and returns to the player.
TEST_F(Commits, ReturnFallenUnitsOnlyAfterAWonSecondTry) {
  dieAtEach(
      [&](const auto& armed) {
        CampaignGame game(file);
        battlefield::OpenBattle battle{.mission = 2, .army = {{TANK, 1, {10, 10}}, {TANK, 1, {11, 10}}}};
        game.app.scenes.go(battle);
        while (game.player.getSetting("battles") == 0) game.run(50);
        // Armed after the first try has begun, so the cuts start with the saving of its defeat.
        armed();
        game.app.bus.send(battlefield::BattleEnded{battle, {.reason = battle::EndReason::failPrimary}});
        battle.isRestart = true;
        game.app.scenes.go(battle);
        while (game.player.getSetting("battles") == 1) game.run(50);
        game.run(1500);
        game.app.bus.send(battlefield::BattleEnded{
            battle, {.won = true, .newlyReached = {core::Objective::victory}, .survivors = {{TANK, 1}}}});
      },
      [&](bool isWhole) {
        for (int start = 0; start < 2; ++start) {
          CampaignGame game(file);
          const bool isLost = game.player.getSetting("loses") == 1,
                     isWon = !game.player.records.goals.empty();
          EXPECT_TRUE(isWon || !isWhole);
          // With the first try still open, all 19 units are back. After the defeat 17 remain, also
          // if the second try is cut off, and a won second try brings one back: 19 - 2 + 1 = 18.
          EXPECT_EQ(game.player.army.getAllUnits(player::Unit::ready).size(), OWNED - 2 * isLost + isWon);
        }
      });
}

// The prize wheel of a victory keeps its remaining turns, and each turn has credited its prize.
TEST_F(Commits, KeepTheTurnsOfAPrizeWheel) {
  // Runs in the parent, to record what the player owns after each step, and in the child, to be
  // cut. `seen` is called with two, one and no turns left.
  const auto win = [&](const auto& armed, const auto& seen) {
    Prizes game(file);
    armed();
    online::recordDuel(game.player, {.won = true}, {.battleId = 5});
    seen(game.player);
    game.windows.open(kit::open::BattlePrize{});
    // The two turns are started at different heights below the centre, 140 and 70. The 15 s let
    // the wheel come to rest before the books are read.
    for (const float button : {140, 70}) {
      game.run(1000);
      game.tap(game.stage.centre() + engine::Vec{0, button});
      game.run(15'000);
      seen(game.player);
    }
  };
  std::filesystem::create_directories(folder);
  std::map<std::int64_t, std::string> books;  // by the remaining turns
  const std::string before = booksOf(kit::Game(1, file).player);
  // Recorded without a cut. These books fit the child's run because the prizes repeat at each
  // start; a prize that differed would make the comparison below fail.
  win([] {},
      [&](const player::Player& player) { books[player.getSetting("prize_turns")] = booksOf(player); });
  ASSERT_EQ(books.size(), 3u);
  // If two steps left the same books, the check couldn't notice a turn taken without its prize.
  EXPECT_NE(books[0], books[1]);
  EXPECT_NE(books[1], books[2]);
  dieAtEach([&](const auto& armed) { win(armed, [](const player::Player&) {}); },
            [&](bool isWhole) {
              const kit::Game game(1, file);
              const auto turns = game.player.getSetting("prize_turns");
              EXPECT_TRUE(turns == 0 || !isWhole);
              // No turns are left both before the victory and after the last turn, so
              // `prize_turns` alone doesn't tell the two apart. `wins` decides whether the books
              // before the victory apply.
              EXPECT_EQ(booksOf(game.player), game.player.getSetting("wins") ? books[turns] : before);
            });
}

// Buying premium time in the window of the prize wheel also adds turns of the wheel, in one transaction.
TEST_F(Commits, AddTurnsWithPremiumTime) {
  dieAtEach(
      [&](const auto& armed) {
        Prizes game(file);
        game.player.setSetting("prize_turns", 1);
        game.windows.open(kit::open::BattlePrize{});
        game.run(1000);
        // Uses up the one turn set above, before arming. The turns in the check therefore come
        // from the purchase alone: 1 with it, 0 without.
        game.tap(game.stage.centre() + engine::Vec{0, 140});
        game.run(15'000);
        armed();
        game.tap(game.stage.centre() + engine::Vec{172, 176});
        game.run(1000);
      },
      [&](bool isWhole) {
        const kit::Game game(1, file);
        const auto bought = game.player.getSetting("pches");
        EXPECT_TRUE(bought == 1 || !isWhole);
        EXPECT_EQ(game.player.getSetting("prize_turns"), bought);
      });
}

// Loading a backup replaces the player's money, units and id in one transaction.
TEST_F(Commits, LoadABackupCompletely) {
  constexpr int HIS = 7'124'300;
  std::string before, after;
  // Prepares the server's answer and the two expected texts, and returns the step that loads the
  // backup. This way a test can arm between preparing and loading.
  const auto load = [&](Post& post) {
    kit::Game old(3);
    old.player.wallet.credit({{store::Goods::badges, 1000}, {store::Goods::unit, 30, TANK}});
    before = booksOf(post.player), after = booksOf(old.player);
    const nlohmann::json answer{
        {"result", 1}, {"id", HIS}, {"secret", "s"}, {"save_data", old.player.makeBackup()}};
    post.game.answers["http://server" + std::string(net::GATEWAY)] = {200, answer.dump(), ""};
    return [&post] {
      post.client.backup.loadGameBackup("Ann", "secret", [](auto...) {});
      post.game.run(1000);
    };
  };
  std::filesystem::create_directories(folder);
  {
    Post post(file);
    post.player.army.addUnits(TANK, 3);
    // Called for its side effect: it fills `before` and `after` in the parent. The same
    // assignments in the child are lost with it.
    load(post);
  }
  dieAtEach(
      [&](const auto& armed) {
        Post post(file);
        post.player.army.addUnits(TANK, 3);
        post.player.setSetting("is_password_set", 1);
        const auto go = load(post);
        armed();
        go();
      },
      [&](bool isWhole) {
        // Copied because the call of `load` further down overwrites both variables, and by then
        // the player may already own the contents of the backup.
        const std::string mine = before, his = after;
        {
          // Opened without `Post`, whose constructor would overwrite the saved id that is examined
          // here. The block closes the game before `Post` opens the same file.
          const kit::Game game(3, file);
          const bool isHis = game.player.getSetting("id") == HIS;
          EXPECT_TRUE(isHis || !isWhole);
          EXPECT_EQ(booksOf(game.player), isHis ? his : mine);
        }
        Post post(file);
        // Loading again must give the full backup, whether the first attempt was saved or not, and
        // must not add to what is already there.
        load(post)();
        EXPECT_EQ(booksOf(post.player), his);
      });
}

// A player who ends the game during the battle loses stars as after any defeat, but only once.
TEST_F(Commits, CountAnOnlineBattleOnce) {
  constexpr int STARS = 40;
  const online::OpenDuel duel{.battleId = 5, .army = {{TANK, 1, {10, 10}}, {TANK, 1, {11, 10}}}};
  // The first pass ends the duel with a victory, the second with the defeat of a broken duel.
  for (const bool isEnded : {true, false}) {
    SCOPED_TRACE(isEnded);
    dieAtEach(
        [&](const auto& armed) {
          CampaignGame game(file);
          game.player.setSetting("stars", STARS);
          armed();
          std::ignore = online::payForDuel(game.player, duel);
          if (isEnded)
            online::recordDuel(game.player, {.won = true, .survivors = {{TANK, 1}}}, duel);
          else
            online::loseBrokenDuel(game.player, game.server);
        },
        [&](bool isWhole) {
          int told = 0;
          bool isLost = false;
          for (int start = 0; start < 2; ++start) {
            CampaignGame game(file);
            online::Lobby lobby(game.app, game.context);
            // Each start has a new `FakeServer`, so the reports of both starts are added up. More
            // than one would mean that the same defeat was told twice.
            told += game.server.count("botFail?battle_id=5");
            const auto stars = game.player.getSetting("stars");
            const bool isWon = game.player.getSetting("wins") == 1;
            EXPECT_TRUE(isWon || !isWhole || !isEnded);
            EXPECT_EQ(stars > STARS, isWon);
            // A duel counts as lost if it was paid for and not won. If it was cut before the
            // payment was saved, `battles` is still 0 and the stars stay at 40.
            isLost = !isWon && game.player.getSetting("battles") == 1;
            EXPECT_EQ(stars < STARS, isLost);
            EXPECT_GE(stars, STARS - 3);
            EXPECT_EQ(game.player.army.getAllUnits(player::Unit::ready).size(), 19 - isWon);
          }
          // A defeat is told exactly once, a victory never. In the second pass the child may have
          // told its own `FakeServer` before it ended, which the parent can't see, so 0 is
          // accepted there too.
          EXPECT_TRUE(told == isLost || (told == 0 && !isEnded)) << told;
        });
  }
}

TEST_F(Commits, PayForATranslationWhenItIsSaved) {
  dieAtEach(
      [&](const auto& armed) {
        kit::Game game(3, file);
        net::Client client(game.app, game.player, game.texts, {.address = "http://server"});
        // Like the game's own context, but with a real client in place of the `FakeServer`, so the
        // answer goes through the code that keeps unsent reports.
        kit::Context context{game.player,  game.texts, game.gameClock, game.sounds,
                             game.windows, client,     game.tutor};
        game.player.setSetting("id", 7'124'200);
        game.player.setSetting("balance", 100);
        social::Translator translator(game.app, context, "de");
        armed();
        translator.send(api::SendAnswer{1, "Panzer", "de"});  // the server doesn't answer
        game.run(100);
      },
      [&](bool isWhole) {
        const kit::Game game(3, file);
        const auto coins = game.player.getSetting("balance");
        EXPECT_TRUE(coins == 110 || (coins == 100 && !isWhole)) << coins;
        const std::string unsent = game.player.getText("reports");
        // The ten coins and the unsent text must be saved together: 110 coins with "Panzer" still
        // waiting, or 100 coins without it.
        EXPECT_EQ(unsent.find("Panzer") != unsent.npos, coins == 110) << unsent;
      });
}

TEST_F(Commits, ChargeForAFoundedClanOnce) {
  std::filesystem::create_directories(folder);
  constexpr int MEDALS = 50;
  // The same sign as for premium time: the medals are already charged, or an order is left that
  // still has to be charged.
  const auto hasAsked = [](const player::Player& player) {
    return player.getSetting("badges") < MEDALS || !player::findOrder(player, "new clan").empty();
  };
  dieAtEach(
      [&](const auto& armed) {
        kit::Game game(3, file);
        game.player.setSetting("badges", MEDALS);
        game.server.usual = {{"result", 1}};
        clans::Founding founding(game.app, game.context);
        armed();
        founding.foundClan({.name = "Foxes"}, [](const auto&) {});
        game.run(100);
      },
      [&](bool isWhole) {
        kit::Game game(3, file);
        const bool isFounded = hasAsked(game.player);
        EXPECT_TRUE(isFounded || !isWhole);
        // Plays the part of a server that knows the clan. Without a request the id stays 0, and
        // the visits must then leave all 50 medals.
        game.player.setSetting("clan_id", isFounded ? 7 : 0);  // FakeServer doesn't set it
        game.player.setSetting("player_leadership", isFounded);
        clans::Founding founding(game.app, game.context);
        // The first visit settles an open order and the second must not charge the price again.
        for (int visit = 0; visit < 2; ++visit) game.app.bus.send(base::ArrivedHome{});
        EXPECT_EQ(game.player.getSetting("badges"), MEDALS - (isFounded ? founding.price().amount : 0));
      });
}

// The task, its reward and the contents of its prize box are saved in one transaction.
TEST_F(Commits, EndATaskTogetherWithItsPrize) {
  const auto take = [&](const auto& armed) {
    Prizes game(file);
    game.player.quests.startNextDailyTask();
    const auto quest = game.player.quests.dailyTask();
    // Sets the result to the number that the task demands, so the task is complete and only its
    // reward is still to be taken.
    game.player.quests.quests_local.update(
        quest.row->id, [&](player::LocalQuest& row) { row.result = quest.dictRow->mission_count; });
    game.stage.add<base::TaskPanel>(game.context, [] {}).place({0, 300});
    game.run(500);
    armed();
    game.tap({196, 329});
    game.run(200);
  };
  std::filesystem::create_directories(folder);
  const std::string before = booksOf(kit::Game(1, file).player);
  // An uncut run in the parent, to learn what the player owns with the reward. The prizes repeat
  // at each start, so the child's box holds the same.
  take([] {});
  const std::string after = booksOf(kit::Game(1, file).player);
  dieAtEach(take, [&](bool isWhole) {
    const kit::Game game(1, file);
    // A daily task without a row has ended. It must have ended exactly when the reward and the
    // contents of the box are there; the task gone without them, or the reverse, fails.
    const bool isOver = !game.player.quests.dailyTask().row;
    EXPECT_TRUE(isOver || !isWhole);
    EXPECT_EQ(booksOf(game.player), isOver ? after : before);
  });
}
