// Finds the file and the natural size of each picture, and reads sprite sheets. Only the engine's own sources
// include this.
#pragma once
#include <filesystem>
#include <unordered_map>

#include "engine/drawable.h"

namespace engine {

struct PictureFile {
  std::filesystem::path path;
  Vec naturalSize;  // in screen units
  Vec pixels;       // width and height in the file; 0 for most pictures that aren't sprite sheets
  bool isSheet = false, missing = false;
  bool awaited = false;  // missing, but being downloaded
};

class PictureFiles {
 public:
  explicit PictureFiles(App&);
  static std::string plainName(std::string_view);  // "assets/images/gui/clock.png" is "gui/clock"
  std::filesystem::path path(const std::string& plainName) const;
  PictureFile find(const std::string& plainName, bool isSheet) const;
  std::shared_ptr<const Sheet> sheet(std::string_view name);
  // Downloaded files that replace the game's own pictures. The key is flatName() of the picture's name.
  std::unordered_map<std::string, std::filesystem::path> replaced;

 private:
  App& app;
  std::unordered_map<std::string, Vec> naturalSizes;  // from assets/lists and the sheets
  std::unordered_map<std::string, std::shared_ptr<const Sheet>> sheets;
};

}
