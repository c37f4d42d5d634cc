// Plays sounds and music, named by their path below assets/sounds/: "coins.mp3". If the name is unknown or no
// channel is free, nothing is heard.
#pragma once
#include <functional>
#include <memory>
#include <string_view>

#include "engine/owner.h"

namespace engine {

class Sounds {
 public:
  explicit Sounds(App&);
  ~Sounds();
  void play(std::string_view name, float volume = 0.75f);  // once, to its end
  Task play(Owner&, std::string_view name, float volume);
  // Plays the sound again and again. It fades out when it is cancelled or its owner ends.
  Task loop(Owner&, std::string_view name, float volume = 0.75f, Ms fadeIn = 500, Ms fadeOut = 500);
  // Plays music once. `ended` is called at the end of the track, but not if the music is stopped before.
  Task stream(Owner&, std::string_view name, float volume, std::function<void()> ended);

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
