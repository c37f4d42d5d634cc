#include "kit/sounds.h"

#include <string>

namespace kit {

constexpr float EFFECT_VOLUME = 0.75f, MUSIC_VOLUME = 0.3f;
constexpr int TRACKS = 6;

static std::string fileOf(std::string_view name) {
  return std::string(name) + (name == "plane-loop" ? ".wav" : ".mp3");
}

Sounds::Sounds(engine::App& app, const store::Settings& settings) : Owner(app), settings(settings) {}

// Refuses a sound that has just begun, because playing it twice at once would only make it louder.
bool Sounds::accept(std::string_view name) {
  constexpr engine::Ms ECHO_TIME = 10;
  const bool hasJustBegun = name == last && app().now() - lastAt < ECHO_TIME;
  last = name, lastAt = app().now();
  return !hasJustBegun && settings.getSetting("nosound") != 1;
}

void Sounds::play(std::string_view name) {
  if (accept(name)) app().sounds.play(fileOf(name), EFFECT_VOLUME);
}
engine::Task Sounds::play(engine::Owner& owner, std::string_view name) {
  if (!accept(name)) return {};
  return app().sounds.play(owner, fileOf(name), EFFECT_VOLUME);
}
void Sounds::click() { play("buttons"); }

engine::Task Sounds::loop(engine::Owner& owner, std::string_view name, engine::Ms fade) {
  if (settings.getSetting("nosound") == 1) return {};
  return app().sounds.loop(owner, fileOf(name), EFFECT_VOLUME, fade);
}

void Sounds::playMusic() {
  stopMusic();
  if (settings.getSetting("nomusic") == 1) return;
  const int next = int(app().random.whole(1, TRACKS - 1));  // never the track that has just played
  track = next < track ? next : next + 1;
  tracks = app().sounds.stream(*this, "music" + std::to_string(track) + ".mp3", MUSIC_VOLUME,
                               [this] { playMusic(); });
}
void Sounds::stopMusic() {
  tracks.cancel();
  screenMusic.cancel();
}

engine::Task Sounds::loopMusic(engine::Owner& owner, std::string_view name, engine::Ms fade) {
  stopMusic();
  if (settings.getSetting("nomusic") == 1) return {};
  return screenMusic = app().sounds.loop(owner, fileOf(name), MUSIC_VOLUME, fade);
}

}
