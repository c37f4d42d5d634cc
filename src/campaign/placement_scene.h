#pragma once
#include "campaign/army_draft.h"
#include "campaign/lesson.h"
#include "campaign/open_campaign.h"
#include "campaign/parade.h"
#include "engine/scenes.h"
#include "engine/widgets.h"

namespace campaign {

// Puts the army on the map before a campaign battle:
// chosen unit by unit within the mission's weights, or the ready army for steel.
class PlacementScene : public engine::Scene {
 public:
  PlacementScene(engine::Parent, kit::Context&, const OpenPlacement&);
  void didShow() override;
  void willHide() override { teacher.stop(); }

 private:
  void show(std::shared_ptr<const battle::LevelMap>);
  void borrowPlanes();
  void tapped(core::Cell);
  void erase(core::Cell);
  void refresh();
  void drawStatus();
  void drawGroups();
  void drawStock();
  void drawStart();
  void begin();
  void buyReadyArmy();
  void fight(bool isAuto);
  void complain(std::int64_t missingSteel);
  const data::dict::Mission& mission() const;

  kit::Context& context;
  const OpenPlacement parameters;
  ArmyDraft draft;
  Teacher teacher;
  std::vector<battle::PlacedUnit> army;
  int unit = 0, group = 1;
  bool isErasing = false, isLeaving = false;
  float stockPosition = 0;
  Parade* parade = nullptr;
  engine::Group *status = nullptr, *groups = nullptr, *stock = nullptr, *start = nullptr;
  engine::Picture* eraser = nullptr;
  engine::ScrollView* strip = nullptr;
  engine::Ref<engine::Group> firstCard;  // of the units in stock
  int shownTotal = 0;
};

}
