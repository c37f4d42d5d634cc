/*
 * Checks uploaded files and writes them to a place below `files` that follows from the request;
 * nothing is written before all checks have passed.
 */
#include "server/uploads.h"

#include "engine/files.h"

namespace server {

namespace {

// Something must stand between the two parts: "cache1.zip" can pass, but "cache.zip" with its 9
// characters can't.
bool isCacheName(std::string_view name) {
  constexpr std::string_view START = "cache", END = ".zip";
  return engine::isFileName(name) && name.starts_with(START) && name.ends_with(END) &&
         name.size() > START.size() + END.size();
}

}

json storeUpload(const Request& request, const std::filesystem::path& files, std::string_view bytes) {
  const std::string_view name = request.text("filename");
  const std::int64_t levelKind = request.number("mapType");
  if (!isCacheName(name)) return refused("no name of searched ways");
  if (levelKind < 1 || levelKind > 3) return refused("no kind of level");
  if (!bytes.starts_with("PK")) return refused("no archive");
  // Kinds 1 and 2 share a folder.
  const auto place = files / (levelKind == 3 ? "maps_cache" : "local_maps_cache") / name;
  return engine::writeFile(place, bytes) ? json(1) : refused("can't be written");
}

json storeAvatar(const Request& request, const std::filesystem::path& files, std::string_view bytes) {
  constexpr std::size_t LARGEST_PICTURE = 1 << 20;
  if (request.player <= 0) return refused("nobody's picture");
  if (bytes.size() > LARGEST_PICTURE || !bytes.starts_with("\xff\xd8\xff")) return refused("no picture");
  std::string id = std::to_string(request.player);
  // Player 7 becomes "007" and gets 0/0/7/avatar007.jpg; player 12345 gets 3/4/5/avatar12345.jpg.
  // Without the zeros, id.size() - 3 would wrap around for short ids and substr would throw.
  if (id.size() < 3) id.insert(0, 3 - id.size(), '0');
  std::filesystem::path folder = files;
  for (const char digit : id.substr(id.size() - 3)) folder /= std::string(1, digit);
  return engine::writeFile(folder / ("avatar" + id + ".jpg"), bytes) ? json(1) : refused("can't be written");
}

}
