#include <iostream>

#include "app/game.h"

int main(int count, char** words) {
  const auto options = engine::Options::parse(count, words);
  const int code = engine::run(
      options, [&](engine::App& engine) { engine.keep(std::make_shared<app::Game>(engine, options)); });
  if (options.wantsHelp) std::cout << app::Game::scenesHelp();
  return code;
}
