// The game: creates its parts, and keeps them until the program ends.
#pragma once
#include "app/embedded_server.h"
#include "app/launcher.h"
#include "campaign/campaign.h"
#include "clans/clans.h"
#include "engine/main_loop.h"
#include "kit/context.h"
#include "kit/sounds.h"
#include "kit/tutor.h"
#include "kit/windows.h"
#include "net/client.h"
#include "net/error_log.h"
#include "online/lobby.h"
#include "player/player.h"
#include "progress/general_screens.h"
#include "shop/shop.h"
#include "social/gifts.h"
#include "social/social.h"
#include "store/dictionary.h"

namespace app {

// The files that the game reads first. This takes a while, so main() does it on another thread while the window
// opens.
struct StartupData {
  // Throws if the English texts or the dictionary can't be read.
  StartupData(const engine::Folders&, const engine::Device&, const engine::Options&);
  core::Texts texts;
  store::Dictionary dictionary;
};

// The members are built in this order, so each can use those above it. Only `context`, which scenes get, also
// refers to the tutor below it.
class Game : public engine::Owner {
 public:
  Game(engine::App&, const engine::Options&, StartupData);
  Game(engine::App&, const engine::Options&);
  static std::string scenesHelp();  // the scenes that --start can open

  net::ErrorLog errors;
  core::Texts texts;
  player::Player player;
  core::GameClock gameClock;
  kit::Sounds sounds;
  kit::Windows windows;
  std::unique_ptr<EmbeddedServer> embeddedServer;  // empty if the game uses another server
  net::Client client;
  kit::Context context;
  kit::Tutor tutor;
  std::unique_ptr<engine::Phone> playedPhone;  // simulates a phone for developers; null for players
  engine::Phone& phone;
  kit::Payments payments;
  campaign::Campaign campaign;
  online::Lobby lobby;
  shop::Shop shop;
  clans::Clans clans;
  progress::GeneralScreens generals;
  social::Gifts gifts;
  social::SocialNet socialNet;
  social::GameServices gameServices;
  Launcher launcher;

 private:
  void connectErrorReports();
  void addScenes();
  void addWindows();
  // Opens the scene named on the command line. Returns an error message, which is empty after a success.
  std::string start(const std::string& name, const std::map<std::string, std::string>& parameters);
};

}
