// A test game with a screen, a player and everything that widgets need. Nothing is drawn.
#pragma once
#include <stdexcept>

#include "engine/testgame.h"
#include "kit/context.h"
#include "kit/sounds.h"
#include "kit/text.h"
#include "kit/tutor.h"
#include "kit/windows.h"
#include "player/player.h"
#include "store/dictionary.h"
#include "tests/kit/fake_server.h"

namespace kit {

struct Game : engine::TestGame {
  player::Player player;
  core::Texts texts{"assets/texts", "en", "US"};
  core::GameClock gameClock{app.bus, clock};
  Sounds sounds{app, player.settings};
  Windows windows{app};
  FakeServer server;
  Context context{player, texts, gameClock, sounds, windows, server, tutor};
  Tutor tutor{context};
  engine::Stage& stage = app.stage();

  explicit Game(int party = 1, const std::filesystem::path& file = {})
      : player({.file = file,
                .edition = core::edition(party),
                .now = [this] { return clock.epoch(); },
                .bus = &app.bus},
               store::Dictionary("data/main.db", core::edition(party), "en")) {}

  // Finds the node that shows this text or the picture of this name. The search begins with the frontmost
  // window. In a window, it returns the first match in the order of the display tree.
  engine::Node* shows(std::string_view what) {
    for (int i = stage.count(); i-- > 0;)
      if (engine::Node* found = search(stage.child(i), what)) return found;
    return nullptr;
  }
  // Presses a button by the words or the picture on it.
  void press(std::string_view what, engine::Ms pause = 700) {
    const engine::Node* there = shows(what);
    if (!there) throw std::runtime_error("nothing shows \"" + std::string(what) + '"');
    tap(there->boundsOnScreen().centre());
    run(pause);
  }

 private:
  static engine::Node* search(engine::Node& node, std::string_view what) {
    if (!node.visible || node.alpha <= 0) return nullptr;
    const auto* text = dynamic_cast<engine::Text*>(&node);
    const auto* picture = dynamic_cast<engine::Picture*>(&node);
    if ((text && text->get() == what) || (picture && picture->name() == what)) return &node;
    auto* group = dynamic_cast<engine::Group*>(&node);
    for (int i = 0; group && i < group->count(); ++i)
      if (engine::Node* found = search(group->child(i), what)) return found;
    return nullptr;
  }
};

}
