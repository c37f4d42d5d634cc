#include "app/game.h"

#include "base/scene/base_scene.h"
#include "base/windows/building_window.h"
#include "battle/level.h"
#include "battlefield/battle_scene.h"
#include "battlefield/debug_overlay.h"
#include "campaign/open_campaign.h"
#include "clans/award_window.h"
#include "clans/battle_prize.h"
#include "clans/growth_window.h"
#include "core/start_options.h"
#include "devtools/devtools.h"
#include "devtools/simulated_phone.h"
#include "devtools/widget_gallery.h"
#include "engine/files.h"
#include "online/duel_scene.h"
#include "progress/progress.h"

namespace app {

namespace {

const core::Edition& editionOf(const engine::Options& options) {
  return core::edition(core::StartOptions(options.parameters).number("edition", core::DEFAULT_EDITION));
}
bool isForDeveloper(const engine::Options& options) {
  return core::StartOptions(options.parameters).number("developer") == 1;
}
std::string fileOf(const core::Edition& edition) {
  return edition.party == core::DEFAULT_EDITION ? "general.db"
                                                : "general" + std::to_string(edition.party) + ".db";
}

// With another key, also an empty one, the player would lose the saved game.
std::string readRowKey(const std::filesystem::path& file) {
  std::string key = engine::readFile(file).value_or("");
  if (key.empty()) throw std::runtime_error(file.string() + " can't be read");
  return key;
}

player::Options playerOf(engine::App& app, const engine::Options& start, const core::Texts& texts) {
  player::Options options{.file = app.ports().folders.documents / fileOf(editionOf(start)),
                          .edition = editionOf(start),
                          .now = [&app] { return app.ports().clock.epoch(); },
                          .seed = std::uint64_t(app.random.whole(1, 1'000'000'000)),
                          .defaultName = texts["commander"],
                          .country = texts.country,
                          .hashKey = readRowKey(app.ports().folders.resources / "data/row.key"),
                          .skipsHashCheck = isForDeveloper(start),
                          .log = [&app](std::string_view line) { app.log(line, engine::Level::warning); },
                          .bus = &app.bus};
  options.zone = [&app](player::Time time) { return app.ports().clock.zone(time); };
  return options;
}

std::string serverFile(const engine::Options& options) {
  return core::StartOptions(options.parameters).text("server");
}
std::unique_ptr<EmbeddedServer> embedServer(engine::App& app, const engine::Options& options) {
  return serverFile(options).empty() ? std::make_unique<EmbeddedServer>(app) : nullptr;
}
net::Access accessTo(const EmbeddedServer* embedded, const engine::Options& options) {
  if (embedded) return embedded->access();
  if (const auto access = net::readAccess(serverFile(options))) return *access;
  throw std::runtime_error(serverFile(options) + " names no server");
}

std::unique_ptr<engine::Phone> playPhone(engine::App& app, const net::Client& client) {
  const std::string photo = client.address() + std::string(net::STATIC) + "/images/gui/avatars/3.jpg";
  return std::make_unique<devtools::SimulatedPhone>(app, photo);
}

// For developers, pages without an address get a substitute, so that their buttons are shown, too.
social::Addresses addressesFor(engine::App& app, bool isDeveloper) {
  social::Addresses pages = social::readAddresses(app.ports().folders.resources / "data/addresses.json",
                                                  app.ports().device.platform);
  if (isDeveloper)
    for (std::string* page : {&pages.support, &pages.games, &pages.review, &pages.vk, &pages.fb})
      if (page->empty()) *page = "https://example.org";
  return pages;
}

// Developers can play as several players on one server: each name given as `account` has its own credentials.
net::Access asAccount(net::Access access, const engine::Options& options) {
  const std::string account = core::StartOptions(options.parameters).text("account");
  if (!account.empty()) access.server += ' ' + account;
  return access;
}

}

StartupData::StartupData(const engine::Folders& folders, const engine::Device& device,
                         const engine::Options& options)
    : texts(folders.resources / "assets/texts", device.language, device.country),
      dictionary(folders.resources / "data/main.db", editionOf(options), texts.language) {}

Game::Game(engine::App& app, const engine::Options& options)
    : Game(app, options, StartupData(app.ports().folders, app.ports().device, options)) {}

Game::Game(engine::App& app, const engine::Options& options, StartupData startupData)
    : Owner(app),
      errors(app),
      texts(std::move(startupData.texts)),
      player(playerOf(app, options, texts), std::move(startupData.dictionary)),
      gameClock(app.bus, app.ports().clock),
      sounds(app, player.settings),
      windows(app),
      embeddedServer(embedServer(app, options)),
      client(app, player, texts, asAccount(accessTo(embeddedServer.get(), options), options)),
      context{
          .player = player,
          .texts = texts,
          .gameClock = gameClock,
          .sounds = sounds,
          .windows = windows,
          .server = client,
          .tutor = tutor,
          .debugOverlays =
              battlefield::DebugOverlay::read(core::StartOptions(options.parameters).text("show")),
          .isDeveloper = isForDeveloper(options),
          .changesSources = !options.headless || core::StartOptions(options.parameters).number("save") == 1},
      tutor(context),
      playedPhone(isForDeveloper(options) ? playPhone(app, client) : nullptr),
      phone(playedPhone ? *playedPhone : app.ports().phone),
      payments(app, context),
      campaign(app, context, payments),
      lobby(app, context),
      shop(app, context, payments, phone),
      clans(app, context, lobby, shop.checkout),
      generals(app, context, payments, shop.checkout),
      gifts(app, context, payments),
      socialNet(app, context, phone),
      gameServices(app, context, client, phone),
      launcher(app, context, client, payments) {
  texts.reportMissing = [&app](std::string_view key) {
    app.log("There is no text " + std::string(key), engine::Level::warning);
  };
  connectErrorReports();
  client.levels.isLevel = [](std::string_view text) { return bool(battle::readLevel(text, "")); };
  eachFrame([this](engine::Ms) { gameClock.step(); });
  listen<engine::Resumed>([this](const engine::Resumed&) { gameClock.resume(); });
  addScenes();
  addWindows();
  listen<kit::Loading>([this](const kit::Loading& screen) {
    if (screen.phase == kit::Loading::began) client.pictures.downloadSomeSheets();
  });
  payments.start();
  launcher.start();
  if (options.start.empty()) sounds.playMusic();
  const std::string problem = start(options.start.empty() ? "base" : options.start, options.parameters);
  if (!problem.empty()) {
    app.log(problem, engine::Level::error);
    app.quit(1);
  }
}

void Game::connectErrorReports() {
  errors.userid = [this] { return std::to_string(player.getSetting("id")); };
  errors.lastServerRequest = [this] { return client.lastServerRequest(); };
  errors.sendReport(client.address());
  app().onFault([this](const std::string& what, const std::string& trace) { errors.write(what, trace); });
}

void Game::addScenes() {
  engine::Scenes& scenes = app().scenes;
  scenes.add<base::OpenBase, base::BaseScene>("base", context);
  scenes.add<online::OpenDuel, online::DuelScene>("duel", context);
  scenes.add<devtools::OpenWidgetGallery, devtools::WidgetGallery>("kitcard", context);
  devtools::addScenes(scenes, context);
}

void Game::addWindows() {
  progress::addWindows(context, shop.checkout);
  clans::addAwards(context, shop.checkout);
  clans::addBattlePrize(context, shop.checkout);
  clans::addGrowth(context);
  social::addWindows(context, client, addressesFor(app(), context.isDeveloper), socialNet, gameServices);
  engine::Scenes& scenes = app().scenes;
  windows.add<base::ToMissions>([&scenes](engine::Group&, const base::ToMissions& button) -> engine::Node* {
    if (button.mission)
      scenes.go(campaign::OpenPlacement{{button.mission}});
    else
      scenes.go(campaign::OpenMissions{});
    return nullptr;
  });
  windows.add<base::ReadyBattle>([&scenes](engine::Group&, const base::ReadyBattle& battle) -> engine::Node* {
    scenes.go(campaign::OpenPlacement{.choice = {battle.mission}, .startBaseArmy = true});
    return nullptr;
  });
}

std::string Game::scenesHelp() {
  std::string help = R"(
Scenes for --start:
  base [workbench=1] [account=N]
                           the home base (default). workbench=1 shows buttons that bring units, oil and trains
                           at once; account=N plays as another player on the same server
  missions                 the list of missions
  placement [mission=N]    placing the army of a mission
  army [units=ID,ID...] [bot=1] [war=N | cup=1]
                           choosing the army for an online battle. With units, the search begins at once; with
                           bot=1, a bot leads them. war: 1 clan war, 2 war for the posts in a clan, 3 battle of
                           the best. cup=1: the next battle of the cup
  battle [mission=N] [army=ID,ID...] [level=NAME] [seed=N] [watch=1]
                           a battle with five units of each kind, or with the mission's ready-made army.
                           With watch=1, the computer leads it and the view follows
  duel [hunt=HP] [map=NAME] [army=ID,ID...] [enemy=ID,ID...] [seed=N]
                           an online battle against a bot. With hunt, both fight a super-heavy tank that has
                           HP hit points. One map is multiplayer_2_1
  kitcard [page=NAME]      all widgets; the pages are)";
  std::size_t column = 0;
  for (const std::string_view page : devtools::WidgetGallery::pages()) {
    if (column == 0 || column + page.size() > 70) {
      column = 0;
      help += "\n                          ";
    }
    help.append(1, ' ').append(page);
    column += page.size() + 1;
  }
  return help + R"(
Add show=WHAT,WHAT to any scene to see more in battles:
  cells, routes, hulls, mark (a fire mark that you can drag), everything (no fog)
Scenes for developers:
)" + devtools::help();
}

std::string Game::start(const std::string& name, const std::map<std::string, std::string>& parameters) {
  engine::Scenes& scenes = app().scenes;
  using api::BattleKind;
  const core::StartOptions words(parameters);
  const int mission = words.number("mission", 1);
  if (!player.dict.missionsOf(words.number("pack") != 0).find(mission))
    return "There is no mission " + std::to_string(mission) +
           " in this campaign. --edition 1|2|3 chooses another one";
  if (name == "base")
    scenes.go(base::OpenBase{.hasWorkbench = words.number("workbench") == 1});
  else if (name == "kitcard")
    scenes.go(devtools::OpenWidgetGallery{words.text("page", "buttons")});
  else if (name == "missions")
    scenes.go(campaign::OpenMissions{});
  else if (name == "army")
    scenes.go(
        online::OpenArmy{.kind = words.number("cup") == 1
                                     ? BattleKind::cup
                                     : BattleKind(std::clamp(words.number("war"), 0, int(BattleKind::best))),
                         .targetId = words.number("cup") == 1 ? player.getSetting("opponent_id") : 0,
                         .units = words.list("units"),
                         .isLedByBot = words.number("bot") == 1});
  else if (name == "placement")
    scenes.go(campaign::OpenPlacement{{mission}});
  else if (name == "battle")
    scenes.go(battlefield::battleFrom(words));
  else if (name == "duel")
    scenes.go(online::duelFrom(words, player));
  else if (devtools::start(scenes, name, words))
    devtools::addMenuButton(app().stage());
  else
    return "There is no scene \"" + name + "\"";
  return {};
}

}
