// The scene of an online battle: two armies fight for five zones, or hunt a super-heavy tank together.
#pragma once
#include <memory>

#include "battle/bots/bot_player.h"
#include "battle/peer/reporter.h"
#include "core/start_options.h"
#include "engine/scenes.h"
#include "kit/window.h"
#include "online/duel.h"
#include "online/duel_hints.h"
#include "online/session.h"
#include "online/zone_signs.h"

namespace online {

// The other player's device runs the same battle. If there is no other player, a bot leads the other army.
// Players can't pause the battle. They can surrender, except in a hunt while a partner takes part.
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
  void addSurrenderButton();
  void addSilenceSign();
  void askToSurrender();
  void begin();
  void showFirstShip();
  void shareTaps();
  void addBots();
  void losePlayer();
  void runFrame(engine::Ms elapsed);
  void step();
  void hear(const battle::Event&);
  void callUnits(int zone);
  void finish();
  OpponentState opponentState() const;
  kit::Context& context;
  OpenDuel duel;
  // Who leads the other army.
  enum class Other : std::uint8_t {
    bot,     // from the start
    absent,  // a bot, because the player hasn't come
    player,
    gone,  // in a hunt, a bot, because the two devices have lost each other; a battle for zones is over then
  };
  Other other = Other::bot;
  battle::BattleSetup setup;
  std::unique_ptr<Session> session;  // empty: against a bot from the start
  std::unique_ptr<battle::Battle> battle;
  std::unique_ptr<battle::Reporter> reporter;            // empty: no other device has taken part
  std::vector<std::unique_ptr<battle::BotPlayer>> bots;  // for each army that a bot leads on this device
  battlefield::Field* field = nullptr;
  battlefield::CommandPanel* commandPanel = nullptr;
  std::unique_ptr<DuelHints> hints;  // empty: a tank hunt
  engine::Ref<kit::Popup> question;  // whether to surrender
};

// Reads the options of `--start duel`: [hunt=HP] [map=NAME] [army=ID,ID...] [enemy=ID,ID...] [seed=N].
// HP: hit points of the super-heavy tank; ID: kind of unit.
OpenDuel duelFrom(const core::StartOptions&, const player::Player&);

}
