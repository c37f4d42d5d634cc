// The services of an App: sounds, HTTP requests, zip archives, input, pictures.
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/drawable.h"
#include "engine/ports.h"

namespace engine {

// Sounds are named by their path below assets/sounds/: "coins.mp3". If the name is unknown or no channel is
// free, nothing is heard.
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

class Http {
 public:
  explicit Http(App&);
  ~Http();
  // `done` is always called, with an answer or an error, unless the task is cancelled or its owner ends first.
  Task send(Owner&, HttpRequest, std::function<void(const HttpAnswer&)> done,
            std::function<void(double part)> progress = {});
  int pending() const;

 private:
  friend class App;
  void step();
  struct Inner;
  std::unique_ptr<Inner> inner;
};

class Archives {  // zip files, in the background
 public:
  using Path = std::filesystem::path;
  explicit Archives(App&);
  ~Archives();
  // Unpacks one entry into a folder. A missing entry is a failure.
  Task extract(Owner&, Path zip, std::string entry, Path folder, std::function<void(bool done)>);
  Task pack(Owner&, Path file, Path zip, std::function<void(bool done)>);
  struct Entry {
    std::string name;
    std::uint64_t size;
  };
  struct Source {
    Path file;
    std::string name;  // within the archive
  };
  // Unpacks many entries. If one is missing, damaged or of another size than given, none of them is unpacked.
  Task extract(Owner&, Path zip, std::vector<Entry>, Path folder, std::function<void(bool done)>);
  Task pack(Owner&, std::vector<Source>, Path zip, std::function<void(bool done)>);
  void settle();  // waits until all packing and unpacking has finished

 private:
  friend class App;
  void step();
  struct Inner;
  std::unique_ptr<Inner> inner;
};

class Input {
 public:
  explicit Input(App&);
  ~Input();
  // Gives all further events of this touch to one object. All others that have got "began" get "cancelled".
  // The focus ends with the touch.
  void focus(int touch, Node&);
  void release(int touch);
  Node* holder(int touch) const;
  bool isDown(int touch) const;
  // The newest listener gets each key first, by its name ("back", "menu", "return", "a"). If it returns true,
  // the older listeners don't get the key.
  Task onKey(Owner&, std::function<bool(std::string_view key, bool down)>);
  // The listener gets either typed `text` or the name of a pressed `key`. A new listener replaces the old
  // one: the old one gets the key "back" and ends.
  Task onText(Owner&, std::function<void(std::string_view text, std::string_view key)>);
  // The screen areas of all objects whose middle can be touched now.
  std::vector<Rect> touchable() const;
  bool reaches(const Node&) const;  // whether a touch on its middle would reach it, or an object inside it
  bool reaches(const Node&, Vec at) const;  // the same for another point of the screen
  Ms lastTouch() const;                     // time of the last input; the current time while a finger is down
  // Call this when an object disappears under the player's finger. The next taps on the same place are
  // ignored, because they were meant for that object. This ends when the player hasn't tapped for `pause`,
  // but not before `first` is over. After 1.5 s, 0.24 s without a tap are enough. A tap elsewhere ends this
  // at once.
  void ignoreRepeats(Ms pause, Ms first = 0);

 private:
  friend class App;
  void take(const struct InputEvent&);
  void cancelAll();
  struct Inner;
  std::unique_ptr<Inner> inner;
};

class Pictures {
 public:
  explicit Pictures(App&);
  ~Pictures();
  bool exists(std::string_view file) const;
  Vec size(std::string_view file) const;  // natural size in units; {}: missing
  // The sprite sheet described by the .json beside the picture. If the .json is missing: a sheet with one
  // frame.
  std::shared_ptr<const Sheet> sheet(std::string_view name);
  std::size_t bytes() const;  // of all textures
  // Frees the memory of all unused pictures at the end of this frame. Showing one again takes as long as the
  // first time, so call this when a screen won't be shown again soon.
  void freeUnused();
  // Replaces a picture of the game by this file, unless the game's own file is newer. Objects that already show
  // the picture change, too. The name may have "_" for "/", like files in the caches folder.
  void replace(std::string_view name, std::filesystem::path file);
  // Called when a picture has no file. True: the file is being downloaded; nothing is drawn until `replace`.
  std::function<bool(const std::string& name)> missing;
  // Takes the next frame as a blurred picture. `taken` gets its name.
  void blurScreen(Owner&, std::function<void(const std::string& picture)> taken);

  struct Inner;
  Inner& internals() const { return *inner; }  // for the engine

 private:
  std::unique_ptr<Inner> inner;
};

}
