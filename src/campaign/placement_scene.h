// The scene in which the player places the army for a campaign mission, or hires a ready-made army for steel.
#pragma once
#include "campaign/draft_scene.h"
#include "campaign/open_campaign.h"
#include "core/tuning.h"
#include "kit/tutor.h"
#include "store/dictionary.h"

namespace campaign {

constexpr int FIRST_SOLDIERS = 15;  // of a new player

class PlacementScene : public DraftScene {
 public:
  PlacementScene(engine::Parent, kit::Context&, const OpenPlacement&);
  void didShow() override;
  static std::string savedArmyOf(MissionChoice choice) {  // its name, for forgetSavedArmy()
    return (choice.isPacked ? "pack " : "mission ") + std::to_string(choice.mission);
  }

 private:
  std::string savedArmyName() const override { return savedArmyOf(choice); }
  void leave() override;
  void begin() override;
  void drawStartButton(engine::Group& face, bool isFresh) override;
  float addFirstCards(float x) override;
  bool tanksFirst() const override;
  void unitChosen() override;
  void armyChanged() override;

  void updateWarning();
  void teachNextStep();
  void teach(int lesson, std::function<void(kit::LessonEnd)> ended);
  void show(std::shared_ptr<const battle::LevelMap>);
  void borrowPlanes();
  core::ReadyArmy readyArmy() const;
  void buyReadyArmy();
  void fight(bool isArmyLent);
  void tellMissingSteel(std::int64_t missingSteel);
  const store::dict::Mission& mission() const;

  const MissionChoice choice;
  const bool startsBaseArmy;
  bool isLeaving = false;
  bool hasReturned = false;            // the player left during the first lesson; now arrows guide them
  engine::Ref<engine::Group> warning;  // shown while the army has too many groups to call reinforcements
};

}
