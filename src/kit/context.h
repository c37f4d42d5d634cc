// What widgets need besides their place in the display tree. The app makes one Context and hands it to every
// scene; most widgets of the kit take it as their first argument:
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

// Things that reached the player outside the home base. The base shows them on the next visit, and empties
// the inbox.
struct Inbox {
  struct Gift {
    // Dictionary id of a building whose parts the player has received; they are credited already.
    int building = 0;
    std::string text;
  };
  std::vector<Gift> gifts;
  std::string goToScene;  // scene that a notification asks to open, such as "duel"
};

struct Context {
  player::Player& player;
  const core::Texts& texts;
  core::GameClock& kronos;
  Sounds& sounds;
  Windows& windows;
  api::Server& server;
  Tutor& tutor;
  std::set<std::string, std::less<>> vars = {};  // flags that are kept until the game is closed
  Inbox inbox = {};
  std::set<std::string, std::less<>> debugOverlays = {};  // shown in battles, see battlefield/debug_overlay.h
  bool isDeveloper = false;  // started with --developer: test armies, and helpers that players mustn't find
  bool changesSources = false;  // the developers' editors save into the source tree
};

}
