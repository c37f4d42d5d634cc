#pragma once
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "battlefield/field.h"
#include "battlefield/group_bar.h"
#include "battlefield/open_battle.h"
#include "kit/tutor.h"

namespace battlefield {

// What can happen in a battle that a lesson waits for.
enum class Occasion { begins, squadChosen, actionPressed, ordered, refused, gunSeen, bombed };

// One thing that is taught: when, in which words, and where the player is led after them.
struct BattleLesson {
  enum Lead { nowhere, firstSquad, secondSquad, strongSquad, action, goal, gun, guns };
  Occasion when;
  int help = 0;  // row of the dictionary's table `help`; 0: no words
  Lead to = nowhere;
  int progress = 0;      // told to the server when it begins; one more when the words are read
  bool holds = false;    // the battle stands still until the next order
  engine::Ms delay = 0;  // before the words
  int mark = 0;          // the lesson's number among those that the player has passed; 0: `help`
};

// Teaches in the first campaign missions: words of the officer, spotlights on controls, pointers on the map.
class BattleLessons : public engine::Owner {
 public:
  // `hold`: stops the battle, or lets it go on.
  BattleLessons(engine::Group& view, kit::Context&, Field&, GroupBar&, const OpenBattle&,
                std::function<void(bool)> hold);
  void happened(Occasion);
  void stepped();                                                 // after each step of the battle
  bool isTeaching() const { return isBusy || !lessons.empty(); }  // something is still to come
  bool isSpeaking() const { return isBusy; }                      // the battle waits until he has read it
  void ended();

 private:
  void teach(const BattleLesson&);
  void speak(const BattleLesson&);
  void lead(const BattleLesson&);
  void escort();
  void attackGun(const BattleLesson&);
  std::vector<engine::Rect> controls() const;  // on the screen: the officer covers none of them
  void leaveOutKnown();
  bool hasChosen() const;                                        // a squad that waits for its first order
  bool isCard(Vec onScreen, const std::set<int>& others) const;  // of a squad that isn't among the others
  void choose(int group, std::string comment = {});
  void light(kit::Target, std::string comment = {});
  void letGo();  // of the battle
  bool isInSight(Vec) const;
  void showGoal();
  void show(Vec view, Vec point);  // of the map, and that it matters
  Vec goal() const;                // of the mission
  Vec guns() const;
  const battle::Unit* gunInSight() const;
  int tanks() const;  // 0: nobody who could attack it
  int secondSquad() const;
  int strongSquad() const;  // of those that wait
  bool isStriking() const;  // planes of his have still to drop something
  void progress(int reached);
  engine::Group& view;
  kit::Context& context;
  Field& field;
  GroupBar& groups;
  std::function<void(bool)> hold;
  std::vector<BattleLesson> lessons;  // that are still to come
  std::optional<BattleLesson> aimed;  // it showed what to aim at
  const int lights;                   // sent away, none comes in this mission any more
  std::set<int> sent;                 // squads that have had an order
  engine::Ref<engine::Group> word;    // what the arrows want of him
  bool isFirstBattle = false;         // taught in the first mission
  bool isBusy = false;                // the officer speaks, or is about to
  bool isHeld = false;
  bool picksSquad = false;  // he has answered the officer by the squad that shall attack
  bool hasStruck = false;   // his planes have been seen to attack
};

}
