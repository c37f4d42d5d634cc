// Turns taps on the battlefield into selections and orders.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "battle/battle.h"
#include "battlefield/picking.h"
#include "battlefield/unit_renderer.h"
#include "kit/context.h"

namespace battlefield {

class Landscape;
class OrderMarks;
class OfficerHints;

// A finger is wide, and units move on before it lands. So a tap means what lies under it, or else what the
// player most likely meant beside it.
class BattleInput {
 public:
  BattleInput(kit::Context&, battle::Battle&, UnitRenderer&, Landscape&, OrderMarks&, OfficerHints&);

  const std::vector<battle::UnitId>& selected() const { return unitRenderer.selected; }
  // The units that a tap on the map gives orders to. Besides the selected ones these are dug-in tanks that
  // are leaving their pit, which can't be selected yet.
  std::vector<battle::UnitId> called() const;
  void select(std::vector<battle::UnitId>);
  // `leader`: the unit that was tapped. It becomes the first of the selection, which decides what the squad
  // can do.
  void selectGroup(int group, battle::UnitId leader = {});
  void aimAt(Aim);
  const Aim& aiming() const { return aim; }
  bool needsAnchor() const;                   // the target must be a dock: paratroops can't land in the sea
  void order(decltype(battle::Order::what));  // gives an order to the side that the player commands

  PickedTarget under(Vec at) const;
  void tap(Vec at);

  std::function<void()> selectionChanged;      // other units are selected, or a tap has given them an order
  std::function<void(int group)> groupTapped;  // a unit of this group was tapped on the map
  // Gets each tap before it becomes an order. Return true to use it for something else.
  std::function<bool(const PickedTarget&)> picked;
  std::function<void(bool isObeyed)> ordered;       // a tap on the map has become an order
  std::function<void(core::MapPoint)> pointed;      // the player has tapped this place
  std::function<void()> tappedInVain;               // a tap on the ground while no unit is selected
  std::function<void(const battle::Order&)> given;  // where orders go; empty: to the battle itself

  void step(engine::Ms);
  void hear(const battle::Event&);
  void letGo();  // removes fallen units from the selection, once all events are handled

 private:
  struct Meaning {
    PickedTarget place;
    TapAnswer answer;
  };
  std::optional<Meaning> meaningOf(Vec at) const;  // empty: the tapped enemy has just died
  TapAnswer answer(const PickedTarget&) const;
  const battle::Unit* first() const;  // the first selected unit
  // The enemy beside a tap that the selected rocket launchers shall fire at.
  const battle::Unit* preyBeside(Vec at) const;
  bool wasPrey(Vec at) const;
  std::optional<core::Cell> beside(const PickedTarget&, Vec at) const;
  void send(Meaning&, Vec at);
  void choose(const TapAnswer&);
  bool areAllStuck(const battle::event::NoWay&) const;
  void refuse();  // shows that the last order can't be carried out

  kit::Context& context;
  battle::Battle& battle;
  UnitRenderer& unitRenderer;
  Landscape& landscape;
  OrderMarks& marks;
  OfficerHints& officer;
  std::vector<battle::UnitId> leaving;  // dug-in tanks that were selected while they leave their pit
  Aim aim;
  double time = 0, lastTap = -1e9;
  struct {
    Vec at;
    double time = -1e9;
  } fallen;  // the enemy that died last
};

}
