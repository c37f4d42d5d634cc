/*
 * Downloads levels, path caches and pictures, and sends the player's files to the server. Each
 * download goes to the temporary folder first and moves to the caches folder only if it is sound.
 * Pictures come on demand: a hook asks awaitPicture() for a missing one, and downloadSomeSheets()
 * works through the rows of cached_images. freshLevels and picturesAsked remember names to avoid
 * repeated requests; picturesComing counts the running downloads of unit sheets.
 */
#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "net/client.h"
#include "net/protocol.h"
#include "player/device.h"
#include "store/dictionary.h"
#include "store/unit_sheet.h"

namespace net {

using engine::isFileName;

namespace {

constexpr std::uintmax_t LARGEST = 32 << 20;
// The short limit is for a level that is already kept: the old copy serves if no answer comes in
// time.
constexpr engine::Ms DOWNLOAD_PATIENCE = 60'000, REFRESH_PATIENCE = 5'000;
constexpr int NEEDED = 2;   // in cached_images: somebody wanted to see the unit
constexpr int AT_ONCE = 5;  // pictures of units

bool isSound(const std::filesystem::path& file, const std::function<bool(std::string_view)>& check) {
  std::error_code error;
  const auto size = std::filesystem::file_size(file, error);
  if (error || size == 0 || size > LARGEST) return false;
  const auto text = engine::readFile(file);
  return text && (!check || check(*text));
}

bool isPng(std::string_view bytes) { return bytes.starts_with("\x89PNG\r\n\x1a\n"); }
bool isJson(std::string_view text) { return parseJson(text, LARGEST).has_value(); }

// If the file had to be copied, `from` still exists afterwards, so the callers remove it in either
// case.
bool moveTo(const std::filesystem::path& from, const std::filesystem::path& to) {
  std::error_code error;
  std::filesystem::rename(from, to, error);
  if (!error) return true;
  const auto bytes = engine::readFile(from);  // the folders may lie on two disks
  return bytes && engine::writeFile(to, *bytes);
}

}

void Client::getOnlineLevel(engine::Owner& owner, std::string level, Found found) {
  getLevel(owner, "/maps/", std::move(level), std::move(found));
}
void Client::getSingleLevel(engine::Owner& owner, std::string level, Found found) {
  getLevel(owner, "/local_maps/", std::move(level), std::move(found));
}

// Asks the server even if the level is kept, until one download of it has succeeded. `found` gets
// true if a usable level is there, new or old: with a kept copy and status 500, it still gets
// true. It is called without a test, so it must be set.
void Client::getLevel(engine::Owner& owner, std::string_view folder, std::string level, Found found) {
  const auto& folders = app().ports().folders;
  const std::string file = level + ".level";
  const auto place = folders.caches / file;
  // A map may have changed since it was kept, and two players must fight on the same one.
  const bool isCached = isFileName(level) && std::filesystem::exists(place);
  if (!isFileName(level) || (isCached && freshLevels.contains(level))) {
    owner.after(0, [found = std::move(found), isCached] { found(isCached); });
    return;
  }
  const auto fresh = folders.temporary / file;
  app().http.send(
      owner,
      {.url = access.address + std::string(STATIC) + std::string(folder) + file,
       .saveTo = fresh,
       .limit = isCached ? REFRESH_PATIENCE : DOWNLOAD_PATIENCE},
      [this, level, fresh, place, isCached, found = std::move(found)](const engine::HttpAnswer& answer) {
        bool isThere = answer.status == 200;
        if (!isThere)
          wrong(level, answer.status ? "status " + std::to_string(answer.status) : answer.error);
        else if (isThere = isSound(fresh, isLevel) && moveTo(fresh, place); !isThere)
          wrong(level, "is no level");
        // After a failed refresh the name stays out, so the next call asks the server again.
        if (isThere) freshLevels.insert(level);
        std::error_code error;
        std::filesystem::remove(fresh, error);
        found(isThere || isCached);
      });
}

// Until the new path cache is there the level does without: the old one may be of another map.
void Client::getPathCache(std::string_view folder, std::string level, Found found) {
  const auto& folders = app().ports().folders;
  const std::string name = "cache" + level;
  const auto zip = folders.temporary / (name + ".zip"), fresh = folders.temporary / (name + ".txt"),
             place = folders.caches / (name + ".txt");
  // Each way out passes through here, so both temporary files are removed before `found` hears of
  // the result.
  const auto finish = [zip, fresh, found = std::move(found)](bool isThere) {
    std::error_code error;
    std::filesystem::remove(zip, error);
    std::filesystem::remove(fresh, error);
    if (found) found(isThere);
  };
  if (!isFileName(level)) {
    after(0, [finish] { finish(false); });
    return;
  }
  std::error_code error;
  // Deleted before the request, so that a failed download doesn't leave the old file for the
  // existence tests in the methods below.
  std::filesystem::remove(place, error);
  app().http.send(*this,
                  {.url = access.address + std::string(STATIC) + std::string(folder) + name + ".zip",
                   .saveTo = zip,
                   .limit = DOWNLOAD_PATIENCE},
                  [this, name, zip, fresh, place, finish](const engine::HttpAnswer& answer) {
                    if (answer.status != 200) return finish(false);  // most levels do without
                    app().archives.extract(*this, zip, name + ".txt", fresh.parent_path(),
                                           [this, name, fresh, place, finish](bool isUnpacked) {
                                             const bool isThere =
                                                 isUnpacked && isSound(fresh, isJson) && moveTo(fresh, place);
                                             if (!isThere) wrong(name, "is no path cache");
                                             finish(isThere);
                                           });
                  });
}

// Levels change more often than the number of the version does.
const std::string& Client::levelsVersion() {
  // Reading and hashing the archive takes time, so the result is kept in `levels`. For version 3.1
  // it is "3.1", a space and the 32 hex digits of the archive's MD5; without an archive, the
  // version alone.
  if (!levels.empty()) return levels;
  const auto archive = engine::readFile(app().ports().folders.resources / "src/levels/levels.zip");
  return levels = app().ports().device.version + (archive ? ' ' + engine::md5Hex(*archive) : "");
}

// Fetches the path cache of a mission, unless an earlier one still fits: its row in level_caches
// must carry the present version, and the file must exist.
void Client::uploadLevelCache(int mission, bool isPacked, Found found) {
  const int pack = isPacked ? 2 : 1;
  const std::string& version = levelsVersion();
  const auto& missions = player.dict.missionsOf(isPacked);
  const auto* meta = missions.find(mission);
  const player::LevelCache* known = nullptr;
  for (const player::LevelCache& row : player.device.level_caches)
    if (row.level_id == mission && row.pack_type == pack) known = &row;
  // The system may have emptied the caches folder since.
  const bool isThere =
      meta && known && known->version == version &&
      std::filesystem::exists(app().ports().folders.caches / ("cache" + meta->map_id + ".txt"));
  if (!meta || isThere) {
    if (found) after(0, [found = std::move(found), isThere] { found(isThere); });
    return;
  }
  // The row is built now, because `known` points into a table that may change until the answer
  // comes. It takes over the id of the known row, or 0 if there was none.
  getPathCache("/local_maps_cache/", meta->map_id,
               [this, found = std::move(found),
                row = player::LevelCache{known ? known->id : 0, mission, pack, version}](bool hasCome) {
                 if (hasCome) std::ignore = player.device.level_caches.add(row);  // or it is fetched again
                 if (found) found(hasCome);
               });
}

// No version is compared for these levels: the presence of the file is enough.
void Client::uploadMultiplayerLevelCache(std::string level, Found found) {
  if (isFileName(level) &&
      std::filesystem::exists(app().ports().folders.caches / ("cache" + level + ".txt"))) {
    if (found) after(0, [found = std::move(found)] { found(true); });
    return;
  }
  getPathCache("/maps_cache/", std::move(level), std::move(found));
}

void Client::sendLevelCache(engine::Owner& owner, std::filesystem::path archive, int levelKind, Found found) {
  sendFile(owner, std::move(archive), {{"mapType", std::to_string(levelKind)}}, "application/octet-stream",
           std::move(found));
}

void Client::sendAvatar(engine::Owner& owner, std::filesystem::path jpeg, Found found) {
  sendFile(owner, std::move(jpeg), {}, "image/jpeg", std::move(found));
}

// The file is read completely because its content goes into the signed form; the request then
// sends it from the disk. `found` must be set.
void Client::sendFile(engine::Owner& owner, std::filesystem::path file, FormFields headers, std::string type,
                      Found found) {
  const auto bytes = engine::readFile(file);
  if (!bytes) {
    owner.after(0, [found = std::move(found)] { found(false); });
    return;
  }
  // These must be set before the signing, since uploadForm() gets them. The headers appended to
  // the request further down aren't part of that form.
  headers["action"] = "upload_image";
  headers["filename"] = file.filename().string();
  headers["id"] = std::to_string(player.getSetting("id"));
  const auto form = parseForm(sign(uploadForm(headers, *bytes)));
  for (const char* name : {"auth_number", "auth_hash"}) headers[name] = form->at(name);
  engine::HttpRequest request{.url = access.address + std::string(UPLOAD),
                              .method = "POST",
                              .headers = {headers.begin(), headers.end()},
                              .upload = file,
                              .limit = DOWNLOAD_PATIENCE};
  request.headers.emplace_back("Content-Type", std::move(type));
  request.headers.emplace_back("gp", std::to_string(player.getSetting("gp")));
  request.headers.emplace_back("gc", std::to_string(player.getSetting("gc")));
  request.headers.emplace_back("username", urlEncode(player.getText("username")));
  app().http.send(owner, std::move(request),
                  [this, found = std::move(found)](const engine::HttpAnswer& answer) {
                    const bool isTaken = answer.status == 200 && answer.body == "1";
                    if (!isTaken) wrong("upload", answer.status ? answer.body : answer.error);
                    found(isTaken);
                  });
}

// Pictures from outside lie in the caches folder, as "assets_images_vehicles_tiger.png". They are shown in
// place of those that came with the game.
void Client::usePicturesFromOutside() {
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(app().ports().folders.caches, error)) {
    const std::string file = entry.path().filename();
    if (file.starts_with(PICTURES) && (file.ends_with(".png") || file.ends_with(".jpg")))
      app().pictures.replace(file.substr(PICTURES.size()), entry.path());
  }
  // The hook remains with the pictures, so it tests its reference to the client at each call.
  app().pictures.missing = [client = engine::Ref<Client>(*this)](const std::string& name) {
    return client && client->awaitPicture(name);
  };
}

// Returns true if a download of the picture is still to start. False stands for a name that can't
// be fetched, and for one that was already asked for.
bool Client::awaitPicture(const std::string& name) {
  if (name.starts_with("maps/")) {
    if (picturesAsked.contains(name)) return false;
    after(0, [this, name] { getPicture(name); });
    return true;
  }
  if (!name.starts_with("vehicles/")) return false;
  bool isUnit = false;
  // There is no break at a match: if two units share a sheet, the rows of both are marked.
  for (const player::CachedImage& row : player.device.cached_images) {
    const auto* unit = row.original_table == "units" ? player.dict.units.find(row.local_id) : nullptr;
    if (!unit || store::unitSheet(unit->pic) != name) continue;
    isUnit = true;
    // Put off, so that the loop doesn't change the table it is going through. The id is captured,
    // not the row, which may have moved by then.
    after(0, [this, id = row.id] {
      std::ignore = player.device.cached_images.update(
          id, [](player::CachedImage& image) { image.downloaded = NEEDED; });
      downloadSomeSheets();
    });
  }
  return isUnit && !picturesAsked.contains(name);
}

void Client::getPicture(const std::string& name, Found found) {
  // Entered before the request and kept after a failure: awaitPicture() and downloadSomeSheets()
  // then start no second download of this name.
  picturesAsked.insert(name);
  const auto slash = name.find('/');
  if (slash == std::string::npos || !isFileName(name.substr(0, slash)) ||
      !isFileName(name.substr(slash + 1))) {
    if (found) after(0, [found = std::move(found)] { found(false); });
    return;
  }
  const auto& folders = app().ports().folders;
  std::string file = std::string(PICTURES) + name + ".png";
  // "vehicles/tiger" becomes "vehicles_tiger.png" behind the prefix, so all pictures lie directly
  // in the folder.
  std::replace(file.begin(), file.end(), '/', '_');
  const auto fresh = folders.temporary / file, place = folders.caches / file;
  app().http.send(*this,
                  {.url = access.address + std::string(STATIC) + "/images/" + name + ".png",
                   .saveTo = fresh,
                   .limit = DOWNLOAD_PATIENCE},
                  [this, name, fresh, place, found = std::move(found)](const engine::HttpAnswer& answer) {
                    const bool isThere =
                        answer.status == 200 && isSound(fresh, isPng) && moveTo(fresh, place);
                    if (isThere)
                      app().pictures.replace(name, place);
                    else
                      wrong(name, "has no picture there");
                    std::error_code error;
                    std::filesystem::remove(fresh, error);
                    if (found) found(isThere);
                  });
}

// `downloaded` becomes 1 only after success; after a failure the row keeps its state. A missing
// row, or one without a known unit, ends with false.
void Client::downloadSheetImageFromServer(int id, Found found) {
  const player::CachedImage* row = player.device.cached_images.find(id);
  const auto* unit = row && row->original_table == "units" ? player.dict.units.find(row->local_id) : nullptr;
  const auto finish = [this, id, found = std::move(found)](bool isThere) {
    if (isThere)
      std::ignore =
          player.device.cached_images.update(id, [](player::CachedImage& image) { image.downloaded = 1; });
    if (found) found(isThere);
  };
  if (!unit || unit->pic.empty())  // a unit without a picture has all it needs
    after(0, [finish, isDone = bool(unit)] { finish(isDone); });
  else
    getPicture(store::unitSheet(unit->pic), finish);
}

// Starts downloads until AT_ONCE are running, first of the sheets that somebody wanted to see,
// then of those in state 0. With seven sheets to fetch, five start at once; when one ends,
// picturesComing falls to 4, and the callback's new call starts the sixth.
void Client::downloadSomeSheets() {
  for (const int state : {NEEDED, 0})
    for (const player::CachedImage& row : player.device.cached_images) {
      if (picturesComing >= AT_ONCE) return;
      const auto* unit = row.original_table == "units" ? player.dict.units.find(row.local_id) : nullptr;
      if (row.downloaded != state || !unit || unit->pic.empty()) continue;
      const std::string name = store::unitSheet(unit->pic);
      // Without the first test, a sheet that failed would be requested again after each finished
      // download, without end.
      if (picturesAsked.contains(name) || app().pictures.exists(name)) continue;
      ++picturesComing;
      downloadSheetImageFromServer(row.id, [this](bool) {
        --picturesComing;
        downloadSomeSheets();
      });
    }
}

}
