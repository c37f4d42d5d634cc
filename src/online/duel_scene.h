#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "battlefield/action_panel.h"
#include "battlefield/controls.h"
#include "battlefield/group_bar.h"
#include "engine/scenes.h"
#include "kit/loading_screen.h"
#include "online/bot.h"
#include "online/duel.h"
#include "online/versus_bar.h"
#include "online/zone_signs.h"

namespace online {

// Two armies fight for five zones, or side by side against a super-heavy tank. Nobody can pause or leave; who
// has little left may surrender.
class DuelScene : public engine::Scene {
 public:
  DuelScene(engine::Parent, kit::Context&, const OpenDuel&);
  ~DuelScene() override;
  void didShow() override;
  void willHide() override;

  const battle::Battle* running() const { return battle.get(); }

 private:
  void load(std::shared_ptr<const battle::LevelMap>);
  void begin();
  void addBot();
  void addControls();
  void hear(const battle::Event&);
  void callUnits(int zone);
  void finish();
  kit::Context& context;
  OpenDuel duel;
  battle::BattleSetup setup;
  std::unique_ptr<battle::Battle> battle;
  std::unique_ptr<ZoneBoard> board;
  std::unique_ptr<Bot> bot;
  std::unique_ptr<Hunt> hunt;
  engine::Ref<kit::LoadingScreen> loader;
  battlefield::Field* field = nullptr;
  Group *controls = nullptr, *surrender = nullptr;
  battlefield::GroupBar* groups = nullptr;
  battlefield::ActionPanel* actions = nullptr;
  VersusBar* versus = nullptr;
  battlefield::MissionTimer* timer = nullptr;
  ZoneSigns* signs = nullptr;
  int expected = 2;  // zones that the armies begin in: taking them is no news
  bool isFinished = false;
};

// --start duel [hunt=400000] [map=NAME] [army=9,9,12] [enemy=...] [seed=7]
OpenDuel duelFrom(const std::map<std::string, std::string>& parameters, int edition);

}
