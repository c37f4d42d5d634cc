// The main loop. A game's main() is:
//   int main(int count, char** words) {
//     auto options = engine::Options::parse(count, words);
//     return engine::run(options, [&](engine::App& app) { ... add scenes, go to the first ... });
//   }
#pragma once
#include <functional>

#include "engine/options.h"

namespace engine {

// Opens the devices, calls `build` once, then runs frames until the game ends. Returns the exit code, or
// ends the program with it.
int run(const Options&, std::function<void(App&)> build);

}
