// Ties the game to its server: finds it or starts one, and lets widgets speak with it.
#pragma once
#include <atomic>
#include <memory>

#include "api/server.h"
#include "kit/context.h"
#include "net/client.h"

namespace server {
class Server;
}

namespace app {

// A server inside the game, for whoever plays without another one.
// It keeps the game's time, which may run faster than the wall's.
class OwnServer : public engine::Owner {
 public:
  explicit OwnServer(engine::App&);
  ~OwnServer();
  const net::Access& access() const { return way; }

 private:
  net::Access way{.address = "http://127.0.0.1:1", .server = std::string(net::OWN_SERVER)};  // nobody answers
  std::atomic<std::int64_t> now;
  std::unique_ptr<server::Server> server;
};

class ServerLink : public api::Server {
 public:
  explicit ServerLink(net::Client& client) : client(client) {}
  void send(std::string_view action, std::string parameters) override;
  void ask(engine::Owner&, std::string_view action, std::string parameters,
           std::function<void(const nlohmann::json*)> done) override;
  void getSingleLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done) override {
    client.getSingleLevel(owner, std::move(level), std::move(done));
  }
  void getOnlineLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done) override {
    client.getOnlineLevel(owner, std::move(level), std::move(done));
  }
  void uploadLevelCache(int mission, bool isPacked) override { client.uploadLevelCache(mission, isPacked); }
  void updateMyData(std::function<void(api::Outcome)> done) override;
  std::unique_ptr<api::Line> join(std::string channel) override {
    return client.relay.join(std::move(channel));
  }
  void remind(std::int64_t seconds, std::string text) override;

 private:
  net::Client& client;
};

}
