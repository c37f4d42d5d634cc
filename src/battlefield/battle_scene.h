// The scene in which a campaign mission is fought. It sends BattleEnded; the campaign shows the result.
#pragma once
#include <memory>
#include <optional>

#include "battle/bots/mission_bot.h"
#include "battlefield/battle_lessons.h"
#include "battlefield/battle_pause.h"
#include "battlefield/command_panel.h"
#include "battlefield/debug_commands.h"
#include "core/start_options.h"
#include "engine/scenes.h"

namespace battlefield {

class BattleScene : public engine::Scene {
 public:
  BattleScene(engine::Parent, kit::Context&, const OpenBattle&);
  void didShow() override;
  void willHide() override;

  const battle::Battle* running() const { return battle.get(); }

 private:
  void addControls();
  void begin();
  void askToLeave();
  void offerWayOut();
  void leave();
  void finish();
  void stepBot();  // a bot leads the player's army, and the camera follows the army
  kit::Context& context;
  OpenBattle parameters;
  battle::BattleSetup setup;
  std::unique_ptr<battle::Battle> battle;
  Field* field = nullptr;
  CommandPanel* commandPanel = nullptr;
  BattlePause* battlePause = nullptr;
  bool wasLeft = false;  // the player switched to another program while the battle was loading
  std::unique_ptr<BattleLessons> lessons;
  int secondsWithoutUnits = 0;  // seconds in a row in which the player had no units or planes
  std::unique_ptr<DebugCommands> debugCommands;  // only in a game started with --developer
  std::optional<battle::MissionBot> bot;
};

// Reads the options of `--start battle`: [mission=N] [pack=1] [army=ID,ID...] [level=NAME] [seed=N] [watch=1].
// pack=1: a mission of the mission packs; ID: kind of unit; watch=1: a bot leads the army.
OpenBattle battleFrom(const core::StartOptions&);

}
