#include "api/server.h"

#include "api/peer_connection.h"

namespace api {

namespace {
struct Cut : PeerConnection {
  State state() const override { return lost; }
  bool send(std::string_view, const nlohmann::json&) override { return false; }
  std::optional<Message> take() override { return {}; }
};
}

void Server::updateMyData(std::function<void(Outcome)> done) {
  if (done) done(Outcome::failed);
}
void Server::getMissionLevel(engine::Owner& owner, std::string, std::function<void(bool)> done) {
  owner.after(0, [done = std::move(done)] { done(false); });
}
void Server::getOnlineLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done) {
  getMissionLevel(owner, std::move(level), std::move(done));
}
void Server::getMissionPathCache(int, bool) {}
std::unique_ptr<PeerConnection> Server::join(std::string) { return std::make_unique<Cut>(); }
const std::string& Server::address() const {
  static const std::string nowhere;
  return nowhere;
}
void Server::sendPathCache(engine::Owner& owner, std::filesystem::path, int, std::function<void(bool)> done) {
  owner.after(0, [done = std::move(done)] { done(false); });
}
void Server::remind(std::int64_t, std::string) {}

void Server::exchange(engine::Owner* owner, const Request&, std::string, AnswerHandler done) {
  if (!owner) return;
  owner->after(0, [done = std::move(done)] {
    static const nlohmann::json nothing;
    done({Outcome::failed, nothing});
  });
}

}
