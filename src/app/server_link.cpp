/*
 * Runs a game server inside the game's own process, and passes the requests of widgets on to the
 * net client. A server that can't start is only logged, and the game continues without it.
 */
#include "app/server_link.h"

#include "server/server.h"

namespace app {

OwnServer::OwnServer(engine::App& app) : Owner(app), now(app.ports().clock.epoch()) {
  // The server asks for the time through `now`, an atomic copy renewed at each frame, and so never
  // touches the engine's clock itself.
  eachFrame([this](engine::Ms) { now = this->app().ports().clock.epoch(); });
  try {
    server = std::make_unique<server::Server>(
        server::Options{.data = app.ports().folders.documents / "server",
                        .shipped = app.ports().folders.resources / "server/static/orbek",
                        .pictures = app.ports().folders.resources / "assets/images",
                        .dictionary = app.ports().folders.resources / "data/main.db",
                        .access = {.requestKey = net::newKey(),
                                   .deliveryKey = net::newKey(),
                                   .server = std::string(net::OWN_SERVER)},
                        .now = [this] { return now.load(); }});
    way = server->access();
  } catch (const std::exception& e) {  // the game goes on as if the line were cut
    app.log(std::string("There is no game server: ") + e.what(), engine::Level::warning);
  }
}
// Stands here because unique_ptr needs the complete server::Server to delete it, and the header
// only declares that class.
OwnServer::~OwnServer() = default;

void ServerLink::send(std::string_view action, std::string parameters) {
  client.sendServerRequest(action, std::move(parameters));
}

void ServerLink::ask(engine::Owner& owner, std::string_view action, std::string parameters,
                     std::function<void(const nlohmann::json*)> done) {
  client.sendServerRequest(owner, action, std::move(parameters),
                           [done = std::move(done)](const net::Answer& answer) {
                             // A failed request and an empty body both arrive as nullptr. The
                             // pointer leads into the answer, so `done` mustn't keep it.
                             done(answer && !answer.body.is_null() ? &answer.body : nullptr);
                           });
}

void ServerLink::updateMyData(std::function<void(api::Outcome)> done) {
  client.updateMyData([done = std::move(done)](net::Outcome outcome) {
    // `done` may be empty if the caller doesn't care about the outcome.
    if (done) done(api::Outcome(outcome));
  });
}

void ServerLink::remind(std::int64_t seconds, std::string text) { client.addUserNotification(seconds, text); }

}
