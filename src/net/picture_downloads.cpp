/*
 * Downloads pictures of units and maps, and avatars, into the caches folder. The constructor lists
 * new units, registers the pictures from earlier runs and installs a hook, through which the app's
 * pictures report a missing one to requestMissing(). That route and downloadSomeSheets() both lead
 * to getPicture(), and both consult `requested` to avoid a second attempt in the same run. Avatars
 * take a separate path and aren't recorded there.
 */
#include "net/picture_downloads.h"

#include "engine/files.h"
#include "player/device_data.h"
#include "store/dictionary.h"
#include "store/unit_sheet.h"

namespace net {

namespace {

// Value of CachedImage::downloaded: download this picture first, the game has tried to show it
constexpr int NEEDED = 2;
// Limits the downloads that downloadSomeSheets() starts. Maps and direct calls of
// downloadSheetImageFromServer() aren't counted.
constexpr int MOST_AT_ONCE = 5;  // pictures of units

// Compares the eight bytes of the PNG signature, which is enough to reject an error page that came
// with status 200.
bool isPng(std::string_view bytes) { return bytes.starts_with("\x89PNG\r\n\x1a\n"); }

}

PictureDownloads::PictureDownloads(Connection& connection)
    : Owner(connection.app()), connection(connection), player(connection.player) {
  // The rows must exist before the hook is installed, because requestMissing() finds units through
  // them.
  listNewUnits();
  useDownloadedPictures();
}

// Adds a row to cached_images for each new unit. The row records whether the unit's picture was downloaded.
void PictureDownloads::listNewUnits() {
  std::set<int> listed;
  for (const player::CachedImage& image : player.deviceData.cached_images)
    if (image.original_table == "units") listed.insert(image.local_id);
  std::vector<player::CachedImage> missing;
  for (const store::dict::Unit& unit : player.dict.units)
    if (!listed.contains(unit.id)) missing.push_back({.original_table = "units", .local_id = unit.id});
  // If they can't be saved, the next start adds them.
  if (!missing.empty()) std::ignore = player.deviceData.cached_images.addAll(std::move(missing));
}

void PictureDownloads::getAvatar(engine::Owner& owner, std::int64_t playerId,
                                 std::function<void(const std::filesystem::path&)> done) {
  std::string id = std::to_string(playerId);
  const auto file = app().ports().folders.caches / (id + ".jpg");
  if (playerId <= 0 || std::filesystem::exists(file)) {
    owner.after(0, [done = std::move(done), file = playerId > 0 ? file : ""] { done(file); });
    return;
  }
  // The last three digits form the folders: player 12345 is at "3/4/5/avatar12345.jpg", player 7
  // at "0/0/7/avatar007.jpg". The local file was named before the padding, so it is "7.jpg".
  if (id.size() < 3) id.insert(0, 3 - id.size(), '0');
  std::string url = connection.access.address + std::string(STATIC) + '/';
  for (const char digit : id.substr(id.size() - 3)) (url += digit) += '/';
  app().http.send(owner, {.url = url + "avatar" + id + ".jpg", .saveTo = file},
                  [done = std::move(done), file](const engine::HttpAnswer& answer) {
                    done(answer.status == 200 ? file : "");
                  });
}

// Downloaded pictures are in the caches folder under names such as "assets_images_vehicles_jagdtiger.png". If
// the game already contains a picture of the same unit or map, the newer of the two is shown.
void PictureDownloads::useDownloadedPictures() {
  std::error_code error;
  // With `error`, a missing folder gives an empty loop instead of an exception.
  for (const auto& entry : std::filesystem::directory_iterator(app().ports().folders.caches, error)) {
    const std::string file = entry.path().filename();
    if (file.starts_with(PICTURES) && (file.ends_with(".png") || file.ends_with(".jpg")))
      app().pictures.replace(file.substr(PICTURES.size()), entry.path());
  }
  // The hook is stored outside this object and may be called after its end, so it holds a
  // reference that can be tested.
  app().pictures.missing = [self = engine::Ref<PictureDownloads>(*this)](const std::string& name) {
    return self && self->requestMissing(name);
  };
}

bool PictureDownloads::requestMissing(const std::string& name) {
  // A name that was tried before isn't started again. The answer is true while its download runs,
  // and false afterwards.
  if (requested.contains(name)) return coming.contains(name);
  if (name.starts_with("maps/")) {
    after(0, [this, name] { getPicture(name); });
    return true;
  }
  if (!name.starts_with("vehicles/")) return false;
  bool isUnit = false;
  for (const player::CachedImage& row : player.deviceData.cached_images) {
    const auto* unit = row.original_table == "units" ? player.dict.units.find(row.local_id) : nullptr;
    if (!unit || store::unitSheet(unit->pic) != name) continue;
    isUnit = true;
    // Delayed, because an update would change cached_images while this loop walks through it. The
    // loop goes on after a match, since several units can share one sheet. If five downloads are
    // already running, the NEEDED mark puts this unit first in a later round.
    after(0, [this, id = row.id] {
      std::ignore = player.deviceData.cached_images.update(
          id, [](player::CachedImage& image) { image.downloaded = NEEDED; });
      downloadSomeSheets();
    });
  }
  return isUnit;
}

void PictureDownloads::getPicture(const std::string& name, FileDone done) {
  requested.insert(name);
  coming.insert(name);
  const auto finish = [this, name, done = std::move(done)](bool isThere) {
    // Must come before findAgain(): if that leads back to requestMissing(), the answer has to be
    // false, as the download is over.
    coming.erase(name);
    if (!isThere) app().pictures.findAgain(name);
    if (done) done(isThere);
  };
  const auto slash = name.find('/');
  // Both parts go into an address and a local path, so each must be a plain file name.
  if (slash == std::string::npos || !engine::isFileName(name.substr(0, slash)) ||
      !engine::isFileName(name.substr(slash + 1))) {
    after(0, [finish] { finish(false); });
    return;
  }
  const auto& folders = app().ports().folders;
  std::string file = std::string(PICTURES) + name + ".png";
  // A slash would point into a subfolder. The flat name begins with PICTURES, by which
  // useDownloadedPictures() recognizes the file at the next start.
  std::replace(file.begin(), file.end(), '/', '_');
  const auto fresh = folders.temporary / file, place = folders.caches / file;
  app().http.send(*this,
                  {.url = connection.access.address + std::string(STATIC) + "/images/" + name + ".png",
                   .saveTo = fresh,
                   .limit = FILE_TIMEOUT},
                  [this, name, fresh, place, finish](const engine::HttpAnswer& answer) {
                    const bool isThere = answer.status == 200 && moveIfValid(fresh, place, isPng);
                    if (isThere)
                      app().pictures.replace(name, place);
                    else
                      connection.logFailure(name, "has no picture there");
                    std::error_code error;
                    std::filesystem::remove(fresh, error);
                    finish(isThere);
                  });
}

void PictureDownloads::downloadSheetImageFromServer(int id, FileDone done) {
  const player::CachedImage* row = player.deviceData.cached_images.find(id);
  // Null if the row is gone, belongs to another table or names a unit that the dictionary lacks.
  // That is reported as a failure, and the row stays unmarked.
  const auto* unit = row && row->original_table == "units" ? player.dict.units.find(row->local_id) : nullptr;
  const auto finish = [this, id, done = std::move(done)](bool isThere) {
    if (isThere)
      std::ignore = player.deviceData.cached_images.update(
          id, [](player::CachedImage& image) { image.downloaded = 1; });
    if (done) done(isThere);
  };
  if (!unit || unit->pic.empty())  // a unit without a `pic` counts as downloaded
    after(0, [finish, isDone = bool(unit)] { finish(isDone); });
  else
    getPicture(store::unitSheet(unit->pic), finish);
}

void PictureDownloads::downloadSomeSheets() {
  // Two passes over the rows: first those marked NEEDED, then the untouched ones. Rows with 1 are
  // done and match neither.
  for (const int state : {NEEDED, 0})
    for (const player::CachedImage& row : player.deviceData.cached_images) {
      if (unitsComing >= MOST_AT_ONCE) return;
      const auto* unit = row.original_table == "units" ? player.dict.units.find(row.local_id) : nullptr;
      if (row.downloaded != state || !unit || unit->pic.empty()) continue;
      const std::string name = store::unitSheet(unit->pic);
      // getPicture() enters the name into `requested` at once, so a second unit with the same
      // sheet is skipped in this same loop. This also ends the chain of callbacks: without it, a
      // failed picture would be started again and again.
      if (requested.contains(name) || app().pictures.exists(name)) continue;
      ++unitsComing;
      downloadSheetImageFromServer(row.id, [this](bool) {
        --unitsComing;
        downloadSomeSheets();
      });
    }
}

}
