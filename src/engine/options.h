// The options of the command line, and what else a game's main() tells run() (main_loop.h).
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>

#include "engine/app.h"

namespace engine {

struct GameOption {  // an option that only the game understands, see Options::parameters
  const char* name;
  bool hasValue;
  const char* help;  // lines for Options::help
};

struct Options {
  std::string name = "game", version = "1.0";  // set by the program; the name is also the window's title
  std::string icon;                            // set by the program: the window's icon, in assets/images
  bool headless = false;  // no window; runs as fast as possible, and each frame counts as 1/60 s
  // --speed N: while a headless run is connected to a server, its clock runs about N times as fast as real
  // time.
  double speed = 1;
  std::int64_t date = 0;  // --date WHEN: seconds since 1970 at the start of a headless run; 0: the real time
  int width = 0, height = 0;   // --size WxH, in pixels; 0: fits the desktop, or 1366 x 768 if headless
  int notch = 0;               // --notch N: width in pixels of a phone's notch, at the left and right side
  std::filesystem::path home;  // --home DIR: for saved games and downloads; empty: see findHome()
  std::filesystem::path resources;  // --resources DIR: holds assets/ and data/; empty: searched for
  std::filesystem::path drive;      // --drive FILE: a script that plays the game, see ui_script.h
  std::optional<std::uint64_t> seed;
  std::set<std::string, std::less<>> watch;  // --watch fps,grid,log,memory
  double profile = 0;                        // --profile SECONDS[,WHICH], see profiler.h; 0: off
  std::string profiled;
  // For the game: --start SCENE [k=v...]. `parameters` has the words after the scene, and each GameOption that
  // was given. One without a value has "1".
  std::string start;
  std::map<std::string, std::string> parameters;
  // Set by the program. run() calls `prepare` before it opens the window. `prepare` can start a thread that
  // loads data while the window opens.
  std::function<void(const Folders&, const Device&)> prepare;
  // Set by the program, for the step "follow" of UI scripts: the place that a lesson
  // wants the player to tap now.
  std::function<std::optional<Vec>(App&)> lessonTarget;
  std::string launchUrl;  // the link by which the game was opened
  std::string problem;    // why the options are invalid; empty: they are valid
  bool wantsHelp = false;
  std::string help;  // about all options

  static Options parse(int count, char** words, std::span<const GameOption>);
};

}
