#pragma once
#include <memory>
#include <optional>

#include "battle/bots/mission_bot.h"
#include "battlefield/battle_lessons.h"
#include "battlefield/battle_pause.h"
#include "battlefield/command_panel.h"
#include "battlefield/debug_commands.h"
#include "core/start_words.h"
#include "engine/scenes.h"

namespace battlefield {

// A campaign mission is fought. Windows of the result belong to whoever hears BattleEnded.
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
  void lookForCommand();
  void leave();
  void finish();
  void lead();  // in the player's place
  kit::Context& context;
  OpenBattle parameters;
  battle::BattleSetup setup;
  std::unique_ptr<battle::Battle> battle;
  Field* field = nullptr;
  CommandPanel* commandPanel = nullptr;
  BattlePause* battlePause = nullptr;
  bool wasLeft = false;  // for another window: the battle may have been loading
  std::unique_ptr<BattleLessons> lessons;
  int idle = 0;                                  // seconds without anybody who takes the player's orders
  std::unique_ptr<DebugCommands> debugCommands;  // developers only
  std::optional<battle::MissionBot> bot;
};

// --start battle mission=3 [pack=1] [army=9,9,12] [level=FILE] [seed=7] [watch=1]
OpenBattle battleFrom(const core::StartWords&);

}
