// Plays a UI script: a file that taps, types and checks the game without a player. The program ends with exit
// code 1 if the game isn't where the script expects it.
//
// One step a line; a line that begins with "#" is a comment. The unit of X and Y: 1/768 of the screen's height.
//   wait SECONDS
//   tap X Y
//   drag X1 Y1 X2 Y2 SECONDS
//   wheel X Y STEPS                  above 0: scrolls towards the end of a list
//   key NAME                         one key; "back" is that of a phone, or Escape
//   type TEXT
//   shot FILE.png
//   expect SCENE                     ends with exit code 1 when the current scene has another name
//   await SCENE SECONDS              waits until the scene is shown; ends with exit code 1 if it doesn't come
//   follow [SCENE] SECONDS           taps what the lessons point at; with SCENE, it also awaits this scene
//   stray SECONDS [LEAST MOST]       taps and drags at random, with pauses of 0.3 to 1.2 seconds or as given
//   quit                             also happens after the last step
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/app.h"
#include "engine/gl_screen.h"
#include "engine/options.h"

namespace engine {

class UiScript {
 public:
  UiScript(const Options&, App&, GlScreen&);
  void step();  // called before every frame; begins at most one step of the script

 private:
  void add(std::string line);
  void fail(std::string why);
  bool act(const std::string& text);  // false: an invalid step
  bool gesture(const std::string& word, std::istringstream&);
  bool judge(const std::string& word, std::istringstream&);
  void follow();
  void stray();
  bool isInPicture(Vec) const;
  void touch(Touch::Phase, Vec at);
  void tap(Vec at);
  void drag(Vec from, Vec to, int frames);

  App& app;
  GlScreen& screen;
  std::vector<std::pair<int, std::string>> steps;  // with their line numbers
  int lines = 0;
  // Steps come from standard input. While the script waits for a line, the game draws no frames.
  bool isTyped = false;
  std::size_t at = 0;
  std::vector<InputEvent> gestures;  // each frame feeds the first one to the game
  Ms until = 0;
  std::string awaited;  // name of the awaited scene
  std::function<std::optional<Vec>(App&)> lessonTarget;
  std::optional<Vec> shown;  // place that a lesson points at
  Ms shownSince = 0;
  Random chance;  // its own random numbers, so that those of the game don't change
  Ms nextStray = 0;
  double leastPause = 300, mostPause = 1200;
  bool follows = false, strays = false, hasFailed = false;
};

}
