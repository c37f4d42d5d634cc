#pragma once
#include "campaign/lesson.h"
#include "campaign/open_campaign.h"
#include "campaign/progress.h"
#include "engine/scenes.h"
#include "engine/widgets.h"
#include "kit/button.h"

namespace campaign {

// Where a campaign mission is chosen: the list at the right, what is known of one mission at the left.
class MissionScene : public engine::Scene {
 public:
  MissionScene(engine::Parent, kit::Context&, const OpenMissions&);
  void didShow() override;
  void willHide() override;

 private:
  struct Entry {
    int mission;
    engine::Picture* plate;
    bool isOpen;
  };
  void buildList();
  void addEntry(const data::dict::Mission&, float y);
  void choose(int mission);
  void showInfo(int mission);
  void addRequirements(const data::dict::Mission&, float x, float y, float width);
  void start(int mission);
  void teachOnEntry();
  void teachInfo(int mission);
  bool isBrief() const;  // some players are taught by spotlights, and by a word before each mission
  bool teachOnce(int lesson, engine::Ms delay, std::function<void()> closed);

  kit::Context& context;
  const OpenMissions parameters;
  const Progress progress;
  Teacher teacher;
  std::vector<Entry> entries;
  engine::ScrollView* list;
  engine::Group* panel;
  engine::Group* startButton = nullptr;
  int shown = 0;
  bool tapped = false, isStarting = false;
};

}
