// The tutorial of the first campaign missions: words of the officer who advises the player, spotlights on
// controls, and arrows on the map.
#pragma once
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "battlefield/battle_courses.h"
#include "battlefield/field.h"
#include "battlefield/group_bar.h"
#include "battlefield/open_battle.h"
#include "kit/tutor.h"

namespace battlefield {

class BattleLessons : public engine::Owner {
 public:
  // `hold(true)` pauses the battle, `hold(false)` continues it.
  BattleLessons(engine::Group& view, kit::Context&, Field&, GroupBar&, const OpenBattle&,
                std::function<void(bool)> hold);
  void happened(Occasion, int squad = 0);                         // `squad`: its button was pressed
  void stepped();                                                 // called after each step of the battle
  bool isTeaching() const { return isBusy || !lessons.empty(); }  // a lesson runs or is still to come
  bool isSpeaking() const { return isBusy; }                      // the officer speaks, or is about to
  void end();

 private:
  void teach(const BattleLesson&);
  void speak(const BattleLesson&);
  void lead(const BattleLesson&);
  void followSquad();
  bool isAnyWaiting() const;
  void attackGun(const BattleLesson&);
  std::vector<engine::Rect> controls() const;  // areas of the screen that the officer mustn't cover
  void leaveOutKnown();
  bool hasChosen() const;  // the player has selected a squad that has never had an order
  // Is there a squad's button at this place? Ignores the squads in `others`.
  bool isSquadButton(Vec onScreen, const std::set<int>& others) const;
  void choose(int group, std::string comment = {});
  void showSpotlight(kit::Target, std::string comment = {});
  void resumeBattle();
  bool isInSight(Vec) const;
  void showGoal();
  void show(Vec view, Vec point);  // points at `point`; moves the camera to `view` if that isn't in sight
  Vec goal() const;                // where the mission's main objective is
  Vec guns() const;
  const battle::Unit* gunInSight() const;
  int tankSquad() const;  // the squad of the tank that is nearest to the gun; 0: there is none
  int secondSquad() const;
  int strongSquad() const;  // the strongest squad that still waits for its first order; 0: none
  bool isStriking() const;  // planes of the player are flying to their target or attack it
  void saveProgress(int reached);
  engine::Group& view;
  kit::Context& context;
  Field& field;
  GroupBar& groups;
  std::function<void(bool)> hold;
  std::vector<BattleLesson> lessons;  // those still to come
  // Set while the player aims: the lesson that shows the planes' target.
  std::optional<BattleLesson> aimingLesson;
  // The lesson id of this mission's spotlights. If the player closes one spotlight, no more appear.
  const int spotlightLesson;
  std::set<int> sentSquads;              // squads that have had an order
  engine::Ref<engine::Group> arrowText;  // the text that explains the arrows
  bool isFirstBattle = false;            // this is the first mission, whose lessons are more detailed
  bool isBusy = false;
  bool isHeld = false;
  bool picksSquad = false;   // the player chose the squad that attacks the gun; false: the lesson chooses it
  bool hasTakenOff = false;  // the player's planes are on their way to attack
};

}
