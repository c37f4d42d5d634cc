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
  // Invisible until show(). `isTitled`: with the text "LOADING".
  LoadingScreen(Parent, Context&, bool isTitled = true);
  ~LoadingScreen() override;  // frees the memory of its pictures and of the previous screen's

  void show();  // without animation, above everything
  // Takes up to six steps; without any, all six plates fly without work. Each step runs after its plate has
  // locked, and the next plate flies when it is done. LoadScene is sent before and after. Another run()
  // replaces the current one.
  void run(std::vector<std::function<void()>> steps, std::function<void()> done);
  void stand();                    // shows all plates at their places, without animation and work
  void stop();                     // no further steps, and `done` is not called
  void hide(bool remove = false);  // stops and flies apart in 600 ms; without `remove` it can be shown again

  Group& middle() { return *hexagon; }  // a place for other content while the plates stand still

 private:
  void step(std::size_t number);
  void landed(std::size_t number);
  float widen() const;
  Context& context;
  Group *background, *hexagon;
  engine::Sprite* cannon;
  std::vector<Group*> plates;  // each shows the emblem of the player's country
  std::vector<std::function<void()>> steps;
  std::function<void()> done;
  engine::Task waiting;  // pauses after a landing and before the next step
};

}
