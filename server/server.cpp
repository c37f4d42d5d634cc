#include "server/server.h"

#include <httplib.h>
#include <openssl/crypto.h>

#include <atomic>
#include <ctime>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "server/actions.h"
#include "server/relay.h"

namespace server {

namespace {

constexpr std::size_t LARGEST_BODY = 24 << 20;  // a backup of 8 MB, every byte of it escaped
constexpr int THREADS = 4;

std::string textOf(const json& answer) {
  return answer.is_null() ? "" : answer.dump(-1, ' ', false, json::error_handler_t::replace);
}

}

struct Server::Inner {
  explicit Inner(Options given) : options(std::move(given)) {
    if (!options.now) options.now = [] { return std::int64_t(std::time(nullptr)); };
    if (!options.log) options.log = [](const std::string&) {};

    http.new_task_queue = [] { return new httplib::ThreadPool(THREADS); };
    http.set_keep_alive_max_count(1);  // no idle connection holds up the end
    http.set_payload_max_length(LARGEST_BODY);
    http.set_read_timeout(10);
    http.set_tcp_nodelay(true);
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
    for (const auto& files : {options.data / "static", options.shipped})
      if (std::filesystem::is_directory(files))
        http.set_mount_point(std::string(net::STATIC), files.string());
    if (std::filesystem::is_directory(options.pictures))
      http.set_mount_point(std::string(net::STATIC) + "/images", options.pictures.string());
    answer(net::GATEWAY, [this](World& world, const net::Fields& fields, std::string& text) {
      return withPlayer(fields, text, [&](const Request& request) { return act(world, request); });
    });
    answer(net::DELIVERY, [this](World& world, const net::Fields& fields, std::string& text) {
      return withPlayer(fields, text, [&](const Request& request) {
        return nextDelivery(world, request, options.access.deliveryKey);
      });
    });
    answer(net::ERROR_REPORT, [](World& world, const net::Fields& fields, std::string& text) {
      const auto report = fields.find("data");
      text = std::to_string(int(report != fields.end() && keepErrors(world, report->second)));
      return 200;
    });

    relay = std::make_unique<Relay>(options.host, options.relayPort, Relay::Limits{}, options.log);
    options.access.relayPort = relay->port();
    const int port = options.port ? (http.bind_to_port(options.host, options.port) ? options.port : -1)
                                  : http.bind_to_any_port(options.host);
    if (port < 0) throw std::runtime_error("no port is free at " + options.host);
    const bool isAnywhere = options.host == "0.0.0.0" || options.host == "::";
    options.access.address =
        "http://" + (isAnywhere ? "127.0.0.1" : options.host) + ':' + std::to_string(port);
    thread = std::thread([this] {
      http.listen_after_bind();
      hasEnded = true;
    });
  }

  ~Inner() {
    while (!http.is_running() && !hasEnded) std::this_thread::yield();  // it can't be stopped before it runs
    http.stop();
    thread.join();
  }

  // The body is read by ourselves: the library takes forms of 8 KB at most.
  using Handler = std::function<int(World&, const net::Fields&, std::string& text)>;
  void answer(std::string_view path, Handler handle) {
    http.Post(std::string(path), [this, handle = std::move(handle)](const httplib::Request&,
                                                                    httplib::Response& response,
                                                                    const httplib::ContentReader& read) {
      std::string body;
      const bool isWhole = read([&](const char* bytes, std::size_t count) {
        if (body.size() + count > LARGEST_BODY) return false;
        body.append(bytes, count);
        return true;
      });
      const auto fields = isWhole ? net::parseForm(body) : std::nullopt;
      if (!fields) {
        response.status = isWhole ? 400 : 413;
        return;
      }
      std::string text;
      std::lock_guard lock(mutex);
      if (!world)
        world = std::make_unique<World>(options.data / "server.db", options.now, options.dictionary);
      response.status = handle(*world, *fields, text);
      response.set_content(text, "application/json");
    });
  }

  template <class Act>
  int withPlayer(const net::Fields& fields, std::string& text, Act act) {
    Request request{.fields = fields};
    request.action = request.text("action");
    request.player = request.number("id");
    const bool isKnown = isSigned(request);
    text = textOf(isKnown ? act(request) : refused("wrong signature"));
    return isKnown ? 200 : 403;
  }

  // The digest is made with the player's own date, which may be a day from ours.
  bool isSigned(const Request& request) const {
    const auto given = request.text("auth_hash");
    for (const int days : {0, -1, 1}) {
      const std::string hash = net::requestHash(options.access.requestKey, request.number("auth_number"),
                                                net::isoDate(options.now() + days * 86'400), request.player);
      if (given.size() == hash.size() && !CRYPTO_memcmp(given.data(), hash.data(), hash.size())) return true;
    }
    return false;
  }

  Options options;
  std::mutex mutex;  // one request at a time changes the world
  std::unique_ptr<World> world;
  std::unique_ptr<Relay> relay;
  httplib::Server http;
  std::atomic<bool> hasEnded = false;
  std::thread thread;
};

Server::Server(Options options) : inner(std::make_unique<Inner>(std::move(options))) {}
Server::~Server() = default;
const net::Access& Server::access() const { return inner->options.access; }
const Relay& Server::relay() const { return *inner->relay; }

}
