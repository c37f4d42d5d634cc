#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>

#include "engine/devices.h"
#include "engine/thread_pool.h"

namespace engine {

namespace {

constexpr int PATIENCE = 3000;  // ms for connecting to one address
// Limit for the bytes that wait for a slow peer.
constexpr std::size_t BACKLOG = std::size_t(4) << 20;

// Runs on a worker, because looking up a name and connecting may take seconds.
int reach(const std::string& host, int port) {
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_socktype = SOCK_STREAM;
  if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0) return -1;
  int result = -1;
  for (const addrinfo* a = found; a && result < 0; a = a->ai_next) {
    const int s = socket(a->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (s < 0) continue;
    bool good = connect(s, a->ai_addr, a->ai_addrlen) == 0;
    if (!good && errno == EINPROGRESS) {
      pollfd wait{s, POLLOUT, 0};
      int error = 1;
      socklen_t size = sizeof error;
      good = poll(&wait, 1, PATIENCE) == 1 && getsockopt(s, SOL_SOCKET, SO_ERROR, &error, &size) == 0 &&
             error == 0;
    }
    if (good)
      result = s;
    else
      close(s);
  }
  freeaddrinfo(found);
  const int on = 1;
  if (result >= 0) setsockopt(result, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  return result;
}

struct Link {  // shared with the worker, which may finish after the socket was closed
  static constexpr int WAITING = -2, FAILED = -1;
  std::atomic<int> file{WAITING};
  ~Link() {
    if (file >= 0) close(file);
  }
};

class TcpSocket : public Socket {
 public:
  TcpSocket(std::shared_ptr<Link> link, std::shared_ptr<int> count)
      : link(std::move(link)), count(std::move(count)) {
    ++*this->count;
  }
  ~TcpSocket() override { --*count; }

  State state() override {
    send();
    const int file = link->file;
    return over || file == Link::FAILED ? closed : file == Link::WAITING ? connecting : open;
  }

  std::string read() override {
    std::string bytes;
    if (state() != open) return bytes;
    char part[16384];
    while (true) {
      const ssize_t n = recv(link->file, part, sizeof part, 0);
      if (n > 0) {
        bytes.append(part, std::size_t(n));
        continue;
      }
      if (n == 0 || (errno != EAGAIN && errno != EWOULDBLOCK && errno != EINTR)) over = true;
      return bytes;
    }
  }

  bool write(std::string_view bytes) override {
    if (state() != open || waiting.size() + bytes.size() > BACKLOG) return false;
    waiting += bytes;
    send();
    return !over;
  }

 private:
  void send() {
    while (!waiting.empty() && !over) {
      const ssize_t n = ::send(link->file, waiting.data(), waiting.size(), MSG_NOSIGNAL);
      if (n <= 0) {
        over = errno != EAGAIN && errno != EWOULDBLOCK && errno != EINTR;
        return;
      }
      waiting.erase(0, std::size_t(n));
    }
  }

  std::shared_ptr<Link> link;
  std::shared_ptr<int> count;
  std::string waiting;  // to be sent
  bool over = false;
};

class TcpSockets : public Sockets {
 public:
  std::unique_ptr<Socket> connect(std::string host, int port) override {
    auto link = std::make_shared<Link>();
    workers.add([link, host = std::move(host), port] { link->file = reach(host, port); });
    return std::make_unique<TcpSocket>(link, count);
  }
  int openCount() override { return *count; }

 private:
  std::shared_ptr<int> count = std::make_shared<int>(0);
  ThreadPool workers{4};
};

}

std::unique_ptr<Sockets> makeSockets() { return std::make_unique<TcpSockets>(); }

}
