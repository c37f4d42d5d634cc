#pragma once
#include "campaign/mission_list.h"
#include "campaign/open_campaign.h"
#include "engine/scenes.h"
#include "kit/button.h"
#include "store/dictionary.h"

namespace campaign {

// Where a campaign mission is chosen: the list at the right, what is known of one mission at the left.
class MissionScene : public engine::Scene {
 public:
  MissionScene(engine::Parent, kit::Context&, const OpenMissions&);
  void didShow() override;
  void willHide() override;

 private:
  void buildList();
  MissionChoice firstChoice();
  void choose(MissionChoice);
  void showInfo(MissionChoice);
  void addRequirements(const store::dict::Mission&, float x, float y, float width);
  void start(MissionChoice);
  void teachOnEntry();
  void teachInfo(int mission);
  std::function<std::vector<engine::Rect>()> named() const;  // in lessons: what is told of the mission
  bool isBrief() const;  // some players are taught by spotlights, and by a word before each mission
  bool teachOnce(int lesson, const engine::Node& control, engine::Ms delay);

  kit::Context& context;
  const OpenMissions parameters;
  const Progress progress;
  MissionList* list;
  engine::Group* panel;
  engine::Picture* back;
  engine::Group* startButton = nullptr;
  MissionChoice shown;
  bool tapped = false, isStarting = false;
  engine::Task music;
};

}
