#include "engine/sounds.h"

#include <algorithm>
#include <array>
#include <set>

#include "engine/app_internals.h"
#include "engine/sound_mixer.h"

namespace engine {

namespace {
constexpr int MUSIC = 0;  // this channel is streamed, the others play from memory
constexpr int CHANNELS = int(SoundMixer::COUNT);

struct Playing : TaskState {  // a sound that belongs to an owner and ends with it
  Playing(App& app, int channel, Ms fadeOut) : app(app), channel(channel), fadeOut(fadeOut) {}
  void release() override {
    timer.cancel();
    if (over) return;
    over = true;
    app.ports().speaker.stop(channel, fadeOut);
    silentFrom = app.now() + fadeOut;
  }
  App& app;
  int channel;
  Ms fadeOut, silentFrom = 0;
  bool over = false;  // was stopped, or has been played to its end
  Task timer;
};
}

struct Sounds::Inner {
  App& app;
  struct Channel {
    Ms until = 0;  // when the current sound ends; only for sounds without an owner
    std::shared_ptr<Playing> playing;
  };
  std::array<Channel, CHANNELS> channels{};
  std::set<std::string, std::less<>> unknown{};

  int freeChannel() const {
    for (int i = 1; i < CHANNELS; ++i) {
      const Channel& c = channels[std::size_t(i)];
      if (c.until <= app.now() &&
          (!c.playing || (!c.playing->active() && c.playing->silentFrom <= app.now())))
        return i;
    }
    return -1;
  }

  Ms start(int channel, std::string_view name, float volume, bool loop, Ms fadeIn) {
    const Ms length = app.ports().speaker.start(channel, name, volume, loop, fadeIn);
    if (length <= 0 && unknown.emplace(name).second)
      app.log("Failed to find sound: " + std::string(name), Level::error);
    return length;
  }

  std::shared_ptr<Playing> hold(Owner& owner, int channel, Ms fadeOut) {
    auto playing = std::make_shared<Playing>(app, channel, fadeOut);
    playing->attach(owner);
    return channels[std::size_t(channel)].playing = playing;
  }

  Task once(Owner& owner, int channel, std::string_view name, float volume, Ms fadeOut,
            std::function<void()> ended = {}) {
    const Ms length = channel < 0 ? 0 : start(channel, name, volume, false, 0);
    if (length <= 0) return {};
    auto playing = hold(owner, channel, fadeOut);
    playing->timer = owner.after(length, [playing, ended = std::move(ended)] {
      playing->over = true;
      playing->end();
      if (ended) ended();
    });
    return Task(playing);
  }
};

Sounds::Sounds(App& app) : inner(std::make_unique<Inner>(Inner{app})) {}
Sounds::~Sounds() {
  for (auto& channel : inner->channels)
    if (channel.playing) channel.playing->end();
}

void Sounds::play(std::string_view name, float volume) {
  const int channel = inner->freeChannel();
  if (channel > 0)
    inner->channels[std::size_t(channel)].until =
        inner->app.now() + inner->start(channel, name, volume, false, 0);
}

Task Sounds::play(Owner& owner, std::string_view name, float volume) {
  return inner->once(owner, inner->freeChannel(), name, volume, 500);
}

Task Sounds::loop(Owner& owner, std::string_view name, float volume, Ms fadeIn, Ms fadeOut) {
  const int channel = inner->freeChannel();
  if (channel < 0 || inner->start(channel, name, volume, true, fadeIn) <= 0) return {};
  return Task(inner->hold(owner, channel, fadeOut));
}

Task Sounds::stream(Owner& owner, std::string_view name, float volume, std::function<void()> ended) {
  if (auto before = inner->channels[MUSIC].playing) before->end();
  return inner->once(owner, MUSIC, name, volume, 300, std::move(ended));
}

}
