// A publish/subscribe relay for online battles: it sends each message to all clients on the same channel
// (net/relay_frames.h).
//
// The relay knows no players and doesn't read the messages. One thread serves all clients with epoll.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace server {

class Relay {
 public:
  // The relay refuses or disconnects clients that exceed a limit. On a full channel it disconnects the client
  // that has been silent longest.
  struct Limits {
    std::size_t connections = 4000;
    std::size_t fromOneAddress = 100;  // a school may share one address
    std::size_t onOneChannel = 8;      // two players, and their earlier connections that broke
    std::size_t unread = 1 << 20;      // bytes that a slow client hasn't read yet
    // A token bucket for each client, in bytes. A battle needs 10 KB a second, and more when many units set
    // out at once.
    std::size_t atOnce = 1 << 20, perSecond = 64 << 10;
    int silence = 60;  // seconds without a message from the client
  };
  struct Counts {
    std::uint64_t connections = 0, messages = 0, received = 0, sent = 0;  // received, sent: bytes
    // Clients that the relay refused, or disconnected for breaking a rule. Clients that left or fell silent
    // don't count.
    std::uint64_t disconnected = 0;
  };

  // Port 0: any free one. Throws std::runtime_error if the port is taken. `log` is called on the relay's
  // thread.
  Relay(const std::string& host, int port, const Limits&, std::function<void(const std::string&)> log = {});
  ~Relay();

  int port() const;
  Counts counts() const;  // since the start

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
