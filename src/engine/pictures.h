// The picture files of the game: their sizes, sprite sheets and memory. To show a picture, add a Picture
// (drawable.h).
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/drawable.h"

namespace engine {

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
  void findAgain(std::string_view name);  // looks for the picture's file once more
  // Called when a picture has no file. True: the file is being downloaded; nothing is drawn until `replace`, or
  // `findAgain` if the download fails.
  std::function<bool(const std::string& name)> missing;
  // Takes the next frame as a blurred picture. `taken` gets its name.
  void blurScreen(Owner&, std::function<void(const std::string& picture)> taken);

  struct Inner;
  Inner& internals() const { return *inner; }  // for the engine

 private:
  std::unique_ptr<Inner> inner;
};

}
