/*
 * Downloads levels and path caches into the temporary folder, and moves them into the caches
 * folder once they pass a check. Both kinds of level go through getLevel(), which falls back on
 * the cached copy if the download fails. getMissionPathCache() compares the stored row with
 * levelsVersion() and calls getPathCache() if the file is missing or outdated. Level requests
 * belong to the caller's owner, those for path caches to this object.
 */
#include "net/level_downloads.h"

#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "player/device_data.h"
#include "store/dictionary.h"

namespace net {

using engine::isFileName;

namespace {

// Shorter than the limit for a first download, because the cached level can be used if the server
// is slow.
constexpr engine::Ms REFRESH_TIMEOUT = 5'000;

bool isJson(std::string_view text) { return parseJson(text, LARGEST_DOWNLOAD).has_value(); }

}

LevelDownloads::LevelDownloads(Connection& connection)
    : Owner(connection.app()), connection(connection), player(connection.player) {}

void LevelDownloads::getOnlineLevel(engine::Owner& owner, std::string level, FileDone done) {
  getLevel(owner, "/maps/", std::move(level), std::move(done));
}
void LevelDownloads::getMissionLevel(engine::Owner& owner, std::string level, FileDone done) {
  getLevel(owner, "/local_maps/", std::move(level), std::move(done));
}

void LevelDownloads::getLevel(engine::Owner& owner, std::string_view folder, std::string level,
                              FileDone done) {
  const auto& folders = app().ports().folders;
  const std::string file = level + ".level";
  const auto place = folders.caches / file;
  // Even a cached level is downloaded once in each run: the server may have a newer map, and both players of a
  // battle need the same one.
  const bool isCached = isFileName(level) && std::filesystem::exists(place);
  // A bad name ends here with false, before it can become part of a path or an address. A level
  // that was refreshed in this run but has vanished from the folder isn't cached, so it is
  // downloaded again.
  if (!isFileName(level) || (isCached && freshLevels.contains(level))) {
    owner.after(0, [done = std::move(done), isCached] { done(isCached); });
    return;
  }
  const auto fresh = folders.temporary / file;
  app().http.send(
      owner,
      {.url = connection.access.address + std::string(STATIC) + std::string(folder) + file,
       .saveTo = fresh,
       .limit = isCached ? REFRESH_TIMEOUT : FILE_TIMEOUT},
      [this, level, fresh, place, isCached, done = std::move(done)](const engine::HttpAnswer& answer) {
        // The status is tested first, so the body of an error answer can't replace the cached
        // level.
        const bool hasCome = answer.status == 200, isThere = hasCome && moveIfValid(fresh, place, isLevel);
        if (isThere)
          freshLevels.insert(level);
        else if (hasCome)
          connection.logFailure(level, "is no level");
        else
          connection.logFailure(level,
                                answer.status ? "status " + std::to_string(answer.status) : answer.error);
        std::error_code error;
        std::filesystem::remove(fresh, error);
        // A status of 404 with a cached copy still reports true. The level isn't in `freshLevels`
        // then, so the next call asks the server again.
        done(isThere || isCached);
      });
}

// The old path cache is removed at once: it may belong to an older version of the map.
void LevelDownloads::getPathCache(std::string level, FileDone done) {
  const auto& folders = app().ports().folders;
  const std::string name = "cache" + level;
  const auto zip = folders.temporary / (name + ".zip"), fresh = folders.temporary / (name + ".txt"),
             place = folders.caches / (name + ".txt");
  // Every way out of this method ends here, so neither temporary file is left behind. The paths
  // are captured by value because the callbacks run after the method has returned.
  const auto finish = [zip, fresh, done = std::move(done)](bool isThere) {
    std::error_code error;
    std::filesystem::remove(zip, error);
    std::filesystem::remove(fresh, error);
    if (done) done(isThere);
  };
  if (!isFileName(level)) {
    after(0, [finish] { finish(false); });
    return;
  }
  std::error_code error;
  std::filesystem::remove(place, error);
  app().http.send(
      *this,
      {.url = connection.access.address + std::string(STATIC) + "/local_maps_cache/" + name + ".zip",
       .saveTo = zip,
       .limit = FILE_TIMEOUT},
      [this, name, zip, fresh, place, finish](const engine::HttpAnswer& answer) {
        if (answer.status != 200) return finish(false);  // not logged: some levels have no path cache
        // The archive must contain a text file with its own name: "cacheabc.zip" holds
        // "cacheabc.txt". It is unpacked beside the zip, which is where `fresh` points.
        app().archives.extract(*this, zip, name + ".txt", fresh.parent_path(),
                               [this, name, fresh, place, finish](bool isUnpacked) {
                                 const bool isThere = isUnpacked && moveIfValid(fresh, place, isJson);
                                 if (!isThere) connection.logFailure(name, "is no path cache");
                                 finish(isThere);
                               });
      });
}

// The version of the game, with a digest of its levels: they may change without a new version.
const std::string& LevelDownloads::levelsVersion() {
  // Computed once, since it reads and hashes the whole archive. If the archive can't be read, the
  // version of the game stands alone.
  if (!version.empty()) return version;
  const auto archive = engine::readFile(app().ports().folders.resources / "src/levels/levels.zip");
  return version = app().ports().device.version + (archive ? ' ' + engine::md5Hex(*archive) : "");
}

void LevelDownloads::getMissionPathCache(int mission, bool isPacked, FileDone done) {
  const int pack = isPacked ? 2 : 1;
  const std::string& current = levelsVersion();
  const auto& missions = player.dict.missionsOf(isPacked);
  const auto* dictMission = missions.find(mission);
  // A mission number can occur in both packs, so a row must match in number and pack. If several
  // rows match, the last one counts.
  const player::LevelCache* known = nullptr;
  for (const player::LevelCache& row : player.deviceData.level_caches)
    if (row.level_id == mission && row.pack_type == pack) known = &row;
  // Also looks for the file, because the system may have emptied the caches folder.
  const bool isThere =
      dictMission && known && known->version == current &&
      std::filesystem::exists(app().ports().folders.caches / ("cache" + dictMission->map_id + ".txt"));
  if (!dictMission || isThere) {
    if (done) after(0, [done = std::move(done), isThere] { done(isThere); });
    return;
  }
  // The new row is built now and captured by value, because `known` points into a table that may
  // change before the answer comes. It takes over the id of the known row, so that this row is
  // updated.
  getPathCache(dictMission->map_id,
               [this, done = std::move(done),
                row = player::LevelCache{known ? known->id : 0, mission, pack, current}](bool hasCome) {
                 // If the row can't be stored, the next call downloads the path cache again.
                 if (hasCome) std::ignore = player.deviceData.level_caches.addOrUpdate(row);
                 if (done) done(hasCome);
               });
}

}
