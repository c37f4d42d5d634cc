// Sound effects and music. The setting `nosound` turns off the effects, `nomusic` the music.
#pragma once
#include "engine/app.h"
#include "store/settings.h"

namespace kit {

class Sounds : public engine::Owner {
 public:
  Sounds(engine::App&, const store::Settings&);

  void play(std::string_view name);  // once: "coins", "pin", "loading" ... An unknown name plays nothing
  // The sound fades out as soon as the task is cancelled or the owner is removed.
  engine::Task play(engine::Owner&, std::string_view name);
  void click();
  // Repeats a sound until the task is cancelled or the owner is removed. `fade`: time in which the
  // sound gets to its full volume.
  engine::Task loop(engine::Owner&, std::string_view name, engine::Ms fade = 500);

  // Keeps playing six tracks in random order, never one twice in a row. Another call skips to the next one.
  void playMusic();
  void stopMusic();
  bool isPlayingTracks() const { return tracks.active(); }
  // Replaces the tracks by the music of one screen, at the same volume. playMusic() returns to the tracks.
  engine::Task loopMusic(engine::Owner&, std::string_view name, engine::Ms fade = 500);

 private:
  bool accept(std::string_view name);  // remembers the sound; false: don't play it

  const store::Settings& settings;
  engine::Task tracks, screenMusic;
  std::string last;  // the sound of the last call of play(); `lastAt`: the time of that call
  engine::Ms lastAt = 0;
  int track = 1;
};

}
