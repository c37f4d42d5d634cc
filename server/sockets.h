// Sockets that close themselves, and helpers for the HTTP server and the relay.
#pragma once
#include <string>
#include <utility>

struct sockaddr;

namespace server {

class Socket {
 public:
  explicit Socket(int number = -1) : number(number) {}
  Socket(Socket&& other) noexcept : number(std::exchange(other.number, -1)) {}
  Socket& operator=(Socket&& other) noexcept {
    std::swap(number, other.number);
    return *this;
  }
  ~Socket();
  operator int() const { return number; }

 private:
  int number;
};

// Port 0: any free one. Throws std::runtime_error if the port is taken.
Socket listenOn(const std::string& host, int port);
int portOf(const Socket&);
std::string addressText(const sockaddr*);  // "192.168.0.7"
bool isThisMachine(std::string_view address);
std::size_t maxOpenFiles();  // limit of this process, sockets included
void raiseFileLimit();       // to the hard limit of this process
// Accepts a waiting connection. Returns a negative socket if no connection is waiting or an error occurs.
// `address` becomes the client's IP address.
Socket acceptConnection(const Socket& listener, std::string& address);
// Wakes a thread that waits in poll() or epoll_wait() and watches `readEnd` there (the "self-pipe trick").
struct WakeUpPipe {
  WakeUpPipe();
  void notify() const;
  Socket readEnd, writeEnd;
};

}
