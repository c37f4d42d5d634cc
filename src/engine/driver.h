// The main loop, and driving a program from outside. A game's main() is:
//   int main(int count, char** words) {
//     auto options = engine::Options::parse(count, words);
//     return engine::run(options, [&](engine::App& app) { ... add scenes, go to the first ... });
//   }
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "engine/app.h"

namespace engine {

struct Options {
  std::string name = "game", version = "1.0";  // set by the program: window title, folder for its files
  bool headless = false;  // no window; the clock advances 1/60 s per frame as fast as the machine can
  double speed = 1;       // --speed N: without a window, while others are to answer: times the wall's clock
  std::int64_t date = 0;  // --date WHEN: what the calendar says at the start of a headless run; 0: today's
  int width = 0, height = 0;        // --size WxH, in pixels; 0: 1366 x 768
  int notch = 0;                    // --notch N: pixels at the sides that a phone would hide
  std::filesystem::path home;       // --home DIR: all that the game writes lies there
  std::filesystem::path resources;  // holds assets/ and data/; found by itself when empty
  std::filesystem::path drive;      // --drive FILE: steps, see below
  std::optional<std::uint64_t> seed;
  std::set<std::string, std::less<>> watch;  // --watch fps,grid,log,memory
  double profile = 0;                        // --profile SECONDS[,WHICH]; 0: off
  std::string profiled;
  // Handed on to the game.
  int edition = 0;               // 0: not given
  std::string start;             // --start SCENE [k=v...]
  std::filesystem::path server;  // --server FILE
  std::map<std::string, std::string> parameters;
  bool developer = false;  // --developer
  // Set by the program, called before the screen opens, which takes a while: time to begin to read on a
  // thread.
  std::function<void(const Folders&, const Device&)> prepare;
  // Where a lesson wants the player to tap now. Set by the program, asked by the step "follow".
  std::function<std::optional<Vec>(App&)> pointedAt;
  std::string launchUrl;  // the link by which the game was opened
  std::string problem;    // set: the words make no sense; run() says so and ends
  bool wantsHelp = false;

  static Options parse(int count, char** words);
  static std::string help();
};

// Steps of a drive file, one a line, "#" begins a comment; coordinates in logical units:
//   wait SECONDS                     tap X Y                    drag X1 Y1 X2 Y2 SECONDS
//   key NAME                         type TEXT                  shot FILE.png
//   expect SCENE                     ends with exit code 1 when the present scene has another name
//   await SCENE SECONDS              goes on when it is shown; ends with exit code 1 when it doesn't come
//   follow [SCENE] SECONDS           taps what the lessons point at: for so long, or like await until SCENE
//   comes                            stray SECONDS                    taps and drags at random
//   quit
// Makes the ports, calls `build` once, then runs frames until the game ends. Returns the exit code, or ends
// the program with it.
int run(const Options&, std::function<void(App&)> build);

}
