/*
 * Builds a battle for one level, works out its paths, writes them as text, packs that into an
 * archive and uploads it on demand. The constructor fills the setup. `didShow` turns it into a
 * paused battle with a field, then calls `search`, which ends in `show(ready)` once the archive is
 * written. Only then does `send` do anything. `state` links the steps, and the button's colour
 * shows it.
 */
#include "devtools/path_maker.h"

#include "api/server.h"
#include "battle/missions.h"
#include "battle/path_cache.h"
#include "battlefield/load_battle.h"
#include "devtools/editor_page.h"
#include "engine/files.h"
#include "kit/overlays.h"
#include "player/player.h"

namespace devtools {

namespace {
constexpr engine::Colour RED = engine::rgb(0xFF0000), WAY_BLUE = engine::rgb(0xA0ECFF),
                         WAY_GREEN = engine::rgb(0x00FF00);
}

PathMaker::PathMaker(engine::Parent parent, kit::Context& context, const OpenPathMaker& open)
    : Scene(parent), context(context), level(open.level), controls(add<engine::Group>()) {
  controls
      .add<LevelFields>(context, level,
                        [this](const LevelChoice& chosen) { app().scenes.go(OpenPathMaker{chosen}); })
      .place({150, 100});
  button = &addSquare(controls, {150, 300}, {180, 50}, RED, "ОТПРАВИТЬ", [this] { send(); });

  setup.edition = context.player.edition.party;
  setup.catalogue = battle::catalogueOf(context.player.dict);
  setup.rules = battle::campaignRules();
  setup.rules.fog = false;
  setup.seed = std::uint64_t(app().random.whole(1, 1'000'000'000));
  // A level without an online map takes its units and script from the mission. `setup` has to be
  // complete here, because `didShow` moves it into the battle.
  if (level.map.empty()) battle::loadMission(setup, context.player.dict, level.mission, level.isPacked);
}

void PathMaker::didShow() {
  battlefield::loadBattle(
      *this, context, setup,
      {.map = level.name(context.player.dict),
       .isOnline = level.isOnlineMap(),
       .findProblem = [this]() -> std::string {
         setup.paths = nullptr;  // the battle must search its paths, not use stored ones
         return {};
       },
       .steps = {[this] { battle = std::make_unique<battle::Battle>(std::move(setup)); },
                 [this] {
                   field = &add<battlefield::Field>(context, *battle);
                   field->isPaused = true, field->isCommanded = false;
                   // The field was added after the controls and would otherwise cover them.
                   controls.toFront();
                 },
                 [this] { field->run(0); }},
       .done =
           [this] {
             eachFrame([this](engine::Ms elapsed) { field->run(elapsed); });
             search();
           },
       .failed =
           [this](const std::string& problem) { app().log("paths: " + problem, engine::Level::warning); }});
}

void PathMaker::search() {
  const battle::LevelMap& map = battle->map().level();
  const bool isOnline = !level.map.empty();
  // The seed comes from the battle, because `setup` was moved into it and no longer holds usable
  // values.
  const battle::PathCacheFile paths =
      isOnline ? battle::prepareZonePaths(map, battle->setup().seed) : battle->eventPaths();
  const std::string name = "cache" + map.file->name;
  const auto& folders = app().ports().folders;
  const auto text = folders.caches / (name + ".txt");  // battles on this level read this file
  archive = folders.temporary / (name + ".zip");
  app().log(name + ": " + std::to_string(paths.paths.size()) + " ways");
  if (!engine::writeFile(text, battle::writePathCache(paths)))
    return app().log("Can't write " + text.string(), engine::Level::error);
  // Packing ends in a callback, so `archive` is a member that both the callback and `send` can
  // still read. If it fails, the state stays `loading` and the button ignores taps.
  app().archives.pack(*this, text, archive, [this](bool isWritten) {
    if (isWritten) return show(ready);
    app().log("Can't write " + archive.string(), engine::Level::error);
  });
}

void PathMaker::send() {
  // This also stops a second tap during an upload, when the state is `loading`, and after a
  // success, when it is `sent`.
  if (state != ready) return;
  // The kind is 3 for an online map, 2 for a packed mission and 1 for another mission. The map is
  // tested first, so `isPacked` has no effect on an online level.
  const int kind = !level.map.empty() ? 3 : level.isPacked ? 2 : 1;
  show(loading);
  context.server.sendPathCache(*this, archive, kind, [this](bool isTaken) {
    // A refusal brings back `ready`, so the same archive can be sent again without another search.
    show(isTaken ? sent : ready);
    if (!isTaken) add<kit::Hint>(context, "The server hasn't taken it: the log says why", 3000);
  });
}

void PathMaker::show(State newState) {
  state = newState;
  button->look.tint = newState == ready ? WAY_BLUE : newState == sent ? WAY_GREEN : RED;
}

}
