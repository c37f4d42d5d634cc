// What happens once at each start: the player registers or reports himself,
// fetches what waits for him, and his old data are brought up to date.
// Nothing here waits for an answer; the first scene may be open before one comes.
#pragma once
#include "kit/context.h"
#include "net/client.h"
#include "player/player.h"

namespace app {

class Launcher : public engine::Owner {
 public:
  Launcher(engine::App&, kit::Context&, net::Client&);
  void start();

  // Seconds until the reminders to play: at 19:00 on seven days, and once more after a month.
  static std::vector<std::int64_t> reminders(std::int64_t localSeconds);

 private:
  void remind();
  void report();   // registration or launch, deliveries, gifts, ping
  void migrate();  // each step runs once for a player
  void obeySwitches();
  void tellOfDamage();

  kit::Context& context;
  player::Player& player;
  net::Client& client;
  engine::Task told,  // that the disk is full
      hidden;         // while nobody sees the window
  bool musicRests = false;
};

}
