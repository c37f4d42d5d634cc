// Battles in which developers try things out. testBattles() lists them.
#pragma once
#include <memory>

#include "battlefield/command_panel.h"
#include "battlefield/routes.h"
#include "devtools/devtools.h"
#include "engine/diagnostics.h"

namespace devtools {

struct TestBattle {
  struct Group {
    int group = 1, kind = 12, count = 5;
    core::Cell around;
    int spread = 3;  // cells in each direction
  };
  const char *name, *description;
  battle::BattleRules rules;
  battlefield::Fog::Look fog;
  std::vector<Group> army;
  int onlineMap = 0;  // number of an online map that replaces the mission's; 0: none
  enum Extra : std::uint8_t {
    none = 0,
    missionButton = 1,  // a square button opens the level as a normal mission
    routes = 2,         // shows the cells that path searches visit; a square button removes the drawings
    exitsToBase = 4,    // the back button opens the base at once, without a window for the result
    frameMeter = 8,
    zoomButtons = 16,
    stopwatch = 32,   // after 1000 frames, logs the total time of each part of a frame
    cellNumbers = 64  // writes column and row on each cell
  };
  int extras = none;
  bool hasGeneral = false;  // the player's general leads the army
};

const std::vector<TestBattle>& testBattles();
// Places each group at random cells around its position. If the map has a start cell, the position FIELD_START
// means this cell. `army`, if given, replaces the groups of the test battle.
void placeTestArmy(battle::BattleSetup&, const TestBattle&, std::vector<battle::PlacedUnit> army = {});

class TestBattleScene : public engine::Scene {
 public:
  TestBattleScene(engine::Parent, kit::Context&, const OpenTestBattle&);
  void didShow() override;
  void willHide() override { endAll(); }

 private:
  void askForEvents();
  void buildField();
  void addControls();
  void addExtras();
  void finish();
  void say(const std::string&);
  kit::Context& context;
  const OpenTestBattle open;
  const TestBattle& test;
  battle::BattleSetup setup;
  bool hasEvents = false;  // the server has answered askForEvents(), or wasn't asked
  std::unique_ptr<battle::Battle> battle;
  std::unique_ptr<engine::Stopwatch> stopwatch;
  battlefield::Field* field = nullptr;
  battlefield::CommandPanel* commandPanel = nullptr;
};

}
