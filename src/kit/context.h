// What widgets need besides their place in the display tree. The app makes one and hands it to every scene;
// every widget of the kit takes it as its first argument:
//   view.add<kit::Button>(context, kit::plateButton(texts["build"]), [this] { build(); });
#pragma once
#include <set>
#include <string>
#include <string_view>

#include "core/clock.h"
#include "core/texts.h"
#include "engine/app.h"

namespace api {
class Server;
}
namespace player {
class Player;
}

namespace kit {

using engine::Align, engine::Colour, engine::Group, engine::Ms, engine::Node, engine::Parent, engine::Ref,
    engine::rgb, engine::Vec;

class Sounds;
class Tutor;
class Windows;

// What came from outside since the player was last on his base, which shows it and empties this.
struct Inbox {
  struct Gift {
    int building = 0;  // dictionary id; its pieces are already his
    std::string text;
  };
  std::vector<Gift> gifts;
  std::string goToScene;  // asked for by a notification: "duel"
};

struct Context {
  player::Player& player;
  const core::Texts& texts;
  core::GameClock& kronos;
  Sounds& sounds;
  Windows& windows;
  api::Server& server;
  Tutor& tutor;
  std::set<std::string, std::less<>> vars = {};  // flags of this run, never stored
  Inbox inbox = {};
  std::set<std::string, std::less<>> debugOverlays = {};  // drawn over battles: battlefield/debug_overlay.h
  bool isDeveloper = false;     // --developer: test armies, and helpers that no player should find
  bool changesSources = false;  // what editors save goes into the source tree
};

}
