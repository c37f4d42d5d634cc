#pragma once
#include "engine/testgame.h"
#include "net/client.h"

namespace {

using net::Outcome;
using nlohmann::json;

const data::Dictionary& dictionary() {
  static const data::Dictionary read("data/main.db", core::edition(3), "en");
  return read;
}

// A registered player whose server says what the test wants it to say.
struct Player {
  explicit Player(std::string deliveryOverride = {})
      : data({.now = [this] { return game.clock.epoch(); }}, dictionary()),
        texts("assets/texts", "en", "US"),
        client(game.app, data, texts, {"http://server", "key", "parcels", std::move(deliveryOverride)}) {
    data.setSetting("id", 7'124'200);
  }
  void answers(std::string body, int status = 200, std::string_view path = net::GATEWAY) {
    game.answers["http://server" + std::string(path)] = {status, std::move(body), status ? "" : "no line"};
  }
  net::Fields sent() const {  // by the last request
    return game.requests.empty() ? net::Fields() : *net::parseForm(game.requests.back().body);
  }
  std::string everything() const { return data.makeBackup().dump() + std::to_string(data.units.size()); }

  engine::TestGame game;
  data::Data data;
  core::Texts texts;
  net::Client client;
};

}
