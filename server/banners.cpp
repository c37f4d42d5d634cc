#include "server/banners.h"

#include "api/banners.h"
#include "engine/files.h"
#include "server/actions.h"

namespace server {

constexpr const char* SCHEMA = R"(
  CREATE TABLE IF NOT EXISTS apps (
    id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE, title TEXT, text TEXT, bonus INT, icon TEXT, picture TEXT,
    picture_ru TEXT, link TEXT, android TEXT, active INT, advert INT, shown INT DEFAULT 0, clicked INT DEFAULT 0,
    chosen INT DEFAULT 0);
  CREATE TABLE IF NOT EXISTS installs (device TEXT, app INT, is_given INT DEFAULT 0, PRIMARY KEY (device, app)) WITHOUT ROWID;
)";

namespace {

constexpr int MOST_ADVERTS = 3;  // in one answer: the game's window has room for three

std::int64_t appNamed(ServerDatabase& db, std::string_view name) {
  return db.number("SELECT id FROM apps WHERE name = ?", name);
}

struct App {  // a game of the operator, with its advert
  std::int64_t id = 0, advertNumber = 0;
  std::string title, text, icon, picture, russianPicture, link, android;
  int bonus = 0;
};

std::vector<App> activeApps(ServerDatabase& db, std::int64_t besides = 0) {  // newest first
  std::vector<App> apps;
  db.each(
      R"(SELECT id, advert, title, text, icon, picture, picture_ru, link, android, bonus FROM apps
           WHERE active = 1 AND id <> ? ORDER BY advert DESC LIMIT ?)",
      [&](const store::Statement& row) {
        const auto text = [&](int column) { return std::string(row.text(column)); };
        apps.push_back({row.integer(0), row.integer(1), text(2), text(3), text(4), text(5), text(6), text(7),
                        text(8), int(row.integer(9))});
      },
      besides, MOST_ADVERTS);
  return apps;
}

api::banners::Adverts adverts(ServerDatabase& db, std::string_view asking) {
  api::banners::Adverts all{.app = appNamed(db, asking)};
  for (const App& app : activeApps(db, all.app))
    all.ads.push_back({.id = app.advertNumber,
                       .oldApp = app.id,
                       .isAndroid = 1,
                       .isIos = 1,
                       .androidRu = app.russianPicture,
                       .androidEn = app.picture,
                       .iosRu = app.russianPicture,
                       .iosEn = app.picture,
                       .androidLink = app.android,
                       .iosLink = app.link,
                       .iosLinkWide = app.link});
  all.count = int(all.ads.size());
  return all;
}

api::banners::Announcements announcements(ServerDatabase& db, std::string_view asking) {
  api::banners::Announcements all{.app = appNamed(db, asking)};
  for (const App& app : activeApps(db))
    all.banners[++all.count] = {.app = app.id,
                                .title = app.title,
                                .text = app.text,
                                .icon = app.icon,
                                .iosLink = app.link,
                                .iosLinkWide = app.link,
                                .androidLink = app.android,
                                .bonus = app.bonus};
  return all;
}

std::vector<api::banners::Installed> installed(ServerDatabase& db, std::string_view device) {
  std::vector<api::banners::Installed> apps;
  db.each(
      "SELECT app, is_given FROM installs WHERE device = ? LIMIT 100",
      [&](const store::Statement& row) { apps.push_back({row.integer(0), int(row.integer(1))}); }, device);
  return apps;
}

}

std::string addBanner(ServerDatabase& db, const std::filesystem::path& page,
                      const std::filesystem::path& data) {
  const auto text = engine::readFile(page);
  const auto banner = text ? net::parseJson(*text) : std::nullopt;
  if (!banner || !banner->is_object()) return page.string() + " holds no banner";
  const auto word = [&](const char* name, const std::string& usual = {}) {
    const json value = banner->value(name, json(usual));
    return value.is_string() ? value.get<std::string>() : usual;
  };
  const std::string name = word("app"), title = word("title", name), link = word("link");
  if (name.empty()) return "The banner needs the name of its game: \"app\"";
  if (const json active = banner->value("active", json(1)); active != json(1) && active != json(true)) {
    db.run("UPDATE apps SET active = 0 WHERE name = ?", name);
    return db.number("SELECT changes()") ? "" : "There is no banner for " + name;
  }
  if (!link.starts_with("https://") && !link.starts_with("http://"))
    return "The banner needs the address where the game is found: \"link\"";
  std::string icon = word("icon"), picture = word("picture"), russian = word("picture_ru", picture);
  if (picture.empty()) return "The banner needs an advert for the whole screen: \"picture\"";
  api::banners::Announced shown{
      .app = 1, .title = title, .text = word("text"), .iosLink = link, .androidLink = word("android", link)};
  std::string problem = api::read(banner->value("bonus", json(0)), shown.bonus);
  if (!problem.empty()) return "The banner's bonus " + problem;
  if (problem = api::problemIn(shown); !problem.empty()) return "The banner's " + problem;
  const std::pair<std::string*, const char*> pictures[] = {
      {&icon, "banners"}, {&picture, "ads"}, {&russian, "ads"}};
  for (const auto& [file, folder] : pictures) {
    if (file->empty()) continue;
    const auto bytes = engine::readFile(page.parent_path() / *file);
    if (!bytes) return "Can't read " + *file;
    const bool isPng = bytes->starts_with("\x89PNG");
    if (!isPng && !bytes->starts_with("\xff\xd8\xff"))
      return *file + " holds no picture: save it as PNG or JPEG";
    // Each picture gets a name of its own, because devices download a name only once.
    *file = engine::md5Hex(*bytes) + (isPng ? ".png" : ".jpg");
    if (!engine::writeFile(data / folder / *file, *bytes)) return "Can't write to " + data.string();
  }
  db.run("INSERT OR IGNORE INTO apps (name) VALUES (?)", name);
  db.run(
      R"(UPDATE apps SET title = ?, text = ?, bonus = ?, icon = ?, picture = ?, picture_ru = ?, link = ?,
           android = ?, active = 1, advert = (SELECT coalesce(max(advert), 0) + 1 FROM apps) WHERE name = ?)",
      title, shown.text, shown.bonus, icon, picture, russian, link, shown.androidLink, name);
  return "";
}

std::string bannerResults(ServerDatabase& db) {
  std::string results;
  db.each(
      R"(SELECT name, shown, clicked, chosen, (SELECT count(*) FROM installs WHERE app = apps.id), active
           FROM apps ORDER BY id)",
      [&](const store::Statement& row) {
        results += std::string(row.text(0)) + (row.integer(5) ? "" : " (not shown now)") + ": shown " +
                   std::to_string(row.integer(1)) + ", followed " + std::to_string(row.integer(2)) +
                   ", chosen for coins " + std::to_string(row.integer(3)) + ", installed " +
                   std::to_string(row.integer(4)) + "\n";
      });
  return results;
}

std::string answerBanner(ServerDatabase& db, const net::FormFields& form, const std::string& address) {
  constexpr int MOST_PER_HOUR = 300;
  constexpr std::size_t LONGEST_DEVICE = 64;
  const auto text = [&](std::string_view name) {
    const auto found = form.find(name);
    return found == form.end() ? std::string_view() : std::string_view(found->second);
  };
  const std::string_view action = text("action"), device = text("adv_id"), name = text("app_name");
  if (device.size() > LONGEST_DEVICE ||
      !db.rateLimiter.allows("banners of " + address, MOST_PER_HOUR, HOUR, db.now()))
    return "";
  const std::int64_t app = std::atoll(std::string(text("app")).c_str()),
                     other = std::atoll(std::string(text("to_app")).c_str());
  if (action == "getAds") return api::textOf(adverts(db, name));
  if (action == "get_banners") return api::textOf(announcements(db, name));
  if (action == "getUserInfo") return api::textOf(installed(db, device));
  if (action == "sendUserInfo") {  // the game called `name` is installed on this device
    const std::int64_t known = appNamed(db, name);
    if (known && !device.empty())
      db.run("INSERT OR IGNORE INTO installs (device, app) VALUES (?, ?)", device, known);
    return std::to_string(known);
  }
  if (action == "bonus_received")
    db.run("UPDATE installs SET is_given = 1 WHERE device = ? AND app = ?", device, app);
  if (action == "save_show_ad") db.run("UPDATE apps SET shown = shown + 1 WHERE id = ?", other);
  if (action == "redirect_save_ads") db.run("UPDATE apps SET clicked = clicked + 1 WHERE id = ?", other);
  if (action == "redirect_save") db.run("UPDATE apps SET chosen = chosen + 1 WHERE id = ?", other);
  return "";
}

const Feature BANNERS{SCHEMA};

}
