// Effects, clicks and background music, as the player's
// two switches allow (settings `nosound` and `nomusic`).
#pragma once
#include "engine/app.h"
#include "store/settings.h"

namespace kit {

class Sounds : public engine::Owner {
 public:
  Sounds(engine::App&, const store::Settings&);

  void play(std::string_view name);  // once: "coins", "pin", "loading" ... An unknown name is silence
  engine::Task play(engine::Owner&, std::string_view name);  // it may end before: with the task or its owner
  void click();                                              // of nearly every control
  // Endless, with soft ends; stops when the task is cancelled or its owner goes.
  engine::Task loop(engine::Owner&, std::string_view name, engine::Ms fade = 500);

  // Six tracks in random order, never one twice in a row. `playMusic` goes on to another track.
  void playMusic();
  void stopMusic();
  bool isPlayingTracks() const { return music.active(); }
  // Music of one screen instead of the tracks, as loud as they are. Who ends it plays them again.
  engine::Task loopMusic(engine::Owner&, std::string_view name, engine::Ms fade = 500);

 private:
  bool isEcho(std::string_view name);

  const store::Settings& settings;
  engine::Task music, own;  // tracks, that of one screen
  std::string last;         // sound, and its moment
  engine::Ms lastAt = 0;
  int track = 1;
};

}
