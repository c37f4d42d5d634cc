// Test scenes for what happens before an online battle.
#pragma once
#include "api/battles.h"
#include "api/peer_connection.h"
#include "devtools/devtools.h"
#include "engine/scenes.h"
#include "online/open_duel.h"

namespace devtools {

// The versus screen with two invented players. It needs no opponent. A tap leads back to the menu.
struct OpenLobbyDemo {};
class LobbyDemo : public engine::Scene {
 public:
  LobbyDemo(engine::Parent, kit::Context&, const OpenLobbyDemo&);
  void didShow() override;
  void willHide() override;

 private:
  kit::Context& context;
  engine::Ref<engine::Node> overlay, cover;
};

// Two devices agree on an online battle as in the first versions, without a versus screen.
struct OpenOldHandshake {};
class OldHandshake : public engine::Scene {
 public:
  OldHandshake(engine::Parent, kit::Context&, const OpenOldHandshake&);
  void didShow() override;

 private:
  void meet(const api::FindOpponent::Answer&);
  void hear(const api::Message&);
  void fetch();
  void enter();
  kit::Context& context;
  std::unique_ptr<api::PeerConnection> connection;
  online::OpenDuel duel;
  bool hasGreeted = false;
  bool hasRecord = false;  // the server has sent the battle's data
  engine::Task announcing;
};

}
