// The services that scenes and widgets use, such as the player's data, texts and sounds.
// The app makes one Context. Most widgets take it as their first argument:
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

// Gifts and notifications that wait for the player's next visit to the home base.
struct Inbox {
  struct Gift {
    // Dictionary id of the building whose parts were the gift. The player already owns these parts.
    int building = 0;
    std::string text;
  };
  std::vector<Gift> gifts;
  std::string goToScene;  // set by a tapped push notification; "duel": the window with challenges opens
};

struct Context {
  player::Player& player;
  const core::Texts& texts;
  core::GameClock& kronos;
  Sounds& sounds;
  Windows& windows;
  api::Server& server;
  Tutor& tutor;
  std::set<std::string, std::less<>> vars = {};  // flags that aren't saved
  Inbox inbox = {};
  std::set<std::string, std::less<>> debugOverlays = {};  // shown in battles; see debug_overlay.h
  bool isDeveloper = false;     // started with --developer: shows test armies and debug tools
  bool changesSources = false;  // whether the developers' editors may change the source tree
};

}
