// A registered player, and a server whose answers the test chooses.
#pragma once
#include <nlohmann/json.hpp>

#include "engine/testgame.h"
#include "net/client.h"
#include "player/army.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace {

using net::Outcome;
using nlohmann::json;

// Read at the first call and then kept until the program ends, so creating many players doesn't
// read the database again.
const store::Dictionary& dictionary() {
  static const store::Dictionary read("data/main.db", core::edition(3), "en");
  return read;
}

struct Player {
  // The clock callback holds `this`, so a Player must stay where it was constructed.
  explicit Player(std::string deliveryOverride = {}, std::filesystem::path file = {})
      : player({.file = std::move(file), .now = [this] { return game.clock.epoch(); }}, dictionary()),
        texts("assets/texts", "en", "US"),
        client(game.app, player, texts, {"http://server", "key", "parcels", std::move(deliveryOverride)}) {
    player.setSetting("id", 7'124'200);
  }
  // Replaces the earlier answer for the same path. Status 0 stands for a failed connection and
  // carries an error text.
  void answers(std::string body, int status = 200, std::string_view path = net::GATEWAY) {
    game.answers["http://server" + std::string(path)] = {status, std::move(body), status ? "" : "no line"};
  }
  net::FormFields sent() const {  // fields of the last request
    return game.requests.empty() ? net::FormFields() : *net::parseForm(game.requests.back().body);
  }
  std::string everything() const {
    return player.makeBackup().dump() + std::to_string(player.army.units.size());
  }

  // The order matters: the later members are constructed from the earlier ones, and destruction
  // runs in reverse, so the client goes first.
  engine::TestGame game;
  player::Player player;
  core::Texts texts;
  net::Client client;
};

}
