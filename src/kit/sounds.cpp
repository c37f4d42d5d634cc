#include "kit/sounds.h"

#include <string>

namespace kit {

constexpr float EFFECTS = 0.75f, MUSIC = 0.3f;
constexpr int TRACKS = 6;

static std::string file(std::string_view name) {
  return std::string(name) + (name == "plane-loop" ? ".wav" : ".mp3");
}

Sounds::Sounds(engine::App& app, const store::Settings& settings) : Owner(app), settings(settings) {}

// Whether the same sound has just begun. Playing the sound twice at once would only make it louder.
bool Sounds::isEcho(std::string_view name) {
  constexpr engine::Ms AT_ONCE = 10;
  const bool is = name == last && app().now() - lastAt < AT_ONCE;
  last = name, lastAt = app().now();
  return is;
}

void Sounds::play(std::string_view name) {
  if (!isEcho(name) && settings.getSetting("nosound") != 1) app().sounds.play(file(name), EFFECTS);
}
engine::Task Sounds::play(engine::Owner& owner, std::string_view name) {
  if (isEcho(name) || settings.getSetting("nosound") == 1) return {};
  return app().sounds.play(owner, file(name), EFFECTS);
}
void Sounds::click() { play("buttons"); }

engine::Task Sounds::loop(engine::Owner& owner, std::string_view name, engine::Ms fade) {
  if (settings.getSetting("nosound") == 1) return {};
  return app().sounds.loop(owner, file(name), EFFECTS, fade);
}

void Sounds::playMusic() {
  stopMusic();
  if (settings.getSetting("nomusic") == 1) return;
  const int next = int(app().random.whole(1, TRACKS - 1));  // never the track that has just played
  track = next < track ? next : next + 1;
  music =
      app().sounds.stream(*this, "music" + std::to_string(track) + ".mp3", MUSIC, [this] { playMusic(); });
}
void Sounds::stopMusic() {
  music.cancel();
  own.cancel();
}

engine::Task Sounds::loopMusic(engine::Owner& owner, std::string_view name, engine::Ms fade) {
  stopMusic();
  if (settings.getSetting("nomusic") == 1) return {};
  return own = app().sounds.loop(owner, file(name), MUSIC, fade);
}

}
