// Turns taps on the battlefield into selections and orders.
#pragma once
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "battle/battle.h"
#include "battlefield/selection.h"
#include "battlefield/tap_answer.h"
#include "battlefield/unit_renderer.h"
#include "kit/context.h"

namespace battlefield {

class Landscape;
class OrderMarks;
class OfficerHints;
struct Refusal;

class BattleInput {
 public:
  BattleInput(kit::Context&, battle::Battle&, Selection&, const Picker&, UnitRenderer&, Landscape&,
              OrderMarks&, OfficerHints&);

  const std::vector<battle::UnitId>& selected() const { return selection.units; }
  // The units that a tap on the map gives orders to: the selected ones, and dug-in tanks that are just
  // getting out of their holes. These tanks can't be selected yet.
  std::vector<battle::UnitId> unitsToOrder() const;
  void select(std::vector<battle::UnitId>);
  bool isTarget(Vec at) const;  // an enemy is there, and units are selected
  // Puts `leader` first in the selection. The first selected unit decides what the next tap can mean.
  // If the whole group is aboard a ship, selects the ship.
  void selectGroup(int group, battle::UnitId leader = {});
  void setMode(TapMode);
  const TapMode& mode() const { return tapMode; }
  // Is the player choosing where paratroopers land on a sea map? They need a dock or the shore.
  bool needsAnchor() const;
  bool order(battle::Order::What);  // false: none of the units obeys
  void rememberStoppedFire();       // call it when the player has stopped a barrage

  void tap(Vec at);

  std::function<void()> selectionChanged;  // also called after a tap has given the selected units an order
  std::function<void(int group)> groupTapped;  // a unit of this group was tapped on the map
  // Gets each tap first. If it returns true, the tap neither selects nor orders anything.
  std::function<bool(const PickedTarget&)> intercept;
  std::function<void(core::MapPoint)> tapped;       // not called for taps that are ignored
  std::function<void(bool isObeyed)> orderedByTap;  // false: the order was refused
  // Is the button that sends planes on the screen?
  std::function<bool()> arePlanesChosen = [] { return false; };
  std::function<bool(Vec at)> isMissedPress = [](Vec) { return false; };  // see ActionPanel

  void step(engine::Ms);
  void hear(const battle::Event&);
  // Removes units that are dead or aboard a ship, and adds tanks that are no longer dug in.
  void updateSelection();

 private:
  // What the player probably wanted to tap. Unless it was the `place` under the finger, nobody must go there.
  enum class Intent { place, enemy, button, ally };
  struct Meaning {
    PickedTarget target;
    TapAnswer answer;
    Intent intent = Intent::place;
  };
  Meaning meaningOf(Vec at) const;
  Intent intentOf(const Meaning&, Vec at) const;
  bool mayMeanGround(const Meaning&, Vec at) const;
  bool isForAlly(const TapAnswer&, Vec at) const;
  TapAnswer answer(const PickedTarget&) const;
  const battle::Unit* first() const;
  const battle::Unit* battery() const;
  const battle::Unit* enemyBeside(Vec at) const;
  bool wasEnemyThere(Vec at) const;
  bool isLikelyTarget(core::Cell) const;
  std::optional<core::Cell> beside(const PickedTarget&, Vec at) const;
  void explain(const Refusal&, TapAnswer::Mark, Vec at);
  TapAnswer::Mark carryOut(const TapAnswer&, Vec at);  // returns `deny` if no unit obeys
  void showResult(const TapAnswer&, TapAnswer::Mark, Vec at);
  // The officer asks the player to send those elsewhere who have no place in the trench. With the whole squad
  // selected, the next tap would fetch the others out of it.
  void selectLeftOver(battle::TrenchId);
  void choose(const TapAnswer&);
  bool areAllStuck(const battle::event::NoPath&) const;

  kit::Context& context;
  battle::Battle& battle;
  Selection& selection;
  const Picker& picker;
  UnitRenderer& unitRenderer;
  Landscape& landscape;
  OrderMarks& marks;
  OfficerHints& officer;
  std::vector<battle::UnitId> digging;  // in or out; they obey, and join `selection` afterwards
  TapMode tapMode;
  double time = 0, lastTap = -1e9;
  struct {
    Vec at;
    double time = -1e9;
  } lastKill;  // of an enemy
  double fireStoppedAt = -1e9;
  std::set<int> squadsTold;            // that some of their guns or tanks stayed behind
  engine::Ref<engine::Node> aboutOne;  // the officer says that only one unit obeys
};

}
