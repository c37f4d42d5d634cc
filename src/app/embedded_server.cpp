#include "app/embedded_server.h"

#include "server/server.h"

namespace app {

EmbeddedServer::EmbeddedServer(engine::App& app) : Owner(app), now(app.ports().clock.epoch()) {
  eachFrame([this](engine::Ms) {
    now = this->app().ports().clock.epoch();
    const std::lock_guard lock(logMutex);
    for (const std::string& line : std::exchange(logged, {}))
      this->app().log("server: " + line, engine::Level::warning);
  });
  const std::filesystem::path data = app.ports().folders.documents / "server";
  try {
    server = std::make_unique<server::Server>(
        server::Options{.data = data,
                        .shipped = app.ports().folders.resources / "server/static/orbek",
                        .pictures = app.ports().folders.resources / "assets/images",
                        .dictionary = app.ports().folders.resources / "data/main.db",
                        .texts = app.ports().folders.resources / "assets/texts",
                        .access = {.requestKey = net::newKey(),
                                   .deliveryKey = net::newKey(),
                                   .server = std::string(net::EMBEDDED_SERVER)},
                        .now = [this] { return now.load(); },
                        .log =
                            [this](const std::string& line) {
                              const std::lock_guard lock(logMutex);
                              logged.push_back(line);
                            }});
    way = server->access();
    std::error_code error;  // some disks know no rights
    // Other users of this computer mustn't read the player's messages, secret and password.
    std::filesystem::permissions(data, std::filesystem::perms::owner_all, error);
  } catch (const std::exception& e) {  // the game continues as if it were offline
    app.log(std::string("There is no game server: ") + e.what(), engine::Level::warning);
  }
}
EmbeddedServer::~EmbeddedServer() = default;

}
