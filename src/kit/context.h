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

enum class Reminder { cup, dailyBonus, dailyPrize };  // push notifications, see api::Server::remind()

// Messages at the home base: what waits for the player's next visit, and what doesn't come a second time in this
// run of the game.
struct Inbox {
  struct Gift {
    // `building`: dictionary id of the building whose parts were the gift. The player already owns these parts.
    int building = 0, parts = 0;
    std::string text;
  };
  std::vector<Gift> gifts;
  std::string goToScene;  // set by a tapped push notification; "duel": the window with challenges opens

  std::set<std::int64_t> seenInvites;  // ids
  std::set<int> seenOffers;            // types of special offers
  std::set<Reminder> reminders;        // which the server is going to send
  // The last online battle was fought with a ready army. The next time, its card is in view, although it is the last
  // one in a row that can be twenty screens long.
  bool tookReadyArmy = false;
};

struct Context {
  player::Player& player;
  const core::Texts& texts;
  core::GameClock& gameClock;
  Sounds& sounds;
  Windows& windows;
  api::Server& server;
  Tutor& tutor;
  Inbox inbox = {};
  std::set<std::string, std::less<>> debugOverlays = {};  // shown in battles; see debug_overlay.h
  bool isDeveloper = false;     // started with --developer: shows test armies and debug tools
  bool changesSources = false;  // whether the developers' editors may change the source tree
};

}
