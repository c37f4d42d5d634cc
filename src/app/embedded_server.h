// The server that the game brings along.
#pragma once
#include <atomic>
#include <memory>

#include "net/client.h"

namespace server {
class Server;
}

namespace app {

// A server inside the game, for whoever plays without another one.
// It keeps the game's time, which may run faster than the wall's.
class EmbeddedServer : public engine::Owner {
 public:
  explicit EmbeddedServer(engine::App&);
  ~EmbeddedServer();
  const net::Access& access() const { return way; }

 private:
  // Nobody answers.
  net::Access way{.address = "http://127.0.0.1:1", .server = std::string(net::EMBEDDED_SERVER)};
  std::atomic<std::int64_t> now;
  std::unique_ptr<server::Server> server;
};

}
