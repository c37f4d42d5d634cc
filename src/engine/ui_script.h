// A drive file plays the game without hands: it taps, types and looks, and ends the program with exit code 1 where the
// game isn't where the file expects it.
//
// One step a line, "#" begins a comment; coordinates in logical units:
//   wait SECONDS
//   tap X Y
//   drag X1 Y1 X2 Y2 SECONDS
//   wheel X Y STEPS                  turned towards the player: more than 0
//   key NAME                         one key; "back" is that of a phone, or Escape
//   type TEXT
//   shot FILE.png
//   expect SCENE                     ends with exit code 1 when the present scene has another name
//   await SCENE SECONDS              goes on when it is shown; ends with exit code 1 when it doesn't come
//   follow [SCENE] SECONDS           taps what the lessons point at: for so long, or like await until SCENE comes
//   stray SECONDS [LEAST MOST]       taps and drags at random, with 0.3 to 1.2 seconds or such a pause between them
//   quit
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/app.h"
#include "engine/devices.h"
#include "engine/options.h"

namespace engine {

class UiScript {
 public:
  UiScript(const Options&, App&, GlScreen&);
  void step();  // called before every frame; does steps until one takes time

 private:
  void add(std::string line);
  void fail(std::string why);
  bool act(const std::string& text);  // false: it makes no sense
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
  std::vector<std::pair<int, std::string>> steps;  // with their lines
  int lines = 0;
  bool isTyped = false;  // steps are read as they come, and the game's time stands still until then
  std::size_t at = 0;
  std::vector<InputEvent> gestures;  // one a frame
  Ms until = 0;
  std::string awaited;  // a scene
  std::function<std::optional<Vec>(App&)> lessonTarget;
  std::optional<Vec> shown;  // by a lesson
  Ms shownSince = 0;
  Random chance;  // of its own: the game's chances stay as they are
  Ms nextStray = 0;
  double leastPause = 300, mostPause = 1200;
  bool follows = false, strays = false, hasFailed = false;
};

}
