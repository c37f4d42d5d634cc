// What the server's doors share: sockets that close themselves, and ports to listen at.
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

// Port 0: any free one. Throws std::runtime_error when it is taken.
Socket listenOn(const std::string& host, int port);
int portOf(const Socket&);
std::string addressText(const sockaddr*);  // "192.168.0.7"
std::size_t maxOpenFiles();                // that this process may have open, sockets included
void raiseFileLimit();                     // as many as the system gives
// Whoever knocks next; below 0: nobody. `address`: where he is.
Socket acceptConnection(const Socket& listener, std::string& address);
// Wakes a thread that polls `bell`, by ring(rope).
struct WakeUpPipe {
  WakeUpPipe();
  void notify() const;
  void drain() const;
  Socket readEnd, writeEnd;
};

}
