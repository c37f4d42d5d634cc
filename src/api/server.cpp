#include "api/server.h"

#include "api/line.h"

namespace api {

namespace {
struct Cut : Line {
  State state() const override { return lost; }
  bool send(std::string_view, const nlohmann::json&) override { return false; }
  std::optional<Message> take() override { return {}; }
};
}

void Server::updateMyData(std::function<void(Outcome)> done) {
  if (done) done(Outcome::failed);
}
void Server::getSingleLevel(engine::Owner& owner, std::string, std::function<void(bool)> done) {
  owner.after(0, [done = std::move(done)] { done(false); });
}
void Server::getOnlineLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done) {
  getSingleLevel(owner, std::move(level), std::move(done));
}
void Server::uploadLevelCache(int, bool) {}
std::unique_ptr<Line> Server::join(std::string) { return std::make_unique<Cut>(); }
void Server::remind(std::int64_t, std::string) {}

void Server::send(std::string_view, std::string) {}
void Server::ask(engine::Owner& owner, std::string_view, std::string,
                 std::function<void(const nlohmann::json*)> done) {
  owner.after(0, [done = std::move(done)] { done(nullptr); });
}

void Server::exchange(engine::Owner* owner, const Request& request, std::string form, Done done) {
  if (!owner) return send(request.name, std::move(form));
  ask(*owner, request.name, std::move(form), [done = std::move(done)](const nlohmann::json* answer) {
    static const nlohmann::json nothing;
    done({answer ? Outcome::value : Outcome::failed, answer ? *answer : nothing});
  });
}

}
