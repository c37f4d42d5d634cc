#include "server/http_server.h"

#include <fcntl.h>
#include <ifaddrs.h>
#include <microhttpd.h>
#include <net/if.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <vector>

#include "server/sockets.h"

namespace server {

namespace {

using Clock = std::chrono::steady_clock;

// Bytes. Longer request bodies are handled one at a time, because the handler makes several copies of a body.
constexpr std::size_t LONG = 1 << 20;

struct Connection {
  enum State { reading, handling, writing, closing };
  MHD_Connection* handle;
  int socket;
  State state = reading;
  bool isComplete = false;  // the whole request has arrived
  Clock::time_point bodyStarted;
  Clock::time_point deadline;  // a client that takes longer is disconnected
  std::size_t length = 0;      // of the body, as the client announced it
  std::size_t held = 0;        // bytes in memory: the body, later the response text
  HttpRequest request;
  HttpResponse response;
  std::list<Connection>::iterator place;
};

MHD_Result storeHeader(void* headers, MHD_ValueKind, const char* name, const char* value) {
  std::string small(name);
  for (char& c : small)
    if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
  static_cast<std::map<std::string, std::string>*>(headers)->emplace(std::move(small), value ? value : "");
  return MHD_YES;
}

}

// The callbacks run on the single thread of libmicrohttpd, work() on the worker threads.
struct HttpServer::Inner {
  Inner(const std::string& host, int wantedPort, int workers, const Limits& given,
        std::function<HttpResponse(HttpRequest&)> givenHandler)
      : limits(given),
        handler(std::move(givenHandler)),
        listener(listenOn(host, wantedPort)),
        port(portOf(listener)) {
    // A connection needs up to two file descriptors: one for its socket, one for the file that the client
    // downloads. About half of all descriptors remain for the relay (relay.h).
    limits.connections = std::min(limits.connections, maxOpenFiles() / 4);
    daemon =
        MHD_start_daemon(MHD_USE_AUTO_INTERNAL_THREAD | MHD_ALLOW_SUSPEND_RESUME, 0, nullptr, nullptr,
                         &receive, this, MHD_OPTION_LISTEN_SOCKET, int(listener), MHD_OPTION_CONNECTION_LIMIT,
                         unsigned(2 * limits.connections), MHD_OPTION_CONNECTION_TIMEOUT,
                         unsigned(limits.seconds), MHD_OPTION_CONNECTION_MEMORY_LIMIT, 2 * limits.header,
                         MHD_OPTION_NOTIFY_CONNECTION, &connectionChanged, this, MHD_OPTION_END);
    if (!daemon) throw std::runtime_error("can't listen at " + host);
    for (int i = 0; i < workers; ++i) threads.emplace_back([this] { work(); });
  }
  ~Inner() {
    MHD_quiesce_daemon(daemon);
    {
      const std::lock_guard lock(mutex);
      isEnding = true;
    }
    changed.notify_all();
    for (std::thread& thread : threads) thread.join();
    {
      std::unique_lock lock(mutex);
      changed.wait_for(lock, std::chrono::seconds(1), [this] { return !unanswered; });
    }
    MHD_stop_daemon(daemon);
  }

  void work() {
    std::unique_lock lock(mutex);
    for (;;) {
      auto job = jobs.end();
      changed.wait(lock, [&] {
        job = std::ranges::find_if(jobs, [this](const Connection* connection) {
          return !isBusyWithLong || connection->request.body.size() <= LONG;
        });
        return job != jobs.end() || (isEnding && jobs.empty());
      });
      if (job == jobs.end()) return;
      Connection& connection = **job;
      jobs.erase(job);
      const bool isLong = connection.request.body.size() > LONG;
      if (isLong) isBusyWithLong = true;
      lock.unlock();
      connection.response = handler(connection.request);
      std::string().swap(connection.request.body);
      MHD_resume_connection(connection.handle);
      lock.lock();
      if (!isLong) continue;
      isBusyWithLong = false;
      changed.notify_all();
    }
  }

  static void connectionChanged(void* self, MHD_Connection* handle, void** connection,
                                MHD_ConnectionNotificationCode what) {
    if (what == MHD_CONNECTION_NOTIFY_STARTED)
      *connection = &static_cast<Inner*>(self)->addConnection(handle);
    else
      static_cast<Inner*>(self)->removeConnection(*static_cast<Connection*>(*connection));
  }

  Connection& addConnection(MHD_Connection* handle) {
    Connection& connection = connections.emplace_back();
    connection.place = std::prev(connections.end());
    connection.handle = handle;
    connection.socket = MHD_get_connection_info(handle, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
    connection.request.address =
        addressText(MHD_get_connection_info(handle, MHD_CONNECTION_INFO_CLIENT_ADDRESS)->client_addr);
    extendDeadline(connection, 0);
    ++active;
    disconnectSlowClients();
    while (active > limits.connections && disconnect(std::ranges::find_if(connections, waitsForClient))) {
    }
    return connection;
  }

  void removeConnection(const Connection& connection) {
    if (connection.state != Connection::closing) {
      --active;
      held -= connection.held;
    }
    if (connection.isComplete) {
      const std::lock_guard lock(mutex);
      if (!--unanswered) changed.notify_all();
    }
    connections.erase(connection.place);
  }

  // --- limits
  void extendDeadline(Connection& connection, std::size_t bytes) const {
    connection.deadline = Clock::now() + std::chrono::seconds(limits.seconds) +
                          std::chrono::milliseconds(bytes * 1000 / limits.slowest);
  }

  static bool waitsForClient(const Connection& connection) {
    return connection.state == Connection::reading || connection.state == Connection::writing;
  }

  // Shuts the socket down. libmicrohttpd notices that and removes the connection.
  bool disconnect(std::list<Connection>::iterator connection) {
    if (connection == connections.end()) return false;
    connection->state = Connection::closing;
    --active;
    held -= connection->held;
    const linger atOnce{.l_onoff = 1, .l_linger = 0};  // when the socket closes, unsent data is discarded
    setsockopt(connection->socket, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    shutdown(connection->socket, SHUT_RDWR);
    return true;
  }

  // Disconnects clients whose deadline has passed. libmicrohttpd itself disconnects clients that neither send
  // nor read anything for `limits.seconds`.
  void disconnectSlowClients() {
    const auto now = Clock::now();
    if (now < nextCheck) return;
    nextCheck = now + std::chrono::seconds(1);
    for (auto connection = connections.begin(); connection != connections.end(); ++connection)
      if (waitsForClient(*connection) && connection->deadline < now) disconnect(connection);
  }

  void limitMemory(Connection& connection, std::size_t bytes) {
    held += bytes - connection.held;
    connection.held = bytes;
    const auto now = Clock::now();
    const auto secondsPerByte = [now](const Connection& one) {
      return std::chrono::duration<double>(now - one.bodyStarted).count() / double(one.held);
    };
    // Disconnects the slowest clients first, not those with the most data.
    while (held > limits.held) {
      auto slowest = connections.end();
      for (auto one = connections.begin(); one != connections.end(); ++one)
        if (waitsForClient(*one) && one->held &&
            (slowest == connections.end() || secondsPerByte(*one) > secondsPerByte(*slowest)))
          slowest = one;
      if (!disconnect(slowest)) return;
    }
  }

  // --- requests
  static MHD_Result receive(void* self, MHD_Connection* handle, const char* path, const char* method,
                            const char*, const char* bytes, std::size_t* count, void** hasBegun) {
    Inner& inner = *static_cast<Inner*>(self);
    Connection& connection = *static_cast<Connection*>(
        MHD_get_connection_info(handle, MHD_CONNECTION_INFO_SOCKET_CONTEXT)->socket_context);
    if (connection.state == Connection::handling) return inner.send(connection);
    if (connection.state != Connection::reading) return MHD_NO;
    if (!*hasBegun) {
      *hasBegun = &connection;
      connection.request.method = method, connection.request.path = path;
      return inner.readHeaders(connection);
    }
    if (!*count) return inner.queueJob(connection);
    std::string& body = connection.request.body;
    if (body.size() + *count > inner.limits.body) return MHD_NO;
    if (body.capacity() > LONG) body.reserve(connection.length);
    body.append(bytes, *count);
    *count = 0;
    inner.limitMemory(connection, body.size());
    return MHD_YES;
  }

  MHD_Result readHeaders(Connection& connection) {
    const auto* header = MHD_get_connection_info(connection.handle, MHD_CONNECTION_INFO_REQUEST_HEADER_SIZE);
    if (header->header_size > limits.header) return refuse(connection, 431);
    auto& headers = connection.request.headers;
    MHD_get_connection_values(connection.handle, MHD_HEADER_KIND, &storeHeader, &headers);
    std::size_t length = 0;
    if (const auto text = headers.find("content-length"); text != headers.end())
      std::from_chars(text->second.data(), text->second.data() + text->second.size(), length);
    else if (headers.contains("transfer-encoding"))
      return refuse(connection, 411);
    if (length > limits.body) return refuse(connection, 413);
    connection.length = length;
    connection.bodyStarted = Clock::now();
    extendDeadline(connection, length);
    return MHD_YES;
  }

  MHD_Result refuse(Connection& connection, int status) {
    connection.response.status = status;
    return send(connection);
  }

  MHD_Result queueJob(Connection& connection) {
    {
      const std::lock_guard lock(mutex);
      if (isEnding) return MHD_NO;
      connection.state = Connection::handling;
      connection.isComplete = true;
      ++unanswered;
      MHD_suspend_connection(connection.handle);
      jobs.push_back(&connection);
    }
    changed.notify_one();
    return MHD_YES;
  }

  MHD_Result send(Connection& connection) {
    HttpResponse& response = connection.response;
    MHD_Response* reply = nullptr;
    std::size_t length = 0;
    if (!response.file.empty()) {
      const int file = open(response.file.c_str(), O_RDONLY | O_CLOEXEC);
      struct stat about{};
      if (file >= 0 && fstat(file, &about) == 0) {
        length = std::size_t(about.st_size);
        reply = MHD_create_response_from_fd64(length, file);
      } else {
        response.status = 503;
      }
    }
    if (!reply) {
      length = response.text.size();
      reply = MHD_create_response_from_buffer(length, response.text.data(), MHD_RESPMEM_PERSISTENT);
    }
    if (!reply) return MHD_NO;
    MHD_add_response_header(reply, MHD_HTTP_HEADER_CONNECTION, "close");
    connection.state = Connection::writing;
    extendDeadline(connection, length);
    limitMemory(connection, response.text.size());
    const MHD_Result result = MHD_queue_response(connection.handle, unsigned(response.status), reply);
    MHD_destroy_response(reply);
    return result;
  }

  Limits limits;
  const std::function<HttpResponse(HttpRequest&)> handler;
  const Socket listener;
  const int port;
  MHD_Daemon* daemon = nullptr;

  std::list<Connection> connections;  // oldest first
  std::size_t active = 0;             // connections that aren't closing
  std::size_t held = 0;               // bytes that the active connections hold in memory
  Clock::time_point nextCheck;

  std::mutex mutex;  // protects `jobs`, `unanswered` and the flags below
  std::condition_variable changed;
  std::deque<Connection*> jobs;  // these connections are suspended, so libmicrohttpd doesn't remove them
  std::size_t unanswered = 0;    // connections with a complete request
  bool isEnding = false, isBusyWithLong = false;

  std::vector<std::thread> threads;
};

HttpServer::HttpServer(const std::string& host, int port, int workers, const Limits& limits,
                       std::function<HttpResponse(HttpRequest&)> handler)
    : inner(std::make_unique<Inner>(host, port, workers, limits, std::move(handler))) {}
HttpServer::~HttpServer() = default;
int HttpServer::port() const { return inner->port; }

std::string localNetworkAddress() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return "";
  const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> addresses(all, freeifaddrs);
  for (const ifaddrs* one = all; one; one = one->ifa_next)
    if (one->ifa_addr && one->ifa_addr->sa_family == AF_INET && (one->ifa_flags & IFF_UP) &&
        !(one->ifa_flags & IFF_LOOPBACK))
      return addressText(one->ifa_addr);
  return "";
}

}
