#pragma once
#include "engine/testgame.h"
#include "kit/context.h"
#include "kit/sounds.h"
#include "kit/windows.h"

namespace kit {

// A screen, a player and all that widgets need; nothing is drawn and no time passes by itself.
struct Game : engine::TestGame {
  data::Data data;
  core::Texts texts{"assets/texts", "en", "US"};
  core::GameClock kronos{app.bus, clock};
  Sounds sounds{app, data.settings};
  Windows windows{app};
  struct : Server {
    std::vector<std::string> sent;
    void send(std::string_view action, std::string parameters) override {
      sent.push_back(std::string(action) + "?" + parameters);
    }
  } server;
  Context context{data, texts, kronos, sounds, windows, server};
  engine::Stage& stage = app.stage();

  explicit Game(int party = 1)
      : data({.edition = core::edition(party), .now = [this] { return clock.epoch(); }, .bus = &app.bus},
             data::Dictionary("data/main.db", core::edition(party), "en")) {}
};

}
