#pragma once
#include "engine/testgame.h"
#include "kit/context.h"
#include "kit/sounds.h"
#include "kit/tutor.h"
#include "kit/windows.h"
#include "line.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace kit {

// A screen, a player and all that widgets need; nothing is drawn and no time passes by itself.
struct Game : engine::TestGame {
  player::Player player;
  core::Texts texts{"assets/texts", "en", "US"};
  core::GameClock kronos{app.bus, clock};
  Sounds sounds{app, player.settings};
  Windows windows{app};
  Line server;
  Context context{player, texts, kronos, sounds, windows, server, tutor};
  Tutor tutor{context};
  engine::Stage& stage = app.stage();

  explicit Game(int party = 1, const std::filesystem::path& file = {})
      : player({.file = file,
                .edition = core::edition(party),
                .now = [this] { return clock.epoch(); },
                .bus = &app.bus},
               store::Dictionary("data/main.db", core::edition(party), "en")) {}
};

}
