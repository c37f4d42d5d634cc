/*
 * Reads the command line, then gives the engine two callbacks: one starts loading the startup data
 * on another thread, the other waits for that data and builds the game from it. Bad option values
 * go into options.problem before the engine runs. The callbacks and the thread use locals of
 * main() by reference, so these must live until engine::run() returns.
 */
#include <locale.h>

#include <future>
#include <iostream>

#include "app/game.h"
#include "app/lesson_target.h"
#include "core/constants.h"
#include "core/start_options.h"
#include "store/sqlite.h"

constexpr engine::GameOption OPTIONS[]{
    {"edition", true, "  --edition 1|2|3      1 Soviet, 2 German, 3 American (default)\n"},
    {"server", true,
     "  --server FILE        plays on the server that wrote FILE, its access.json. Without it, you play alone\n"},
    {"developer", false,
     "  --developer          battles with a test army, and other helpers for developers\n"},
};

int main(int count, char** words) {
  auto options = engine::Options::parse(count, words, OPTIONS);
  options.name = core::APP_NAME;
  options.version = core::APP_VERSION;
  options.icon = "basescene/champion-icon.png";
  options.lessonTarget = app::lessonTarget;
  const core::StartOptions given(options.parameters);
  if (const std::string edition = given.text("edition");
      !edition.empty() && edition != "1" && edition != "2" && edition != "3")
    options.problem = "--edition is 1, 2 or 3";
  if (const std::string server = given.text("server"); !server.empty() && !net::readAccess(server)) {
    // With an error code, exists() doesn't throw: a path that can't be examined ends in the
    // message below.
    std::error_code error;
    options.problem = std::filesystem::exists(server, error)
                          ? server + " names no server. It should be the access.json that one wrote"
                          : "There is no file " + server;
  }
  std::future<app::StartupData> startupData;
  options.prepare = [&](const engine::Folders& folders, const engine::Device& device) {
    // `folders` and `device` are copied because the thread may still run when this callback has
    // returned. The uselocale() below changes the locale of this thread alone.
    startupData = std::async(std::launch::async, [&, folders, device] {
      // Meanwhile SDL opens the window, and switches the whole program to the desktop's locale for a moment.
      // Where people write 0,75, the game would then read 0.75 as 0.
      uselocale(newlocale(LC_ALL_MASK, "C", nullptr));
      return app::StartupData(folders, device, options);
    });
  };
  const int code = engine::run(options, [&](engine::App& engine) {
    try {
      // get() waits for the thread and throws again here what was thrown there, so a failed load
      // is handled like a failed constructor.
      engine.keep(std::make_shared<app::Game>(engine, options, startupData.get()));
    } catch (const std::exception& error) {  // reported to the server at the next successful start
      net::ErrorLog(engine).write(error.what(), "while the game was starting");
      const auto* reason = dynamic_cast<const store::DatabaseError*>(&error);
      if (reason && reason->isFull) throw std::runtime_error("the disk has no room for a saved game");
      throw;
    }
  });
  if (options.wantsHelp) std::cout << app::Game::scenesHelp();
  return code;
}
