#include "server/server.h"

#include <ctime>
#include <mutex>

#include "api/account.h"
#include "api/banners.h"
#include "core/format.h"
#include "engine/files.h"
#include "server/accounts.h"
#include "server/actions.h"
#include "server/banners.h"
#include "server/certificate.h"
#include "server/goods.h"
#include "server/http_server.h"
#include "server/relay.h"
#include "server/reports.h"
#include "server/translations.h"
#include "server/uploads.h"
#include "store/repair.h"

namespace server {

namespace {

constexpr int WORKERS = 4;
// Bytes of a player's request without the backup in it. Valid ones are shorter than 20 KB. All players wait while
// the server reads the lists in a request.
constexpr std::size_t LONGEST_FORM = 40'000;

std::string textOf(const json& answer) { return answer.is_null() ? "" : net::dumpJson(answer); }

struct Form {
  std::string text, address;
  net::FormFields fields;
};

}

struct Server::Inner {
  explicit Inner(Options given) : options(std::move(given)) {
    if (!options.now) options.now = [] { return std::int64_t(std::time(nullptr)); };
    if (!options.log) options.log = [](const std::string&) {};
    allActions();  // finds duplicate names now, not at the first request

    std::error_code error;
    for (const char* folder : {"static", "ads", "banners"})  // for uploads and adverts
      std::filesystem::create_directories(options.data / folder, error);

    relay = std::make_unique<Relay>(options.host, options.relayPort, Relay::Limits{}, options.log);
    options.access.relayPort = relay->port();
    const bool isSafe = !options.certificate.empty();
    options.access.fingerprint = isSafe ? fingerprint(options.certificate) : "";
    httpServer = std::make_unique<HttpServer>(
        options.host, options.port, WORKERS, HttpServer::Limits{},
        [this](HttpRequest& http) { return answer(http); }, options.certificate);
    if (options.access.address.empty()) {
      const bool isAnywhere = options.host == "0.0.0.0" || options.host == "::";
      const std::string own = isAnywhere ? localNetworkAddress() : options.host;
      const std::string host = own.empty()                          ? "127.0.0.1"
                               : own.find(':') != std::string::npos ? '[' + own + ']'
                                                                    : own;
      options.access.address =
          (isSafe ? "https://" : "http://") + host + ':' + std::to_string(httpServer->port());
    }
  }

  HttpResponse answer(HttpRequest& http) {
    try {
      if (http.method == "GET" || http.method == "HEAD") return serveFile(http.path);
      if (http.method != "POST") return {405};
      openDatabase();
      return http.path == net::UPLOAD ? upload(http) : handlePost(http);
    } catch (const std::exception& e) {
      options.log(std::string("request failed: ") + e.what());
      return {500};
    }
  }

  HttpResponse serveFile(const std::string& path) const {
    if (path == net::PING) return {200, "1"};
    if (path == api::banners::PING) return {200, std::string(api::banners::PONG)};
    const std::string files = std::string(net::STATIC) + '/', pictures = files + "images/";
    const std::pair<std::string_view, std::filesystem::path> places[] = {
        {files, options.data / "static"},
        {files, options.shipped},
        {pictures, options.pictures},
        {api::banners::ADVERTS, options.data / "ads"},
        {api::banners::ICONS, options.data / "banners"}};
    for (const auto& [start, folder] : places) {
      if (folder.empty() || !path.starts_with(start)) continue;
      const std::filesystem::path wanted = path.substr(start.size());
      const auto file = folder / wanted;
      std::error_code error;
      if (isInsideFolder(wanted) && std::filesystem::is_regular_file(file, error)) return {.file = file};
    }
    return {404};
  }
  static bool isInsideFolder(const std::filesystem::path& wanted) {
    return wanted.is_relative() && std::ranges::find(wanted, "..") == wanted.end();
  }

  HttpResponse handlePost(HttpRequest& http) {
    auto fields = net::parseForm(http.body);
    if (!fields) return {400};
    const Form form{std::move(http.body), http.address, std::move(*fields)};
    if (http.path == net::GATEWAY) return runForPlayer(form, dispatch);
    if (http.path == net::DELIVERY)
      return runForPlayer(form, [&](ServerDatabase& db, const Request& request) {
        return runInTransaction(db, request,
                                [&] { return nextDelivery(db, request, options.access.deliveryKey); });
      });
    const std::lock_guard lock(mutex);
    if (http.path == api::banners::PATH) return {200, answerBanner(*db, form.fields, form.address)};
    if (http.path == net::ERROR_REPORT) return {200, storeReport(form) ? "1" : "0"};
    return {404};
  }

  bool storeReport(const Form& form) const {
    constexpr int MOST_PER_HOUR = 60;
    const auto report = form.fields.find("data");
    return report != form.fields.end() &&
           db->rateLimiter.allows("errors of " + form.address, MOST_PER_HOUR, HOUR, db->now()) &&
           storeErrors(*db, report->second);
  }

  HttpResponse upload(const HttpRequest& http) {
    Form form{.address = http.address};
    for (const std::string_view name : net::UPLOAD_HEADERS) {
      const auto header = http.headers.find(core::lowerCase(name));
      form.fields[std::string(name)] = header == http.headers.end() ? "" : header->second;
    }
    form.text = net::uploadForm(form.fields, http.body);
    return runForPlayer(form, [&](ServerDatabase& db, const Request& upload) {
      const auto files = options.data / "static";
      if (upload.text("filename") == AVATAR)
        return runInTransaction(db, upload, [&] { return storeAvatar(upload, files, http.body); });
      // Other players download path caches, so on a shared server only `tester` may upload them.
      if (!db.isEmbedded && (upload.player <= 0 || upload.player != options.access.tester))
        return refused("only developers send files");
      return runInTransaction(db, upload, [&] { return storeUpload(upload, files, http.body); });
    });
  }

  void openDatabase() {
    const std::lock_guard lock(mutex);
    if (db) return;
    db = std::make_unique<ServerDatabase>(options.data / "server.db", options.now, options.dictionary,
                                          options.log, options.access.server == net::EMBEDDED_SERVER);
    if (const auto texts = engine::readFile(options.phrases)) {
      store::Transaction change(db->database);
      addPhrases(*db, *texts);
      change.commit();
    }
    db->botPhrases = BotPhrases(options.texts);
    db->admin = options.admin;
    db->withoutLock = [this](const std::function<void()>& work) {
      struct Open {
        explicit Open(std::mutex& mutex) : mutex(mutex) { mutex.unlock(); }
        ~Open() { mutex.lock(); }
        std::mutex& mutex;
      } open(mutex);
      work();
    };
    shortenPause(*db);
  }

  static std::size_t lengthOf(const net::FormFields& fields) {
    std::size_t length = 0;
    for (const auto& [name, text] : fields)
      if (name != "gamedata") length += text.size();
    return length;
  }

  template <class Act>
  HttpResponse runForPlayer(const Form& form, Act act) {
    if (lengthOf(form.fields) > LONGEST_FORM) return {413};
    Request request{.fields = form.fields, .address = form.address};
    request.action = request.text("action");
    // A client that registers isn't a player yet, even if it has an id of another server.
    request.player = request.action == api::RegisterUser::NAME ? 0 : request.number("id");
    std::string secret;
    bool isOut = false;
    if (request.player) {
      const std::lock_guard lock(mutex);
      const auto known = secretOf(*db, request.player);
      if (!known) return {403, textOf(refused(net::UNKNOWN_PLAYER))};
      // Players of old versions have no secret, so a stranger could pretend to be them. They are refused,
      // except by the server inside the game, which no stranger can reach.
      if (known->empty() && !db->isEmbedded) return {403, textOf(refused(net::UNKNOWN_PLAYER))};
      // A banned player only gets getMyData, which tells the client of the ban. Other requests get the same
      // answer as after a wrong signature. The client then keeps its id, and can go on after `--unban`.
      isOut = isBanned(*db, request.player);
      if (isOut && request.action != api::GetMyData::NAME) return wrongSignature();
      secret = *known;
      request.serialNumber = request.number("auth_number");
    }
    if (!isSigned(form.text, secret) || request.serialNumber < 0) return wrongSignature();
    json answer;
    {
      const std::lock_guard lock(mutex);
      // Not act() for a banned player: an upload that calls itself getMyData would be stored.
      answer = isOut ? dispatch(*db, request) : act(*db, request);
    }
    return {200, textOf(answer)};
  }

  HttpResponse wrongSignature() const {
    return {403, textOf({{"refused", net::WRONG_SIGNATURE}, {"date", net::isoDate(options.now())}})};
  }

  // The signature contains the client's local date. It can be a day before or after the date in UTC.
  bool isSigned(std::string_view form, const std::string& secret) const {
    constexpr int DAYS[] = {0, -1, 1};
    return std::ranges::any_of(DAYS, [&](int days) {
      return net::isSigned(form, options.access.requestKey + secret,
                           net::isoDate(options.now() + days * DAY));
    });
  }

  Options options;
  std::mutex mutex;  // one request at a time uses the database
  std::unique_ptr<ServerDatabase> db;
  std::unique_ptr<Relay> relay;
  std::unique_ptr<HttpServer> httpServer;  // last member, because its threads use the others
};

Server::Server(Options options) : inner(std::make_unique<Inner>(std::move(options))) {}
Server::~Server() = default;
void Server::openDatabase() { inner->openDatabase(); }
const net::Access& Server::access() const { return inner->options.access; }
bool Server::keepCopy() {  // through a connection of its own, so that no request waits
  const std::filesystem::path file = inner->options.data / "server.db";
  try {
    if (store::isDamaged(file)) {
      inner->options.log(file.string() + " is damaged");
      const std::filesystem::path copy = store::copyPath(file);
      return !std::filesystem::exists(copy) || store::isDamaged(copy);
    }
    store::Database database(file, store::Database::readOnly);
    store::keepCopy(database, file);
  } catch (const store::DatabaseError& error) {  // the former copy stays
    inner->options.log("Can't copy " + file.string() + ": " + error.what());
  }
  return true;
}
std::vector<Server::Reminder> Server::takeReminders() {
  inner->openDatabase();
  const std::lock_guard lock(inner->mutex);
  ServerDatabase& db = *inner->db;
  std::vector<Reminder> due;
  store::Transaction change(db.database);
  // If several reminders of a player became due while the server was off, only the last one is still useful.
  db.each(
      "SELECT player, text, max(due) FROM reminders WHERE due BETWEEN ? AND ? GROUP BY player ORDER BY 3",
      [&](const store::Statement& row) { due.push_back({row.integer(0), std::string(row.text(1))}); },
      db.now() - DAY, db.now());
  db.run("DELETE FROM reminders WHERE due <= ?", db.now());
  change.commit();
  return due;
}
const Relay& Server::relay() const { return *inner->relay; }

}
