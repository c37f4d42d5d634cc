/*
 * Opens listening sockets, accepts clients and turns their addresses into text. A descriptor goes
 * into a `Socket` as soon as it exists, so an early return or an exception closes it. The sockets
 * and pipes made here don't block, so their users have to wait with poll() or epoll_wait().
 */
#include "server/sockets.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <memory>
#include <stdexcept>

namespace server {

Socket::~Socket() {
  // -1 stands for no descriptor. The move constructor leaves it behind, so that a descriptor isn't
  // closed twice.
  if (number >= 0) close(number);
}

static std::string explain(int error) {
  switch (error) {
    case EADDRINUSE:
      return "another program uses this port. --port and --relay-port choose others";
    case EACCES:
      return "only root can use this port. --port and --relay-port choose others";
    case EADDRNOTAVAIL:
      return "this machine has no such address. --host 0.0.0.0 uses all that it has";
    default:
      return std::strerror(error);
  }
}

Socket listenOn(const std::string& host, int port) {
  addrinfo wanted{.ai_flags = AI_PASSIVE, .ai_socktype = SOCK_STREAM}, *found = nullptr;
  if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found) != 0)
    throw std::runtime_error("there is no address " + host);
  const std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(found, freeaddrinfo);
  int error = 0;
  // Tries the addresses in turn and keeps the first that works. If none does, the message explains
  // the last error.
  for (const addrinfo* address = found; address; address = address->ai_next) {
    Socket socket(::socket(address->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
    // Allows a restart on the same port at once. Two running servers still can't share a port.
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    if (bind(socket, address->ai_addr, address->ai_addrlen) == 0 && listen(socket, SOMAXCONN) == 0)
      return socket;
    // Saved at once, because closing the socket at the end of this pass may change errno.
    error = errno;
  }
  throw std::runtime_error("can't listen at " + host + ", port " + std::to_string(port) + ": " +
                           explain(error));
}

int portOf(const Socket& socket) {
  sockaddr_storage own{};
  socklen_t size = sizeof own;
  // Asks the system, because it chooses the port if listenOn() was called with 0.
  getsockname(socket, reinterpret_cast<sockaddr*>(&own), &size);
  return ntohs(own.ss_family == AF_INET6 ? reinterpret_cast<const sockaddr_in6&>(own).sin6_port
                                         : reinterpret_cast<const sockaddr_in&>(own).sin_port);
}

std::string addressText(const sockaddr* address) {
  char text[INET6_ADDRSTRLEN] = "";
  if (address->sa_family == AF_INET)
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(address)->sin_addr, text, sizeof text);
  else if (address->sa_family == AF_INET6) {
    // A socket for both IPv4 and IPv6 gives an IPv4 client an IPv6 address. Its last four bytes are the IPv4
    // address.
    const in6_addr& from = reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr;
    const bool isOld = IN6_IS_ADDR_V4MAPPED(&from);
    inet_ntop(isOld ? AF_INET : AF_INET6, isOld ? &from.s6_addr[12] : &from.s6_addr[0], text, sizeof text);
  }
  return text;
}

bool isThisMachine(std::string_view address) { return address.starts_with("127.") || address == "::1"; }

std::size_t maxOpenFiles() {
  rlimit files{};
  return getrlimit(RLIMIT_NOFILE, &files) == 0 ? files.rlim_cur : 256;
}
void raiseFileLimit() {
  rlimit files{};
  if (getrlimit(RLIMIT_NOFILE, &files) != 0) return;
  // A process may raise its soft limit up to the hard one without special rights.
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}

Socket acceptConnection(const Socket& listener, std::string& address) {
  sockaddr_storage from{};
  socklen_t size = sizeof from;
  // Linux doesn't pass these flags on from the listener, so each connection needs them again.
  Socket socket(accept4(listener, reinterpret_cast<sockaddr*>(&from), &size, SOCK_NONBLOCK | SOCK_CLOEXEC));
  if (socket < 0) return socket;
  const int yes = 1;
  setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
  address = addressText(reinterpret_cast<const sockaddr*>(&from));
  return socket;
}

WakeUpPipe::WakeUpPipe() {
  int ends[2];
  if (pipe2(ends, O_NONBLOCK | O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
  readEnd = Socket(ends[0]), writeEnd = Socket(ends[1]);
}
void WakeUpPipe::notify() const {
  // Only an interrupted write is repeated. If the pipe is full, the write fails, but the bytes
  // already in it wake the reader.
  while (write(writeEnd, "", 1) < 0 && errno == EINTR) {
  }
}

}
