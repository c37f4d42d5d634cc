// What an App offers beside the display tree: sounds, requests, archives, input, pictures.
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

// Sounds are named by their path below assets/sounds/, with ending. Unknown name or no free channel: silence.
class Sounds {
 public:
  explicit Sounds(App&);
  ~Sounds();
  void play(std::string_view name, float volume = 0.75f);  // once, to its end
  Task play(Owner&, std::string_view name, float volume);
  // They fade out when cancelled or when their owner goes.
  Task loop(Owner&, std::string_view name, float volume = 0.75f, Ms fadeIn = 500, Ms fadeOut = 500);
  // Music. `ended` is called when the track ends by itself, not when it is stopped.
  Task stream(Owner&, std::string_view name, float volume, std::function<void()> ended);

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

class Http {
 public:
  explicit Http(App&);
  ~Http();
  // `done` always comes, with an answer or an error, unless the owner goes first.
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
  // One named entry into a folder; a missing entry is a failure.
  Task extract(Owner&, Path zip, std::string entry, Path folder, std::function<void(bool done)>);
  Task pack(Owner&, Path file, Path zip, std::function<void(bool done)>);
  // Many at once: all of them, or a failure and nothing. Each must have exactly the size that was told.
  struct Entry {
    std::string name;
    std::uint64_t size;
  };
  struct Source {
    Path file;
    std::string name;  // within the archive
  };
  Task extract(Owner&, Path zip, std::vector<Entry>, Path folder, std::function<void(bool done)>);
  Task pack(Owner&, std::vector<Source>, Path zip, std::function<void(bool done)>);
  void settle();  // waits for all that is under way; for runs whose clock goes faster than ours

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
  // From now on only this object gets the events of that touch. Whoever got "began" before and is cut off
  // gets "cancelled". The focus ends with the touch.
  void focus(int touch, Node&);
  void release(int touch);
  Node* holder(int touch) const;
  bool isDown(int touch) const;  // its end may have gone to something that came between
  // Keys by name ("back", "menu", "return", "a"); the newest listener is asked first, until one answers true.
  Task onKey(Owner&, std::function<bool(std::string_view key, bool down)>);
  // Takes all keys and typed text from now on
  // (`text` for typed letters, else a key), until something else does.
  Task onText(Owner&, std::function<void(std::string_view text, std::string_view key)>);
  // On the screen, all things that would get a touch on their middle now.
  std::vector<Rect> touchable() const;
  bool reaches(const Node&) const;          // a touch on its middle would be its own
  bool reaches(const Node&, Vec at) const;  // so would one there on the screen
  Ms lastTouch() const;                     // when a finger was last on the screen
  // Whoever taps on where he has just tapped reaches nobody for `first`, and then until he has paused for so long
  // or tapped elsewhere. Once he has had time to see what is there he is heard, unless he hammers on it.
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
  // The sheet described by the .json beside the picture; kept for the run. A missing one is an empty sheet
  // with one placeholder frame.
  std::shared_ptr<const Sheet> sheet(std::string_view name);
  std::size_t bytes() const;  // of all textures
  // At the end of this frame the memory of all pictures that nobody shows is given back. To show one again
  // takes as long as the first time, so this is for moments when a screen was left for good.
  void tidy();
  // From now on this file is shown in place of the one that came with the game, also where the picture is
  // seen already. In the name "_" may stand for "/", as in files of the caches folder. A file that the game
  // has brought since wins.
  void replace(std::string_view name, std::filesystem::path file);
  // Asked once for each name without a file. True: somebody fetches it, and until `replace` nothing is drawn.
  std::function<bool(const std::string& name)> missing;
  // The whole screen as the next frame shows it, blurred. `taken` gets the name of the new picture.
  void blurScreen(Owner&, std::function<void(const std::string& picture)> taken);

  struct Inner;
  Inner& internals() const { return *inner; }  // for the engine

 private:
  std::unique_ptr<Inner> inner;
};

}
