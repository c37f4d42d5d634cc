/*
 * Walks the picture folder, measures each readable .png and .jpg, and writes what it found as JSON
 * into a file named after the local time.
 */
#include "devtools/image_list.h"

#include <ctime>
#include <filesystem>
#include <nlohmann/json.hpp>

#include "engine/files.h"

namespace devtools {

std::string listImages(engine::App& app, const std::string& folder, bool withSubfolders) {
  namespace fs = std::filesystem;
  const fs::path images = app.ports().folders.resources / "assets/images";
  nlohmann::json list = nlohmann::json::array();
  std::error_code error;
  // With an error code, the iterator doesn't throw on a missing folder but equals the end at once,
  // so an empty list is still written.
  for (fs::recursive_directory_iterator entry(images / folder, error), end; entry != end && !error;
       entry.increment(error)) {
    if (entry->is_directory()) {
      if (!withSubfolders) entry.disable_recursion_pending();
      continue;
    }
    // The comparison is case-sensitive: "a.PNG" is skipped.
    if (entry->path().extension() != ".png" && entry->path().extension() != ".jpg") continue;
    // For assets/images/gui/a.png, this is gui/a.png, which gives the name "a.png" and the folder
    // "gui".
    const fs::path inside = entry->path().lexically_relative(images);
    const engine::Vec size = app.pictures.size(inside.generic_string());
    if (size.x <= 0 || size.y <= 0) continue;  // a damaged picture
    list.push_back({{"name", inside.filename().string()},
                    {"width", size.x},
                    {"height", size.y},
                    {"size", entry->file_size()},
                    {"folder", inside.parent_path().generic_string()},
                    {"path", entry->path().generic_string()}});
  }
  engine::Clock& clock = app.ports().clock;
  // The zone's offset is added first because gmtime applies none.
  const std::time_t now = clock.epoch() + clock.zone(clock.epoch());
  char name[40];
  std::strftime(name, sizeof name, "images_%Y-%m-%d_%H-%M-%S.json", std::gmtime(&now));
  const fs::path file = app.ports().folders.documents / name;
  if (!engine::writeFile(file, list.dump(2))) return {};
  app.log(std::to_string(list.size()) + " pictures are listed in " + file.string());
  return name;
}

}
