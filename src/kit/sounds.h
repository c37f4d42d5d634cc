// Effects, clicks and background music. The settings `nosound` and `nomusic` turn them off.
#pragma once
#include "engine/app.h"
#include "store/settings.h"

namespace kit {

class Sounds : public engine::Owner {
 public:
  Sounds(engine::App&, const store::Settings&);

  void play(std::string_view name);  // once: "coins", "pin", "loading" ... An unknown name plays nothing
  // The sound stops early if the task is cancelled or its owner is removed.
  engine::Task play(engine::Owner&, std::string_view name);
  void click();
  // Repeats a sound with soft transitions, until the task is cancelled or its owner is removed.
  engine::Task loop(engine::Owner&, std::string_view name, engine::Ms fade = 500);

  // Plays six tracks in random order, never the same twice in a row. Another call skips to the next track.
  void playMusic();
  void stopMusic();
  bool isPlayingTracks() const { return music.active(); }
  // Replaces the tracks by the music of one screen, at the same volume. playMusic() returns to the tracks.
  engine::Task loopMusic(engine::Owner&, std::string_view name, engine::Ms fade = 500);

 private:
  bool isEcho(std::string_view name);

  const store::Settings& settings;
  engine::Task music, own;  // the tracks, and the music of one screen
  std::string last;         // name and time of the last sound, to skip repetitions
  engine::Ms lastAt = 0;
  int track = 1;
};

}
