#pragma once
#include <memory>

#include "battlefield/command_panel.h"
#include "battlefield/routes.h"
#include "devtools/devtools.h"
#include "engine/diagnostics.h"

namespace devtools {

// A battle that shows something that no other battle shows. `tells` says what.
struct TestBattle {
  struct Group {
    int group = 1, kind = 12, count = 5;
    core::Cell around;
    int spread = 3;  // cells to each side
  };
  const char *name, *tells;
  battle::BattleRules rules;
  battlefield::Fog::Look fog;
  std::vector<Group> army;
  int onlineMap = 0;  // instead of the mission's; 0: that one
  enum Extra : std::uint8_t {
    none = 0,
    again = 1,   // a square begins the mission as a real battle
    routes = 2,  // every search shows what it looked at, until a square wipes it off
    home = 4,    // the way out leads home, without a word about who has won
    meter = 8,
    zoom = 16,
    watch = 32,  // the log tells what a thousand frames have cost
    marks = 64   // on the cells of the map
  };
  int extras = none;
  bool hasGeneral = false;  // whose skills count
};

const std::vector<TestBattle>& testBattles();
// Each group at random cells around its place, which on maps with a start cell counts from there; or another
// army in place of the table's.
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
  bool hasEvents = false;  // those of the server have come, or there are none
  std::unique_ptr<battle::Battle> battle;
  std::unique_ptr<engine::Stopwatch> stopwatch;
  battlefield::Field* field = nullptr;
  battlefield::CommandPanel* commandPanel = nullptr;
};

}
