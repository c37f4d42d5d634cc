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

// The player's hand over the battle: whom it holds, and what it tells them. A finger is wide, and comes late for
// whoever moves: a tap means what lies under it, or what he is likely to have meant beside it.
class BattleInput {
 public:
  BattleInput(kit::Context&, battle::Battle&, UnitRenderer&, Landscape&, OrderMarks&, OfficerHints&);

  const std::vector<battle::UnitId>& selected() const { return unitRenderer.selected; }
  // Whom a tap on the map is for: also tanks that get out of their holes, which nobody can select.
  std::vector<battle::UnitId> called() const;
  void select(std::vector<battle::UnitId>);
  // `leader`: who was tapped. What a squad can do follows from its first.
  void selectGroup(int group, battle::UnitId leader = {});
  void aimAt(Aim);
  const Aim& aiming() const { return aim; }
  bool needsAnchor() const;                   // its men jump where ships land theirs
  void order(decltype(battle::Order::what));  // of the side that the player commands

  PickedTarget under(Vec at) const;
  void tap(Vec at);

  std::function<void()> selectionChanged;      // other units, or other states of the same
  std::function<void(int group)> groupTapped;  // a unit of this group was tapped on the map
  // A tap, before it becomes an order; true: it means nothing else.
  std::function<bool(const PickedTarget&)> picked;
  std::function<void(bool isObeyed)> ordered;       // a tap on the map has become an order
  std::function<void(core::MapPoint)> pointed;      // the player has tapped there
  std::function<void()> tappedInVain;               // nobody is selected who could go there
  std::function<void(const battle::Order&)> given;  // where orders go; empty: to the battle

  void step(engine::Ms);
  void hear(const battle::Event&);
  void letGo();  // of those who have fallen, once all events are heard

 private:
  struct Meaning {
    PickedTarget place;
    TapAnswer answer;
  };
  std::optional<Meaning> meaningOf(Vec at) const;  // none: it came too late
  TapAnswer answer(const PickedTarget&) const;
  const battle::Unit* first() const;             // of the selected
  const battle::Unit* preyBeside(Vec at) const;  // of the selected battery
  bool wasPrey(Vec at) const;
  std::optional<core::Cell> beside(const PickedTarget&, Vec at) const;
  void send(Meaning&, Vec at);
  void choose(const TapAnswer&);
  bool goesNobody(const battle::event::NoWay&) const;
  void refuse();  // the last order

  kit::Context& context;
  battle::Battle& battle;
  UnitRenderer& unitRenderer;
  Landscape& landscape;
  OrderMarks& marks;
  OfficerHints& officer;
  std::vector<battle::UnitId> leaving;  // chosen while they get out of their holes
  Aim aim;
  double time = 0, lastTap = -1e9;
  struct {
    Vec at;
    double time = -1e9;
  } fallen;  // the enemy who died last
};

}
