// Where requests come in and answers go out. One thread looks after all connections; workers get only what
// has arrived whole. So whoever sends half a request, or reads his answer slowly, costs a socket and holds up
// nobody.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace server {

class Door {
 public:
  // Called by the workers, several at once, with the request as it was sent. The answer goes out as it is.
  using Answer = std::function<std::string(std::string request, const std::string& address)>;

  struct Limits {
    std::size_t connections = 500;   // beyond it the one that has waited longest for its rest is closed
    std::size_t header = 16 << 10;   // bytes
    std::size_t body = 24 << 20;     // a backup of 8 MB, every byte of it escaped
    std::size_t unread = 128 << 20;  // of all requests that have not come whole
    int seconds = 10;                // for a request of usual length, and for its answer
    std::size_t slowest = 20 << 10;  // bytes a second: longer ones get more time
  };

  // Throws std::runtime_error when the port is taken. Port 0: any free one.
  Door(const std::string& host, int port, int workers, const Limits&, Answer);
  ~Door();  // lets requests end that have come whole

  int port() const;

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

// The machine's own address for others of its network; empty: it has none.
std::string ownAddress();

}
