#pragma once
#include <memory>

#include "battle/bots/bot_player.h"
#include "battle/peer/reporter.h"
#include "battlefield/command_panel.h"
#include "core/start_words.h"
#include "engine/scenes.h"
#include "kit/overlays.h"
#include "kit/window.h"
#include "online/disconnect_outcome.h"
#include "online/duel.h"
#include "online/session.h"
#include "online/versus_bar.h"
#include "online/zone_signs.h"

namespace online {

// Two armies fight for five zones, or side by side against a super-heavy tank. Nobody can pause or leave; who
// has little left may surrender. The other player sits at a device of his own, which runs the same battle, or
// a bot takes his place.
class DuelScene : public engine::Scene {
 public:
  DuelScene(engine::Parent, kit::Context&, const OpenDuel&);
  void didShow() override;
  void willHide() override { endAll(); }

  const battle::Battle* running() const { return battle.get(); }

 private:
  void callPlayer();
  void buildBattle();
  void addControls();
  void addSilenceSign();
  void askToSurrender();
  void begin();
  void addBots();
  void step();
  void hear(const battle::Event&);
  void tell(const battle::Zone&);  // it has another owner
  void callToRetake();
  void showZones();
  void tellRule();
  engine::Vec towardsEnemy() const;
  void warnOfLastUnits();
  void tellOfUnits();
  void callUnits(int zone);
  void finish();
  OpponentState other() const;
  kit::Context& context;
  OpenDuel duel;
  battle::BattleSetup setup;
  std::unique_ptr<Session> session;  // none: a bot from the start
  std::unique_ptr<battle::Battle> battle;
  std::unique_ptr<battle::Reporter> reporter;            // none: nobody has come
  std::unique_ptr<DisconnectOutcome> disconnectOutcome;  // none: no other device can have won
  std::vector<std::unique_ptr<battle::BotPlayer>> bots;  // of whomever no person leads here
  battlefield::Field* field = nullptr;
  battlefield::CommandPanel* commandPanel = nullptr;
  VersusBar* versus = nullptr;
  engine::Ref<kit::Hint> hint;
  engine::Ref<engine::Node> aboutUnits;  // words to call those of a zone
  int arrowToUnits = 0;                  // Field::arrowsShown() with these words
  std::size_t warnedAt = 4;              // when so many of the starting army were left: from three on
  engine::Task pointing;
  engine::Ref<kit::Popup> question;  // whether he surrenders
  int expected;                      // zones that the armies begin in: taking them is no news
};

// --start duel [hunt=400000] [map=NAME] [army=9,9,12] [enemy=...] [seed=7]
OpenDuel duelFrom(const core::StartWords&, int edition);

}
