// The loading screen. For each step of the loading work, a steel plate flies in; then the step runs. Add the
// loading screen to the stage if it shall cover all scenes.
//   auto& loader = app.stage().add<kit::LoadingScreen>(context);
//   loader.show();
//   loader.run({[&] { level(); }, [&] { units(); }}, [&] { loader.hide(true); });
#pragma once
#include "kit/context.h"

namespace kit {

// Sent on the app's event bus by loading screens, before the first step and after the last one.
struct Loading {
  enum Phase { began, ended } phase;
};

class LoadingScreen : public Group {
 public:
  // Invisible until show(). `isTitled`: with the text "LOADING".
  LoadingScreen(Parent, Context&, bool isTitled = true);
  ~LoadingScreen() override;  // frees pictures that nothing uses any more

  void show();  // shows the screen without plates, in front of the parent's other nodes
  // Lets a plate fly in before each step, and calls `done` after the last step. If there are no steps, six
  // plates fly in. Sends Loading at the start and at the end. If an earlier run() hasn't ended, stops it
  // first.
  void run(std::vector<std::function<void()>> steps, std::function<void()> done);
  void showPlates();               // shows all plates at once, and runs no steps
  void stop();                     // runs no further steps, and doesn't call `done`
  void hide(bool remove = false);  // lets the plates fly apart, then deletes this object if `remove` is true

  Group& middle() { return *hexagon; }  // callers may add their own content

 private:
  void flyPlate(std::size_t number);
  void runStep(std::size_t number);
  float sideShift() const;
  Context& context;
  Group *background, *hexagon;
  engine::Sprite* cannon;
  std::vector<Group*> plates;
  std::vector<std::function<void()>> steps;
  std::function<void()> done;
  engine::Task waiting;  // the pause before the next step or the next plate
};

}
