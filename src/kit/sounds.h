// Effects, clicks and background music, as the player's
// two switches allow (settings `nosound` and `nomusic`).
#pragma once
#include "engine/app.h"
#include "store/settings.h"

namespace kit {

class Sounds : public engine::Owner {
 public:
  Sounds(engine::App&, const store::Settings&);

  void play(std::string_view name);  // once: "coins", "pin", "loading" ... An unknown name plays nothing
  // Cancelling the task, or the end of its owner, stops it early.
  engine::Task play(engine::Owner&, std::string_view name);
  void click();  // the sound of nearly every control
  // Plays a sound without end, with soft transitions, until the task is cancelled or its owner ends.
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
  std::string last;         // the last sound and its time, to detect echoes
  engine::Ms lastAt = 0;
  int track = 1;
};

}
