// The game server inside the game, for players who use no other server.
#pragma once
#include <atomic>
#include <memory>
#include <mutex>

#include "net/client.h"

namespace server {
class Server;
}

namespace app {

// The server uses `app.ports().clock`, which isn't real time in tests and in runs without a window.
class EmbeddedServer : public engine::Owner {
 public:
  explicit EmbeddedServer(engine::App&);
  ~EmbeddedServer();
  const net::Access& access() const { return way; }

 private:
  // The server's address. If the server can't start, nothing answers at this address.
  net::Access way{.address = "http://127.0.0.1:1", .server = std::string(net::EMBEDDED_SERVER)};
  std::atomic<std::int64_t> now;
  std::mutex logMutex;
  std::vector<std::string> logged;  // lines from the server's threads, until the next frame
  std::unique_ptr<server::Server> server;
};

}
