#pragma once
#include "api/line.h"
#include "devtools/devtools.h"
#include "engine/scenes.h"

namespace devtools {

// The versus screen with two made-up players, without server and relay. A tap closes it.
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

// How two devices met before there was a versus screen: the guest leaves as soon as he hears that the host is
// ready, and nobody waits for anybody.
struct OpenOldHandshake {};
class OldHandshake : public engine::Scene {
 public:
  OldHandshake(engine::Parent, kit::Context&, const OpenOldHandshake&);
  void didShow() override;

 private:
  void meet(std::int64_t battle, bool isHost);
  void hear(const api::Message&);
  void fetch();
  void enter();
  kit::Context& context;
  std::unique_ptr<api::Line> line;
  std::int64_t battle = 0;
  bool isHost = false, hasGreeted = false, hasRecord = false;
  engine::Task announcing;
};

}
