// Decides what a tap on the battlefield means.
#pragma once
#include <optional>
#include <variant>
#include <vector>

#include "battle/battle.h"
#include "battlefield/picking.h"

namespace battlefield {

// What a tap means after the player has pressed a button. `none`: an ordinary tap.
struct TapMode {
  enum Kind { none, barrage, airStrike, hook } kind = none;
  int group = 0;  // airStrike: the group of planes that waits for its target
};

struct TapAnswer {
  enum class Mark { none, move, attack, deny, partner } mark = Mark::none;
  std::optional<battle::Order::What> order;
  template <class Kind>
  const Kind* orderOf() const {  // nullptr: there is no order of this kind
    return order ? std::get_if<Kind>(&*order) : nullptr;
  }
  std::optional<std::vector<battle::UnitId>> select;  // the new selection
  bool wholeGroup = false;                            // selects the whole group of the unit in `select`
  bool stopSelected = false;                          // orders the previously selected units to stop
  bool showDocks = false;
  bool isCraftFar = false;   // the selected units can't reach the landing craft that was tapped
  bool isCraftFull = false;  // the landing craft that was tapped has no room for them
  bool isUntowable = false;  // the selected tractor can't tow the gun that was tapped
  bool keepMode = true;      // false: the next tap is an ordinary one again
};

TapAnswer answerTap(const battle::Battle&, const std::vector<battle::UnitId>& selected, const TapMode&,
                    const PickedTarget&);

}
