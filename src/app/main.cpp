#include <future>
#include <iostream>

#include "app/game.h"
#include "app/lesson_target.h"
#include "core/constants.h"
#include "store/sqlite.h"

int main(int count, char** words) {
  auto options = engine::Options::parse(count, words);
  options.name = core::APP_NAME;
  options.version = core::APP_VERSION;
  options.icon = "basescene/champion-icon.png";
  options.lessonTarget = app::lessonTarget;
  if (!options.server.empty() && !net::readAccess(options.server)) {
    std::cerr << options.server.string()
              << " names no server. It should be the access.json that one wrote.\n";
    return 1;
  }
  std::future<app::StartupData> startupData;
  options.prepare = [&](const engine::Folders& folders, const engine::Device& device) {
    startupData = std::async(std::launch::async,
                             [&, folders, device] { return app::StartupData(folders, device, options); });
  };
  const int code = engine::run(options, [&](engine::App& engine) {
    try {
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
