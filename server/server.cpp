#include "server/server.h"

#include <httplib.h>

#include <ctime>
#include <mutex>

#include "api/banners.h"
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

// The library reads requests and finds who answers them. Its connections are texts: the sockets are the
// door's.
class Http : public httplib::Server {
 public:
  std::string answer(std::string request, const std::string& address) {
    Texts texts(std::move(request), address);
    bool isClosed = false;
    process_request(texts, true, isClosed, nullptr);
    return std::move(texts.out);
  }

 private:
  struct Texts : httplib::Stream {
    Texts(std::string in, const std::string& address) : in(std::move(in)), address(address) {}
    bool is_readable() const override { return at < in.size(); }
    bool is_writable() const override { return true; }
    ssize_t read(char* to, std::size_t size) override {
      const std::size_t count = in.copy(to, size, at);
      at += count;
      return ssize_t(count);
    }
    ssize_t write(const char* from, std::size_t size) override {
      out.append(from, size);
      return ssize_t(size);
    }
    void get_remote_ip_and_port(std::string& ip, int& port) const override { ip = address, port = 0; }
    void get_local_ip_and_port(std::string& ip, int& port) const override { ip.clear(), port = 0; }
    socket_t socket() const override { return 0; }

    const std::string in;
    const std::string& address;
    std::size_t at = 0;
    std::string out;
  };
};

}

struct Server::Inner {
  explicit Inner(Options given) : options(std::move(given)) {
    if (!options.now) options.now = [] { return std::int64_t(std::time(nullptr)); };
    if (!options.log) options.log = [](const std::string&) {};

    http.set_payload_max_length(limits.body);
    http.set_exception_handler([this](const auto&, auto& response, std::exception_ptr fault) {
      try {
        std::rethrow_exception(fault);
      } catch (const std::exception& e) {
        options.log(std::string("request failed: ") + e.what());
      }
      response.status = 500;
    });

    http.Get(std::string(net::PING),
             [](const auto&, auto& response) { response.set_content("1", "text/plain"); });
    std::error_code error;
    std::filesystem::create_directories(options.data / "static", error);  // uploads will lie there
    for (const auto& files : {options.data / "static", options.shipped})
      if (std::filesystem::is_directory(files))
        http.set_mount_point(std::string(net::STATIC), files.string());
    if (std::filesystem::is_directory(options.pictures))
      http.set_mount_point(std::string(net::STATIC) + "/images", options.pictures.string());
    answer(net::GATEWAY, [this](const Form& form) { return withPlayer(form, act); });
    answer(net::DELIVERY, [this](const Form& form) {
      return withPlayer(form, [&](World& world, const Request& request) {
        return perform(world, request,
                       [&] { return nextDelivery(world, request, options.access.deliveryKey); });
      });
    });
    answerUploads();
    answerBanners();
    answer(net::ERROR_REPORT, [this](const Form& form) {
      constexpr int MOST = 60, HOUR = 3600;
      const auto report = form.fields.find("data");
      const std::lock_guard lock(mutex);
      const bool isKept = report != form.fields.end() &&
                          world->pace.allows("errors of " + form.address, MOST, HOUR, world->now()) &&
                          keepErrors(*world, report->second);
      return Answer{200, isKept ? "1" : "0"};
    });

    relay = std::make_unique<Relay>(options.host, options.relayPort, Relay::Limits{}, options.log);
    options.access.relayPort = relay->port();
    door = std::make_unique<Door>(options.host, options.port, WORKERS, limits,
                                  [this](std::string request, const std::string& address) {
                                    return http.answer(std::move(request), address);
                                  });
    if (options.access.address.empty()) {
      const bool isAnywhere = options.host == "0.0.0.0" || options.host == "::";
      const std::string own = isAnywhere ? ownAddress() : options.host;
      options.access.address =
          "http://" + (own.empty() ? "127.0.0.1" : own) + ':' + std::to_string(door->port());
    }
  }

  struct Form {
    std::string text, address;
    net::FormFields fields;
  };
  struct Answer {
    int status = 200;
    std::string text;
  };
  // The body is read by ourselves: the library takes forms of 8 KB at most.
  void answer(std::string_view path, std::function<Answer(const Form&)> handle) {
    http.Post(std::string(path),
              [this, handle = std::move(handle)](const httplib::Request& request, httplib::Response& response,
                                                 const httplib::ContentReader& read) {
                Form form{.address = request.remote_addr};
                read([&](const char* bytes, std::size_t count) {
                  form.text.append(bytes, count);
                  return true;
                });
                auto fields = net::parseForm(form.text);
                if (!fields) {
                  response.status = 400;
                  return;
                }
                form.fields = std::move(*fields);
                openWorld();
                Answer answer = handle(form);
                response.status = answer.status;
                response.set_content(std::move(answer.text), "application/json");
              });
  }

  void answerBanners() {
    http.Get(std::string(api::banners::PING), [](const auto&, auto& response) {
      response.set_content(std::string(api::banners::PONG), "text/plain");
    });
    for (const auto& [path, folder] :
         {std::pair(api::banners::ADVERTS, "ads"), std::pair(api::banners::ICONS, "banners")}) {
      std::error_code error;
      std::filesystem::create_directories(options.data / folder, error);
      http.set_mount_point(std::string(path), (options.data / folder).string());
    }
    answer(api::banners::PATH, [this](const Form& form) {
      const std::lock_guard lock(mutex);
      return Answer{200, answerBanner(*world, form.fields, form.address)};
    });
  }

  void answerUploads() {
    http.Post(std::string(net::UPLOAD), [this](const httplib::Request& request, httplib::Response& response,
                                               const httplib::ContentReader& read) {
      std::string bytes;
      read([&](const char* part, std::size_t count) { return bytes.append(part, count), true; });
      Form form{.address = request.remote_addr};
      for (const std::string_view name : net::UPLOAD_HEADERS)
        form.fields[std::string(name)] = request.get_header_value(std::string(name).c_str());
      form.text = net::uploadForm(form.fields, bytes);
      openWorld();
      Answer answer = withPlayer(form, [&](World& world, const Request& upload) {
        if (upload.text("filename") == AVATAR)
          return perform(world, upload, [&] { return keepAvatar(upload, options.data / "static", bytes); });
        // All players would walk these ways.
        if (!world.isOwn && (upload.player <= 0 || upload.player != options.access.tester))
          return refused("only developers send files");
        return perform(world, upload, [&] { return keepUpload(upload, options.data / "static", bytes); });
      });
      response.status = answer.status;
      response.set_content(std::move(answer.text), "application/json");
    });
  }

  void openWorld() {
    const std::lock_guard lock(mutex);
    if (world) return;
    world = std::make_unique<World>(options.data / "server.db", options.now, options.dictionary);
    if (const auto texts = engine::readFile(options.phrases)) {
      store::Transaction change(world->database);
      addPhrases(*world, *texts);
      change.commit();
    }
    world->texts = options.texts;
    world->admin = options.admin;
    world->isOwn = options.access.server == net::OWN_SERVER;
    world->aside = [this](const std::function<void()>& work) {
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
      const auto known = secretOf(*world, request.player);
      if (!known) return {403, textOf(refused(net::UNKNOWN_PLAYER))};
      // Players from before there were secrets get one, but only where nobody else can come first.
      if (known->empty() && !world->isOwn) return {403, textOf(refused(net::UNKNOWN_PLAYER))};
      secret = *known;
      request.signature = request.number("auth_number");
    }
    if (!isSigned(form.text, secret) || request.signature < 0)
      return {403, textOf(refused(net::WRONG_SIGNATURE))};
    const std::lock_guard lock(mutex);
    return {200, textOf(act(*world, request))};
  }

  // The digest is made with the player's own date, which may be a day from ours.
  bool isSigned(std::string_view form, const std::string& secret) const {
    constexpr int DAYS[] = {0, -1, 1};
    return std::ranges::any_of(DAYS, [&](int days) {
      return net::isSigned(form, options.access.requestKey + secret,
                           net::isoDate(options.now() + days * 86'400));
    });
  }

  Options options;
  const Door::Limits limits;
  std::mutex mutex;  // one request at a time changes the world
  std::unique_ptr<World> world;
  std::unique_ptr<Relay> relay;
  Http http;
  std::unique_ptr<Door> door;  // the first to close
};

Server::Server(Options options) : inner(std::make_unique<Inner>(std::move(options))) {}
Server::~Server() = default;
const net::Access& Server::access() const { return inner->options.access; }
std::vector<Server::Reminder> Server::takeReminders() {
  inner->openWorld();
  const std::lock_guard lock(inner->mutex);
  World& world = *inner->world;
  std::vector<Reminder> due;
  store::Transaction change(world.database);
  world.each(
      "SELECT player, text FROM reminders WHERE due <= ? ORDER BY due",
      [&](const store::Statement& row) { due.push_back({row.integer(0), std::string(row.text(1))}); },
      world.now());
  if (!due.empty()) world.run("DELETE FROM reminders WHERE due <= ?", world.now());
  change.commit();
  return due;
}
const Relay& Server::relay() const { return *inner->relay; }

}
