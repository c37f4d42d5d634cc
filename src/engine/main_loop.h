// The main loop. A game's main() is:
//   int main(int count, char** words) {
//     auto options = engine::Options::parse(count, words, {});
//     return engine::run(options, [&](engine::App& app) { ... add scenes, go to the first ... });
//   }
#pragma once
#include <functional>

#include "engine/options.h"

namespace engine {

// Opens the devices, calls `build` once, runs frames until the game ends, and then ends the program. Returns
// the exit code only if the game doesn't start, or in a sanitizer build.
int run(const Options&, std::function<void(App&)> build);

}
