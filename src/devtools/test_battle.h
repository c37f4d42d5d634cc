// Test battles that each show one feature. A table lists them.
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
  const char *name, *tells;
  battle::BattleRules rules;
  battlefield::Fog::Look fog;
  std::vector<Group> army;
  int onlineMap = 0;  // number of an online map that replaces the mission's; 0: none
  enum Extra : std::uint8_t {
    none = 0,
    again = 1,   // a square button opens the level as a normal mission
    routes = 2,  // shows the visited cells of each path search, until a square button clears them
    home = 4,    // the back button leads to the base without a result
    meter = 8,
    zoom = 16,
    watch = 32,  // logs how long the parts of a thousand frames take
    marks = 64   // shows the map's cells
  };
  int extras = none;
  bool hasGeneral = false;  // the player's general has an effect
};

const std::vector<TestBattle>& testBattles();
// Places each group at random cells around its position, which is relative to the start cell on maps that
// have one. `army`, if given, replaces the table's.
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
