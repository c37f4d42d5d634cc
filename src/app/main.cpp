#include "app/game.h"

int main(int count, char** words) {
  const auto options = engine::Options::parse(count, words);
  return engine::run(options, [&](engine::App& engine) { engine.keep(std::make_shared<app::Game>(engine, options)); });
}
