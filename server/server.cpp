#include "server/server.h"

#include <ctime>
#include <mutex>

#include "api/banners.h"
#include "core/format.h"
#include "engine/files.h"
#include "server/actions.h"
#include "server/banners.h"
#include "server/door.h"
#include "server/polls.h"
#include "server/relay.h"
#include "server/uploads.h"

namespace server {

namespace {

constexpr int WORKERS = 4;

std::string textOf(const json& answer) {
  return answer.is_null() ? "" : answer.dump(-1, ' ', false, json::error_handler_t::replace);
}

// Who asks for what, and with which fields.
struct Form {
  std::string text, address;
  net::FormFields fields;
};

using Answer = Door::Answer;

}

struct Server::Inner {
  explicit Inner(Options given) : options(std::move(given)) {
    if (!options.now) options.now = [] { return std::int64_t(std::time(nullptr)); };
    if (!options.log) options.log = [](const std::string&) {};
    allActions();  // two of one name stop it here, not each of its answers

    std::error_code error;
    for (const char* folder : {"static", "ads", "banners"})  // uploads and banners will lie there
      std::filesystem::create_directories(options.data / folder, error);

    relay = std::make_unique<Relay>(options.host, options.relayPort, Relay::Limits{}, options.log);
    options.access.relayPort = relay->port();
    door = std::make_unique<Door>(options.host, options.port, WORKERS, Door::Limits{},
                                  [this](Door::Visit& visit) { return answer(visit); });
    if (options.access.address.empty()) {
      const bool isAnywhere = options.host == "0.0.0.0" || options.host == "::";
      const std::string own = isAnywhere ? ownAddress() : options.host;
      const std::string host = own.empty()                          ? "127.0.0.1"
                               : own.find(':') != std::string::npos ? '[' + own + ']'
                                                                    : own;
      options.access.address = "http://" + host + ':' + std::to_string(door->port());
    }
  }

  Answer answer(Door::Visit& visit) {
    try {
      if (visit.method == "GET" || visit.method == "HEAD") return fetch(visit.path);
      if (visit.method != "POST") return {405};
      openWorld();
      return visit.path == net::UPLOAD ? upload(visit) : answerForm(visit);
    } catch (const std::exception& e) {
      options.log(std::string("request failed: ") + e.what());
      return {500};
    }
  }

  Answer fetch(const std::string& path) const {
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
      if (staysInside(wanted) && std::filesystem::is_regular_file(file, error)) return {.file = file};
    }
    return {404};
  }
  static bool staysInside(const std::filesystem::path& wanted) {
    return wanted.is_relative() && std::ranges::find(wanted, "..") == wanted.end();
  }

  Answer answerForm(Door::Visit& visit) {
    auto fields = net::parseForm(visit.body);
    if (!fields) return {400};
    const Form form{std::move(visit.body), visit.address, std::move(*fields)};
    if (visit.path == net::GATEWAY) return withPlayer(form, act);
    if (visit.path == net::DELIVERY)
      return withPlayer(form, [&](Books& books, const Request& request) {
        return perform(books, request,
                       [&] { return nextDelivery(books, request, options.access.deliveryKey); });
      });
    const std::lock_guard lock(mutex);
    if (visit.path == api::banners::PATH) return {200, answerBanner(*books, form.fields, form.address)};
    if (visit.path == net::ERROR_REPORT) return {200, keepsErrors(form) ? "1" : "0"};
    return {404};
  }

  bool keepsErrors(const Form& form) const {
    constexpr int MOST = 60;
    const auto report = form.fields.find("data");
    return report != form.fields.end() &&
           books->pace.allows("errors of " + form.address, MOST, HOUR, books->now()) &&
           keepErrors(*books, report->second);
  }

  Answer upload(const Door::Visit& visit) {
    Form form{.address = visit.address};
    for (const std::string_view name : net::UPLOAD_HEADERS) {
      const auto header = visit.headers.find(core::lowerCase(name));
      form.fields[std::string(name)] = header == visit.headers.end() ? "" : header->second;
    }
    form.text = net::uploadForm(form.fields, visit.body);
    return withPlayer(form, [&](Books& books, const Request& upload) {
      const auto files = options.data / "static";
      if (upload.text("filename") == AVATAR)
        return perform(books, upload, [&] { return keepAvatar(upload, files, visit.body); });
      // All players would walk these ways.
      if (!books.isOwn && (upload.player <= 0 || upload.player != options.access.tester))
        return refused("only developers send files");
      return perform(books, upload, [&] { return keepUpload(upload, files, visit.body); });
    });
  }

  void openWorld() {
    const std::lock_guard lock(mutex);
    if (books) return;
    books = std::make_unique<Books>(options.data / "server.db", options.now, options.dictionary, options.log);
    if (const auto texts = engine::readFile(options.phrases)) {
      store::Transaction change(books->database);
      addPhrases(*books, *texts);
      change.commit();
    }
    books->texts = options.texts;
    books->admin = options.admin;
    books->isOwn = options.access.server == net::OWN_SERVER;
    books->aside = [this](const std::function<void()>& work) {
      struct Open {
        explicit Open(std::mutex& mutex) : mutex(mutex) { mutex.unlock(); }
        ~Open() { mutex.lock(); }
        std::mutex& mutex;
      } open(mutex);
      work();
    };
  }

  template <class Act>
  Answer withPlayer(const Form& form, Act act) {
    Request request{.fields = form.fields, .address = form.address};
    request.action = request.text("action");
    // Who asks for a new number is nobody yet, whatever he was elsewhere.
    request.player = request.action == "registerUser" ? 0 : request.number("id");
    std::string secret;
    if (request.player) {
      const std::lock_guard lock(mutex);
      const auto known = secretOf(*books, request.player);
      if (!known) return {403, textOf(refused(net::UNKNOWN_PLAYER))};
      // Players from before there were secrets get one, but only where nobody else can come first.
      if (known->empty() && !books->isOwn) return {403, textOf(refused(net::UNKNOWN_PLAYER))};
      secret = *known;
      request.signature = request.number("auth_number");
    }
    if (!isSigned(form.text, secret) || request.signature < 0)
      return {403, textOf({{"refused", net::WRONG_SIGNATURE}, {"date", net::isoDate(options.now())}})};
    const std::lock_guard lock(mutex);
    return {200, textOf(act(*books, request))};
  }

  // The digest is made with the player's own date, which may be a day from ours.
  bool isSigned(std::string_view form, const std::string& secret) const {
    constexpr int DAYS[] = {0, -1, 1};
    return std::ranges::any_of(DAYS, [&](int days) {
      return net::isSigned(form, options.access.requestKey + secret,
                           net::isoDate(options.now() + days * DAY));
    });
  }

  Options options;
  std::mutex mutex;  // one request at a time changes the books
  std::unique_ptr<Books> books;
  std::unique_ptr<Relay> relay;
  std::unique_ptr<Door> door;  // the first to close
};

Server::Server(Options options) : inner(std::make_unique<Inner>(std::move(options))) {}
Server::~Server() = default;
void Server::open() { inner->openWorld(); }
const net::Access& Server::access() const { return inner->options.access; }
std::vector<Server::Reminder> Server::takeReminders() {
  inner->openWorld();
  const std::lock_guard lock(inner->mutex);
  Books& books = *inner->books;
  std::vector<Reminder> due;
  store::Transaction change(books.database);
  // Of what fell due while the server was off only each player's last one still means something.
  books.each(
      "SELECT player, text, max(due) FROM reminders WHERE due BETWEEN ? AND ? GROUP BY player ORDER BY 3",
      [&](const store::Statement& row) { due.push_back({row.integer(0), std::string(row.text(1))}); },
      books.now() - DAY, books.now());
  books.run("DELETE FROM reminders WHERE due <= ?", books.now());
  change.commit();
  return due;
}
const Relay& Server::relay() const { return *inner->relay; }

}
