// A publish/subscribe relay for online battles. It sends each message to all clients on the sender's channel,
// including the sender (net/relay_frames.h).
//
// The relay doesn't check who its clients are, and doesn't read the messages. One thread serves all clients
// with epoll.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace server {

class Relay {
 public:
  // The relay refuses or disconnects clients that exceed a limit. If a client joins a full channel, the relay
  // disconnects the client on that channel that has been silent longest.
  struct Limits {
    std::size_t connections = 4000;
    std::size_t fromOneAddress = 100;  // a school may share one address
    std::size_t onOneChannel = 8;      // two players, and their earlier connections that broke
    std::size_t unread = 1 << 20;      // bytes that wait for a slow client
    // A token bucket for each client, in bytes. In a battle, a client sends about 10 KB a second, and more when
    // many units start moving at the same time.
    std::size_t atOnce = 1 << 20, perSecond = 64 << 10;
    int silence = 60;  // a client that sends nothing for so many seconds is disconnected
  };
  struct Counts {
    std::uint64_t connections = 0, messages = 0, received = 0, sent = 0;  // received, sent: bytes
    // Clients that the relay refused, or disconnected for another reason than `silence`. Clients that left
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
