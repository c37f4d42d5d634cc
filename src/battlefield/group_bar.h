// The buttons of the player's squads at the right edge, and those of reinforcements at the lower edge.
#pragma once
#include <array>
#include <functional>
#include <optional>

#include "battle/air_support.h"
#include "battlefield/call_button.h"
#include "core/constants.h"
#include "kit/text.h"

namespace battlefield {

// The button of a squad or of a group of reinforcements: a unit's picture and the number of units.
class GroupButton : public engine::Group {
 public:
  GroupButton(engine::Parent, kit::Context&, int group, std::function<void(GroupButton&)> pressed);
  const int group;
  void show(int unitKind, int count);  // `count` 0: an empty place
  void setUnselected(int);             // units that aren't selected; 0 if all or none are selected
  void setChosen(bool);
  bool isChosen() const { return chosen; }
  bool isEmpty() const { return count <= 0; }
  void flash();  // shows that a unit of this squad was hit

 private:
  kit::Context& context;
  engine::Picture *plain, *bright, *badge;
  Group* portrait;
  kit::Label* label;
  int kind = 0, count = -1, unselected = 0;
  bool chosen = false;
};

class GroupBar : public engine::Group {
 public:
  // `slots`: how many groups of reinforcements the player can have in an online battle: 2, or 3 with premium.
  // In a mission, `slots` is 0, and the call button brings three groups at once.
  GroupBar(engine::Parent, kit::Context&, Field&, int slots = 0);
  void refresh();             // counts the units again, and updates the buttons
  void highlight(int group);  // highlights this group's button
  void showSelected();        // if only some units of a group are selected, its button shows how many: "2/5"
  void hear(const battle::Event&);
  int groups() const;                   // squads of the army that still have units
  std::optional<int> freeSlot() const;  // group number for the next reinforcements, if there is room
  // Online: calls the units that a zone offers. False: none come, and the reinforcements' buttons shake.
  bool callUnits(int zone);
  void shakeReinforcements();
  bool hasReinforcementButtons() const;  // also true if all are empty
  Vec place(int index) const;            // position of a squad's button; `index`: place in the column, from 1
  Vec slot(int index) const;             // position of a reinforcements' button; `index`: from 0
  // Where this squad's button is. A lost squad keeps its place until the call button needs room.
  Vec placeOf(int group) const;

  CallButton& call;  // shown only in missions
  std::function<void(const battle::Wing&)> wingChosen;
  std::function<void(int group)> tapped;

 private:
  struct Tally {
    int count = 0, kind = 0;  // `kind`: that of the unit with the strongest gun
  };
  using Tallies = std::array<Tally, core::LAST_REINFORCEMENT + 1>;  // by group number
  Tallies tally() const;
  int showArmy(const Tallies&);
  void offerCall(bool isInTheWay);  // `isInTheWay`: a squad's button covers the place of the call button
  void press(GroupButton&);
  void pressFormer(Vec at);  // presses the button that was there before the others moved up
  void offerView();
  // Calls closeUp() when nobody has touched the screen for a while. `waited`: how long it has waited for that.
  void waitForCalm(engine::Ms time, engine::Ms waited = 0);
  void closeUp();
  kit::Context& context;
  Field& field;
  std::array<GroupButton*, core::ARMY_GROUPS> army;
  std::array<GroupButton*, core::REINFORCEMENT_GROUPS> reinforcements{};
  // `living`: the squad has units. `shown`: its button has a place at the edge.
  std::array<bool, core::ARMY_GROUPS> living{}, shown{};
  // Catches taps while the squads' buttons move up, because the player aimed at the buttons' old places.
  engine::Box& strip;
  std::array<Vec, core::ARMY_GROUPS> placesBefore;  // by squad; valid while the strip catches taps
  engine::Task calm, moving;
  const int slots;
  const bool isOnline = slots > 0;
  Group* premium = nullptr;  // advertises the third place to players without premium
  bool isStale = true;
};

}
