#include "battlefield/load_battle.h"

#include <algorithm>
#include <cctype>

#include "api/server.h"
#include "battle/missions.h"
#include "battle/path_cache.h"
#include "battlefield/find_level.h"
#include "engine/files.h"
#include "home/unit_bonuses.h"
#include "kit/loading_screen.h"

namespace battlefield {

namespace {

constexpr std::size_t PLATES = 6;

std::shared_ptr<const battle::PathCacheFile> preparedPaths(engine::App& app, const battle::LevelMap& level) {
  const auto file = app.ports().folders.caches / ("cache" + level.file->name + ".txt");
  const auto text = engine::readFile(file);
  if (!text) return nullptr;
  auto paths = battle::readPathCache(*text, file.filename(), level.width, level.height);
  if (paths) return std::make_shared<battle::PathCacheFile>(std::move(paths.value));
  app.log(paths.problem, engine::Level::warning);
  return nullptr;
}

// The loading screen lies above all scenes. This group belongs to the scene, and removes the loading screen
// when the scene ends.
class Opener : public engine::Group {
 public:
  Opener(engine::Parent parent, kit::Context& context, battle::BattleSetup& setup, BattleLoading loading)
      : Group(parent), context(context), setup(setup), loading(std::move(loading)) {
    if (this->loading.isCovered) return;
    loader = app().stage().add<kit::LoadingScreen>(context);
    loader->show();
  }
  ~Opener() override {
    if (loader) loader->hide(true);
  }

  void begin() {
    if (!loading.isOnline) return find(loading.map);
    fetchOnlineLevel(*this, context, loading.map, [this](const std::string& file) {
      if (file.empty())
        fail("there is no online map \"" + loading.map + "\"");
      else
        find(file);
    });
  }

 private:
  void find(const std::string& name) {
    findLevel(*this, context, name, setup.catalogue, setup.rules, [this](auto found) {
      if (!found) return fail(found.problem);
      for (const std::string& warning : found.value->warnings) app().log(warning, engine::Level::warning);
      setup.paths = preparedPaths(app(), *found.value);
      setup.level = std::move(found.value);
      const std::string problem = loading.findProblem ? loading.findProblem() : "";
      if (!problem.empty()) return fail(problem);
      build();
    });
  }

  void build() {
    if (loading.ready && !loading.ready()) {
      after(0, [this] { build(); });
      return;
    }
    if (loading.isCovered || !loader) {  // `loader` is null if the loading screen was removed
      for (const auto& step : loading.steps) step();
      return finish();
    }
    // Adds empty steps at the end, which leave time to unpack pictures in the background.
    if (loading.steps.size() < PLATES) loading.steps.resize(PLATES, [] {});
    loader->run(std::move(loading.steps), [this] { finish(); });
  }

  void finish() {
    const auto done = std::move(loading.done);
    remove();
    done();
  }
  void fail(const std::string& problem) {
    app().log("Failed to load level: " + problem, engine::Level::error);
    const auto failed = std::move(loading.failed);
    remove();
    failed(problem);
  }

  kit::Context& context;
  battle::BattleSetup& setup;
  BattleLoading loading;
  engine::Ref<kit::LoadingScreen> loader;
};

}

battle::BattleSetup setupFor(engine::App& app, const player::Player& player, battle::BattleRules rules,
                             std::uint64_t seed) {
  battle::BattleSetup setup;
  setup.edition = player.edition.party;
  setup.catalogue = battle::catalogueOf(player.dict);
  setup.rules = std::move(rules);
  setup.generals[std::size_t(battle::Side::own)] = home::currentGeneral(player);
  setup.seed = seed ? seed : std::uint64_t(app.random.whole(1, 1'000'000'000));
  return setup;
}

void fetchOnlineLevel(engine::Owner& owner, kit::Context& context, const std::string& name,
                      std::function<void(const std::string& file)> found) {
  if (!engine::isFileName(name)) return void(owner.after(0, [found] { found(""); }));
  const auto file = owner.app().ports().folders.caches / (name + ".level");
  context.server.getOnlineLevel(
      owner, name, [file, found](bool) { found(std::filesystem::exists(file) ? file.string() : ""); });
}

void loadBattle(engine::Scene& scene, kit::Context& context, battle::BattleSetup& setup,
                BattleLoading loading) {
  if (context.debugOverlays.contains("everything")) setup.rules.fog = false;
  scene.add<Opener>(context, setup, std::move(loading)).begin();
}

}
