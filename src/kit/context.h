// What widgets need besides their place in the display tree. The app makes one and hands it to every scene;
// every widget of the kit takes it as its first argument:
//   view.add<kit::Button>(context, kit::plateButton(texts["build"]), [this] { build(); });
#pragma once
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>
#include <string_view>

#include "core/clock.h"
#include "core/texts.h"
#include "engine/app.h"

namespace player {
class Player;
}

namespace kit {

using engine::Align, engine::Colour, engine::Group, engine::Ms, engine::Node, engine::Parent, engine::Ref,
    engine::rgb, engine::Vec;

class Sounds;
class Windows;

// The game server as far as widgets speak with it. The network client derives from this;
// as it stands it is a server that is never reached.
class Server {
 public:
  virtual ~Server() = default;
  virtual void send(std::string_view action, std::string parameters) {  // no answer is awaited
    (void)action, (void)parameters;
  }
  // `done` always comes, in a later frame; with nothing when there was no sound answer.
  virtual void ask(engine::Owner& owner, std::string_view action, std::string parameters,
                   std::function<void(const nlohmann::json*)> done) {
    (void)action, (void)parameters;
    owner.after(0, [done = std::move(done)] { done(nullptr); });
  }
  virtual void updateMyData() {}  // what the server knows of the player, into his data
  // A level that the game didn't bring along, into the caches folder. `done` tells whether it is there.
  virtual void getSingleLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done) {
    (void)level;
    owner.after(0, [done = std::move(done)] { done(false); });
  }
  // The same for the map of an online battle.
  virtual void getOnlineLevel(engine::Owner& owner, std::string level, std::function<void(bool)> done) {
    getSingleLevel(owner, std::move(level), std::move(done));
  }
  // Ways over a mission's map that were searched beforehand. The battle uses them when they have come.
  virtual void uploadLevelCache(int mission, bool isPacked) { (void)mission, (void)isPacked; }
  // A push notification, so many seconds from now.
  virtual void remind(std::int64_t seconds, std::string text) { (void)seconds, (void)text; }
};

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
  Server& server;
  std::set<std::string, std::less<>> vars = {};  // flags of this run, never stored
  Inbox inbox = {};
  bool isDeveloper = false;  // --developer: test armies, and helpers that no player should find
};

}
