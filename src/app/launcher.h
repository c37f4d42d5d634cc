// Runs once at each start: registers a new player or tells the server of the launch, fetches goods that the
// server's operator gives to the player, and updates saved games of older versions. start() doesn't wait for
// the server's answers, so the first scene may open before them. Later, the launcher reacts when the game is
// suspended, its window is hidden, or the disk is full.
#pragma once
#include "kit/payments.h"
#include "net/client.h"
#include "player/player.h"

namespace app {

class Launcher : public engine::Owner {
 public:
  Launcher(engine::App&, kit::Context&, net::Client&, const kit::Payments&);
  void start();

  // Seconds until the reminders to play: at 19:00 on the next seven evenings, and once more after a month.
  // `localSeconds`: the local time now, in seconds since 1970.
  static std::vector<std::int64_t> reminders(std::int64_t localSeconds);

 private:
  void followWindowState();  // reacts when a phone suspends the game, or a desktop hides or shows its window
  void followMusicSetting();
  void backUpAtHome();  // copies the saved game when the player comes to the base, and makes the daily backup
  void listenForWarnings();  // shows a notice when the disk is full or the device's clock is wrong
  // Replaces the player's reminders on the server.
  void remind();
  void report();   // registers the player or reports the launch, and asks for deliveries and gifts
  void migrate();  // updates saved games of older versions
  void tellOfDamage();

  kit::Context& context;
  player::Player& player;
  net::Client& client;
  const kit::Payments& payments;
  engine::Task diskFullShown,  // runs for a minute, in which the message about a full disk isn't repeated
      hidden;                  // runs while the window is hidden
  bool musicRests = false, isDamageTold = false;
};

}
