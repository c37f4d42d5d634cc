// The arena: a test battle on an online map with its five capture zones. A button for each zone puts a whole
// army there.
#pragma once
#include <memory>

#include "api/peer_connection.h"
#include "battle/bots/bot_player.h"
#include "battle/peer/reporter.h"
#include "battle/staging.h"
#include "battlefield/command_panel.h"
#include "battlefield/controls.h"
#include "devtools/devtools.h"
#include "online/session.h"

namespace devtools {

// The opponent is a bot if OpenArena::hasBot is true, otherwise a player who opens the arena on the same
// server.
class ArenaScene : public engine::Scene {
 public:
  ArenaScene(engine::Parent, kit::Context&, const OpenArena&);
  void didShow() override;
  void willHide() override;

 private:
  void openSession(bool asHost);
  void lookForOthers();
  void buildBattle();
  void addControls();
  void setPaused(bool isPaused);
  void begin();
  void callArmy(int zone, battle::Side);
  std::vector<battle::PlacedUnit> playersArmy() const;
  kit::Context& context;
  const bool hasBot, isAwaited;
  const std::vector<battle::PlacedUnit> army;
  const int lot;  // random number, see lookForOthers()
  bool isHost = false;
  battle::BattleSetup setup;
  std::unique_ptr<online::Session> session;              // null: a bot plays the other side
  std::unique_ptr<api::PeerConnection> otherConnection;  // looks for another device while none is connected
  engine::Ms nextSearch = 0;
  std::unique_ptr<battle::Battle> battle;
  std::unique_ptr<battle::Staging> staging;
  std::unique_ptr<battle::Reporter> reporter;
  std::unique_ptr<battle::BotPlayer> bot;
  battlefield::Field* field = nullptr;
  battlefield::CommandPanel* commandPanel = nullptr;
  battlefield::PauseButton* pause = nullptr;  // visible while no other device is connected
};

}
