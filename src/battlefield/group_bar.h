#pragma once
#include <array>
#include <functional>
#include <optional>

#include "battle/air_support.h"
#include "battlefield/field.h"
#include "kit/text.h"

namespace battlefield {

// A plate with the picture of a unit and a number: one of the player's groups.
class GroupButton : public engine::Group {
 public:
  GroupButton(engine::Parent, kit::Context&, int group, std::function<void(GroupButton&)> pressed);
  const int group;
  void show(int unitKind, int count);  // count 0: an empty place
  void setIdle(int);                   // so many stay while others of this group go where they are sent
  void setChosen(bool);
  bool isChosen() const { return chosen; }
  bool isEmpty() const { return count <= 0; }
  void flash();  // somebody of this group was hit

 private:
  kit::Context& context;
  engine::Picture *plain, *bright, *badge;
  Group* portrait;
  kit::TextShadow* label;
  int kind = 0, count = -1, idle = 0;
  bool chosen = false;
};

// The player's seven groups at the right edge, three more for
// reinforcements at the lower edge, and the button that calls them.
class GroupBar : public engine::Group {
 public:
  // With `places`, reinforcements don't come by a call: so many of their buttons stand open from the start,
  // and somebody else fills them. A third one is for premium players.
  GroupBar(engine::Parent, kit::Context&, Field&, int places = 0);
  void refresh();          // counts again
  void choose(int group);  // shows which group is selected
  void countIdle();        // a tap on the map may have chosen one of a squad, and its whole button is lit
  void hear(const battle::Event&);
  int groups() const;                    // of the army, that still have units
  std::optional<int> freePlace() const;  // the group of an open place without units
  void refuse();                         // all places are taken: they shake
  bool hasFreeCall() const;
  void callHelp();               // reinforcements, or the offer to buy calls
  bool anyHelp() const;          // reinforcements are on the map: their buttons stand at the lower edge
  Vec place(int index) const;    // of the bar, from 1: lessons point there
  Vec slot(int index) const;     // of reinforcements, from 0
  Vec placeOf(int group) const;  // a lost group keeps its place until that is needed
  // An arrow leads to those who have just come.
  bool isShowingHelp() const { return arriving.active(); }

  std::function<void(const battle::Wing&)> wingChosen;
  std::function<void(int group)> tapped;

 private:
  static constexpr int FIRST_REINFORCEMENT = 10;  // groups 10 to 12
  struct Tally {
    int count = 0, kind = 0;  // that of its strongest gun
  };
  using Tallies = std::array<Tally, FIRST_REINFORCEMENT + 3>;  // by group
  Tallies tally() const;
  int showArmy(const Tallies&);
  void offerCall(bool isInTheWay);  // a squad stands where its button would be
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
  std::array<GroupButton*, 7> army;
  std::array<GroupButton*, 3> reinforcements{};
  std::array<bool, 7> living{}, shown{};  // a lost squad keeps its place until that is needed
  engine::Group* call = nullptr;          // the reinforcement button
  engine::Box& strip;  // above the squads while they move: a tap was meant for who stood there
  engine::Task calm, moving, explaining, arriving;
  const int places;
  double calledAt = -1e9;  // battle time
  engine::Ms askedAt = -1e9, tappedAt = -1e9;
  engine::Ref<engine::Node> hint;
  Group* premium = nullptr;  // stands where the third place would be
  bool isStale = true;
};

}
