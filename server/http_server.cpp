#include "server/http_server.h"

#include <fcntl.h>
#include <ifaddrs.h>
#include <microhttpd.h>
#include <net/if.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <sys/stat.h>

#include <algorithm>
#include <charconv>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <set>
#include <stdexcept>
#include <thread>
#include <vector>

#include "server/sockets.h"

namespace server {

namespace {

struct Connection {
  enum State { reading, handling, writing, closing };
  MHD_Connection* handle;
  int socket;
  State state = reading;
  std::size_t held = 0;  // bytes in memory: the body, later the response text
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
  Inner(const std::string& host, int wantedPort, int workers, const Limits& limits,
        std::function<HttpResponse(HttpRequest&)> handler, const std::string& certificate)
      : limits(limits),
        handler(std::move(handler)),
        listener(listenOn(host, wantedPort)),
        port(portOf(listener)) {
    // A connection needs up to two file descriptors: one for its socket, one for the file that the client
    // downloads. About half of all descriptors remain for the relay (relay.h).
    this->limits.connections = std::min(limits.connections, maxOpenFiles() / 4);
    // While a client says nothing in the handshake, libmicrohttpd would be busy with epoll, but not with poll.
    // Without MHD_USE_TLS, it ignores the certificate.
    const unsigned manner =
        certificate.empty() ? MHD_USE_AUTO_INTERNAL_THREAD : MHD_USE_POLL_INTERNAL_THREAD | MHD_USE_TLS;
    daemon = MHD_start_daemon(
        manner | MHD_ALLOW_SUSPEND_RESUME, 0, nullptr, nullptr, &receive, this, MHD_OPTION_LISTEN_SOCKET,
        int(listener), MHD_OPTION_CONNECTION_LIMIT, unsigned(2 * this->limits.connections),
        MHD_OPTION_CONNECTION_TIMEOUT, unsigned(limits.seconds), MHD_OPTION_CONNECTION_MEMORY_LIMIT,
        2 * limits.header, MHD_OPTION_NOTIFY_CONNECTION, &connectionChanged, this, MHD_OPTION_HTTPS_MEM_KEY,
        certificate.c_str(), MHD_OPTION_HTTPS_MEM_CERT, certificate.c_str(), MHD_OPTION_END);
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
    MHD_stop_daemon(daemon);
  }

  void work() {
    std::unique_lock lock(mutex);
    for (;;) {
      auto job = jobs.end();
      changed.wait(lock, [&] {
        job = std::ranges::find_if(
            jobs, [this](const Connection* one) { return !served.contains(one->request.address); });
        return job != jobs.end() || (isEnding && jobs.empty());
      });
      if (job == jobs.end()) break;
      Connection& connection = **job;
      jobs.erase(job);
      const auto client = served.insert(connection.request.address).first;
      lock.unlock();
      connection.response = handler(connection.request);
      std::string().swap(connection.request.body);
      MHD_resume_connection(connection.handle);
      lock.lock();
      served.erase(client);
    }
    changed.notify_all();  // the other workers can end, too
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
    // Otherwise the second half of the HTTPS greeting waits until the client has confirmed the first half.
    const int yes = 1;
    setsockopt(connection.socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    connection.request.address =
        addressText(MHD_get_connection_info(handle, MHD_CONNECTION_INFO_CLIENT_ADDRESS)->client_addr);
    ++active;
    while (active > limits.connections && disconnectOldest()) {
    }
    return connection;
  }

  void removeConnection(const Connection& connection) {
    if (connection.state != Connection::closing) {
      --active;
      held -= connection.held;
    }
    connections.erase(connection.place);
  }

  // --- limits
  // Shuts the socket of the oldest connection down that waits for its client, and holds at least `bytes` in
  // memory. libmicrohttpd notices that and removes the connection.
  bool disconnectOldest(std::size_t bytes = 0) {
    const auto connection = std::ranges::find_if(connections, [bytes](const Connection& one) {
      return (one.state == Connection::reading || one.state == Connection::writing) && one.held >= bytes;
    });
    if (connection == connections.end()) return false;
    connection->state = Connection::closing;
    --active;
    held -= connection->held;
    const linger atOnce{.l_onoff = 1, .l_linger = 0};  // when the socket closes, unsent data is discarded
    setsockopt(connection->socket, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
    shutdown(connection->socket, SHUT_RDWR);
    return true;
  }

  void limitMemory(Connection& connection, std::size_t bytes) {
    held += bytes - connection.held;
    connection.held = bytes;
    while (held > limits.held && disconnectOldest(1)) {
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
    // A reverse proxy sends the client's address in a header. From another machine, the header doesn't count: a
    // client could write any address there.
    constexpr std::size_t LONGEST_ADDRESS = 45;  // IPv6
    if (const auto client = headers.find("x-real-ip");
        client != headers.end() && isThisMachine(connection.request.address))
      connection.request.address = client->second.substr(0, LONGEST_ADDRESS);
    std::size_t length = 0;
    if (const auto text = headers.find("content-length"); text != headers.end())
      std::from_chars(text->second.data(), text->second.data() + text->second.size(), length);
    else if (headers.contains("transfer-encoding"))
      return refuse(connection, 411);
    if (length > limits.body) return refuse(connection, 413);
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

  std::mutex mutex;  // protects the members below
  std::condition_variable changed;
  std::deque<Connection*> jobs;  // these connections are suspended, so libmicrohttpd doesn't remove them
  // Addresses of the clients whose requests are being handled. A client's other requests wait meanwhile. So one
  // client can't occupy all workers.
  std::set<std::string> served;
  bool isEnding = false;

  std::vector<std::thread> threads;
};

HttpServer::HttpServer(const std::string& host, int port, int workers, const Limits& limits,
                       std::function<HttpResponse(HttpRequest&)> handler, const std::string& certificate)
    : inner(std::make_unique<Inner>(host, port, workers, limits, std::move(handler), certificate)) {}
HttpServer::~HttpServer() = default;
int HttpServer::port() const { return inner->port; }

std::string localNetworkAddress() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return "";
  const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> addresses(all, freeifaddrs);
  // Not IFF_UP: containers and virtual machines have networks of their own, which are up even while none runs.
  for (const ifaddrs* one = all; one; one = one->ifa_next)
    if (one->ifa_addr && one->ifa_addr->sa_family == AF_INET && (one->ifa_flags & IFF_RUNNING) &&
        !(one->ifa_flags & IFF_LOOPBACK))
      return addressText(one->ifa_addr);
  return "";
}

}
