#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <mutex>
#include <optional>
#include <span>

#include "engine/devices.h"
#include "engine/peak_limiter.h"
#include "engine/sound_mixer.h"
#include "engine/thread_pool.h"

namespace engine {

static std::filesystem::path soundFile(const Folders& folders, std::string_view name) {
  constexpr std::string_view ROOT = "assets/sounds/";
  if (name.starts_with('/')) return name;
  if (name.starts_with(ROOT)) name.remove_prefix(ROOT.size());
  return folders.find(std::string(ROOT).append(name));
}

Ms SilentSpeaker::start(int, std::string_view file, float, bool, Ms) {
  const auto known = lengths.find(file);
  const Ms length = known != lengths.end()
                        ? known->second
                        : lengths[std::string(file)] = soundLength(soundFile(folders, file));
  if (length > 0) played.emplace_back(file);
  return length;
}

namespace {
// Bytes. Larger files are music and background sounds.
constexpr std::uintmax_t SHORT = 1 << 18;

class Mixer : public Speaker {
 public:
  Mixer(Folders where, Log& log) : folders(std::move(where)), log(log) {
    open();
    SDL_AddEventWatch(&noticeLoss, this);
    // Decodes short sounds in advance, so that the game doesn't stutter when one starts. For long sounds,
    // computes only the length, which also brings their files into the system's cache.
    std::error_code error;
    std::multimap<std::uintmax_t, std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(folders.resources / "assets/sounds", error))
      if (entry.is_regular_file(error))
        files.emplace(entry.file_size(error), entry.path().filename().string());
    for (const auto& [size, name] : files)
      loader.add([this, name, isLong = size > SHORT] {
        if (isLong)
          lengthOf(name);
        else
          load(name);
      });
  }
  ~Mixer() override {
    loader.stop();
    SDL_DelEventWatch(&noticeLoss, this);
    Mix_HaltMusic();
    if (music) Mix_FreeMusic(music);
    close();
  }

  Ms start(int channel, std::string_view file, float volume, bool loop, Ms fadeIn) override {
    const float loud = std::clamp(volume, 0.f, 1.f);
    if (channel == 0) {
      std::lock_guard alone(library);
      Mix_HaltMusic();  // otherwise Mix_FreeMusic() waits until the music has faded out
      if (music) Mix_FreeMusic(music);
      if (isLost && Clock::now() >= nextLook) {
        close();
        open();
      }
      music = Mix_LoadMUS(soundFile(folders, file).c_str());
      if (!music) return 0;
      Mix_VolumeMusic(int(loud * MIX_MAX_VOLUME));
      Mix_FadeInMusic(music, loop ? -1 : 1, int(fadeIn));
      return lengthOf(file);
    }
    const std::size_t voice = std::size_t(channel);
    const int turn = ++turns[voice];
    const std::string name(file);
    if (loop && !find(name)) {  // `loader` decodes the sound in the background, then starts it
      loader.add([=, this] {
        const Sound sound = load(name);
        std::lock_guard lock(mutex);
        if (turns[voice] == turn) mixer.start(voice, sound.recording, loud, loop, fadeIn);
      });
      return lengthOf(name);
    }
    const Sound sound = load(name);
    mixer.start(voice, sound.recording, loud, loop, fadeIn);
    return sound.length;
  }

  void stop(int channel, Ms fadeOut) override {
    if (channel == 0) return void(Mix_FadeOutMusic(int(fadeOut)));
    std::lock_guard lock(mutex);
    ++turns[std::size_t(channel)];  // a sound that is still loading doesn't start any more
    mixer.stop(std::size_t(channel), fadeOut);
  }

  void pause(bool now) override {
    isPaused = now;
    if (now)
      Mix_PauseMusic();
    else
      Mix_ResumeMusic();
  }

 private:
  struct Sound {
    std::shared_ptr<const Recording> recording;  // none: the file is missing, or not a sound
    Ms length = 0;
  };

  // While there is no sound device, SDL's dummy plays silently. Later music looks for a device again, because
  // the system's sound server may have started late, or anew. This stops the game for 50 ms or more, so it
  // happens at most once a minute.
  void open() {
    for (const bool isDummy : {false, true}) {
      isLost = isDummy;
      if (isDummy) SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
      const bool hasDriver = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
      // Floating point samples, because integers would be clipped before the limiter sees the peaks.
      const bool isOpen = hasDriver && Mix_OpenAudioDevice(44100, AUDIO_F32SYS, 2, 1024, nullptr, 0) == 0;
      if (isDummy) SDL_ResetHint(SDL_HINT_AUDIODRIVER);
      if (isOpen) break;
      // Without a driver, this would release the events of the window, and the player couldn't type.
      if (hasDriver) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    if (isLost) {
      log.write(Level::info, "No sound device: playing silently");
      nextLook = Clock::now() + std::chrono::minutes(1);
    }
    Mix_AllocateChannels(0);  // SDL plays the music, `mixer` all other sounds
    Mix_SetPostMix(
        [](void* mixer, Uint8* sound, int bytes) {
          const std::span stereo(reinterpret_cast<float*>(sound), std::size_t(bytes) / sizeof(float));
          Mixer& self = *static_cast<Mixer*>(mixer);
          if (!self.isPaused) self.mixer.mix(stereo);
          self.limiter.apply(stereo);
        },
        this);
  }
  static int noticeLoss(void* mixer, SDL_Event* event) {
    if (event->type == SDL_AUDIODEVICEREMOVED && event->adevice.which)  // 0: one that isn't open
      static_cast<Mixer*>(mixer)->isLost = true;
    return 0;
  }
  static void close() {
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
  }

  Sound load(const std::string& name) {
    if (const auto ready = find(name)) return *ready;
    std::lock_guard alone(library);
    if (const auto ready = find(name)) return *ready;  // another thread has just loaded it
    const auto path = soundFile(folders, name);
    Sound sound;
    if (Mix_Chunk* chunk = Mix_LoadWAV(path.c_str())) {
      sound = {std::make_shared<Recording>(
                   std::span(reinterpret_cast<const float*>(chunk->abuf), chunk->alen / sizeof(float))),
               soundLength(path)};
      Mix_FreeChunk(chunk);
    }
    std::error_code error;
    if (std::filesystem::file_size(path, error) > SHORT && !error) return sound;  // long sounds aren't kept
    std::lock_guard lock(mutex);
    return sounds[name] = sound;
  }
  Ms lengthOf(std::string_view name) {
    const std::string path = soundFile(folders, name);
    {
      std::lock_guard lock(mutex);
      if (const auto known = lengths.find(path); known != lengths.end()) return known->second;
    }
    const Ms length = soundLength(path);
    std::lock_guard lock(mutex);
    return lengths[path] = length;
  }
  std::optional<Sound> find(const std::string& name) {
    std::lock_guard lock(mutex);
    const auto found = sounds.find(name);
    return found == sounds.end() ? std::nullopt : std::optional(found->second);
  }

  const Folders folders;
  Log& log;
  std::atomic_bool isLost = false;  // the sound device
  using Clock = std::chrono::steady_clock;
  Clock::time_point nextLook;  // when to look for a device again, if there was none
  std::mutex library;          // locked while SDL loads a file
  // Guards `sounds` and `lengths`. It isn't locked while a file is decoded, so loaded sounds play at once.
  std::mutex mutex;
  std::map<std::string, Sound> sounds;
  std::map<std::string, Ms> lengths;                       // by path
  std::array<std::atomic_int, SoundMixer::COUNT> turns{};  // number of starts and stops of each channel
  Mix_Music* music = nullptr;
  std::atomic_bool isPaused = false;
  SoundMixer mixer;
  PeakLimiter limiter;
  ThreadPool loader{1};
};
}

std::unique_ptr<Speaker> makeSpeaker(Folders folders, Log& log) {
  return std::make_unique<Mixer>(std::move(folders), log);
}

}
