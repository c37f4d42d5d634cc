// One running game. The engine's services are members of App, not globals, so a process can run two games.
//
// App::frame() handles in this order: system events; keys and touches; answers from outside (HTTP, archives,
// app store, phone); tweens, the oldest first; sprites; timers, by due time; listeners of eachFrame(), the
// oldest first; a change of the scene. Then it frees removed objects and draws the screen.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/archives.h"
#include "engine/http.h"
#include "engine/input.h"
#include "engine/pictures.h"
#include "engine/ports.h"
#include "engine/random.h"
#include "engine/scenes.h"
#include "engine/sounds.h"

namespace engine {

// App sends these events on its bus. Between Suspended and Resumed, App::now() stands still.
struct Suspended {};
struct Resumed {
  Ms away;
};
struct WindowLeft {};    // the window has lost the focus, but may still be visible
struct WindowHidden {};  // a desktop's window was minimised
struct WindowShown {};

class Stage : public Group {  // what is added here lies above every scene and survives a scene change
 public:
  Stage(Parent parent, Vec size, Insets safe) : Group(parent), width(size.x), height(size.y), safe(safe) {}
  float width, height;  // height is SCREEN_HEIGHT
  Insets safe;          // strips that a notch or rounded corners may hide
  Vec centre() const { return {width / 2, height / 2}; }
};

class App {
 public:
  explicit App(Ports);
  ~App();
  App(const App&) = delete;
  App& operator=(const App&) = delete;

  void feed(const InputEvent&);  // handled in the next frame
  bool frame();                  // false: the game has ended
  void quit(int code = 0);
  // Keeps the game's own objects alive. They are destroyed after the last scene and before the engine.
  void keep(std::shared_ptr<void> game);

  Stage& stage() const;
  const Ports& ports() const { return outside; }
  Ms now() const;  // the clock of tweens and timers, which stops while the app is suspended

  void log(std::string_view line, Level = Level::info,
           std::source_location = std::source_location::current()) const;
  // The function is called for each exception that a callback of the game throws. The exception is logged in
  // any case, and the game goes on.
  void onFault(std::function<void(const std::string& what, const std::string& trace)>);

 private:
  // The order of the members is the order in which they are created: the services at the end use `outside` and `inner`.
  Ports outside;

 public:
  struct Inner;
  Inner& internals() const { return *inner; }  // only for the engine's own sources

 private:
  std::unique_ptr<Inner> inner;

 public:
  Bus bus;
  Random random;
  Input input;
  Pictures pictures;
  Sounds sounds;
  Http http;
  Archives archives;
  Scenes scenes;
};

}
