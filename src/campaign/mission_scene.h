// The scene in which the player chooses a campaign mission: the list at the right, the selected mission at
// the left.
#pragma once
#include "campaign/mission_list.h"
#include "engine/scenes.h"
#include "kit/button.h"
#include "store/dictionary.h"

namespace campaign {

class MissionScene : public engine::Scene {
 public:
  MissionScene(engine::Parent, kit::Context&, const OpenMissions&);
  void didShow() override;
  void willHide() override;

 private:
  void buildList();
  void chooseFirst();
  void choose(MissionChoice);
  void showInfo(MissionChoice);
  void addTitle(const store::dict::Mission&, float x, float width);
  void addStartButton(MissionChoice, engine::Vec at);
  void addRequirements(const store::dict::Mission&, float x, float y, float width);
  void start(MissionChoice);
  void openNews();
  bool teachOnEntry();
  void teachInfo();
  // The area of the mission's description, which the officer in the tutorial mustn't cover.
  std::function<std::vector<engine::Rect>()> keptVisible() const;
  bool isBrief() const;  // true: lessons for newcomers are only a spotlight, without the officer
  bool teachOnce(int lesson, const engine::Node& control, engine::Ms delay);

  kit::Context& context;
  const MissionChoice from;  // the mission that the player comes from
  const Progress progress;
  MissionList* list;
  engine::Group* panel;
  engine::Picture* back;
  engine::Group* startButton = nullptr;
  MissionChoice shown;
  bool hasTappedMission = false, isStarting = false;
  engine::Task music;
};

}
