// Hides a scene while it is built: six plates fly in and lock round a hexagon in which a cannon fires; after
// each plate one piece of work is done. Lies on the stage above all scenes.
//   auto& loader = app.stage().add<kit::LoadingScreen>(context);
//   loader.show();
//   loader.run({[&] { level(); }, [&] { units(); }}, [&] { loader.hide(true); });
#pragma once
#include "kit/context.h"

namespace kit {

class LoadingScreen : public Group {
 public:
  // Invisible at first. `isTitled`: says that something is loaded.
  LoadingScreen(Parent, Context&, bool isTitled = true);
  ~LoadingScreen() override;  // its pictures and those of the screen before it give back their memory

  void show();  // on top of everything, at once
  // One to six steps; none: all six plates without work. Each step runs after its plate has locked, the next
  // plate flies when the step is done. LoadScene events frame the run. A new run abandons the present one.
  void run(std::vector<std::function<void()>> steps, std::function<void()> done);
  void stand();                    // at once, with all plates in their places and nothing to do
  void stop();                     // halts for good: no further step, no `done`
  void hide(bool remove = false);  // stops and flies apart, 600 ms; without `remove` it can be shown again

  Group& middle() { return *hexagon; }  // on which others may write while the plates stand

 private:
  void step(std::size_t number);
  void landed(std::size_t number);
  float widen() const;
  Context& context;
  Group *background, *hexagon;
  engine::Sprite* cannon;
  std::vector<Group*> plates;  // each with the mark of the player's country
  std::vector<std::function<void()>> steps;
  std::function<void()> done;
  engine::Task waiting;  // the hold after a landing, or the pause before the next step
};

}
