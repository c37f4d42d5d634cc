// The buttons of the player's squads at the right edge, those of reinforcements at the lower edge, and the
// button that calls them.
#pragma once
#include <array>
#include <functional>
#include <optional>

#include "battle/air_support.h"
#include "battlefield/field.h"
#include "core/constants.h"
#include "kit/text.h"

namespace battlefield {

// The button of one squad: a unit's picture and the number of units.
class GroupButton : public engine::Group {
 public:
  GroupButton(engine::Parent, kit::Context&, int group, std::function<void(GroupButton&)> pressed);
  const int group;
  void show(int unitKind, int count);  // `count` 0: an empty place
  void setIdle(int);                   // how many units of the squad aren't selected while the rest is
  void setChosen(bool);
  bool isChosen() const { return chosen; }
  bool isEmpty() const { return count <= 0; }
  void flash();  // shows that a unit of this squad was hit

 private:
  kit::Context& context;
  engine::Picture *plain, *bright, *badge;
  Group* portrait;
  kit::TextShadow* label;
  int kind = 0, count = -1, idle = 0;
  bool chosen = false;
};

// Seven squads, and up to three groups of reinforcements.
class GroupBar : public engine::Group {
 public:
  // `places`: how many places for reinforcements are open from the start, for the scene to fill. 0: the
  // player calls reinforcements by a button instead. Only premium players have the third place.
  GroupBar(engine::Parent, kit::Context&, Field&, int places = 0);
  void refresh();          // counts the units again, and updates the buttons
  void choose(int group);  // highlights this group's button
  void countIdle();        // shows on the squads' buttons how many of their units aren't selected
  void hear(const battle::Event&);
  int groups() const;                    // squads of the army that still have units
  std::optional<int> freePlace() const;  // the group number of an open place without units
  void refuse();                         // shakes the buttons, because all places are taken
  bool hasFreeCall() const;
  void callHelp();             // calls reinforcements, or offers to buy calls
  bool anyHelp() const;        // are there reinforcements' buttons at the lower edge?
  Vec place(int index) const;  // position in the column of squads' buttons; `index`: from 1
  Vec slot(int index) const;   // position in the row of reinforcements' buttons; `index`: from 0
  // Where this squad's button is; a lost squad keeps its place until the room is needed.
  Vec placeOf(int group) const;
  // An arrow points at reinforcements that have just arrived.
  bool isShowingHelp() const { return arriving.active(); }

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
  void waitForCalm();
  void closeUp();
  void showCall();
  void pressCall();
  void explainCall(const std::string& text, int lesson);
  void tell(const std::string& words);
  void showHelp();
  kit::Context& context;
  Field& field;
  std::array<GroupButton*, core::ARMY_GROUPS> army;
  std::array<GroupButton*, core::REINFORCEMENT_GROUPS> reinforcements{};
  std::array<bool, core::ARMY_GROUPS> living{}, shown{};  // squads with units, and squads with a button
  engine::Group* call = nullptr;                          // the button that calls reinforcements
  engine::Box& strip;  // catches taps while the squads' buttons move: they were meant for the old places
  engine::Task calm, moving, explaining, arriving;
  const int places;
  double calledAt = -1e9;  // battle time
  engine::Ms askedAt = -1e9, tappedAt = -1e9;
  engine::Ref<engine::Node> hint;
  Group* premium = nullptr;  // advertises the third place to players without premium
  bool isStale = true;
};

}
