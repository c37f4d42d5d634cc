// Passes on what the devices of a battle tell each other. It knows no players and reads no message: whoever
// is on a channel hears all that is said there (net/frames.h). One thread serves all.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace server {

class Relay {
 public:
  // Whoever goes beyond a limit is put out; the others don't notice.
  struct Limits {
    std::size_t connections = 4000;    // in all; later ones find no room
    std::size_t fromOneAddress = 100;  // a school behind one address
    std::size_t onOneChannel = 8;      // two fight, some may watch
    std::size_t unread = 1 << 20;      // bytes that wait for a slow reader
    // What one may send: a battle needs 10 KB a second, and more at once when many set out.
    std::size_t atOnce = 1 << 20, perSecond = 64 << 10;
    int silence = 60;  // seconds
  };
  struct Counts {
    std::uint64_t connections = 0, messages = 0, received = 0, sent = 0;  // the last two in bytes
    std::uint64_t disconnected = 0;                                       // beyond a limit
  };

  // Port 0: any free one. Throws std::runtime_error when it is taken. `log` is called on the relay's thread.
  Relay(const std::string& host, int port, const Limits&, std::function<void(const std::string&)> log = {});
  ~Relay();

  int port() const;
  Counts counts() const;  // so far

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

}
